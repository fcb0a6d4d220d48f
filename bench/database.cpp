// Saving 1,000 usual characters: through the database service, from the map server's memory until it hears that they
// are saved; and by the service's store alone. Against SQLite with the same settings and bytes that are ready to be
// written. All of them write a hundred characters in each transaction.
#include <sqlite3.h>

#include <filesystem>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "inventory/SerializationSurrogates.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/PasswordHashing.h"
#include "online/database/SQLiteDatabase.h"
#include "online/database/StoredRecords.h"
#include "online/lobby/LobbyRecords.h"
#include "tests/kit/Loopback.h"
#include "tests/online/database/UsualCharacter.h"

using namespace Kalvora::MMO;

namespace {

constexpr size_t CHARACTERS = 1000, TOGETHER = 100;
constexpr const char* TABLE = "CREATE TABLE characters (id VARCHAR(64) NOT NULL PRIMARY KEY, data LONGBLOB NOT NULL)";
constexpr const char* SAVE = "REPLACE INTO characters (id, data) VALUES (?, ?)";

// SQLite, used as its manual shows.
class PlainFile {
 public:
  explicit PlainFile(const std::filesystem::path& path) {
    sqlite3_open(path.c_str(), &file_);
    Do("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA cache_size = -65536");
    Do(TABLE);
    sqlite3_prepare_v2(file_, SAVE, -1, &save_, nullptr);
  }
  ~PlainFile() {
    sqlite3_finalize(save_);
    sqlite3_close(file_);
  }
  void Do(const char* sql) { sqlite3_exec(file_, sql, nullptr, nullptr, nullptr); }
  void Save(const std::string& id, const Blob& data) {
    sqlite3_bind_text(save_, 1, id.c_str(), -1, SQLITE_STATIC);
    sqlite3_bind_blob(save_, 2, data.data(), static_cast<int>(data.size()), SQLITE_STATIC);
    sqlite3_step(save_);
    sqlite3_reset(save_);
  }

 private:
  sqlite3* file_ = nullptr;
  sqlite3_stmt* save_ = nullptr;
};

using Heroes = std::vector<std::shared_ptr<Kalvora::PlayerCharacterData>>;

struct Program {
  Program() {
    const engine::App::Use use(app);
    ClusterSecret() = "secret";
    manager = &engine::CreateObject("Network").AddComponent<DatabaseNetworkManager>();
  }
  template <class Work>
  auto Run(const Work& work) {
    const engine::App::Use use(app);
    return work();
  }
  engine::App app;
  DatabaseNetworkManager* manager;
};

// A map server and the database service, on a network inside this process.
class Service {
 public:
  explicit Service(const std::filesystem::path& path) {
    service_.Run([&] {
      auto& file = service_.manager->gameObject->AddComponent<SQLiteDatabase>();
      file.dbPath = path;
      service_.manager->database = &file;
      Join(*service_.manager).StartServer();
    });
    caller_.Run([&] { Join(*caller_.manager).KeepConnected("service", service_.manager->networkPort); });
    while (!caller_.manager->IsClientConnected()) Step();
    PasswordHashing::overrideHash = [](const std::string& password) { return password; };
    PasswordHashing::overrideVerify = [](const std::string&, const std::string&) { return true; };
  }
  ~Service() { PasswordHashing::overrideHash = {}, PasswordHashing::overrideVerify = {}; }

  void Create(const Heroes& heroes) {
    Wait(Ask(Types::RequestCreateUserLogin, {"everybody", "secret", ""}));
    const auto login = Ask(Types::RequestValidateUserLogin, {"everybody", "secret"});
    Wait(login);
    for (const auto& hero : heroes) {
      Wait(Ask(Types::RequestCreateCharacter, {login.Result().response.UserId, hero}));
      together_.Takes.push_back(hero->Id());
    }
    Save(heroes, 0);
    together_.Takes.clear();
  }
  void Save(const Heroes& heroes, size_t from) {
    std::vector<engine::Task<engine::Answer<engine::EmptyMessage>>> answers;
    for (size_t i = from; i < from + TOGETHER; ++i) {
      ++together_.Number;
      together_.Characters = {heroes[i]};
      answers.push_back(Ask(Types::RequestSave, {}, &together_));
    }
    for (const auto& answer : answers) Wait(answer);
    together_.AnsweredBelow = together_.Number + 1;
  }

 private:
  using Types = DatabaseRequestTypes;
  DatabaseNetworkManager& Join(DatabaseNetworkManager& manager) {
    manager.transportFactory = [this](const auto& options) { return network_.MakeTransport(options); };
    return manager;
  }
  template <class Asked, class Record>
  engine::Task<engine::Answer<Record>> Ask(const engine::Request<Asked, Record>& request,
                                           const std::type_identity_t<Asked>& asked,
                                           const SaveTransaction* together = nullptr) {
    return caller_.Run([&] { return caller_.manager->Ask(request, asked, together); });
  }
  void Wait(const auto& answer) {
    while (!answer.IsDone()) Step();
    if (answer.Result().code != engine::AckCode::Success) throw std::runtime_error("the service has refused");
  }
  void Step() {
    constexpr double FRAME = 1e-4;
    network_.Advance(FRAME);
    caller_.app.Step(FRAME);
    service_.app.Step(FRAME);
  }

  engine::LoopbackNetwork network_;
  Program service_, caller_;
  SaveTransaction together_{.Session = "map server"};
};

const Benchmark database("database", [] {
  const auto folder = std::filesystem::temp_directory_path() / "kalvora-bench-database";
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  {
    engine::App app;
    Heroes heroes;
    std::vector<Blob> packed;
    for (size_t i = 0; i < CHARACTERS; ++i)
      packed.push_back(Pack(*heroes.emplace_back(MakeUsualCharacter(static_cast<int>(i)))));

    PlainFile plain(folder / "plain.sqlite3");
    const auto savePlainly = [&] {
      for (size_t i = 0; i < heroes.size(); ++i) {
        if (i % TOGETHER == 0) plain.Do("BEGIN IMMEDIATE");
        plain.Save(heroes[i]->Id(), packed[i]);
        if (i % TOGETHER == TOGETHER - 1) plain.Do("COMMIT");
      }
    };

    SQLiteDatabase store;
    store.dbPath = folder / "store.sqlite3";
    store.Open();
    store.Run(TABLE);
    const auto saveInStore = [&] {
      for (size_t i = 0; i < heroes.size(); ++i) {
        if (i % TOGETHER == 0) store.Begin();
        store.Run(SAVE, {heroes[i]->Id(), Pack(*heroes[i])});
        if (i % TOGETHER == TOGETHER - 1) store.Commit();
      }
    };
    Report("database: store", Measure(saveInStore, savePlainly, 3), "µs for 1,000 characters");

    Service service(folder / "service.sqlite3");
    service.Create(heroes);
    const auto saveByService = [&] {
      for (size_t i = 0; i < heroes.size(); i += TOGETHER) service.Save(heroes, i);
    };
    Report("database", Measure(saveByService, savePlainly, 3), "µs for 1,000 characters");
  }
  std::filesystem::remove_all(folder);
});

// Packing a character for the database, against writing it for a save file.
const Benchmark pack("pack", [] {
  const engine::App app;
  const auto hero = MakeUsualCharacter();
  const Pair times =
      Measure([&] { Keep(Pack(*hero)); }, [&] { Keep(engine::WriteSaveRecords(*Kalvora::ToSaveRecord(*hero))); });
  Report("pack", times, "µs a character");
});

}  // namespace
