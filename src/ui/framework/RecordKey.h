// By what a record is known again after its list has changed: its id, whatever that is called. Of a pair the first
// counts, of a pointer what it leads to. Empty: it can't be known again.
#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "engine/base/Text.h"

namespace Kalvora {

template <class Record>
std::string RecordKey(const Record& record) {
  static_assert(sizeof(Record) > 0, "include the header of the record that is listed");
  if constexpr (std::convertible_to<const Record&, std::string_view>) return std::string(std::string_view(record));
  else if constexpr (std::integral<Record>) return engine::Str(record);
  else if constexpr (requires { engine::Str(record.Id()); }) return engine::Str(record.Id());
  else if constexpr (requires { engine::Str(record.id); }) return engine::Str(record.id);
  else if constexpr (requires { engine::Str(record.objectId); }) return engine::Str(record.objectId);
  else if constexpr (requires { engine::Str(record.dataId); }) return engine::Str(record.dataId);
  else if constexpr (requires { record.first; }) return RecordKey(record.first);
  else if constexpr (requires { *record, static_cast<bool>(record); }) return record ? RecordKey(*record) : "";
  else return "";
}

}  // namespace Kalvora
