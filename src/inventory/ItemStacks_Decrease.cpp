#include "inventory/ItemStacks.h"

#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

bool DecreaseItems(CharacterItemList& items, int32_t dataId, int16_t amount, bool isLimitSlot, TakenByIndex* taken) {
  return Unbuilt();
}
bool DecreaseItems(ICharacterData& character, int32_t dataId, int16_t amount, TakenByIndex* taken) { return Unbuilt(); }
bool DecreaseItemsByIndex(CharacterItemList& items, int32_t index, int16_t amount, bool isLimitSlot) {
  return Unbuilt();
}
bool DecreaseItemsByIndex(ICharacterData& character, int32_t index, int16_t amount) { return Unbuilt(); }
bool DecreaseAmmos(ICharacterData& character, const AmmoType* ammoType, int16_t amount, DamageMap& increaseDamages,
                   OrderedMap<CharacterItemPtr, int16_t>* taken) {
  return Unbuilt();
}
bool SwapOrMergeItem(ICharacterData& character, int16_t fromIndex, int16_t toIndex, UITextKeys& gameMessage) {
  return Unbuilt();
}

}  // namespace Kalvora::CharacterDataExtension
