// The database fails and returns: nothing is half written, no answer is wrong, and afterwards everything goes on.
#include "engine/base/Log.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using Result = SaveResult::Result;
using engine::AckCode;

ON_BOTH_KINDS(FailingDatabase);
TEST_P(FailingDatabase, SavesAllOrNothingWhereverItFails) {
  ServedDatabase database;
  engine::LogCapture log;
  const std::string ada = database.Register("Ada");
  const auto wolf = database.Create(ada, "Wolf");
  int32_t purse = 1000, bank = 0;
  int64_t number = 0;
  const auto ask = [&](const SaveTransaction& together) {
    return database.Ask(Types::RequestChangeGold, {ada, 10}, together);
  };
  const auto check = [&](int n) {
    EXPECT_EQ(database.Read(ada, "Wolf")->Gold(), purse) << n;
    EXPECT_EQ(database.Ask(Types::RequestGetGold, {ada}).response.Gold, bank) << n;
  };
  wolf->SetGold(purse);
  EXPECT_EQ(ask({.Session = "east", .Number = ++number, .Takes = {"Wolf"}, .Characters = {wolf}}).saved.result,
            Result::Committed);
  bank += 10;
  bool hasFailed = true;
  for (int n = 1; hasFailed; ++n) {
    wolf->SetGold(purse - 10);
    const SaveTransaction together{.Session = "east", .Number = ++number, .Characters = {wolf}};
    database.broken.failAt = n;
    const auto first = ask(together);
    hasFailed = first.saved.result != Result::Committed;
    database.broken = {};
    if (hasFailed) {
      EXPECT_EQ(first.code, AckCode::Timeout) << n;
      check(n);
      EXPECT_EQ(ask(together).saved.result, Result::Committed) << n;
    }
    purse -= 10, bank += 10;
    check(n);
    ASSERT_LT(n, 50);
  }
  EXPECT_GT(purse, 0);

  wolf->SetGold(purse - 10);  // it is saved, but the map server isn't told
  const SaveTransaction together{.Session = "east", .Number = ++number, .Characters = {wolf}};
  database.broken.losesAnswer = true;
  EXPECT_EQ(ask(together).saved.result, Result::NotNow);
  EXPECT_EQ(ask(together).saved.result, Result::Committed);
  purse -= 10, bank += 10;
  check(0);
}

TEST_P(FailingDatabase, AnswersOthersWhatItStillCan) {
  ServedDatabase database;
  engine::LogCapture log;
  const std::string ada = database.Register("Ada");
  database.broken.failAt = 4;
  const auto change = database.Begin(Types::RequestChangeGold, {ada, 10});
  const auto read = database.Begin(Types::RequestGetUserLevel, {ada});
  EXPECT_EQ(database.Wait(change).response.Gold, 10);
  EXPECT_TRUE(database.Wait(read).Succeeded());
}

TEST_P(FailingDatabase, SaysOnceWhatIsWrong) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  engine::LogCapture log;
  database.broken.isGone = true;
  for (int i = 0; i < 30; ++i) EXPECT_EQ(database.Ask(Types::RequestGetGold, {ada}).code, AckCode::Timeout);
  EXPECT_EQ(database.Ask(Types::RequestValidateUserLogin, {"Ada", "secret"}).code, AckCode::Timeout);
  EXPECT_EQ(log.Lines().size(), 1);
  EXPECT_TRUE(log.Has("the disk is full"));
  database.broken.isGone = false;
  EXPECT_TRUE(database.Ask(Types::RequestGetGold, {ada}).Succeeded());
  database.Seconds(2);
  EXPECT_TRUE(log.Has("all is saved again, after"));
}

TEST_P(FailingDatabase, IsOpenedWhenItComesLate) {
  engine::LogCapture log;
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  database.broken.isGone = true;
  database.Restart();
  ASSERT_TRUE(database.Until([&] { return database.Ask(Types::RequestGetGold, {ada}).code == AckCode::Timeout; }));
  database.Seconds(1);
  database.broken.isGone = false;
  database.Seconds(4);  // the killed service before it still counts as in charge
  EXPECT_TRUE(database.Ask(Types::RequestGetGold, {ada}).Succeeded());
}
