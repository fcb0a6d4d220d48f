// The database behind the database service, with the same SQL for both kinds: SQLite, a file beside the program, and
// MySQL, a server or a cluster. The schema is in Store_*.cpp. It has one connection, and no connection pool: the
// requests of a frame share a transaction.
//
// Calls time out quickly: a database that can't be reached or can't write throws a DatabaseError (Gone). The open
// transaction is lost then; the next Begin reconnects, to another node of the cluster if need be.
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
  // Connects to the database; the service creates its tables. May be called again after it failed.
  virtual void Open() = 0;
  // Whether a statement may take minutes, as altering a large table does. Otherwise it times out after some seconds.
  virtual void SetPatient(bool /*isPatient*/) {}

  // One statement with a "?" for each value. Statements are prepared once: write each as one literal.
  virtual RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) = 0;
  // A batched INSERT, UPDATE or DELETE: once for each row of values, of the same types, in one round trip. Returns how
  // many rows were found in all.
  virtual int64_t RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) = 0;

  // Transactions, with savepoints inside them. A Commit that fails with Gone may have been stored nevertheless.
  // Rollback never fails.
  virtual void Begin() = 0;
  virtual void Commit() = 0;
  virtual void Rollback() = 0;
  void BeginStep() { Run("SAVEPOINT step"); }
  void ReleaseStep() { Run("RELEASE SAVEPOINT step"); }
  void TakeBackStep() { Run("ROLLBACK TO SAVEPOINT step"); }
};

}  // namespace Kalvora::MMO
