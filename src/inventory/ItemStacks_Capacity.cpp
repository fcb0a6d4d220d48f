#include "inventory/ItemStacks.h"

#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

float GetTotalItemWeight(const CharacterItemList& items) { return Unbuilt(); }
int16_t GetTotalItemSlot(const CharacterItemList& items) { return Unbuilt(); }
void FillEmptySlots(CharacterItemList& items, bool isLimitSlot, int16_t slotLimit) { Unbuilt(); }
void FillEmptySlots(ICharacterData& character, bool recacheStats) { Unbuilt(); }
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, int32_t dataId, int16_t amount,
                                     const CarryLimits& limits) {
  return Unbuilt();
}
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, int32_t dataId, int16_t amount) {
  return Unbuilt();
}
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, const std::vector<ItemAmount>& increasing,
                                     const CarryLimits& limits) {
  return Unbuilt();
}
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, const std::vector<ItemAmount>& increasing) {
  return Unbuilt();
}
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, const std::vector<CharacterItemPtr>& increasing,
                                     const CarryLimits& limits) {
  return Unbuilt();
}
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, const std::vector<CharacterItemPtr>& increasing) {
  return Unbuilt();
}
bool UnEquipItemWillOverwhelming(const ICharacterData& character, int32_t unEquipCount) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
