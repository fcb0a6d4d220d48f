/*
 * Puts items into a list, topping up stacks that are already there before it uses more entries.
 * The forms for several items and for a character all lead to the one that adds a single record,
 * which places what is left over through AddOrSetItems. The record handed in serves as a pattern
 * and is not changed, so its full amount can still be reported to onIncrease afterwards.
 */
#include "character/CharacterRelatesDataExtension.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::CharacterDataExtension {

// Doesn't stack: the record itself goes into expectedIndex if that entry exists and is free, else
// into the first free one, else to the end. An occupied expectedIndex is never overwritten.
int32_t AddOrSetItems(CharacterItemList& items, CharacterItemPtr item, int32_t expectedIndex) {
  const bool isFree = items.HasIndex(expectedIndex) && IsFreeSlot(items[expectedIndex]);
  const int32_t index = isFree ? expectedIndex : IndexOfEmptyItemSlot(items);
  if (index < 0) {
    items.Add(std::move(item));
    return items.Count() - 1;
  }
  items.Set(index, std::move(item));
  return index;
}

int32_t AddOrSetNonEquipItems(ICharacterData& character, CharacterItemPtr item, int32_t expectedIndex) {
  return AddOrSetItems(character.NonEquipItems(), std::move(item), expectedIndex);
}

// Stacks of the same item are filled first, in order; what is left takes free slots, then new ones. A stack keeps its
// own level and durability, but nothing ends early by lying on one that does. Nothing here asks whether it fits:
// IncreasingItemsWillOverwhelming does.
bool IncreaseItems(CharacterItemList& items, const CharacterItemPtr& increasingItem) {
  if (IsEmptySlot(increasingItem)) return false;
  // At least 1, because the last loop lowers remaining by this number and would never end with 0.
  const int32_t maxStack = std::max<int32_t>(1, increasingItem->GetMaxStack());
  int32_t remaining = increasingItem->amount;
  for (int i = 0; i < items.Count() && remaining > 0; ++i) {
    const CharacterItemPtr stack = items[i];
    if (IsEmptySlot(stack) || stack->dataId != increasingItem->dataId || stack->amount >= maxStack ||
        stack->expireTime != increasingItem->expireTime)
      continue;
    // With stacks of 20, one holding 15 and 50 coming in, 5 are added here and 45 remain. The loop
    // below turns them into new stacks of 20, 20 and 5.
    const int32_t added = std::min(remaining, maxStack - stack->amount);
    stack->amount = static_cast<int16_t>(stack->amount + added);
    remaining -= added;
    items.Set(i, stack);
  }
  for (; remaining > 0; remaining -= maxStack) {
    // Each new stack needs a record of its own; with a shared one, setting the amount of one stack
    // would change the others.
    const CharacterItemPtr stack = increasingItem->Clone(true);
    stack->amount = static_cast<int16_t>(std::min(remaining, maxStack));
    AddOrSetItems(items, stack);
  }
  return true;
}

void IncreaseItems(CharacterItemList& items, const std::vector<CharacterItemPtr>& increasing,
                   const OnIncreaseItem& onIncrease) {
  for (const CharacterItemPtr& item : increasing)
    if (IncreaseItems(items, item) && onIncrease) onIncrease(item->dataId, item->level, item->amount);
}

void IncreaseItems(CharacterItemList& items, const std::vector<ItemAmount>& increasing,
                   const OnIncreaseItem& onIncrease) {
  // Entries without an item or with an amount of 0 or less are dropped here, so onIncrease doesn't
  // hear of them.
  std::vector<CharacterItemPtr> made;
  for (const ItemAmount& each : increasing)
    if (each.item && each.amount > 0) made.push_back(CharacterItem::Create(*each.item, 1, each.amount));
  IncreaseItems(items, made, onIncrease);
}

bool IncreaseItems(ICharacterData& character, const CharacterItemPtr& increasingItem,
                   const OnIncreaseItem& onIncrease) {
  // onIncrease is called only after the list has been changed, and not at all when nothing was
  // added.
  if (!IncreaseItems(character.NonEquipItems(), increasingItem)) return false;
  if (onIncrease) onIncrease(increasingItem->dataId, increasingItem->level, increasingItem->amount);
  return true;
}
void IncreaseItems(ICharacterData& character, const std::vector<ItemAmount>& increasing,
                   const OnIncreaseItem& onIncrease) {
  IncreaseItems(character.NonEquipItems(), increasing, onIncrease);
}
void IncreaseItems(ICharacterData& character, const std::vector<CharacterItemPtr>& increasing,
                   const OnIncreaseItem& onIncrease) {
  IncreaseItems(character.NonEquipItems(), increasing, onIncrease);
}

}  // namespace Kalvora::CharacterDataExtension
