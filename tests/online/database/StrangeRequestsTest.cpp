// Sends random bytes as every request: the service answers each, and its data stays whole.
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "online/cluster/ClusterAuthentication.h"
#include "online/lobby/LobbyRecords.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;

ON_BOTH_KINDS(StrangeDatabaseRequests);

TEST_P(StrangeDatabaseRequests, ChangeNothingElse) {
  ServedDatabase database;
  engine::LogCapture log;
  const std::string ada = database.Register("Ada");
  database.Create(ada, "Wolf")->SetGold(5);
  EXPECT_EQ(database.Ask(Types::RequestChangeGold, {ada, 100}).response.Gold, 100);

  engine::SeededRandom random(7);
  for (uint32_t id = 0; id < 80; ++id) {
    if (id == Types::RequestValidateUserLogin.id) continue;  // too many wrong logins would have to wait
    for (int i = 0; i < 12; ++i) {
      std::vector<uint8_t> bytes(static_cast<size_t>(i) * 40, i % 3 == 1 ? 0xFF : 0);
      if (i % 3 == 2)
        for (uint8_t& byte : bytes) byte = random.Next(0, 3) == 0 ? static_cast<uint8_t>(random.Next(0, 256)) : 0;
      const auto payload = [&](ByteWriter& writer) { writer.WriteBytes(bytes); };
      const auto answer = database.AsManager([&](DatabaseNetworkManager& manager) {
        return manager.client.Ask<engine::EmptyMessage>(engine::SERVER_CONNECTION, id, payload);
      });
      ASSERT_TRUE(database.Until([&] { return answer.IsDone(); }, 20)) << id;
    }
  }
  EXPECT_EQ(database.Ask(Types::RequestGetGold, {ada}).response.Gold, 100);
  EXPECT_EQ(database.Ask(Types::RequestReadCharacters, {ada}).response.List.size(), 1);
  for (const std::string& line : log.Lines()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("can't be done")));
}

// Other users of the host's machine can connect to the service's port, and may have listened there while it was free.
TEST(DatabaseService, AnswersOnlyWhoKnowsTheSecret) {
  const engine::LogCapture log;
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  const auto askRaw = [&](const auto& request, const auto& asked) {
    return database.AsManager(
        [&](DatabaseNetworkManager& manager) { return manager.client.Ask(engine::SERVER_CONNECTION, request, asked); });
  };
  const auto challenge = askRaw(ClusterAuthentication::REQUEST_BELONG, ChallengeMessage());
  ASSERT_TRUE(database.Until([&] { return challenge.IsDone(); }));
  const std::string heard = database.AsCaller([&] {
    return ClusterAuthentication::AnswerOfCaller(ClusterAuthentication::DATABASE,
                                                 challenge.Result().response.challenge);
  });
  const auto known = askRaw(ClusterAuthentication::REQUEST_BELONG, ChallengeMessage{{}, heard});
  ASSERT_TRUE(database.Until([&] { return known.IsDone(); }));
  EXPECT_EQ(known.Result().code, engine::AckCode::Success);
  const auto comeAgain = [&](const std::string& secret) {
    database.AsManager([&](DatabaseNetworkManager& manager) {
      ClusterSecret() = secret;
      manager.client.Stop();
    });
    database.Seconds(1);
  };
  comeAgain("a guess");
  ASSERT_TRUE(
      database.Until([&] { return database.AsManager([](auto& manager) { return manager.IsClientConnected(); }); }));
  const auto again = askRaw(ClusterAuthentication::REQUEST_BELONG, ChallengeMessage{{}, heard});
  askRaw(Types::RequestChangeCash, ChangeCashReq{ada, 100}).Forget();
  ASSERT_TRUE(database.Until([&] { return again.IsDone(); }));
  EXPECT_NE(again.Result().code, engine::AckCode::Success) << "it was good once";
  EXPECT_EQ(database.Ask(Types::RequestChangeCash, {ada, 100}).code, engine::AckCode::Timeout);
  EXPECT_EQ(database.Ask(Types::RequestValidateUserLogin, {"Ada", "secret"}).response.UserId, "");
  EXPECT_EQ(database.Ask(Types::RequestCreateUserLogin, {"Ben", "secret", ""}).code, engine::AckCode::Timeout);
  database.AsService([] { ClusterSecret().clear(); });
  comeAgain("");
  EXPECT_EQ(database.Ask(Types::RequestChangeCash, {ada, 100}).code, engine::AckCode::Timeout) << "no secret is none";
  database.AsService([] { ClusterSecret() = ServedDatabase::SECRET; });
  comeAgain(ServedDatabase::SECRET);
  EXPECT_EQ(database.Ask(Types::RequestGetCash, {ada}).response.Cash, 0);
  EXPECT_EQ(database.Ask(Types::RequestFindUsername, {"Ben"}).response.FoundAmount, 0);
}
