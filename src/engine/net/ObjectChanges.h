// How the values of an object's synced elements are written. Each begins with its length, so that a program that
// doesn't know the object, or not yet, can read on behind it.
//
//   entry = tag (1 byte)  [index (packed)]  [size (packed)]  value
//   tag   = index, 15: it follows | size code << 4, 7: it follows | 128 on an object's last entry
//
// A field of 12 bytes so costs 15: two for the object (Outbox.h), one for the tag.
#pragma once

#include <vector>

#include "engine/data/Bytes.h"

namespace engine {

// Writes entries; the last is marked by Finish.
class EntryWriter {
 public:
  explicit EntryWriter(ByteWriter& to) : to_(to) {}
  void Add(uint32_t index, std::span<const uint8_t> value);
  bool Finish();  // whether there is any

 private:
  ByteWriter& to_;
  size_t last_ = SIZE_MAX;
};

struct Entry {
  uint32_t index = 0;
  ByteReader value{{}};
  bool isLast = true;
};
Entry ReadEntry(ByteReader& reader);  // a failed reader gives a last one

// Which clients get a change.
enum class Audience : uint8_t { Everyone, Owner, EveryoneButOwner };

// The changes of one object in one frame: a piece for each way of travelling and audience, mostly just one. Keeps its
// memory.
class ObjectChanges {
 public:
  struct Piece {
    size_t row;  // Outbox::RowIndex
    Audience audience;
    ByteWriter bytes;
    size_t lastTag;
  };

  void Begin(uint32_t objectId) { objectId_ = objectId, count_ = 0; }
  void Add(size_t row, Audience audience, uint32_t index, std::span<const uint8_t> value);
  std::span<Piece> Finish();

 private:
  std::vector<Piece> pieces_;
  size_t count_ = 0;
  uint32_t objectId_ = 0;
};

}  // namespace engine
