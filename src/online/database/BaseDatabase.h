// Where the database service keeps everything. Two kinds understand the same SQL: SQLite, a file beside the program,
// and MySQL, a server or a cluster of them. What is kept how, the service's own files say (Store_*.cpp).
//
// Nothing here waits for long: a database that can't be reached or can't store says so with a DatabaseError (Gone).
#pragma once

#include <initializer_list>

#include "engine/object/Component.h"
#include "online/database/RowsReader.h"

namespace Kalvora::MMO {

class BaseDatabase : public engine::Described<BaseDatabase, engine::Component> {
 public:
  // Makes the tables that are missing. May be called again after it failed.
  virtual void Open() = 0;

  // One statement with a "?" for each value. Statements are prepared once: write each as one literal.
  virtual RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) = 0;

  // What is done between Begin and Commit is kept whole or not at all; a step inside it can be taken back alone.
  virtual void Begin() = 0;
  virtual void Commit() = 0;
  virtual void Rollback() = 0;
  void BeginStep() { Run("SAVEPOINT step"); }
  void KeepStep() { Run("RELEASE SAVEPOINT step"); }
  void TakeBackStep() { Run("ROLLBACK TO SAVEPOINT step"); }
};

}  // namespace Kalvora::MMO
