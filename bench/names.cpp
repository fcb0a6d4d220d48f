// The start of the database service with 600,000 characters: reading all names and computing which of them look alike.
// Against only reading them.
#include <filesystem>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "online/database/DatabaseStore.h"
#include "online/database/SQLiteDatabase.h"

using namespace Kalvora::MMO;

namespace {

const Benchmark names("names", [] {
  const auto file = std::filesystem::temp_directory_path() / "kalvora-bench-names.sqlite3";
  std::filesystem::remove(file);
  {
    engine::App app;
    const engine::App::Use use(app);
    SQLiteDatabase database;
    database.dbPath = file;
    database.Open();
    DatabaseStore(database).MakeTables();
    database.Run(
        "INSERT INTO characters (id, userId, characterName, nameKey, dataId, level, factionId, currentHp, currentMp, "
        "keeper, data, summonBuffs) WITH RECURSIVE counted (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM counted WHERE "
        "i "
        "< ?) SELECT i, '', 'Marcel Ilja ' || i, 'marcel ilja ' || i, 0, 1, 0, 1, 1, '', zeroblob(1000), '' FROM "
        "counted",
        {IsBrief() ? 1000 : 600'000});
    const Pair times = Measure([&] { DatabaseStore(database).MakeTables(); },
                               [&] { Keep(database.Run("SELECT characterName FROM characters").RowCount()); });
    Report("names, at the start", times.ours / 1e6, times.plain / 1e6, "s");
  }
  std::filesystem::remove(file);
});

}  // namespace
