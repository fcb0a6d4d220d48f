/*
 * Writes and reads the guild search by hand. Nothing on the wire names a field, so both methods
 * have to keep the same order.
 */
#include "net/messages/GuildMessages.h"

namespace Kalvora {

// guildName text; skip, take, fieldOptions packed ints
void RequestFindGuildsMessage::Serialize(engine::ByteWriter& writer) const {
  writer.Write(guildName);
  writer.WritePackedInt(skip);
  writer.WritePackedInt(take);
  // The enum goes as an int32_t, so its options have to fit into one.
  writer.WritePackedInt(static_cast<int32_t>(fieldOptions));
}
void RequestFindGuildsMessage::Deserialize(engine::ByteReader& reader) {
  guildName = reader.ReadText();
  skip = reader.ReadPackedInt();
  take = reader.ReadPackedInt();
  fieldOptions = static_cast<GuildListFieldOptions>(reader.ReadPackedInt());
}

}  // namespace Kalvora
