#include "core/SaveRecordLists.h"

#include <array>

#include "engine/base/Text.h"

namespace Kalvora {

using engine::SaveRecord;

// ---------------------------------------------------------------- lists

static std::string EntryName(const std::string& list, size_t index) { return engine::Str(list, "_[", index, "]"); }

void SerializationInfoExtension::AddListValue(SaveRecord& record, const std::string& name, const List& list) {
  record.Add(name + "_Count", static_cast<int32_t>(list.size()));
  for (size_t i = 0; i < list.size(); ++i) record.Add(EntryName(name, i), list[i]);
}

std::expected<SerializationInfoExtension::List, std::string> SerializationInfoExtension::GetListValue(
    const SaveRecord& record, const std::string& name) {
  List list;
  if (const auto* count = record.Get<int32_t>(name + "_Count")) {
    for (size_t i = 0; static_cast<int64_t>(i) < *count; ++i) {
      const engine::SaveValue* entry = record.Find(EntryName(name, i));
      if (!entry) return std::unexpected(engine::Str("there is no ", EntryName(name, i), " in a ", record.TypeName()));
      list.push_back(*entry);
    }
    return list;
  }
  if (const auto* records = record.Get<engine::SaveRecordList>(name)) list.assign(records->begin(), records->end());
  if (const auto* numbers = record.Get<std::vector<int32_t>>(name)) list.assign(numbers->begin(), numbers->end());
  return list;
}

// ---------------------------------------------------------------- the engine's values

template <class Number>
struct Part {
  const char* name;
  Number* number;
};
static auto Parts(Color& c) { return std::array{Part{"r", &c.r}, Part{"g", &c.g}, Part{"b", &c.b}, Part{"a", &c.a}}; }
static auto Parts(Quaternion& q) {
  return std::array{Part{"x", &q.x}, Part{"y", &q.y}, Part{"z", &q.z}, Part{"w", &q.w}};
}
static auto Parts(Vector2& v) { return std::array{Part{"x", &v.x}, Part{"y", &v.y}}; }
static auto Parts(Vector3& v) { return std::array{Part{"x", &v.x}, Part{"y", &v.y}, Part{"z", &v.z}}; }
static auto Parts(engine::Vector4& v) {
  return std::array{Part{"x", &v.x}, Part{"y", &v.y}, Part{"z", &v.z}, Part{"w", &v.w}};
}
static auto Parts(engine::Vector2Int& v) { return std::array{Part{"x", &v.x}, Part{"y", &v.y}}; }
static auto Parts(engine::Vector3Int& v) { return std::array{Part{"x", &v.x}, Part{"y", &v.y}, Part{"z", &v.z}}; }

template <class Value>
std::shared_ptr<SaveRecord> EngineValueRecords::Write(const Value& value) {
  auto record = std::make_shared<SaveRecord>(engine::Str("Kalvora.", engine::detail::TypeName<Value>()));
  Value copy = value;
  for (const auto& [name, number] : Parts(copy)) record->Add(name, *number);
  return record;
}

template <class Value>
bool EngineValueRecords::Read(const SaveRecord& record, Value& value) {
  Value read;
  for (const auto& [name, number] : Parts(read)) {
    const auto* stored = record.Get<std::remove_pointer_t<decltype(number)>>(name);
    if (!stored) return false;
    *number = *stored;
  }
  value = read;
  return true;
}

template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const Color&);
template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const Quaternion&);
template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const Vector2&);
template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const Vector3&);
template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const engine::Vector2Int&);
template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const engine::Vector3Int&);
template std::shared_ptr<SaveRecord> EngineValueRecords::Write(const engine::Vector4&);
template bool EngineValueRecords::Read(const SaveRecord&, Color&);
template bool EngineValueRecords::Read(const SaveRecord&, Quaternion&);
template bool EngineValueRecords::Read(const SaveRecord&, Vector2&);
template bool EngineValueRecords::Read(const SaveRecord&, Vector3&);
template bool EngineValueRecords::Read(const SaveRecord&, engine::Vector2Int&);
template bool EngineValueRecords::Read(const SaveRecord&, engine::Vector3Int&);
template bool EngineValueRecords::Read(const SaveRecord&, engine::Vector4&);

}  // namespace Kalvora
