#include "combat/DefaultCharacterChargeComponent.h"

#include "character/CharacterDataExtension.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static const engine::Register<DefaultCharacterChargeComponent> registered;

void DefaultCharacterChargeComponent::Describe(ClassBuilder<DefaultCharacterChargeComponent>& component) {
  component
      .Receives<&DefaultCharacterChargeComponent::ServerStartWeaponCharge,
                &DefaultCharacterChargeComponent::ServerStopWeaponCharge>(engine::To::Server, engine::From::OwnerClient)
      .Receives<&DefaultCharacterChargeComponent::AllPlayChargeAnimation,
                &DefaultCharacterChargeComponent::AllStopChargeAnimation>(
          engine::To::All, engine::From::Server, {.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL});
}

void DefaultCharacterChargeComponent::EntityAwake() {
  Entity()->onDead.Add(this, &DefaultCharacterChargeComponent::AllStopChargeAnimation);  // nothing else will stop it
}

void DefaultCharacterChargeComponent::ServerStartWeaponCharge(bool isLeftHand) {
  if (Entity()->IsDead() || !TryAcquire(*Entity(), Limit::Act)) return;
  isShown_ = true;
  Call<&DefaultCharacterChargeComponent::AllPlayChargeAnimation>(isLeftHand);
}
void DefaultCharacterChargeComponent::ServerStopWeaponCharge() {
  if (std::exchange(isShown_, false) && !Entity()->IsDead())
    Call<&DefaultCharacterChargeComponent::AllStopChargeAnimation>();
}

void DefaultCharacterChargeComponent::AllPlayChargeAnimation(bool isLeftHand) {
  if (Entity()->IsDead()) return;
  const CharacterItemPtr weapon = CharacterDataExtension::GetAvailableWeapon(*Entity(), isLeftHand);
  const IWeaponItem* item = weapon->GetWeaponItem();
  const int32_t weaponType = item && item->WeaponType() ? item->WeaponType()->DataId() : 0;
  for (BaseCharacterModel* model : Models()) {
    model->PlayWeaponChargeClip(weaponType, isLeftHand);
    model->PlayEquippedWeaponCharge(isLeftHand);
  }
  moveSpeedRateWhileCharging_ = item ? CharacterDataExtension::GetMoveSpeedRateWhileCharging(*Entity(), *item) : 1;
  isCharging_ = true;
}

void DefaultCharacterChargeComponent::AllStopChargeAnimation() {
  for (BaseCharacterModel* model : Models()) model->StopWeaponChargeAnimation();
  isCharging_ = false;
}

}  // namespace Kalvora
