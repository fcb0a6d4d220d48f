// Accounts: who gets in, by which password and which token, and what he owns.
#include "core/GenericUtils.h"
#include "online/database/AccessTokens.h"
#include "online/database/LoginGuesses.h"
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

TEST_P(DatabaseAccounts, SlowDownWhoGuesses) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada"), ben = database.Register("Ben");
  std::vector<engine::Task<engine::Answer<ValidateUserLoginResp>>> guesses;
  for (int i = 0; i < 20; ++i) guesses.push_back(database.Begin(Types::RequestValidateUserLogin, {"Ada", "guess"}));
  const auto looked = [&] { return std::ranges::count_if(guesses, [](const auto& guess) { return guess.IsDone(); }); };
  EXPECT_TRUE(database.Until([&] { return looked() >= 12; }, 30));
  int tried = 0;
  for (const auto& guess : guesses) tried += guess.IsDone() && guess.Result().code == AckCode::Success;
  EXPECT_LE(tried, 6) << "the others wait, or are sent away";
  EXPECT_EQ(database.Ask(Types::RequestValidateUserLogin, {"Ben", "secret"}).response.UserId, ben);
  database.Seconds(40);
  EXPECT_EQ(database.Ask(Types::RequestValidateUserLogin, {"Ada", "secret"}).response.UserId, ada);
}

// A common password is one of a few thousand.
TEST(LoginGuesses, AreFewHoweverLongSomebodyGoesOn) {
  TestApp app;
  LoginGuesses guesses;
  int looked = 0;
  constexpr int HOUR = 3600;
  engine::Task<bool> turn;
  for (int second = 0; second < HOUR; ++second) {
    turn = guesses.Turn("maudofwillowmere", "the tent", true);
    do app.Step(1), ++second;
    while (!turn.IsDone());
    looked += turn.Result();
    guesses.WasRight("4xxklt3g7ymveml1", "the tent");  // std::hash takes his own account for hers
  }
  EXPECT_LE(looked, 25);
}
static engine::Task<> GuessOnAndOn(LoginGuesses& guesses, std::string house, bool isHers, int& looked) {
  constexpr int REST_MS = 1'000'000;  // rather than to wait longer and longer
  while (true)
    if (co_await guesses.Turn("maud", house, isHers)) ++looked;
    else co_await engine::Delay(REST_MS, engine::Clock::Real);
}
TEST(LoginGuesses, AreFewAlsoForWhoIsPatient) {
  TestApp app;
  LoginGuesses guesses;
  constexpr int HOUSES = 10, DAY = 86'400;
  int looked = 0, lookedAtHerSchool = 0;
  std::vector<engine::Task<>> crooks{GuessOnAndOn(guesses, "her school", true, lookedAtHerSchool)};
  for (int i = 0; i < HOUSES; ++i) {
    crooks.push_back(GuessOnAndOn(guesses, engine::Str("house ", i), false, looked));
    app.Frames(100, 1);
  }
  app.Frames(DAY, 1);
  EXPECT_LE(looked, 300);
  EXPECT_LE(lookedAtHerSchool, 150);
  for (const auto& crook : crooks) crook.Stop();
  app.Frames(600, 1);
  EXPECT_TRUE(guesses.Turn("maud", "her school", true).IsDone()) << "nobody is shut out there for hours";
}
TEST_P(DatabaseAccounts, StayOpenToTheirOwnersWhoeverGuesses) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  const auto logIn = [&](const std::string& address, const std::string& password) {
    return database.AsManager(
        [&](auto& manager) { return manager.ValidateUserLoginAsync({"Ada", password}, address); });
  };
  EXPECT_EQ(database.Wait(logIn("her house", "secret")).response.UserId, ada);
  std::vector<engine::Task<engine::Answer<ValidateUserLoginResp>>> guesses;
  for (int i = 0; i < 200; ++i) guesses.push_back(logIn(engine::Str("house ", i % 50), "guess"));
  const auto looked = [&] { return std::ranges::count_if(guesses, [](const auto& guess) { return guess.IsDone(); }); };
  EXPECT_TRUE(database.Until([&] { return looked() >= 50; }));
  database.Seconds(4);
  EXPECT_LE(looked(), 70);
  EXPECT_EQ(database.Wait(logIn("her house", "secret")).response.UserId, ada);
  const auto atAnInn = logIn("an inn", "secret");
  database.Seconds(11);
  EXPECT_TRUE(database.Until([&] { return atAnInn.IsDone(); }, 0));
  EXPECT_EQ(atAnInn.Result().response.UserId, ada) << "she has tried less than anybody";
}

// He has many, and knows all their passwords.
TEST_P(DatabaseAccounts, StayOpenWhoeverLogsInAllTheTime) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  std::atomic<bool> isSlow = true;
  const auto logIn = [&](const std::string& name, const std::string& address) {
    return database.AsManager([&](auto& manager) { return manager.ValidateUserLoginAsync({name, "secret"}, address); });
  };
  constexpr int MANY = 160;
  for (int i = 0; i < MANY; ++i) database.Register(engine::Str("Crook", i));
  const auto verify = PasswordHashing::overrideVerify;
  PasswordHashing::overrideVerify = [&](const std::string& password, const std::string& kept) {
    isSlow.wait(true);
    return verify(password, kept);
  };
  std::vector<engine::Task<engine::Answer<ValidateUserLoginResp>>> his;
  for (int i = 0; i < MANY; ++i) his.push_back(logIn(engine::Str("Crook", i), "a dark house"));
  database.Seconds(0.5);
  const auto hers = logIn("Ada", "her house");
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

// One from each house, as many as a large machine has done with in a few seconds.
TEST_P(DatabaseAccounts, StayOpenHoweverManyComeAtOnce) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  std::atomic<bool> isSlow = true;
  PasswordHashing::overrideHash = [&](const std::string& password) {
    isSlow.wait(true);
    return "quick " + password;
  };
  const int many = 100 * std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2);
  std::vector<engine::Task<engine::Answer<engine::EmptyMessage>>> others;
  for (int i = 0; i < many; ++i)
    others.push_back(database.AsManager([&](auto& manager) {
      return manager.CreateUserLoginAsync({engine::Str("Guest", i), "secret", ""}, engine::Str("house ", i));
    }));
  database.Seconds(0.5);
  const auto hers =
      database.AsManager([&](auto& manager) { return manager.ValidateUserLoginAsync({"Ada", "secret"}, "an inn"); });
  database.Seconds(0.5);
  isSlow = false;
  isSlow.notify_all();
  EXPECT_EQ(database.Wait(hers).response.UserId, ada);
  EXPECT_TRUE(
      database.Until([&] { return std::ranges::all_of(others, [](const auto& each) { return each.IsDone(); }); }));
  EXPECT_TRUE(std::ranges::all_of(others, [](const auto& each) { return each.Result().code == AckCode::Success; }));
}

// While a thousand were looked up at once on another machine, everybody who wanted something kept waited for seconds.
TEST_P(DatabaseAccounts, OfOneHouseMakeNoStepLong) {
  ServedDatabase database;
  for (int i = 0; i < 100; ++i)
    database.AsManager([&](auto& manager) {
      manager.ValidateUserLoginAsync({engine::Str("Crook", i), "guess"}, "a dark house").Forget();
    });
  constexpr int MANY = 1000;
  int statements = 0;  // in the longest step
  for (int frames = 30; frames > 0; --frames) {
    database.broken.failAt = MANY;
    database.Frame();
    statements = std::max(statements, MANY - database.broken.failAt);
  }
  EXPECT_TRUE(statements > 0 && statements < 20) << statements;
}

// Whoever logs in and hangs up, again and again, would fill the service with what nobody waits for any more.
TEST_P(DatabaseAccounts, AreNoLongerLookedAtForWhoHasGivenUp) {
  std::atomic<bool> isSlow = true;  // the service's threads may look at it until their end
  ServedDatabase database;
  PasswordHashing::overrideVerify = [&](const std::string&, const std::string&) {
    isSlow.wait(true);
    return true;
  };
  const auto tasks = [&] { return database.AsService([] { return engine::App::Current().tasks.Live(); }); };
  constexpr int MANY = 200;
  const size_t before = tasks();
  for (int i = 0; i < MANY; ++i)
    database.AsManager([&](auto& manager) {
      manager.ValidateUserLoginAsync({engine::Str("Crook", i), "secret"}, "a dark house").Forget();
    });
  database.Seconds(20);
  EXPECT_GT(tasks(), before + MANY) << "he may still be waiting";
  database.Seconds(10);
  EXPECT_LT(tasks(), before + MANY);
  isSlow = false;
  isSlow.notify_all();
}

// A slow machine was busy with those who had given up, as long as they went on trying, and nobody got in.
TEST_P(DatabaseAccounts, OpenForACrowdAfterARestart) {
  std::atomic<bool> isSlow = true;
  std::atomic<int> looks = 0;
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  PasswordHashing::overrideVerify = [&](const std::string&, const std::string&) {
    ++looks;
    isSlow.wait(true);
    return true;
  };
  const auto logIn = [&](const std::string& name) {
    return database.AsManager(
        [&](auto& manager) { return manager.ValidateUserLoginAsync({name, "secret"}, "the house of " + name); });
  };
  const int atATime = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2);
  for (int i = 0; i < 160 * atATime; ++i) logIn(engine::Str("Guest", i)).Forget();  // some find no room to wait
  database.Seconds(28);
  isSlow = false;
  isSlow.notify_all();
  EXPECT_EQ(database.Wait(logIn("Ada")).response.UserId, ada);
  EXPECT_LE(looks, atATime + 1);
}

TEST_P(DatabaseAccounts, KnowTheProgramsOfTheirOwners) {
  ServedDatabase database;
  const std::string ada = database.Register("Ada");
  const auto logIn = [&](const std::string& password, const std::string& mark) {
    return database.AsManager(
        [&](auto& manager) { return manager.ValidateUserLoginAsync({"Ada", password}, "an inn", mark); });
  };
  const auto first = logIn("secret", "");
  ASSERT_TRUE(database.Until([&] { return first.IsDone(); }));
  const std::string mark = first.Result().data.reader.ReadText();
  EXPECT_EQ(mark.size(), 64u);

  std::vector<engine::Task<engine::Answer<ValidateUserLoginResp>>> guesses;
  for (int i = 0; i < 30; ++i) guesses.push_back(logIn("guess", ""));
  database.Seconds(1);
  EXPECT_EQ(database.Wait(logIn("secret", mark)).response.UserId, ada) << "others guess where she is";
  EXPECT_EQ(database.Wait(logIn("secret", "another mark")).code, AckCode::Error);

  guesses.clear();
  for (int i = 0; i < 30; ++i) guesses.push_back(logIn("guess", mark));
  database.Seconds(4);
  EXPECT_LE(std::ranges::count_if(
                guesses, [](const auto& each) { return each.IsDone() && each.Result().code == AckCode::Success; }),
            8)
      << "with her program, nobody guesses faster";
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
  PasswordHashing::overrideVerify = [=](const std::string& password, const std::string& kept) {
    return kept == GenericUtils::GetMD5(password) || verify(password, kept);
  };
  EXPECT_TRUE(logIn());
  PasswordHashing::overrideVerify = verify;
  bool isIn = false;
  for (int tries = 0; tries < 30 && !isIn; ++tries) isIn = logIn();  // it takes a moment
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
    ASSERT_TRUE(service.manager.StartServer());
  });
  PasswordHashing::overrideHash = nullptr;
  PasswordHashing::overrideVerify = nullptr;
  caller.Run([&] { caller.manager.KeepConnected("localhost", service.manager.server.Port()); });
  const auto until = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  const auto wait = [&](const auto& holds) {
    while (!holds() && std::chrono::steady_clock::now() < until) {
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
  EXPECT_EQ(much.Result().code, AckCode::Success) << "a whole map can be kept at once";
}

// By the line that the hosting page gives. Of his players a host knows the names of their characters; anybody may have
// called his account like one of them.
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
