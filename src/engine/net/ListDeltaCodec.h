// Delta compression of synced lists: what the others know of each entry, so that a changed one travels as what differs:
//
//   change = bytes that stay at the front (packed)  and at the end (packed)  what stands between them now
//
// Both sides remember how an entry was last written. A client that begins to see a list gets it as it is then; an entry
// that not all clients know in the same form travels whole, with nothing that stays.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/data/Bytes.h"
#include "engine/data/RecordList.h"

namespace engine {

class ListDeltaCodec {
 public:
  void Follow(ListOperation operation, int index);  // entries come, go and move up
  void Clear() { entries_.clear(); }

  void WriteChange(ByteWriter& writer, int index, std::span<const uint8_t> entry);
  std::span<const uint8_t> ReadChange(ByteReader& reader, int index);

  void Shown(int index, std::span<const uint8_t> entry);  // to a client that begins to see the list
  void Learn(int index, std::span<const uint8_t> entry);

 private:
  std::vector<std::vector<uint8_t>> entries_;  // an empty entry isn't known, nor is one beyond the end
};

}  // namespace engine
