#include <set>

#include "online/database/DatabaseStore.h"

namespace Kalvora::MMO {

// Rows of "people" as other players see them: without the account.
std::vector<SocialCharacterData> DatabaseStore::People(RowsReader rows) const {
  std::vector<SocialCharacterData> people;
  while (rows.Read())
    people.push_back({.id = rows.GetString("id"),
                      .characterName = rows.GetString("characterName"),
                      .dataId = rows.GetInt32("dataId"),
                      .level = rows.GetInt16("level"),
                      .factionId = rows.GetInt32("factionId"),
                      .partyId = rows.GetInt32("partyId"),
                      .guildId = rows.GetInt32("guildId"),
                      .guildRole = rows.GetByte("guildRole"),
                      .currentHp = rows.GetInt32("currentHp"),
                      .currentMp = rows.GetInt32("currentMp")});
  return people;
}

SocialCharacterData DatabaseStore::Person(const std::string& characterId) {
  const std::vector<SocialCharacterData> found = People(Run("SELECT * FROM people WHERE id = ?", {characterId}));
  if (found.empty()) throw StoreRefusal("there is no such character");
  return found.front();
}

// ---------------------------------------------------------------- search by a part of the name

static constexpr size_t MAX_NAME_BYTES =
    600;  // bytes: no column is longer, and the database can't search for longer ones

static std::string Containing(std::string part) {
  for (const char* sign : {"!", "%", "_"}) part = engine::Replace(part, sign, engine::Str("!", sign));
  return engine::Str("%", part, "%");
}

// Reads little, since all other requests wait meanwhile: guilds are sorted by name only, the page asked for is read
// whole, and members are just counted. The last of 40,000 guilds come as quickly as the first.
GuildListResp DatabaseStore::FindGuilds(const FindGuildsReq& asked) {
  const std::string name = KeyOf(asked.GuildName);
  if (name.size() > MAX_NAME_BYTES) return {};
  GuildListResp answer;
  GuildData guild;  // what it has learned: a row for each skill
  for (RowsReader row =
           Run("SELECT found.*, COALESCE(skillId, 0) AS skill, COALESCE(skillLevel, 0) AS skillLevel, "
               "(SELECT COUNT(*) FROM characters WHERE characters.guildId = found.id) AS members FROM "
               "(SELECT guilds.* FROM (SELECT nameKey AS name FROM guilds WHERE nameKey = ? UNION SELECT * "
               "FROM (SELECT nameKey FROM guilds WHERE nameKey LIKE ? ESCAPE '!' ORDER BY nameKey LIMIT ? "
               "OFFSET ?) AS alike) AS names LEFT JOIN guilds ON guilds.nameKey = name) AS found "
               "LEFT JOIN guildskills ON guildskills.guildId = found.id "
               "ORDER BY nameKey = ? DESC, nameKey",
               {name, Containing(name), asked.Take, asked.Skip, name});
       row.Read();) {
    if (const int32_t id = row.GetInt32("id"); guild.id != id) {
      guild = {};
      guild.id = id;
      answer.List.push_back({.id = id,
                             .guildName = row.GetString("guildName"),
                             .level = row.GetInt16("guildLevel"),
                             .fieldOptions = asked.FieldOptions,
                             .guildMessage = row.GetString("guildMessage"),
                             .guildMessage2 = row.GetString("guildMessage2"),
                             .score = row.GetInt32("score"),
                             .options = row.GetString("guildOptions"),
                             .autoAcceptRequests = row.GetBoolean("autoAcceptRequests"),
                             .rank = row.GetInt32("guildRank"),
                             .currentMembers = row.GetInt32("members")});
    }
    guild.SetSkillLevel(row.GetInt32("skill"), row.GetInt16("skillLevel"));
    answer.List.back().maxMembers = guild.MaxMember();
  }
  return answer;
}

SocialCharactersResp DatabaseStore::FindCharacters(const FindCharacterNameReq& asked) {
  const std::string name = KeyOf(asked.CharacterName);
  if (name.empty() || name.size() > MAX_NAME_BYTES || name.contains('\n')) return {};
  if (!hasNames_) ReadNames();
  constexpr size_t MAX_FOUND = 50;
  std::set<std::string> found{name};  // the one of exactly this name comes first, however many others contain it
  for (size_t at = 0; found.size() <= MAX_FOUND && (at = names_.find(name, at)) != std::string::npos;) {
    const size_t begin = names_.rfind('\n', at) + 1;
    at = names_.find('\n', at) + 1;
    found.insert(names_.substr(begin, at - 1 - begin));
  }
  SocialCharactersResp answer;
  for (const std::string& each : found)
    for (SocialCharacterData& person : People(Run("SELECT * FROM people WHERE nameKey = ?", {each})))
      answer.List.push_back(std::move(person));
  return answer;
}

// ---------------------------------------------------------------- links

// Links one character to another. A link is a friend request until the other character is linked back; then both are
// friends.
SocialCharactersResp DatabaseStore::CreateFriend(const CreateFriendReq& asked) {
  const auto& [from, to] = std::tie(asked.Character1Id, asked.Character2Id);
  if (from == to) throw StoreRefusal("nobody is his own friend");
  Person(from);
  if (to.starts_with(OF_GUILD)) Guild(engine::ParseNumber<int32_t>(to.substr(OF_GUILD.size())).value_or(0));
  else Person(to);
  const bool isAnswer =
      Run("UPDATE friendships SET isAnswered = 1 WHERE characterId = ? AND friendId = ?", {to, from}).changedRows > 0;
  Run("REPLACE INTO friendships (characterId, friendId, isAnswered) VALUES (?, ?, ?)", {from, to, isAnswer});
  // Deletes friend requests of the lowest levels when there are too many: spam from hundreds of new characters must not
  // hide a real one.
  constexpr int64_t MAX_REQUESTS = 500;
  if (Find("question", "SELECT COUNT(*) FROM friendships WHERE friendId = ? AND isAnswered = 0", {to}).GetInt64(0) >
      MAX_REQUESTS)
    for (RowsReader rest = Run("SELECT id FROM friendships JOIN people ON id = characterId WHERE friendId = ? AND "
                               "isAnswered = 0 ORDER BY level DESC LIMIT 200 OFFSET 400",
                               {to});
         rest.Read();)
      Run("DELETE FROM friendships WHERE characterId = ? AND friendId = ?", {rest.GetString(0), to});
  return ReadFriends({from});
}
SocialCharactersResp DatabaseStore::DeleteFriend(const DeleteFriendReq& asked) {
  Run("DELETE FROM friendships WHERE characterId = ? AND friendId = ?", {asked.Character1Id, asked.Character2Id});
  Run("DELETE FROM friendships WHERE characterId = ? AND friendId = ?", {asked.Character2Id, asked.Character1Id});
  return ReadFriends({asked.Character1Id});
}
SocialCharactersResp DatabaseStore::ReadFriends(const ReadFriendsReq& asked) {
  if (asked.CharacterId == PLAYED) {
    if (CallerSession().empty()) throw StoreRefusal("the request names no caller");
    return {People(
        Run("SELECT people.* FROM characters JOIN people ON people.id = characters.id WHERE characters.keeper = ?",
            {CallerSession()}))};
  }
  // Looks up 500 characters at most: an attacker can create thousands that befriend each other.
  if (asked.CharacterId.starts_with(ASKING))
    return {
        People(Run("SELECT people.* FROM (SELECT characterId AS found FROM friendships WHERE friendId = ? AND "
                   "isAnswered = 0 LIMIT 500) AS links JOIN people ON people.id = found ORDER BY level DESC, nameKey",
                   {asked.CharacterId.substr(ASKING.size())}))};
  return {
      People(Run("SELECT people.* FROM (SELECT friendId AS found FROM friendships WHERE characterId = ? AND "
                 "isAnswered = 1 LIMIT 500) AS links JOIN people ON people.id = found ORDER BY nameKey",
                 {asked.CharacterId}))};
}

}  // namespace Kalvora::MMO
