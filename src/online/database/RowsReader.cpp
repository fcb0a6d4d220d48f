#include "online/database/RowsReader.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <utility>

#include "engine/base/Text.h"

namespace Kalvora::MMO {

using engine::Str;

[[noreturn]] static void CantBe(std::string_view type) { throw DatabaseError(Str("a value of a row is no ", type)); }

// ---------------------------------------------------------------- rows

void RowsReader::Init(DataReader& dataReader) {
  columns.clear();
  data.clear();
  FieldCount = dataReader.FieldCount();
  VisibleFieldCount = dataReader.VisibleFieldCount();
  for (int32_t column = 0; column < FieldCount; ++column) {
    std::string name = dataReader.GetName(column);
    if (std::ranges::find(columns, name) != columns.end())
      throw DatabaseError(Str("two columns of a result are named ", name));
    columns.push_back(std::move(name));
  }
  while (dataReader.Read()) {
    std::vector<SqlValue>& row = data.emplace_back();
    row.reserve(columns.size());
    for (int32_t column = 0; column < FieldCount; ++column) row.push_back(dataReader.GetValue(column));
  }
}

bool RowsReader::Read() {
  if (currentRow + 1 >= RowCount()) return false;
  ++currentRow;
  return true;
}

const SqlValue& RowsReader::GetObject(Column column) const {
  if (currentRow < 0 || currentRow >= RowCount()) throw DatabaseError("there is no row to read");
  const std::vector<SqlValue>& row = data[static_cast<size_t>(currentRow)];
  size_t index = static_cast<size_t>(column.index);
  if (!column.name.empty()) index = static_cast<size_t>(std::ranges::find(columns, column.name) - columns.begin());
  if (index >= row.size())
    throw DatabaseError(column.name.empty() ? Str("a row has no column ", column.index)
                                            : Str("a row has no column named ", column.name));
  return row[index];
}

// ---------------------------------------------------------------- conversions

template <class T>
T RowsReader::Integer(Column column) const {
  const SqlValue& value = GetObject(column);
  if (const auto* number = std::get_if<int64_t>(&value); number && std::in_range<T>(*number))
    return static_cast<T>(*number);
  if (const auto* number = std::get_if<double>(&value)) {
    // The limits as doubles: the upper one may be rounded up, so it is left out together with its fractions.
    constexpr double END = static_cast<double>(std::numeric_limits<T>::max() / 2 + 1) * 2;
    const double whole = std::trunc(*number);
    if (whole >= static_cast<double>(std::numeric_limits<T>::min()) && whole < END) return static_cast<T>(whole);
  }
  if (const auto* text = std::get_if<std::string>(&value))
    if (const auto number = engine::ParseNumber<T>(*text)) return *number;
  CantBe("whole number of that size");
}
template int8_t RowsReader::Integer(Column) const;
template uint8_t RowsReader::Integer(Column) const;
template int16_t RowsReader::Integer(Column) const;
template uint16_t RowsReader::Integer(Column) const;
template int32_t RowsReader::Integer(Column) const;
template uint32_t RowsReader::Integer(Column) const;
template int64_t RowsReader::Integer(Column) const;
template uint64_t RowsReader::Integer(Column) const;

double RowsReader::GetDouble(Column column) const {
  const SqlValue& value = GetObject(column);
  if (const auto* number = std::get_if<int64_t>(&value)) return static_cast<double>(*number);
  if (const auto* number = std::get_if<double>(&value)) return *number;
  if (const auto* text = std::get_if<std::string>(&value))
    if (const auto number = engine::ParseNumber<double>(*text)) return *number;
  CantBe("number");
}

bool RowsReader::GetBoolean(Column column) const {
  if (const auto* text = std::get_if<std::string>(&GetObject(column))) {
    const std::string word = engine::ToLower(engine::Trim(*text));
    if (word == "true" || word == "false") return word == "true";
  }
  return GetDouble(column) != 0;
}

char16_t RowsReader::GetChar(Column column) const {
  if (const auto* text = std::get_if<std::string>(&GetObject(column)))
    if (const std::u16string units = engine::ToUtf16(*text); units.size() == 1) return units[0];
  return Integer<uint16_t>(column);
}

std::string RowsReader::GetString(Column column) const {
  const SqlValue& value = GetObject(column);
  if (const auto* text = std::get_if<std::string>(&value)) return *text;
  if (const auto* number = std::get_if<int64_t>(&value)) return Str(*number);
  if (const auto* number = std::get_if<double>(&value)) return Str(*number);
  if (const auto* time = std::get_if<DateTime>(&value)) return ToText(*time);
  if (const auto* blob = std::get_if<Blob>(&value)) return {blob->begin(), blob->end()};
  return {};
}

const Blob& RowsReader::GetBlob(Column column) const {
  if (const auto* blob = std::get_if<Blob>(&GetObject(column))) return *blob;
  CantBe("blob");
}

// ---------------------------------------------------------------- times

std::string ToText(const DateTime& time) {
  return engine::Format("{0:D4}-{1:D2}-{2:D2} {3:D2}:{4:D2}:{5:D2}", int{time.year}, int{time.month}, int{time.day},
                        int{time.hour}, int{time.minute}, int{time.second});
}

std::optional<DateTime> ToDateTime(const std::string& text) {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, read = 0;
  const int found = std::sscanf(text.c_str(), "%4d-%2d-%2d%n%*1[ T]%2d:%2d:%2d%n", &year, &month, &day, &read, &hour,
                                &minute, &second, &read);
  const bool isWhole = (found == 3 || found == 6) && (static_cast<size_t>(read) == text.size() || text[read] == '.');
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                                         std::chrono::day(static_cast<unsigned>(day))};
  if (!isWhole || !date.ok() || std::min({hour, minute, second}) < 0 || hour > 23 || minute > 59 || second > 59)
    return std::nullopt;
  const auto byte = [](int number) { return static_cast<uint8_t>(number); };
  return DateTime{static_cast<int16_t>(year), byte(month), byte(day), byte(hour), byte(minute), byte(second)};
}

DateTime SQLiteRowsReader::GetDateTime(Column column) const {
  if (const auto* time = std::get_if<DateTime>(&GetObject(column))) return *time;
  CantBe("date-time");
}

DateTime MySQLRowsReader::GetDateTime(Column column) const {
  const SqlValue& value = GetObject(column);
  if (const auto* time = std::get_if<DateTime>(&value)) return *time;
  if (const auto* text = std::get_if<std::string>(&value))
    if (const auto time = ToDateTime(*text)) return *time;
  CantBe("date-time");
}

}  // namespace Kalvora::MMO
