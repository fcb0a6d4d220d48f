#include "ui/character/CharacterPreviews.h"

#include "character/CharacterDataExtension.h"
#include "core/GenericUtils.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

// All of it: the model may be a part.
static GameObject& FigureOf(const BaseCharacterModel& model, const GameObject* container) {
  GameObject* figure = model.gameObject;
  while (figure->Parent() && figure->Parent() != container) figure = figure->Parent();
  return *figure;
}

BaseCharacterModel* CharacterPreviews::Add(const ICharacterData& character, const Ref<GameObject>& container) {
  BaseCharacterModel* model = container ? CharacterDataExtension::InstantiateModel(character, container) : nullptr;
  if (!model) return nullptr;
  model->SetEquipWeapons(character.EquipWeapons());
  model->SetEquipItems(character.EquipItems());
  FigureOf(*model, container).SetActive(false);
  return model;
}

void CharacterPreviews::ShowOnly(BaseCharacterModel* model, const Ref<GameObject>& container) {
  if (container) GenericUtils::SetChildrenActive(*container, false);
  if (model) FigureOf(*model, container).SetActive(true);
}

void CharacterPreviews::Clear(const Ref<GameObject>& container) {
  if (container) GenericUtils::RemoveChildren(*container);
}

}  // namespace Kalvora
