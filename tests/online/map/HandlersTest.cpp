// Requests of players to their map server about things that the database stores: bank, storage, mail and shop.
#include "gamedata/Attributes.h"
#include "gamedata/CashShop.h"
#include "inventory/CharacterInventoryExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientStorageActions.h"
#include "net/messages/BankMessages.h"
#include "net/messages/CashShopMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/online/map/SavedTown.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

class OnlineAsks : public testing::Test {
 protected:
  explicit OnlineAsks(const std::function<void()>& data = {}) : town(data) {}
  std::string Ada() { return OfHero("Ada"); }
  std::string OfHero(const char* name) {
    return town.InVillage([&] {
      const auto& hero = town.Hero(name);
      return engine::Str(hero.Gold(), " gold, ", hero.UserGold(), " in the bank, ", Show(hero.NonEquipItems()));
    });
  }
  // Ada puts something into the storage of her account, or takes it out: one, unless another amount is said.
  std::string Store(RequestMoveItemToStorageMessage asked) {
    asked.storageType = StorageType::Player;
    asked.storageOwnerId = "user Ada";
    if (asked.inventoryItemAmount == 0) asked.inventoryItemAmount = 1;
    return town.Ask("Ada", Consts::MOVE_ITEM_TO_STORAGE, asked);
  }
  std::string Fetch(RequestMoveItemFromStorageMessage asked, const char* name = "Ada") {
    asked.storageType = StorageType::Player;
    asked.storageOwnerId = "user Ada";
    if (asked.storageItemAmount == 0) asked.storageItemAmount = 1;
    return town.Ask(name, Consts::MOVE_ITEM_FROM_STORAGE, asked);
  }
  void WatchStorage() {
    town.Person("Ada").Run([&] {
      ClientStorageActions::OnNotifyStorageItemsUpdated().Add(nullptr, [&](const std::vector<CharacterItemPtr>& items) {
        CharacterItemList list;
        list.Assign(items);
        shown = Show(list);
      });
    });
  }
  std::string shown;  // in Ada's window of the storage
  SavedTown town;
};

std::string Refused(UITextKeys why) { return engine::Str("refused ", static_cast<int>(why)); }

}  // namespace

TEST_F(OnlineAsks, TheBankOfAnAccount) {
  EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 60}}), "done");
  EXPECT_EQ(Ada(), "40 gold, 60 in the bank, Apple*3");
  EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 41}}),
            Refused(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_DEPOSIT));
  EXPECT_EQ(town.Ask("Ada", Consts::WITHDRAW_USER_GOLD, {{.gold = 61}}),
            Refused(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_WITHDRAW));
  EXPECT_EQ(town.Ask("Ada", Consts::WITHDRAW_USER_GOLD, {{.gold = 20}}), "done");
  EXPECT_EQ(Ada(), "60 gold, 40 in the bank, Apple*3");

  town.database->Run([&] { town.database->manager.database->Run("UPDATE users SET gold = 2147483647"); });
  EXPECT_THAT(town.Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 5}}), testing::StartsWith("refused"));
  EXPECT_EQ(Ada(), "60 gold, 40 in the bank, Apple*3") << "the bank has no room for more, and gives it back";
}

TEST_F(OnlineAsks, WhetherAllIsHandled) {
  const auto answer = town.Begin("Ada", Consts::PING);
  ASSERT_TRUE(town.Until([&] { return answer.IsDone(); }));
  EXPECT_EQ(answer.Result().code, engine::AckCode::Success);
}

TEST_F(OnlineAsks, TheStorageOfAnAccount) {
  WatchStorage();
  EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Player}), "done");
  EXPECT_EQ(Store({.inventoryItemAmount = 2}), "done");
  EXPECT_EQ(Ada(), "100 gold, 0 in the bank, Apple");
  EXPECT_EQ(Store({.inventoryItemAmount = 2}), Refused(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS));
  EXPECT_EQ(Fetch({}), "done");
  EXPECT_EQ(Ada(), "100 gold, 0 in the bank, Apple*2");
  town.Seconds(0.2);
  EXPECT_EQ(shown, "Apple");
  EXPECT_EQ(Fetch({}, "Ben"), Refused(UITextKeys::UI_ERROR_CANNOT_ACCESS_STORAGE));
}

// A request to open the storage again sends its whole contents once more.
TEST_F(OnlineAsks, TheStorageThatIsOpenAlready) {
  WatchStorage();
  EXPECT_EQ(Store({.inventoryItemAmount = 3}), "done");
  for (int times = 0; times < 2; ++times) {
    shown.clear();
    EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Player}), "done");
    town.Seconds(0.5);
    EXPECT_EQ(shown, "Apple*3") << times;
  }
}

// An item that she wears is exchanged for one in the storage.
TEST_F(OnlineAsks, TheStorageForWhatSheWears) {
  town.InVillage([&] {
    Fill(town.Hero("Ada").EquipItems(), "Cap");
    Fill(town.Hero("Ada").NonEquipItems(), "Hood Apple*3");
  });
  const auto worn = [&] { return town.InVillage([&] { return Show(town.Hero("Ada").EquipItems()); }); };
  EXPECT_EQ(Store({}), "done");
  EXPECT_EQ(Store({.storageItemIndex = 0, .inventoryType = InventoryType::EquipItems}), "done");
  EXPECT_EQ(worn(), "Hood");
  EXPECT_EQ(Fetch({.inventoryType = InventoryType::EquipItems}), "done");
  EXPECT_EQ(worn(), "Cap");
}

// Equipment is exchanged for a stored piece of the same kind, too: that may have been refined.
TEST_F(OnlineAsks, TheStorageForABetterOne) {
  for (const auto& [name, place] :
       {std::pair("Cap", InventoryType::EquipItems), {"Sword", InventoryType::EquipWeaponRight}}) {
    const auto make = [&](int16_t level) { return CharacterItem::Create(BaseGameData::MakeDataId(name), level, 1); };
    town.InVillage([&] {
      auto& hero = town.Hero("Ada");
      hero.NonEquipItems().Assign({make(1)});
      UITextKeys refusal{};
      if (place == InventoryType::EquipItems) CharacterInventoryExtension::EquipArmor(hero, 0, 0, refusal);
      else CharacterInventoryExtension::EquipWeapon(hero, 0, 0, false, refusal);
      EXPECT_EQ(refusal, UITextKeys::NONE);
      hero.NonEquipItems().Assign({make(2)});
    });
    const auto equipped = [&] {
      return town.InVillage([&] {
        const auto& hero = town.Hero("Ada");
        const CharacterItemPtr item = place != InventoryType::EquipItems ? hero.EquipWeapons()->rightHand
                                      : hero.EquipItems().HasIndex(0)    ? hero.EquipItems()[0]
                                                                         : nullptr;
        return engine::Str(Show(item), " of level ", item ? item->level : 0, ", in the bag ",
                           Show(hero.NonEquipItems()));
      });
    };
    EXPECT_EQ(Store({}), "done");
    EXPECT_EQ(Store({.storageItemIndex = 0, .inventoryType = place}), "done");
    EXPECT_EQ(equipped(), engine::Str(name, " of level 2, in the bag "));
    EXPECT_EQ(Fetch({.inventoryType = place}), "done");
    EXPECT_EQ(equipped(), engine::Str(name, " of level 1, in the bag "));
    town.database->Run([&] { town.database->manager.database->Run("DELETE FROM storages"); });
  }
}

// What is worn can be put in, too, within the storage's limits. All keeps the place that the player gives it.
TEST_F(OnlineAsks, TheStorageThatSheTidies) {
  WatchStorage();
  town.InVillage([&] {
    GameInstance::Singleton()->playerStorage = {.weightLimit = 10, .slotLimit = 3};
    auto& hero = town.Hero("Ada");
    UITextKeys refusal{};
    Fill(hero.EquipItems(), "Cap");
    Fill(hero.NonEquipItems(), "Sword Apple*3 Hood");
    EXPECT_TRUE(CharacterInventoryExtension::EquipWeapon(hero, 0, 0, false, refusal));
  });
  const auto heldForBen = [&] {
    town.Seconds(0.5);
    return town.Person("Ben").Run([]() -> std::string {
      for (const OnlineTown::Hero* hero : engine::App::Current().scenes.FindAll<OnlineTown::Hero>())
        if (hero->CharacterName() == "Ada") return Show(hero->EquipWeapons()->rightHand);
      return "nobody";
    });
  };
  const auto weigh = [&](float weight) {
    town.database->Run([&] { GameInstance::Items().Get(BaseGameData::MakeDataId("Hood"))->weight = weight; });
  };
  using enum InventoryType;
  weigh(11);
  EXPECT_EQ(Store({.inventoryItemIndex = 1}), "done");
  EXPECT_EQ(Store({.inventoryType = EquipWeaponRight}), Refused(UITextKeys::UI_ERROR_WILL_OVERWHELMING)) << "too heavy";
  EXPECT_EQ(heldForBen(), "Sword");
  weigh(0);
  EXPECT_EQ(Store({.inventoryType = EquipWeaponRight}), "done");
  EXPECT_EQ(heldForBen(), "-");
  EXPECT_EQ(Store({.inventoryType = EquipItems}), "done");
  EXPECT_EQ(Store({}), Refused(UITextKeys::UI_ERROR_WILL_OVERWHELMING)) << "no room";
  EXPECT_EQ(town.Ask("Ada", Consts::SWAP_OR_MERGE_STORAGE_ITEM, {StorageType::Player, "user Ada", 1, 2}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Player}), "done");
  town.Seconds(0.5);
  EXPECT_EQ(shown, "Hood Cap Sword");
  EXPECT_EQ(Fetch({.storageItemIndex = 1}), "done");
  EXPECT_EQ(Ada(), "100 gold, 0 in the bank, Apple*3 Cap");
}

// Stored equipment for slots that were empty, while the bag is full.
TEST_F(OnlineAsks, TheStorageForASecondWeapon) {
  town.InVillage([&] {
    auto& hero = town.Hero("Ada");
    UITextKeys refusal{};
    Fill(hero.NonEquipItems(), "Sword Sword Cap");
    EXPECT_TRUE(CharacterInventoryExtension::EquipWeapon(hero, 0, 0, false, refusal));
    EXPECT_EQ(hero.SelectableWeaponSets().Count(), 1);
  });
  for (int things = 0; things < 2; ++things) EXPECT_EQ(Store({}), "done");
  town.database->Run([] { GameInstance::Singleton()->inventorySystem = InventorySystem::LimitSlots; });
  EXPECT_EQ(Fetch({.storageItemIndex = 1, .inventoryType = InventoryType::EquipItems}), "done");
  EXPECT_EQ(Fetch({.inventoryType = InventoryType::EquipWeaponRight, .equipSlotIndexOrWeaponSet = 1}), "done");
  town.InVillage([&] {
    EXPECT_EQ(Show(town.Hero("Ada").EquipItems()), "Cap");
    std::string held;
    for (const EquipWeaponsPtr& hands : town.Hero("Ada").SelectableWeaponSets()) held += Show(hands->rightHand) + " ";
    EXPECT_EQ(held, "Sword Sword ");
  });
}

struct OnlineAsksWithFewSlots : OnlineAsks {
  OnlineAsksWithFewSlots()
      : OnlineAsks([] {
          GameInstance& game = *GameInstance::Singleton();
          game.inventorySystem = InventorySystem::LimitSlots;
          GameInstance::PlayerCharacters().Get(BaseGameData::MakeDataId("Knight"))->stats.baseStats.slotLimit = 5;
          game.playerStorage.slotLimit = 2;
        }) {}
};
// Items lie where they are dropped, in the bag and in the storage, and a refused one stays.
TEST_F(OnlineAsksWithFewSlots, TheStorageForTheOneThatSheMeans) {
  town.InVillage([&] { Fill(town.Hero("Ada").NonEquipItems(), "Cap Apple*3 Hood Apple*3 -"); });
  const auto bag = [&] { return town.InVillage([&] { return Show(town.Hero("Ada").NonEquipItems()); }); };
  EXPECT_EQ(Store({.storageItemIndex = 1}), "done");
  EXPECT_EQ(Fetch({.storageItemIndex = 1, .inventoryItemIndex = 4}), "done");
  EXPECT_EQ(bag(), "- Apple*3 Hood Apple*3 Cap");
  for (const int16_t index : {2, 4}) EXPECT_EQ(Store({.inventoryItemIndex = index}), "done");
  for (const auto& [index, amount] : {std::pair<int16_t, int16_t>{1, 3}, {3, 2}}) {
    EXPECT_EQ(Store({.inventoryItemIndex = index, .inventoryItemAmount = amount}),
              Refused(UITextKeys::UI_ERROR_WILL_OVERWHELMING));
    EXPECT_EQ(bag(), "- Apple*3 - Apple*3 -");
  }

  EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Player}), "done");
  town.Seconds(0.5);
  for (const int16_t index : {0, 1})
    town.Begin("Ada", Consts::MOVE_ITEM_FROM_STORAGE, {StorageType::Player, "user Ada", index, 1, -1}).Forget();
  EXPECT_EQ(town.Ask("Ada", Consts::CLOSE_STORAGE), "done");
  town.Seconds(1);
  EXPECT_EQ(bag(), "Hood Apple*3 Cap Apple*3 -") << "also when the window is closed right after the clicks";
}

// An item that the game doesn't know any more keeps its place and data. It can't be stored or exchanged, since nobody
// could get it out of a storage again.
TEST_F(OnlineAsks, TheStorageForWhatTheGameHasLost) {
  constexpr int32_t RELIC = 77;
  const auto whereItIs = [&] {
    const auto relics = [](const auto& items) {
      return std::ranges::count_if(items, [](const CharacterItemPtr& item) { return item && item->dataId == RELIC; });
    };
    return town.InVillage([&] {
      return engine::Str(
          relics(town.Hero("Ada").NonEquipItems()), " in her bag, ",
          relics(GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Player, "user Ada"})),
          " in her storage");
    });
  };
  EXPECT_EQ(town.Ask("Ada", Consts::OPEN_STORAGE, {StorageType::Player}), "done");
  EXPECT_EQ(Store({.inventoryItemAmount = 3}), "done");
  town.InVillage([&] { town.Hero("Ada").NonEquipItems().Add(CharacterItem::Create(RELIC, 1, 1)); });
  EXPECT_EQ(Fetch({.storageItemAmount = 3, .inventoryItemIndex = 0}), "done");
  EXPECT_EQ(whereItIs(), "1 in her bag, 0 in her storage");
  Store({.inventoryItemAmount = 3});
  EXPECT_EQ(whereItIs(), "1 in her bag, 0 in her storage");
}

TEST_F(OnlineAsks, TheMailBox) {
  const auto mails = [&](const char* name) {
    const auto answer = town.Begin(name, Consts::MAIL_LIST);
    EXPECT_TRUE(town.Until([&] { return answer.IsDone(); }));
    return answer.Result().response.mails;
  };
  const auto send = [&](const char* to, int32_t gold) {
    return town.Ask("Ada", Consts::SEND_MAIL,
                    {.receiverName = to, .title = "Hello\nyou", .content = "You", .gold = gold});
  };
  EXPECT_EQ(send("Nobody", 0), Refused(UITextKeys::UI_ERROR_MAIL_SEND_NO_RECEIVER));
  EXPECT_EQ(send("Ben", 101), Refused(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD));
  EXPECT_EQ(send("Ben", -5), Refused(UITextKeys::UI_ERROR_MAIL_SEND_NOT_ALLOWED));
  EXPECT_EQ(send("Ben", 30), "done");
  EXPECT_EQ(send("Ben", 0), "done");
  EXPECT_EQ(Ada(), "70 gold, 0 in the bank, Apple*3");

  EXPECT_EQ(mails("Ada").size(), 0);
  EXPECT_EQ(town.Ask("Ben", Consts::DELETE_ALL_MAILS), "done");
  ASSERT_EQ(mails("Ben").size(), 2) << "unread ones stay";
  const auto count = town.Begin("Ben", Consts::MAIL_NOTIFICATION);
  ASSERT_TRUE(town.Until([&] { return count.IsDone(); }));
  EXPECT_EQ(count.Result().response.notificationCount, 2);
  const std::string id = mails("Ben")[0].id;
  const auto read = town.Begin("Ben", Consts::READ_MAIL, {id});
  ASSERT_TRUE(town.Until([&] { return read.IsDone(); }));
  const Mail& mail = read.Result().response.mail;
  EXPECT_EQ(std::tuple(mail.senderName, mail.title), std::tuple("Ada", "Hello you"));
  EXPECT_EQ(mail.senderId, "") << "which account writes is nobody's business";
  EXPECT_GT(mail.sentTimestamp, 0);
  EXPECT_EQ(town.Ask("Ada", Consts::READ_MAIL, {id}), Refused(UITextKeys::UI_ERROR_MAIL_READ_NOT_ALLOWED));

  EXPECT_EQ(town.Ask("Ben", Consts::DELETE_ALL_MAILS), "done");
  EXPECT_GE(mails("Ben").size(), 1) << "what still holds something stays";
  town.InVillage([&] {  // as an event of the game may
    auto& shell = engine::App::Current().assets.Create<Currency>("Shell");
    GameInstance::AddCurrencies({&shell});
    Mail prize;
    prize.receiverId = "user Ben";
    prize.currencies = {CharacterCurrency::Create(shell, 7)};
    prize.items = {CharacterItem::Create(BaseGameData::MakeDataId("Sword"), 1, 2)};
    GameInstance::ServerMailHandlers()->SendMail(prize).Forget();
  });
  town.Seconds(0.5);
  EXPECT_EQ(town.Ask("Ben", Consts::CLAIM_ALL_MAILS_ITEMS), "done");
  EXPECT_EQ(town.Ask("Ben", Consts::CLAIM_ALL_MAILS_ITEMS), "done");
  EXPECT_EQ(OfHero("Ben"), "130 gold, 0 in the bank, Apple*3 Sword Sword");
  ASSERT_EQ(town.Hero("Ben").Currencies().Count(), 1);
  EXPECT_EQ(town.Hero("Ben").Currencies()[0]->amount, 7);

  int sent = 0;
  while (sent < 50 && send("Ben", 1) == "done") ++sent;
  EXPECT_LT(sent, 50) << "nobody fills another's box";
  EXPECT_EQ(Ada(), engine::Str(70 - sent, " gold, 0 in the bank, Apple*3")) << "what isn't sent costs nothing";
}

// Clearing the mailbox deletes no letter that still holds something, even while new ones arrive.
TEST_F(OnlineAsks, TheMailBoxToBeClearedWhileLettersCome) {
  int sent = 0;
  const auto send = [&] {
    ++sent;
    town.InVillage([&] {
      Mail mail;
      mail.receiverId = "user Ben";
      mail.gold = 1;
      GameInstance::ServerMailHandlers()->SendMail(mail).Forget();
    });
  };
  const auto ask = [&](const char* sql) {
    return town.database->Run([&] {
      auto rows = town.database->manager.database->Run(sql);
      return rows.Read() ? rows.GetInt32(0) : 0;
    });
  };
  while (sent < 200) send();
  town.Seconds(2);
  ask("UPDATE mails SET readTimestamp = 1");
  const auto cleared = town.Begin("Ben", Consts::DELETE_ALL_MAILS);
  for (int i = 0; i < 10; ++i) {
    send();
    town.Frame();
  }
  ASSERT_TRUE(town.Until([&] { return cleared.IsDone(); }));
  town.Seconds(1);
  EXPECT_EQ(ask("SELECT COUNT(*) FROM mails"), sent);

  ask("UPDATE mails SET readTimestamp = 1, gold = 0, hasItems = 0");
  EXPECT_EQ(town.Ask("Ben", Consts::DELETE_ALL_MAILS), "done");
  EXPECT_EQ(ask("SELECT COUNT(*) FROM mails"), sent - 200) << "all that the list shows";
}

// A map server refuses slow requests when too many of one player wait: each of them costs a little of every frame.
TEST_F(OnlineAsks, FasterThanItIsDone) {
  for (int i = 0; i < 200; ++i)
    town.InVillage([&] {
      Mail mail;
      mail.receiverId = "user Ben";
      mail.gold = 1;
      GameInstance::ServerMailHandlers()->SendMail(mail).Forget();
    });
  town.Seconds(2);
  town.database->Run([&] { town.database->manager.database->Run("UPDATE mails SET readTimestamp = 1"); });
  std::vector<engine::Task<engine::Answer<ResponseDeleteAllMailsMessage>>> all;
  for (int i = 0; i < 250; ++i) {
    all.push_back(town.Begin("Ben", Consts::DELETE_ALL_MAILS));
    if (i >= 90) town.Seconds(0.2);
  }
  const auto answered = std::ranges::count_if(
      all, [](const auto& each) { return each.IsDone() && each.Result().code != engine::AckCode::Timeout; });
  EXPECT_GE(answered, std::ssize(all) - 100);
  EXPECT_EQ(town.Ask("Ada", Consts::DELETE_ALL_MAILS), "done");
}

// Requests that send long lists are answered only a few times at once, or everybody else would wait.
TEST_F(OnlineAsks, AHundredTimesForTheSame) {
  int opened = 0;
  OnlineTown::Player& ada = town.Person("Ada");
  ada.Run([&] { ClientStorageActions::OnNotifyStorageOpened().Add(nullptr, [&](const auto&) { ++opened; }); });
  std::vector<std::function<bool()>> answers;
  const auto ask = [&](const auto& request, const auto& asked) {
    answers.push_back([answer = town.Begin("Ada", request, asked)] { return answer.IsDone(); });
  };
  for (int i = 0; i < 15; ++i) {
    town.Begin("Ada", Consts::OPEN_STORAGE, {StorageType::Player}).Forget();
    ask(Consts::MAIL_NOTIFICATION, engine::EmptyMessage());
    ask(Consts::READ_MAIL, RequestReadMailMessage{"one that she hasn't"});
    ask(Consts::DELETE_MAIL, RequestDeleteMailMessage{"one that she hasn't"});
    ask(Consts::SEND_MAIL, RequestSendMailMessage{.receiverName = "Nobody"});
    ask(Consts::CASH_SHOP_INFO, engine::EmptyMessage());
  }
  int64_t done = 0, mostInAFrame = 0;
  for (int frame = 0; frame < 900 && done < 90; ++frame) {
    town.Frame();
    const int64_t now = opened + std::ranges::count_if(answers, [](const auto& isDone) { return isDone(); });
    mostInAFrame = std::max(mostInAFrame, now - std::exchange(done, now));
  }
  EXPECT_EQ(done, 90);
  EXPECT_LE(mostInAFrame, 2);
}

TEST_F(OnlineAsks, TheCashShop) {
  town.database->Run([&] { town.database->manager.database->Run("UPDATE users SET cash = 12"); });
  const auto offers = town.Begin("Ada", Consts::CASH_SHOP_INFO);
  ASSERT_TRUE(town.Until([&] { return offers.IsDone(); }));
  EXPECT_EQ(offers.Result().response.cash, 12);
  ASSERT_EQ(offers.Result().response.cashShopItemIds.size(), 1);
  const auto buy = [&](CashShopItemCurrencyType currency = CashShopItemCurrencyType::CASH) {
    return town.Ask("Ada", Consts::CASH_SHOP_BUY,
                    {.dataId = offers.Result().response.cashShopItemIds[0], .currencyType = currency, .amount = 2});
  };
  EXPECT_EQ(buy(), "done");
  EXPECT_EQ(Ada(), "102 gold, 0 in the bank, Apple*5");
  EXPECT_EQ(town.Hero("Ada").UserCash(), 2);
  EXPECT_EQ(buy(), Refused(UITextKeys::UI_ERROR_NOT_ENOUGH_CASH));

  EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 10}}), "done");
  EXPECT_EQ(buy(CashShopItemCurrencyType::GOLD), "done");
  EXPECT_EQ(Ada(), "94 gold, 4 in the bank, Apple*7");
}

TEST_F(OnlineAsks, ForSomebodyToBeSilentOrGone) {
  IServerUserHandlers& users = *town.At("Village").manager.serverHandlers.serverUserHandlers;
  const auto time = [&](const char* sql) {
    town.Seconds(0.3);
    return town.database->Run([&] {
      auto rows = town.database->manager.database->Run(sql);
      return rows.Read() ? rows.GetInt64(0) : -1;
    });
  };
  town.InVillage([&] { EXPECT_TRUE(users.MuteCharacterByName("Ben", 5)); });
  EXPECT_GT(time("SELECT unmuteTime FROM characters WHERE nameKey = 'ben'"), 0);
  town.InVillage([&] { EXPECT_TRUE(users.UnmuteCharacterByName("Ben")); });
  EXPECT_EQ(time("SELECT unmuteTime FROM characters WHERE nameKey = 'ben'"), 0);
  town.InVillage([&] { EXPECT_TRUE(users.BanUserByCharacterName("Ben", 1)); });
  EXPECT_GT(time("SELECT unbanTime FROM users WHERE id = 'user Ben'"), 0);
  EXPECT_FALSE(town.Person("Ben").manager.client.IsConnected());
  town.InVillage([&] { EXPECT_TRUE(users.UnbanUserByCharacterName("Ben")); });
  EXPECT_EQ(time("SELECT unbanTime FROM users WHERE id = 'user Ben'"), 0);

  std::vector<UITextKeys> read;
  town.Person("Ada").Run([&] {
    ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr, [&](UITextKeys text) { read.push_back(text); });
  });
  town.InVillage([&] {
    town.Hero("Ada").userLevel = 1;
    EXPECT_TRUE(users.BanUserByCharacterName("Bennn", 1));
  });
  town.Seconds(0.3);
  EXPECT_EQ(read, std::vector{UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND}) << "she thought it was done";
  town.InVillage([&] { town.At("Village").manager.KickOut(town.Hero("Ada")); });
  town.Seconds(0.3);
  EXPECT_FALSE(town.Person("Ada").manager.client.IsConnected());
}
