#include "inventory/ItemStacks.h"

#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

int32_t AddOrSetItems(CharacterItemList& items, CharacterItemPtr item, int32_t expectedIndex) { return Unbuilt(); }
int32_t AddOrSetNonEquipItems(ICharacterData& character, CharacterItemPtr item, int32_t expectedIndex) {
  return Unbuilt();
}
bool IncreaseItems(CharacterItemList& items, const CharacterItemPtr& increasingItem) { return Unbuilt(); }
void IncreaseItems(CharacterItemList& items, const std::vector<ItemAmount>& increasing,
                   const OnIncreaseItem& onIncrease) {
  Unbuilt();
}
void IncreaseItems(CharacterItemList& items, const std::vector<CharacterItemPtr>& increasing,
                   const OnIncreaseItem& onIncrease) {
  Unbuilt();
}
bool IncreaseItems(ICharacterData& character, const CharacterItemPtr& increasingItem,
                   const OnIncreaseItem& onIncrease) {
  return Unbuilt();
}
void IncreaseItems(ICharacterData& character, const std::vector<ItemAmount>& increasing,
                   const OnIncreaseItem& onIncrease) {
  Unbuilt();
}
void IncreaseItems(ICharacterData& character, const std::vector<CharacterItemPtr>& increasing,
                   const OnIncreaseItem& onIncrease) {
  Unbuilt();
}

}  // namespace Kalvora::CharacterDataExtension
