/*
 * Does the longer work of the wire format: packed numbers above 240, texts, raw bytes and the
 * writer's growth. Each reading method undoes its writing counterpart step by step, so a change to
 * one needs the same change in the other. Counts and lengths are checked against the bytes left
 * before use, and a failure moves the reader to its end, so that later reads find nothing either.
 */
#include "engine/data/Bytes.h"

#include <algorithm>
#include <utility>

#include "engine/base/Utf8.h"

namespace engine {

// ---------------------------------------------------------------- writing

void ByteWriter::Write(std::string_view text) {
  Write(static_cast<int32_t>(text.size()));
  Append(text.data(), text.size());
}

// Each half is folded on its own, so -1 becomes two halves of -1 and takes just two bytes.
void ByteWriter::WritePackedLong(int64_t value) {
  WritePackedInt(static_cast<int32_t>(value >> 32));
  WritePackedInt(static_cast<int32_t>(value));
}

void ByteWriter::WriteLargePacked(uint64_t value) {
  uint8_t bytes[9];
  size_t count;
  if (value <= 2287) {
    // For 1000 the rest is 760: the first byte is 241 + 2 = 243 and the second 760 - 512 = 248,
    // cut out by the cast.
    bytes[0] = static_cast<uint8_t>(241 + (value - 240) / 256);
    bytes[1] = static_cast<uint8_t>(value - 240);
    count = 2;
  } else if (value <= 67823) {
    bytes[0] = 249;
    bytes[1] = static_cast<uint8_t>((value - 2288) / 256);
    bytes[2] = static_cast<uint8_t>(value - 2288);
    count = 3;
  } else {
    // 100000 has 17 bits and so takes 3 bytes, after a first byte of 250. Copying from the start
    // of value takes its lowest bytes, as the machine is little-endian.
    const size_t used = static_cast<size_t>(std::bit_width(value) + 7) / 8;  // 3..8, since the value is above 67823
    bytes[0] = static_cast<uint8_t>(250 + (used - 3));
    std::memcpy(bytes + 1, &value, used);
    count = 1 + used;
  }
  Append(bytes, count);
}

std::vector<uint8_t> ByteWriter::Take() {
  // The vector's size is its room, not what was written, so it is cut to size_ before it is handed
  // over. The writer is then empty and can be used again.
  bytes_.resize(size_);
  size_ = 0;
  return std::exchange(bytes_, {});
}

// At least doubling keeps many small appends cheap; the first term covers one that is larger than
// that.
void ByteWriter::Grow(size_t count) { bytes_.resize(std::max({size_ + count, bytes_.size() * 2, size_t{64}})); }

// ---------------------------------------------------------------- reading

std::string ByteReader::ReadText() {
  const std::span<const uint8_t> bytes = ReadBytes(static_cast<size_t>(ReadCount()));
  const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  // Whatever bytes arrive, the caller gets well-formed UTF-8.
  return ValidUtf8Length(text) == text.size() ? std::string(text) : MendUtf8(text);
}

int64_t ByteReader::ReadPackedLong() {
  // Unsigned halves keep a negative low one from spreading its sign over the high one.
  const auto high = static_cast<uint32_t>(ReadPackedInt());
  const auto low = static_cast<uint32_t>(ReadPackedInt());
  return static_cast<int64_t>(uint64_t{high} << 32 | low);
}

uint64_t ByteReader::ReadLargePacked() {
  const auto first = Read<uint8_t>();
  const std::span<const uint8_t> rest = ReadBytes(first <= 240   ? 0u
                                                  : first <= 248 ? 1u
                                                  : first == 249 ? 2u
                                                                 : first - 247u);
  // Must come before the indexing below, since rest is empty after a failure.
  if (Failed() || first <= 240) return 0;
  if (first <= 248) return 240u + 256u * (first - 241u) + rest[0];
  if (first == 249) return 2288u + 256u * rest[0] + rest[1];
  uint64_t value = 0;
  std::memcpy(&value, rest.data(), rest.size());
  return value;
}

std::span<const uint8_t> ByteReader::ReadBytes(size_t count) {
  // Compared with what is left before at_ moves, so a huge count can't carry the pointer past the
  // end.
  if (count > Left()) return Fail(), std::span<const uint8_t>();
  at_ += count;
  return {at_ - count, count};
}

int32_t ByteReader::CheckCount(int64_t count, size_t leastBytesEach) {
  if (count <= 0) return 0;
  // Dividing avoids the overflow that multiplying by the count could cause: with 10 bytes left and
  // 4 for each element, 2 pass and 3 fail.
  if (static_cast<uint64_t>(count) > Left() / std::max<size_t>(leastBytesEach, 1) || count > INT32_MAX)
    return Fail(), 0;
  return static_cast<int32_t>(count);
}

}  // namespace engine
