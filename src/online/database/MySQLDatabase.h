// A MariaDB server, or a Galera cluster, where it fails over to the next node. One database service at a time writes.
#pragma once

#include <chrono>
#include <functional>
#include <span>
#include <unordered_map>

#include "online/database/BaseDatabase.h"

struct st_mysql;
struct st_mysql_bind;
struct st_mysql_stmt;

namespace Kalvora::MMO {

class MySQLDatabase : public engine::Described<MySQLDatabase, BaseDatabase> {
 public:
  std::string address = "127.0.0.1";  // of several: "10.0.0.1,10.0.0.2:3307"
  int32_t port = 3306;                // of those that name none
  std::string username = "root";
  std::string password;
  std::string dbName = "brenmoor";  // made when it is missing
  static void Describe(engine::ClassBuilder<MySQLDatabase>& database);
  ~MySQLDatabase() override;

  void Open() override;
  void SetPatient(bool isPatient) override;
  RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) override;
  int64_t RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) override;
  void Begin() override;
  void Commit() override;
  void Rollback() override;
  void OnDestroy() override { Close(); }

 private:
  RowsReader RunOnce(std::string_view sql, std::span<const SqlValue> values);
  int64_t RunTogether(std::string_view sql, std::span<const SqlRow> rows);
  st_mysql_stmt* Execute(std::string_view sql, std::vector<st_mysql_bind>& values, size_t rows = 0);
  st_mysql_stmt* Prepare(std::string_view sql);
  void Connect();
  void ConnectTo(const std::string& server);
  void Tell(const std::string& sql);  // statements that can't be prepared, or are sent once
  [[noreturn]] void Fail(std::string_view doing, uint32_t code, std::string_view reason);
  void Close();

  struct SameText : std::hash<std::string_view> {
    using is_transparent = void;
  };
  st_mysql* connection_ = nullptr;
  std::unordered_map<std::string, st_mysql_stmt*, SameText, std::equal_to<>> statements_;
  size_t server_ = 0;  // which address is in use, or tried first
  std::chrono::steady_clock::time_point nextTry_;
  std::string unreachable_;  // why no server could be
  bool isPatient_ = false;
  bool hasBegun_ = false, isLost_ = false;  // the open transaction is lost
};

}  // namespace Kalvora::MMO
