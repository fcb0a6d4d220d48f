/*
 * Turns carried items into currency or into the materials they are made of, one entry or a whole
 * selection at a time. Dismantling is rehearsed on a copy of the bag, and the character changes
 * only when every part of the request has passed and all that comes back fits. Selling has no
 * rehearsal and goes entry by entry. Both work through a selection from the last place to the
 * first and fill the free slots at the very end, because each index must stay right until its turn
 * has come.
 */
#include <algorithm>

#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/Refusal.h"
#include "gamedata/BaseItem.h"
#include "inventory/CharacterInventoryExtension.h"

namespace Kalvora::CharacterInventoryExtension {

using namespace CharacterDataExtension;

static constexpr size_t MAX_AT_ONCE = 1000;  // takes some milliseconds, for which all players wait

// The selected entries that there are, each once, from the last one backwards: taking one out then moves none that is
// still to come.
static std::vector<int16_t> FromTheLast(const std::vector<int16_t>& selectedIndexes, const CharacterItemList& items) {
  // One flag for each place sorts the selection and drops repeats in a single pass. With five
  // entries, the selection 2, 7, 2, 0 becomes 2, 0.
  std::vector<bool> isSelected(items.Items().size());
  for (const int16_t index : selectedIndexes)
    if (items.HasIndex(index)) isSelected[static_cast<size_t>(index)] = true;
  std::vector<int16_t> indexes;
  // The test compares before it decrements, so the unsigned index ends at 0 without wrapping, and
  // an empty list never enters the body.
  for (size_t i = isSelected.size(); i-- > 0;)
    if (isSelected[i]) indexes.push_back(static_cast<int16_t>(i));
  return indexes;
}

static bool HasAmount(const CharacterItemPtr& item, int16_t amount) {
  // Zero and negative amounts are turned down here, before they are multiplied into gold or taken
  // from a stack.
  return NotEmptySlot(item) && amount >= 1 && amount <= item->amount;
}

// ---------------------------------------------------------------- dismantling

// Takes an entry out of `simulated` and tells what it gives, whether or not there is room for that.
static bool TakeApart(const IPlayerCharacterData& character, int16_t index, int16_t amount,
                      CharacterItemList& simulated, UITextKeys& gameMessage, int32_t& returningGold,
                      std::vector<ItemAmount>& returningItems) {
  // The results are cleared before the first check, so that a refused call leaves nothing of an
  // earlier one in them.
  gameMessage = UITextKeys::NONE;
  returningGold = 0;
  returningItems.clear();
  const Refusal refuse(gameMessage);
  const GameInstance& game = *GameInstance::Singleton();
  if (!character.NonEquipItems().HasIndex(index)) return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  // The entry is read from the character but taken out of `simulated`, so index must mean the same
  // place in both lists.
  const CharacterItemPtr item = character.NonEquipItems()[index];
  if (!HasAmount(item, amount)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  // The message stays NONE in this case, so a caller has to go by the return value.
  if (!game.dismantleFilter.Filter(item)) return false;  // windows don't offer it either
  if (!DecreaseItemsByIndex(simulated, index, amount, game.IsLimitInventorySlot()))
    return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  returningItems = BaseItem::GetDismantleReturnItems(item, amount);
  // Multiplied in 64 bits and then capped: 100000 gold for each of 30000 pieces would be
  // 3000000000, which becomes 2147483647.
  returningGold = engine::SaturateTo<int32_t>(int64_t{item->GetItem()->DismantleReturnGold()} * amount);
  return true;
}

// On success the list holds the bag as it would be afterwards, with the returned items in it. If
// there is no room, the entry has already been taken out of the list, so the caller can't go on
// with it as if nothing had happened.
bool VerifyDismantleItem(const IPlayerCharacterData& character, int16_t index, int16_t amount,
                         CharacterItemList& simulatingNonEquipItems, UITextKeys& gameMessage, int32_t& returningGold,
                         std::vector<ItemAmount>& returningItems) {
  if (!TakeApart(character, index, amount, simulatingNonEquipItems, gameMessage, returningGold, returningItems))
    return false;
  // Room is measured after the entry has left, so the slot and weight it frees count for what
  // comes back.
  if (IncreasingItemsWillOverwhelming(simulatingNonEquipItems, returningItems, CarryLimitsOf(character))) {
    gameMessage = UITextKeys::UI_ERROR_WILL_OVERWHELMING;
    returningGold = 0;
    returningItems.clear();
    return false;
  }
  IncreaseItems(simulatingNonEquipItems, returningItems);
  return true;
}

// Puts equal things together, as far as one amount can say it: each entry that comes has to look for its place among
// all others.
static std::vector<ItemAmount> InStacks(const OrderedMap<BaseItem*, int64_t>& amounts) {
  std::vector<ItemAmount> stacks;
  // An amount of 70000 becomes stacks of 32767, 32767 and 4466. The step reads the stack just
  // pushed, and an amount of zero gives none.
  for (const auto& [item, amount] : amounts)
    for (int64_t left = amount; left > 0; left -= stacks.back().amount)
      stacks.push_back({item, engine::SaturateTo<int16_t>(left)});
  return stacks;
}

// All of it or nothing. The last place comes first.
using Parts = std::vector<std::pair<int16_t, int16_t>>;  // index and amount
static bool Dismantle(IPlayerCharacterData& character, const Parts& parts, UITextKeys& gameMessage) {
  gameMessage = UITextKeys::NONE;
  const CharacterItemList& carried = character.NonEquipItems();
  CharacterItemList simulated = carried;  // which shares all that isn't taken apart
  int32_t allGold = 0;
  // Summed in 64 bits, as many 16-bit amounts of the same material may come together here.
  OrderedMap<BaseItem*, int64_t> returnedAmounts;
  for (const auto& [index, amount] : parts) {
    int32_t gold = 0;
    std::vector<ItemAmount> returned;
    // The copied list shares its records with the bag, so the one about to shrink is cloned first;
    // otherwise the rehearsal would already take from the character.
    if (carried.HasIndex(index) && carried[index]) simulated.Set(index, carried[index]->Clone());
    if (!TakeApart(character, index, amount, simulated, gameMessage, gold, returned)) return false;
    allGold = GenericUtils::Increase(allGold, gold);
    for (const ItemAmount& each : returned) returnedAmounts[each.item] += each.amount;
  }
  const std::vector<ItemAmount> allReturned = InStacks(returnedAmounts);
  // Asked once for everything together: entries taken apart late make room for what the early ones
  // give.
  if (IncreasingItemsWillOverwhelming(simulated, allReturned, CarryLimitsOf(character))) {
    gameMessage = UITextKeys::UI_ERROR_WILL_OVERWHELMING;
    return false;
  }
  character.SetGold(GenericUtils::Increase(character.Gold(), allGold));
  // The same order as in the rehearsal, so each index still names the entry that was checked.
  for (const auto& [index, amount] : parts) DecreaseItemsByIndex(character, index, amount);
  IncreaseItems(character, allReturned);
  FillEmptySlots(character);
  return true;
}

bool DismantleItem(IPlayerCharacterData& character, int16_t index, int16_t amount, UITextKeys& gameMessage) {
  return Dismantle(character, {{index, amount}}, gameMessage);
}
bool DismantleItems(IPlayerCharacterData& character, const std::vector<int16_t>& selectedIndexes,
                    UITextKeys& gameMessage) {
  const Refusal refuse(gameMessage);
  const CharacterItemList& carried = character.NonEquipItems();
  // A negative index spoils the whole request, while one past the end is quietly left out by
  // FromTheLast.
  if (std::ranges::any_of(selectedIndexes, [](int16_t index) { return index < 0; }))
    return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  Parts parts;
  // A place without a record gets the amount 0, which HasAmount turns down, and so the whole
  // request is refused.
  for (const int16_t index : FromTheLast(selectedIndexes, carried))
    parts.emplace_back(index, carried[index] ? carried[index]->amount : int16_t{0});
  // Counted after repeats are gone, so naming one entry several times doesn't use up the limit.
  if (parts.size() > MAX_AT_ONCE) return refuse(UITextKeys::UI_ERROR_NOT_ALLOWED);
  return Dismantle(character, parts, gameMessage);
}

// ---------------------------------------------------------------- selling

// Sells without filling the free slot: the places of the other entries must hold until all are sold.
static bool Sell(IPlayerCharacterData& character, int16_t index, int16_t amount, UITextKeys& gameMessage) {
  const CharacterItemList& carried = character.NonEquipItems();
  // This pointer keeps the record alive, as the payment below still needs its item after the entry
  // may have left the bag.
  const CharacterItemPtr item = carried.HasIndex(index) ? carried[index] : nullptr;
  if (!HasAmount(item, amount)) {
    gameMessage =
        carried.HasIndex(index) ? UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS : UITextKeys::UI_ERROR_INVALID_ITEM_INDEX;
    return false;
  }
  DecreaseItemsByIndex(character, index, amount);
  GameInstance::Singleton()->gameplayRule->IncreaseCurrenciesWhenSellItem(character, *item->GetItem(), amount);
  gameMessage = UITextKeys::NONE;
  return true;
}

bool SellItem(IPlayerCharacterData& character, int16_t index, int16_t amount, UITextKeys& gameMessage) {
  // With a single entry no other index is waiting, so the free slot can be filled right away.
  if (!Sell(character, index, amount, gameMessage)) return false;
  FillEmptySlots(character);
  return true;
}

bool SellItems(IPlayerCharacterData& character, const std::vector<int16_t>& selectedIndexes, UITextKeys& gameMessage) {
  const CharacterItemList& carried = character.NonEquipItems();
  const auto indexes = FromTheLast(selectedIndexes, carried);
  if (indexes.size() > MAX_AT_ONCE) return Refusal(gameMessage)(UITextKeys::UI_ERROR_NOT_ALLOWED);
  // Each entry goes with its full amount. One that Sell turns down stays in the bag and doesn't
  // stop the others; the message it leaves is replaced by NONE below.
  for (const int16_t index : indexes)
    if (carried[index]) Sell(character, index, carried[index]->amount, gameMessage);
  FillEmptySlots(character);
  gameMessage = UITextKeys::NONE;
  return true;
}

}  // namespace Kalvora::CharacterInventoryExtension
