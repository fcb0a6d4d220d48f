#include "presentation/control/ContextButtons.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "gamedata/IWeaponAbilityController.h"
#include "gamedata/WeaponAbilities.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<ActivateButtonActivator, PickUpButtonActivator, ReloadButtonActivator,
                              ZoomButtonActivator, RotateButtonActivator, ExitVehicleActivator, LockedPointerActivator,
                              FreePointerActivator, SetCrosshairColorWhileHitDamageable>
    registered;

void BaseButtonActivator::Describe(ClassBuilder<BaseButtonActivator>& activator) {
  activator.Fields<&BaseButtonActivator::activateObjects>();
}
void BaseButtonActivator::LateUpdate() {
  const bool canUse = CanUse();
  for (const Ref<GameObject>& object : activateObjects)
    if (object) object->SetActive(canUse);
}

bool ActivateButtonActivator::CanUse() const {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  return controller && controller->FindUseTarget();
}

bool PickUpButtonActivator::CanUse() const {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  return controller && controller->FindItemToPickUp();
}

bool ReloadButtonActivator::CanUse() const {
  const BasePlayerCharacterEntity* character = GameInstance::PlayingCharacterEntity();
  if (!character) return false;
  const auto takesAmmo = [](const CharacterItemPtr& held) {
    const IWeaponItem* weapon = held->GetWeaponItem();
    return weapon && weapon->WeaponType() && weapon->WeaponType()->requireAmmoType;
  };
  const EquipWeaponsPtr weapons = character->EquipWeapons();
  return takesAmmo(weapons->rightHand) || takesAmmo(weapons->leftHand);
}

bool ZoomButtonActivator::CanUse() const {
  const auto* controller = dynamic_cast<const IWeaponAbilityController*>(BasePlayerCharacterController::Singleton());
  return controller && engine::Cast<ZoomWeaponAbility>(controller->WeaponAbility());
}

bool RotateButtonActivator::CanUse() const {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  return controller && controller->ConstructingBuildingEntity();
}

bool ExitVehicleActivator::CanUse() const {
  const BasePlayerCharacterEntity* character = GameInstance::PlayingCharacterEntity();
  return character && character->PassengingVehicleEntity();
}

bool LockedPointerActivator::CanUse() const {
  if (!engine::Input::Current().cursorLocked) return false;
  const engine::GameObject* group = gameObject->Parent();
  if (!group) return true;
  const auto first = std::ranges::find_if(group->Children(), [](const auto& each) {
    return each->IsActive() && each->template GetComponent<LockedPointerActivator>();
  });
  return first->get() == gameObject;
}
bool FreePointerActivator::CanUse() const { return !engine::Input::Current().cursorLocked; }

void SetCrosshairColorWhileHitDamageable::Describe(ClassBuilder<SetCrosshairColorWhileHitDamageable>& crosshair) {
  crosshair.Fields<&SetCrosshairColorWhileHitDamageable::notHitColor, &SetCrosshairColorWhileHitDamageable::hitColor,
                   &SetCrosshairColorWhileHitDamageable::crosshairImages>();
}
void SetCrosshairColorWhileHitDamageable::LateUpdate() {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  const auto* shooter = engine::Cast<ShooterPlayerCharacterController>(controller);
  const bool isHit = controller && engine::Cast<DamageableEntity>(controller->SelectedEntity()) &&
                     (!shooter || shooter->CanHitSelected());  // the weapon may not reach it
  for (const Ref<engine::Graphic>& image : crosshairImages)
    if (image) image->SetColor(isHit ? hitColor : notHitColor);
}

}  // namespace Kalvora
