// Requests to equip and unequip items, for windows. Each sends one request or, for what can't be worn, none, as soon as
// the hero's hands are free.
#pragma once

#include "core/Names.h"
#include "engine/net/Messages.h"

namespace Kalvora {

enum class InventoryType : uint8_t;
struct ResponseEquipArmorMessage;
struct ResponseEquipWeaponMessage;
struct ResponseSwitchEquipWeaponSetMessage;
struct ResponseUnEquipArmorMessage;
struct ResponseUnEquipWeaponMessage;

class ClientInventoryHandlersExtensions {
 public:
  template <class Answered>
  using Callback = engine::ResponseCallback<Answered>;

  // Where it fits: the other hand for a second blade, the first free slot for a ring.
  static void RequestEquipItem(IClientInventoryHandlers& handlers, const IPlayerCharacterData& character,
                               int16_t nonEquipIndex, Callback<ResponseEquipArmorMessage> responseEquipArmor = {},
                               Callback<ResponseEquipWeaponMessage> responseEquipWeapon = {});
  // Where the player wants it. For weapons equipSlotIndex is the weapon set.
  static void RequestEquipItem(IClientInventoryHandlers& handlers, int16_t nonEquipIndex, InventoryType inventoryType,
                               uint8_t equipSlotIndex, Callback<ResponseEquipArmorMessage> responseEquipArmor = {},
                               Callback<ResponseEquipWeaponMessage> responseEquipWeapon = {});
  static void RequestUnEquipItem(IClientInventoryHandlers& handlers, InventoryType inventoryType,
                                 int16_t equipItemIndex, uint8_t equipWeaponSet,
                                 int16_t nonEquipIndex,  // where it goes; -1: wherever there is room
                                 Callback<ResponseUnEquipArmorMessage> responseUnEquipArmor = {},
                                 Callback<ResponseUnEquipWeaponMessage> responseUnEquipWeapon = {});
  static void RequestSwitchEquipWeaponSet(
      IClientInventoryHandlers& handlers, uint8_t equipWeaponSet,
      Callback<ResponseSwitchEquipWeaponSetMessage> responseSwitchEquipWeaponSet = {});
};

}  // namespace Kalvora
