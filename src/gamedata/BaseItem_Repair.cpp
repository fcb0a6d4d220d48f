#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/ItemServices.h"

namespace Kalvora {

// Hardly worn pieces are repaired for nothing; for the others the first price that covers the wear holds.
ItemRepairPrice BaseItem::GetRepairPrice(float durability, float& maxDurability) const {
  constexpr float AS_GOOD_AS_NEW = 0.99f;
  const auto* equipment = dynamic_cast<const IEquipmentItem*>(this);
  maxDurability = equipment ? equipment->MaxDurability() : 0;
  if (maxDurability <= 0 || durability / maxDurability >= AS_GOOD_AS_NEW) return {};
  if (!itemRefine || itemRefine->repairPrices.empty()) return {};
  for (const ItemRepairPrice& price : itemRefine->repairPrices)
    if (price.durabilityRate > durability / maxDurability) return price;
  return itemRefine->repairPrices.back();
}

bool BaseItem::CanRepair(const IPlayerCharacterData& character, float durability, float& maxDurability,
                         ItemRepairPrice& repairPrice, UITextKeys& gameMessage) const {
  maxDurability = 0;
  repairPrice = {};
  if (!ItemExtension::IsEquipment(this) || !itemRefine) {
    gameMessage = UITextKeys::UI_ERROR_CANNOT_REPAIR;
    return false;
  }
  repairPrice = GetRepairPrice(durability, maxDurability);
  return repairPrice.CanRepair(character, gameMessage);
}

bool BaseItem::RepairItem(IPlayerCharacterData& character, const CharacterItemPtr& repairingItem,
                          const OnChanged& onRepaired, UITextKeys& gameMessage) {
  if (IsEmptySlot(repairingItem) || !repairingItem->GetEquipmentItem()) {
    gameMessage =
        IsEmptySlot(repairingItem) ? UITextKeys::UI_ERROR_ITEM_NOT_FOUND : UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT;
    return false;
  }
  float maxDurability = 0;
  ItemRepairPrice price;
  const BaseItem& item = *repairingItem->GetItem();
  if (!item.CanRepair(character, repairingItem->durability, maxDurability, price, gameMessage)) return false;
  gameMessage = UITextKeys::UI_REPAIR_SUCCESS;
  repairingItem->durability = maxDurability;
  onRepaired(repairingItem);
  GameInstance::Singleton()->gameplayRule->DecreaseCurrenciesWhenRepairItem(character, price);
  return true;
}

// ---------------------------------------------------------------- by place

static bool Repair(IPlayerCharacterData& character, const ItemServices::Piece& piece, UITextKeys& gameMessage) {
  return BaseItem::RepairItem(character, piece.item, piece.putBack, gameMessage);
}
bool BaseItem::RepairRightHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) {
  return Repair(character, ItemServices::InHand(character, false), gameMessage);
}
bool BaseItem::RepairLeftHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) {
  return Repair(character, ItemServices::InHand(character, true), gameMessage);
}
bool BaseItem::RepairEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Repair(character, ItemServices::InList(character.EquipItems(), index), gameMessage);
}
bool BaseItem::RepairNonEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Repair(character, ItemServices::InList(character.NonEquipItems(), index), gameMessage);
}

}  // namespace Kalvora
