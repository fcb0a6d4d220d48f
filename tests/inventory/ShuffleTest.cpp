// Random moves between bag, equipment and storage: no item may vanish or double.
#include <random>
#include <set>

#include "tests/inventory/Adventurer.h"

using namespace Kalvora;
using namespace Kalvora::CharacterInventoryExtension;

namespace {

class Shuffle : public Adventurer, public testing::WithParamInterface<InventorySystem> {
 protected:
  // All entries of all places. No two places may share a record, nor hold the shared record for empty slots.
  std::vector<CharacterItemPtr> Everything() const {
    std::vector<CharacterItemPtr> all;
    for (const CharacterItemList* list : {&hero.NonEquipItems(), &hero.EquipItems(), &stored})
      all.insert(all.end(), list->begin(), list->end());
    for (const EquipWeaponsPtr& hands : hero.SelectableWeaponSets())
      all.insert(all.end(), {hands->rightHand, hands->leftHand});
    const std::set<CharacterItemPtr> records(all.begin(), all.end());
    EXPECT_EQ(records.size(), all.size());
    EXPECT_FALSE(records.contains(CharacterItem::Empty));
    return all;
  }
  // The number of each item. Pieces that don't stack are told apart by a number that the test gave them.
  std::multiset<std::string> Belongings() const {
    std::multiset<std::string> belongings;
    for (const CharacterItemPtr& item : Everything()) {
      if (IsEmptySlot(item)) continue;
      for (int i = 0; i < item->amount; ++i)
        belongings.insert(item->GetItem()->Id() + (item->GetMaxStack() == 1 ? engine::Str(item->exp) : ""));
    }
    return belongings;
  }
  std::string Places() const {
    return Show(carried) + " | " + Show(stored) + " | " + Show(worn) + " | " + Hands(0) + " | " + Hands(1);
  }

  CharacterItemList stored;
};

TEST_P(Shuffle, NothingIsLostOrDoubled) {
  game.instance.inventorySystem = GetParam();
  const CarryLimits limits{.isLimitSlot = true, .slotLimit = 8};
  Fill(carried, "Axe Dagger Dagger Claymore Potion*12 Ring");
  Fill(stored, "Rapier Claw Shield Helmet Helmet Ring Potion*15 Iron*3");
  int number = 0;
  for (const CharacterItemPtr& item : Everything()) item->exp = ++number;
  const std::multiset<std::string> belongings = Belongings();

  std::mt19937 random(20);
  const auto pick = [&](int from, int to) {
    return static_cast<int>(random() % static_cast<unsigned>(to - from + 1)) + from;
  };
  std::map<int, int> succeeded;
  for (int step = 0; step < 6'000; ++step) {
    const std::string before = Places();
    if (step % 500 == 0) game.instance.baseSlotLimit = static_cast<int16_t>(pick(3, 9));  // the bag's size changes
    const int32_t index = pick(-1, 9), storageIndex = pick(-1, 8);
    const auto slot = static_cast<uint8_t>(pick(0, 4)), set = static_cast<uint8_t>(pick(0, 2));
    const auto amount = static_cast<int16_t>(pick(-1, 1) * pick(1, 12));
    const auto place = static_cast<InventoryType>(pick(0, 3));
    const bool isLeftHand = pick(0, 1) == 1;
    const int action = pick(0, 6);
    bool isDone = false;
    switch (action) {
      case 0:
        isDone = EquipWeapon(hero, index, set, isLeftHand, message);
        break;
      case 1:
        isDone = EquipArmor(hero, index, slot, message);
        break;
      case 2:
        isDone = UnEquipWeapon(hero, set, isLeftHand, false, message, pick(-1, 9));
        break;
      case 3:
        isDone = UnEquipArmor(hero, index, false, message, pick(-1, 9));
        break;
      case 4:
        isDone = MoveItemFromStorage(hero, limits, stored, storageIndex, amount, place, index, slot, message);
        break;
      case 5:
        isDone = MoveItemToStorage(hero, limits, stored, storageIndex, place, index, amount, slot, message);
        break;
      default:
        isDone = SwapOrMergeItem(hero, static_cast<int16_t>(index), static_cast<int16_t>(storageIndex), message);
    }
    succeeded[action] += isDone;
    ASSERT_EQ(Belongings(), belongings) << "step " << step << ", action " << action << "\n"
                                        << before << "\n"
                                        << Places();
    if (!isDone) ASSERT_EQ(Places(), before) << "a refusal changes nothing: step " << step << ", action " << action;
  }
  for (const auto& [action, times] : succeeded) EXPECT_GT(times, 30) << action;
}

INSTANTIATE_TEST_SUITE_P(BothBags, Shuffle, testing::Values(InventorySystem::Simple, InventorySystem::LimitSlots));

}  // namespace
