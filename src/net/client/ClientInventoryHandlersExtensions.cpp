#include "net/client/ClientInventoryHandlersExtensions.h"

#include "character/CharacterRecords.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/InventoryMessages.h"
#include "world/player/AskWhenFree.h"

namespace Kalvora {

// The left hand takes shields and what is made for it, and the second of two blades.
static bool IsForLeftHand(const IWeaponItem& weapon, const IPlayerCharacterData& character) {
  using enum WeaponItemEquipType;
  const WeaponItemEquipType type = ItemExtension::GetEquipType(&weapon);
  if (type != DualWieldable) return type == OffHandOnly;
  const CharacterItemPtr rightHand = character.EquipWeapons()->rightHand;
  const IWeaponItem* held = rightHand ? rightHand->GetWeaponItem() : nullptr;
  return held && ItemExtension::GetEquipType(held) == DualWieldable;
}

// The first free slot; when all are taken, the last.
static uint8_t SlotFor(const IArmorItem& armor, const IPlayerCharacterData& character) {
  const auto isTaken = [&](uint8_t slot) {
    return std::ranges::any_of(character.EquipItems(), [&](const CharacterItemPtr& worn) {
      const IArmorItem* other = worn->GetArmorItem();
      return other && other->ArmorType() == armor.ArmorType() && worn->equipSlotIndex == slot;
    });
  };
  const uint8_t slots = armor.ArmorType()->equippableSlots;
  for (uint8_t slot = 0; slot < slots; ++slot)
    if (!isTaken(slot)) return slot;
  return static_cast<uint8_t>(slots - 1);
}

void ClientInventoryHandlersExtensions::RequestEquipItem(IClientInventoryHandlers& handlers,
                                                         const IPlayerCharacterData& character, int16_t nonEquipIndex,
                                                         Callback<ResponseEquipArmorMessage> responseEquipArmor,
                                                         Callback<ResponseEquipWeaponMessage> responseEquipWeapon) {
  if (nonEquipIndex < 0 || nonEquipIndex >= character.NonEquipItems().Count()) return;
  const CharacterItem& item = *character.NonEquipItems()[nonEquipIndex];
  const IWeaponItem* weapon = item.GetWeaponItem();
  if (weapon || item.GetShieldItem())
    AskWhenFree(handlers.RequestEquipWeapon, {.nonEquipIndex = nonEquipIndex}, std::move(responseEquipWeapon),
                [&character, weapon](RequestEquipWeaponMessage& asked) {
                  asked.equipWeaponSet = character.EquipWeaponSet();
                  asked.isLeftHand = !weapon || IsForLeftHand(*weapon, character);
                });
  else if (const IArmorItem* armor = item.GetArmorItem(); armor && armor->ArmorType())
    AskWhenFree(
        handlers.RequestEquipArmor, {.nonEquipIndex = nonEquipIndex}, std::move(responseEquipArmor),
        [&character, armor](RequestEquipArmorMessage& asked) { asked.equipSlotIndex = SlotFor(*armor, character); });
}

void ClientInventoryHandlersExtensions::RequestEquipItem(IClientInventoryHandlers& handlers, int16_t nonEquipIndex,
                                                         InventoryType inventoryType, uint8_t equipSlotIndex,
                                                         Callback<ResponseEquipArmorMessage> responseEquipArmor,
                                                         Callback<ResponseEquipWeaponMessage> responseEquipWeapon) {
  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  if (isLeftHand || inventoryType == InventoryType::EquipWeaponRight)
    AskWhenFree(handlers.RequestEquipWeapon,
                {.nonEquipIndex = nonEquipIndex, .equipWeaponSet = equipSlotIndex, .isLeftHand = isLeftHand},
                std::move(responseEquipWeapon));
  else if (inventoryType == InventoryType::EquipItems)
    AskWhenFree(handlers.RequestEquipArmor, {.nonEquipIndex = nonEquipIndex, .equipSlotIndex = equipSlotIndex},
                std::move(responseEquipArmor));
}

void ClientInventoryHandlersExtensions::RequestUnEquipItem(
    IClientInventoryHandlers& handlers, InventoryType inventoryType, int16_t equipItemIndex, uint8_t equipWeaponSet,
    int16_t nonEquipIndex, Callback<ResponseUnEquipArmorMessage> responseUnEquipArmor,
    Callback<ResponseUnEquipWeaponMessage> responseUnEquipWeapon) {
  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  if (isLeftHand || inventoryType == InventoryType::EquipWeaponRight)
    AskWhenFree(handlers.RequestUnEquipWeapon,
                {.equipWeaponSet = equipWeaponSet, .isLeftHand = isLeftHand, .nonEquipIndex = nonEquipIndex},
                std::move(responseUnEquipWeapon));
  else if (inventoryType == InventoryType::EquipItems)
    AskWhenFree(handlers.RequestUnEquipArmor, {.equipIndex = equipItemIndex, .nonEquipIndex = nonEquipIndex},
                std::move(responseUnEquipArmor));
}

void ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(
    IClientInventoryHandlers& handlers, uint8_t equipWeaponSet,
    Callback<ResponseSwitchEquipWeaponSetMessage> responseSwitchEquipWeaponSet) {
  AskWhenFree(handlers.RequestSwitchEquipWeaponSet, {.equipWeaponSet = equipWeaponSet},
              std::move(responseSwitchEquipWeaponSet));
}

}  // namespace Kalvora
