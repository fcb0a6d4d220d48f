#include "gamedata/GuildRecords.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

void GuildOptions::Describe(ClassBuilder<GuildOptions>& options) { options.Fields<&GuildOptions::iconDataId>(); }

void GuildListEntry::Serialize(ByteWriter& writer) const { Unbuilt(); }
void GuildListEntry::Deserialize(ByteReader& reader) { Unbuilt(); }
GuildOptions GuildOptions::Read(std::string_view json) { return Unbuilt(); }
std::string GuildOptions::Write() const { return Unbuilt(); }

}  // namespace Kalvora
