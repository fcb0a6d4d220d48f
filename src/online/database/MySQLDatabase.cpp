#include "online/database/MySQLDatabase.h"

#include <errmsg.h>
#include <mysql.h>
#include <mysqld_error.h>

#include <algorithm>
#include <array>
#include <deque>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Kalvora::MMO {

static const engine::Register<MySQLDatabase> registered;

using engine::Str;
using Kind = DatabaseError::Kind;

void MySQLDatabase::Describe(engine::ClassBuilder<MySQLDatabase>& database) {
  database.Fields<&MySQLDatabase::address, &MySQLDatabase::port, &MySQLDatabase::username, &MySQLDatabase::password,
                  &MySQLDatabase::dbName>();
}

MySQLDatabase::~MySQLDatabase() { Close(); }

// ---------------------------------------------------------------- errors

// Whether to fail over to another node of the cluster.
static bool IsServerGone(uint32_t code) {
  constexpr std::array CODES{ER_UNKNOWN_COM_ERROR,  // a node that is not in its cluster (yet)
                             ER_SERVER_SHUTDOWN,         ER_CON_COUNT_ERROR,   ER_OPTION_PREVENTS_STATEMENT,
                             ER_NEW_ABORTING_CONNECTION, ER_CONNECTION_KILLED, ER_QUERY_INTERRUPTED};
  const bool isOurs = (code >= CR_MIN_ERROR && code <= CR_MAX_ERROR) || code >= CER_MIN_ERROR;  // not the server's
  return isOurs || std::ranges::find(CODES, static_cast<int>(code)) != CODES.end();
}

static Kind KindOf(uint32_t code) {
  switch (code) {
    case ER_DUP_ENTRY:
    case ER_DUP_UNIQUE:
    case ER_DUP_ENTRY_WITH_KEY_NAME:
      return Kind::Duplicate;
    case ER_LOCK_DEADLOCK:  // or another node has changed the same rows at the same time
    case ER_LOCK_WAIT_TIMEOUT:
    case ER_ERROR_DURING_COMMIT:
    case ER_DISK_FULL:
    case ER_RECORD_FILE_FULL:
    case ER_ERROR_ON_WRITE:
    case ER_GET_ERRNO:
      return Kind::Gone;
    default:
      return IsServerGone(code) ? Kind::Gone : Kind::Wrong;
  }
}

void MySQLDatabase::Fail(std::string_view doing, uint32_t code, std::string_view reason) {
  const Kind kind = KindOf(code);
  // The server's message quotes the value, which mustn't be logged.
  if (kind == Kind::Duplicate) reason = "something like it is there already";
  const std::string problem = Str("the database can't ", doing, ": ", reason);
  if (kind == Kind::Gone) isLost_ = hasBegun_;
  if (IsServerGone(code)) {
    Close();
    ++server_;
  }
  throw DatabaseError(problem, kind);
}

// ---------------------------------------------------------------- the connection

void MySQLDatabase::Open() {
  Rollback();
  Close();
  Connect();
}

void MySQLDatabase::Close() {
  for (const auto& [sql, statement] : statements_) mysql_stmt_close(statement);
  statements_.clear();
  if (connection_) mysql_close(connection_);
  connection_ = nullptr;
}

void MySQLDatabase::SetPatient(bool isPatient) {
  isPatient_ = isPatient;
  Close();  // it counts for the next connection
}

// Connects to the next server of the list that answers. All requests wait meanwhile, so after a failure the next try is
// delayed by as long as the first one has taken.
void MySQLDatabase::Connect() {
  const auto start = std::chrono::steady_clock::now();
  if (start < nextTry_) throw DatabaseError(unreachable_, Kind::Gone);
  const std::vector<std::string> servers = engine::Split(address, ',');
  unreachable_.clear();
  const size_t first = server_;
  for (size_t tried = 0; tried < servers.size(); ++tried) {
    server_ = (first + tried) % servers.size();
    const std::string server(engine::Trim(servers[server_]));
    try {
      ConnectTo(server);
      if (servers.size() > 1) engine::LogInfo("Database", Str("connected to ", server));
      return;
    } catch (const DatabaseError& error) {
      unreachable_ += Str(unreachable_.empty() ? "" : "; ", server, ": ", error.what());
      Close();
    }
  }
  const auto end = std::chrono::steady_clock::now();
  nextTry_ = end + (end - start);
  throw DatabaseError(unreachable_, Kind::Gone);
}

void MySQLDatabase::ConnectTo(const std::string& server) {
  const size_t colon = server.rfind(':');
  const bool namesPort = colon != std::string::npos && server.find(':') == colon;
  const auto ownPort = namesPort ? engine::ParseNumber<uint16_t>(server.substr(colon + 1)) : std::nullopt;

  connection_ = mysql_init(nullptr);
  const unsigned connectSeconds = 1, answerSeconds = isPatient_ ? 600 : 3, no = 0;
  mysql_options(connection_, MYSQL_OPT_CONNECT_TIMEOUT, &connectSeconds);
  mysql_options(connection_, MYSQL_OPT_READ_TIMEOUT, &answerSeconds);
  mysql_options(connection_, MYSQL_OPT_WRITE_TIMEOUT, &answerSeconds);
  mysql_options(connection_, MYSQL_OPT_LOCAL_INFILE, &no);  // a server may not request local files
  // Nor the password in the clear: while the server is down, any user of its machine can take its port. These
  // authentication plugins only prove that we know it.
  mysql_options(connection_, MARIADB_OPT_RESTRICTED_AUTH, "mysql_native_password,client_ed25519");
  mysql_options(connection_, MYSQL_SET_CHARSET_NAME, "utf8mb4");
  if (!mysql_real_connect(connection_, server.substr(0, namesPort ? colon : server.size()).c_str(), username.c_str(),
                          password.c_str(), nullptr, ownPort.value_or(static_cast<uint16_t>(port)), nullptr,
                          CLIENT_FOUND_ROWS))
    throw DatabaseError(mysql_error(connection_), Kind::Gone);

  Tell(
      "SET SESSION innodb_lock_wait_timeout = 1, sql_mode = 'STRICT_ALL_TABLES,NO_ENGINE_SUBSTITUTION,"
      "ANSI_QUOTES,PIPES_AS_CONCAT,NO_BACKSLASH_ESCAPES,SIMULTANEOUS_ASSIGNMENT'");
  // An earlier connection of ours may still be committing. Waits for it: on the same server by locking reads
  // (SERIALIZABLE), on another node by one read that waits for replication.
  Tell("SET SESSION TRANSACTION ISOLATION LEVEL SERIALIZABLE");
  Tell("SET SESSION wsrep_sync_wait = 1");
  Tell("START TRANSACTION");
  Tell("COMMIT");
  Tell("SET SESSION wsrep_sync_wait = 0");
  if (mysql_select_db(connection_, dbName.c_str()) == 0) return;
  Tell(Str("CREATE DATABASE IF NOT EXISTS `", engine::Replace(dbName, "`", "``"), '`'));
  if (mysql_select_db(connection_, dbName.c_str()) != 0) throw DatabaseError(mysql_error(connection_), Kind::Gone);
}

void MySQLDatabase::Tell(const std::string& sql) {
  if (mysql_real_query(connection_, sql.data(), sql.size()) != 0)
    Fail(Str("do \"", sql, '"'), mysql_errno(connection_), mysql_error(connection_));
}

// ---------------------------------------------------------------- statements

// Where its SQL differs from that of SQLite.
static std::string Translate(std::string_view sql) {
  if (!sql.starts_with("CREATE TABLE")) return std::string(sql);
  return engine::Replace(sql, "AUTOINCREMENT", "AUTO_INCREMENT") + " CHARACTER SET utf8mb4 COLLATE utf8mb4_nopad_bin";
}

st_mysql_stmt* MySQLDatabase::Prepare(std::string_view sql) {
  if (const auto known = statements_.find(sql); known != statements_.end()) return known->second;
  MYSQL_STMT* statement = mysql_stmt_init(connection_);
  const std::string translated = Translate(sql);
  if (mysql_stmt_prepare(statement, translated.data(), translated.size()) != 0) {
    const uint32_t code = mysql_stmt_errno(statement);
    const std::string reason = mysql_stmt_error(statement);
    mysql_stmt_close(statement);
    Fail(Str("understand \"", sql, '"'), code, reason);
  }
  return statements_.emplace(sql, statement).first->second;
}

static MYSQL_TIME ToMySQL(const DateTime& time) {
  return {.year = static_cast<unsigned>(time.year),
          .month = time.month,
          .day = time.day,
          .hour = time.hour,
          .minute = time.minute,
          .second = time.second,
          .time_type = MYSQL_TIMESTAMP_DATETIME};
}

// The buffers are only read. A date-time needs one of its own.
static MYSQL_BIND Bind(const SqlValue& value, MYSQL_TIME& timeBuffer) {
  const auto bind = [](enum_field_types type, const void* data, size_t size) {
    return MYSQL_BIND{
        .buffer = const_cast<void*>(data), .buffer_length = size, .length_value = size, .buffer_type = type};
  };
  if (const auto* number = std::get_if<int64_t>(&value)) return bind(MYSQL_TYPE_LONGLONG, number, sizeof *number);
  if (const auto* number = std::get_if<double>(&value)) return bind(MYSQL_TYPE_DOUBLE, number, sizeof *number);
  if (const auto* text = std::get_if<std::string>(&value)) return bind(MYSQL_TYPE_STRING, text->data(), text->size());
  if (const auto* blob = std::get_if<Blob>(&value))  // one without an address would be a NULL
    return bind(MYSQL_TYPE_LONG_BLOB, blob->empty() ? "" : static_cast<const void*>(blob->data()), blob->size());
  if (const auto* time = std::get_if<DateTime>(&value)) {
    timeBuffer = ToMySQL(*time);
    return bind(MYSQL_TYPE_DATETIME, &timeBuffer, sizeof timeBuffer);
  }
  return bind(MYSQL_TYPE_NULL, nullptr, 0);
}

namespace {
class MySQLResult : public DataReader {
 public:
  explicit MySQLResult(MYSQL_STMT* statement)
      : statement_(statement), fields_(mysql_stmt_result_metadata(statement)), cells_(FieldCount()) {
    if (!fields_) return;
    std::vector<MYSQL_BIND> binds;
    for (Cell& cell : cells_) {
      cell.type = TypeOf(Field(binds.size()));
      // The size of a text is known only after the fetch: its buffer is empty before.
      const bool isText = cell.type == MYSQL_TYPE_BLOB;
      binds.push_back({.length = &cell.size,
                       .is_null = &cell.isNull,
                       .buffer = isText ? nullptr : &cell.value,
                       .buffer_length = isText ? 0 : sizeof cell.value,
                       .buffer_type = cell.type});
    }
    mysql_stmt_bind_result(statement, binds.data());
  }
  ~MySQLResult() override {
    if (fields_) mysql_free_result(fields_);
    mysql_stmt_free_result(statement_);
  }

  int32_t FieldCount() const override { return fields_ ? static_cast<int32_t>(mysql_num_fields(fields_)) : 0; }
  std::string GetName(int32_t column) const override { return Field(static_cast<size_t>(column)).name; }
  bool Read() override {
    result = fields_ ? mysql_stmt_fetch(statement_) : MYSQL_NO_DATA;
    return result == 0 || result == MYSQL_DATA_TRUNCATED;
  }
  SqlValue GetValue(int32_t column) const override {
    const Cell& cell = cells_[static_cast<size_t>(column)];
    const MYSQL_FIELD& field = Field(static_cast<size_t>(column));
    if (cell.isNull) return {};
    if (cell.type == MYSQL_TYPE_DOUBLE) return cell.value.real;
    if (cell.type == MYSQL_TYPE_DATETIME) {
      const MYSQL_TIME& time = cell.value.time;
      const auto byte = [](unsigned part) { return static_cast<uint8_t>(part); };
      return DateTime{static_cast<int16_t>(time.year),
                      byte(time.month),
                      byte(time.day),
                      byte(time.hour),
                      byte(time.minute),
                      byte(time.second)};
    }
    if (cell.type == MYSQL_TYPE_LONGLONG) {
      // What is too large for a signed number is a text that is a number.
      if (cell.value.whole < 0 && field.flags & UNSIGNED_FLAG) return Str(static_cast<uint64_t>(cell.value.whole));
      return cell.value.whole;
    }
    constexpr unsigned BYTES = 63;  // a character set
    const bool isBlob = field.charsetnr == BYTES && field.type != MYSQL_TYPE_NEWDECIMAL;
    return isBlob ? SqlValue(Fetch<Blob>(column, cell.size)) : SqlValue(Fetch<std::string>(column, cell.size));
  }

  int result = MYSQL_NO_DATA;

 private:
  struct Cell {
    enum_field_types type;  // few do for all
    unsigned long size;
    my_bool isNull;
    union {
      int64_t whole;
      double real;
      MYSQL_TIME time;
    } value;
  };

  static enum_field_types TypeOf(const MYSQL_FIELD& field) {
    switch (field.type) {
      case MYSQL_TYPE_TINY:
      case MYSQL_TYPE_SHORT:
      case MYSQL_TYPE_INT24:
      case MYSQL_TYPE_LONG:
      case MYSQL_TYPE_LONGLONG:
      case MYSQL_TYPE_YEAR:
        return MYSQL_TYPE_LONGLONG;
      case MYSQL_TYPE_FLOAT:
      case MYSQL_TYPE_DOUBLE:
        return MYSQL_TYPE_DOUBLE;
      case MYSQL_TYPE_DATE:
      case MYSQL_TYPE_DATETIME:
      case MYSQL_TYPE_TIMESTAMP:
        return MYSQL_TYPE_DATETIME;
      default:
        return MYSQL_TYPE_BLOB;
    }
  }
  const MYSQL_FIELD& Field(size_t column) const {
    return *mysql_fetch_field_direct(fields_, static_cast<unsigned>(column));
  }
  template <class Bytes>
  Bytes Fetch(int32_t column, unsigned long size) const {
    Bytes bytes(size, 0);
    MYSQL_BIND bind{.length = &size, .buffer = bytes.data(), .buffer_length = size, .buffer_type = MYSQL_TYPE_BLOB};
    if (size > 0) mysql_stmt_fetch_column(statement_, &bind, static_cast<unsigned>(column), 0);
    return bytes;
  }

  MYSQL_STMT* statement_;
  MYSQL_RES* fields_;  // none for what has no result
  std::vector<Cell> cells_;
};
}  // namespace

// With rows, each of the values is an array with one for each row.
MYSQL_STMT* MySQLDatabase::Execute(std::string_view sql, std::vector<MYSQL_BIND>& values, size_t rows) {
  if (!connection_) Connect();
  MYSQL_STMT* statement = Prepare(sql);
  if (mysql_stmt_param_count(statement) != values.size())
    throw DatabaseError(Str('"', sql, "\" has another number of values"));
  const auto size = static_cast<unsigned>(rows);
  if (mysql_stmt_attr_set(statement, STMT_ATTR_ARRAY_SIZE, &size) != 0 ||
      (!values.empty() && mysql_stmt_bind_param(statement, values.data()) != 0) || mysql_stmt_execute(statement) != 0) {
    const std::string reason = mysql_stmt_error(statement);
    Fail(Str("do \"", sql, '"'), mysql_stmt_errno(statement), reason);
  }
  return statement;
}

RowsReader MySQLDatabase::RunOnce(std::string_view sql, std::span<const SqlValue> values) {
  std::vector<MYSQL_BIND> bound;
  std::vector<MYSQL_TIME> times(values.size());
  for (const SqlValue& value : values) bound.push_back(Bind(value, times[bound.size()]));
  MYSQL_STMT* statement = Execute(sql, bound);
  MySQLRowsReader rows;
  std::optional<uint32_t> failure;
  std::string reason;
  {
    MySQLResult result(statement);
    rows.Init(result);
    if (result.result != MYSQL_NO_DATA) {  // the connection has the reason, and only now
      failure = mysql_errno(connection_);
      reason = mysql_error(connection_);
    }
  }
  if (failure) Fail(Str("read the result of \"", sql, '"'), *failure, reason);
  if (rows.FieldCount == 0) rows.changedRows = static_cast<int64_t>(mysql_stmt_affected_rows(statement));
  return rows;
}

RowsReader MySQLDatabase::Run(std::string_view sql, std::initializer_list<SqlValue> values) {
  if (isLost_) throw DatabaseError("the database has given up what was begun", Kind::Gone);
  // The connection may have been lost unnoticed: read-only statements are retried.
  const bool changesNothing = sql.starts_with("SELECT") || sql.starts_with("START");
  const std::span all(values.begin(), values.size());
  if (connection_ && !hasBegun_ && changesNothing) try {
      return RunOnce(sql, all);
    } catch (const DatabaseError& error) {
      if (error.kind != Kind::Gone) throw;
    }
  return RunOnce(sql, all);
}

int64_t MySQLDatabase::RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) {
  if (isLost_) throw DatabaseError("the database has given up what was begun", Kind::Gone);
  constexpr size_t TOGETHER = 1 << 20;  // bytes of blobs; a server takes 16 MB
  int64_t found = 0;
  for (std::span left(rows); !left.empty();) {
    size_t count = 0;
    for (size_t bytes = 0; count < left.size() && bytes < TOGETHER; ++count)
      for (const SqlValue& value : left[count])
        if (const auto* blob = std::get_if<Blob>(&value)) bytes += blob->size();
    found += count == 1 ? RunOnce(sql, left[0]).changedRows : RunTogether(sql, left.first(count));
    left = left.subspan(count);
  }
  return found;
}

int64_t MySQLDatabase::RunTogether(std::string_view sql, std::span<const SqlRow> rows) {
  struct Column {
    std::vector<uint64_t> values;  // numbers by value, anything else by its address
    std::vector<unsigned long> sizes;
  };
  std::vector<Column> columns(rows[0].size());
  std::vector<MYSQL_BIND> bound;
  std::deque<MYSQL_TIME> times;
  for (Column& column : columns) {
    const size_t place = bound.size();
    const enum_field_types type = Bind(rows[0][place], times.emplace_back()).buffer_type;
    const bool isNumber = type == MYSQL_TYPE_LONGLONG || type == MYSQL_TYPE_DOUBLE;
    for (const SqlRow& row : rows) {
      const MYSQL_BIND one = Bind(row[place], times.emplace_back());
      if (one.buffer_type != type) throw DatabaseError(Str("the rows for \"", sql, "\" aren't alike"));
      column.values.push_back(isNumber ? *static_cast<uint64_t*>(one.buffer) : reinterpret_cast<uint64_t>(one.buffer));
      column.sizes.push_back(one.buffer_length);
    }
    bound.push_back({.length = column.sizes.data(), .buffer = column.values.data(), .buffer_type = type});
  }
  return static_cast<int64_t>(mysql_stmt_affected_rows(Execute(sql, bound, rows.size())));
}

void MySQLDatabase::Begin() {
  Run("START TRANSACTION");
  hasBegun_ = true;
}

void MySQLDatabase::Commit() {
  Run("COMMIT");
  hasBegun_ = false;
}

void MySQLDatabase::Rollback() {
  if (hasBegun_ && connection_ && mysql_rollback(connection_) != 0) Close();
  hasBegun_ = isLost_ = false;
}

}  // namespace Kalvora::MMO
