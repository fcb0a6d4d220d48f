#include "engine/net/ObjectChanges.h"

#include <algorithm>

#include "engine/net/Outbox.h"

namespace engine {

static constexpr uint8_t OWN_INDEX = 15, OWN_SIZE = 7, LAST = 128;
static constexpr size_t SIZES[OWN_SIZE] = {1, 2, 4, 5, 8, 12, 16};

// Returns the tag's position.
static size_t WriteEntry(ByteWriter& to, uint32_t index, std::span<const uint8_t> value) {
  const auto code = static_cast<uint8_t>(std::find(SIZES, SIZES + OWN_SIZE, value.size()) - SIZES);
  const size_t place = to.Size();
  to.Write(static_cast<uint8_t>(std::min<uint32_t>(index, OWN_INDEX) | code << 4));
  if (index >= OWN_INDEX) to.WritePackedUInt(index);
  if (code == OWN_SIZE) to.WritePackedUInt(static_cast<uint32_t>(value.size()));
  to.WriteBytes(value);
  return place;
}

void EntryWriter::Add(uint32_t index, std::span<const uint8_t> value) { last_ = WriteEntry(to_, index, value); }

bool EntryWriter::Finish() {
  if (last_ == SIZE_MAX) return false;
  *to_.At(last_) |= LAST;
  return true;
}

Entry ReadEntry(ByteReader& reader) {
  Entry entry;
  const auto tag = reader.Read<uint8_t>();
  entry.index = tag & 15;
  if (entry.index == OWN_INDEX) entry.index = reader.ReadPackedUInt();
  const uint8_t code = tag >> 4 & 7;
  entry.value = ByteReader(reader.ReadBytes(code == OWN_SIZE ? reader.ReadPackedUInt() : SIZES[code]));
  entry.isLast = (tag & LAST) != 0 || reader.Failed();
  return entry;
}

void ObjectChanges::Add(size_t row, Audience audience, uint32_t index, std::span<const uint8_t> value) {
  size_t at = 0;
  while (at < count_ && (pieces_[at].row != row || pieces_[at].audience != audience)) ++at;
  if (at == count_) {
    if (count_ == pieces_.size()) pieces_.emplace_back();
    Piece& piece = pieces_[count_++];
    piece.row = row;
    piece.audience = audience;
    piece.bytes.Clear();
    piece.bytes.Write(static_cast<uint16_t>(objectId_));
  }
  pieces_[at].lastTag = WriteEntry(pieces_[at].bytes, index, value);
}

std::span<ObjectChanges::Piece> ObjectChanges::Finish() {
  for (size_t i = 0; i < count_; ++i) {
    Piece& piece = pieces_[i];
    *piece.bytes.At(piece.lastTag) |= LAST;
    const size_t size = piece.bytes.Size();
    constexpr uint8_t none[Outbox::ROUNDED_UP] = {};
    piece.bytes.WriteBytes(none);  // the copying reads that far
    piece.bytes.Truncate(size);
  }
  return {pieces_.data(), count_};
}

}  // namespace engine
