#include "world/buildings/BuildingEntity.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "character/CharacterItem.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/task/Task.h"
#include "entities/PlayerLimits.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "presentation/models/GameEntityModel.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<BuildingEntity> registered;

void BuildingEntity::Describe(ClassBuilder<BuildingEntity>& building) {
  building
      .Fields<&BuildingEntity::canBuildOnAnySurface, &BuildingEntity::buildingTypes, &BuildingEntity::buildingType,
              &BuildingEntity::buildDistance, &BuildingEntity::destroyWhenParentDestroyed, &BuildingEntity::maxHp,
              &BuildingEntity::lifeTime, &BuildingEntity::droppingItems, &BuildingEntity::destroyDelay,
              &BuildingEntity::onBuildingDestroy, &BuildingEntity::onBuildingConstruct>()
      .Receives<&BuildingEntity::AllOnBuildingConstruct, &BuildingEntity::AllOnBuildingDestroy>(engine::To::All,
                                                                                                engine::From::Server);
}

void BuildingEntity::EntityAwake() {
  DamageableEntity::EntityAwake();
  const GameInstance& game = *GameInstance::Singleton();
  gameObject->tag = game.buildingTag;
  gameObject->layer = game.buildingLayer;
  isStaticHitBoxes = true;
  if (!buildingType.empty() && std::ranges::find(buildingTypes, buildingType) == buildingTypes.end())
    buildingTypes.push_back(buildingType);
}

bool BuildingEntity::IsCreator(const IPlayerCharacterData& playerCharacter) const {
  return IsCreator(playerCharacter.Id());
}
bool BuildingEntity::OpensFor(const BasePlayerCharacterEntity& player, const std::string& password) const {
  if (!Lockable() || !IsLocked()) return true;
  const bool isRight = !LockPassword().empty() && LockPassword() == password;
  if (IsCreator(player)) return isRight;
  if (!CountWithin(player, Limit::WrongPassword, this))
    return player.SendGameMessage(UITextKeys::UI_ERROR_TOO_MANY_TRIES), false;
  if (isRight) Uncount(player, Limit::WrongPassword, this);
  return isRight;
}

// ---------------------------------------------------------------- its time

// Most of them stand there for good and cost nothing.
bool BuildingEntity::NeedsFrames() const {
  return HasParts() || model || isBuildMode_ || ((lifeTime > 0 || WaitsForParent()) && IsServer());
}

void BuildingEntity::EntityUpdate() {
  DamageableEntity::EntityUpdate();
  if (isBuildMode_) return UpdatePreview();
  if (!IsServer() || lifeTime <= 0) return;
  const float remains = RemainsLifeTime() - engine::App::Current().time.deltaTime;
  SetRemainsLifeTime(std::max(remains, 0.0f));
  if (remains < 0) Destroy();
}

void BuildingEntity::EntityLateUpdate() {
  DamageableEntity::EntityLateUpdate();
  if (isBuildMode_ || !IsServer() || !WaitsForParent()) return;
  const IServerBuildingHandlers* buildings = GameInstance::ServerBuildingHandlers();
  BuildingEntity* parent = buildings ? buildings->TryGetBuilding(ParentId()) : nullptr;
  if (!parent) return;  // it may be restored after this one
  hasParent_ = true;
  parent->AddChildren(*this);
}
void BuildingEntity::AddChildren(BuildingEntity& building) {
  if (std::ranges::find(children_, &building, &Ref<BuildingEntity>::Get) == children_.end())
    children_.emplace_back(&building);
}

// ---------------------------------------------------------------- its end

void BuildingEntity::ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                        const DamageMap& damageAmounts, const HitWith& with, int32_t randomSeed,
                                        CombatAmountType& combatAmountType, int32_t& totalDamage) {
  float damage = 0;
  for (const auto& [element, amount] : damageAmounts) damage += amount.Random(randomSeed);
  combatAmountType = CombatAmountType::NormalDamage;
  totalDamage = std::max(
      GameInstance::Singleton()->gameplayRule->GetTotalDamage(fromPosition, instigator, *this, damage, with), 0);
  SetCurrentHp(CurrentHp() - totalDamage);
}

void BuildingEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                    const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                    int32_t totalDamage, const HitWith& with) {
  DamageableEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
  if (combatAmountType != CombatAmountType::Miss && IsDead()) Destroy();
}

// Full chests of one builder vanish one after the other: nobody can bury a village at once in what was in them.
struct FallingChests {
  std::map<std::string, double> nextAt;  // on the game's clock, by who has built them
};
static float SecondsAfterOthers(const BuildingEntity& chest) {
  constexpr double EACH = 0.5;
  auto& nextAt = engine::App::Current().Shared<FallingChests>().nextAt;
  const double now = engine::App::Current().time.time;
  std::erase_if(nextAt, [&](const auto& his) { return his.second <= now; });
  double& next = nextAt.try_emplace(chest.CreatorId(), now).first->second;
  return static_cast<float>(std::exchange(next, next + EACH) - now);
}

// Hides a chest that waits for its turn to vanish. Many of them would else stand there for minutes, as walls that
// nobody can smash.
static engine::Task<> MakeWay(Ref<BuildingEntity> chest, float delay) {
  // At whole seconds, many of them together: each time, what those who see one can see is worked out anew.
  const double now = engine::App::Current().time.time;
  co_await engine::DelaySeconds(static_cast<float>(std::ceil(now + double{delay}) - now));
  if (!chest) co_return;
  chest->Identity().SetHide(true);
  chest->gameObject->SetActive(false);
}

void BuildingEntity::Destroy() {
  if (!IsServer()) return;
  SetCurrentHp(0);
  if (std::exchange(isDestroyed_, true)) return;
  CallAllOnBuildingDestroy();
  // A full chest is saved until what was in it lies on the ground, so the wood of it comes no earlier: loaded again
  // after a crash, there would be both.
  const bool isFull = ServerStorageHandlersExtensions::IsToBeSaved(*this);
  if (!isFull) LeaveItems();
  const float turn = isFull ? SecondsAfterOthers(*this) : 0;
  if (turn > 0) MakeWay(this, destroyDelay).Forget();
  NetworkDestroy(destroyDelay + turn);
}
void BuildingEntity::LeaveItems() {
  if (std::exchange(hasLeftItems_, true)) return;
  for (const ItemAmount& left : droppingItems)
    if (left.item && left.amount != 0)
      ItemDropEntity::DropItem(*this, CharacterItem::Create(*left.item, 1, left.amount), {});
}

static engine::Task<> FallLater(Ref<BuildingEntity> building, size_t frames) {
  for (; frames > 0; --frames) co_await engine::NextFrame();
  if (building) building->Destroy();
}

void BuildingEntity::OnNetworkDestroy(uint8_t reasons) {
  DamageableEntity::OnNetworkDestroy(reasons);
  if (!IsServer() || reasons != engine::DESTROY_REQUESTED) return;
  // When the whole world ends, nothing in it is destroyed.
  if (isDestroyed_) {
    LeaveItems();
    constexpr size_t IN_A_FRAME = 4;  // whoever hangs a thousand walls on one floor would hold up everybody
    size_t count = 0;
    for (const Ref<BuildingEntity>& child : children_)
      if (child && child->destroyWhenParentDestroyed && child->ParentId() == Id())
        FallLater(child, count++ / IN_A_FRAME).Forget();
  }
  children_.clear();
  if (BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton()) manager->DestroyBuildingEntity(Id());
}

BuildingEntity::BuildingEntity() = default;
BuildingEntity::~BuildingEntity() = default;
bool BuildingEntity::CallAllOnBuildingConstruct() { return Call<&BuildingEntity::AllOnBuildingConstruct>(); }
bool BuildingEntity::CallAllOnBuildingDestroy() { return Call<&BuildingEntity::AllOnBuildingDestroy>(); }

}  // namespace Kalvora
