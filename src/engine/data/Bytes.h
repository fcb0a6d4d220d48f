// Bytes on the wire. Little-endian; a text is an int32 count of UTF-8 bytes and the bytes; a list an int32 count and
// its elements. Packed integers take fewer bytes the smaller they are:
//
//   0..240        the value itself
//   241..2287     241 + (v-240)/256, (v-240)%256
//   2288..67823   249, (v-2288)/256, (v-2288)%256
//   above         250 + (n-3), then the n (3..8) lowest bytes, least first
//
// Signed ones are folded first (0, -1, 1, -2 ...). Reader and writer name the same operations in the same order.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

static_assert(std::endian::native == std::endian::little, "the wire and the files are little-endian");

template <class T>
concept PlainNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;

class ByteWriter {
 public:
  template <PlainNumber T>
  void Write(T value) {  // as many bytes as the type has; bool is one byte, 0 or 1
    Append(&value, sizeof value);
  }
  void Write(std::string_view text);
  void Write(const char* text) { Write(std::string_view(text)); }
  void Write(const Vector2& v) { Append(&v, sizeof v); }
  void Write(const Vector3& v) { Append(&v, sizeof v); }
  void WritePackedUInt(uint32_t value) { WritePackedULong(value); }
  void WritePackedInt(int32_t value) {
    WritePackedULong((static_cast<uint32_t>(value) << 1) ^ static_cast<uint32_t>(value >> 31));
  }
  void WritePackedShort(int16_t value) { WritePackedInt(value); }
  void WritePackedLong(int64_t value);  // two packed ints, the high half first
  void WritePackedULong(uint64_t value) {
    if (value <= 240) Write(static_cast<uint8_t>(value));
    else WriteLargePacked(value);
  }
  void WriteBytes(std::span<const uint8_t> bytes) { Append(bytes.data(), bytes.size()); }  // without a count

  std::span<const uint8_t> Bytes() const { return {bytes_.data(), size_}; }
  size_t Size() const { return size_; }
  void Clear() { size_ = 0; }  // keeps the memory
  void Truncate(size_t size) {
    if (size < size_) size_ = size;
  }
  uint8_t* At(size_t position) { return bytes_.data() + position; }  // to fill in what was not known yet
  std::vector<uint8_t> Take();

 private:
  void Append(const void* data, size_t count) {
    if (size_ + count > bytes_.size()) Grow(count);
    if (count) std::memcpy(bytes_.data() + size_, data, count);
    size_ += count;
  }
  void Grow(size_t count);
  void WriteLargePacked(uint64_t value);

  std::vector<uint8_t> bytes_;  // its size is the room there is
  size_t size_ = 0;
};

// Reading past the end gives zeros and empty texts and marks the reader as failed; look once, at the end.
class ByteReader {
 public:
  explicit ByteReader(std::span<const uint8_t> bytes) : at_(bytes.data()), end_(bytes.data() + bytes.size()) {}

  template <PlainNumber T>
  T Read() {
    if constexpr (std::is_same_v<T, bool>) return Read<uint8_t>() != 0;
    else {
      T value{};
      if (Left() < sizeof value) return Fail(), value;
      std::memcpy(&value, at_, sizeof value);
      at_ += sizeof value;
      return value;
    }
  }
  std::string ReadText();
  Vector2 ReadVector2() {
    const float x = Read<float>(), y = Read<float>();
    return {x, y};
  }
  Vector3 ReadVector3() {
    const float x = Read<float>(), y = Read<float>(), z = Read<float>();
    return {x, y, z};
  }
  uint32_t ReadPackedUInt() { return static_cast<uint32_t>(ReadPackedULong()); }
  int32_t ReadPackedInt() {
    const uint32_t v = ReadPackedUInt();
    return static_cast<int32_t>((v >> 1) ^ (0u - (v & 1)));
  }
  int16_t ReadPackedShort() { return static_cast<int16_t>(ReadPackedInt()); }
  int64_t ReadPackedLong();
  uint64_t ReadPackedULong() {
    if (at_ < end_ && *at_ <= 240) return *at_++;
    return ReadLargePacked();
  }
  std::span<const uint8_t> ReadBytes(size_t count);  // a view into the message

  // The int32 count of a list whose elements take at least this many bytes each. 0 or less reads as 0; more than can
  // follow fails. So a forged count never makes the reader allocate more memory than the message is long.
  int32_t ReadCount(size_t leastBytesEach = 1) { return CheckCount(Read<int32_t>(), leastBytesEach); }
  int32_t CheckCount(int64_t count, size_t leastBytesEach = 1);

  size_t Left() const { return static_cast<size_t>(end_ - at_); }
  bool Failed() const { return failed_; }
  void Fail() { failed_ = true, at_ = end_; }

 private:
  uint64_t ReadLargePacked();
  const uint8_t* at_;
  const uint8_t* end_;
  bool failed_ = false;
};

}  // namespace engine
