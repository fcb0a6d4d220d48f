#include "world/objects/WarpPortalEntity.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/physics/Collider.h"
#include "gamedata/Attributes.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "ui/hud/UIBaseGameEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<WarpPortalEntity> registered;

void WarpPortalEntity::Describe(ClassBuilder<WarpPortalEntity>& portal) {
  portal.Fields<&WarpPortalEntity::warpSignals, &WarpPortalEntity::warpImmediatelyWhenEnter,
                &WarpPortalEntity::warpPortalType, &WarpPortalEntity::warpToMapInfo, &WarpPortalEntity::warpToPosition,
                &WarpPortalEntity::warpOverrideRotation, &WarpPortalEntity::warpToRotation,
                &WarpPortalEntity::warpPointsByCondition>();
}

// ---------------------------------------------------------------- where it leads

const OrderedMap<int32_t, WarpPortalEntity::WarpPoints>& WarpPortalEntity::CacheWarpPointsByCondition() const {
  if (!cacheWarpPointsByCondition_) {
    cacheWarpPointsByCondition_.emplace();
    for (const WarpPointByCondition& point : warpPointsByCondition)
      (*cacheWarpPointsByCondition_)[point.forFaction ? point.forFaction->DataId() : 0].push_back(point);
  }
  return *cacheWarpPointsByCondition_;
}

WarpPointByCondition WarpPortalEntity::TargetFor(const BasePlayerCharacterEntity& character) const {
  const auto& byFaction = CacheWarpPointsByCondition();
  const WarpPoints* points = byFaction.Find(character.FactionId());
  if (!points) points = byFaction.Find(0);
  if (!points) return {nullptr, warpPortalType, warpToMapInfo, warpToPosition, warpOverrideRotation, warpToRotation};
  const int count = static_cast<int>(points->size());
  return (*points)[static_cast<size_t>(GenericUtils::RandomInt(GenericUtils::Randomizer(), 0, count))];
}

std::string WarpPortalEntity::MapIdOf(const WarpPointByCondition& target) {
  return target.warpToMapInfo ? target.warpToMapInfo->Id() : std::string();
}
void WarpPortalEntity::Warp(BasePlayerCharacterEntity& character, const WarpPointByCondition& target) {
  if (BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton())
    manager->WarpCharacter(target.warpPortalType, character, MapIdOf(target), target.warpToPosition,
                           target.warpOverrideRotation, target.warpToRotation);
}
void WarpPortalEntity::EnterWarp(BasePlayerCharacterEntity& character) { Warp(character, TargetFor(character)); }

// ---------------------------------------------------------------- players in it

static BasePlayerCharacterEntity* PlayerOf(const engine::Collider& collider) {
  return collider.gameObject->tag == GameInstance::Singleton()->playerTag.tag
             ? collider.gameObject->GetComponentInParent<BasePlayerCharacterEntity>()
             : nullptr;
}

bool WarpPortalEntity::IsInside(const BasePlayerCharacterEntity& character) const {
  return std::ranges::any_of(
      inside_, [&](const Ref<engine::Collider>& collider) { return collider && PlayerOf(*collider) == &character; });
}

void WarpPortalEntity::OnTriggerEnter(engine::Collider& other) {
  BasePlayerCharacterEntity* character = PlayerOf(other);
  if (!character) return;
  const bool wasInside = IsInside(*character);
  inside_.emplace_back(&other);
  if (wasInside) return;
  if (!warpImmediatelyWhenEnter) {
    if (character == GameInstance::PlayingCharacterEntity().Get()) ShowSignals(true);
  } else if (IsServer()) {
    EnterWarp(*character);
  }
}
void WarpPortalEntity::OnTriggerExit(engine::Collider& other) {
  std::erase_if(inside_, [&](const Ref<engine::Collider>& collider) { return !collider || collider.Get() == &other; });
  const BasePlayerCharacterEntity* character = PlayerOf(other);
  if (character && !IsInside(*character) && character == GameInstance::PlayingCharacterEntity().Get())
    ShowSignals(false);
}

void WarpPortalEntity::EntityAwake() {
  BaseGameEntity::EntityAwake();
  ShowSignals(false);
}
void WarpPortalEntity::EntityStart() {
  BaseGameEntity::EntityStart();
  for (UIBaseGameEntity* label : gameObject->GetComponentsInChildren<UIBaseGameEntity>(true)) label->SetData(this);
}
void WarpPortalEntity::ShowSignals(bool shown) const {
  for (const Ref<GameObject>& signal : warpSignals)
    if (signal) signal->SetActive(shown);
}

}  // namespace Kalvora
