/*
 * Measures how full a list of items is, tidies its free slots and tells beforehand whether more
 * items will fit. The forms that take a character get their limits from the character's cached
 * totals and the game-wide slot setting, then hand its non-equipped items to the forms that take a
 * list. The questions about fitting end in one function that plays the stacking through in
 * numbers. It has to follow the same rules as IncreaseItems, or its answer won't match what is
 * really put in.
 */
#include <map>

#include "character/CharacterDataCache.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::CharacterDataExtension {

// The empty check comes first because an entry may be null or have no item to ask for its weight.
float GetTotalItemWeight(const CharacterItemList& items) {
  float weight = 0;
  for (const CharacterItemPtr& item : items)
    if (NotEmptySlot(item)) weight += item->GetItem()->Weight() * item->amount;
  return weight;
}

int16_t GetTotalItemSlot(const CharacterItemList& items) {
  return engine::SaturateTo<int16_t>(std::ranges::count_if(items, std::not_fn(IsFreeSlot)));
}

// ---------------------------------------------------------------- free slots

// Nothing, or a record without an id: not yet a slot that windows can tell from its neighbours.
static bool IsBlank(const CharacterItemPtr& item) { return IsEmpty(item) || (item->id.empty() && IsFreeSlot(item)); }

void FillEmptySlots(CharacterItemList& items, bool isLimitSlot, int16_t slotLimit) {
  // False in two cases, when slots aren't limited or when the game is set not to fill them. Free
  // entries are then all removed below.
  const bool keepSlots = isLimitSlot && !GameInstance::Singleton()->doNotFillEmptySlots;
  if (keepSlots) {
    for (int i = 0; i < items.Count(); ++i)
      if (IsBlank(items[i])) items.Set(i, CharacterItem::CreateEmptySlot());
    while (items.Count() < slotLimit) items.Add(CharacterItem::CreateEmptySlot());
  }
  // Items beyond the limit stay.
  for (int i = items.Count() - 1; i >= 0 && (!keepSlots || items.Count() > slotLimit); --i)
    if (IsFreeSlot(items[i])) items.RemoveAt(i);
}

void FillEmptySlots(ICharacterData& character, bool recacheStats) {
  // Marked before the cache is asked below; the other way round, the limit could come from totals
  // reckoned before the change.
  if (recacheStats) CharacterDataCacheManager::MarkListChange(character);
  const bool isLimitSlot = GameInstance::Singleton()->IsLimitInventorySlot();
  // The 0 is never used as a limit: without limited slots the list form doesn't read it.
  const int16_t slotLimit = isLimitSlot ? CharacterDataCacheManager::GetCaches(character).limitItemSlot : int16_t{0};
  FillEmptySlots(character.NonEquipItems(), isLimitSlot, slotLimit);
}

// ---------------------------------------------------------------- will more fit?

CarryLimits CarryLimitsOf(const ICharacterData& character) {
  const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(character);
  return {.isLimitWeight = true,
          .weightLimit = totals.limitItemWeight,
          .totalItemWeight = totals.totalItemWeight,
          .isLimitSlot = GameInstance::Singleton()->IsLimitInventorySlot(),
          .slotLimit = totals.limitItemSlot};
}

// Just enough of a record for the reckoning. expireTime keeps its default, so it finds room only
// in stacks that have that same value.
static CharacterItemPtr Some(int32_t dataId, int16_t amount) {
  auto record = std::make_shared<CharacterItem>();
  record->dataId = dataId;
  record->amount = amount;
  return record;
}

// Each item finds the stacks and slots that those before it have left. A character that isn't overloaded yet may take
// anything, however heavy.
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, const std::vector<CharacterItemPtr>& increasing,
                                     const CarryLimits& limits) {
  // The same two fields that IncreaseItems compares before it tops up a stack. Change them in both
  // places together.
  const auto kindOf = [](const CharacterItem& item) { return std::pair(item.dataId, item.expireTime); };
  std::map<std::pair<int32_t, int64_t>, int32_t> room;  // in stacks, for each kind that comes
  for (const CharacterItemPtr& item : increasing)
    if (NotEmptySlot(item)) room[kindOf(*item)] = 0;
  // Adding nothing fits even when the character is already overloaded, so this comes before the
  // weight.
  if (room.empty()) return false;
  if (limits.isLimitWeight && limits.totalItemWeight > limits.weightLimit) return true;
  if (!limits.isLimitSlot) return false;

  const auto maxStack = [](const CharacterItem& item) { return std::max<int32_t>(1, item.GetMaxStack()); };
  // Slots the list has no entry for yet; free entries are added in the loop. With a limit of 10
  // and 8 entries, 2 of them free, this gives 2 + 2 = 4. A list beyond its limit starts at 0, not
  // below.
  int32_t slots = std::max(0, limits.slotLimit - items.Count());
  for (const CharacterItemPtr& entry : items) {
    if (IsFreeSlot(entry)) ++slots;
    else if (const auto kind = room.find(kindOf(*entry)); kind != room.end())
      kind->second += std::max(0, maxStack(*entry) - entry->amount);
  }
  for (const CharacterItemPtr& item : increasing) {
    if (IsEmptySlot(item)) continue;
    int32_t& left = room[kindOf(*item)];
    // With room for 5, stacks of 20 and an amount of 30, left falls to -25 and two new slots bring
    // it to 15. That 15 is open to the next item of the same kind. Had only one slot been free,
    // the second would make it overwhelming.
    for (left -= item->amount; left < 0; left += maxStack(*item))
      if (--slots < 0) return true;
  }
  return false;
}

bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, const std::vector<ItemAmount>& increasing,
                                     const CarryLimits& limits) {
  std::vector<CharacterItemPtr> records;
  for (const ItemAmount& each : increasing)
    if (each.item) records.push_back(Some(each.item->DataId(), each.amount));
  return IncreasingItemsWillOverwhelming(items, records, limits);
}
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, int32_t dataId, int16_t amount,
                                     const CarryLimits& limits) {
  return IncreasingItemsWillOverwhelming(items, std::vector{Some(dataId, amount)}, limits);
}

bool IncreasingItemsWillOverwhelming(const ICharacterData& character, int32_t dataId, int16_t amount) {
  return IncreasingItemsWillOverwhelming(character.NonEquipItems(), dataId, amount, CarryLimitsOf(character));
}
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, const std::vector<ItemAmount>& increasing) {
  return IncreasingItemsWillOverwhelming(character.NonEquipItems(), increasing, CarryLimitsOf(character));
}
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, const std::vector<CharacterItemPtr>& increasing) {
  return IncreasingItemsWillOverwhelming(character.NonEquipItems(), increasing, CarryLimitsOf(character));
}

// Filling the last slot is allowed: with 19 of 20 slots in use, one more fits and two don't.
bool UnEquipItemWillOverwhelming(const ICharacterData& character, int32_t unEquipCount) {
  if (!GameInstance::Singleton()->IsLimitInventorySlot()) return false;
  const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(character);
  return totals.limitItemSlot < totals.totalItemSlot + unEquipCount;
}

}  // namespace Kalvora::CharacterDataExtension
