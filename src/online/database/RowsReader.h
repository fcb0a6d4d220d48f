// The result set of a query, whole and in memory: iterated row by row, read by a column's number or name.
//
//   for (RowsReader rows = database.Run("SELECT id, gold FROM users WHERE name = ?", {name}); rows.Read();)
//     gold = rows.GetInt32("gold");
//
// A getter converts the stored value to its type: a number of another width, a text that is a number, a boolean. It
// throws a DatabaseError for what can't be converted, a NULL, and a column or row that doesn't exist.
//
// SQLiteRowsReader and MySQLRowsReader read the results of their kind of database. They differ in how they read a time.
#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Kalvora::MMO {

// Thrown when a database can't do something, or a value doesn't exist. The service catches it around each request and
// rolls that back.
struct DatabaseError : std::runtime_error {
  enum class Kind : uint8_t {
    Wrong,      // the statement, or how its result is read
    Duplicate,  // a duplicate of a unique key
    Gone,       // the database can't be reached or can't write, or has aborted the transaction: worth a retry
  };
  Kind kind;
  explicit DatabaseError(const std::string& message, Kind kind = Kind::Wrong)
      : std::runtime_error(message), kind(kind) {}
};

struct DateTime {
  int16_t year = 0;
  uint8_t month = 0, day = 0, hour = 0, minute = 0, second = 0;
  bool operator==(const DateTime&) const = default;
};
std::string ToText(const DateTime& time);  // "2024-02-29 23:59:58"
std::optional<DateTime> ToDateTime(const std::string& text);

using Blob = std::vector<uint8_t>;
using SqlValue = std::variant<std::monostate, int64_t, double, std::string, Blob, DateTime>;  // monostate: NULL
using SqlRow = std::vector<SqlValue>;

// A result set while the database sends it, row by row.
class DataReader {
 public:
  virtual ~DataReader() = default;
  virtual int32_t FieldCount() const = 0;
  virtual int32_t VisibleFieldCount() const { return FieldCount(); }
  virtual std::string GetName(int32_t column) const = 0;
  virtual bool Read() = 0;  // the next row; false after the last
  virtual SqlValue GetValue(int32_t column) const = 0;
};

class RowsReader {
 public:
  struct Column {
    Column(int32_t index) : index(index) {}          // NOLINT
    Column(std::string_view name) : name(name) {}    // NOLINT
    Column(const char* name) : name(name) {}         // NOLINT
    Column(const std::string& name) : name(name) {}  // NOLINT
    int32_t index = -1;
    std::string_view name;
  };

  std::vector<std::string> columns;
  std::vector<std::vector<SqlValue>> data;  // by row, then column
  int32_t currentRow = -1;
  int32_t FieldCount = 0, VisibleFieldCount = 0;
  int64_t changedRows = 0;  // rows found by an INSERT, UPDATE or DELETE

  void Init(DataReader& dataReader);  // the whole result; currentRow stays where it is
  int32_t RowCount() const { return static_cast<int32_t>(data.size()); }
  bool HasRows() const { return !data.empty(); }
  bool Read();  // the next row; false after the last
  void ResetReader() { currentRow = -1; }

  const SqlValue& GetObject(Column column) const;
  bool GetBoolean(Column column) const;
  char16_t GetChar(Column column) const;
  uint8_t GetByte(Column column) const { return Integer<uint8_t>(column); }
  int8_t GetSByte(Column column) const { return Integer<int8_t>(column); }
  int16_t GetInt16(Column column) const { return Integer<int16_t>(column); }
  int32_t GetInt32(Column column) const { return Integer<int32_t>(column); }
  int64_t GetInt64(Column column) const { return Integer<int64_t>(column); }
  uint16_t GetUInt16(Column column) const { return Integer<uint16_t>(column); }
  uint32_t GetUInt32(Column column) const { return Integer<uint32_t>(column); }
  uint64_t GetUInt64(Column column) const { return Integer<uint64_t>(column); }
  float GetFloat(Column column) const { return static_cast<float>(GetDouble(column)); }
  double GetDecimal(Column column) const { return GetDouble(column); }
  double GetDouble(Column column) const;
  std::string GetString(Column column) const;  // the text of any value; empty for NULL
  const Blob& GetBlob(Column column) const;

 private:
  // Fractions are truncated; a value out of the type's range is an error.
  template <class T>
  T Integer(Column column) const;
};

class SQLiteRowsReader : public RowsReader {
 public:
  DateTime GetDateTime(Column column) const;  // of a column that holds date-times, nothing else
};

class MySQLRowsReader : public RowsReader {
 public:
  DateTime GetDateTime(Column column) const;  // a text is read as one
};

}  // namespace Kalvora::MMO
