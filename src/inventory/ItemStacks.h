// Items come into a character's inventory and leave it: stacking, slots and weight. Changed entries are assigned back
// to their place, so that lists which are replicated publish them. Callers finish with FillEmptySlots.
#pragma once

#include <functional>

#include "character/CharacterBuff.h"
#include "character/CharacterSummon.h"
#include "character/ICharacterData.h"
#include "core/Amounts.h"
#include "core/Names.h"

namespace Kalvora {

// FindItemById answers with one of the first four only. For the two weapon hands the place is a
// weapon set and a hand, so no list index goes with them.
enum class InventoryType : uint8_t {
  NonEquipItems,
  EquipItems,
  EquipWeaponRight,
  EquipWeaponLeft,
  StorageItems,
  ItemsContainer,
  Unknow = 254
};

// What a list can take, and what it holds.
struct CarryLimits {
  // While this is false, weightLimit and totalItemWeight aren't looked at.
  bool isLimitWeight = false;
  // Compared as they stand, before the new items are counted in: 99 of 100 and even 100 of 100
  // still let anything in, 101 of 100 lets nothing more in.
  float weightLimit = 0, totalItemWeight = 0;
  bool isLimitSlot = false;
  // Counts only when isLimitSlot is true; otherwise the number of entries is no reason to refuse.
  int16_t slotLimit = 0;
};

namespace CharacterDataExtension {

using OnIncreaseItem = std::function<void(int32_t dataId, int16_t level, int16_t amount)>;
using TakenByIndex = OrderedMap<int32_t, int16_t>;

// ---- capacity: ItemStacks_Capacity.cpp
float GetTotalItemWeight(const CharacterItemList& items);
int16_t GetTotalItemSlot(const CharacterItemList& items);
void FillEmptySlots(CharacterItemList& items, bool isLimitSlot, int16_t slotLimit);
// Works on the non-equipped items. With recacheStats the change is marked before the slot limit is
// read from the cache.
void FillEmptySlots(ICharacterData& character, bool recacheStats = false);
CarryLimits CarryLimitsOf(const ICharacterData& character);
// True means that there is no room. The forms differ in how they name the items and end in the
// same reckoning over records, which changes nothing in the list.
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, int32_t dataId, int16_t amount,
                                     const CarryLimits& limits);
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, int32_t dataId, int16_t amount);
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, const std::vector<ItemAmount>& increasing,
                                     const CarryLimits& limits);
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, const std::vector<ItemAmount>& increasing);
bool IncreasingItemsWillOverwhelming(const CharacterItemList& items, const std::vector<CharacterItemPtr>& increasing,
                                     const CarryLimits& limits);
bool IncreasingItemsWillOverwhelming(const ICharacterData& character, const std::vector<CharacterItemPtr>& increasing);
// Looks at slots alone; weight plays no part.
bool UnEquipItemWillOverwhelming(const ICharacterData& character, int32_t unEquipCount = 1);

// ---- in: ItemStacks_Increase.cpp
int32_t AddOrSetItems(CharacterItemList& items, CharacterItemPtr item, int32_t expectedIndex = -1);  // where it went
int32_t AddOrSetNonEquipItems(ICharacterData& character, CharacterItemPtr item, int32_t expectedIndex = -1);
// False when the given record is an empty slot, so that nothing was added. True says nothing about
// limits.
bool IncreaseItems(CharacterItemList& items, const CharacterItemPtr& increasingItem);
// onIncrease hears of each added item once, with its whole amount, however many stacks it was
// spread over. It may be left empty.
void IncreaseItems(CharacterItemList& items, const std::vector<ItemAmount>& increasing,
                   const OnIncreaseItem& onIncrease = {});
void IncreaseItems(CharacterItemList& items, const std::vector<CharacterItemPtr>& increasing,
                   const OnIncreaseItem& onIncrease = {});
bool IncreaseItems(ICharacterData& character, const CharacterItemPtr& increasingItem,
                   const OnIncreaseItem& onIncrease = {});
void IncreaseItems(ICharacterData& character, const std::vector<ItemAmount>& increasing,
                   const OnIncreaseItem& onIncrease = {});
void IncreaseItems(ICharacterData& character, const std::vector<CharacterItemPtr>& increasing,
                   const OnIncreaseItem& onIncrease = {});

// ---- out: ItemStacks_Decrease.cpp. All or nothing.
bool DecreaseItems(CharacterItemList& items, int32_t dataId, int16_t amount, bool isLimitSlot,
                   TakenByIndex* taken = nullptr);
// On false, taken is empty and the items are as they were. The keys of taken are positions from
// before the removal; where slots aren't limited they may no longer fit the list afterwards.
bool DecreaseItems(ICharacterData& character, int32_t dataId, int16_t amount, TakenByIndex* taken = nullptr);
bool DecreaseItemsByIndex(CharacterItemList& items, int32_t index, int16_t amount, bool isLimitSlot);
bool DecreaseItemsByIndex(ICharacterData& character, int32_t index, int16_t amount);
// increaseDamages and taken are emptied first, so a false result leaves nothing from an earlier
// call in them.
bool DecreaseAmmos(ICharacterData& character, const AmmoType* ammoType, int16_t amount, DamageMap& increaseDamages,
                   OrderedMap<CharacterItemPtr, int16_t>* taken = nullptr);
bool SwapOrMergeItem(ICharacterData& character, int16_t fromIndex, int16_t toIndex, UITextKeys& gameMessage);

// ---- where, and how many: ItemStacks_Find.cpp. -1 for none.
std::vector<CharacterItemPtr> Clone(const CharacterItemList& items);  // with their ids
bool HasOneInNonEquipItems(const ICharacterData& character, int32_t dataId);
int32_t CountNonEquipItems(const ICharacterData& character, int32_t dataId);
int32_t CountAmmos(const ICharacterData& character, const AmmoType* ammoType);
int32_t IndexOfEmptyItemSlot(const CharacterItemList& items);
int32_t IndexOfEmptyNonEquipItemSlot(const ICharacterData& character);
int32_t IndexOfAttribute(const ICharacterData& character, int32_t dataId);
int32_t IndexOfSkill(const ICharacterData& character, int32_t dataId);
int32_t IndexOfSkillUsage(const ICharacterData& character, int32_t dataId, SkillUsageType type);
int32_t IndexOfBuff(const ICharacterData& character, int32_t dataId, BuffType type);
std::vector<int32_t> IndexesOfBuff(const ICharacterData& character, int32_t dataId, BuffType type);
int32_t IndexOfEquipItem(const ICharacterData& character, int32_t dataId);
int32_t IndexOfEquipItem(const ICharacterData& character, std::string_view id);
int32_t IndexOfEquipItemByEquipPosition(const ICharacterData& character, std::string_view equipPosition,
                                        uint8_t equipSlotIndex);
int32_t IndexOfNonEquipItem(const ICharacterData& character, int32_t dataId);
int32_t IndexOfNonEquipItem(const ICharacterData& character, std::string_view id);
int32_t IndexOfAmmoItem(const ICharacterData& character, const AmmoType* ammoType);
int32_t IndexOfSummon(const ICharacterData& character, uint32_t objectId);
int32_t IndexOfSummon(const ICharacterData& character, SummonType type);
int32_t IndexOfSummon(const ICharacterData& character, int32_t dataId, SummonType type);

struct FoundItem {
  InventoryType inventoryType = InventoryType::NonEquipItems;
  // Stays -1 for a weapon in a hand; there equipWeaponSet tells the set.
  int32_t itemIndex = -1;
  // Has a meaning only with EquipWeaponRight or EquipWeaponLeft; FindItemById leaves it at 0 for
  // the other places.
  uint8_t equipWeaponSet = 0;
  // CharacterItem::Empty after a search that found nothing.
  CharacterItemPtr characterItem;
};
bool FindItemById(const ICharacterData& character, std::string_view id, FoundItem& found);
// Also fills found when it returns false for an item that lies among the non-equipped ones.
bool IsEquipped(const ICharacterData& character, std::string_view id, FoundItem& found);

}  // namespace CharacterDataExtension

}  // namespace Kalvora
