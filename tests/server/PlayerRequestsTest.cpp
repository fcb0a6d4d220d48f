// Requests of players about their characters, items and money. The rules of the inventory have their own tests; these
// check that each request reaches its rule, and only when it may.
#include "gamedata/Attributes.h"
#include "gamedata/NpcDialog.h"
#include "inventory/ItemStacks.h"
#include "net/messages/BankMessages.h"
#include "net/messages/CashShopMessages.h"
#include "net/messages/CharacterMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/social/SocialGroups.h"
#include "tests/server/Asker.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

class PlayerAsks : public Asker {};
constexpr int32_t FULL = std::numeric_limits<int32_t>::max();

}  // namespace

TEST_F(PlayerAsks, ForPointsAndForAnotherLife) {
  int32_t strength = 0;
  OnServer([&] {
    auto& attribute = engine::App::Current().assets.Create<Attribute>("Strength");
    GameInstance::Attributes().TryAdd(strength = attribute.DataId(), &attribute);
    ada.SetStatPoint(1.5f);
  });
  EXPECT_EQ(Ask(Consts::INCREASE_ATTRIBUTE_AMOUNT, {strength}), "done");
  EXPECT_EQ(ada.StatPoint(), 0.5f);
  EXPECT_EQ(Ask(Consts::INCREASE_ATTRIBUTE_AMOUNT, {strength + 1}), "refused");
  OnServer([&] { ada.SetStatPoint(0); });
  EXPECT_EQ(Ask(Consts::INCREASE_ATTRIBUTE_AMOUNT, {strength}), "refused 27");
  EXPECT_EQ(Ask(Consts::INCREASE_SKILL_LEVEL, {strength}), "refused");

  EXPECT_EQ(Ask(Consts::RESPAWN), "refused 150");
  OnServer([&] { ada.SetCurrentHp(0); });
  EXPECT_EQ(town.Ask(0, Consts::PING).code, engine::AckCode::Success) << "the dead may ask, too";
  EXPECT_EQ(Ask(Consts::RESPAWN), "done");
  EXPECT_FALSE(ada.IsDead());
}

TEST_F(PlayerAsks, AboutItsThings) {
  Carry("Cap Axe Apple*7 Apple*2 Pear");
  EXPECT_EQ(Ask(Consts::SWAP_OR_MERGE_ITEM, {.fromIndex = 3, .toIndex = 2}), "done");
  EXPECT_EQ(Carried(), "Cap Axe Apple*9 Pear");
  EXPECT_EQ(Ask(Consts::EQUIP_ARMOR, {.nonEquipIndex = 0}), "done");
  EXPECT_EQ(Ask(Consts::EQUIP_WEAPON, {.nonEquipIndex = 0, .equipWeaponSet = 1}), "done");
  EXPECT_EQ(Carried(), "Apple*9 Pear");
  EXPECT_EQ(Show(ada.EquipItems()), "Cap");
  EXPECT_EQ(Show(ada.SelectableWeaponSets()[1]->rightHand), "Axe");

  EXPECT_EQ(Ask(Consts::SWITCH_EQUIP_WEAPON_SET, {.equipWeaponSet = 1}), "done");
  EXPECT_EQ(ada.EquipWeaponSet(), 1);
  EXPECT_EQ(Ask(Consts::SWITCH_EQUIP_WEAPON_SET, {.equipWeaponSet = 5}), "done") << "no such set: the first";
  EXPECT_EQ(ada.EquipWeaponSet(), 0);

  EXPECT_EQ(Ask(Consts::REPAIR_EQUIP_ITEMS), "refused 93");
  EXPECT_EQ(Ask(Consts::REPAIR_ITEM, {.inventoryType = InventoryType::StorageItems}), "refused 36");
  EXPECT_EQ(Ask(Consts::REFINE_ITEM, {.inventoryType = InventoryType::StorageItems}), "refused 36");
  EXPECT_EQ(Ask(Consts::ENHANCE_SOCKET_ITEM, {.inventoryType = InventoryType::StorageItems}), "refused 36");

  EXPECT_EQ(Ask(Consts::UN_EQUIP_ARMOR, {.equipIndex = 0}), "done");
  EXPECT_EQ(Ask(Consts::UN_EQUIP_WEAPON, {.equipWeaponSet = 1}), "done");
  EXPECT_EQ(Carried(), "Apple*9 Pear Cap Axe");
  EXPECT_EQ(Ask(Consts::DISMANTLE_ITEM, {{.index = 9, .amount = 1}}), "refused 37");
  EXPECT_EQ(Ask(Consts::DISMANTLE_ITEMS, {{.selectedIndexes = {-1}}}), "refused 37");
}

TEST_F(PlayerAsks, ToSellOnlyInAShop) {
  Carry("Apple*7 Pear Apple*2");
  EXPECT_EQ(Ask(Consts::SELL_ITEM, {{.index = 0, .amount = 3}}), "refused");
  EXPECT_EQ(Ask(Consts::SELL_ITEMS, {{.selectedIndexes = {0}}}), "refused");
  OnServer([&] {
    auto& shop = engine::App::Current().assets.Create<NpcDialog>("Shop");
    shop.type = NpcDialogType::Shop;
    ada.NpcAction().currentNpcDialog = &shop;
  });
  EXPECT_EQ(Ask(Consts::SELL_ITEM, {{.index = 0, .amount = 8}}), "refused 26");
  EXPECT_EQ(Ask(Consts::SELL_ITEM, {{.index = 0, .amount = 3}}), "done");
  EXPECT_EQ(Carried(), "Apple*4 Pear Apple*2");
  EXPECT_EQ(Ask(Consts::SELL_ITEMS, {{.selectedIndexes = {0, 2, 40}}}), "done");
  EXPECT_EQ(Carried(), "Pear");
}

TEST_F(PlayerAsks, WhileItCantAct) {
  Carry("Cap Apple*7 Apple*2");
  OnServer([&] { ada.SetCurrentHp(0); });
  EXPECT_EQ(Ask(Consts::EQUIP_ARMOR, {.nonEquipIndex = 0}), "refused");
  EXPECT_EQ(Ask(Consts::SWITCH_EQUIP_WEAPON_SET, {.equipWeaponSet = 1}), "refused");
  EXPECT_EQ(Ask(Consts::DISMANTLE_ITEM, {{.index = 1, .amount = 1}}), "refused");
  EXPECT_EQ(Ask(Consts::SWAP_OR_MERGE_ITEM, {.fromIndex = 2, .toIndex = 1}), "done") << "a bag can always be tidied";
  EXPECT_EQ(Carried(), "Cap Apple*9");
}

TEST_F(PlayerAsks, TheBank) {
  OnServer([&] {
    GuildData guild(7, "Wolves", SocialCharacterData{.id = "hero0", .characterName = "Ada"});
    guild.AddMember(SocialCharacterData{.id = "hero1", .characterName = "Ben"});
    GameInstance::ServerGuildHandlers()->SetGuild(7, guild);
    ada.SetGuildId(7);
  });
  const auto expect = [&](const auto& request, std::vector<int32_t> before, int32_t amount, const char* answer,
                          std::vector<int32_t> after) {
    GuildData& guild = *OnServer([&] {
      ada.SetGold(before[0]);
      ada.SetUserGold(before[1]);
      return GameInstance::ServerGuildHandlers()->TryGetGuild(7);
    });
    guild.gold = before[2];
    EXPECT_EQ(Ask(request, {{.gold = amount}}), answer) << request.id << " with " << amount;
    EXPECT_EQ((std::vector{ada.Gold(), ada.UserGold(), guild.gold}), after) << request.id << " with " << amount;
  };
  expect(Consts::DEPOSIT_USER_GOLD, {100, 5, 9}, 100, "done", {0, 105, 9});
  expect(Consts::DEPOSIT_USER_GOLD, {100, 5, 9}, 101, "refused 142", {100, 5, 9});
  expect(Consts::WITHDRAW_USER_GOLD, {FULL - 647, 2000, 9}, 1000, "done", {FULL, 1000, 9});
  expect(Consts::WITHDRAW_USER_GOLD, {0, 5, 9}, 6, "refused 143", {0, 5, 9});
  expect(Consts::DEPOSIT_GUILD_GOLD, {100, 5, 9}, 60, "done", {40, 5, 69});
  expect(Consts::WITHDRAW_GUILD_GOLD, {100, 5, 9}, 9, "done", {109, 5, 0});
  expect(Consts::WITHDRAW_GUILD_GOLD, {100, 5, 9}, 10, "refused 143", {100, 5, 9});
  expect(Consts::DEPOSIT_USER_GOLD, {100, 5, 9}, 0, "done", {100, 5, 9});
  for (const int32_t amount : {-1000, std::numeric_limits<int32_t>::min()}) {
    expect(Consts::DEPOSIT_USER_GOLD, {100, 5, 9}, amount, "refused 142", {100, 5, 9});
    expect(Consts::WITHDRAW_USER_GOLD, {100, 5, 9}, amount, "refused 143", {100, 5, 9});
    expect(Consts::DEPOSIT_GUILD_GOLD, {100, 5, 9}, amount, "refused 142", {100, 5, 9});
    expect(Consts::WITHDRAW_GUILD_GOLD, {100, 5, 9}, amount, "refused 143", {100, 5, 9});
  }
  OnServer([&] { ada.SetGuildId(8); });
  expect(Consts::WITHDRAW_GUILD_GOLD, {100, 5, 9}, 1, "refused 128", {100, 5, 9});
}

TEST_F(PlayerAsks, TheCashShop) {
  using enum CashShopItemCurrencyType;
  const auto info = town.Ask(0, Consts::CASH_SHOP_INFO);
  EXPECT_EQ(info.response.cashShopItemIds,
            (std::vector{BaseGameData::MakeDataId("Both"), BaseGameData::MakeDataId("OnlyGold")}));
  const struct {
    const char* offer;
    CashShopItemCurrencyType currency;
    int32_t amount;
    const char *answer, *carried;
    int32_t cash, userGold, gold;
  } cases[] = {
      {"Both", CASH, 1, "done", "Apple*9", 25, 100, 1},
      {"Both", CASH, 3, "done", "Apple*10 Apple*7", 15, 100, 3},
      {"Both", CASH, 7, "refused 25", "Apple*5", 30, 100, 0},
      {"Both", CASH, 99, "refused 25", "Apple*5", 30, 100, 0},
      {"Both", GOLD, 1, "done", "Apple*9", 30, 80, 1},
      {"Both", GOLD, 6, "refused 24", "Apple*5", 30, 100, 0},
      {"Both", CashShopItemCurrencyType{2}, 1, "refused 34", "Apple*5", 30, 100, 0},
      {"Both", CASH, 0, "refused 34", "Apple*5", 30, 100, 0},
      {"Both", CASH, -1, "refused 34", "Apple*5", 30, 100, 0},
      {"Both", CASH, 100, "refused 34", "Apple*5", 30, 100, 0},
      {"OnlyGold", CASH, 1, "refused 34", "Apple*5", 30, 100, 0},
      {"Neither", CASH, 1, "refused 22", "Apple*5", 30, 100, 0},
  };
  const auto buy = [&](const auto& each) {
    Carry("Apple*5");
    OnServer([&] {
      ada.SetUserCash(30);
      ada.SetUserGold(100);
      ada.SetGold(0);
    });
    const std::string what = engine::Str(each.offer, " * ", each.amount);
    EXPECT_EQ(Ask(Consts::CASH_SHOP_BUY, {BaseGameData::MakeDataId(each.offer), each.currency, each.amount}),
              each.answer)
        << what;
    EXPECT_EQ(Carried(), each.carried) << what;
    EXPECT_EQ((std::vector{ada.UserCash(), ada.UserGold(), ada.Gold()}),
              (std::vector{each.cash, each.userGold, each.gold}))
        << what;
  };
  OnServer([&] {
    auto& shell = engine::App::Current().assets.Create<Currency>("Shell");
    GameInstance::AddCurrencies({&shell});
    GameInstance::CashShopItems().Get(BaseGameData::MakeDataId("Both"))->receiveCurrencies = {{&shell, 2}};
  });
  for (const auto& each : cases) buy(each);
  ASSERT_EQ(ada.Currencies().Count(), 1);
  EXPECT_EQ(ada.Currencies()[0]->amount, 10);

  OnServer([&] {
    GameInstance::Singleton()->inventorySystem = InventorySystem::LimitSlots;
    GameInstance::Singleton()->baseSlotLimit = 1;
    ada.ForceMakeCaches();
  });
  buy(std::decay_t<decltype(cases[0])>{"Both", CASH, 2, "refused 32", "Apple*5", 30, 100, 0});
}
