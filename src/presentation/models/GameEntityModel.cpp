#include "presentation/models/GameEntityModel.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/sound/AudioSource.h"
#include "engine/view/Renderer.h"
#include "engine/view/ViewWorld.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/models/EquipmentContainer.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<GameEntityModel> registered;

void MaterialCollection::Describe(ClassBuilder<MaterialCollection>& collection) {
  collection.Fields<&MaterialCollection::renderer, &MaterialCollection::materials>();
}
void EffectContainer::Describe(ClassBuilder<EffectContainer>& container) {
  container.Fields<&EffectContainer::effectSocket, &EffectContainer::transform>();
}
void GameEntityModel::Describe(ClassBuilder<GameEntityModel>& model) {
  model
      .Fields<&GameEntityModel::visibleMaterials, &GameEntityModel::invisibleMaterials, &GameEntityModel::fpsMaterials,
              &GameEntityModel::hiddingObjects, &GameEntityModel::hiddingRenderers, &GameEntityModel::fpsHiddingObjects,
              &GameEntityModel::fpsHiddingRenderers, &GameEntityModel::genericAudioSource,
              &GameEntityModel::effectContainers, &GameEntityModel::id, &GameEntityModel::isIdAssigned>();
}

void MaterialCollection::Apply() const {
  if (renderer && !materials.empty()) renderer->SetMaterials(materials);
}
void ApplyMaterials(const std::vector<MaterialCollection>& collections) {
  for (const MaterialCollection& collection : collections) collection.Apply();
}

int32_t GameEntityModel::Id() const { return isIdAssigned ? id : gameObject->InstanceId(); }
void GameEntityModel::AssignId() { SetId(++GameInstance::Tables().generatingModelId); }

bool GameEntityModel::IsSeen() {
  if (!engine::ViewWorld::Current().isWatched) return false;
  const auto* manager = BaseGameNetworkManager::Singleton();
  return !manager || !manager->IsServer() || manager->IsClient();
}

// ---------------------------------------------------------------- how it is shown

static void Hide(const std::vector<Ref<GameObject>>& objects, const std::vector<Ref<engine::Renderer>>& renderers,
                 bool isHidding) {
  for (const auto& object : objects)
    if (object) object->SetActive(!isHidding);
  for (const auto& renderer : renderers)
    if (renderer) renderer->SetForcedOff(isHidding);
}

void GameEntityModel::SetVisibleState(EVisibleState visibleState) {
  if (visibleState_ == visibleState) return;
  visibleState_ = visibleState;
  Hide(hiddingObjects, hiddingRenderers, visibleState == EVisibleState::Invisible);
  Hide(fpsHiddingObjects, fpsHiddingRenderers, visibleState != EVisibleState::Visible);
  ApplyMaterials(visibleState == EVisibleState::Visible     ? visibleMaterials
                 : visibleState == EVisibleState::Invisible ? invisibleMaterials
                                                            : fpsMaterials);
}

bool GameEntityModel::IsLeftOut(const Ref<GameObject>& part) const {
  const auto has = [&](const std::vector<Ref<GameObject>>& parts) {
    return std::ranges::find(parts, part) != parts.end();
  };
  return (visibleState_ == EVisibleState::Invisible && has(hiddingObjects)) ||
         (visibleState_ != EVisibleState::Visible && has(fpsHiddingObjects));
}

// ---------------------------------------------------------------- effects and sounds

GameObject* GameEntityModel::EffectSocket(const std::string& name) {
  GameEntityModel& owner = SocketOwner();
  if (!std::exchange(owner.hasFoundEffectSockets_, true))
    for (auto* setter : owner.gameObject->GetComponentsInChildren<EffectContainerSetter>(true))
      setter->ApplyToCharacterModel(&owner);
  const EffectContainer* found =
      FindSocket(owner.effectContainers, &EffectContainer::effectSocket, name, *owner.gameObject);
  return found ? found->transform.Get() : nullptr;
}

std::vector<GameEffect*> GameEntityModel::InstantiateEffect(const std::vector<Ref<GameEffect>>& effects) {
  std::vector<GameEffect*> shown;
  if (effects.empty() || !IsSeen()) return shown;
  for (const Ref<GameEffect>& prefab : effects) {
    GameObject* socket = prefab ? EffectSocket(prefab->effectSocket) : nullptr;
    if (!socket) continue;
    GameEffect& effect = PoolSystem::GetInstance(*prefab, socket->transform.Position(), socket->transform.Rotation());
    effect.SetFollowingTarget(socket);
    GenericUtils::SetLayerRecursively(*effect.gameObject, GameInstance::Singleton()->characterLayer, true);
    AddingNewEffect(effect);
    shown.push_back(&effect);
  }
  return shown;
}

engine::AudioSource& GameEntityModel::GenericAudioSource() {
  if (!genericAudioSource) {
    bool isNew = false;
    genericAudioSource = &gameObject->GetOrAddComponent<engine::AudioSource>(&isNew);
    if (isNew) genericAudioSource->spatialBlend = 1;
  }
  return *genericAudioSource;
}
void GameEntityModel::PlaySound(const engine::AudioClip* clip) {
  if (clip && IsSeen()) AudioManager::PlaySfxClipAtAudioSource(clip, &GenericAudioSource());
}

}  // namespace Kalvora
