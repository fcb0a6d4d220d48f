#include <unordered_map>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/data/Bytes.h"
#include "engine/data/SaveFormat.h"
#include "engine/data/SaveRecords.h"

namespace engine {
namespace {

using namespace save;
using IntList = std::vector<int32_t>;
using IntMap = OrderedMap<int32_t, int32_t>;

constexpr std::string_view INT =
    "System.Int32, mscorlib, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089";
std::string Generic(std::string_view type, std::string_view arguments) {
  return Str("System.Collections.Generic.", type, "[[", arguments, "]]");
}
const std::string INT_LIST_NAME = Generic("List`1", INT);
const std::string INT_MAP_NAME = Generic("Dictionary`2", Str(INT, "],[", INT));
const std::string INT_PAIR_NAME = Generic("KeyValuePair`2", Str(INT, "],[", INT));
const std::string INT_COMPARER_NAME = Generic("GenericEqualityComparer`1", INT);

struct MemberType {
  Holds holds;
  NumberType number = NumberType::None;
  std::string className = {};
};
struct Member {
  std::string_view name;
  MemberType type;
};

// Objects inside others are referred to and follow later, one after the other: however a graph is nested, no step calls
// itself.
class SaveWriter {
 public:
  std::vector<uint8_t> Write(const SaveRecord& root, std::string_view libraryName) {
    library_ = libraryName;
    Start(Kind::Header);
    out_.Write(IdOf(root));
    for (const int32_t value : {-1, 1, 0}) out_.Write(value);
    Start(Kind::Library);
    out_.Write(libraryId_ = ++lastId_);
    Text(library_);
    for (size_t i = 0; i < waiting_.size(); ++i) {
      const auto [id, object] = waiting_[i];
      std::visit([&](const auto* o) { Object(id, *o); }, object);
    }
    Start(Kind::End);
    const uint64_t checksum = Checksum(out_.Bytes());
    out_.Write(CHECKSUM_MARK);
    out_.Write(checksum);
    return out_.Take();
  }

 private:
  // ---- the objects

  void Object(int32_t id, const SaveRecord& record) {
    std::vector<Member> members;
    for (const auto& [name, value] : record.Members())
      members.push_back({name, std::visit([&](const auto& v) { return TypeOf(v); }, value)});
    Class(Kind::Class, id, record.TypeName(), members);
    for (const auto& [name, value] : record.Members()) std::visit([&](const auto& v) { Value(v); }, value);
  }

  void Object(int32_t id, const IntList& list) {
    const int32_t items = List(id, INT_LIST_NAME, {Holds::Numbers, NumberType::Int32}, list.size());
    Start(Kind::Numbers);
    out_.Write(items);
    out_.Write(static_cast<int32_t>(list.size()));
    out_.Write(NumberType::Int32);
    for (const int32_t number : list) out_.Write(number);
  }

  void Object(int32_t id, const SaveRecordList& list) {
    const std::string name = ElementName(list);
    const int32_t items = List(id, ListName(list), {Holds::Class, {}, name + "[]"}, list.size());
    Array(items, list.size(), {Holds::Class, {}, name});
    for (const auto& record : list) Value(record);
  }

  void Object(int32_t id, const IntMap& map) {
    const int32_t comparer = ++lastId_, pairs = ++lastId_;
    const MemberType number = {Holds::Number, NumberType::Int32};
    std::vector<Member> members = {
        {"Version", number}, {"Comparer", {Holds::SystemClass, {}, INT_COMPARER_NAME}}, {"HashSize", number}};
    if (!map.Empty()) members.push_back({"KeyValuePairs", {Holds::SystemClass, {}, INT_PAIR_NAME + "[]"}});
    Class(Kind::SystemClass, id, INT_MAP_NAME, members);
    out_.Write(int32_t{0});
    Reference(comparer);
    out_.Write(static_cast<int32_t>(map.Count()));
    if (!map.Empty()) Reference(pairs);

    Class(Kind::SystemClass, comparer, INT_COMPARER_NAME, {});
    if (map.Empty()) return;
    Array(pairs, map.Count(), {Holds::SystemClass, {}, INT_PAIR_NAME});
    for (const auto& [key, value] : map) {
      const int32_t pair = -++lastId_;  // values that can't be referenced have negative ids
      Class(Kind::SystemClass, pair, INT_PAIR_NAME, {{"key", number}, {"value", number}});
      out_.Write(key);
      out_.Write(value);
    }
  }

  // ---- values inside an object

  static MemberType TypeOf(std::monostate) { return {Holds::Object}; }
  static MemberType TypeOf(bool) { return {Holds::Number, NumberType::Bool}; }
  static MemberType TypeOf(uint8_t) { return {Holds::Number, NumberType::Byte}; }
  static MemberType TypeOf(int16_t) { return {Holds::Number, NumberType::Int16}; }
  static MemberType TypeOf(int32_t) { return {Holds::Number, NumberType::Int32}; }
  static MemberType TypeOf(int64_t) { return {Holds::Number, NumberType::Int64}; }
  static MemberType TypeOf(float) { return {Holds::Number, NumberType::Float}; }
  static MemberType TypeOf(const std::string&) { return {Holds::Text}; }
  static MemberType TypeOf(const std::shared_ptr<SaveRecord>& record) {
    return record ? MemberType{Holds::Class, {}, record->TypeName()} : MemberType{Holds::Object};
  }
  static MemberType TypeOf(const IntList&) { return {Holds::SystemClass, {}, INT_LIST_NAME}; }
  static MemberType TypeOf(const IntMap&) { return {Holds::SystemClass, {}, INT_MAP_NAME}; }
  MemberType TypeOf(const SaveRecordList& list) const { return {Holds::SystemClass, {}, ListName(list)}; }

  void Value(std::monostate) { Start(Kind::Null); }
  void Value(const PlainNumber auto& number) { out_.Write(number); }
  void Value(const std::string& text) {
    Start(Kind::Text);
    out_.Write(++lastId_);
    Text(text);
  }
  void Value(const std::shared_ptr<SaveRecord>& record) {
    if (record) Reference(IdOf(*record));
    else Start(Kind::Null);
  }
  void Value(const auto& list) {
    waiting_.emplace_back(++lastId_, &list);
    Reference(lastId_);
  }

  // ---- parts of records

  void Start(Kind kind) { out_.Write(kind); }
  void Reference(int32_t id) {
    Start(Kind::Reference);
    out_.Write(id);
  }
  void Text(std::string_view text) { Text(out_, text); }
  static void Text(ByteWriter& out, std::string_view text) {
    size_t length = text.size();
    for (; length >= 0x80; length >>= 7) out.Write(static_cast<uint8_t>(length | 0x80));
    out.Write(static_cast<uint8_t>(length));
    out.WriteBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
  }

  // Writes names and types where no earlier record has the same.
  void Class(Kind kind, int32_t id, std::string_view name, const std::vector<Member>& members) {
    shape_.Clear();
    Text(shape_, name);
    shape_.Write(static_cast<int32_t>(members.size()));
    for (const Member& member : members) Text(shape_, member.name);
    for (const Member& member : members) shape_.Write(member.type.holds);
    for (const Member& member : members) TypeDetails(shape_, member.type);
    if (kind == Kind::Class) shape_.Write(libraryId_);
    const std::string_view shape(reinterpret_cast<const char*>(shape_.Bytes().data()), shape_.Size());
    const auto [known, isNew] = shapes_.try_emplace(std::string(shape), id);
    Start(isNew ? kind : Kind::ClassWithId);
    out_.Write(id);
    if (isNew) out_.WriteBytes(shape_.Bytes());
    else out_.Write(known->second);
  }
  void TypeDetails(ByteWriter& out, const MemberType& type) const {
    if (type.number != NumberType::None) out.Write(type.number);
    if (!type.className.empty()) Text(out, type.className);
    if (type.holds == Holds::Class) out.Write(libraryId_);
  }

  // Writes a list's own record and gives the id of the array that must follow.
  int32_t List(int32_t id, std::string_view name, MemberType items, size_t size) {
    const MemberType number = {Holds::Number, NumberType::Int32};
    Class(Kind::SystemClass, id, name, {{"_items", std::move(items)}, {"_size", number}, {"_version", number}});
    Reference(++lastId_);
    out_.Write(static_cast<int32_t>(size));
    out_.Write(int32_t{0});
    return lastId_;
  }
  void Array(int32_t id, size_t length, const MemberType& elements) {
    Start(Kind::Array);
    out_.Write(id);
    out_.Write(uint8_t{0});
    out_.Write(int32_t{1});
    out_.Write(static_cast<int32_t>(length));
    out_.Write(elements.holds);
    TypeDetails(out_, elements);
  }
  static std::string ElementName(const SaveRecordList& list) {
    return list.empty() || !list[0] ? "System.Object" : list[0]->TypeName();
  }
  std::string ListName(const SaveRecordList& list) const {
    return Generic("List`1", Str(ElementName(list), ", ", library_));
  }

  int32_t IdOf(const SaveRecord& record) {
    const auto [known, isNew] = ids_.try_emplace(&record, lastId_ + 1);
    if (isNew) waiting_.emplace_back(++lastId_, &record);
    return known->second;
  }

  ByteWriter out_, shape_;
  std::string_view library_;
  int32_t lastId_ = 0, libraryId_ = 0;
  std::vector<std::pair<int32_t, std::variant<const SaveRecord*, const IntList*, const IntMap*, const SaveRecordList*>>>
      waiting_;
  std::unordered_map<const SaveRecord*, int32_t> ids_;
  std::unordered_map<std::string, int32_t> shapes_;  // names and types as written -> the record that has them
};

}  // namespace

std::vector<uint8_t> WriteSaveRecords(const SaveRecord& root, std::string_view libraryName) {
  return SaveWriter().Write(root, libraryName);
}

bool WriteSaveFile(const std::filesystem::path& path, const SaveRecord& root) {
  const std::vector<uint8_t> bytes = WriteSaveRecords(root);
  return ReplaceFile(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

}  // namespace engine
