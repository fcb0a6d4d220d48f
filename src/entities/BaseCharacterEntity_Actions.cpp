// The gates before a character's actions, and what its components need to know to play them.
#include "character/CharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/net/WorldNetworkManager.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

// ---------------------------------------------------------------- asked for

bool BaseCharacterEntity::Attack(bool isLeftHand) {
  if (!IsLocallyControlled() || !attackComponent_ || !ValidateAttack(isLeftHand)) return false;
  attackComponent_->Attack(isLeftHand);
  return true;
}
bool BaseCharacterEntity::UseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId, const AimPosition& aim) {
  if (!IsLocallyControlled() || !useSkillComponent_ || !ValidateUseSkill(dataId, isLeftHand, targetObjectId))
    return false;
  useSkillComponent_->UseSkill(dataId, isLeftHand, targetObjectId, aim);
  return true;
}
bool BaseCharacterEntity::UseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId,
                                       const AimPosition& aim) {
  if (!IsLocallyControlled() || !useSkillComponent_ || !ValidateUseSkillItem(itemIndex, isLeftHand, targetObjectId))
    return false;
  AwaitPlaces(itemIndex);
  useSkillComponent_->UseSkillItem(itemIndex, isLeftHand, targetObjectId, aim);
  return true;
}
bool BaseCharacterEntity::StartCharge(bool isLeftHand) {
  if (!IsLocallyControlled() || !chargeComponent_ || !ValidateAttack(isLeftHand)) return false;
  chargeComponent_->StartCharge(isLeftHand);
  return true;
}
bool BaseCharacterEntity::StopCharge() {
  if (!IsLocallyControlled() || !chargeComponent_) return false;
  chargeComponent_->StopCharge();
  return true;
}
bool BaseCharacterEntity::Reload(bool isLeftHand) {
  if (!IsLocallyControlled() || !reloadComponent_ || !ValidateReload(isLeftHand)) return false;
  reloadComponent_->Reload(isLeftHand);
  return true;
}
void BaseCharacterEntity::InterruptCastingSkill() {
  if (useSkillComponent_) useSkillComponent_->InterruptCastingSkill();
}
void BaseCharacterEntity::ClearActionStates() {
  if (attackComponent_) attackComponent_->ClearAttackStates();
  if (useSkillComponent_) useSkillComponent_->ClearUseSkillStates();
  if (reloadComponent_) reloadComponent_->ClearReloadStates();
  if (chargeComponent_) chargeComponent_->ClearChargeStates();
}

// ---------------------------------------------------------------- may it?

bool BaseCharacterEntity::CanDoActions() const {
  const bool isBusy = (attackComponent_ && attackComponent_->IsAttacking()) ||
                      (useSkillComponent_ && useSkillComponent_->IsUsingSkill()) ||
                      (reloadComponent_ && reloadComponent_->IsReloading());
  return !IsDead() && !isBusy && !IsPlayingActionAnimation();
}
bool BaseCharacterEntity::CanAttack() const {
  return CanDoActions() && !Caches().disallowAttack &&
         (!PassengingVehicleEntity() || PassengingVehicleSeat().canAttack);
}
bool BaseCharacterEntity::CanUseSkill() const {
  return CanDoActions() && !Caches().disallowUseSkill &&
         (!PassengingVehicleEntity() || PassengingVehicleSeat().canUseSkill);
}
bool BaseCharacterEntity::CanUseItem() const { return !IsDead() && !Caches().disallowUseItem; }

// When the last one of a stack goes in a bag without slots, the items behind it move up. A client knows their new
// places only after the answer.
void BaseCharacterEntity::AwaitPlaces(int16_t used) {
  if (IsServer() || GameInstance::Singleton()->IsLimitInventorySlot() || nonEquipItems[used]->amount > 1) return;
  constexpr double JITTER = 0.1;  // seconds
  const double roundTrip = Identity().Manager()->client.RoundTripMs(engine::SERVER_CONNECTION) / 1000.0;
  placesKnownAt_ = engine::App::Current().time.unscaledTime + roundTrip + JITTER;
}
bool BaseCharacterEntity::KnowsPlaces() const { return engine::App::Current().time.unscaledTime >= placesKnownAt_; }

bool BaseCharacterEntity::IsPlayingAttackOrUseSkillAnimation() const {
  return animActionType >= AnimActionType::AttackRightHand && animActionType <= AnimActionType::SkillLeftHand;
}
bool BaseCharacterEntity::IsPlayingReloadAnimation() const { return animActionType >= AnimActionType::ReloadRightHand; }

bool BaseCharacterEntity::CanDoNextAction() const {
  return engine::App::Current().time.unscaledTime - lastActionTime_ >= static_cast<double>(ACTION_DELAY);
}
bool BaseCharacterEntity::UpdateLastActionTime() {
  if (!CanDoNextAction()) return false;
  lastActionTime_ = engine::App::Current().time.unscaledTime;
  return true;
}

bool BaseCharacterEntity::ValidateAttack(bool isLeftHand) {
  if (!CanAttack() || wishes.NeedHands() || !UpdateLastActionTime()) return false;
  const CharacterItemPtr weapon = CharacterDataExtension::GetAvailableWeapon(*this, isLeftHand);
  if (ValidateAmmo(weapon, 1)) return true;
  QueueGameMessage(UITextKeys::UI_ERROR_NO_AMMO);
  if (const IWeaponItem* data = weapon ? weapon->GetWeaponItem() : nullptr)
    if (BaseCharacterModel* shown = CharacterModel()) shown->PlaySound(data->EmptyClip());
  return false;
}

bool BaseCharacterEntity::ValidateUseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId) {
  if (!CanUseSkill() || !UpdateLastActionTime()) return false;
  BaseSkill* skill = GameInstance::Skills().Get(dataId);
  const int16_t* learned = skill ? Caches().skills.Find(skill) : nullptr;
  if (!learned) return false;
  UITextKeys refusal = UITextKeys::NONE;
  if (skill->CanUse(*this, *learned, isLeftHand, targetObjectId, refusal)) return true;
  QueueGameMessage(refusal);
  return false;
}

bool BaseCharacterEntity::ValidateUseSkillItem(int16_t index, bool isLeftHand, uint32_t targetObjectId) {
  if (!CanUseItem() || !KnowsPlaces() || !UpdateLastActionTime() || !nonEquipItems.HasIndex(index) ||
      nonEquipItems[index]->IsLock())
    return false;
  const ISkillItem* item = nonEquipItems[index]->GetSkillItem();
  if (!item || !item->UsingSkill()) return false;
  UITextKeys refusal = UITextKeys::NONE;
  if (item->UsingSkill()->CanUse(*this, item->UsingSkillLevel(), isLeftHand, targetObjectId, refusal, true))
    return true;
  QueueGameMessage(refusal);
  return false;
}

bool BaseCharacterEntity::ValidateReload(bool isLeftHand) const {
  if (!CanDoActions()) return false;
  const EquipWeaponsPtr weapons = EquipWeapons();
  return !(isLeftHand ? weapons->leftHand : weapons->rightHand)->IsAmmoFull();
}

// ---------------------------------------------------------------- ammunition

// What a weapon shoots; none for one that needs nothing.
static const AmmoType* RequiredAmmo(const CharacterItemPtr& weapon) {
  const IWeaponItem* item = weapon ? weapon->GetWeaponItem() : nullptr;
  return item && item->WeaponType() ? item->WeaponType()->requireAmmoType : nullptr;
}

bool BaseCharacterEntity::ValidateAmmo(const CharacterItemPtr& weapon, int16_t amount,
                                       bool validIfNoRequireAmmoType) const {
  const AmmoType* ammoType = RequiredAmmo(weapon);
  if (!ammoType) return validIfNoRequireAmmoType;
  if (weapon->GetWeaponItem()->AmmoCapacity() > 0) return weapon->ammo >= amount;
  return CharacterDataExtension::CountAmmos(*this, ammoType) >= amount;
}

bool BaseCharacterEntity::DecreaseAmmos(const CharacterItemPtr& weapon, bool isLeftHand, int16_t amount,
                                        DamageMap& increaseDamages, bool validIfNoRequireAmmoType) {
  increaseDamages.Clear();
  const AmmoType* ammoType = RequiredAmmo(weapon);
  if (!ammoType) return validIfNoRequireAmmoType;
  if (weapon->GetWeaponItem()->AmmoCapacity() > 0) {
    const CharacterItemPtr held = CharacterDataExtension::FindInHand(*this, weapon, isLeftHand);
    if (!held || held->ammo < amount) return false;
    held->ammo = static_cast<int16_t>(held->ammo - amount);
    SetEquipWeapons(EquipWeapons());  // tells all clients
    return true;
  }
  if (!CharacterDataExtension::DecreaseAmmos(*this, ammoType, amount, increaseDamages)) return false;
  CharacterDataExtension::FillEmptySlots(*this);
  return true;
}

// ---------------------------------------------------------------- how it is done

static int32_t WeaponTypeOf(const CharacterItemPtr& weapon) {
  const IWeaponItem* item = weapon ? weapon->GetWeaponItem() : nullptr;
  return item && item->WeaponType() ? item->WeaponType()->DataId() : 0;
}
static AnimActionType OfHand(AnimActionType rightHand, bool isLeftHand) {
  return static_cast<AnimActionType>(static_cast<uint8_t>(rightHand) + (isLeftHand ? 1 : 0));
}

ActionData BaseCharacterEntity::GetAttackingData(bool& isLeftHand) const {
  CharacterItemPtr weapon = CharacterDataExtension::GetAvailableWeapon(*this, isLeftHand);
  return {OfHand(AnimActionType::AttackRightHand, isLeftHand), WeaponTypeOf(weapon), weapon};
}
ActionData BaseCharacterEntity::GetReloadingData(bool& isLeftHand) const {
  CharacterItemPtr weapon = CharacterDataExtension::GetAvailableWeapon(*this, isLeftHand);
  return {OfHand(AnimActionType::ReloadRightHand, isLeftHand), WeaponTypeOf(weapon), weapon};
}
ActionData BaseCharacterEntity::GetUsingSkillData(BaseSkill* skill, bool& isLeftHand) const {
  ActionData data{.weapon = CharacterDataExtension::GetAvailableWeapon(*this, isLeftHand)};
  const BaseCharacterModel* shown = CharacterModel();
  if (!skill || !shown) return data;
  if (shown->UseSkillActivateAnimationType(*skill) == SkillActivateAnimationType::UseActivateAnimation) {
    data.animActionType = OfHand(AnimActionType::SkillRightHand, isLeftHand);
    data.animationDataId = skill->DataId();
  } else if (skill->IsAttack()) {
    data.animActionType = OfHand(AnimActionType::AttackRightHand, isLeftHand);
    data.animationDataId = WeaponTypeOf(data.weapon);
  }
  return data;
}

DamageMap BaseCharacterEntity::GetWeaponDamagesWithBuffs(const CharacterItemPtr& weapon) const {
  DamageMap damages;
  GameDataHelpers::CombineDamages(damages, CharacterDataExtension::GetWeaponDamages(*this, weapon));
  return GameDataHelpers::CombineDamages(damages, Caches().increaseDamages);
}

ActionAnimation BaseCharacterEntity::GetRandomAnimationData(enum AnimActionType type, int32_t dataId,
                                                            int32_t randomSeed) const {
  const BaseCharacterModel* shown = CharacterModel();
  if (!shown) return {};
  switch (type) {
    case AnimActionType::AttackRightHand:
      return shown->GetRandomRightHandAttackAnimation(dataId, randomSeed);
    case AnimActionType::AttackLeftHand:
      return shown->GetRandomLeftHandAttackAnimation(dataId, randomSeed);
    case AnimActionType::SkillRightHand:
    case AnimActionType::SkillLeftHand:
      return shown->GetSkillActivateAnimation(dataId);
    default:
      return {};
  }
}
ActionAnimation BaseCharacterEntity::GetAnimationData(enum AnimActionType type, int32_t dataId,
                                                      int32_t animationIndex) const {
  const BaseCharacterModel* shown = CharacterModel();
  if (!shown) return {};
  switch (type) {
    case AnimActionType::AttackRightHand:
      return shown->GetRightHandAttackAnimation(dataId, animationIndex);
    case AnimActionType::AttackLeftHand:
      return shown->GetLeftHandAttackAnimation(dataId, animationIndex);
    case AnimActionType::SkillRightHand:
    case AnimActionType::SkillLeftHand:
      return shown->GetSkillActivateAnimation(dataId);
    case AnimActionType::ReloadRightHand:
      return shown->GetRightHandReloadAnimation(dataId);
    case AnimActionType::ReloadLeftHand:
      return shown->GetLeftHandReloadAnimation(dataId);
    default:
      return {};
  }
}
float BaseCharacterEntity::GetAnimSpeedRate(enum AnimActionType type) const {
  return type == AnimActionType::AttackRightHand || type == AnimActionType::AttackLeftHand ? GetAttackSpeed() : 1;
}
float BaseCharacterEntity::GetAttackSpeed() const { return std::max(0.1f, Caches().stats.atkSpeed); }

// ---------------------------------------------------------------- aiming

AimPosition BaseCharacterEntity::GetAttackAimPosition(bool isLeftHand) const {
  const DamageInfo& damageInfo = CharacterDataExtension::GetWeaponDamageInfo(*this, isLeftHand);
  return GetAttackAimPosition(damageInfo, isLeftHand);
}
AimPosition BaseCharacterEntity::GetAttackAimPosition(const DamageInfo& damageInfo, bool isLeftHand) const {
  const Vector3 position = damageInfo.GetDamageTransform(*this, isLeftHand).Position();
  const BaseGameEntity* target = GetTargetEntity();
  if (!target || target == this) return AimPosition::CreateDirection(position, transform->Forward());
  const auto* damageable = dynamic_cast<const DamageableEntity*>(target);
  return GetAttackAimPosition(
      position, damageable ? damageable->OpponentAimTransform().transform.Position() : target->transform->Position());
}
AimPosition BaseCharacterEntity::GetAttackAimPosition(bool isLeftHand, const Vector3& targetPosition) const {
  const DamageInfo& damageInfo = CharacterDataExtension::GetWeaponDamageInfo(*this, isLeftHand);
  return GetAttackAimPosition(damageInfo, isLeftHand, targetPosition);
}
AimPosition BaseCharacterEntity::GetAttackAimPosition(const DamageInfo& damageInfo, bool isLeftHand,
                                                      const Vector3& targetPosition) const {
  return GetAttackAimPosition(damageInfo.GetDamageTransform(*this, isLeftHand).Position(), targetPosition);
}
AimPosition BaseCharacterEntity::GetAttackAimPosition(const Vector3& position, const Vector3& targetPosition) {
  if (IsFlatWorld()) return AimPosition::CreatePosition(targetPosition);
  return AimPosition::CreateDirection(position, (targetPosition - position).Normalized());
}

// The weapon of a hand, else of the other one, else the game's.
static const IWeaponItem& WeaponFor(const BaseCharacterEntity& character, bool isLeftHand) {
  const EquipWeaponsPtr weapons = character.EquipWeapons();
  const IWeaponItem* right = weapons->rightHand->GetWeaponItem();
  const IWeaponItem* left = weapons->leftHand->GetWeaponItem();
  const IWeaponItem* wanted = isLeftHand ? (left ? left : right) : (right ? right : left);
  return wanted ? *wanted : *GameInstance::Singleton()->DefaultWeaponItem();
}

CrosshairSetting BaseCharacterEntity::GetCrosshairSetting() const {
  const EquipWeaponsPtr weapons = EquipWeapons();
  const IWeaponItem* rightItem = weapons->rightHand->GetWeaponItem();
  const IWeaponItem* leftItem = weapons->leftHand->GetWeaponItem();
  if (!rightItem || !leftItem) return WeaponFor(*this, false).CrosshairSetting();
  const struct CrosshairSetting &right = rightItem->CrosshairSetting(), &left = leftItem->CrosshairSetting();
  return {.hidden = right.hidden || left.hidden,
          .expandPerFrameWhileMoving = (right.expandPerFrameWhileMoving + left.expandPerFrameWhileMoving) / 2,
          .expandPerFrameWhileAttacking = (right.expandPerFrameWhileAttacking + left.expandPerFrameWhileAttacking) / 2,
          .shrinkPerFrame = (right.shrinkPerFrame + left.shrinkPerFrame) / 2,
          .minSpread = (right.minSpread + left.minSpread) / 2,
          .maxSpread = (right.maxSpread + left.maxSpread) / 2};
}
float BaseCharacterEntity::GetAttackDistance(bool isLeftHand) const {
  return CharacterDataExtension::GetWeaponDamageInfo(*this, WeaponFor(*this, isLeftHand)).GetDistance();
}
float BaseCharacterEntity::GetAttackFov(bool isLeftHand) const {
  return CharacterDataExtension::GetWeaponDamageInfo(*this, WeaponFor(*this, isLeftHand)).GetFov();
}

}  // namespace Kalvora
