/*
 * Writes and reads a list of bag positions, as a count and then the indexes, for the requests that
 * sell or dismantle several items.
 */
#include "net/messages/InventoryMessages.h"

#include "character/WireLists.h"

namespace Kalvora {

void ItemsRequest::Serialize(engine::ByteWriter& writer) const {
  const int count = WriteCount<uint16_t>(writer, selectedIndexes.size(), "selected items");
  // Runs to the count just written and not to size(), so the reader finds as many indexes as it
  // was told.
  for (int i = 0; i < count; ++i) writer.Write(selectedIndexes[i]);
}
void ItemsRequest::Deserialize(engine::ByteReader& reader) {
  // The list is sized by what CheckCount returns, not by the raw count.
  selectedIndexes.resize(static_cast<size_t>(reader.CheckCount(reader.Read<uint16_t>(), sizeof(int16_t))));
  for (int16_t& index : selectedIndexes) index = reader.Read<int16_t>();
}

}  // namespace Kalvora
