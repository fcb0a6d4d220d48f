// Two database services use one database, as when a host starts a second ./serve. One is in charge and saves
// everything; the other waits until it dies.
#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using Types = MMO::DatabaseRequestTypes;
using engine::AckCode;

ON_BOTH_KINDS(InChargeOfDatabase);
TEST_P(InChargeOfDatabase, IsOneServiceUntilItDies) {
  ServedDatabase east;
  const std::string ada = east.Register("Ada");
  engine::LogCapture log;
  ServedDatabase west({}, &east);
  int32_t gold = 0;
  const auto wait = [&](double seconds) {
    for (double left = seconds; left > 0; left -= 0.1) east.Seconds(0.1), west.Seconds(0.1);
  };
  const auto saves = [&](ServedDatabase& service) {
    const auto answer = service.Ask(Types::RequestChangeGold, {ada, 1});
    if (answer.Succeeded()) EXPECT_EQ(answer.response.Gold, ++gold) << "what the other one has done counts";
    else EXPECT_EQ(answer.code, AckCode::Timeout);
    return answer.Succeeded();
  };
  const auto saysWho = [&] {
    return std::ranges::count_if(log.Lines(), [](const std::string& line) {
      return line.contains(engine::Str("the machine \"", engine::MachineName(), "\" is in charge"));
    });
  };
  for (int i = 0; i < 50; ++i) {
    wait(1);
    ASSERT_TRUE(saves(east)) << i;
    ASSERT_FALSE(saves(west)) << i;
  }
  EXPECT_EQ(saysWho(), 1);
  wait(20);
  EXPECT_EQ(saysWho(), 2) << "once a minute";

  east.broken.isGone = true;  // the first one can't reach the database any more
  wait(2);
  EXPECT_FALSE(saves(west)) << "it may only be slow";
  wait(2);
  EXPECT_TRUE(saves(west));
  EXPECT_TRUE(log.Has("all is saved again"));

  east.broken.isGone = false;
  EXPECT_FALSE(saves(east)) << "nor is anything of that transaction saved";
  wait(6);
  EXPECT_TRUE(saves(west));
  EXPECT_FALSE(saves(east));

  west.End();
  east.Seconds(0.5);
  EXPECT_TRUE(saves(east)) << "after a clean end nobody waits";
}
