#include "ui/items/UIAmmoAmount.h"

#include "character/CharacterRelatesDataExtension.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"
#include "ui/framework/FillWidgets.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIAmmoAmount> registered;

void UIAmmoAmount::Describe(ClassBuilder<UIAmmoAmount>& view) {
  using Self = UIAmmoAmount;
  view.Fields<&Self::uiRightHandAmmoRoot, &Self::uiLeftHandAmmoRoot, &Self::uiTextRightHandCurrentAmmo,
              &Self::uiTextLeftHandCurrentAmmo, &Self::uiTextRightHandReserveAmmo, &Self::uiTextLeftHandReserveAmmo,
              &Self::uiTextRightHandSumAmmo, &Self::uiTextLeftHandSumAmmo>()
      .Fields<&Self::rightHandRequireAmmoSymbols, &Self::leftHandRequireAmmoSymbols,
              &Self::rightHandNoRequireAmmoSymbols, &Self::leftHandNoRequireAmmoSymbols, &Self::gageRightHandAmmo,
              &Self::gageLeftHandAmmo>();
}

void UIAmmoAmount::UpdateData() {
  const ICharacterData* player = PlayingCharacter();
  const EquipWeaponsPtr hands = player ? player->EquipWeapons() : nullptr;
  UpdateUI(uiRightHandAmmoRoot, uiTextRightHandCurrentAmmo, uiTextRightHandReserveAmmo, uiTextRightHandSumAmmo,
           rightHandRequireAmmoSymbols, rightHandNoRequireAmmoSymbols, gageRightHandAmmo,
           hands ? hands->rightHand : nullptr);
  UpdateUI(uiLeftHandAmmoRoot, uiTextLeftHandCurrentAmmo, uiTextLeftHandReserveAmmo, uiTextLeftHandSumAmmo,
           leftHandRequireAmmoSymbols, leftHandNoRequireAmmoSymbols, gageLeftHandAmmo,
           hands ? hands->leftHand : nullptr);
}

void UIAmmoAmount::UpdateUI(const Ref<GameObject>& root, const Ref<TextWrapper>& textCurrentAmmo,
                            const Ref<TextWrapper>& textReserveAmmo, const Ref<TextWrapper>& textSumAmmo,
                            const Objects& requireAmmoSymbols, const Objects& noRequireAmmoSymbols,
                            UIGageValue& gageAmmo, const CharacterItemPtr& characterItem) {
  const IWeaponItem* weapon = NotEmptySlot(characterItem) ? characterItem->GetWeaponItem() : nullptr;
  const AmmoType* ammoType = weapon && weapon->WeaponType() ? weapon->WeaponType()->requireAmmoType : nullptr;
  const int16_t capacity = ammoType ? weapon->AmmoCapacity() : 0;
  ShowWhen(ammoType != nullptr, root);
  ShowWhen(capacity > 0, textCurrentAmmo);
  ShowWhen(ammoType != nullptr, textReserveAmmo);
  ShowWhen(ammoType != nullptr, textSumAmmo);
  ShowWhen(ammoType != nullptr, requireAmmoSymbols);
  ShowWhen(ammoType == nullptr, noRequireAmmoSymbols);
  gageAmmo.SetVisible(capacity > 1);
  if (!ammoType) return;
  const int32_t loaded = characterItem->ammo;
  const ICharacterData* player = PlayingCharacter();
  const int32_t carried = player ? CharacterDataExtension::CountAmmos(*player, ammoType) : 0;
  WriteText(textCurrentAmmo, FormatNumber(loaded, "N0"));
  WriteText(textReserveAmmo, FormatNumber(carried, "N0"));
  WriteText(textSumAmmo, FormatNumber(loaded + carried, "N0"));
  gageAmmo.Update(loaded, capacity);
}

void UIAmmoAmount::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onEquipItemsOperation, entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation,
         entity.onNonEquipItemsOperation);
}

}  // namespace Kalvora
