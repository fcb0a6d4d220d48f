// By what a record is known again after its list has changed: its id, whatever that is called, as a number. Of a pair
// the first counts, of a pointer what it leads to. 0: it can't be known again.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <string_view>

namespace Kalvora {

template <class Record>
uint64_t RecordKey(const Record& record) {
  static_assert(sizeof(Record) > 0, "include the header of the record that is listed");
  if constexpr (std::integral<Record>) return static_cast<uint64_t>(record) ^ 0x9e3779b97f4a7c15;  // 0 is an id as well
  else if constexpr (std::convertible_to<const Record&, std::string_view>) {
    const std::string_view text = record;
    return text.empty() ? 0 : std::hash<std::string_view>()(text);
  } else if constexpr (requires { RecordKey(record.Id()); }) return RecordKey(record.Id());
  else if constexpr (requires { RecordKey(record.id); }) return RecordKey(record.id);
  else if constexpr (requires { RecordKey(record.objectId); }) return RecordKey(record.objectId);
  else if constexpr (requires { RecordKey(record.dataId); }) return RecordKey(record.dataId);
  else if constexpr (requires { record.first; }) return RecordKey(record.first);
  else if constexpr (requires { *record, static_cast<bool>(record); }) return record ? RecordKey(*record) : 0;
  else return 0;
}

}  // namespace Kalvora
