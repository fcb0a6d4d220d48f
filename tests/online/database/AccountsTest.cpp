// Accounts at the database service: passwords, tokens, gold and rights.
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "online/database/AccessTokens.h"
#include "online/database/FailedLogins.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using engine::AckCode;

ON_BOTH_KINDS(DatabaseAccounts);
TEST_P(DatabaseAccounts, OpenForTheRightPasswordAlone) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  ASSERT_FALSE(ada.empty());
  EXPECT_EQ(database.Ask(Types::RequestValidateUserLogin, {" ada ", "secret"}).response.UserId, ada);

  const auto wrong = database.Ask(Types::RequestValidateUserLogin, {"Ada", "Secret"});
  const auto nobody = database.Ask(Types::RequestValidateUserLogin, {"Bob", "secret"});
  EXPECT_EQ(wrong.code, nobody.code) << "this would tell who has an account";
  EXPECT_EQ(wrong.response.UserId, "");
  EXPECT_EQ(nobody.response.UserId, "");

  EXPECT_EQ(database.Ask(Types::RequestCreateUserLogin, {"ADA", "other", ""}).code, AckCode::Error);
  EXPECT_EQ(database.Ask(Types::RequestCreateUserLogin, {" ", "other", ""}).code, AckCode::Error);
  EXPECT_EQ(database.Ask(Types::RequestCreateUserLogin, {std::string("Cid\0s", 5), "other", ""}).code, AckCode::Error);
  EXPECT_TRUE(database.Ask(Types::RequestCreateUserLogin, {"Ben", "other", "ben@here"}).Succeeded());
  EXPECT_EQ(database.Ask(Types::RequestCreateUserLogin, {"Cid", "other", "Ben@here"}).code, AckCode::Error);
  EXPECT_EQ(database.Ask(Types::RequestFindUsername, {"ADA"}).response.FoundAmount, 1);
  EXPECT_EQ(database.Ask(Types::RequestFindUsername, {"Cid"}).response.FoundAmount, 0);
  EXPECT_EQ(database.Ask(Types::RequestFindEmail, {"ben@here"}).response.FoundAmount, 1);
}

TEST_P(DatabaseAccounts, HoldTheAddressesThatAreVerified) {
  ServedDatabase database;
  const auto registers = [&](const char* name, const char* email) {
    return database.Ask(Types::RequestCreateUserLogin, {name, "secret", email}).Succeeded();
  };
  const auto holders = [&] { return database.Ask(Types::RequestFindEmail, {"Ada@home"}).response.FoundAmount; };
  EXPECT_TRUE(registers("Crook", "ada@home"));
  EXPECT_EQ(holders(), 1);
  EXPECT_FALSE(registers("Ada", "ada@home")) << "nobody verifies addresses here";
  EXPECT_TRUE(registers("Ben", "ben@home"));
  database.RunByHand("UPDATE users SET isEmailVerified = 1 WHERE username = 'Ben'");
  EXPECT_EQ(holders(), 0);
  EXPECT_TRUE(registers("Ada", "ada@home"));
  database.RunByHand("UPDATE users SET isEmailVerified = 1 WHERE username = 'Ada'");
  EXPECT_EQ(holders(), 1);
  EXPECT_FALSE(registers("Dan", "ada@home"));
}

// ---------------------------------------------------------------- wrong passwords and tokens

TEST(FailedLogins, DontOpenAnAccountInAMonth) {
  TestApp app;
  FailedLogins wrong;
  constexpr int MACHINES = 10, TOGETHER = 100, HOUR = 3600, HOURS = 30 * 24;
  int tried = 0;
  for (int hour = 0; hour < HOURS; ++hour) {
    for (int i = 0; i < MACHINES; ++i) {
      const std::string machine = engine::Str("machine ", i);
      if (!wrong.MayTry("ada", machine)) continue;
      for (int together = 0; together < TOGETHER; ++together, ++tried) wrong.AddFailure("ada", machine);
    }
    app.Step(HOUR);
  }
  EXPECT_GE(tried, 1'000);
  EXPECT_LE(tried, 3'000) << "a common password is one of a few thousand";
  EXPECT_TRUE(wrong.MayTry("ada", "her house"));
}

TEST(FailedLogins, OfASchoolKeepNobodyOut) {
  TestApp app;
  FailedLogins wrong;
  for (int day = 0; day < 5; ++day) {
    for (int pupil = 0; pupil < 30; ++pupil)
      for (int tries = 0; tries < 5; ++tries) {
        EXPECT_TRUE(wrong.MayTry(engine::Str("pupil ", pupil), "a school")) << day << " " << pupil;
        wrong.AddFailure(engine::Str("pupil ", pupil), "a school");
      }
    app.Step(86'400);
  }
  wrong.AddSuccess("pupil 1", "a school");
  int tried = 0;
  for (; tried < 1'000 && wrong.MayTry(engine::Str("somebody ", tried), "a school"); ++tried)
    wrong.AddFailure(engine::Str("somebody ", tried), "a school");
  EXPECT_EQ(tried, 200) << "one pupil tries the same password at many accounts";
  EXPECT_TRUE(wrong.MayTry("pupil 1", "a school")) << "who plays there doesn't notice";
  EXPECT_TRUE(wrong.MayTry("pupil 2", "a house"));
}

class LoggingIn : public ServedDatabase {
 public:
  using Login = engine::Task<engine::Answer<ValidateUserLoginResp>>;
  Login LogIn(const std::string& name, const std::string& password, const std::string& address) {
    return AsManager([&](auto& manager) { return manager.ValidateUserLoginAsync({name, password}, address); });
  }
  UITextKeys ErrorOf(const Login& login) {
    EXPECT_TRUE(Until([&] { return login.IsDone(); }) && login.Result().code == AckCode::Error);
    return login.Result().data.reader.Read<UITextKeys>();
  }
  template <class Answers>
  bool AreDone(const Answers& answers) {
    return Until([&] { return std::ranges::all_of(answers, [](const auto& each) { return each.IsDone(); }); });
  }
};

// A stranger tries passwords from fifty addresses without a pause. The owner still gets in from her own.
TEST_P(DatabaseAccounts, StayOpenToTheirOwnersWhoeverGuesses) {
  LoggingIn database;
  const std::string ada = database.Register("Ada");
  std::vector<LoggingIn::Login> guesses;
  for (int i = 0; i < 190; ++i) guesses.push_back(database.LogIn("Ada", "guess", engine::Str("house ", i % 50)));
  EXPECT_EQ(database.Wait(database.LogIn("Ada", "secret", "her house")).response.UserId, ada);
  EXPECT_TRUE(database.AreDone(guesses));
}

// Wrong logins have used up what a school's address may try. Ada, who logged in there before, still gets in, and so do
// accounts that are made there. Ben, who is new there, has to wait.
TEST_P(DatabaseAccounts, StayOpenWhereTheyWereOpenedBeforeTheServiceBegan) {
  LoggingIn database;
  const auto begins = [&](const char* name, const char* address) {
    return database
        .Wait(database.AsManager(
            [&](auto& manager) { return manager.CreateUserLoginAsync({name, "secret", ""}, address); }))
        .Succeeded();
  };
  const auto getsIn = [&](const char* name) {
    return !database.Wait(database.LogIn(name, "secret", "a school")).response.UserId.empty();
  };
  EXPECT_TRUE(begins("Ada", "her house") && begins("Ben", "his house") && getsIn("Ada"));
  database.Frame();
  database.Restart();
  ASSERT_TRUE(database.Until([&] { return database.Ask(Types::RequestFindUsername, {"Ada"}).Succeeded(); }));
  std::vector<LoggingIn::Login> guesses;
  for (int i = 0; i < 180; ++i) guesses.push_back(database.LogIn(engine::Str("somebody ", i), "guess", "a school"));
  EXPECT_TRUE(database.AreDone(guesses));
  for (int i = 0; i < 20; ++i) database.Wait(database.LogIn(engine::Str("nobody ", i), "guess", "a school"));

  EXPECT_EQ(database.ErrorOf(database.LogIn("Ben", "secret", "a school")), UITextKeys::UI_ERROR_TOO_MANY_WRONG_LOGINS);
  EXPECT_TRUE(getsIn("Ada"));
  EXPECT_TRUE(begins("Cid", "a school") && getsIn("Cid"));
}

// Players may reach the lobby by IPv6, and the maps from an IPv4 address that they share with hundreds. Wrong proofs
// from there must not keep the owner out.
TEST_P(DatabaseAccounts, LetTheirOwnersOntoTheMapsWhateverNeighboursShowThere) {
  LoggingIn database;
  const std::string ada = database.Register("Ada");
  const auto enter = [&](const std::string& userId, const std::string& proof) {
    return database.AsManager(
        [&](auto& manager) { return manager.ValidateAccessTokenAsync({userId, proof}, "a shared address", "who?"); });
  };
  EXPECT_EQ(database.Wait(database.LogIn("Ada", "secret", "her house")).response.UserId, ada);
  ASSERT_TRUE(database.Ask(Types::RequestUpdateAccessToken, {ada, "her token"}).Succeeded());
  int wrong = 0;
  while (wrong < 1'000 && database.Wait(enter(engine::Str("somebody ", wrong), "a guess")).code == AckCode::Success)
    ++wrong;
  EXPECT_EQ(wrong, 200);
  EXPECT_TRUE(database.Wait(enter(ada, ProveToken("her token", "who?"))).response.IsPass);
}

TEST_P(DatabaseAccounts, AreClosedWhereSomebodyGuesses) {
  LoggingIn database;
  const std::string ada = database.Register("Ada");
  const auto enter = [&](const std::string& token, const std::string& address) {
    return database.Wait(
        database.AsManager([&](auto& manager) { return manager.ValidateAccessTokenAsync({ada, token}, address); }));
  };
  ASSERT_TRUE(database.Ask(Types::RequestUpdateAccessToken, {ada, "her token"}).Succeeded());
  for (const char* name : {"Ada", "Nobody"}) {
    for (int i = 0; i < 30; ++i)
      EXPECT_EQ(database.Wait(database.LogIn(name, "guess", "a dark house")).code, AckCode::Success) << name << i;
    EXPECT_EQ(database.ErrorOf(database.LogIn(name, "secret", "a dark house")),
              UITextKeys::UI_ERROR_TOO_MANY_WRONG_LOGINS);
  }
  for (int i = 0; i < 30; ++i) EXPECT_EQ(enter("an old one", "a dark house").code, AckCode::Success);
  const int statements = database.broken.failAt = 1000;
  EXPECT_EQ(enter("her token", "a dark house").code, AckCode::Error);
  EXPECT_EQ(database.broken.failAt, statements) << "it isn't even looked up";
  EXPECT_TRUE(enter("her token", "her house").response.IsPass);
  EXPECT_EQ(database.Wait(database.LogIn("Ada", "secret", "her house")).response.UserId, ada);
}

// ---------------------------------------------------------------- many who log in

// One player logs in with 160 accounts all the time.
TEST_P(DatabaseAccounts, StayOpenWhoeverLogsInAllTheTime) {
  LoggingIn database;
  const std::string ada = database.Register("Ada");
  std::atomic<bool> isSlow = true;
  constexpr int MANY = 160;
  for (int i = 0; i < MANY; ++i) database.Register(engine::Str("Crook", i));
  const auto verify = PasswordHashing::overrideVerify;
  PasswordHashing::overrideVerify = [&](const std::string& password, const std::string& hash) {
    isSlow.wait(true);
    return verify(password, hash);
  };
  std::vector<LoggingIn::Login> his;
  for (int i = 0; i < MANY; ++i) his.push_back(database.LogIn(engine::Str("Crook", i), "secret", "a dark house"));
  database.Seconds(0.5);
  const auto hers = database.LogIn("Ada", "secret", "her house");
  database.Seconds(0.5);
  isSlow = false;
  isSlow.notify_all();
  EXPECT_EQ(database.Wait(hers).response.UserId, ada);
  EXPECT_TRUE(database.Until([&] { return std::ranges::all_of(his, [](const auto& each) { return each.IsDone(); }); }));
}

TEST_P(DatabaseAccounts, StayOpenWhoeverMakesNewOnes) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  std::atomic<int> made = 0;
  const auto hash = std::exchange(PasswordHashing::overrideHash, [&](const std::string& password) {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    return ++made, password;
  });
  std::vector<engine::Task<engine::Answer<engine::EmptyMessage>>> his;
  for (int i = 0; i < 200; ++i)
    his.push_back(database.AsManager([&](auto& manager) {
      return manager.CreateUserLoginAsync({engine::Str("Crook", i), "secret", ""}, engine::Str("dark house ", i % 10));
    }));
  EXPECT_TRUE(database.Until([&] { return made > 0; }));
  const auto hers =
      database.AsManager([&](auto& manager) { return manager.ValidateUserLoginAsync({"Ada", "secret"}, "her house"); });
  EXPECT_EQ(database.Wait(hers).response.UserId, ada);
  EXPECT_LT(made, 60) << "she waits for all of his";
  EXPECT_TRUE(database.Until([&] { return std::ranges::all_of(his, [](const auto& each) { return each.IsDone(); }); }));
  PasswordHashing::overrideHash = hash;
}

// After a restart all players log in at once. Some hundreds wait for their turn, the rest read that they should come
// later.
TEST_P(DatabaseAccounts, LetHundredsInAtOnceAndTellTheRestToComeLater) {
  LoggingIn database;
  const std::string ada = database.Register("Ada");
  std::atomic<bool> isSlow = true;
  PasswordHashing::overrideVerify = [&](const std::string& password, const std::string&) {
    isSlow.wait(true);
    return password == "secret";
  };
  constexpr int ROOM = 200, LATE = 20;
  const int atATime = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2);
  std::vector<LoggingIn::Login> players;
  for (int i = 0; i < atATime; ++i) players.push_back(database.LogIn("Ada", "secret", engine::Str("house ", i)));
  database.Seconds(0.5);  // those are being checked
  for (int i = 0; i < ROOM + LATE; ++i) players.push_back(database.LogIn("Ada", "secret", engine::Str("home ", i)));
  database.Seconds(0.5);
  isSlow = false;
  isSlow.notify_all();
  EXPECT_TRUE(database.AreDone(players));
  int in = 0;
  for (const LoggingIn::Login& each : players)
    if (each.Result().response.UserId == ada) ++in;
    else EXPECT_EQ(database.ErrorOf(each), UITextKeys::UI_ERROR_MANY_LOG_IN);
  EXPECT_EQ(in, atATime + ROOM);
  EXPECT_EQ(database.Wait(database.LogIn("Ada", "secret", "an inn")).response.UserId, ada);
}

// Players who wait too long try again. The service skips those who have given up, so that a slow machine gets through
// the others.
TEST_P(DatabaseAccounts, OpenForACrowdOnASlowMachine) {
  std::atomic<bool> isSlow = true;
  std::atomic<int> looks = 0;
  LoggingIn database;
  const std::string ada = database.Register("Ada");
  PasswordHashing::overrideVerify = [&](const std::string&, const std::string&) {
    ++looks;
    isSlow.wait(true);
    return true;
  };
  const int atATime = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2);
  for (int i = 0; i < 200; ++i) database.LogIn("Ada", "secret", engine::Str("house ", i)).Forget();
  database.Seconds(28);
  isSlow = false;
  isSlow.notify_all();
  EXPECT_EQ(database.Wait(database.LogIn("Ada", "secret", "her house")).response.UserId, ada);
  EXPECT_LE(looks, atATime + 1);
}

// Logins from one address are looked up a few at a time, so that no step of the service takes long.
TEST_P(DatabaseAccounts, OfOneHouseMakeNoStepLong) {
  ServedDatabase database;
  for (int i = 0; i < 100; ++i)
    database.AsManager([&](auto& manager) {
      manager.ValidateUserLoginAsync({engine::Str("Crook", i), "guess"}, "a dark house").Forget();
    });
  constexpr int MANY = 1000;
  int statements = 0;  // in one step, at most
  for (int frames = 30; frames > 0; --frames) {
    database.broken.failAt = MANY;
    database.Frame();
    statements = std::max(statements, MANY - database.broken.failAt);
  }
  EXPECT_TRUE(statements > 0 && statements < 20) << statements;
}

TEST_P(DatabaseAccounts, KeepOldPasswordsSlowlyOnceTheirOwnersHaveComeBack) {
  ServedDatabase database;
  const auto hash = std::exchange(PasswordHashing::overrideHash, nullptr);
  const auto verify = PasswordHashing::overrideVerify;
  database.Ask(Types::RequestCreateUserLogin, {"Ada", "secret", ""});
  PasswordHashing::overrideHash = hash;
  const auto logIn = [&] {
    return !database.Ask(Types::RequestValidateUserLogin, {"Ada", "secret"}).response.UserId.empty();
  };
  EXPECT_FALSE(logIn());
  PasswordHashing::overrideVerify = [=](const std::string& password, const std::string& hash) {
    return hash == GenericUtils::GetMD5(password) || verify(password, hash);
  };
  EXPECT_TRUE(logIn());
  PasswordHashing::overrideVerify = verify;
  bool isIn = false;
  for (int tries = 0; tries < 30 && !isIn; ++tries) isIn = logIn();  // storing the slow hash takes a moment
  EXPECT_TRUE(isIn);
}

TEST_P(DatabaseAccounts, KnowTheirLastToken) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada"), ben = database.Register("Ben");
  const auto passes = [&](const std::string& user, const std::string& token) {
    return database.Ask(Types::RequestValidateAccessToken, {user, token}).response.IsPass;
  };
  EXPECT_FALSE(passes(ada, "")) << "nobody has logged in";
  EXPECT_TRUE(database.Ask(Types::RequestUpdateAccessToken, {ada, "first"}).Succeeded());
  EXPECT_TRUE(passes(ada, "first"));
  EXPECT_FALSE(passes(ben, "first"));
  const auto proves = [&](const std::string& user, const std::string& proof, const std::string& question) {
    const auto answer = database.AsManager(
        [&](auto& manager) { return manager.ValidateAccessTokenAsync({user, proof}, {}, question); });
    return database.Wait(answer).response.IsPass;
  };
  const std::string proof = ProveToken("first", "a question");
  EXPECT_TRUE(proves(ada, proof, "a question"));
  EXPECT_FALSE(proves(ben, proof, "a question"));
  EXPECT_FALSE(proves(ada, proof, "another question")) << "somebody has only read it on the way";
  EXPECT_FALSE(proves(ada, proof, "")) << "a proof is no token";
  EXPECT_FALSE(proves(ada, "first", "a question"));
  EXPECT_TRUE(database.Ask(Types::RequestUpdateAccessToken, {ada, "second"}).Succeeded());
  EXPECT_FALSE(passes(ada, "first"));
  EXPECT_TRUE(database.Ask(Types::RequestUpdateAccessToken, {ada, ""}).Succeeded());
  EXPECT_FALSE(passes(ada, ""));
  EXPECT_EQ(database.Ask(Types::RequestUpdateAccessToken, {"nobody", "token"}).code, AckCode::Error);
}

TEST_P(DatabaseAccounts, NeverOweGold) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  const auto change = [&](int32_t amount) { return database.Ask(Types::RequestChangeGold, {ada, amount}); };
  EXPECT_EQ(change(100).response.Gold, 100);
  EXPECT_EQ(change(-30).response.Gold, 70);
  EXPECT_EQ(change(-71).code, AckCode::Error);
  EXPECT_EQ(change(INT32_MAX).code, AckCode::Error) << "gold would be lost";
  EXPECT_EQ(database.Ask(Types::RequestGetGold, {ada}).response.Gold, 70);
  EXPECT_EQ(database.Ask(Types::RequestChangeCash, {ada, 5}).response.Cash, 5);
  EXPECT_EQ(database.Ask(Types::RequestGetGold, {"nobody"}).code, AckCode::Error);
}

TEST_P(DatabaseAccounts, AreBannedByACharacter) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  database.Create(ada, "Wolf");
  database.Ask(Types::RequestUpdateAccessToken, {ada, "token"});
  EXPECT_TRUE(database.Ask(Types::RequestSetUserUnbanTimeByCharacterName, {"Wolf", 1}).Succeeded());
  EXPECT_TRUE(database.Ask(Types::RequestValidateAccessToken, {ada, "token"}).response.IsPass);
  EXPECT_TRUE(database.Ask(Types::RequestSetUserUnbanTimeByCharacterName, {"wolf", 5'000'000'000}).Succeeded());
  EXPECT_EQ(database.Ask(Types::RequestGetUserUnbanTime, {ada}).response.UnbanTime, 5'000'000'000);
  EXPECT_FALSE(database.Ask(Types::RequestValidateAccessToken, {ada, "token"}).response.IsPass)
      << "no map server lets him in";
  EXPECT_EQ(database.Ask(Types::RequestSetUserUnbanTimeByCharacterName, {"Bear", 1}).code, AckCode::Error);
}

TEST(DatabaseNetworkManager, AnswersOverTcpToThisMachine) {
  using Manager = DatabaseNetworkManager;
  NetProgram<Manager> service({}, {}), caller({}, {});
  for (auto* program : {&service, &caller}) program->Run([] { ClusterSecret() = "theirs"; });
  service.Run([&] {
    auto& file = engine::CreateObject("File").AddComponent<SQLiteDatabase>();
    file.dbPath = file.editorDbPath = ":memory:";
    service.manager.database = &file;
    service.manager.networkPort = 0;
    PasswordHashing::overrideHash = nullptr;
    ASSERT_TRUE(service.manager.StartServer());
    EXPECT_TRUE(PasswordHashing::overrideHash) << "passwords would be stored as MD5 digests";
  });
  PasswordHashing::overrideHash = nullptr;
  PasswordHashing::overrideVerify = nullptr;
  caller.Run([&] { caller.manager.KeepConnected("localhost", service.manager.server.Port()); });
  const auto wait = [&](const auto& holds) {
    for (IdleClock clock; !holds() && clock.Seconds() < 20; clock.Sleep(0.001)) {
      service.app.Frame(0.001);
      caller.app.Frame(0.001);
    }
    return holds();
  };
  ASSERT_TRUE(wait([&] { return caller.manager.IsClientConnected(); }));
  const auto found = caller.Run([&] { return caller.manager.FindUsernameAsync({"Ada"}); });
  ASSERT_TRUE(wait([&] { return found.IsDone(); }));
  EXPECT_EQ(found.Result().code, AckCode::Success);
  const auto much = caller.Run([&] { return caller.manager.FindUsernameAsync({std::string(10 << 20, 'a')}); });
  ASSERT_TRUE(wait([&] { return much.IsDone(); }));
  EXPECT_EQ(much.Result().code, AckCode::Success) << "a whole map can be saved at once";
}

// The line in the hosting page names the player's character, since a host doesn't know account names. An account with
// the same name as the character must not get the rights.
TEST_P(DatabaseAccounts, OfWhomAHostMeansBecomeGameMasters) {
  const std::string manual = engine::ReadFile(KALVORA_SOURCE_DIR "/docs/hosting.md").value_or("");
  const size_t from = manual.find("UPDATE users SET userLevel");
  ServedDatabase database;
  const std::string meant = database.Register("moonlight"), crook = database.Register("Ada");
  database.Create(meant, "Ada");
  database.RunByHand(manual.substr(from, manual.find('"', from) - from));
  EXPECT_EQ(database.Ask(Types::RequestGetUserLevel, {meant}).response.UserLevel, 1);
  EXPECT_EQ(database.Ask(Types::RequestGetUserLevel, {crook}).response.UserLevel, 0);
}
