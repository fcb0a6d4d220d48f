#include "core/localisation/UITextKeys.h"
#include "gamedata/ItemRefine.h"
#include "tests/inventory/Adventurer.h"
#include "tests/kit/Speed.h"

using namespace Kalvora;
using namespace Kalvora::CharacterInventoryExtension;

namespace {

using enum UITextKeys;

class SellItems : public Adventurer {
 protected:
  SellItems() {
    LimitSlots(3);
    for (BaseItem* item : std::initializer_list<BaseItem*>{&axe, &potion, &ring}) {
      item->sellPrice = item->dismantleReturnGold = 10;
      item->dismantleReturnItems = {{&iron, 3}};
    }
    game.instance.dismantleFilter = {.includeJunk = true, .includeWeapon = true};
  }
};

TEST_F(SellItems, DismantlingGivesGoldAndMaterialsOrChangesNothing) {
  const struct {
    std::string before;
    int16_t index, amount;
    std::string after;  // empty: refused
    UITextKeys reason = NONE;
  } cases[] = {
      {"Potion*5 - -", 0, 2, "Potion*3 Iron*6 -"},
      {"Potion*5 Axe Axe", 0, 2, "", UI_ERROR_WILL_OVERWHELMING},
      {"Potion*5 Axe Axe", 0, 5, "Iron*15 Axe Axe"},
      {"Potion*20 Axe -", 0, 20, "", UI_ERROR_WILL_OVERWHELMING},  // sixty iron need three slots
      {"Ring - -", 0, 1, "", NONE},                                // can't be dismantled
      {"Potion*5 - -", 0, 6, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Potion*5 - -", 0, 0, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Potion*5 - -", 0, -2, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Potion*5 - -", 1, 1, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Potion*5 - -", 3, 1, "", UI_ERROR_INVALID_ITEM_INDEX},
      {"Potion*5 - -", -1, 1, "", UI_ERROR_INVALID_ITEM_INDEX},
  };
  for (const auto& [before, index, amount, after, reason] : cases) {
    Fill(carried, before);
    hero.SetGold(0);
    EXPECT_EQ(DismantleItem(hero, index, amount, message), !after.empty()) << before << " " << amount;
    EXPECT_EQ(message, reason) << before << " " << amount;
    EXPECT_EQ(Show(carried), after.empty() ? before : after);
    EXPECT_EQ(hero.Gold(), after.empty() ? 0 : 10 * amount);
  }
}

TEST_F(SellItems, SeveralAreDismantledTogetherOrNotAtAll) {
  Fill(carried, "Potion*2 Axe Axe");
  EXPECT_FALSE(DismantleItems(hero, {1, -1}, message));
  EXPECT_EQ(message, UI_ERROR_INVALID_ITEM_INDEX);
  EXPECT_EQ(Show(carried) + engine::Str(' ', hero.Gold()), "Potion*2 Axe Axe 0");
  hero.SetGold(INT32_MAX - 5);
  EXPECT_TRUE(DismantleItems(hero, {2, 1, 2, 99}, message));
  EXPECT_EQ(Show(carried), "Potion*2 Iron*6 -");
  EXPECT_EQ(hero.Gold(), INT32_MAX);
}

TEST_F(SellItems, SellingPaysForWhatIsThere) {
  Fill(carried, "Potion*5 Axe -");
  for (const int16_t wrong : {0, -1, 6}) {
    EXPECT_FALSE(SellItem(hero, 0, wrong, message));
    EXPECT_EQ(message, UI_ERROR_NOT_ENOUGH_ITEMS);
  }
  EXPECT_FALSE(SellItem(hero, 3, 1, message));
  EXPECT_EQ(message, UI_ERROR_INVALID_ITEM_INDEX);
  EXPECT_EQ(hero.Gold(), 0);
  EXPECT_TRUE(SellItem(hero, 0, 2, message));
  EXPECT_EQ(Show(carried) + engine::Str(' ', hero.Gold()), "Potion*3 Axe - 20");

  // The bag has fewer slots than before. Its entries must not move until all chosen ones are sold.
  LimitSlots(2);
  Fill(carried, "- Axe Iron Potion*2 Axe");
  EXPECT_TRUE(CharacterInventoryExtension::SellItems(hero, {4, 4, 1, -1, 50}, message));
  EXPECT_EQ(Show(carried) + engine::Str(' ', hero.Gold()), "Iron Potion*2 40");

  // Only a changed program can send that many, so the request is refused.
  std::vector<int16_t> all;
  for (int16_t i = 0; i < 1001; ++i) all.push_back(i), carried.Add(CharacterItem::Create(axe));
  EXPECT_FALSE(CharacterInventoryExtension::SellItems(hero, all, message));
  EXPECT_EQ(message, UI_ERROR_NOT_ALLOWED);
  EXPECT_FALSE(DismantleItems(hero, all, message));
  EXPECT_EQ(message, UI_ERROR_NOT_ALLOWED);
  EXPECT_EQ(hero.Gold(), 40);
}

// Dismantling a whole bag of large stacks must be quick: a guest could make the host's steps slow.
TEST_F(SellItems, ALotIsDismantledInAMomentHoweverMuchItGives) {
  Fill(carried, "");
  std::vector<int16_t> all;
  for (int16_t i = 0; i < 1000; ++i) {
    const CharacterItemPtr heap = CharacterItem::Create(axe, 1, INT16_MAX);
    if (i < 500) heap->sockets = std::vector<int32_t>(32, ring.DataId());
    all.push_back(i);
    carried.Add(heap);
  }
  EXPECT_TRUE(StaysBelow(0.15, [&] { return SecondsOf([&] { EXPECT_FALSE(DismantleItems(hero, all, message)); }); }));
  EXPECT_EQ(message, UI_ERROR_WILL_OVERWHELMING);
}

TEST_F(SellItems, ServicesFindTheItemWhereverItIs) {
  auto& repair = game.Make<ItemRefine>("Repair");
  repair.repairPrices = {{.durabilityRate = 1, .requireGold = 10}};
  repair.levels.assign(2, {.successRate = 1});
  auto& ruby = Make<SocketEnhancerItem>("Ruby", 20);
  for (auto* item : std::initializer_list<BaseEquipmentItem*>{&axe, &shield, &ring}) {
    item->maxDurability = 100;
    item->itemRefine = &repair;
    item->maxSocket = 1;
  }
  Hold("Axe Shield");
  Fill(worn, "Ring Ring");
  Fill(carried, "Axe Ruby*4");
  EXPECT_FALSE(RepairEquipItems(hero, message)) << "all is as good as new";
  EXPECT_EQ(message, UI_ERROR_CANNOT_REPAIR);

  const CharacterItemPtr pieces[] = {carried[0], worn[1], hero.EquipWeapons()->rightHand,
                                     hero.EquipWeapons()->leftHand};
  for (const CharacterItemPtr& piece : pieces) piece->durability = 50;
  hero.SetGold(25);
  EXPECT_TRUE(RepairEquipItems(hero, message)) << "as much as can be paid";
  EXPECT_EQ(message, UI_REPAIR_SUCCESS);
  EXPECT_EQ(hero.Gold(), 5);
  EXPECT_EQ(worn[1]->durability, 50);
  hero.SetGold(100);
  EXPECT_TRUE(RepairEquipItems(hero, message));
  EXPECT_EQ(worn[1]->durability, 100);
  const int16_t indexes[] = {0, 1, 0, 0};
  for (int i = 0; i < 4; ++i) {
    const auto type = static_cast<InventoryType>(i);
    pieces[i]->durability = 50;
    EXPECT_TRUE(RepairItem(hero, type, indexes[i], message));
    EXPECT_EQ(pieces[i]->durability, 100) << i;
    EXPECT_TRUE(RefineItem(hero, type, indexes[i], message));
    EXPECT_EQ(pieces[i]->level, 2) << i;
    EXPECT_TRUE(EnhanceSocketItem(hero, type, indexes[i], ruby.DataId(), 0, message));
    EXPECT_EQ(pieces[i]->sockets, std::vector{ruby.DataId()}) << i;
  }
  EXPECT_EQ(Show(carried), "Axe - -");
  for (int i = 0; i < 4; ++i) {
    EXPECT_TRUE(RemoveEnhancerFromItem(hero, static_cast<InventoryType>(i), indexes[i], 0, message));
    EXPECT_EQ(pieces[i]->sockets, std::vector{0}) << i;
  }
  EXPECT_FALSE(RepairItem(hero, InventoryType::StorageItems, 0, message));
  EXPECT_FALSE(RepairItem(hero, InventoryType::EquipItems, 7, message));
}

}  // namespace
