#include <algorithm>
#include <deque>
#include <optional>
#include <unordered_map>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/base/Utf8.h"
#include "engine/data/Bytes.h"
#include "engine/data/SaveFormat.h"
#include "engine/data/SaveRecords.h"

namespace engine {
namespace {

using namespace save;

constexpr int MAX_DEPTH = 100;

// A crafted file can refer to one long text, or list, or record a million times, and the program makes something of
// each. All of it, each time it is met, may take so many times the file's size; real files stay below half of that.
constexpr size_t MAX_GROWTH = 64, SMALL = 1 << 16;  // bytes that any file may take
constexpr size_t RECORD_BYTES = sizeof(SaveRecord) + 2 * sizeof(void*);
constexpr size_t MEMBER_BYTES = sizeof(OrderedMap<std::string, SaveValue>::Entry) + 2 * sizeof(uint32_t);

// What the file holds, as it stands there. References are followed when the whole file is read, since they may lead
// forward.
struct Node;
struct Reference {
  int32_t id;
};
using Cell = std::variant<std::monostate, bool, uint8_t, int16_t, int32_t, int64_t, float, Reference, Node*>;

struct Shape {  // the names and types that several records share
  bool isSystem = false;
  std::string typeName;
  struct Member {
    std::string name;
    Holds holds;
    NumberType number;
  };
  std::vector<Member> members;
};
struct Members {
  const Shape* shape;
  std::vector<Cell> values;
  std::shared_ptr<SaveRecord> record;  // once made
  size_t bytes = 0;                    // that it takes with all below it
  int height = 0;                      // levels below it, itself included
};
struct Elements {
  int32_t length = 0;
  std::vector<Cell> values;  // those that are not null
};
struct Node {
  std::variant<std::string, std::vector<int32_t>, Elements, Members> content;
};

class SaveReader {
 public:
  explicit SaveReader(std::span<const uint8_t> bytes)
      : in_(bytes), bytes_(bytes), mayCopy_(SMALL + bytes.size() * MAX_GROWTH) {}

  std::expected<std::shared_ptr<SaveRecord>, std::string> Read() {
    SaveValue root;
    int height = 0;
    if (!ReadFile()) {
      return std::unexpected(in_.Failed() ? "it ends too early" : Str(error_, ", before byte ", At()));
    }
    if (!Make(Reference{rootId_}, 0, root, height)) return std::unexpected(error_);
    if (auto* record = std::get_if<std::shared_ptr<SaveRecord>>(&root)) return std::move(*record);
    return std::unexpected("its root is no record");
  }

 private:
  bool Fail(std::string reason) {
    error_ = std::move(reason);
    return false;
  }

  size_t At() const { return bytes_.size() - in_.Left(); }

  // ---- first the records, in file order

  bool ReadFile() {
    if (in_.Read<Kind>() != Kind::Header) return Fail("it is no save file");
    rootId_ = in_.Read<int32_t>();
    in_.Read<int32_t>();
    if (in_.Read<int32_t>() != 1 || in_.Read<int32_t>() != 0) return Fail("it has an unknown version");
    for (;;) {
      const Kind kind = in_.Read<Kind>();
      if (in_.Failed()) return false;
      if (kind == Kind::End) return IsWhole();
      if (kind == Kind::Library) SkipLibrary();
      else if (!ReadObject(kind, 0)) return false;
    }
  }

  bool IsWhole() {
    const uint64_t checksum = Checksum(bytes_.first(At()));
    const bool hasOne = in_.Left() >= sizeof(CHECKSUM_MARK) + sizeof(checksum) && in_.Read<uint32_t>() == CHECKSUM_MARK;
    return !hasOne || in_.Read<uint64_t>() == checksum || Fail("its checksum is another one");
  }

  void SkipLibrary() {
    in_.Read<int32_t>();
    ReadText();
  }

  // A record that others can refer to. Null when it is none or broken.
  Node* ReadObject(Kind kind, int depth) {
    if (depth > MAX_DEPTH) return Fail("its records are nested too deeply"), nullptr;
    const auto id = in_.Read<int32_t>();
    Node& node = nodes_.emplace_back();
    if (!ids_.try_emplace(id, &node).second) return Fail(Str("two records have the id ", id)), nullptr;
    bool worked = false;
    switch (kind) {
      case Kind::Text:
        node.content = ReadText(), worked = true;
        break;
      case Kind::Numbers:
        worked = ReadNumbers(node.content.emplace<std::vector<int32_t>>());
        break;
      case Kind::Array:
        worked = ReadArray(node.content.emplace<Elements>(), depth);
        break;
      case Kind::Objects:
        worked = ReadElements(in_.Read<int32_t>(), node.content.emplace<Elements>(), depth);
        break;
      case Kind::Class:
      case Kind::SystemClass:
      case Kind::ClassWithId:
        worked = ReadMembers(kind, id, node.content.emplace<Members>(), depth);
        break;
      default:
        Fail(Str("there is a record of the unknown kind ", static_cast<int>(kind)));
    }
    return worked && !in_.Failed() ? &node : nullptr;
  }

  bool ReadNumbers(std::vector<int32_t>& out) {
    const int32_t length = in_.ReadCount(1);
    if (in_.Read<NumberType>() != NumberType::Int32) return Fail("it has an array of an unknown type");
    if (in_.CheckCount(length, sizeof(int32_t)) > 0) out.resize(static_cast<size_t>(length));
    for (int32_t& number : out) number = in_.Read<int32_t>();
    return true;
  }

  bool ReadArray(Elements& out, int depth) {
    if (in_.Read<uint8_t>() != 0 || in_.Read<int32_t>() != 1) return Fail("it has an array of an unknown shape");
    const auto length = in_.Read<int32_t>();
    const auto holds = in_.Read<Holds>();
    if (holds == Holds::Number || holds == Holds::Numbers) return Fail("it has an array of an unknown type");
    NumberType none;
    return ReadTypeDetails(holds, none) && ReadElements(length, out, depth);
  }

  bool ReadElements(int32_t length, Elements& out, int depth) {
    out.length = length;
    for (int64_t at = 0; at < length;) {
      const Kind kind = in_.Read<Kind>();
      if (in_.Failed()) return false;
      if (kind == Kind::NullRun || kind == Kind::ShortNullRun) {
        const int32_t nulls = kind == Kind::NullRun ? in_.Read<int32_t>() : in_.Read<uint8_t>();
        if (nulls <= 0 || nulls > length - at) return Fail("an array has an impossible length");
        at += nulls;
        continue;
      }
      Cell value;
      if (!ReadValue(kind, value, depth)) return false;
      if (value.index() != 0) out.values.push_back(value);
      ++at;
    }
    return true;
  }

  bool ReadMembers(Kind kind, int32_t id, Members& out, int depth) {
    if (kind == Kind::ClassWithId) {
      const auto known = shapes_.find(in_.Read<int32_t>());
      if (known == shapes_.end()) return Fail("a record has the type of one that was not seen before");
      out.shape = &known->second;
    } else {
      Shape& shape = shapes_[id];
      if (!ReadShape(kind, shape)) return false;
      out.shape = &shape;
    }
    for (const Shape::Member& member : out.shape->members) {
      Cell value;
      const bool isPlain = member.holds == Holds::Number;
      if (!(isPlain ? ReadNumber(member.number, value) : ReadValue(in_.Read<Kind>(), value, depth))) return false;
      out.values.push_back(value);
    }
    return true;
  }

  bool ReadShape(Kind kind, Shape& out) {
    out.isSystem = kind == Kind::SystemClass;
    out.typeName = ReadText();
    out.members.resize(static_cast<size_t>(in_.ReadCount(2)));  // each has at least an empty name and a type
    for (Shape::Member& member : out.members) member.name = ReadText();
    for (Shape::Member& member : out.members) member.holds = in_.Read<Holds>();
    for (Shape::Member& member : out.members)
      if (!ReadTypeDetails(member.holds, member.number)) return false;
    if (!out.isSystem) in_.Read<int32_t>();
    return !in_.Failed();
  }

  bool ReadTypeDetails(Holds holds, NumberType& number) {
    if (holds > Holds::Numbers) return Fail("a value has an unknown type");
    number = holds == Holds::Number || holds == Holds::Numbers ? in_.Read<NumberType>() : NumberType::None;
    if (holds == Holds::SystemClass || holds == Holds::Class) ReadText();
    if (holds == Holds::Class) in_.Read<int32_t>();
    return true;
  }

  bool ReadValue(Kind kind, Cell& out, int depth) {
    for (; kind == Kind::Library; kind = in_.Read<Kind>()) SkipLibrary();
    if (in_.Failed()) return false;
    if (kind == Kind::Null) return true;
    if (kind == Kind::Reference) return out = Reference{in_.Read<int32_t>()}, true;
    if (kind == Kind::Number) return ReadNumber(in_.Read<NumberType>(), out);
    Node* node = ReadObject(kind, depth + 1);
    out = node;
    return node != nullptr;
  }

  bool ReadNumber(NumberType type, Cell& out) {
    switch (type) {
      case NumberType::Bool:
        out = in_.Read<bool>();
        break;
      case NumberType::Byte:
        out = in_.Read<uint8_t>();
        break;
      case NumberType::Int16:
        out = in_.Read<int16_t>();
        break;
      case NumberType::Int32:
        out = in_.Read<int32_t>();
        break;
      case NumberType::Int64:
        out = in_.Read<int64_t>();
        break;
      case NumberType::Float:
        out = in_.Read<float>();
        break;
      default:
        return Fail(Str("it has a number of the unknown type ", static_cast<int>(type)));
    }
    return !in_.Failed();
  }

  std::string ReadText() {
    uint32_t length = 0;
    for (int shift = 0;; shift += 7) {
      const auto byte = in_.Read<uint8_t>();
      length |= (byte & 0x7Fu) << shift;
      if (byte < 0x80) break;
      if (shift == 28) return in_.Fail(), std::string();
    }
    const std::span<const uint8_t> bytes = in_.ReadBytes(length);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return ValidUtf8Length(text) == text.size() ? std::string(text) : MendUtf8(text);
  }

  // ---- then the values they stand for, from the root on

  bool Copies(size_t bytes) {
    if (bytes > mayCopy_) return Fail("its references make more of it than any real file");
    mayCopy_ -= bytes;
    return true;
  }

  bool Make(const Cell& cell, int depth, SaveValue& out, int& height) {
    return std::visit(
        [&]<class T>(const T& value) {
          if constexpr (std::is_same_v<T, Node*>) {
            return Make(*value, depth, out, height);
          } else if constexpr (std::is_same_v<T, Reference>) {
            const auto found = ids_.find(value.id);
            return found == ids_.end() ? Fail(Str("the record ", value.id, " is missing"))
                                       : Make(*found->second, depth, out, height);
          } else {
            out = value;
            return true;
          }
        },
        cell);
  }

  bool Make(Node& node, int depth, SaveValue& out, int& height) {
    if (const auto* text = std::get_if<std::string>(&node.content)) {
      out = *text;
      return Copies(text->size());
    }
    auto* members = std::get_if<Members>(&node.content);
    if (!members) return Fail("it has an array where none is known");
    // What holds itself ends here too. Nothing made so far refers back, so all of it is freed.
    if (depth > MAX_DEPTH) return Fail("its records are nested too deeply or hold themselves");
    const std::string_view type = members->shape->typeName;
    if (!members->shape->isSystem) return MakeRecord(*members, depth, out, height);
    if (!Copies(members->values.size())) return false;
    if (type.starts_with(INT_LIST)) return MakeNumbers(*members, out.emplace<std::vector<int32_t>>());
    if (type.starts_with(INT_MAP)) return MakeMap(*members, out.emplace<OrderedMap<int32_t, int32_t>>());
    if (type.starts_with(LIST)) return MakeRecords(*members, depth, out.emplace<SaveRecordList>(), height);
    return Fail(Str("it has the unknown type ", type));
  }

  bool MakeRecord(Members& members, int depth, SaveValue& out, int& height) {
    if (!members.record) {
      const Shape& shape = *members.shape;
      const size_t before = mayCopy_;
      if (!Copies(RECORD_BYTES + shape.typeName.size() + shape.members.size() * MEMBER_BYTES)) return false;
      auto record = std::make_shared<SaveRecord>(shape.typeName, shape.members.size());
      int below = 0;
      for (size_t i = 0; i < shape.members.size(); ++i) {
        SaveValue value;
        if (!Copies(shape.members[i].name.size()) || !Make(members.values[i], depth + 1, value, below)) return false;
        record->Add(shape.members[i].name, std::move(value));
      }
      // A record met before can bring its own levels along: freeing a long chain would go as deep as the chain is long.
      if (below >= MAX_DEPTH) return Fail("its records are nested too deeply");
      members.height = below + 1;
      members.record = std::move(record);
      members.bytes = before - mayCopy_;
    } else if (!Copies(members.bytes)) {
      return false;
    }
    height = std::max(height, members.height);
    out = members.record;
    return true;
  }

  const Cell* Find(const Members& members, std::string_view name) const {
    for (size_t i = 0; i < members.values.size(); ++i)
      if (members.shape->members[i].name == name) return &members.values[i];
    return nullptr;
  }
  template <class T>
  const T* FindArray(const Members& members, std::string_view name) const {
    const Cell* cell = Find(members, name);
    const auto* reference = cell ? std::get_if<Reference>(cell) : nullptr;
    const auto found = reference ? ids_.find(reference->id) : ids_.end();
    return found == ids_.end() ? nullptr : std::get_if<T>(&found->second->content);
  }
  // A list's array is as long as the list may grow; its first entries are the list.
  bool ListSize(const Members& members, int64_t length, size_t entryBytes, size_t& size) {
    const Cell* cell = Find(members, "_size");
    const int32_t* found = cell ? std::get_if<int32_t>(cell) : nullptr;
    if (!found || *found < 0 || *found > length) return Fail("a list is larger than its array");
    size = static_cast<size_t>(*found);
    return Copies(size * entryBytes);
  }

  bool MakeNumbers(const Members& members, std::vector<int32_t>& out) {
    const auto* items = FindArray<std::vector<int32_t>>(members, "_items");
    size_t size = 0;
    if (!items) return Fail("a list has no array");
    if (!ListSize(members, static_cast<int64_t>(items->size()), sizeof(int32_t), size)) return false;
    out.assign(items->begin(), items->begin() + static_cast<ptrdiff_t>(size));
    return true;
  }

  bool MakeRecords(const Members& members, int depth, SaveRecordList& out, int& height) {
    const auto* items = FindArray<Elements>(members, "_items");
    size_t size = 0;
    if (!items) return Fail("a list has no array");
    if (!ListSize(members, items->length, sizeof(std::shared_ptr<SaveRecord>), size)) return false;
    for (const Cell& item : items->values) {
      if (out.size() == size) break;
      SaveValue value;
      if (!Make(item, depth + 1, value, height)) return false;
      auto* record = std::get_if<std::shared_ptr<SaveRecord>>(&value);
      if (!record) return Fail("a list holds something else than records");
      out.push_back(std::move(*record));
    }
    return true;
  }

  bool MakeMap(const Members& members, OrderedMap<int32_t, int32_t>& out) {
    const Cell* pairs = Find(members, "KeyValuePairs");
    if (!pairs || std::holds_alternative<std::monostate>(*pairs)) return true;  // an empty one has none
    const auto* items = FindArray<Elements>(members, "KeyValuePairs");
    if (!items || !Copies(items->values.size() * 2 * sizeof(int64_t))) return items || Fail("a map has no entries");
    for (const Cell& item : items->values) {
      Node* const* node = std::get_if<Node*>(&item);
      const Members* pair = node ? std::get_if<Members>(&(*node)->content) : nullptr;
      const Cell* key = pair ? Find(*pair, "key") : nullptr;
      const Cell* value = pair ? Find(*pair, "value") : nullptr;
      if (!key || !value || !std::holds_alternative<int32_t>(*key) || !std::holds_alternative<int32_t>(*value))
        return Fail("a map holds something else than numbers");
      if (!out.TryAdd(std::get<int32_t>(*key), std::get<int32_t>(*value))) return Fail("a map has a key twice");
    }
    return true;
  }

  ByteReader in_;
  const std::span<const uint8_t> bytes_;
  size_t mayCopy_;
  std::string error_;
  int32_t rootId_ = 0;
  std::deque<Node> nodes_;
  std::unordered_map<int32_t, Node*> ids_;
  std::unordered_map<int32_t, Shape> shapes_;  // by the record that brought them
};

}  // namespace

std::expected<std::shared_ptr<SaveRecord>, std::string> ReadSaveRecords(std::span<const uint8_t> bytes) {
  return SaveReader(bytes).Read();
}

std::expected<std::shared_ptr<SaveRecord>, std::string> ReadSaveFile(const std::filesystem::path& path) {
  const std::optional<std::string> content = ReadFile(path);
  if (!content) return std::unexpected(Str(path.string(), " can't be read"));
  auto root = ReadSaveRecords({reinterpret_cast<const uint8_t*>(content->data()), content->size()});
  if (!root) return std::unexpected(Str(path.string(), ": ", root.error()));
  return root;
}

}  // namespace engine
