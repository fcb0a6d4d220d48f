/*
 * Keeps guilds in the tables guilds, guildroles and guildskills, while membership and a member's
 * role are columns of characters, where guildId 0 means no guild. Guild() puts these together into
 * a GuildData. Where a rule has to be checked, a method loads that object, lets it judge and apply
 * the change in memory, then writes back the affected columns. Founding and joining touch a
 * character only while its guildId is 0, so nobody is moved straight from one guild to another.
 * Requests to join are rows of friendships whose friendId starts with OF_GUILD. Gold is changed by
 * a single UPDATE instead of through GuildData.
 */
#include "core/GameInstance.h"
#include "core/StorageId.h"
#include "net/social/SocialSystemSetting.h"
#include "online/database/DatabaseStore.h"

namespace Kalvora::MMO {

// A guild's row. Its members and their roles are in the characters' own rows.
GuildData DatabaseStore::Guild(int32_t guildId) {
  const RowsReader row = Find("guild", "SELECT * FROM guilds WHERE id = ?", {guildId});
  GuildData guild;
  guild.id = guildId;
  guild.leaderId = row.GetString("leaderId");
  guild.guildName = row.GetString("guildName");
  guild.level = row.GetInt16("guildLevel");
  guild.exp = row.GetInt32("exp");
  guild.skillPoint = row.GetInt16("skillPoint");
  guild.guildMessage = row.GetString("guildMessage");
  guild.guildMessage2 = row.GetString("guildMessage2");
  guild.gold = row.GetInt32("gold");
  guild.score = row.GetInt32("score");
  guild.options = row.GetString("guildOptions");
  guild.autoAcceptRequests = row.GetBoolean("autoAcceptRequests");
  guild.rank = row.GetInt32("guildRank");
  // The order matters: a role's position in guild.roles is its number. CreateGuild stores roles[i]
  // under the number i, and UpdateGuildRole uses the number as an index.
  for (RowsReader role = Run("SELECT * FROM guildroles WHERE guildId = ? ORDER BY guildRole", {guildId}); role.Read();)
    guild.roles.push_back({.roleName = role.GetString("roleName"),
                           .canInvite = role.GetBoolean("canInvite"),
                           .canKick = role.GetBoolean("canKick"),
                           .shareExpPercentage = role.GetByte("shareExpPercentage")});
  for (RowsReader skill = Run("SELECT skillId, skillLevel FROM guildskills WHERE guildId = ?", {guildId});
       skill.Read();)
    guild.SetSkillLevel(skill.GetInt32("skillId"), skill.GetInt16("skillLevel"));
  for (const SocialCharacterData& member :
       People(Run("SELECT * FROM people WHERE guildId = ? ORDER BY nameKey", {guildId})))
    guild.AddMember(member, member.guildRole);
  return guild;
}
GuildResp DatabaseStore::ReadGuild(const ReadGuildReq& asked) { return {Guild(asked.GuildId)}; }

// ---------------------------------------------------------------- founding and disbanding

GuildResp DatabaseStore::CreateGuild(const CreateGuildReq& asked) {
  if (KeyOf(asked.GuildName).empty()) throw StoreRefusal("a guild needs a name");
  // Checks again, though the map server has done so: the founder may have waited long for this turn.
  if (FindGuildName({asked.GuildName}).FoundAmount > 0) throw StoreRefusal("another guild looks like it");
  // The number is needed before the first INSERT, since the guild's row, its roles and the
  // founder's row all refer to it.
  const int32_t guildId = NewNumber("guild");
  const GuildData guild(guildId, asked.GuildName, asked.LeaderCharacterId);
  Run("INSERT INTO guilds (id, guildName, nameKey, leaderId, guildMessage, guildMessage2, guildOptions) "
      "VALUES (?, ?, ?, ?, '', '', '')",
      {guildId, guild.guildName, KeyOf(guild.guildName), guild.leaderId});
  // Lets FindGuildName find this guild when someone asks for a name that merely looks like it;
  // without the entry only the same key would match. An entry may outlive its guild, since
  // FindGuildName counts the rows in the table and not the entries.
  AddLook(guildLooks_, guild.guildName);
  for (size_t i = 0; i < guild.roles.size(); ++i) SaveGuildRole(guildId, static_cast<uint8_t>(i), guild.roles[i]);
  Change("character without a guild", "UPDATE characters SET guildId = ?, guildRole = ? WHERE id = ? AND guildId = 0",
         {guildId, GuildData::LEADER_ROLE, guild.leaderId});
  // A founder's open requests to other guilds are pointless now that he has a guild.
  ForgetGuildRequests(guild.leaderId);
  return {Guild(guildId)};
}
void DatabaseStore::ForgetGuildRequests(const std::string& characterId) {
  // Matches by prefix, so requests to whichever guild go at once, while links to characters stay.
  Run("DELETE FROM friendships WHERE characterId = ? AND friendId LIKE ?", {characterId, engine::Str(OF_GUILD, '%')});
}

// Deletes a guild with all that it has stored.
DatabaseStore::EmptyMessage DatabaseStore::DeleteGuild(const DeleteGuildReq& asked) {
  // The owner is stored as text, so guild 12 owns the storage with ownerId "12". Other types of
  // storage may use the same text, hence the check of the type.
  Run("DELETE FROM storages WHERE storageType = ? AND ownerId = ?",
      {static_cast<int>(StorageType::Guild), engine::Str(asked.GuildId)});
  Run("DELETE FROM friendships WHERE friendId = ?", {engine::Str(OF_GUILD, asked.GuildId)});
  // Has to reset guildId to 0: members left with the number of a deleted guild could not join
  // another, since joining requires 0.
  Run("UPDATE characters SET guildId = 0, guildRole = 0 WHERE guildId = ?", {asked.GuildId});
  Run("DELETE FROM guildroles WHERE guildId = ?", {asked.GuildId});
  Run("DELETE FROM guildskills WHERE guildId = ?", {asked.GuildId});
  Run("DELETE FROM guilds WHERE id = ?", {asked.GuildId});
  return {};
}

// ---------------------------------------------------------------- members and roles

void DatabaseStore::SetGuildRoleOf(const std::string& characterId, uint8_t guildRole) {
  // Finds the row by the character alone, so whether it belongs to the guild must be settled
  // before the call.
  Run("UPDATE characters SET guildRole = ? WHERE id = ?", {guildRole, characterId});
}

GuildResp DatabaseStore::UpdateGuildLeader(const UpdateGuildLeaderReq& asked) {
  GuildData guild = Guild(asked.GuildId);
  if (!guild.IsMember(asked.LeaderCharacterId)) throw StoreRefusal("the character is no member");
  // A copy, because SetLeader overwrites leaderId and the former leader's row must be updated,
  // too.
  const std::string before = guild.leaderId;
  guild.SetLeader(asked.LeaderCharacterId);
  // Asks for both roles after SetLeader, so the rows get what GuildData has made of the former and
  // the new leader. If both are the same character, its row is just written twice.
  for (const std::string& id : {before, guild.leaderId}) SetGuildRoleOf(id, guild.GetMemberRole(id));
  Run("UPDATE guilds SET leaderId = ? WHERE id = ?", {guild.leaderId, guild.id});
  return {Guild(guild.id)};
}

GuildResp DatabaseStore::UpdateGuildMemberRole(const UpdateGuildMemberRoleReq& asked) {
  GuildData guild = Guild(asked.GuildId);
  if (!guild.IsMember(asked.MemberCharacterId)) throw StoreRefusal("the character is no member");
  guild.SetMemberRole(asked.MemberCharacterId, asked.GuildRole);
  // Stores the role that GuildData now holds, not the number from the request.
  SetGuildRoleOf(asked.MemberCharacterId, guild.GetMemberRole(asked.MemberCharacterId));
  return {Guild(guild.id)};
}

GuildResp DatabaseStore::UpdateCharacterGuild(const UpdateCharacterGuildReq& asked) {
  const std::string& characterId = asked.SocialCharacterData.id;
  GuildData guild = Guild(asked.GuildId);
  // Comes before the check for room, so that a member of a full guild can still get another role.
  if (guild.IsMember(characterId)) return UpdateGuildMemberRole({asked.GuildId, asked.GuildRole, characterId});
  if (guild.CountMember() >= guild.MaxMember()) throw StoreRefusal("the guild is full");
  // Adds the character in memory first, since the UPDATE below asks the guild for the new member's
  // role.
  guild.AddMember(asked.SocialCharacterData, asked.GuildRole);
  Change("character without a guild", "UPDATE characters SET guildId = ?, guildRole = ? WHERE id = ? AND guildId = 0",
         {guild.id, guild.GetMemberRole(characterId), characterId});
  ForgetGuildRequests(characterId);
  return {Guild(guild.id)};
}

// Removes a character from its guild. The highest-ranking member becomes leader in place of a leader; a guild without
// members is deleted.
DatabaseStore::EmptyMessage DatabaseStore::ClearCharacterGuild(const ClearCharacterGuildReq& asked) {
  const GuildData guild = Guild(asked.GuildId);
  // Leaving a guild twice is no error: the second call finds no member and changes nothing.
  if (!guild.IsMember(asked.CharacterId)) return {};
  if (guild.CountMember() == 1) return DeleteGuild({asked.GuildId});
  if (guild.IsLeader(asked.CharacterId)) {
    std::string heir;
    // A lower number is a higher rank. Among roles 2, 1 and 1 the first member is taken, then
    // replaced by the second; the third isn't lower, so the second stays. An heir is found because
    // the guild has at least two members here.
    for (const auto& [id, member] : guild.members)
      if (id != asked.CharacterId && (heir.empty() || guild.GetMemberRole(id) < guild.GetMemberRole(heir))) heir = id;
    UpdateGuildLeader({asked.GuildId, heir});
  }
  // Must follow the change of leader, which writes a role into the leaving character's row; this
  // clears it again along with the guild.
  Run("UPDATE characters SET guildId = 0, guildRole = 0 WHERE id = ?", {asked.CharacterId});
  return {};
}

void DatabaseStore::SaveGuildRole(int32_t guildId, uint8_t guildRole, const GuildRoleData& role) {
  // Serves new and changed roles alike. REPLACE drops the old row and inserts a new one, so a
  // column added to the table must be listed here, or it falls back to its default with each
  // change.
  Run("REPLACE INTO guildroles (guildId, guildRole, roleName, canInvite, canKick, shareExpPercentage) "
      "VALUES (?, ?, ?, ?, ?, ?)",
      {guildId, guildRole, role.roleName, role.canInvite, role.canKick, role.shareExpPercentage});
}
GuildResp DatabaseStore::UpdateGuildRole(const UpdateGuildRoleReq& asked) {
  GuildData guild = Guild(asked.GuildId);
  // Also guards the index into guild.roles below.
  if (!guild.IsRoleAvailable(asked.GuildRole)) throw StoreRefusal("the guild has no such role");
  guild.SetRole(asked.GuildRole, {asked.RoleName, asked.CanInvite, asked.CanKick, asked.ShareExpPercentage});
  SaveGuildRole(guild.id, asked.GuildRole, guild.roles[asked.GuildRole]);
  return {guild};
}

// ---------------------------------------------------------------- its messages

GuildResp DatabaseStore::UpdateGuildMessage(const UpdateGuildMessageReq& asked) {
  Change("guild", "UPDATE guilds SET guildMessage = ? WHERE id = ?", {asked.GuildMessage, asked.GuildId});
  return {Guild(asked.GuildId)};
}
// Takes the same type of request as UpdateGuildMessage; the method called decides which of the two
// columns gets the text.
GuildResp DatabaseStore::UpdateGuildMessage2(const UpdateGuildMessageReq& asked) {
  Change("guild", "UPDATE guilds SET guildMessage2 = ? WHERE id = ?", {asked.GuildMessage, asked.GuildId});
  return {Guild(asked.GuildId)};
}
// Sets the score to the given value and doesn't add to it, unlike experience and gold.
GuildResp DatabaseStore::UpdateGuildScore(const UpdateGuildScoreReq& asked) {
  Change("guild", "UPDATE guilds SET score = ? WHERE id = ?", {asked.Score, asked.GuildId});
  return {Guild(asked.GuildId)};
}
GuildResp DatabaseStore::UpdateGuildRank(const UpdateGuildRankReq& asked) {
  Change("guild", "UPDATE guilds SET guildRank = ? WHERE id = ?", {asked.Rank, asked.GuildId});
  return {Guild(asked.GuildId)};
}
// Replaces the whole string, so the request must carry the unchanged options as well.
GuildResp DatabaseStore::UpdateGuildOptions(const UpdateGuildOptionsReq& asked) {
  Change("guild", "UPDATE guilds SET guildOptions = ? WHERE id = ?", {asked.Options, asked.GuildId});
  return {Guild(asked.GuildId)};
}
// Just stores the flag: requests already waiting in friendships stay there.
GuildResp DatabaseStore::UpdateGuildAutoAcceptRequests(const UpdateGuildAutoAcceptRequestsReq& asked) {
  Change("guild", "UPDATE guilds SET autoAcceptRequests = ? WHERE id = ?", {asked.AutoAcceptRequests, asked.GuildId});
  return {Guild(asked.GuildId)};
}

// ---------------------------------------------------------------- experience and gold

GuildResp DatabaseStore::IncreaseGuildExp(const IncreaseGuildExpReq& asked) {
  GuildData guild = Guild(asked.GuildId);
  GameInstance::Singleton()->socialSystemSetting->IncreaseGuildExp(guild, asked.Exp);
  // Writes finished values worked out from the row read above, not differences. All three go
  // together, since the setting gets the whole guild and may change level, experience and skill
  // points at once.
  Run("UPDATE guilds SET guildLevel = ?, exp = ?, skillPoint = ? WHERE id = ?",
      {guild.level, guild.exp, guild.skillPoint, guild.id});
  return {guild};
}

GuildResp DatabaseStore::AddGuildSkill(const AddGuildSkillReq& asked) {
  GuildData guild = Guild(asked.GuildId);
  // Asks first whether the skill exists, so the guild is never asked for the maximum level of an
  // unknown one.
  if (!GameInstance::GuildSkills().Has(asked.SkillId) || guild.IsSkillReachedMaxLevel(asked.SkillId) ||
      guild.skillPoint <= 0)
    throw StoreRefusal("the guild can't learn that now");
  guild.AddSkillLevel(asked.SkillId);
  Run("REPLACE INTO guildskills (guildId, skillId, skillLevel) VALUES (?, ?, ?)",
      {guild.id, asked.SkillId, guild.GetSkillLevel(asked.SkillId)});
  // Saves the points as AddSkillLevel has left them; level and points are in different tables, so
  // both statements are needed.
  Run("UPDATE guilds SET skillPoint = ? WHERE id = ?", {guild.skillPoint, guild.id});
  return {guild};
}

GuildGoldResp DatabaseStore::GetGuildGold(const GetGuildGoldReq& asked) {
  // Reads one column, since Guild() would load roles, skills and members as well.
  return {Find("guild", "SELECT gold FROM guilds WHERE id = ?", {asked.GuildId}).GetInt32(0)};
}
void DatabaseStore::ExpectMember(const std::string& characterId, int32_t guildId) {
  if (Person(characterId).guildId != guildId) throw StoreRefusal("the character is no member");
}
GuildGoldResp DatabaseStore::ChangeGuildGold(const ChangeGuildGoldReq& asked) {
  // When given_ is set, the character it names must belong to the guild whose gold changes.
  if (given_) ExpectMember(given_->CharacterId, asked.GuildId);
  // Checks and changes in one statement; a negative amount takes gold out. With 100 in the guild,
  // -150 would give -50, so no row matches and the gold stays. The upper bound is the largest
  // int32_t, the type in which gold is read.
  Change("guild with so much gold, or room for it",
         "UPDATE guilds SET gold = gold + ? WHERE id = ? AND gold + ? BETWEEN 0 AND 2147483647",
         {asked.ChangeAmount, asked.GuildId, asked.ChangeAmount});
  return GetGuildGold({asked.GuildId});
}

}  // namespace Kalvora::MMO
