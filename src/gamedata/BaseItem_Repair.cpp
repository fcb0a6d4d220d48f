#include "gamedata/BaseItem.h"

#include "core/Unbuilt.h"
#include "gamedata/ItemRefine.h"

namespace Kalvora {

ItemRepairPrice BaseItem::GetRepairPrice(float durability, float& maxDurability) const { return Unbuilt(); }
bool BaseItem::CanRepair(const IPlayerCharacterData& character, float durability, float& maxDurability,
                         ItemRepairPrice& repairPrice, UITextKeys& gameMessage) const {
  return Unbuilt();
}
bool BaseItem::RepairItem(IPlayerCharacterData& character, const CharacterItemPtr& repairingItem,
                          const OnChanged& onRepaired, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RepairRightHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) { return Unbuilt(); }
bool BaseItem::RepairLeftHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) { return Unbuilt(); }
bool BaseItem::RepairEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RepairNonEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Unbuilt();
}

}  // namespace Kalvora
