#include "gamedata/GuildRecords.h"

#include "engine/data/Json.h"

namespace Kalvora {

// ---------------------------------------------------------------- the guild list

void GuildListEntry::Serialize(ByteWriter& writer) const {
  using enum GuildListFieldOptions;
  writer.WritePackedInt(id);
  writer.Write(guildName);
  writer.WritePackedShort(level);
  writer.WritePackedInt(static_cast<int32_t>(fieldOptions));
  if (Has(fieldOptions, GuildMessage)) writer.Write(guildMessage);
  if (Has(fieldOptions, GuildMessage2)) writer.Write(guildMessage2);
  if (Has(fieldOptions, Score)) writer.WritePackedInt(score);
  if (Has(fieldOptions, Options)) writer.Write(options);
  if (Has(fieldOptions, AutoAcceptRequests)) writer.Write(autoAcceptRequests);
  if (Has(fieldOptions, Rank)) writer.WritePackedInt(rank);
  if (Has(fieldOptions, CurrentMembers)) writer.WritePackedInt(currentMembers);
  if (Has(fieldOptions, MaxMembers)) writer.WritePackedInt(maxMembers);
}

void GuildListEntry::Deserialize(ByteReader& reader) {
  using enum GuildListFieldOptions;
  id = reader.ReadPackedInt();
  guildName = reader.ReadText();
  level = reader.ReadPackedShort();
  fieldOptions = static_cast<GuildListFieldOptions>(reader.ReadPackedInt());
  if (Has(fieldOptions, GuildMessage)) guildMessage = reader.ReadText();
  if (Has(fieldOptions, GuildMessage2)) guildMessage2 = reader.ReadText();
  if (Has(fieldOptions, Score)) score = reader.ReadPackedInt();
  if (Has(fieldOptions, Options)) options = reader.ReadText();
  if (Has(fieldOptions, AutoAcceptRequests)) autoAcceptRequests = reader.Read<bool>();
  if (Has(fieldOptions, Rank)) rank = reader.ReadPackedInt();
  if (Has(fieldOptions, CurrentMembers)) currentMembers = reader.ReadPackedInt();
  if (Has(fieldOptions, MaxMembers)) maxMembers = reader.ReadPackedInt();
}

// ---------------------------------------------------------------- a guild's roles and options

void GuildRoleData::Describe(ClassBuilder<GuildRoleData>& role) {
  role.Fields<&GuildRoleData::roleName, &GuildRoleData::canInvite, &GuildRoleData::canKick,
              &GuildRoleData::shareExpPercentage>();
}

GuildOptions GuildOptions::Read(std::string_view json) {
  GuildOptions options;
  std::string error;
  const engine::Json read = engine::Json::Parse(json, error);
  int64_t icon = 0;
  if (const engine::Json* member = read.Find("iconDataId");
      member && member->ToInteger(icon) && std::in_range<int32_t>(icon))
    options.iconDataId = static_cast<int32_t>(icon);
  return options;
}

std::string GuildOptions::Write() const {
  engine::Json json;
  json.Set("iconDataId", iconDataId);
  return json.Write();
}

}  // namespace Kalvora
