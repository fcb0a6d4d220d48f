// Where the database service keeps everything. Two kinds understand the same SQL: SQLite, a file beside the program,
// and MySQL, a server or a cluster of them. What is kept how, the service's own files say (Store_*.cpp).
//
// Nothing here waits for long: a database that can't be reached or can't store says so with a DatabaseError (Gone).
// Whatever was begun is gone with it; the next Begin finds the database again, or another one of its cluster.
//
// SQL that both kinds take:
//   - types     INTEGER, BIGINT, DOUBLE, VARCHAR(n) for texts in keys, LONGTEXT, LONGBLOB. Times are Unix seconds. NOT
//               NULL without a DEFAULT for texts and blobs. A table's keys stand in its CREATE TABLE IF NOT EXISTS
//               (PRIMARY KEY, UNIQUE); for others there is CREATE INDEX IF NOT EXISTS.
//   - numbers   of new rows come from a table of counters, or from INTEGER PRIMARY KEY AUTOINCREMENT with INSERT ...
//               RETURNING id.
//   - upserts   REPLACE INTO, where the table has no key but its primary one: a row with another equal key would go.
//               Else UPDATE, and INSERT when RowsReader::changedRows is 0.
//   - texts     are equal when their bytes are, LIKE too. Where case doesn't matter, keep a second, lower-case column.
//               Write names of tables always alike.
#pragma once

#include <initializer_list>

#include "engine/object/Component.h"
#include "online/database/RowsReader.h"

namespace Kalvora::MMO {

class BaseDatabase : public engine::Described<BaseDatabase, engine::Component> {
 public:
  // Reaches the database; what it begins with, the service makes. May be called again after it failed.
  virtual void Open() = 0;
  // Whether a statement may last for minutes, as the change of a large table does. Else the database is away when it
  // says nothing for some seconds.
  virtual void SetPatient(bool /*isPatient*/) {}

  // One statement with a "?" for each value. Statements are prepared once: write each as one literal.
  virtual RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) = 0;
  // An INSERT, UPDATE or DELETE for each of many rows of values, alike in their types: one way to a database elsewhere.
  // How many rows it has found in all.
  virtual int64_t RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) = 0;

  // What is done between Begin and Commit is kept whole or not at all; a step inside it can be taken back alone. A
  // Commit that fails with Gone may have been kept nevertheless. Rollback never fails.
  virtual void Begin() = 0;
  virtual void Commit() = 0;
  virtual void Rollback() = 0;
  void BeginStep() { Run("SAVEPOINT step"); }
  void KeepStep() { Run("RELEASE SAVEPOINT step"); }
  void TakeBackStep() { Run("ROLLBACK TO SAVEPOINT step"); }
};

}  // namespace Kalvora::MMO
