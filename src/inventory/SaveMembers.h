// Writes and reads the members of a saved record. Both are called alike, so that one list of members serves both ways:
//
//   member("amount", item.amount);              must be there
//   member.Optional("ammo", item.ammo);         keeps its default when a file lacks it
//   member.Optional([&] { ... });               several of which the first that is missing ends the reading
//   member.WhenRead([&] { ... });               mends what was read
//
// A member is a number, a text, an enum, a vector or rotation, a record with a SerializationSurrogate, or a list of
// those.
#pragma once

#include <cmath>

#include "character/IPlayerCharacterData.h"
#include "core/SaveRecordLists.h"
#include "inventory/SerializationSurrogates.h"

namespace Kalvora::SaveMembers {

using engine::SaveRecord;

// A value of a character that is read and written by methods.
template <auto Get, auto Set>
struct Property {
  IPlayerCharacterData& character;
  using Type = std::decay_t<decltype((std::declval<IPlayerCharacterData&>().*Get)())>;
};

template <class Value>
constexpr bool isEngineValue = std::is_same_v<Value, Vector3> || std::is_same_v<Value, Quaternion>;
template <class Value>
constexpr bool isPlain = std::is_constructible_v<engine::SaveValue, std::in_place_type_t<Value>, Value>;

class Writer {
 public:
  explicit Writer(SaveRecord& to) : to_(to) {}

  template <class Value>
  void operator()(const char* name, const Value& value) {
    to_.Add(name, ToValue(value));
  }
  template <auto Get, auto Set>
  void operator()(const char* name, Property<Get, Set> property) {
    to_.Add(name, ToValue((property.character.*Get)()));
  }
  template <class Record>
    requires(!isPlain<std::vector<Record>>)
  void operator()(const char* name, const std::vector<Record>& list) {
    AddList(name, list);
  }
  template <class Record>
  void operator()(const char* name, const RecordList<Record>& list) {
    AddList(name, list);
  }
  void Optional(const auto& members) { members(); }
  void Optional(const char* name, auto&& value) { (*this)(name, value); }
  void WhenRead(const auto&) {}

 private:
  template <class Value>
  static engine::SaveValue ToValue(const Value& value) {
    if constexpr (std::is_enum_v<Value>) return static_cast<std::underlying_type_t<Value>>(value);
    else if constexpr (isPlain<Value>) return engine::SaveValue(std::in_place_type<Value>, value);
    else if constexpr (isEngineValue<Value>) return EngineValueRecords::Write(value);
    else return ToSaveRecord(value);
  }
  template <class Record>
  static engine::SaveValue ToValue(const std::shared_ptr<Record>& record) {
    return ToSaveRecord(record ? *record : Record());
  }
  void AddList(const char* name, const auto& list) {
    SerializationInfoExtension::List values;
    values.reserve(static_cast<size_t>(std::ranges::distance(list)));
    for (const auto& each : list) values.push_back(ToValue(each));
    SerializationInfoExtension::AddListValue(to_, name, values);
  }

  SaveRecord& to_;
};

// The first member that is missing, or something else, ends the reading of its record; an Optional group only that of
// the group.
class Reader {
 public:
  explicit Reader(const SaveRecord& from) : from_(from) {}
  std::string& Problem() { return problem_; }

  template <class Value>
  void operator()(const char* name, Value& value) {
    if (!problem_.empty()) return;
    const engine::SaveValue* saved = from_.Find(name);
    if (!saved || !FromValue(*saved, value)) Miss(name);
  }
  template <auto Get, auto Set>
  void operator()(const char* name, Property<Get, Set> property) {
    typename Property<Get, Set>::Type value{};
    (*this)(name, value);
    if (problem_.empty()) (property.character.*Set)(std::move(value));
  }
  template <class Record>
    requires(!isPlain<std::vector<Record>>)
  void operator()(const char* name, std::vector<Record>& list) {
    ReadList(name, list);
  }
  template <class Record>
  void operator()(const char* name, RecordList<Record>& list) {
    std::vector<Record> read;
    ReadList(name, read);
    if (problem_.empty()) list.Assign(std::move(read));
  }
  void Optional(const auto& members) {
    if (!problem_.empty()) return;
    members();
    problem_.clear();
  }
  void Optional(const char* name, auto&& value) {
    Optional([&] { (*this)(name, value); });
  }
  void WhenRead(const auto& then) {
    if (problem_.empty()) then();
  }

 private:
  void Miss(const char* name) {
    if (problem_.empty()) problem_ = engine::Str("a ", from_.TypeName(), " lacks its ", name);
  }

  template <class Value>
  bool FromValue(const engine::SaveValue& saved, Value& value) {
    if constexpr (std::is_enum_v<Value>) {
      const auto* number = std::get_if<std::underlying_type_t<Value>>(&saved);
      if (number) value = static_cast<Value>(*number);
      return number;
    } else if constexpr (isPlain<Value>) {
      // What an older version left out is null: an empty text, no numbers.
      if (std::holds_alternative<std::monostate>(saved)) return !std::is_arithmetic_v<Value>;
      const auto* found = std::get_if<Value>(&saved);
      if (found) value = *found;
      if constexpr (std::is_same_v<Value, float>) value = std::isfinite(value) ? value : 0;
      return found;
    } else {
      const auto* record = std::get_if<std::shared_ptr<SaveRecord>>(&saved);
      return record && *record && FromRecord(**record, value);
    }
  }
  template <class Record>
  bool FromValue(const engine::SaveValue& saved, std::shared_ptr<Record>& record) {
    record = std::make_shared<Record>();
    return std::holds_alternative<std::monostate>(saved) || FromValue(saved, *record);
  }
  template <class Value>
  bool FromRecord(const SaveRecord& record, Value& value) {
    if constexpr (isEngineValue<Value>) {
      if (!EngineValueRecords::Read(record, value)) return false;
      // Nothing stands nowhere.
      if (!std::isfinite(engine::Dot(value, value))) value = {};
      return true;
    } else {
      problem_ = FromSaveRecord(record, value);
      return problem_.empty();
    }
  }
  template <class Record>
  void ReadList(const char* name, std::vector<Record>& list) {
    if (!problem_.empty()) return;
    const auto values = SerializationInfoExtension::GetListValue(from_, name);
    if (!values) {
      problem_ = values.error();
      return;
    }
    for (const engine::SaveValue& value : *values)
      if (!FromValue(value, list.emplace_back())) return Miss(name);
  }

  const SaveRecord& from_;
  std::string problem_;
};

}  // namespace Kalvora::SaveMembers
