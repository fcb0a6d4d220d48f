#include "online/database/StoredRecords.h"

#include <algorithm>
#include <ranges>

#include "character/CharacterData.h"
#include "engine/data/Bytes.h"
#include "engine/object/Hooks.h"
#include "inventory/SavedRecords.h"

// A blob begins with what its records are made of, then come the values alone, one after the other:
//
//   byte VERSION
//   types:   byte count; each: byte count of its members; each: uint32 hash of its name, byte kind, and for records a
//            byte type: one that stands before this one, so that no record can be inside itself. The last type has one
//            member: all there is
//   values:  that member
//
// Written by this very version, the type table is identical, and names needn't be compared.
namespace Kalvora::MMO {

namespace {

constexpr uint8_t VERSION = 1;

enum class ValueKind : uint8_t {
  Whole,    // packed, folded: of any width, so that members may become wider
  Float,    // 4 bytes
  Floats3,  // a vector
  Floats4,  // a rotation
  Text,     // packed count, bytes
  Wholes,   // packed count, each
  Pairs,    // packed count, each two wholes
  Record,   // its members
  Records,  // packed count, each
};

// ---------------------------------------------------------------- value types

template <class T>
struct Stored {  // a single record
  using Record = T;
  static constexpr ValueKind KIND = ValueKind::Record;
};
template <class T>
  requires(std::is_integral_v<T> || std::is_enum_v<T>)
struct Stored<T> {
  static constexpr ValueKind KIND = ValueKind::Whole;
};
template <>
struct Stored<float> {
  static constexpr ValueKind KIND = ValueKind::Float;
};
template <>
struct Stored<Vector3> {
  static constexpr ValueKind KIND = ValueKind::Floats3;
};
template <>
struct Stored<Quaternion> {
  static constexpr ValueKind KIND = ValueKind::Floats4;
};
template <>
struct Stored<std::string> {
  static constexpr ValueKind KIND = ValueKind::Text;
};
template <>
struct Stored<std::vector<int32_t>> {
  static constexpr ValueKind KIND = ValueKind::Wholes;
};
template <>
struct Stored<OrderedMap<int32_t, int32_t>> {
  static constexpr ValueKind KIND = ValueKind::Pairs;
};
template <class T>
struct Stored<std::shared_ptr<T>> : Stored<T> {};
template <std::ranges::range List>
  requires(!std::is_same_v<List, std::string>)
struct Stored<List> {
  using Record = typename Stored<std::ranges::range_value_t<List>>::Record;
  static constexpr ValueKind KIND = ValueKind::Records;
};
template <auto Get, auto Set>
struct Stored<SaveMembers::Property<Get, Set>> : Stored<typename SaveMembers::Property<Get, Set>::Type> {};

// ---------------------------------------------------------------- record types

template <class Record>
struct MembersOf : SerializationSurrogate<Record> {};

// Not in games without a server, or saved elsewhere there.
template <>
struct MembersOf<PlayerCharacterData> {
  using Surrogate = SerializationSurrogate<PlayerCharacterData>;
  static void Members(auto& member, PlayerCharacterData& character) {
    using SaveMembers::Property;
    using P = IPlayerCharacterData;
    Surrogate::Members(member, character);
    member.Optional("userId", Property<&P::UserId, &P::SetUserId>{character});
    member.Optional("partyId", Property<&P::PartyId, &P::SetPartyId>{character});
    member.Optional("guildId", Property<&P::GuildId, &P::SetGuildId>{character});
    member.Optional("guildRole", Property<&P::GuildRole, &P::SetGuildRole>{character});
    member.Optional("sharedGuildExp", Property<&P::SharedGuildExp, &P::SetSharedGuildExp>{character});
    member.Optional("unmuteTime", Property<&P::UnmuteTime, &P::SetUnmuteTime>{character});
    std::string addOns;
    member.WhenWritten([&] { addOns = WriteAddOns(character); });
    member.Optional("addOns", addOns);
    member.WhenRead([&] { ReadAddOns(addOns, character); });
  }

  // The members of save files are stored here, too.
  static std::string WriteAddOns(const PlayerCharacterData& character) {
    if (!engine::HasHooks<Surrogate>()) return {};
    engine::SaveRecord saved("Kalvora.PlayerCharacterData");
    engine::RunStaticHooks<Surrogate>("GetObjectData", character, saved);
    const std::vector<uint8_t> bytes = engine::WriteSaveRecords(saved);
    return {bytes.begin(), bytes.end()};
  }
  static void ReadAddOns(const std::string& addOns, PlayerCharacterData& character) {
    if (addOns.empty() || !engine::HasHooks<Surrogate>()) return;
    const auto saved = engine::ReadSaveRecords({reinterpret_cast<const uint8_t*>(addOns.data()), addOns.size()});
    if (saved) engine::RunStaticHooks<Surrogate>("SetObjectData", character, **saved);
  }
};

// ---------------------------------------------------------------- the types

constexpr const char* WHOLE = "value";  // the one member of the last type

// Goes through the members of a new record and everything in it.
class TypeWriter {
 public:
  template <class T>
  static Blob Write() {
    TypeWriter all;
    ByteWriter last;
    last.Write(uint8_t{0});
    all.members_ = &last;
    all(WHOLE, T());
    all.types_.push_back(std::move(last));
    ByteWriter writer;
    writer.Write(VERSION);
    writer.Write(static_cast<uint8_t>(all.types_.size()));
    for (ByteWriter& type : all.types_) writer.WriteBytes(type.Bytes());
    return writer.Take();
  }

  template <class Value>
  void operator()(const char* name, const Value&) {
    uint8_t type = 0;
    constexpr ValueKind KIND = Stored<Value>::KIND;
    if constexpr (KIND >= ValueKind::Record) type = Add<typename Stored<Value>::Record>();
    ++*members_->At(0);
    members_->Write(engine::NameHash(name));
    members_->Write(KIND);
    if (KIND >= ValueKind::Record) members_->Write(type);
  }
  void Optional(const auto& members) { members(); }
  void Optional(const char* name, const auto& value) { (*this)(name, value); }
  void WhenRead(const auto&) {}
  void WhenWritten(const auto&) {}

 private:
  template <class Record>
  uint8_t Add() {
    const auto known = std::ranges::find(names_, &typeid(Record));
    if (known != names_.end()) return static_cast<uint8_t>(known - names_.begin());
    ByteWriter members;
    members.Write(uint8_t{0});
    ByteWriter* const outer = std::exchange(members_, &members);
    Record record;
    MembersOf<Record>::Members(*this, record);
    members_ = outer;
    names_.push_back(&typeid(Record));
    types_.push_back(std::move(members));
    return static_cast<uint8_t>(types_.size() - 1);
  }

  std::vector<const std::type_info*> names_;
  std::vector<ByteWriter> types_;
  ByteWriter* members_ = nullptr;  // of the type that is being added
};

template <class T>
const Blob& TypesOf() {
  static const Blob types = TypeWriter::Write<T>();
  return types;
}

struct Member {
  uint32_t name;
  ValueKind kind;
  uint8_t type;
};
using Types = std::vector<std::vector<Member>>;

Types ReadTypes(ByteReader& reader) {
  Types types(reader.Read<uint8_t>());
  for (size_t i = 0; i < types.size(); ++i) {
    types[i].resize(reader.Read<uint8_t>());
    if (types[i].empty()) reader.Fail();  // a list of nothing could be endless
    for (Member& member : types[i]) {
      member.name = reader.Read<uint32_t>();
      member.kind = reader.Read<ValueKind>();
      if (member.kind > ValueKind::Records) reader.Fail();
      if (member.kind < ValueKind::Record) continue;
      member.type = reader.Read<uint8_t>();
      if (member.type >= i) reader.Fail();
    }
  }
  return types;
}

// ---------------------------------------------------------------- the values

class ValueWriter {
 public:
  explicit ValueWriter(ByteWriter& to) : to_(to) {}

  void operator()(const char*, const auto& value) { Write(value); }
  void Optional(const auto& members) { members(); }
  void Optional(const char*, const auto& value) { Write(value); }
  void WhenRead(const auto&) {}
  void WhenWritten(const auto& then) { then(); }

 private:
  void WriteWhole(int64_t value) {
    to_.WritePackedULong((static_cast<uint64_t>(value) << 1) ^ static_cast<uint64_t>(value >> 63));
  }
  template <auto Get, auto Set>
  void Write(const SaveMembers::Property<Get, Set>& property) {
    Write((property.character.*Get)());
  }
  template <class Record>
  void Write(const std::shared_ptr<Record>& record) {
    Write(record ? *record : Record());
  }
  template <class Value>
  void Write(const Value& value) {
    constexpr ValueKind KIND = Stored<Value>::KIND;
    if constexpr (KIND == ValueKind::Whole) WriteWhole(static_cast<int64_t>(value));
    else if constexpr (KIND == ValueKind::Float) to_.Write(value);
    else if constexpr (KIND == ValueKind::Floats3 || KIND == ValueKind::Floats4)
      to_.WriteBytes({reinterpret_cast<const uint8_t*>(&value), sizeof value});
    else if constexpr (KIND == ValueKind::Text) {
      to_.WritePackedULong(value.size());
      to_.WriteBytes({reinterpret_cast<const uint8_t*>(value.data()), value.size()});
    } else if constexpr (KIND == ValueKind::Record) {
      MembersOf<Value>::Members(*this, const_cast<Value&>(value));  // it only reads
    } else {
      to_.WritePackedULong(static_cast<uint64_t>(std::ranges::distance(value)));
      for (const auto& each : value) {
        if constexpr (KIND == ValueKind::Pairs) WriteWhole(each.first), WriteWhole(each.second);
        else Write(each);
      }
    }
  }

  ByteWriter& to_;
};

// Reads one record; those inside it have readers of their own. As in save files, the first member that is missing ends
// the reading, but an Optional one only that of its group.
class RecordReader {
 public:
  // Without types: the blob has those of this program.
  RecordReader(ByteReader& from, const Types* types, uint8_t type)
      : from_(from), start_(from), types_(types), type_(type) {}

  template <class Value>
  void operator()(const char* name, Value&& value) {
    using Type = std::decay_t<Value>;
    if (isMissing_) return;
    if (types_ && !Find(engine::NameHash(name), Stored<Type>::KIND)) isMissing_ = true;
    else ReadValue(value);
  }
  void Optional(const auto& members) {
    if (isMissing_) return;
    members();
    isMissing_ = false;
  }
  void Optional(const char* name, auto&& value) {
    Optional([&] { (*this)(name, value); });
  }
  void WhenRead(const auto& then) {
    if (!isMissing_ && !from_.Failed()) then();
  }
  void WhenWritten(const auto&) {}

  // Skips to the end of the record; returns whether it was complete.
  bool End() {
    if (types_) Go(Members().size());
    return !isMissing_ && !from_.Failed();
  }

 private:
  const std::vector<Member>& Members() const { return (*types_)[type_]; }

  // Goes to a member of this name, wherever it was when the record was written.
  bool Find(uint32_t name, ValueKind kind) {
    const auto found = std::ranges::find(Members(), name, &Member::name);
    if (found == Members().end() || found->kind != kind) return false;
    Go(static_cast<size_t>(found - Members().begin()));
    inner_ = found->type;
    ++next_;
    return true;
  }
  void Go(size_t member) {
    if (from_.Failed()) return;
    if (member < next_) from_ = start_, next_ = 0;
    while (next_ < member) Skip(Members()[next_++]);
  }
  void Skip(const Member& member) {
    uint64_t count = 1;
    if (member.kind == ValueKind::Text || member.kind == ValueKind::Wholes || member.kind == ValueKind::Pairs ||
        member.kind == ValueKind::Records)
      count = ReadCount();
    switch (member.kind) {
      case ValueKind::Float:
        from_.ReadBytes(sizeof(float));
        break;
      case ValueKind::Floats3:
        from_.ReadBytes(sizeof(Vector3));
        break;
      case ValueKind::Floats4:
        from_.ReadBytes(sizeof(Quaternion));
        break;
      case ValueKind::Text:
        from_.ReadBytes(count);
        break;
      case ValueKind::Pairs:
        count *= 2;
        [[fallthrough]];
      case ValueKind::Whole:
      case ValueKind::Wholes:
        while (count-- > 0) from_.ReadPackedULong();
        break;
      case ValueKind::Record:
      case ValueKind::Records:
        while (count-- > 0)
          for (const Member& inner : (*types_)[member.type]) Skip(inner);
    }
  }

  size_t ReadCount() {  // of elements that take at least a byte each
    const uint64_t count = from_.ReadPackedULong();
    if (count <= from_.Left()) return count;
    from_.Fail();
    return 0;
  }
  template <class Number>
  Number ReadWhole() {
    const uint64_t folded = from_.ReadPackedULong();
    const auto value = static_cast<int64_t>((folded >> 1) ^ (0 - (folded & 1)));
    if constexpr (std::is_same_v<Number, bool>) return value != 0;
    else if constexpr (std::is_enum_v<Number>)
      return static_cast<Number>(ReadWithin<std::underlying_type_t<Number>>(value));
    else return ReadWithin<Number>(value);
  }
  template <class Number>
  Number ReadWithin(int64_t value) {
    if (std::in_range<Number>(value)) return static_cast<Number>(value);
    from_.Fail();
    return 0;
  }

  template <auto Get, auto Set>
  void ReadValue(SaveMembers::Property<Get, Set>& property) {
    typename SaveMembers::Property<Get, Set>::Type value{};
    ReadValue(value);
    if (!isMissing_) (property.character.*Set)(std::move(value));
  }
  template <class Record>
  void ReadValue(std::shared_ptr<Record>& record) {
    record = std::make_shared<Record>();
    ReadValue(*record);
  }
  template <class Value>
  void ReadValue(Value& value) {
    constexpr ValueKind KIND = Stored<Value>::KIND;
    if constexpr (KIND == ValueKind::Whole) value = ReadWhole<Value>();
    else if constexpr (KIND == ValueKind::Float) {
      value = from_.Read<float>();
      if (!std::isfinite(value)) value = 0;
    } else if constexpr (KIND == ValueKind::Floats3 || KIND == ValueKind::Floats4) {
      const auto bytes = from_.ReadBytes(sizeof value);
      if (bytes.size() == sizeof value) std::memcpy(&value, bytes.data(), sizeof value);
      if (!std::isfinite(engine::Dot(value, value))) value = {};  // null has no position
    } else if constexpr (KIND == ValueKind::Text) {
      const auto bytes = from_.ReadBytes(ReadCount());
      value.assign(bytes.begin(), bytes.end());
    } else if constexpr (KIND == ValueKind::Record) {
      RecordReader reader(from_, types_, inner_);
      MembersOf<Value>::Members(reader, value);
      if (!reader.End()) isMissing_ = true;
    } else if constexpr (requires { value.Assign({}); }) {
      std::vector<std::ranges::range_value_t<Value>> read;
      ReadValue(read);
      value.Assign(std::move(read));
    } else {
      const size_t count = ReadCount();
      if constexpr (KIND != ValueKind::Pairs) value.reserve(count);
      for (size_t i = 0; i < count && !from_.Failed(); ++i) {
        if constexpr (KIND == ValueKind::Wholes) value.push_back(ReadWhole<int32_t>());
        else if constexpr (KIND == ValueKind::Records) ReadValue(value.emplace_back());
        else {
          const auto key = ReadWhole<int32_t>();
          value[key] = ReadWhole<int32_t>();
        }
      }
    }
  }

  ByteReader& from_;
  const ByteReader start_;
  const Types* const types_;
  const uint8_t type_;
  uint8_t inner_ = 0;  // the type of what the member that was found last holds
  size_t next_ = 0;
  bool isMissing_ = false;
};

}  // namespace

template <class T>
Blob Pack(const T& value) {
  static thread_local ByteWriter writer;  // its memory is reused
  writer.Clear();
  writer.WriteBytes(TypesOf<T>());
  ValueWriter values(writer);
  values(WHOLE, value);
  return {writer.Bytes().begin(), writer.Bytes().end()};
}

template <class T>
bool Unpack(const Blob& blob, T& value) {
  ByteReader reader(blob);
  const Blob& ours = TypesOf<T>();
  Types types;
  const bool isOurs = blob.size() > ours.size() && std::equal(ours.begin(), ours.end(), blob.begin());
  if (isOurs) reader.ReadBytes(ours.size());
  else if (reader.Read<uint8_t>() == VERSION) types = ReadTypes(reader);
  if (!isOurs && (types.empty() || reader.Failed())) return false;
  RecordReader whole(reader, isOurs ? nullptr : &types, static_cast<uint8_t>(types.size() - 1));
  whole(WHOLE, value);
  return whole.End() && reader.Left() == 0;
}

template Blob Pack(const PlayerCharacterData&);
template Blob Pack(const BuildingSaveData&);
template Blob Pack(const std::vector<CharacterItemPtr>&);
template Blob Pack(const std::vector<CharacterBuffPtr>&);
template Blob Pack(const std::vector<CharacterCurrencyPtr>&);
template bool Unpack(const Blob&, PlayerCharacterData&);
template bool Unpack(const Blob&, BuildingSaveData&);
template bool Unpack(const Blob&, std::vector<CharacterItemPtr>&);
template bool Unpack(const Blob&, std::vector<CharacterBuffPtr>&);
template bool Unpack(const Blob&, std::vector<CharacterCurrencyPtr>&);

}  // namespace Kalvora::MMO
