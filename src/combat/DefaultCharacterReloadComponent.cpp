#include "combat/DefaultCharacterReloadComponent.h"

#include "character/CharacterDataExtension.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static const engine::Register<DefaultCharacterReloadComponent> registered;

void DefaultCharacterReloadComponent::Describe(ClassBuilder<DefaultCharacterReloadComponent>& component) {
  component.Receives<&DefaultCharacterReloadComponent::ServerReload>(engine::To::Server, engine::From::OwnerClient)
      .Receives<&DefaultCharacterReloadComponent::AllPlayReloadAnimation>(
          engine::To::All, engine::From::Server, {.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL});
}

static const AmmoType* AmmoOf(const IWeaponItem* item) {
  return item && item->WeaponType() ? item->WeaponType()->requireAmmoType : nullptr;
}

int32_t DefaultCharacterReloadComponent::AmountToLoad(bool isLeftHand) const {
  const EquipWeaponsPtr hands = Entity()->EquipWeapons();
  const CharacterItemPtr& weapon = isLeftHand ? hands->leftHand : hands->rightHand;
  const IWeaponItem* item = weapon->GetWeaponItem();
  const AmmoType* ammoType = AmmoOf(item);
  if (!ammoType || item->AmmoCapacity() <= 0) return 0;
  return std::min(CharacterDataExtension::CountAmmos(*Entity(), ammoType), item->AmmoCapacity() - weapon->ammo);
}

// An empty weapon is reloaded by itself: its player's program wants it in each frame, also when nothing is left.
void DefaultCharacterReloadComponent::Reload(bool isLeftHand) {
  if (AmountToLoad(isLeftHand) > 0) Call<&DefaultCharacterReloadComponent::ServerReload>(isLeftHand);
}
void DefaultCharacterReloadComponent::ServerReload(bool isLeftHand) {
  const int32_t amount = AmountToLoad(isLeftHand);
  if (amount <= 0 || !TryFreeHands() || !Entity()->CanDoActions()) return;
  Call<&DefaultCharacterReloadComponent::AllPlayReloadAnimation>(isLeftHand, static_cast<int16_t>(amount));
}

void DefaultCharacterReloadComponent::AllPlayReloadAnimation(bool isLeftHand, int16_t reloadingAmmoAmount) {
  if (!Entity()->IsDead()) Play(ReloadRoutine(isLeftHand, reloadingAmmoAmount));
}

void DefaultCharacterReloadComponent::SetReloadActionStates(AnimActionType animActionType,
                                                            int16_t reloadingAmmoAmount) {
  Entity()->ClearActionStates();
  Entity()->animActionType = animActionType;
  reloadingAmmoAmount_ = reloadingAmmoAmount;
  isReloading_ = true;
}
// All actions end here: what its hands are seen doing is cleared together with this.
void DefaultCharacterReloadComponent::ClearReloadStates() {
  Entity()->animActionType = AnimActionType::None;
  Entity()->animActionDataId = 0;
  reloadingAmmoAmount_ = 0;
  isReloading_ = false;
}

Task<> DefaultCharacterReloadComponent::ReloadRoutine(bool isLeftHand, int16_t reloadingAmmoAmount) {
  const BaseCharacterEntity& character = *Entity();
  const ActionData reload = character.GetReloadingData(isLeftHand);
  const ActionAnimation animation = character.GetAnimationData(reload.animActionType, reload.animationDataId, 0);
  SetReloadActionStates(reload.animActionType, reloadingAmmoAmount);
  const IWeaponItem* item = reload.weapon->GetWeaponItem();
  moveSpeedRateWhileReloading_ = item ? CharacterDataExtension::GetMoveSpeedRateWhileReloading(character, *item) : 1;
  const float speed = SpeedOf(animation, reload.animActionType);
  const auto triggers = static_cast<int32_t>(animation.triggerDurations.size());
  KeepHandsBusy(animation.totalDuration * static_cast<float>(triggers) / speed);
  for (BaseCharacterModel* model : Models())
    model->PlayActionAnimation(reload.animActionType, reload.animationDataId, 0, 1);
  if (IsClient()) {
    for (BaseCharacterModel* body : Bodies()) body->PlayEquippedWeaponReload(isLeftHand);
    if (BaseCharacterModel* shown = character.CharacterModel(); shown && item) shown->PlaySound(item->ReloadClip());
  }
  for (const float duration : animation.triggerDurations) {  // each in a clip of its own
    co_await Wait(duration, speed);
    // What can't be shared out evenly is left for the next time, but one goes in: a musket takes no more.
    const int32_t share = std::max(reloadingAmmoAmount_ / triggers, reloadingAmmoAmount_ > 0 ? 1 : 0);
    if (IsServer()) Load(reload.weapon, isLeftHand, share);
    co_await Wait(animation.totalDuration - duration, speed);
  }
}

void DefaultCharacterReloadComponent::Load(const CharacterItemPtr& weapon, bool isLeftHand, int32_t amount) {
  BaseCharacterEntity& character = *Entity();
  const CharacterItemPtr held = CharacterDataExtension::FindInHand(character, weapon, isLeftHand);
  const IWeaponItem* item = held ? held->GetWeaponItem() : nullptr;
  if (!item) return;
  amount = std::min(amount, item->AmmoCapacity() - held->ammo);
  DamageMap increaseDamages;
  if (amount <= 0 ||
      !CharacterDataExtension::DecreaseAmmos(character, AmmoOf(item), static_cast<int16_t>(amount), increaseDamages))
    return;
  CharacterDataExtension::FillEmptySlots(character);
  held->ammo = static_cast<int16_t>(held->ammo + amount);
  character.SetEquipWeapons(character.EquipWeapons());  // sent to all clients
}

}  // namespace Kalvora
