// Saving 1,000 characters of usual size, as the database service does it: each packed into its row, a hundred in one
// transaction; against SQLite alone, with the same file, settings and bytes.
#include <sqlite3.h>

#include <filesystem>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "inventory/SerializationSurrogates.h"
#include "online/database/SQLiteDatabase.h"
#include "online/database/StoredRecords.h"
#include "tests/online/database/UsualCharacter.h"

using namespace Kalvora::MMO;

namespace {

constexpr int CHARACTERS = 1000, TOGETHER = 100;
constexpr const char* TABLE = "CREATE TABLE characters (id VARCHAR(64) NOT NULL PRIMARY KEY, data LONGBLOB NOT NULL)";
constexpr const char* SAVE = "REPLACE INTO characters (id, data) VALUES (?, ?)";

// SQLite as its manual shows it.
class PlainFile {
 public:
  explicit PlainFile(const std::filesystem::path& path) {
    sqlite3_open(path.c_str(), &file_);
    Do("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA cache_size = -65536");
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

const Benchmark database("database", [] {
  const auto folder = std::filesystem::temp_directory_path() / "kalvora-bench-database";
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  {
    engine::App app;
    std::vector<std::shared_ptr<Kalvora::PlayerCharacterData>> heroes;
    std::vector<Blob> packed;
    for (int i = 0; i < CHARACTERS; ++i) packed.push_back(Pack(*heroes.emplace_back(MakeUsualCharacter(i))));

    SQLiteDatabase ours;
    ours.dbPath = folder / "ours.sqlite3";
    ours.Open();
    ours.Run(TABLE);
    PlainFile plain(folder / "plain.sqlite3");

    const Pair times = Measure(
        [&] {
          for (size_t i = 0; i < heroes.size(); ++i) {
            if (i % TOGETHER == 0) ours.Begin();
            ours.Run(SAVE, {heroes[i]->Id(), Pack(*heroes[i])});
            if (i % TOGETHER == TOGETHER - 1) ours.Commit();
          }
        },
        [&] {
          for (size_t i = 0; i < heroes.size(); ++i) {
            if (i % TOGETHER == 0) plain.Do("BEGIN IMMEDIATE");
            plain.Save(heroes[i]->Id(), packed[i]);
            if (i % TOGETHER == TOGETHER - 1) plain.Do("COMMIT");
          }
        },
        3);
    Report("database", times, "µs for 1,000 characters");
  }
  std::filesystem::remove_all(folder);
});

// Packing one of them, against writing him as the record of a save file.
const Benchmark pack("pack", [] {
  const engine::App app;
  const auto hero = MakeUsualCharacter();
  const Pair times =
      Measure([&] { Keep(Pack(*hero)); }, [&] { Keep(engine::WriteSaveRecords(*Kalvora::ToSaveRecord(*hero))); });
  Report("pack", times, "µs a character");
});

}  // namespace
