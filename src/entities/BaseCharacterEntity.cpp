#include "entities/BaseCharacterEntity.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterDataExtension.h"
#include "combat/CharacterRecoveryComponent.h"
#include "combat/CharacterSkillAndBuffComponent.h"
#include "combat/DefaultCharacterAttackComponent.h"
#include "combat/DefaultCharacterChargeComponent.h"
#include "combat/DefaultCharacterReloadComponent.h"
#include "combat/DefaultCharacterUseSkillComponent.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/GenericUtils.h"
#include "entities/OverHead.h"
#include "gamedata/Attributes.h"
#include "gamedata/MapInfo.h"
#include "net/client/ClientGenericActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"
#include "ui/hud/UICharacterEntity.h"
#include "world/objects/VehicleEntity.h"

namespace Kalvora {

using engine::From;
using engine::To;

void BaseCharacterEntity::Describe(ClassBuilder<BaseCharacterEntity>& entity) {
  entity
      .Fields<&BaseCharacterEntity::meleeDamageTransform, &BaseCharacterEntity::missileDamageTransform,
              &BaseCharacterEntity::characterUiTransform, &BaseCharacterEntity::miniMapUiTransform,
              &BaseCharacterEntity::race, &BaseCharacterEntity::onDead, &BaseCharacterEntity::onRespawn,
              &BaseCharacterEntity::onLevelUp>()
      .Receives<&BaseCharacterEntity::ServerPickupItem, &BaseCharacterEntity::ServerPickupItemFromContainer,
                &BaseCharacterEntity::ServerPickupAllItemsFromContainer, &BaseCharacterEntity::ServerPickupNearbyItems,
                &BaseCharacterEntity::ServerDropItem, &BaseCharacterEntity::ServerUnSummon>(To::Server,
                                                                                            From::OwnerClient)
      .Receives<&BaseCharacterEntity::AllOnDead, &BaseCharacterEntity::AllOnRespawn,
                &BaseCharacterEntity::AllOnLevelUp>(To::All, From::Server);
}

// ---------------------------------------------------------------- made and set up

void BaseCharacterEntity::InitialRequiredComponents() {
  DamageableEntity::InitialRequiredComponents();
  if (!meleeDamageTransform) meleeDamageTransform = gameObject;
  if (!missileDamageTransform) missileDamageTransform = meleeDamageTransform;
  if (!characterUiTransform) characterUiTransform = gameObject;
  if (!miniMapUiTransform) miniMapUiTransform = gameObject;
  modelManager_ = &gameObject->GetOrAddComponent<CharacterModelManager>();
  using Utils = GenericUtils;
  attackComponent_ = &Utils::GetOrAddComponent<ICharacterAttackComponent, DefaultCharacterAttackComponent>(*gameObject);
  useSkillComponent_ =
      &Utils::GetOrAddComponent<ICharacterUseSkillComponent, DefaultCharacterUseSkillComponent>(*gameObject);
  reloadComponent_ = &Utils::GetOrAddComponent<ICharacterReloadComponent, DefaultCharacterReloadComponent>(*gameObject);
  chargeComponent_ = &Utils::GetOrAddComponent<ICharacterChargeComponent, DefaultCharacterChargeComponent>(*gameObject);
  gameObject->GetOrAddComponent<CharacterRecoveryComponent>();
  gameObject->GetOrAddComponent<CharacterSkillAndBuffComponent>();
}

void BaseCharacterEntity::EntityAwake() {
  DamageableEntity::EntityAwake();
  gameObject->layer = GameInstance::Singleton()->characterLayer;
  attackPhysicFunctions_ = std::make_unique<PhysicFunctions>();
  findPhysicFunctions_ = std::make_unique<PhysicFunctions>();
  isRecaching_ = true;
}

void BaseCharacterEntity::SetupNetElements() {
  DamageableEntity::SetupNetElements();
  isImmune.options.delivery = currentHp.options.delivery = engine::Delivery::ReliableOrdered;
}

void BaseCharacterEntity::EntityOnDestroy() {
  DamageableEntity::EntityOnDestroy();
  if (uiCharacterEntity) engine::Destroy(*uiCharacterEntity->gameObject);
}

// ---------------------------------------------------------------- each frame

void BaseCharacterEntity::EntityUpdate() {
  MakeCaches();
  hasFallenOut_ = HasFallenOut();
  if (IsDead()) ExitVehicle();
  DamageableEntity::EntityUpdate();
  PushGameMessages();
}
void BaseCharacterEntity::Landed(const Vector3& from) {
  GameInstance::Singleton()->gameplayRule->ApplyFallDamage(*this, from);
}

bool BaseCharacterEntity::HasFallenOut() {
  if (respawnGroundedCheckCountDown > 0) {
    respawnGroundedCheckCountDown -= engine::App::Current().time.deltaTime;
    return false;
  }
  const BaseMapInfo* map = CurrentMapInfo();
  if (!map || IsFlatWorld() || transform->Position().y > map->DeadY()) return false;
  if (IsServer() && !IsDead()) {
    SetCurrentHp(0);
    ValidateRecovery(GetInfo());
  }
  // One whose owner decides where it is falls on until the server has seen it here.
  return IsServer() || IsDead() || movementSecure == MovementSecure::ServerAuthoritative;
}

void BaseCharacterEntity::ShowMovement() {
  modelManager_->UpdatePassengingVehicle(PassengingVehicleType(), PassengingVehicleSeatIndex());
  modelManager_->SetIsHide(CharacterModelManager::HIDE_SETTER_ENTITY, IsHide());
  if (!GameEntityModel::IsSeen()) return;
  const auto show = [&](BaseCharacterModel& shown) {
    shown.SetIsDead(IsDead());
    shown.SetMoveAnimationSpeedMultiplier(MoveAnimationSpeedMultiplier());
    shown.SetMovementState(MovementState(), ExtraMovementState(), Direction2D(), Caches().freezeAnimation);
  };
  if (BaseCharacterModel* thirdPerson = CharacterModel()) show(*thirdPerson);
  if (BaseCharacterModel* firstPerson = FpsModel(); firstPerson && IsClient() && firstPerson->gameObject->IsActive())
    show(*firstPerson);
}

void BaseCharacterEntity::PushGameMessages() {
  if (!IsOwnerClient()) return;
  if (pushGameMessageCountDown_ > 0) pushGameMessageCountDown_ -= engine::App::Current().time.deltaTime;
  if (pushGameMessageCountDown_ > 0 || pushingGameMessages_.empty()) return;
  pushGameMessageCountDown_ = COMBATANT_MESSAGE_DELAY;
  const UITextKeys message = pushingGameMessages_.front();
  pushingGameMessages_.erase(pushingGameMessages_.begin());
  ClientGenericActions::ClientReceiveGameMessage(message);
}
// Each waits once: what is refused is tried again ten times a second, and the player would be told of it for minutes.
void BaseCharacterEntity::QueueGameMessage(UITextKeys error) {
  const bool waits = std::ranges::find(pushingGameMessages_, error) != pushingGameMessages_.end();
  if (IsOwnerClient() && !waits) pushingGameMessages_.push_back(error);
}

// ---------------------------------------------------------------- what it holds

EquipWeaponsPtr BaseCharacterEntity::EquipWeapons() const {
  return selectableWeaponSets.HasIndex(EquipWeaponSet()) ? selectableWeaponSets[EquipWeaponSet()]
                                                         : std::make_shared<class EquipWeapons>();
}
void BaseCharacterEntity::SetEquipWeapons(EquipWeaponsPtr weapons) {
  CharacterDataExtension::FillWeaponSetsIfNeeded(*this, EquipWeaponSet());
  if (selectableWeaponSets.HasIndex(EquipWeaponSet())) selectableWeaponSets.Set(EquipWeaponSet(), std::move(weapons));
}

// ---------------------------------------------------------------- how it is seen

BaseCharacterModel* BaseCharacterEntity::CharacterModel() const { return modelManager_->ActiveTpsModel(); }
BaseCharacterModel* BaseCharacterEntity::FpsModel() const { return modelManager_->ActiveFpsModel(); }

void BaseCharacterEntity::SetPitch(float degrees) {
  pitch.Set(static_cast<uint8_t>(static_cast<int32_t>(degrees / 360 * 100)));
}

void BaseCharacterEntity::InstantiateUI(const Ref<UICharacterEntity>& prefab) {
  if (GameEntityModel::IsSeen() && HangOver(*this, characterUiTransform, prefab, uiCharacterEntity))
    uiCharacterEntity->SetData(this);
}

// ---------------------------------------------------------------- moving

bool BaseCharacterEntity::CanCrouch() const {
  const enum MovementState state = MovementState();
  return Has(state, MovementState::IsGrounded) && !Has(state, MovementState::IsUnderWater);
}

float BaseCharacterEntity::GetMoveSpeed(enum MovementState movementState,
                                        enum ExtraMovementState extraMovementState) const {
  GameInstance& game = *GameInstance::Singleton();
  BaseGameplayRule& rule = *game.gameplayRule;
  auto& self = const_cast<BaseCharacterEntity&>(*this);
  const double now = engine::App::Current().time.unscaledTime;
  const auto hasJust = [&](double endTime) { return now - endTime < double{game.returnMoveSpeedDelayAfterAction}; };

  float speed = Caches().stats.moveSpeed;
  if (attackComponent_ && (attackComponent_->IsAttacking() || hasJust(attackComponent_->LastAttackEndTime())))
    speed *= attackComponent_->MoveSpeedRateWhileAttacking();
  else if (useSkillComponent_ &&
           (useSkillComponent_->IsUsingSkill() || hasJust(useSkillComponent_->LastUseSkillEndTime())))
    speed *= useSkillComponent_->MoveSpeedRateWhileUsingSkill();
  else if (reloadComponent_ && reloadComponent_->IsReloading())
    speed *= reloadComponent_->MoveSpeedRateWhileReloading();
  else if (chargeComponent_ && chargeComponent_->IsCharging()) speed *= chargeComponent_->MoveSpeedRateWhileCharging();

  if (Has(movementState, MovementState::IsUnderWater)) speed *= rule.GetSwimMoveSpeedRate(self);
  else if (extraMovementState == ExtraMovementState::IsSprinting) speed *= rule.GetSprintMoveSpeedRate(self);
  else if (extraMovementState == ExtraMovementState::IsWalking) speed *= rule.GetWalkMoveSpeedRate(self);
  else if (extraMovementState == ExtraMovementState::IsCrouching) speed *= rule.GetCrouchMoveSpeedRate(self);
  else if (extraMovementState == ExtraMovementState::IsCrawling) speed *= rule.GetCrawlMoveSpeedRate(self);
  return Caches().isOverweight ? speed * rule.GetOverweightMoveSpeedRate(self) : speed;
}

float BaseCharacterEntity::MoveAnimationSpeedMultiplier() const {
  const float baseMoveSpeed = Caches().baseMoveSpeed;
  return baseMoveSpeed > 0 ? GetMoveSpeed(MovementState(), ExtraMovementState::None) / baseMoveSpeed : 1;
}

void BaseCharacterEntity::OnTeleport(const Vector3& position, const Quaternion& rotation) {
  DamageableEntity::OnTeleport(position, rotation);
  SetTargetEntity(nullptr);
}

void BaseCharacterEntity::Mount(const Ref<VehicleEntity>& prefab) {
  const double now = engine::App::Current().time.unscaledTime;
  if (!IsServer() || !prefab || now - lastMountTime_ < static_cast<double>(GameInstance::Singleton()->mountDelay))
    return;
  lastMountTime_ = now;
  Vector3 position = transform->Position();
  if (const IVehicleEntity* vehicle = PassengingVehicleEntity()) {
    position = vehicle->Entity()->transform->Position();
    ExitVehicle();
  }
  engine::WorldNetworkManager& world = *Identity().Manager();
  const Quaternion facing = Quaternion::Euler({0, transform->Rotation().EulerAngles().y, 0});
  engine::NetworkObject* spawned = world.Instantiate(prefab->gameObject->TemplateHash(), position, facing);
  if (!spawned || !world.Spawn(*spawned, OwnerConnection())) return;
  if (!EnterVehicle(spawned->gameObject->GetComponent<IVehicleEntity>(), 0)) spawned->NetworkDestroy();
}

BaseCharacterEntity::BaseCharacterEntity() = default;
BaseCharacterEntity::~BaseCharacterEntity() = default;
bool BaseCharacterEntity::CallAllOnDead() { return Call<&BaseCharacterEntity::AllOnDead>(); }
bool BaseCharacterEntity::CallAllOnRespawn() { return Call<&BaseCharacterEntity::AllOnRespawn>(); }
bool BaseCharacterEntity::CallAllOnLevelUp() { return Call<&BaseCharacterEntity::AllOnLevelUp>(); }

}  // namespace Kalvora
