// Refining, repairing, sockets and dismantling, and their prices.
#include "character/CharacterData.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/ItemRefine.h"
#include "inventory/ItemStacks.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

// A helmet with two sockets. Refining it takes an ore and 10 gold, up to level 5.
class ItemServices : public testing::Test {
 protected:
  ItemServices() {
    refine.levels.assign(5, {.successRate = 1, .requireItems = {{&ore, 1}}, .requireGold = 10});
    refine.repairPrices = {{0.3f, 1000}, {0.6f, 500}, {0.9f, 100}};
    helmet.itemRefine = &refine;
    helmet.maxDurability = 100;
    helmet.maxSocket = 2;
    for (BaseItem* item : std::initializer_list<BaseItem*>{&ore, &ruby}) item->maxStack = 1000;
    GameInstance::AddItems({&ore, &helmet, &ruby});
    hero.SetGold(100000);
  }
  CharacterItemPtr Carry(const BaseItem& item, int16_t amount = 1, int16_t level = 1) {
    carried.Add(CharacterItem::Create(item, level, amount));
    return carried[carried.Count() - 1];
  }
  int Count(const BaseItem& item) { return CharacterDataExtension::CountNonEquipItems(hero, item.DataId()); }

  TestGame game;
  ItemRefine& refine = game.Make<ItemRefine>("Common");
  JunkItem& ore = game.Make<JunkItem>("Ore");
  ArmorItem& helmet = game.Make<ArmorItem>("Helmet");
  SocketEnhancerItem& ruby = game.Make<SocketEnhancerItem>("Ruby");
  PlayerCharacterData hero;
  CharacterItemList& carried = hero.NonEquipItems();
  UITextKeys message = UITextKeys::NONE;
};

// ---------------------------------------------------------------- refining

TEST_F(ItemServices, RefiningSaysWhyItCant) {
  Carry(ore, 1);
  const struct {
    const BaseItem* item;
    int16_t level;
    int32_t gold;
    UITextKeys message;
  } cases[] = {{&helmet, 4, 10, UITextKeys::NONE},
               {&helmet, 5, 10, UITextKeys::UI_ERROR_REFINE_ITEM_REACHED_MAX_LEVEL},
               {&helmet, 0, 10, UITextKeys::UI_ERROR_CANNOT_REFINE},
               {&helmet, 1, 9, UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD},
               {&ore, 1, 10, UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT}};
  for (const auto& each : cases) {
    hero.SetGold(each.gold);
    EXPECT_EQ(each.item->CanRefine(hero, each.level, message), each.message == UITextKeys::NONE);
    EXPECT_EQ(message, each.message);
  }
  hero.SetGold(10);
  refine.levels[0].requireItems = {{&ore, 1}, {nullptr, 5}, {&ore, 1}};
  EXPECT_FALSE(helmet.CanRefine(hero, 1, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS) << "two lines of one ore are two ores";
  EXPECT_FALSE(BaseItem::RefineNonEquipItem(hero, 7, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_ITEM_NOT_FOUND);
}

TEST_F(ItemServices, EveryAttemptIsPaidFor) {
  const struct {
    float successRate;
    int16_t decreaseLevels;
    int16_t after;
    UITextKeys message;
  } cases[] = {{1, 0, 4, UITextKeys::UI_REFINE_SUCCESS},
               {-1, 0, 3, UITextKeys::UI_REFINE_FAIL},
               {-1, 1, 2, UITextKeys::UI_REFINE_FAIL},
               {-1, 5, 1, UITextKeys::UI_REFINE_FAIL}};
  for (const auto& each : cases) {
    carried.Clear();
    hero.SetGold(25);
    Carry(ore, 1);
    const CharacterItemPtr piece = Carry(helmet, 1, 3);
    refine.levels[2].successRate = each.successRate;
    refine.levels[2].refineFailDecreaseLevels = each.decreaseLevels;
    EXPECT_TRUE(BaseItem::RefineNonEquipItem(hero, 1, message));
    EXPECT_EQ(message, each.message);
    EXPECT_EQ(piece->level, each.after);
    EXPECT_EQ(carried.Items(), std::vector{piece}) << "the ore is used up, the helmet moves up";
    EXPECT_EQ(hero.Gold(), 15);
  }
}

TEST_F(ItemServices, ABrokenPieceLeavesItsSlotWhereSlotsAreLimited) {
  refine.levels[0] = {.refineFailDestroyItem = true};
  refine.levels[0].successRate = -1;
  for (const bool isLimited : {false, true}) {
    game.instance.inventorySystem = isLimited ? InventorySystem::LimitSlots : InventorySystem::Simple;
    game.instance.baseSlotLimit = 2;
    hero.SetExp(0);
    carried.Clear();
    Carry(helmet);
    const CharacterItemPtr last = Carry(ore);
    EXPECT_TRUE(BaseItem::RefineNonEquipItem(hero, 0, message));
    EXPECT_EQ(Count(helmet), 0);
    EXPECT_EQ(carried.Count(), isLimited ? 2 : 1);
    EXPECT_EQ(carried[isLimited ? 1 : 0], last);
  }
  auto hands = std::make_shared<EquipWeapons>();
  hands->leftHand = CharacterItem::Create(helmet);
  hero.SetEquipWeapons(hands);
  EXPECT_TRUE(BaseItem::RefineLeftHandItem(hero, message));
  EXPECT_EQ(hero.EquipWeapons()->leftHand->dataId, 0);
}

TEST_F(ItemServices, APieceIsNoMaterialForItself) {
  refine.levels[0].requireItems = {{&helmet, 1}};
  const CharacterItemPtr piece = Carry(helmet);
  EXPECT_FALSE(BaseItem::RefineNonEquipItem(hero, 0, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  carried.Insert(0, CharacterItem::Create(helmet));
  EXPECT_TRUE(BaseItem::RefineNonEquipItem(hero, 1, message));
  EXPECT_EQ(carried.Items(), std::vector{piece});
  EXPECT_EQ(piece->level, 2);
}

// ---------------------------------------------------------------- repairing

TEST_F(ItemServices, RepairCostsByTheWear) {
  const CharacterItemPtr piece = CharacterItem::Create(helmet);
  hero.EquipItems().Add(piece);
  const struct {
    float durability;
    int32_t gold;
  } cases[] = {{20, 1000}, {50, 500}, {95, 100}, {99.5f, 0}, {100, 0}};
  for (const auto& each : cases) {
    piece->durability = each.durability;
    hero.SetGold(1000);
    EXPECT_TRUE(BaseItem::RepairEquipItem(hero, 0, message));
    EXPECT_EQ(message, UITextKeys::UI_REPAIR_SUCCESS);
    EXPECT_EQ(std::pair(piece->durability, 1000 - hero.Gold()), std::pair(100.0f, each.gold));
  }
  piece->durability = 20;
  hero.SetGold(999);
  EXPECT_FALSE(BaseItem::RepairEquipItem(hero, 0, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  helmet.itemRefine = nullptr;
  EXPECT_FALSE(BaseItem::RepairEquipItem(hero, 0, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_CANNOT_REPAIR);
  EXPECT_EQ(piece->durability, 20);
}

// ---------------------------------------------------------------- sockets

TEST_F(ItemServices, SocketsAreFilledAndEmptied) {
  const int32_t id = ruby.DataId();
  Carry(ruby, 2);
  Carry(ore);
  const CharacterItemPtr piece = Carry(helmet);
  const auto enhance = [&](int32_t enhancerId, int32_t socket) {
    BaseItem::EnhanceSocketNonEquipItem(hero, carried.Count() - 1, enhancerId, socket, message);
    return message;
  };
  EXPECT_EQ(enhance(id, 2), UITextKeys::UI_ERROR_SOCKET_NOT_EMPTY) << "there are two";
  EXPECT_EQ(enhance(ore.DataId(), -1), UITextKeys::UI_ERROR_CANNOT_ENHANCE_SOCKET);
  EXPECT_EQ(enhance(id, 1), UITextKeys::NONE);
  EXPECT_EQ(enhance(id, 1), UITextKeys::UI_ERROR_SOCKET_NOT_EMPTY);
  EXPECT_EQ(enhance(id, -1), UITextKeys::NONE);
  EXPECT_EQ(piece->sockets, (std::vector{id, id}));
  EXPECT_EQ(Count(ruby), 0);
  EXPECT_EQ(enhance(id, -1), UITextKeys::UI_ERROR_NO_EMPTY_SOCKET);

  game.instance.enhancerRemoval.requireGold = 30;
  hero.SetGold(100);
  const auto remove = [&](int32_t socket, bool returnEnhancer) {
    BaseItem::RemoveEnhancerFromNonEquipItem(hero, 1, socket, returnEnhancer, message);
    return message;
  };
  EXPECT_EQ(remove(2, true), UITextKeys::UI_ERROR_INVALID_ENHANCER_ITEM_INDEX);
  EXPECT_EQ(remove(0, true), UITextKeys::NONE);
  EXPECT_EQ(remove(0, true), UITextKeys::UI_ERROR_NO_ENHANCER);
  EXPECT_EQ(remove(1, false), UITextKeys::NONE);
  EXPECT_EQ(piece->sockets, (std::vector{0, 0}));
  EXPECT_EQ(std::pair(Count(ruby), hero.Gold()), std::pair(1, 40));
  EXPECT_EQ(enhance(id, -1), UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT) << "the last one is the ruby";
  carried.RemoveAt(2);
  EXPECT_EQ(enhance(id, -1), UITextKeys::UI_ERROR_NOT_ENOUGH_SOCKET_ENCHANER);
}

// The last ruby is used up, so all items behind it move up.
TEST_F(ItemServices, SocketingLeavesTheNeighboursAlone) {
  Carry(ruby);
  const CharacterItemPtr piece = Carry(helmet), neighbour = Carry(ore);
  EXPECT_TRUE(BaseItem::EnhanceSocketNonEquipItem(hero, 1, ruby.DataId(), -1, message));
  EXPECT_EQ(carried.Items(), (std::vector{piece, neighbour}));

  game.instance.inventorySystem = InventorySystem::LimitSlots;  // no room for the ruby that comes out
  EXPECT_FALSE(BaseItem::RemoveEnhancerFromNonEquipItem(hero, 0, 0, true, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  EXPECT_EQ(piece->sockets[0], ruby.DataId());
}

// The owner's windows show what the lists have told.
TEST_F(ItemServices, WhatIsDoneToAPieceIsTold) {
  auto& seen = game.Spawn<BasePlayerCharacterEntity>("Seen");
  seen.SetGold(1000);
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(helmet);
  seen.SetEquipWeapons(hands);
  seen.EquipItems().Add(CharacterItem::Create(helmet));
  seen.NonEquipItems().Assign({CharacterItem::Create(ore, 1, 9), CharacterItem::Create(ruby)});
  int told = 0;
  for (auto* list : {&seen.onSelectableWeaponSetsOperation, &seen.onEquipItemsOperation})
    list->Add(nullptr, [&](engine::ListOperation, int) { ++told; });
  refine.levels[1].successRate = -1;
  const std::function<bool()> services[] = {
      [&] { return BaseItem::RefineRightHandItem(seen, message); },
      [&] { return BaseItem::RefineEquipItem(seen, 0, message); },
      [&] { return BaseItem::RefineEquipItem(seen, 0, message); },  // fails
      [&] { return BaseItem::EnhanceSocketEquipItem(seen, 0, ruby.DataId(), 0, message); },
      [&] { return BaseItem::RemoveEnhancerFromEquipItem(seen, 0, 0, false, message); },
      [&] { return BaseItem::RepairEquipItem(seen, 0, message); }};
  for (const auto& service : services) {
    game.Frame();
    told = 0;
    EXPECT_TRUE(service());
    game.Frame();
    EXPECT_EQ(told, 1) << &service - services;
  }
}

// ---------------------------------------------------------------- dismantling

TEST_F(ItemServices, DismantlingLosesNothing) {
  ore.dismantleReturnItems = {{&ore, 2}};
  const CharacterItemPtr stack = CharacterItem::Create(ore, 1, 5);
  stack->sockets = {0, ruby.DataId(), 12345};
  using Returned = std::vector<std::pair<BaseItem*, int>>;
  const auto dismantle = [&](int16_t amount) {
    Returned returned;
    for (const ItemAmount& each : BaseItem::GetDismantleReturnItems(stack, amount))
      returned.push_back({each.item, each.amount});
    return returned;
  };
  EXPECT_EQ(dismantle(0), Returned());
  EXPECT_EQ(dismantle(3), (Returned{{&ore, 6}, {&ruby, 1}}));
  EXPECT_EQ(dismantle(-1), (Returned{{&ore, 10}, {&ruby, 1}}));
  EXPECT_EQ(dismantle(6), (Returned{{&ore, 10}, {&ruby, 1}}));
  stack->amount = 20000;
  EXPECT_EQ(dismantle(20000), (Returned{{&ore, 32767}, {&ore, 7233}, {&ruby, 1}}));
}

}  // namespace
