// Saving 1,000 characters as map servers ask for it, each with a request of its own and a hundred of them in one frame;
// against SQLite alone, with the same settings and bytes (bench/database.cpp).
#include <sqlite3.h>

#include <filesystem>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "online/database/DatabaseStore.h"
#include "online/database/SQLiteDatabase.h"
#include "online/database/StoredRecords.h"
#include "tests/online/database/UsualCharacter.h"

using namespace Kalvora::MMO;
using Kalvora::ByteWriter;

namespace {

constexpr int CHARACTERS = 1000, TOGETHER = 100;

const Benchmark databaseService("database_service", [] {
  const auto folder = std::filesystem::temp_directory_path() / "kalvora-bench-database-service";
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  {
    engine::App app;
    SQLiteDatabase ours;
    ours.dbPath = folder / "ours.sqlite3";
    ours.Open();
    DatabaseStore store(ours);
    store.MakeTables();
    const std::string userId = "somebody";
    ours.Run(
        "INSERT INTO users (id, username, usernameKey, password, email, accessToken) VALUES (?, '', '', '', '', '')",
        {userId});
    int64_t number = 0;
    const auto ask = [&](KeptTogether together) {
      together.Session = "map server";
      together.Number = ++number;
      together.AnsweredBelow = number;
      ByteWriter answer;
      Due given;
      const auto nothing = [](ByteWriter&) { return true; };
      ours.BeginStep();
      store.Do({together, nothing, nothing}, answer, given);
      ours.KeepStep();
    };

    sqlite3* plain = nullptr;
    sqlite3_stmt* save = nullptr;
    sqlite3_open((folder / "plain.sqlite3").c_str(), &plain);
    const auto tell = [&](const char* sql) { sqlite3_exec(plain, sql, nullptr, nullptr, nullptr); };
    tell("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA cache_size = -65536");
    tell("CREATE TABLE characters (id VARCHAR(64) NOT NULL PRIMARY KEY, data LONGBLOB NOT NULL)");
    sqlite3_prepare_v2(plain, "REPLACE INTO characters (id, data) VALUES (?, ?)", -1, &save, nullptr);

    std::vector<PlayerCharacterPtr> heroes;
    std::vector<Blob> packed;
    for (int i = 0; i < CHARACTERS; ++i) {
      const PlayerCharacterPtr hero = heroes.emplace_back(MakeUsualCharacter(i));
      hero->SetCharacterName(hero->Id());
      packed.push_back(Pack(*hero));
      store.CreateCharacter({userId, hero});
      ask({.Takes = {hero->Id()}});
    }
    const Pair times = Measure(
        [&] {
          for (int i = 0; i < CHARACTERS; ++i) {
            if (i % TOGETHER == 0) ours.Begin();
            ask({.Characters = {heroes[static_cast<size_t>(i)]}});
            if (i % TOGETHER == TOGETHER - 1) ours.Commit();
          }
        },
        [&] {
          for (size_t i = 0; i < CHARACTERS; ++i) {
            if (i % TOGETHER == 0) tell("BEGIN IMMEDIATE");
            sqlite3_bind_text(save, 1, heroes[i]->Id().c_str(), -1, SQLITE_STATIC);
            sqlite3_bind_blob(save, 2, packed[i].data(), static_cast<int>(packed[i].size()), SQLITE_STATIC);
            sqlite3_step(save);
            sqlite3_reset(save);
            if (i % TOGETHER == TOGETHER - 1) tell("COMMIT");
          }
        },
        3);
    Report("database_service", times, "µs for 1,000 characters");
    sqlite3_finalize(save);
    sqlite3_close(plain);
  }
  std::filesystem::remove_all(folder);
});

}  // namespace
