#include "world/buildings/BuildingEntity.h"

#include <algorithm>

#include "character/CharacterItem.h"
#include "character/IPlayerCharacterData.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/task/Task.h"
#include "entities/PlayerRateLimits.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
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
              &BuildingEntity::buildDistance, &BuildingEntity::destroyWhenParentDestroyed,
              &BuildingEntity::destroyWhenParentBelowDestroyed, &BuildingEntity::maxHp, &BuildingEntity::lifeTime,
              &BuildingEntity::droppingItems, &BuildingEntity::destroyDelay, &BuildingEntity::onBuildingDestroy,
              &BuildingEntity::onBuildingConstruct>()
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

// These aren't synced fields, which would say so themselves.
void BuildingEntity::SetLockPassword(std::string password) {
  lockPassword_ = std::move(password);
  Identity().hasChanged = true;
}
void BuildingEntity::SetPosition(const Vector3& position) {
  transform->SetPosition(position);
  Identity().hasChanged = true;
}
void BuildingEntity::SetRotation(const Quaternion& rotation) {
  transform->SetRotation(rotation);
  Identity().hasChanged = true;
}

bool BuildingEntity::IsCreator(const IPlayerCharacterData& playerCharacter) const {
  return IsCreator(playerCharacter.Id());
}
static bool IsInParty(const std::string& characterId, int32_t partyId) {
  IServerPartyHandlers* parties = GameInstance::ServerPartyHandlers();
  const PartyData* party = parties ? parties->TryGetParty(partyId) : nullptr;
  if (!party) party = GameInstance::JoinedParty().get();  // the only one that a client knows
  return party && party->id == partyId && party->IsMember(characterId);
}
bool BuildingEntity::BelongsToPartyOf(const EntityInfo& attacker) const {
  return !CreatorId().empty() &&
         (IsCreator(attacker.id) || IsCreator(attacker.summonerId) || IsInParty(CreatorId(), attacker.partyId) ||
          IsInParty(CreatorId(), attacker.summonerPartyId));
}
bool BuildingEntity::IsSparedBy(const EntityInfo& attacker) const {
  const auto* monster = attacker.TryGetEntity<BaseMonsterCharacterEntity>();
  return BelongsToPartyOf(attacker) || (monster && monster->GetTargetEntity() != this);
}
bool BuildingEntity::OpensFor(const BasePlayerCharacterEntity& player, const std::string& password) const {
  if (!Lockable() || !IsLocked()) return true;
  const bool isRight = !LockPassword().empty() && LockPassword() == password;
  if (IsCreator(player)) return isRight;
  if (!TryAcquire(player, Limit::WrongPassword, this))
    return player.SendGameMessage(UITextKeys::UI_ERROR_TOO_MANY_TRIES), false;
  if (isRight) Refund(player, Limit::WrongPassword, this);
  return isRight;
}

// ---------------------------------------------------------------- its time

// Most of them stand there for good and cost nothing.
bool BuildingEntity::NeedsFrames() const {
  return HasParts() || model || isBuildMode_ || ((lifeTime > 0 || WaitsForParent()) && IsServer());
}

void BuildingEntity::SetRemainsLifeTime(float seconds) {
  remainsLifeTime.Set(seconds);
  remains_ = seconds;
  JoinFrames();
}

void BuildingEntity::EntityUpdate() {
  DamageableEntity::EntityUpdate();
  if (isBuildMode_) return UpdatePreview();
  if (!IsServer() || lifeTime <= 0) return;
  remains_ -= engine::App::Current().time.deltaTime;
  remainsLifeTime.Set(static_cast<float>(std::max(remains_, 0.0)));
  if (remains_ < 0) Destroy();
}

void BuildingEntity::OnParentIdChange(bool /*isInitial*/, const std::string& /*id*/) {
  hasParent_ = false;
  JoinFrames();  // to look for it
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
  if (isDestroyed_ && building.FallsWith(*this)) return building.Destroy();  // built in the last moment
  if (std::ranges::find(children_, &building, &Ref<BuildingEntity>::Get) == children_.end())
    children_.emplace_back(&building);
}

// ---------------------------------------------------------------- its end

void BuildingEntity::ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                        const DamageMap& damageAmounts, const HitWith& with, int32_t randomSeed,
                                        CombatAmountType& combatAmountType, int32_t& totalDamage) {
  if (IsSparedBy(instigator)) return;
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
  if (IsSparedBy(instigator)) return;  // or each arrow that flies past a foe would show "Miss" above the own wall
  DamageableEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
  if (combatAmountType == CombatAmountType::Miss || !IsDead()) return;
  smashedBy_ = instigator.TryGetEntity<BasePlayerCharacterEntity>();
  Destroy();
}

static engine::Task<> FallLater(Ref<BuildingEntity> building, size_t frames) {
  for (; frames > 0; --frames) co_await engine::NextFrame();
  if (building) building->Destroy();
}

// What hangs on it falls now, not when it is gone: if the server stopped before that, it would hang in the air for
// good.
void BuildingEntity::Destroy() {
  if (!IsServer()) return;
  SetCurrentHp(0);
  if (std::exchange(isDestroyed_, true)) return;
  CallAllOnBuildingDestroy();
  LeaveItems();
  constexpr size_t IN_A_FRAME = 4;  // a thousand walls or full chests on one floor would stall the server
  size_t count = 0;
  for (const Ref<BuildingEntity>& child : children_)
    if (child && child->FallsWith(*this)) FallLater(child, 1 + count++ / IN_A_FRAME).Forget();
  NetworkDestroy(destroyDelay);
}
// What falls is in nobody's way. Its items fall through it to what is below, and so does what others leave that fall
// with it: on top of it they would hang in the air when it is gone.
void BuildingEntity::AllOnBuildingDestroy() {
  isDestroyed_ = true;
  onBuildingDestroy.Raise();
  for (engine::Collider* part : gameObject->GetComponentsInChildren<engine::Collider>()) part->SetEnabled(false);
}
void BuildingEntity::LeaveItems() {
  for (const ItemAmount& left : droppingItems)
    if (left.item && left.amount != 0)
      ItemDropEntity::DropItem(*this, CharacterItem::Create(*left.item, 1, left.amount), {});
}

bool BuildingEntity::FallsWith(const BuildingEntity& parent) const {
  constexpr float ABOVE = 1;  // metres; floors beside each other are as high
  if (parent.Id().empty() || ParentId() != parent.Id()) return false;
  return destroyWhenParentDestroyed || (destroyWhenParentBelowDestroyed && Position().y > parent.Position().y + ABOVE);
}

void BuildingEntity::OnNetworkDestroy(uint8_t reasons) {
  DamageableEntity::OnNetworkDestroy(reasons);
  if (!IsServer() || reasons != engine::DESTROY_REQUESTED) return;  // as when the whole world ends
  if (BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton()) manager->DestroyBuildingEntity(Id());
}

BuildingEntity::BuildingEntity() = default;
BuildingEntity::~BuildingEntity() = default;
bool BuildingEntity::CallAllOnBuildingConstruct() { return Call<&BuildingEntity::AllOnBuildingConstruct>(); }
bool BuildingEntity::CallAllOnBuildingDestroy() { return Call<&BuildingEntity::AllOnBuildingDestroy>(); }

}  // namespace Kalvora
