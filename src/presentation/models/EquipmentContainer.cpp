#include "presentation/models/EquipmentContainer.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static const engine::Register<EquipmentContainerSetter, EffectContainerSetter> registered;

void EquipmentContainer::Describe(ClassBuilder<EquipmentContainer>& container) {
  container.Fields<&EquipmentContainer::equipSocket, &EquipmentContainer::transform, &EquipmentContainer::defaultModel,
                   &EquipmentContainer::instantiatedObjects>();
}
void EquipmentContainerSetter::Describe(ClassBuilder<EquipmentContainerSetter>& setter) {
  setter.Fields<&EquipmentContainerSetter::defaultModel, &EquipmentContainerSetter::instantiatedObjects>();
}

void EquipmentContainer::SetActiveDefaultModel(bool isActive) const {
  if (defaultModel) defaultModel->SetActive(isActive);
}
void EquipmentContainer::DeactivateInstantiatedObjects() const {
  for (const auto& object : instantiatedObjects)
    if (object) object->SetActive(false);
}
bool EquipmentContainer::ActivateInstantiatedObject(int32_t index) const {
  DeactivateInstantiatedObjects();
  const bool isThere =
      index >= 0 && std::cmp_less(index, instantiatedObjects.size()) && instantiatedObjects[static_cast<size_t>(index)];
  if (isThere) instantiatedObjects[static_cast<size_t>(index)]->SetActive(true);
  return isThere;
}

GameObject* FindBelow(GameObject& object, std::string_view name) {
  if (object.name == name) return &object;
  for (const auto& child : object.Children())
    if (GameObject* found = FindBelow(*child, name)) return found;
  return nullptr;
}

// In place of what was said of that object before.
template <class Container>
static void Put(std::vector<Container>& containers, Container container) {
  const auto same = std::ranges::find(containers, container.transform, &Container::transform);
  if (same == containers.end()) containers.push_back(std::move(container));
  else *same = std::move(container);
}

void EquipmentContainerSetter::ApplyToCharacterModel(BaseCharacterModel* characterModel) {
  if (!characterModel) return engine::LogWarning(Class().name, "Cannot find character model");
  Put(characterModel->equipmentContainers, {gameObject->name, gameObject, defaultModel, instantiatedObjects});
}
void EffectContainerSetter::ApplyToCharacterModel(GameEntityModel* gameEntityModel) {
  if (!gameEntityModel) return engine::LogWarning(Class().name, "Cannot find game entity model");
  Put(gameEntityModel->effectContainers, {gameObject->name, gameObject});
}

}  // namespace Kalvora
