// A database service, and the servers that send requests to it. Each is a program of its own, on a network inside this
// process.
//
//   ServedDatabase database;
//   const std::string ada = database.Register("Ada");                          an account's id
//   const auto answer = database.Ask(Types::RequestGetGold, {ada});
//   database.broken.failAt = 3;                                                the third statement from now on fails
//   database.Restart();                                                        ends the service and starts it again
//   ServedDatabase second({}, &database);                                      another service on the same database
//
// ON_BOTH_KINDS(DatabaseAccounts); runs each TEST_P(DatabaseAccounts, ...) on SQLite and on a MariaDB server.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Signatures.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/PasswordHashing.h"
#include "online/database/SQLiteDatabase.h"
#include "online/lobby/LobbyRecords.h"
#include "tests/kit/IdleClock.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "tests/online/database/OwnMariaDb.h"

// A database that fails on command.
class BrokenDatabase : public engine::Described<BrokenDatabase, Kalvora::MMO::BaseDatabase> {
 public:
  struct Orders {
    int failAt = 0;  // 1: the next statement
    bool isGone = false;
    bool losesAnswer = false;  // the next commit succeeds, but reports a failure
  };
  Orders* orders = nullptr;
  engine::Ref<Kalvora::MMO::BaseDatabase> real;

  void Open() override {
    Fail();
    real->Open();
  }
  Kalvora::MMO::RowsReader Run(std::string_view sql, std::initializer_list<Kalvora::MMO::SqlValue> values) override {
    Fail();
    return real->Run(sql, values);
  }
  int64_t RunForEach(std::string_view sql, const std::vector<Kalvora::MMO::SqlRow>& rows) override {
    Fail();
    return real->RunForEach(sql, rows);
  }
  void Begin() override {
    Fail();
    real->Begin();
  }
  void Commit() override {
    Fail();
    real->Commit();
    if (std::exchange(orders->losesAnswer, false)) Lose();
  }
  void Rollback() override { real->Rollback(); }

 private:
  void Fail() const {
    if (orders->isGone || (orders->failAt > 0 && --orders->failAt == 0)) Lose();
  }
  [[noreturn]] static void Lose() {
    using Kalvora::MMO::DatabaseError;
    throw DatabaseError("the disk is full", DatabaseError::Kind::Gone);
  }
};

class ServedDatabase {
 public:
  using Manager = Kalvora::MMO::DatabaseNetworkManager;
  using Types = Kalvora::MMO::DatabaseRequestTypes;
  using SaveTransaction = Kalvora::MMO::SaveTransaction;
  using SaveResult = Kalvora::MMO::SaveResult;
  using Hero = std::shared_ptr<Kalvora::PlayerCharacterData>;
  template <class Record>
  struct Answer : engine::Answer<Record> {
    SaveResult saved;
    bool Succeeded() const { return this->code == engine::AckCode::Success; }
  };

  // prepare: makes the game data that all servers need.
  explicit ServedDatabase(std::function<void()> prepare = {}, const ServedDatabase* sameDatabase = nullptr)
      : place_(sameDatabase ? sameDatabase->place_ : folder_.path), prepare_(std::move(prepare)) {
    Restart();
    caller_ = std::make_unique<Program>(TestFiles{}, engine::AppOptions{});
    Prepare(*caller_);
    caller_->Run([&] { caller_->manager.KeepConnected("service", PORT); });
    EXPECT_TRUE(Until([&] { return caller_->manager.IsClientConnected(); }));
  }
  ~ServedDatabase() {
    service_.reset();  // its threads may still be hashing
    Kalvora::MMO::PasswordHashing::overrideHash = nullptr;
    Kalvora::MMO::PasswordHashing::overrideVerify = nullptr;
  }

  void Restart() {
    service_.reset();
    service_ = std::make_unique<Program>(TestFiles{}, engine::AppOptions{});
    Prepare(*service_);
    service_->Run([&] {
      Manager& manager = service_->manager;
      auto& database = manager.gameObject->AddComponent<BrokenDatabase>();
      database.real = &MakeReal(*manager.gameObject);
      database.orders = &broken;
      manager.database = &database;
      manager.networkPort = PORT;
      ASSERT_TRUE(manager.StartServer());
    });
    Kalvora::MMO::PasswordHashing::overrideHash = [](const std::string& password) { return "quick " + password; };
    Kalvora::MMO::PasswordHashing::overrideVerify = [](const std::string& password, const std::string& hash) {
      return hash == "quick " + password;
    };
  }

  void End() {
    service_->Run([&] { service_->manager.StopServer(); });
  }

  void Frame(double seconds = 1.0 / 60) {
    network_.Advance(seconds);
    if (caller_) caller_->app.Step(seconds);
    service_->app.Step(seconds);
  }
  void Seconds(double seconds) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) Frame();
  }
  // Frames take nearly no game time, so that the service's threads can finish in real time.
  bool Until(const std::function<bool()>& holds, int frames = 600) {
    while (frames-- > 0 && !holds()) Frame();
    for (IdleClock clock; !holds() && clock.Seconds() < 20; clock.Sleep(1e-4)) Frame(1e-6);
    return holds();
  }

  template <class Asked, class Record>
  engine::Task<engine::Answer<Record>> Begin(const engine::Request<Asked, Record>& request,
                                             const std::type_identity_t<Asked>& asked,
                                             const SaveTransaction* together = nullptr) {
    return caller_->Run([&] { return caller_->manager.Ask(request, asked, together); });
  }
  template <class Record>
  Answer<Record> Wait(const engine::Task<engine::Answer<Record>>& task) {
    EXPECT_TRUE(Until([&] { return task.IsDone(); }, 40)) << "nobody answers";
    Answer<Record> answer;
    static_cast<engine::Answer<Record>&>(answer) = task.Result();
    if (answer.data.reader.Left() > 0) caller_->Run([&] { engine::ReadWire(answer.data.reader, answer.saved); });
    return answer;
  }
  template <class Asked, class Record>
  Answer<Record> Ask(const engine::Request<Asked, Record>& request, const std::type_identity_t<Asked>& asked,
                     const SaveTransaction* together = nullptr) {
    return Wait(Begin(request, asked, together));
  }
  template <class Asked, class Record>
  Answer<Record> Ask(const engine::Request<Asked, Record>& request, const std::type_identity_t<Asked>& asked,
                     const SaveTransaction& together) {
    return Ask(request, asked, &together);
  }

  // ---- people
  std::string Register(const std::string& name) {
    EXPECT_TRUE(Ask(Types::RequestCreateUserLogin, {name, "secret", ""}).Succeeded());
    return Ask(Types::RequestValidateUserLogin, {name, "secret"}).response.UserId;
  }
  void RunByHand(std::string_view sql) {  // as the host may do
    service_->Run([&] { service_->manager.database->Run(sql, {}); });
  }
  // Replaces the tables by those of an older version, from a file.
  void GoBackTo(const std::filesystem::path& sqlFile) {
    const std::string file = engine::ReadFile(sqlFile).value();
    for (const std::string& statement : engine::Split(file.substr(file.find("CREATE")), ';')) {
      const std::string sql(engine::Trim(statement));
      for (const char* kind : {"VIEW", "TABLE"})
        if (const std::string create = engine::Str("CREATE ", kind, ' '); sql.starts_with(create))
          RunByHand(engine::Str("DROP ", kind, " IF EXISTS ", engine::Split(sql.substr(create.size()), ' ')[0]));
      if (!sql.empty()) RunByHand(sql);
    }
  }
  template <class Work>
  decltype(auto) Look(const Work& work) {  // reads the tables, even while they fail for the service
    return service_->Run([&] { return work(*dynamic_cast<BrokenDatabase&>(*service_->manager.database).real); });
  }
  void AddBeginners(int count) {  // new characters a0, a1 ... of one account
    RunByHand("BEGIN");
    for (int i = 0; i < count; ++i)
      RunByHand(engine::Str(
          "INSERT INTO characters (id, userId, characterName, nameKey, dataId, level, factionId, currentHp, currentMp, "
          "keeper, data, summonBuffs) VALUES ('a",
          i, "', 'crook', 'A", i, "', 'a", i, "', 0, 1, 0, 1, 1, '', '', '')"));
    RunByHand("COMMIT");
  }
  Hero Create(const std::string& userId, const std::string& name) {
    const auto hero = std::make_shared<Kalvora::PlayerCharacterData>();
    hero->SetId(name);
    hero->SetCharacterName(name);
    hero->SetLevel(1);
    return Ask(Types::RequestCreateCharacter, {userId, hero}).response.CharacterData;
  }
  Hero Read(const std::string& userId, const std::string& id) {
    return Ask(Types::RequestReadCharacter, {userId, id}).response.CharacterData;
  }
  template <class Work>
  decltype(auto) AsManager(const Work& work) {
    return caller_->Run([&] { return work(caller_->manager); });
  }
  template <class Work>
  decltype(auto) AsService(const Work& work) {
    return service_->Run(work);
  }
  template <class Work>
  decltype(auto) AsCaller(const Work& work) {
    return caller_->Run(work);
  }

  static constexpr const char* SECRET = "the cluster's secret";
  BrokenDatabase::Orders broken;
  int64_t daysAhead = 0;  // the clock of the next service that is started
  static inline bool onMariaDb = false;

 private:
  using Program = NetProgram<Manager>;
  static constexpr int PORT = 7000;

  Kalvora::MMO::BaseDatabase& MakeReal(engine::GameObject& object) {
    if (onMariaDb) {
      auto& server = object.AddComponent<Kalvora::MMO::MySQLDatabase>();
      server.address = OwnMariaDb::Shared().Address();
      server.dbName = place_.filename();
      return server;
    }
    auto& file = object.AddComponent<Kalvora::MMO::SQLiteDatabase>();
    file.dbPath = file.editorDbPath = place_ / "game.sqlite3";
    return file;
  }
  void Prepare(Program& program) {
    program.manager.transportFactory = [this](const engine::TransportOptions& options) {
      return network_.MakeTransport(options);
    };
    constexpr int64_t DAY_MS = 86'400'000;
    program.app.time.SetUnixMilliseconds(program.app.time.UnixMilliseconds() + daysAhead * DAY_MS);
    program.Run([&] {
      Kalvora::MMO::ClusterSecret() = SECRET;
      MakeGameInstance();
      if (prepare_) prepare_();
    });
  }

  TestFolder folder_;
  std::filesystem::path place_;  // the database's folder
  std::function<void()> prepare_;
  engine::LoopbackNetwork network_;
  std::unique_ptr<Program> service_, caller_;
};

class OnBothKinds : public testing::TestWithParam<bool> {
 protected:
  void SetUp() override {
    if (GetParam() && !OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
    ServedDatabase::onMariaDb = GetParam();
  }
  void TearDown() override { ServedDatabase::onMariaDb = false; }
};
#define ON_BOTH_KINDS(suite)                         \
  class suite : public OnBothKinds {};               \
  INSTANTIATE_TEST_SUITE_P(, suite, testing::Bool(), \
                           [](const auto& kind) { return std::string(kind.param ? "MariaDB" : "SQLite"); })
