// The small records of guilds that travel: a row of the guild list, a role and its rights, the guild's options.
#pragma once

#include "core/Names.h"

namespace Kalvora {

// Which optional fields a row carries.
enum class GuildListFieldOptions : int32_t {
  None = 0,
  GuildMessage = 1,
  GuildMessage2 = 2,
  Score = 4,
  Options = 8,
  AutoAcceptRequests = 16,
  Rank = 32,
  CurrentMembers = 64,
  MaxMembers = 128,
  All = 255
};
constexpr bool Has(GuildListFieldOptions self, GuildListFieldOptions flag) {
  return (static_cast<int32_t>(flag) & ~static_cast<int32_t>(self)) == 0;
}

//   id packed int, guildName text, level packed short, fieldOptions packed int; then, of those it names, in order:
//   guildMessage text, guildMessage2 text, score packed int, options text, autoAcceptRequests bool, rank, currentMembers,
//   maxMembers packed ints
struct GuildListEntry {
  int32_t id = 0;
  std::string guildName;
  int16_t level = 0;
  GuildListFieldOptions fieldOptions = GuildListFieldOptions::None;
  std::string guildMessage, guildMessage2;
  int32_t score = 0;
  std::string options;
  bool autoAcceptRequests = false;
  int32_t rank = 0;
  int32_t currentMembers = 0, maxMembers = 0;

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

struct GuildRoleData {
  std::string roleName;
  bool canInvite = false, canKick = false;
  uint8_t shareExpPercentage = 0;
  static void Describe(ClassBuilder<GuildRoleData>& role);
  auto WireFields() { return std::tie(roleName, canInvite, canKick, shareExpPercentage); }
};

// Kept as {"iconDataId":...}.
struct GuildOptions {
  int32_t iconDataId = 0;
  static GuildOptions Read(std::string_view json);  // the defaults for an empty or damaged text
  std::string Write() const;
};

}  // namespace Kalvora
