#include "net/messages/Responses.h"

namespace Kalvora {

void PackedList::Serialize(engine::ByteWriter& writer) const {
  writer.Write(static_cast<int32_t>(list.size()));
  for (const int32_t number : list) writer.WritePackedInt(number);
}
void PackedList::Deserialize(engine::ByteReader& reader) const {
  list.resize(static_cast<size_t>(reader.ReadCount()));
  for (int32_t& number : list) number = reader.ReadPackedInt();
}

}  // namespace Kalvora
