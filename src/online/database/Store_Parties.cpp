/*
 * Stores parties as rows with two sharing flags and a leader, while the members are the characters
 * whose partyId names the party; 0 means none. Joining and leaving therefore change only the
 * character's row, and Party() gathers the members anew for the answer. When a leader leaves,
 * another member takes over, and the last one to leave takes the party with him.
 */
#include "online/database/DatabaseStore.h"

namespace Kalvora::MMO {

// A party's row. Its members are in the characters' own rows.
PartyData DatabaseStore::Party(int32_t partyId) {
  const RowsReader row = Find("party", "SELECT shareExp, shareItem, leaderId FROM parties WHERE id = ?", {partyId});
  PartyData party;
  party.id = partyId;
  party.Setting(row.GetBoolean("shareExp"), row.GetBoolean("shareItem"));
  party.leaderId = row.GetString("leaderId");
  for (const SocialCharacterData& member :
       People(Run("SELECT * FROM people WHERE partyId = ? ORDER BY nameKey", {partyId})))
    party.AddMember(member);
  return party;
}

PartyResp DatabaseStore::CreateParty(const CreatePartyReq& asked) {
  const int32_t partyId = NewNumber("party");
  Run("INSERT INTO parties (id, shareExp, shareItem, leaderId) VALUES (?, ?, ?, ?)",
      {partyId, asked.ShareExp, asked.ShareItem, asked.LeaderCharacterId});
  Change("character without a party", "UPDATE characters SET partyId = ? WHERE id = ? AND partyId = 0",
         {partyId, asked.LeaderCharacterId});
  return {Party(partyId)};
}

PartyResp DatabaseStore::UpdateParty(const UpdatePartyReq& asked) {
  // Writes both flags each time, so the request must carry the unchanged one, too.
  Change("party", "UPDATE parties SET shareExp = ?, shareItem = ? WHERE id = ?",
         {asked.ShareExp, asked.ShareItem, asked.PartyId});
  return {Party(asked.PartyId)};
}

PartyResp DatabaseStore::UpdatePartyLeader(const UpdatePartyLeaderReq& asked) {
  if (Person(asked.LeaderCharacterId).partyId != asked.PartyId) throw StoreRefusal("the character is no member");
  Change("party", "UPDATE parties SET leaderId = ? WHERE id = ?", {asked.LeaderCharacterId, asked.PartyId});
  return {Party(asked.PartyId)};
}

DatabaseStore::EmptyMessage DatabaseStore::DeleteParty(const DeletePartyReq& asked) {
  // Frees the members, who otherwise couldn't join another party, since that requires partyId 0.
  Run("UPDATE characters SET partyId = 0 WHERE partyId = ?", {asked.PartyId});
  Run("DELETE FROM parties WHERE id = ?", {asked.PartyId});
  return {};
}

PartyResp DatabaseStore::UpdateCharacterParty(const UpdateCharacterPartyReq& asked) {
  const std::string& characterId = asked.SocialCharacterData.id;
  const PartyData party = Party(asked.PartyId);
  // Comes before the check for room: a member of a full party gets the party as it is, not a
  // refusal.
  if (party.IsMember(characterId)) return {party};
  if (party.CountMember() >= party.MaxMember()) throw StoreRefusal("the party is full");
  Change("character without a party", "UPDATE characters SET partyId = ? WHERE id = ? AND partyId = 0",
         {asked.PartyId, characterId});
  // Reads the party again, since the copy above lacks the new member.
  return {Party(asked.PartyId)};
}

// Removes a character from its party. Another member becomes leader in place of a leader; a party without members is
// deleted.
DatabaseStore::EmptyMessage DatabaseStore::ClearCharacterParty(const ClearCharacterPartyReq& asked) {
  // Checks membership and removes in one step: no changed row means that the character wasn't in
  // this party.
  if (Run("UPDATE characters SET partyId = 0 WHERE id = ? AND partyId = ?", {asked.CharacterId, asked.PartyId})
          .changedRows == 0)
    return {};
  // Read after the removal, so the members no longer include the character, but leaderId still
  // names it if it led. If A leads A and B and leaves, B is the first member left and becomes
  // leader; when B leaves, too, the count is 0 and the party is deleted.
  const PartyData party = Party(asked.PartyId);
  if (party.CountMember() == 0) return DeleteParty({asked.PartyId});
  if (party.IsLeader(asked.CharacterId)) UpdatePartyLeader({asked.PartyId, party.members.begin()->first});
  return {};
}

PartyResp DatabaseStore::ReadParty(const ReadPartyReq& asked) { return {Party(asked.PartyId)}; }

void DatabaseStore::LeaveGroups(const std::string& characterId) {
  // Read once for both steps, since leaving the party doesn't change guildId.
  const SocialCharacterData person = Person(characterId);
  if (person.partyId != 0) ClearCharacterParty({characterId, person.partyId});
  if (person.guildId != 0) ClearCharacterGuild({characterId, person.guildId});
}

}  // namespace Kalvora::MMO
