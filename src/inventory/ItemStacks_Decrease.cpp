/*
 * Takes items out of a list by position, by kind or as ammunition. Taking by kind and taking
 * ammunition first draw up a plan of what each entry gives, and touch the list only when the plan
 * covers the whole amount. The plan is then carried out entry by entry through
 * DecreaseItemsByIndex, which checks each step again.
 */
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/ItemExtension.h"
#include "inventory/CharacterInventoryExtension.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::CharacterDataExtension {

// An entry that is used up leaves a free slot, or no trace where slots aren't limited.
static void RemoveEntry(CharacterItemList& items, int32_t index, bool isLimitSlot) {
  // Setting keeps all other entries at their positions, while removing moves the later ones down
  // by one. The new record is a blank one that FillEmptySlots deals with later.
  if (isLimitSlot) items.Set(index, std::make_shared<CharacterItem>());
  else items.RemoveAt(index);
}

bool DecreaseItemsByIndex(CharacterItemList& items, int32_t index, int16_t amount, bool isLimitSlot) {
  // An amount of 0 passes for an entry that holds something and leaves its amount unchanged.
  if (amount < 0 || !items.HasIndex(index) || IsEmptySlot(items[index]) || items[index]->amount < amount) return false;
  const CharacterItemPtr item = items[index];
  if (amount == item->amount) {
    RemoveEntry(items, index, isLimitSlot);
    return true;
  }
  item->amount = static_cast<int16_t>(item->amount - amount);
  items.Set(index, item);
  return true;
}

// What each entry gives, the last one first, so that taking it all out in this order moves no entry that is still to
// come. Empty when they don't hold that many.
template <class Predicate>
static TakenByIndex PlanFromTheEnd(const CharacterItemList& items, int32_t amount, const Predicate& matches) {
  // With 5 at position 1 and 3 at position 4, an amount of 6 gives 3 from position 4, then 3 from
  // position 1. An amount of 9 leaves 1 uncovered, and the plan is cleared.
  TakenByIndex plan;
  for (int i = items.Count() - 1; i >= 0 && amount > 0; --i) {
    if (IsEmptySlot(items[i]) || !matches(*items[i])) continue;
    const auto taken = static_cast<int16_t>(std::min<int32_t>(items[i]->amount, amount));
    plan.TryAdd(i, taken);
    amount -= taken;
  }
  if (amount > 0) plan.Clear();
  return plan;
}

bool DecreaseItems(CharacterItemList& items, int32_t dataId, int16_t amount, bool isLimitSlot, TakenByIndex* taken) {
  const TakenByIndex plan =
      PlanFromTheEnd(items, amount, [&](const CharacterItem& item) { return item.dataId == dataId; });
  if (taken) *taken = plan;
  // An empty plan alone doesn't mean failure: asking for 0 takes nothing and succeeds.
  if (amount < 0 || (amount > 0 && plan.Empty())) return false;
  for (const auto& [index, count] : plan) DecreaseItemsByIndex(items, index, count, isLimitSlot);
  return true;
}

bool DecreaseItems(ICharacterData& character, int32_t dataId, int16_t amount, TakenByIndex* taken) {
  return DecreaseItems(character.NonEquipItems(), dataId, amount, GameInstance::Singleton()->IsLimitInventorySlot(),
                       taken);
}
bool DecreaseItemsByIndex(ICharacterData& character, int32_t index, int16_t amount) {
  return DecreaseItemsByIndex(character.NonEquipItems(), index, amount,
                              GameInstance::Singleton()->IsLimitInventorySlot());
}

bool DecreaseAmmos(ICharacterData& character, const AmmoType* ammoType, int16_t amount, DamageMap& increaseDamages,
                   OrderedMap<CharacterItemPtr, int16_t>* taken) {
  increaseDamages.Clear();
  if (taken) taken->Clear();
  // Unlike DecreaseItems, an amount of 0 is refused here.
  if (!ammoType || amount <= 0) return false;
  const CharacterItemList& items = character.NonEquipItems();
  const TakenByIndex plan = PlanFromTheEnd(items, amount, [&](const CharacterItem& item) {
    return item.GetAmmoItem() && item.GetAmmoItem()->AmmoType() == ammoType;
  });
  if (plan.Empty()) return false;
  // The matching entry nearest the end decides the damages for the whole amount, even when others
  // with another level give some too. They must be read before the loop, which may drop this entry
  // from the list.
  const CharacterItem& first = *items[plan.begin()->first];
  increaseDamages = ItemExtension::GetIncreaseDamages(first.GetAmmoItem(), first.level);
  for (const auto& [index, count] : plan) {
    // Noted before the removal, after which this position may hold something else. The record is
    // the one from the list: if only part is taken, its amount is then what remains, and the count
    // beside it tells what was taken.
    if (taken) taken->TryAdd(items[index], count);
    DecreaseItemsByIndex(character, index, count);
  }
  return true;
}

// ---------------------------------------------------------------- moving entries

bool SwapOrMergeItem(ICharacterData& character, int16_t fromIndex, int16_t toIndex, UITextKeys& gameMessage) {
  const bool isLimitSlot = GameInstance::Singleton()->IsLimitInventorySlot();
  if (!CharacterInventoryExtension::SwapOrMergeItem(character.NonEquipItems(), isLimitSlot, fromIndex, toIndex,
                                                    gameMessage))
    return false;
  // Where free slots aren't kept, this closes the gaps, so positions may have moved when the call
  // returns.
  FillEmptySlots(character);
  return true;
}

}  // namespace Kalvora::CharacterDataExtension
