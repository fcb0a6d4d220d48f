#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "online/database/DatabaseStore.h"
#include "online/database/StoredRecords.h"

namespace Kalvora::MMO {

// ---------------------------------------------------------------- reading and writing rows

// The record in a row of "heroes", with what other requests have changed about the character since it was stored.
PlayerCharacterPtr DatabaseStore::Character(const RowsReader& row) const {
  const auto character = std::make_shared<PlayerCharacterData>();
  if (!Unpack(row.GetBlob("data"), *character))
    throw DatabaseError(engine::Str("the record of character ", row.GetString("id"), " is damaged"));
  character->SetId(row.GetString("id"));
  character->SetUserId(row.GetString("userId"));
  character->SetPartyId(row.GetInt32("partyId"));
  character->SetGuildId(row.GetInt32("guildId"));
  character->SetGuildRole(row.GetByte("guildRole"));
  character->SetUnmuteTime(row.GetInt64("unmuteTime"));
  character->SetUserGold(row.GetInt32("gold"));
  character->SetUserCash(row.GetInt32("cash"));
  return character;
}

// Only the map server that holds a character's lease saves it; without a lease, any program does.
static constexpr std::string_view SAVE =
    "UPDATE characters SET dataId = ?, level = ?, factionId = ?, currentHp = ?, "
    "currentMp = ?, data = ? WHERE id = ? AND keeper = ?";
static SqlRow RowOf(const PlayerCharacterData& character, const std::string& leaseHolder) {
  return {character.DataId(),    character.Level(), character.FactionId(), character.CurrentHp(),
          character.CurrentMp(), Pack(character),   character.Id(),        leaseHolder};
}
static constexpr std::string_view SAVE_SUMMON_BUFFS =
    "UPDATE characters SET summonBuffs = ? WHERE id = ? AND keeper = ?";
static SqlRow RowOf(const SavedSummonBuffs& buffs, const std::string& leaseHolder) {
  return {Pack(buffs.SummonBuffs), buffs.CharacterId, leaseHolder};
}

void DatabaseStore::SaveCharacter(const PlayerCharacterData& character, std::vector<std::string>& taken) {
  if (character.Id().empty()) throw StoreRefusal("a character without an id can't be saved");
  if (database_.RunForEach(SAVE, {RowOf(character, CallerSession())}) == 0)
    taken.push_back("character:" + character.Id());  // or it was deleted while that server was silent
}
void DatabaseStore::SaveSummonBuffs(const SavedSummonBuffs& buffs, std::vector<std::string>& taken) {
  if (database_.RunForEach(SAVE_SUMMON_BUFFS, {RowOf(buffs, CallerSession())}) == 0)
    taken.push_back("character:" + buffs.CharacterId);
}
bool DatabaseStore::SaveCharacters(const std::vector<const SaveTransaction*>& saves) {
  std::vector<SqlRow> characters, summonBuffs;
  for (const SaveTransaction* asked : saves) {
    for (const PlayerCharacterPtr& each : asked->Characters) characters.push_back(RowOf(*each, asked->Session));
    for (const SavedSummonBuffs& each : asked->SummonBuffs) summonBuffs.push_back(RowOf(each, asked->Session));
  }
  return database_.RunForEach(SAVE, characters) == std::ssize(characters) &&
         database_.RunForEach(SAVE_SUMMON_BUFFS, summonBuffs) == std::ssize(summonBuffs);
}

// ---------------------------------------------------------------- an account's characters

CharacterResp DatabaseStore::CreateCharacter(const CreateCharacterReq& asked) {
  PlayerCharacterData& character = *asked.CharacterData;
  Find("account", "SELECT id FROM users WHERE id = ?", {asked.UserId});
  if (KeyOf(character.CharacterName()).empty()) throw StoreRefusal("a character needs a name");
  // Checks again, though the lobby has done so: two players may ask for one name at the same moment.
  if (FindCharacterName({character.CharacterName()}).FoundAmount > 0) throw StoreRefusal("somebody looks like it");
  if (character.Id().empty()) character.SetId(GenericUtils::GetUniqueId());
  character.SetUserId(asked.UserId);
  Run("INSERT INTO characters (id, userId, characterName, nameKey, dataId, level, factionId, currentHp, currentMp, "
      "keeper, data, summonBuffs) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, '', ?, ?)",
      {character.Id(), asked.UserId, character.CharacterName(), KeyOf(character.CharacterName()), character.DataId(),
       character.Level(), character.FactionId(), character.CurrentHp(), character.CurrentMp(), Pack(character),
       Pack(std::vector<CharacterBuffPtr>())});
  AddLook(characterLooks_, character.CharacterName());
  names_ += KeyOf(character.CharacterName()) + '\n';
  return ReadCharacter({asked.UserId, character.Id()});
}

CharacterResp DatabaseStore::ReadCharacter(const ReadCharacterReq& asked) {
  return {Character(
      Find("character", "SELECT * FROM heroes WHERE id = ? AND userId = ?", {asked.CharacterId, asked.UserId}))};
}

CharactersResp DatabaseStore::ReadCharacters(const ReadCharactersReq& asked) {
  CharactersResp answer;
  for (RowsReader rows = Run("SELECT * FROM heroes WHERE userId = ?", {asked.UserId}); rows.Read();) {
    try {
      answer.List.push_back(Character(rows));
    } catch (const DatabaseError& error) {  // the player's other characters can still be played
      engine::LogError("Database", error.what());
    }
  }
  return answer;
}

CharacterResp DatabaseStore::UpdateCharacter(const UpdateCharacterReq& asked) {
  std::vector<std::string> taken;
  SaveCharacter(*asked.CharacterData, taken);
  if (!taken.empty()) throw StoreRefusal(taken);
  if (together_) return {};
  return {Character(Find("character", "SELECT * FROM heroes WHERE id = ?", {asked.CharacterData->Id()}))};
}

// Game masters type "_" for each blank.
static std::string FormerKey(const std::string& nameKey) { return engine::Replace(nameKey, "_", " "); }

DatabaseStore::EmptyMessage DatabaseStore::DeleteCharacter(const DeleteCharacterReq& asked) {
  const RowsReader row = Find("character", "SELECT keeper, nameKey FROM characters WHERE id = ? AND userId = ?",
                              {asked.CharacterId, asked.UserId});
  const std::string leaseHolder = row.GetString(0);
  if (!leaseHolder.empty() && !IsSilent(leaseHolder)) throw StoreRefusal("the character is being played");
  LeaveGroups(asked.CharacterId);
  Run("DELETE FROM friendships WHERE characterId = ?", {asked.CharacterId});
  Run("DELETE FROM friendships WHERE friendId = ?", {asked.CharacterId});
  Run("DELETE FROM dues WHERE characterId = ?", {asked.CharacterId});
  Run("REPLACE INTO formerNames (nameKey, userId) VALUES (?, ?)", {FormerKey(row.GetString(1)), asked.UserId});
  Run("DELETE FROM characters WHERE id = ?", {asked.CharacterId});
  Run("REPLACE INTO formerCharacters (id, userId) VALUES (?, ?)", {asked.CharacterId, asked.UserId});
  ForgetName(row.GetString(1));
  return {};
}

// ---------------------------------------------------------------- by name

GetIdByCharacterNameResp DatabaseStore::GetIdByCharacterName(const GetIdByCharacterNameReq& asked) {
  RowsReader rows = Run("SELECT id FROM characters WHERE nameKey = ?", {KeyOf(asked.CharacterName)});
  return {rows.Read() ? rows.GetString(0) : ""};
}
// The key of one character's name; after "seen", those of all confusable names.
std::set<std::string> DatabaseStore::KeysOf(const std::string& name) const {
  return name.starts_with(SEEN) ? KeysLike(characterLooks_, name.substr(SEEN.size())) : std::set{KeyOf(name)};
}
GetUserIdByCharacterNameResp DatabaseStore::GetUserIdByCharacterName(const GetUserIdByCharacterNameReq& asked) {
  const std::string& name = asked.CharacterName;
  if (name.starts_with(FORMER)) {
    RowsReader former =
        Run("SELECT userId FROM formerNames WHERE nameKey = ?", {FormerKey(KeyOf(name.substr(FORMER.size())))});
    return {former.Read() ? former.GetString(0) : ""};
  }
  for (const std::string& key : KeysOf(name))
    if (RowsReader row = Run("SELECT userId FROM characters WHERE nameKey = ?", {key}); row.Read())
      return {row.GetString(0)};
  return {};
}
DatabaseStore::EmptyMessage DatabaseStore::SetCharacterUnmuteTimeByName(const SetCharacterUnmuteTimeByNameReq& asked) {
  int64_t muted = 0;
  for (const std::string& key : KeysOf(asked.CharacterName))
    muted += Run("UPDATE characters SET unmuteTime = ? WHERE nameKey = ?", {asked.UnmuteTime, key}).changedRows;
  if (muted == 0) throw StoreRefusal("there is no such character");
  return {};
}

// ---------------------------------------------------------------- the buffs of a character's summons

GetSummonBuffsResp DatabaseStore::GetSummonBuffs(const GetSummonBuffsReq& asked) {
  const RowsReader row = Find("character", "SELECT summonBuffs FROM characters WHERE id = ?", {asked.CharacterId});
  GetSummonBuffsResp answer;
  if (!Unpack(row.GetBlob(0), answer.SummonBuffs))
    throw DatabaseError(engine::Str("the summons' buffs of character ", asked.CharacterId, " are damaged"));
  return answer;
}
DatabaseStore::EmptyMessage DatabaseStore::SetSummonBuffs(const SetSummonBuffsReq& asked) {
  std::vector<std::string> taken;
  SaveSummonBuffs({asked.CharacterId, asked.SummonBuffs}, taken);
  if (!taken.empty()) throw StoreRefusal(taken);
  return {};
}

}  // namespace Kalvora::MMO
