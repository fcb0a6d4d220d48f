// How save files hold lists and the engine's values, as named members: "skills_Count", "skills_[0]", "skills_[1]" ...
#pragma once

#include <expected>

#include "core/Names.h"
#include "engine/data/SaveRecords.h"

namespace Kalvora {

class SerializationInfoExtension {
 public:
  using List = std::vector<engine::SaveValue>;
  static void AddListValue(engine::SaveRecord& record, const std::string& name, const List& list);
  // Empty for a list that the record lacks; the reason when it lacks one of its entries. Older files hold a list as one
  // member.
  static std::expected<List, std::string> GetListValue(const engine::SaveRecord& record, const std::string& name);
};

// Vectors, with fractions and without, rotations and colours as records of their numbers.
class EngineValueRecords {
 public:
  template <class Value>
  static std::shared_ptr<engine::SaveRecord> Write(const Value& value);
  template <class Value>
  // False leaves the value as it is: the record lacks a member.
  static bool Read(const engine::SaveRecord& record, Value& value);
};

}  // namespace Kalvora
