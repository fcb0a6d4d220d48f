// The marks of the save files' binary record format, for its writer and its reader alone. A file is a row of records,
// each started by its kind:
//
//   Header        root id, -1, 1, 0
//   Library       id, name                                                where the game's own types live
//   Class         id, type name, member count, member names,              a record's first appearance
//                 member types, what more a type needs, library id
//   SystemClass   the same without a library id                           a type of the base library
//   ClassWithId   id, id of a record with the same names and types        every later appearance
//     ... each followed by its values: plain numbers as they are, all else as
//   Text | Null | NullRun | Number (with its type) | Reference | a class record
//   Numbers       id, length, type, values                                an array of numbers
//   Array         id, shape 0, rank 1, length, type, what more it needs, values
//   Objects       id, length, values                                      an array of anything
//   End
//   CHECKSUM_MARK, Checksum of all before it                              older files end without them
//
// Ids, counts and lengths are int32. A text is its length, seven bits a byte with the lowest first, and its UTF-8.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace engine::save {

enum class Kind : uint8_t {
  Header = 0,
  ClassWithId = 1,
  SystemClass = 4,
  Class = 5,
  Text = 6,
  Array = 7,
  Number = 8,
  Reference = 9,
  Null = 10,
  End = 11,
  Library = 12,
  ShortNullRun = 13,
  NullRun = 14,
  Numbers = 15,
  Objects = 16,
};

constexpr uint32_t CHECKSUM_MARK = 0x4D555343;  // "CSUM"
constexpr uint64_t Checksum(std::span<const uint8_t> bytes) {
  uint64_t sum = 0xCBF29CE484222325;
  for (const uint8_t byte : bytes) sum = (sum ^ byte) * 0x100000001B3;
  return sum;
}

// What a member, or an element of an array, is declared to hold. The comment is what more such a type needs.
enum class Holds : uint8_t {
  Number = 0,  // number type
  Text = 1,
  Object = 2,
  SystemClass = 3,  // type name
  Class = 4,        // type name, library id
  Objects = 5,
  Texts = 6,
  Numbers = 7,  // number type
};

enum class NumberType : uint8_t { None = 0, Bool = 1, Byte = 2, Int16 = 7, Int32 = 8, Int64 = 9, Float = 11 };

// The base library's types whose form is known here. Only the start is compared: what follows names a version.
inline constexpr std::string_view LIST = "System.Collections.Generic.List`1[[";
inline constexpr std::string_view INT_LIST = "System.Collections.Generic.List`1[[System.Int32";
inline constexpr std::string_view INT_MAP = "System.Collections.Generic.Dictionary`2[[System.Int32";
inline constexpr std::string_view INT_PAIR = "System.Collections.Generic.KeyValuePair`2[[System.Int32";

}  // namespace engine::save
