// Items that lie in a storage or wait in a mail, and how characters get them: exactly once.
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "tests/kit/Speed.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using Result = SaveResult::Result;
using engine::AckCode;

namespace {

struct Hoard : ServedDatabase {
  Hoard()
      : ServedDatabase([] {
          for (const char* name : {"Apple", "Sword"}) {
            auto& item = engine::App::Current().assets.Create<JunkItem>(name);
            item.maxStack = name[0] == 'A' ? 20 : 1;
            GameInstance::AddItems({&item});
          }
        }) {
    EXPECT_EQ(Ask(Types::RequestReadCharacter, {ada, "Wolf"}, Next({.Takes = {"Wolf"}})).saved.result,
              Result::Committed);
  }
  SaveTransaction Next(SaveTransaction together) {
    together.Session = "east";
    together.Number = ++number;
    return together;
  }
  CharacterItemPtr Make(const std::string& name, int16_t amount) {
    return AsCaller([&] {
      for (const auto& [dataId, item] : GameInstance::Items())
        if (item->Name() == name) return CharacterItem::Create(*item, 1, amount);
      throw std::runtime_error("there is no " + name);
    });
  }
  // The amounts of all items, in order.
  static std::vector<int> Amounts(const std::vector<CharacterItemPtr>& items) {
    std::vector<int> amounts;
    for (const CharacterItemPtr& item : items)
      if (item->dataId != 0) amounts.push_back(item->amount);
    return amounts;
  }
  std::vector<int> Stored() {
    return Amounts(Ask(Types::RequestReadStorageItems, {StorageType::Player, ada}).response.StorageCharacterItems);
  }

  const std::string ada = Register("Ada");
  const Hero wolf = Create(ada, "Wolf");
  int64_t number = 0;
};
using testing::ElementsAre;
using testing::IsEmpty;

}  // namespace

ON_BOTH_KINDS(DatabaseStorages);
TEST_P(DatabaseStorages, ExchangeWhatIsHeldOut) {
  Hoard hoard;
  const auto give = [&](const CharacterItemPtr& item, int place, int16_t slots = 2) {
    return hoard.Ask(Types::RequestMoveItemToStorage,
                     {"Wolf", StorageType::Player, hoard.ada, 0, item->amount, place, 0, slots, {item}},
                     hoard.Next({.Characters = {hoard.wolf}, .Gives = {.CharacterId = "Wolf"}}));
  };
  EXPECT_THAT(give(hoard.Make("Apple", 15), -1).saved.given.Items, IsEmpty());
  const auto exchanged = give(hoard.Make("Sword", 1), 0);
  EXPECT_THAT(Hoard::Amounts(exchanged.saved.given.Items), ElementsAre(15));
  EXPECT_THAT(hoard.Stored(), ElementsAre(1));
  EXPECT_THAT(give(hoard.Make("Apple", 4), -1).saved.given.Items, IsEmpty());
  const auto full = give(hoard.Make("Sword", 1), -1);
  EXPECT_EQ(full.saved.result, Result::Refused);
  EXPECT_EQ(full.response.Error, UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  EXPECT_THAT(hoard.Stored(), ElementsAre(1, 4));

  const auto take = [&](int place, int16_t amount) {
    return hoard.Ask(Types::RequestMoveItemFromStorage,
                     {"Wolf", StorageType::Player, hoard.ada, place, amount, -1, 0, 2, {}},
                     hoard.Next({.Characters = {hoard.wolf}, .Gives = {.CharacterId = "Wolf"}}));
  };
  EXPECT_THAT(Hoard::Amounts(take(1, 3).saved.given.Items), ElementsAre(3));
  EXPECT_EQ(take(1, 3).saved.result, Result::Refused);
  EXPECT_THAT(hoard.Stored(), ElementsAre(1, 1));
  EXPECT_EQ(
      hoard.Ask(Types::RequestMoveItemFromStorage, {"Wolf", StorageType::Player, hoard.ada, 1, 1, -1, 0, 2, {}}).code,
      AckCode::Error)
      << "his map server has him in its memory";
}

TEST_P(DatabaseStorages, StackSwapAndCount) {
  Hoard hoard;
  hoard.Ask(Types::RequestCreateGuild, {"Wolves", "Wolf"});
  const auto add = [&](int16_t amount) {
    return hoard.Ask(Types::RequestIncreaseStorageItems, {StorageType::Guild, "1", 0, 2, hoard.Make("Apple", amount)});
  };
  EXPECT_THAT(Hoard::Amounts(add(25).response.StorageCharacterItems), ElementsAre(20, 5));
  EXPECT_EQ(add(16).response.Error, UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  const auto swapped = hoard.Ask(Types::RequestSwapOrMergeStorageItem, {"Wolf", StorageType::Guild, "1", 0, 1, 0, 2});
  EXPECT_THAT(Hoard::Amounts(swapped.response.StorageCharacterItems), ElementsAre(5, 20));
  const int32_t apple = hoard.Make("Apple", 1)->dataId;
  const auto eat = [&](int16_t amount) {
    return hoard.Ask(Types::RequestDecreaseStorageItems, {StorageType::Guild, "1", 0, 2, apple, amount}).response;
  };
  EXPECT_EQ(eat(26).Error, UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  EXPECT_EQ(eat(-1).Error, UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  int eaten = 0;
  for (const ItemIndexAmountMap& each : eat(10).DecreasedItems) eaten += each.Amount;
  EXPECT_EQ(eaten, 10);
}

ON_BOTH_KINDS(DatabaseMails);
TEST_P(DatabaseMails, AreClaimedOnce) {
  Hoard hoard;
  const std::string ben = hoard.Register("Ben");
  Mail letter;
  letter.title = "Hello";
  letter.senderName = "Ben";
  letter.gold = 30;
  letter.cash = 4;
  letter.items = {hoard.Make("Apple", 3)};
  EXPECT_EQ(hoard.Ask(Types::RequestSendMail, {"nobody", letter}).response.Error,
            UITextKeys::UI_ERROR_MAIL_SEND_NO_RECEIVER);
  EXPECT_EQ(hoard.Ask(Types::RequestSendMail, {hoard.ada, letter}).response.Error, UITextKeys::NONE);
  letter.gold = -30;
  EXPECT_EQ(hoard.Ask(Types::RequestSendMail, {hoard.ada, letter}).response.Error,
            UITextKeys::UI_ERROR_MAIL_SEND_NOT_ALLOWED);

  const auto news = [&] { return hoard.Ask(Types::RequestGetMailNotificationCount, {hoard.ada}).response; };
  EXPECT_EQ(news().NotificationCount, 1);
  const auto list = hoard.Ask(Types::RequestMailList, {hoard.ada, false}).response.List;
  ASSERT_EQ(list.size(), 1);
  const std::string id = list[0].id;
  EXPECT_EQ(list[0].title, "Hello");
  EXPECT_EQ(hoard.Ask(Types::RequestGetMail, {id, ben}).code, AckCode::Error);
  EXPECT_EQ(hoard.Ask(Types::RequestUpdateReadMailState, {id, ben}).response.Error,
            UITextKeys::UI_ERROR_MAIL_READ_NOT_ALLOWED);
  EXPECT_TRUE(hoard.Ask(Types::RequestUpdateReadMailState, {id, hoard.ada}).response.Mail.isRead);
  EXPECT_EQ(news().NotificationCount, 1) << "there is still something in it";

  const auto claim = [&](const std::string& user) {
    return hoard.Ask(Types::RequestUpdateClaimMailItemsState, {id, user},
                     hoard.Next({.Characters = {hoard.wolf}, .Gives = {.CharacterId = "Wolf"}}));
  };
  EXPECT_EQ(claim(ben).response.Error, UITextKeys::UI_ERROR_MAIL_CLAIM_NOT_ALLOWED);
  const auto claimed = claim(hoard.ada);
  EXPECT_EQ(claimed.saved.given.Gold, 30);
  EXPECT_THAT(Hoard::Amounts(claimed.saved.given.Items), ElementsAre(3));
  EXPECT_EQ(claim(hoard.ada).response.Error, UITextKeys::UI_ERROR_MAIL_CLAIM_ALREADY_CLAIMED);
  EXPECT_EQ(hoard.Ask(Types::RequestGetCash, {hoard.ada}).response.Cash, 4);
  EXPECT_EQ(news().NotificationCount, 0);

  EXPECT_EQ(hoard.Ask(Types::RequestUpdateDeleteMailState, {id, hoard.ada}).response.Error, UITextKeys::NONE);
  EXPECT_THAT(hoard.Ask(Types::RequestMailList, {hoard.ada, false}).response.List, IsEmpty());
}

TEST_P(DatabaseMails, ArentPushedOutByAFewWhoWriteMuch) {
  Hoard hoard;
  const auto write = [&](const std::string& name, int letters, int32_t gold = 0) {
    Mail letter;
    letter.senderId = hoard.Register(name);
    letter.senderName = name;
    letter.gold = gold;
    for (int i = 0; i < letters; ++i)
      EXPECT_EQ(hoard.Ask(Types::RequestSendMail, {hoard.ada, letter}).response.Error, UITextKeys::NONE);
  };
  write("Ben", 2);
  hoard.Seconds(2);
  for (int i = 0; i < 11; ++i) write(engine::Str("Crook", i), 20);
  const auto box = hoard.Ask(Types::RequestMailList, {hoard.ada, false}).response.List;
  EXPECT_EQ(box.size(), 200u);
  EXPECT_EQ(std::ranges::count(box, "Ben", &MailListEntry::senderName), 2) << "she hasn't read them yet";

  Mail chest;
  chest.senderName = "Chest";
  chest.items = {hoard.Make("Sword", 1)};
  hoard.Ask(Types::RequestSendMail, {hoard.ada, chest});
  write("Cid", 1, 300);
  hoard.Seconds(2);
  for (int i = 0; i < 11; ++i) write(engine::Str("Miser", i), 20, 1);
  const auto full = hoard.Ask(Types::RequestMailList, {hoard.ada, false}).response.List;
  for (const char* name : {"Chest", "Cid"})
    EXPECT_EQ(std::ranges::count(full, name, &MailListEntry::senderName), 1) << "buried under single coins";
}

TEST_P(DatabaseMails, DontFillABoxWithoutEnd) {
  Hoard hoard;
  Mail letter;
  const auto send = [&] { return hoard.Ask(Types::RequestSendMail, {hoard.ada, letter}).response.Error; };
  const auto box = [&] { return hoard.Ask(Types::RequestMailList, {hoard.ada, false}).response.List; };
  letter.title = "Gold";
  letter.gold = 5;
  EXPECT_EQ(send(), UITextKeys::NONE);
  letter.title = "";
  letter.gold = 0;
  EXPECT_EQ(send(), UITextKeys::NONE);
  for (const MailListEntry& each : box()) hoard.Ask(Types::RequestUpdateReadMailState, {each.id, hoard.ada});
  hoard.Seconds(2);
  for (int i = 0; i < 210; ++i) EXPECT_EQ(send(), UITextKeys::NONE);
  const auto latest = box();
  EXPECT_EQ(latest.size(), 200u);
  EXPECT_EQ(latest.back().title, "Gold") << "no crowd of letters hides what still waits to be taken";
  for (const MailListEntry& each : latest) hoard.Ask(Types::RequestUpdateDeleteMailState, {each.id, hoard.ada});
  EXPECT_EQ(box().size(), 2u) << "of the older ones, only what still holds something, or was read, is left";

  letter.senderId = hoard.Register("Ben");
  for (int i = 0; i < 20; ++i) EXPECT_EQ(send(), UITextKeys::NONE);
  EXPECT_EQ(send(), UITextKeys::UI_ERROR_ANOTHER_CHARACTER_WILL_OVERWHELMING);
  for (const MailListEntry& each : box()) hoard.Ask(Types::RequestUpdateReadMailState, {each.id, hoard.ada});
  EXPECT_EQ(send(), UITextKeys::NONE);
}

// A new letter must cost the same for a full mailbox as for an empty one: attackers can send thousands.
TEST_P(DatabaseMails, CostNoMoreHoweverManyAreThere) {
  Hoard hoard;
  int letters = 0;
  const auto boxWith20000 = [&](const std::string& name, int hasItems) {
    const std::string owner = hoard.Register(name);
    for (int thousands = 0; thousands < 20; ++thousands, letters += 1000)
      hoard.RunByHand(engine::Str(
          "INSERT INTO mails (id, receiverId, eventId, senderId, senderName, title, content, gold, cash, currencies, "
          "items, hasItems, sentTimestamp) WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers "
          "WHERE n < 1000) SELECT 100000 + n + ",
          letters, ", '", owner, "', '', n % 100, '', '', '", std::string(1000, 'x'), "', 1, 0, '', '', ", hasItems,
          ", n % 10 FROM numbers"));
    return owner;
  };
  const auto cost = [&](const std::string& receiver) {
    return SecondsOf([&] {
      for (int i = 0; i < 40; ++i)
        EXPECT_EQ(hoard.Ask(Types::RequestSendMail, {receiver, {}}).response.Error, UITextKeys::NONE);
    });
  };
  const std::string ben = hoard.Register("Ben");
  for (const std::string& full : {boxWith20000("Cid", 1), boxWith20000("Dan", 0)})
    EXPECT_TRUE(StaysBelow(0.4, [&] { return cost(full) - cost(ben); }));
}
