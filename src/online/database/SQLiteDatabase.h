// One SQLite file, with its write-ahead log (-wal, -shm) beside it. A killed process loses nothing that was committed;
// after a power loss the last transactions may be missing.
//
// Other programs may read the file, and back it up, while the service runs.
#pragma once

#include <span>
#include <unordered_map>

#include "online/database/BaseDatabase.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Kalvora::MMO {

class SQLiteDatabase : public engine::Described<SQLiteDatabase, BaseDatabase> {
 public:
  std::string dbPath = "./brenmoor.sqlite3";        // ":memory:" stores nothing
  std::string editorDbPath = "./brenmoor.sqlite3";  // the file of games that run in an editor
  static void Describe(engine::ClassBuilder<SQLiteDatabase>& database);
  ~SQLiteDatabase() override;

  void Open() override;
  RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) override;
  int64_t RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) override;
  void Begin() override;
  void Commit() override;
  void Rollback() override;
  void OnDestroy() override { Close(); }

 private:
  RowsReader RunWith(std::string_view sql, std::span<const SqlValue> values);
  sqlite3_stmt* Prepare(std::string_view sql);
  [[noreturn]] void Fail(std::string_view doing) const;
  void Close();

  sqlite3* connection_ = nullptr;
  std::unordered_map<std::string_view, sqlite3_stmt*> statements_;  // by their SQL text
  bool hasBegun_ = false;
};

}  // namespace Kalvora::MMO
