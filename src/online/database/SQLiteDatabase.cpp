#include "online/database/SQLiteDatabase.h"

#include <sqlite3.h>

#include <filesystem>

#include "engine/base/Text.h"
#include "engine/input/Input.h"

namespace Kalvora::MMO {

static const engine::Register<SQLiteDatabase> registered;

using Kind = DatabaseError::Kind;

void SQLiteDatabase::Describe(engine::ClassBuilder<SQLiteDatabase>& database) {
  database.Fields<&SQLiteDatabase::dbPath, &SQLiteDatabase::editorDbPath>();
}

SQLiteDatabase::~SQLiteDatabase() { Close(); }

// ---------------------------------------------------------------- the file

// Reads the whole file once from its beginning to its end, so that the system has it in memory. A check reads it in the
// order of its tables, which takes a disk ten times as long. Not by a file of our own: closing that would end SQLite's
// locks.
static void ReadThrough(sqlite3* connection) {
  sqlite3_file* file = nullptr;
  sqlite3_int64 size = 0;
  sqlite3_file_control(connection, nullptr, SQLITE_FCNTL_FILE_POINTER, &file);
  if (!file || !file->pMethods || file->pMethods->xFileSize(file, &size) != SQLITE_OK) return;
  std::vector<char> part(1 << 20);
  for (sqlite3_int64 at = 0; at < size; at += std::ssize(part))
    file->pMethods->xRead(file, part.data(), static_cast<int>(std::min<sqlite3_int64>(std::ssize(part), size - at)),
                          at);
}

void SQLiteDatabase::Open() {
  Close();
  const bool isEditor = engine::Input::Current().platform == engine::Platform::Editor;
  const std::filesystem::path path = isEditor ? editorDbPath : dbPath;
  std::error_code ignored;
  const bool isNew = !std::filesystem::exists(path, ignored);
  const bool wasCutShort = std::filesystem::exists(path.string() + "-wal", ignored);
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), ignored);
  try {
    if (sqlite3_open_v2(path.c_str(), &connection_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX,
                        nullptr) != SQLITE_OK)
      Fail(engine::Str("open ", path.string()));
    // It has e-mail addresses and password hashes.
    if (isNew)
      std::filesystem::permissions(path, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write,
                                   ignored);
    sqlite3_extended_result_codes(connection_, 1);
    sqlite3_busy_timeout(connection_, 1000);  // milliseconds: the host may be copying the file
    Run("PRAGMA journal_mode = WAL");
    // A response must survive a power loss: map servers on other machines rely on it.
    Run("PRAGMA synchronous = FULL");
    Run("PRAGMA case_sensitive_like = ON");
    Run("PRAGMA cache_size = -65536");  // 64 MB
    // An integrity check only after an unclean shutdown, when a journal is left: with some gigabytes it takes a while,
    // in which the game is offline. The journal stays until a check succeeds, or the next try would use a damaged file.
    if (wasCutShort) {
      int staysOnDisk = 1;
      sqlite3_file_control(connection_, nullptr, SQLITE_FCNTL_PERSIST_WAL, &staysOnDisk);
      ReadThrough(connection_);
      RowsReader check = Run("PRAGMA quick_check(1)");
      if (!check.Read() || check.GetString(0) != "ok")
        throw DatabaseError(engine::Str(path.string(), " is damaged: ", check.GetString(0)), Kind::Gone);
      staysOnDisk = 0;
      sqlite3_file_control(connection_, nullptr, SQLITE_FCNTL_PERSIST_WAL, &staysOnDisk);
    }
  } catch (...) {
    Close();
    throw;
  }
}

void SQLiteDatabase::Close() {
  for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  statements_.clear();
  sqlite3_close(connection_);
  connection_ = nullptr;
  hasBegun_ = false;
}

void SQLiteDatabase::Fail(std::string_view doing) const {
  Kind kind = Kind::Gone;  // a full disk, a lock that isn't released, a damaged file
  const int code = sqlite3_extended_errcode(connection_);
  if (code == SQLITE_CONSTRAINT_UNIQUE || code == SQLITE_CONSTRAINT_PRIMARYKEY || code == SQLITE_CONSTRAINT_ROWID)
    kind = Kind::Duplicate;
  else if (const int family = code & 0xff; family == SQLITE_ERROR || family == SQLITE_CONSTRAINT ||
                                           family == SQLITE_MISMATCH || family == SQLITE_RANGE ||
                                           family == SQLITE_TOOBIG || family == SQLITE_MISUSE)
    kind = Kind::Wrong;
  throw DatabaseError(engine::Str("the database can't ", doing, ": ", sqlite3_errmsg(connection_)), kind);
}

// ---------------------------------------------------------------- statements

sqlite3_stmt* SQLiteDatabase::Prepare(std::string_view sql) {
  if (const auto known = statements_.find(sql); known != statements_.end()) return known->second;
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v3(connection_, sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement,
                         nullptr) != SQLITE_OK ||
      !statement)
    Fail(engine::Str("understand \"", sql, '"'));
  statements_.emplace(sqlite3_sql(statement), statement);
  return statement;
}

static int Bind(sqlite3_stmt* statement, int place, const SqlValue& value) {
  if (const auto* number = std::get_if<int64_t>(&value)) return sqlite3_bind_int64(statement, place, *number);
  if (const auto* number = std::get_if<double>(&value)) return sqlite3_bind_double(statement, place, *number);
  if (const auto* text = std::get_if<std::string>(&value))
    return sqlite3_bind_text64(statement, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
  if (const auto* blob = std::get_if<Blob>(&value))
    return blob->empty() ? sqlite3_bind_zeroblob(statement, place, 0)
                         : sqlite3_bind_blob64(statement, place, blob->data(), blob->size(), SQLITE_STATIC);
  if (const auto* time = std::get_if<DateTime>(&value))
    return sqlite3_bind_text(statement, place, ToText(*time).c_str(), -1, SQLITE_TRANSIENT);
  return sqlite3_bind_null(statement, place);
}

namespace {
class SQLiteResult : public DataReader {
 public:
  explicit SQLiteResult(sqlite3_stmt* statement) : statement_(statement) {}
  ~SQLiteResult() override {
    sqlite3_reset(statement_);
    sqlite3_clear_bindings(statement_);
  }
  int32_t FieldCount() const override { return sqlite3_column_count(statement_); }
  std::string GetName(int32_t column) const override { return sqlite3_column_name(statement_, column); }
  bool Read() override {
    result = sqlite3_step(statement_);
    return result == SQLITE_ROW;
  }
  SqlValue GetValue(int32_t column) const override {
    const auto size = [&] { return static_cast<size_t>(sqlite3_column_bytes(statement_, column)); };
    switch (sqlite3_column_type(statement_, column)) {
      case SQLITE_INTEGER:
        return sqlite3_column_int64(statement_, column);
      case SQLITE_FLOAT:
        return sqlite3_column_double(statement_, column);
      case SQLITE_BLOB: {
        const auto* bytes = static_cast<const uint8_t*>(sqlite3_column_blob(statement_, column));
        return Blob(bytes, bytes + size());
      }
      case SQLITE_TEXT: {
        std::string text(reinterpret_cast<const char*>(sqlite3_column_text(statement_, column)), size());
        // SQLite has no date-times of its own; a column that was declared to hold them does.
        const char* declared = sqlite3_column_decltype(statement_, column);
        if (declared && sqlite3_stricmp(declared, "DATETIME") == 0)
          if (const auto time = ToDateTime(text)) return *time;
        return text;
      }
      default:
        return {};
    }
  }

  int result = SQLITE_DONE;

 private:
  sqlite3_stmt* statement_;
};
}  // namespace

RowsReader SQLiteDatabase::Run(std::string_view sql, std::initializer_list<SqlValue> values) {
  return RunWith(sql, {values.begin(), values.size()});
}

int64_t SQLiteDatabase::RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) {
  int64_t found = 0;
  for (const SqlRow& row : rows) found += RunWith(sql, row).changedRows;
  return found;
}

RowsReader SQLiteDatabase::RunWith(std::string_view sql, std::span<const SqlValue> values) {
  if (!connection_) throw DatabaseError("the database is not open", Kind::Gone);
  // Some errors roll back the whole transaction. The statements after it must not be committed alone.
  if (hasBegun_ && sqlite3_get_autocommit(connection_))
    throw DatabaseError("the database has given up what was begun", Kind::Gone);
  sqlite3_stmt* statement = Prepare(sql);
  SQLiteResult result(statement);
  int place = 0;
  for (const SqlValue& value : values)
    if (Bind(statement, ++place, value) != SQLITE_OK) Fail(engine::Str("take the values of \"", sql, '"'));
  if (place != sqlite3_bind_parameter_count(statement))
    throw DatabaseError(engine::Str('"', sql, "\" has another number of values"));
  SQLiteRowsReader rows;
  rows.Init(result);
  if (result.result != SQLITE_DONE) Fail(engine::Str("do \"", sql, '"'));
  if (!sqlite3_stmt_readonly(statement)) rows.changedRows = sqlite3_changes64(connection_);
  return rows;
}

void SQLiteDatabase::Begin() {
  Run("BEGIN IMMEDIATE");
  hasBegun_ = true;
}

void SQLiteDatabase::Commit() {
  Run("COMMIT");
  hasBegun_ = false;
}

void SQLiteDatabase::Rollback() {
  hasBegun_ = false;
  if (connection_ && !sqlite3_get_autocommit(connection_))
    sqlite3_exec(connection_, "ROLLBACK", nullptr, nullptr, nullptr);
}

}  // namespace Kalvora::MMO
