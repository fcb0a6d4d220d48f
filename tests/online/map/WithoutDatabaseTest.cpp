// While the database can't save, a map server refuses new requests: players read why, and pay nothing.
#include "engine/base/Log.h"
#include "net/messages/BankMessages.h"
#include "net/messages/CashShopMessages.h"
#include "net/messages/FriendMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/social/SocialSystemSetting.h"
#include "tests/online/FailingDisk.h"
#include "tests/online/map/SavedTown.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::Str;

namespace {

class WithoutDatabase : public testing::Test {
 protected:
  WithoutDatabase() {
    town.database->Run([&] { town.database->manager.database->Run("UPDATE users SET cash = 500"); });
  }
  auto Buy() {
    return town.Begin("Ada", Consts::CASH_SHOP_BUY,
                      {BaseGameData::MakeDataId("Apple and gold"), CashShopItemCurrencyType::CASH, 1});
  }
  int32_t Cash() {
    return town.database->Run([&] {
      auto row = town.database->manager.database->Run("SELECT cash FROM users WHERE id = 'user Ada'");
      return row.Read() ? row.GetInt32(0) : -1;
    });
  }

  const engine::LogCapture log;
  FailingDisk disk;
  const TestFolder folder;
  SavedTown town{{}, (folder.path / "world").string()};
};

}  // namespace

TEST_F(WithoutDatabase, EverybodyIsToldThat) {
  town.InVillage([] { GameInstance::Singleton()->socialSystemSetting->createGuildRequiredGold = 0; });
  EXPECT_EQ(town.Ask("Ada", Consts::CREATE_GUILD, {.guildName = "Wolves"}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 10}}), "done");
  EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_GUILD_GOLD, {{.gold = 10}}), "done");
  town.Seconds(3);
  const std::string world = town.Saved(),
                    away = Str("refused ", static_cast<int>(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE));
  const std::function<void()> troubles[] = {[&] { disk.isFull = true; }, [&] { disk.isGone = true; },
                                            [&] { town.KillDatabase(); }};
  for (const auto& begin : troubles) {
    const auto trouble = &begin - troubles;
    begin();
    town.Seconds(3);
    const auto ask = [&](const char* what, const char* who, const auto& request, const auto& asked) {
      const auto answer = town.Begin(who, request, asked);
      EXPECT_TRUE(town.Until([&] { return answer.IsDone(); }, 1)) << what << " waits in trouble " << trouble;
      if (!answer.IsDone()) return;
      EXPECT_EQ(answer.Result().code, engine::AckCode::Error) << what << " in trouble " << trouble;
      if constexpr (requires { answer.Result().response.message; })
        EXPECT_EQ(answer.Result().response.message, UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE)
            << what << " in trouble " << trouble << ": " << engine::EnumName(answer.Result().response.message);
    };
    ask("deposit", "Ada", Consts::DEPOSIT_USER_GOLD, RequestDepositUserGoldMessage{{.gold = 1}});
    ask("withdraw", "Ada", Consts::WITHDRAW_USER_GOLD, RequestWithdrawUserGoldMessage{{.gold = 1}});
    ask("deposit to guild", "Ada", Consts::DEPOSIT_GUILD_GOLD, RequestDepositGuildGoldMessage{{.gold = 1}});
    ask("withdraw from guild", "Ada", Consts::WITHDRAW_GUILD_GOLD, RequestWithdrawGuildGoldMessage{{.gold = 1}});
    ask("write a letter", "Ada", Consts::SEND_MAIL,
        RequestSendMailMessage{.receiverName = "Ben", .title = "Hi", .gold = 1});
    ask("look at letters", "Ben", Consts::MAIL_LIST, RequestMailListMessage{});
    ask("claim all letters", "Ben", Consts::CLAIM_ALL_MAILS_ITEMS, engine::EmptyMessage{});
    ask("found a guild", "Ben", Consts::CREATE_GUILD, RequestCreateGuildMessage{.guildName = "Bears"});
    ask("found a party", "Ben", Consts::CREATE_PARTY, RequestCreatePartyMessage{});
    ask("look for somebody", "Ben", Consts::FIND_CHARACTERS, RequestFindCharactersMessage{.characterName = "Ada"});
    ask("look at friends", "Ben", Consts::GET_FRIENDS, engine::EmptyMessage{});
    ask("look for guilds", "Ben", Consts::FIND_GUILDS, RequestFindGuildsMessage{});
    ask("cash shop", "Ada", Consts::CASH_SHOP_INFO, engine::EmptyMessage{});
    ask("buy for cash", "Ada", Consts::CASH_SHOP_BUY,
        RequestCashShopBuyMessage{BaseGameData::MakeDataId("Apple and gold"), CashShopItemCurrencyType::CASH, 1});
    ask("put into storage", "Ada", Consts::MOVE_ITEM_TO_STORAGE,
        RequestMoveItemToStorageMessage{
            .storageType = StorageType::Player, .storageOwnerId = "user Ada", .inventoryItemAmount = 1});

    town.InVillage([&] { town.At("Village").manager.WarpCharacter(town.Hero("Ada"), "Forest", {}, false, {}); });
    town.Seconds(1);
    EXPECT_TRUE(town.Hero("Ada").gameObject->IsActive()) << "she stands frozen at the portal, in trouble " << trouble;

    disk.Mend();
    if (!town.database) town.StartDatabase();
    town.Seconds(5);
    EXPECT_EQ(town.Saved(), world) << "after trouble " << trouble;
    EXPECT_EQ(town.Ask("Ada", Consts::DEPOSIT_USER_GOLD, {{.gold = 1}}), "done") << "after trouble " << trouble;
  }
}

// The first purchase was under way when the disk got full: it may still be done, once. All later ones are refused.
TEST_F(WithoutDatabase, NobodyBuysTwiceWhatHasFailedOnce) {
  const int32_t had = Cash();
  disk.isFull = true;
  const auto first = Buy();
  town.Seconds(0.5);
  const auto waitsForItsTurn = Buy();
  EXPECT_TRUE(town.Until([&] { return waitsForItsTurn.IsDone(); }, 1));
  for (int i = 0; i < 3; ++i) {
    const auto again = Buy();
    EXPECT_TRUE(town.Until([&] { return again.IsDone(); }, 1));
    EXPECT_EQ(again.Result().code, engine::AckCode::Error);
  }
  town.Seconds(40);
  disk.Mend();
  town.Seconds(5);
  const int32_t paid = had - Cash();
  EXPECT_TRUE(paid == 0 || paid == 5) << paid;
  EXPECT_EQ(town.Saved(), paid == 0 ? "200 gold, 6 apples" : "201 gold, 7 apples");
}
