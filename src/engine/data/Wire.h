// How a value travels in a remote call, a message or a synced value: numbers and enums in their own width, text and
// lists with an int32 count, rotations as three Euler angles; pointers don't, so send an asset's Path(). A record
// brings its own Serialize and Deserialize, or lists its fields once with WireFields, and both directions come from
// that:
//
//   struct ItemAmount {
//     int32_t dataId; int16_t amount;
//     auto WireFields() { return std::tie(dataId, amount); }
//   };
//
// Fields that are small most of the time travel in as few bytes as they need:
//
//     auto WireFields() { return WireTie(Packed(dataId), Packed(amount), name); }
#pragma once

#include <memory>
#include <string>
#include <tuple>
#include <vector>

#include "engine/base/Math.h"
#include "engine/data/Bytes.h"

namespace engine {

template <class T>
struct Packed {
  explicit Packed(T& value) : value(value) {}
  T& value;
  void Serialize(ByteWriter& writer) const {
    if constexpr (sizeof(T) == 8) writer.WritePackedLong(value);
    else if constexpr (std::is_enum_v<T> || std::is_unsigned_v<T>) writer.WritePackedUInt(static_cast<uint32_t>(value));
    else writer.WritePackedInt(value);
  }
  void Deserialize(ByteReader& reader) const {
    if constexpr (sizeof(T) == 8) value = reader.ReadPackedLong();
    else if constexpr (std::is_enum_v<T> || std::is_unsigned_v<T>) value = static_cast<T>(reader.ReadPackedUInt());
    else value = static_cast<T>(reader.ReadPackedInt());
  }
};
template <class... Fields>
std::tuple<Fields...> WireTie(Fields&&... fields) {
  return {std::forward<Fields>(fields)...};
}

template <class T>
void WriteWire(ByteWriter& writer, const T& value) {
  if constexpr (requires { value.Serialize(writer); }) value.Serialize(writer);
  else if constexpr (requires(T& v) { v.WireFields(); })
    std::apply([&](const auto&... field) { (WriteWire(writer, field), ...); }, const_cast<T&>(value).WireFields());
  else if constexpr (requires { writer.Write(value); }) writer.Write(value);
  else static_assert(false, "T can't travel yet: give it WireFields, or Serialize and Deserialize");
}
template <class T>
void ReadWire(ByteReader& reader, T& value) {
  if constexpr (requires { value.Deserialize(reader); }) value.Deserialize(reader);
  else if constexpr (requires { value.WireFields(); })
    std::apply([&](auto&&... field) { (ReadWire(reader, field), ...); }, value.WireFields());
  else if constexpr (requires { reader.Read<T>(); }) value = reader.Read<T>();
  else static_assert(false, "T can't travel yet: give it WireFields, or Serialize and Deserialize");
}

inline void ReadWire(ByteReader& reader, std::string& value) { value = reader.ReadText(); }
inline void ReadWire(ByteReader& reader, Vector2& value) { value = reader.ReadVector2(); }
inline void ReadWire(ByteReader& reader, Vector3& value) { value = reader.ReadVector3(); }
inline void WriteWire(ByteWriter& writer, const Quaternion& value) { writer.Write(value.EulerAngles()); }
inline void ReadWire(ByteReader& reader, Quaternion& value) { value = Quaternion::Euler(reader.ReadVector3()); }

template <class T>
void WriteWire(ByteWriter& writer, const std::vector<T>& list) {
  writer.Write(static_cast<int32_t>(list.size()));
  for (const T& item : list) WriteWire(writer, item);
}
template <class T>
void ReadWire(ByteReader& reader, std::vector<T>& list) {
  list.clear();
  for (int32_t left = reader.ReadCount(); left > 0 && !reader.Failed(); --left) ReadWire(reader, list.emplace_back());
}

// Records with identity travel as their value.
template <class T>
void WriteWire(ByteWriter& writer, const std::shared_ptr<T>& record) {
  if (record) WriteWire(writer, *record);
  else WriteWire(writer, T());
}
template <class T>
void ReadWire(ByteReader& reader, std::shared_ptr<T>& record) {
  record = std::make_shared<T>();
  ReadWire(reader, *record);
}

}  // namespace engine
