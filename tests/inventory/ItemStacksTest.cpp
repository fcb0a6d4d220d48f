#include "inventory/ItemStacks.h"

#include "character/CharacterData.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using namespace Kalvora::CharacterDataExtension;

namespace {

// Arrows stack to 20, potions to 10. Lists show what lies in each slot.
class ItemStacks : public testing::Test {
 protected:
  struct Stack {
    const AmmoItem* item = nullptr;  // null: a free slot
    int16_t amount = 0;
  };
  AmmoItem& Make(const char* name, int16_t maxStack) {
    auto& item = game.Make<AmmoItem>(name);
    item.maxStack = maxStack;
    GameInstance::AddItems({&item});
    return item;
  }
  static void Fill(CharacterItemList& items, const std::vector<Stack>& stacks) {
    items.Clear();
    for (const Stack& stack : stacks)
      items.Add(stack.item ? CharacterItem::Create(*stack.item, 1, stack.amount) : CharacterItem::CreateEmptySlot());
  }
  static std::vector<int> Amounts(const CharacterItemList& items) {
    std::vector<int> amounts;
    for (const CharacterItemPtr& item : items) amounts.push_back(item->amount);
    return amounts;
  }

  TestGame game;
  AmmoItem& arrow = Make("Arrow", 20);
  AmmoItem& potion = Make("Potion", 10);
  PlayerCharacterData hero;
  CharacterItemList& carried = hero.NonEquipItems();
};

using Numbers = std::vector<int>;

TEST_F(ItemStacks, FillsStacksThenFreeSlotsThenNewOnes) {
  const struct {
    std::vector<Stack> before;
    int16_t added;
    Numbers after;
  } cases[] = {
      {{{&arrow, 15}, {}, {}}, 10, {20, 5, 0}},
      {{{&arrow, 15}, {}, {}}, 3, {18, 0, 0}},
      {{{&arrow, 18}, {&arrow, 5}}, 4, {20, 7}},
      {{{&potion, 1}, {}}, 45, {1, 20, 20, 5}},
      {{{&arrow, 25}}, 5, {25, 5}},  // an old stack that is larger than now allowed
  };
  for (const auto& [before, added, after] : cases) {
    Fill(carried, before);
    EXPECT_TRUE(IncreaseItems(carried, CharacterItem::Create(arrow, 1, added)));
    EXPECT_EQ(Amounts(carried), after);
  }
  EXPECT_FALSE(IncreaseItems(carried, CharacterItem::CreateEmptySlot()));

  // Items that expire don't stack with those that don't.
  Fill(carried, {{&arrow, 5}});
  carried[0]->expireTime = 1;
  EXPECT_TRUE(IncreaseItems(carried, CharacterItem::Create(arrow, 1, 3)));
  EXPECT_EQ(Amounts(carried), (Numbers{5, 3}));
  UITextKeys refusal = UITextKeys::NONE;
  EXPECT_TRUE(SwapOrMergeItem(hero, 0, 1, refusal));
  EXPECT_EQ(Amounts(carried), (Numbers{3, 5}));
}

TEST_F(ItemStacks, NewStacksAreRecordsOfTheirOwnAndEachItemIsToldOnce) {
  const CharacterItemPtr arrows = CharacterItem::Create(arrow, 3, 30);
  int told = 0;
  IncreaseItems(hero, std::vector{arrows, CharacterItem::Empty}, [&](int32_t dataId, int16_t level, int16_t amount) {
    ++told;
    EXPECT_EQ(std::tuple(dataId, level, amount), std::tuple(arrow.DataId(), 3, 30));
  });
  EXPECT_EQ(told, 1);
  ASSERT_EQ(Amounts(carried), (Numbers{20, 10}));
  EXPECT_NE(carried[0]->id, carried[1]->id);
  EXPECT_EQ(arrows->amount, 30);
}

TEST_F(ItemStacks, FreeSlotsAreKeptOnlyWhereSlotsAreLimited) {
  const auto fill = [&](bool isLimitSlot, int16_t slotLimit) {
    FillEmptySlots(carried, isLimitSlot, slotLimit);
    return Amounts(carried);
  };
  const std::vector<Stack> stacks = {{&arrow, 1}, {}, {&arrow, 2}, {}};
  Fill(carried, stacks);
  carried.Add(nullptr);
  EXPECT_EQ(fill(true, 6), (Numbers{1, 0, 2, 0, 0, 0}));
  for (const CharacterItemPtr& slot : carried) EXPECT_EQ(slot->id.size(), 12u);
  EXPECT_EQ(fill(true, 3), (Numbers{1, 0, 2}));
  EXPECT_EQ(fill(true, 1), (Numbers{1, 2})) << "items beyond the limit stay";
  Fill(carried, stacks);
  EXPECT_EQ(fill(false, 10), (Numbers{1, 2}));
  game.instance.doNotFillEmptySlots = true;
  Fill(carried, stacks);
  EXPECT_EQ(fill(true, 10), (Numbers{1, 2}));
}

TEST_F(ItemStacks, TellsWhetherMoreWillFit) {
  const CarryLimits free = {.isLimitWeight = true, .weightLimit = 10, .totalItemWeight = 10};
  const CarryLimits tooHeavy = {.isLimitWeight = true, .weightLimit = 10, .totalItemWeight = 10.01f};
  const auto slots = [](int16_t limit) { return CarryLimits{.isLimitSlot = true, .slotLimit = limit}; };
  const struct {
    std::vector<Stack> items;
    int16_t arrows;
    CarryLimits limits;
    bool overwhelms;
  } cases[] = {
      {{}, 30'000, free, false},
      {{}, 1, tooHeavy, true},
      {{}, 0, tooHeavy, false},
      {{{&potion, 1}, {&potion, 1}}, 1, slots(2), true},
      {{{&potion, 1}, {&arrow, 19}}, 1, slots(2), false},
      {{{&potion, 1}, {&arrow, 19}}, 2, slots(2), true},
      {{{&arrow, 15}, {}}, 25, slots(2), false},
      {{{&arrow, 15}, {}}, 26, slots(2), true},
      {{{&arrow, 15}}, 45, slots(3), false},
      {{{&arrow, 15}}, 46, slots(3), true},
  };
  for (const auto& [stacks, arrows, limits, overwhelms] : cases) {
    Fill(carried, stacks);
    EXPECT_EQ(IncreasingItemsWillOverwhelming(carried, arrow.DataId(), arrows, limits), overwhelms) << arrows;
  }
  // Several items at once need room for all of them.
  const struct {
    std::vector<Stack> items;
    std::vector<ItemAmount> added;
    int16_t slotLimit;
    bool overwhelms;
  } several[] = {
      {{}, {{&arrow, 1}, {&potion, 1}}, 1, true},
      {{}, {{&arrow, 1}, {&potion, 1}}, 2, false},
      {{}, {{&arrow, 45}, {&potion, 1}}, 3, true},
      {{}, {{&arrow, 45}, {&potion, 1}}, 4, false},
      {{{&arrow, 15}, {}}, {{&arrow, 5}, {&potion, 1}}, 2, false},
  };
  for (const auto& [stacks, added, slotLimit, overwhelms] : several) {
    Fill(carried, stacks);
    const Numbers before = Amounts(carried);
    EXPECT_EQ(IncreasingItemsWillOverwhelming(carried, added, slots(slotLimit)), overwhelms) << slotLimit;
    EXPECT_EQ(Amounts(carried), before);
  }
}

// A bag with two slots that holds a weight of 5.
class SmallBagRule : public Described<SmallBagRule, DefaultGameplayRule> {
  float GetTotalWeight(const ICharacterData& hero, const CharacterStats&) override {
    return GetTotalItemWeight(hero.NonEquipItems());
  }
  float GetLimitWeight(const ICharacterData&, const CharacterStats&) override { return 5; }
  int16_t GetTotalSlot(const ICharacterData& hero, const CharacterStats&) override {
    return GetTotalItemSlot(hero.NonEquipItems());
  }
  int16_t GetLimitSlot(const ICharacterData&, const CharacterStats&) override { return 2; }
};

TEST_F(ItemStacks, ACharactersOwnLimitsHold) {
  game.instance.gameplayRule = &game.Make<SmallBagRule>("SmallBag");
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  FillEmptySlots(hero);
  EXPECT_EQ(Amounts(carried), (Numbers{0, 0}));
  IncreaseItems(hero, CharacterItem::Create(potion, 1, 5));
  EXPECT_FALSE(IncreasingItemsWillOverwhelming(hero, arrow.DataId(), 20));
  EXPECT_TRUE(IncreasingItemsWillOverwhelming(hero, arrow.DataId(), 21));
  EXPECT_FALSE(UnEquipItemWillOverwhelming(hero, 1));
  EXPECT_TRUE(UnEquipItemWillOverwhelming(hero, 2));
  arrow.weight = 3;
  IncreaseItems(hero, CharacterItem::Create(arrow, 1, 1));
  EXPECT_FALSE(IncreasingItemsWillOverwhelming(hero, arrow.DataId(), 1));
  IncreaseItems(hero, CharacterItem::Create(arrow, 1, 1));
  EXPECT_TRUE(IncreasingItemsWillOverwhelming(hero, arrow.DataId(), 1));
}

TEST_F(ItemStacks, TakesFromTheEndAllOrNothing) {
  const std::vector<Stack> stacks = {{&arrow, 1}, {&potion, 10}, {&arrow, 1}, {&arrow, 1}, {&potion, 5}};
  TakenByIndex taken;
  Fill(carried, stacks);
  EXPECT_FALSE(DecreaseItems(carried, potion.DataId(), 20, false, &taken));
  EXPECT_FALSE(DecreaseItems(carried, potion.DataId(), -1, false, &taken));
  EXPECT_TRUE(taken.Empty());
  EXPECT_EQ(Amounts(carried), (Numbers{1, 10, 1, 1, 5}));

  EXPECT_TRUE(DecreaseItems(carried, potion.DataId(), 12, false, &taken));
  EXPECT_EQ(taken, (TakenByIndex{{4, 5}, {1, 7}}));
  EXPECT_EQ(Amounts(carried), (Numbers{1, 3, 1, 1}));

  Fill(carried, stacks);
  EXPECT_TRUE(DecreaseItems(carried, potion.DataId(), 12, true));
  EXPECT_EQ(Amounts(carried), (Numbers{1, 3, 1, 1, 0}));
  for (const int index : {-1, 4, 5}) EXPECT_FALSE(DecreaseItemsByIndex(carried, index, 1, true));
  EXPECT_FALSE(DecreaseItemsByIndex(carried, 1, 4, true));
}

TEST_F(ItemStacks, AmmunitionIsFoundByItsType) {
  auto& arrows = game.Make<AmmoType>("Arrows");
  arrow.ammoType = &arrows;
  Fill(carried, {{&arrow, 5}, {&potion, 5}, {&arrow, 5}});
  const CharacterItemPtr last = carried[2];
  DamageMap damages;
  OrderedMap<CharacterItemPtr, int16_t> taken;
  EXPECT_EQ(CountAmmos(hero, &arrows), 10);
  EXPECT_EQ(CountAmmos(hero, nullptr), 0) << "items without a type are no ammunition";
  EXPECT_FALSE(DecreaseAmmos(hero, &arrows, 11, damages, &taken));
  EXPECT_FALSE(DecreaseAmmos(hero, nullptr, 1, damages));
  EXPECT_TRUE(DecreaseAmmos(hero, &arrows, 7, damages, &taken));
  EXPECT_EQ(Amounts(carried), (Numbers{3, 5}));
  EXPECT_EQ(taken.Get(last), 5);
}

TEST_F(ItemStacks, EntriesMergeOrChangePlaces) {
  UITextKeys message = UITextKeys::NONE;
  const std::vector<Stack> stacks = {{&arrow, 1}, {&potion, 3}, {&arrow, 1}, {&arrow, 1}, {&potion, 4}};
  Fill(carried, stacks);
  EXPECT_TRUE(SwapOrMergeItem(hero, 1, 4, message));
  EXPECT_EQ(Amounts(carried), (Numbers{1, 1, 1, 7}));
  EXPECT_TRUE(SwapOrMergeItem(hero, 0, 3, message));
  EXPECT_EQ(Amounts(carried), (Numbers{7, 1, 1, 1}));

  Fill(carried, {{&potion, 8}, {&potion, 4}});
  EXPECT_TRUE(SwapOrMergeItem(hero, 0, 1, message));
  EXPECT_EQ(Amounts(carried), (Numbers{2, 10}));
  EXPECT_TRUE(SwapOrMergeItem(hero, 0, 1, message)) << "a full stack changes places";
  EXPECT_EQ(Amounts(carried), (Numbers{10, 2}));

  for (const int16_t wrong : {0, -1, 2}) {
    EXPECT_FALSE(SwapOrMergeItem(hero, 0, wrong, message));
    EXPECT_EQ(message, UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  }
}

TEST_F(ItemStacks, AnItemInAWeaponSetIsFoundThereFirst) {
  const CharacterItemPtr sword = CharacterItem::Create(arrow), shirt = CharacterItem::Create(potion);
  const auto weapons = std::make_shared<EquipWeapons>();
  weapons->leftHand = sword;
  hero.SelectableWeaponSets().Add(std::make_shared<EquipWeapons>());
  hero.SelectableWeaponSets().Add(weapons);
  carried.Add(sword);
  hero.EquipItems().Add(shirt);

  FoundItem found;
  ASSERT_TRUE(IsEquipped(hero, sword->id, found));
  EXPECT_EQ(found.inventoryType, InventoryType::EquipWeaponLeft);
  EXPECT_EQ(found.equipWeaponSet, 1);
  EXPECT_EQ(found.characterItem, sword);
  EXPECT_TRUE(IsEquipped(hero, shirt->id, found));
  EXPECT_FALSE(FindItemById(hero, "", found)) << "records without an id are nobody's";
  EXPECT_EQ(found.characterItem, CharacterItem::Empty);
}

}  // namespace
