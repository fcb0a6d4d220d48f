#include "server/DefaultServerInventoryMessageHandlers.h"

#include "character/CharacterDataExtension.h"
#include "core/GameInstance.h"
#include "inventory/CharacterInventoryExtension.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/InventoryMessages.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultServerInventoryMessageHandlers> registered;

using Player = BasePlayerCharacterEntity;

// The rules are the inventory's own: its lists know what they can take, and say why not.
namespace Inventory = CharacterInventoryExtension;

// A set that the game hasn't means the first one.
static bool SwitchEquipWeaponSet(Player& player, const RequestSwitchEquipWeaponSetMessage& asked, ResponseMessage&) {
  const bool isKnown = asked.equipWeaponSet < GameInstance::Singleton()->maxEquipWeaponSet;
  const uint8_t equipWeaponSet = isKnown ? asked.equipWeaponSet : uint8_t{0};
  CharacterDataExtension::FillWeaponSetsIfNeeded(player, equipWeaponSet);
  player.SetEquipWeaponSet(equipWeaponSet);
  return true;
}

static bool IsInShop(const Player& player) {
  NpcDialog* dialog = nullptr;
  return player.NpcAction().AccessingNpcShopDialog(dialog);
}

void DefaultServerInventoryMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;

  // ---- moved about
  Answer(server, Consts::SWAP_OR_MERGE_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::SwapOrMergeItem(player, asked.fromIndex, asked.toIndex, answer.message);
  });
  const auto answerIdle = [&](const auto& request, auto rule) { Answer(server, request, rule, PlayerMay::Act); };
  answerIdle(Consts::EQUIP_WEAPON, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::EquipWeapon(player, asked.nonEquipIndex, asked.equipWeaponSet, asked.isLeftHand, answer.message);
  });
  answerIdle(Consts::EQUIP_ARMOR, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::EquipArmor(player, asked.nonEquipIndex, asked.equipSlotIndex, answer.message);
  });
  answerIdle(Consts::UN_EQUIP_WEAPON, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::UnEquipWeapon(player, asked.equipWeaponSet, asked.isLeftHand, false, answer.message,
                                    asked.nonEquipIndex);
  });
  answerIdle(Consts::UN_EQUIP_ARMOR, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::UnEquipArmor(player, asked.equipIndex, false, answer.message, asked.nonEquipIndex);
  });
  answerIdle(Consts::SWITCH_EQUIP_WEAPON_SET, SwitchEquipWeaponSet);

  // ---- parted with
  answerIdle(Consts::DISMANTLE_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::DismantleItem(player, asked.index, asked.amount, answer.message);
  });
  answerIdle(Consts::DISMANTLE_ITEMS, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::DismantleItems(player, asked.selectedIndexes, answer.message);
  });
  answerIdle(Consts::SELL_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return IsInShop(player) && Inventory::SellItem(player, asked.index, asked.amount, answer.message);
  });
  answerIdle(Consts::SELL_ITEMS, [](Player& player, const auto& asked, auto& answer) {
    return IsInShop(player) && Inventory::SellItems(player, asked.selectedIndexes, answer.message);
  });

  // ---- bettered
  answerIdle(Consts::ENHANCE_SOCKET_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::EnhanceSocketItem(player, asked.inventoryType, asked.index, asked.enhancerId, asked.socketIndex,
                                        answer.message);
  });
  answerIdle(Consts::REMOVE_ENHANCER_FROM_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::RemoveEnhancerFromItem(player, asked.inventoryType, asked.index, asked.socketIndex,
                                             answer.message);
  });
  answerIdle(Consts::REFINE_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::RefineItem(player, asked.inventoryType, asked.index, answer.message);
  });
  answerIdle(Consts::REPAIR_ITEM, [](Player& player, const auto& asked, auto& answer) {
    return Inventory::RepairItem(player, asked.inventoryType, asked.index, answer.message);
  });
  answerIdle(Consts::REPAIR_EQUIP_ITEMS, [](Player& player, const auto&, auto& answer) {
    return Inventory::RepairEquipItems(player, answer.message);
  });
}

}  // namespace Kalvora
