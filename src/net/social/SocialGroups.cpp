/*
 * Keeps the state of parties and guilds, applies changes to it, and turns it into bytes and back.
 * The base holds the members by id and one leader; a guild has a second map with their roles, so
 * its overrides change both together. Messages about members enter through
 * UpdateSocialGroupMember, the others through Update of each kind, and where a rule must hold they
 * end in the setters. The bonuses of a guild's skills are summed when asked for, and kept until a
 * level is set or the guild is read anew.
 */
#include "net/social/SocialGroups.h"

#include "core/GameInstance.h"
#include "gamedata/GuildSkill.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/messages/SocialMessages.h"
#include "net/social/SocialSystemSetting.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- what is known of a member

SocialCharacterData SocialCharacterData::Create(const IPlayerCharacterData& character) {
  // What isn't named here keeps its default: userId stays empty, maxHp and maxMp stay 0.
  return {.id = character.Id(),
          .characterName = character.CharacterName(),
          .dataId = character.DataId(),
          .level = character.Level(),
          .factionId = character.FactionId(),
          .partyId = character.PartyId(),
          .guildId = character.GuildId(),
          .guildRole = character.GuildRole(),
          .currentHp = character.CurrentHp(),
          .currentMp = character.CurrentMp()};
}
SocialCharacterData SocialCharacterData::Create(const BasePlayerCharacterEntity& character) {
  // The cast picks the overload above. Without it the call would choose this very function again
  // and never end.
  SocialCharacterData summary = Create(static_cast<const IPlayerCharacterData&>(character));
  summary.maxHp = character.MaxHp();
  summary.maxMp = character.MaxMp();
  return summary;
}

// ---------------------------------------------------------------- any group

const SocialSystemSetting& SocialGroupData::SystemSetting() { return *GameInstance::Singleton()->socialSystemSetting; }

// A new member is stored whole. For a known one just these three fields are replaced, so its
// health, party and guild stay as the last update left them.
void SocialGroupData::AddMember(const SocialCharacterData& member) {
  if (members.TryAdd(member.id, member)) return;
  SocialCharacterData& known = members[member.id];
  known.characterName = member.characterName;
  known.dataId = member.dataId;
  known.level = member.level;
}
// Replaces the whole record, but only of a member: an update that comes after a removal doesn't
// bring the character back.
void SocialGroupData::UpdateMember(const SocialCharacterData& member) {
  if (SocialCharacterData* known = members.Find(member.id)) *known = member;
}
bool SocialGroupData::RemoveMember(const std::string& characterId) { return members.Remove(characterId); }
// An id that isn't a member's is ignored and the old leader stays, so a new leader has to be added
// first.
void SocialGroupData::SetLeader(const std::string& characterId) {
  if (IsMember(characterId)) leaderId = characterId;
}

// The calls are virtual, so in a guild Add, Remove and Clear take care of the roles too, while
// Update leaves the role alone. True means that the message was for this group, even if the member
// it names was unknown.
bool SocialGroupData::UpdateSocialGroupMember(const UpdateSocialMemberMessage& message) {
  using enum UpdateSocialMemberMessage::UpdateType;
  if (message.socialId != id) return false;
  switch (message.type) {
    case Add:
      AddMember(message.character);
      break;
    case Update:
      UpdateMember(message.character);
      break;
    case Remove:
      RemoveMember(message.character.id);
      break;
    case Clear:
      ClearMembers();
      break;
  }
  return true;
}

std::vector<SocialCharacterData> SocialGroupData::SortedMembers() const {
  const IClientOnlineCharacterHandlers* online = GameInstance::ClientOnlineCharacterHandlers();
  // Where there are no client handlers, nobody counts as online, and all but the leader get 2.
  const auto place = [&](const SocialCharacterData& member) {
    return IsLeader(member.id) ? 0 : online && online->IsCharacterOnline(member.id) ? 1 : 2;
  };
  std::vector<SocialCharacterData> sorted;
  // One pass for each place keeps the map's order among equals. With A offline, B online and C
  // leading, the passes add C, then B, then A.
  for (const int next : {0, 1, 2})
    for (const auto& [characterId, member] : members)
      if (place(member) == next) sorted.push_back(member);
  return sorted;
}

// ---------------------------------------------------------------- a party

PartyData::PartyData(int32_t partyId, bool sharesExp, bool sharesItem, const SocialCharacterData& leader)
    : PartyData(partyId, sharesExp, sharesItem, leader.id) {
  // The other constructor has already added the leader with an id alone, so this fills in the
  // name, class and level of a known member and no more.
  AddMember(leader);
}
PartyData::PartyData(int32_t partyId, bool sharesExp, bool sharesItem, const std::string& leader)
    : shareExp(sharesExp), shareItem(sharesItem) {
  id = partyId;
  leaderId = leader;
  AddMember({.id = leader});
}

int32_t PartyData::MaxMember() const { return SystemSetting().maxPartyMember; }
// If the setting lets members invite, the answer is yes for whatever id is given; membership isn't
// looked up here.
bool PartyData::CanInvite(const std::string& characterId) const {
  return IsLeader(characterId) || SystemSetting().partyMemberCanInvite;
}
bool PartyData::CanKick(const std::string& characterId) const {
  return IsLeader(characterId) || SystemSetting().partyMemberCanKick;
}

// Other types of change leave the party as it is.
void PartyData::Update(const UpdatePartyMessage& change) {
  using Type = UpdatePartyMessage::UpdateType;
  if (change.type == Type::ChangeLeader) SetLeader(change.characterId);
  if (change.type == Type::Setting) Setting(change.shareExp, change.shareItem);
}

// ---------------------------------------------------------------- a guild's members and their roles

GuildData::GuildData(int32_t guildId, std::string name, const SocialCharacterData& leader)
    : GuildData(guildId, std::move(name), leader.id) {
  AddMember(leader);
}
// The roles are a copy of the game's, so SetRole changes them for this guild alone.
GuildData::GuildData(int32_t guildId, std::string name, const std::string& leader)
    : guildName(std::move(name)), roles(SystemSetting().guildMemberRoles) {
  id = guildId;
  // Must come before AddMember, which compares the id with leaderId: otherwise the founder would
  // get the lowest role.
  leaderId = leader;
  AddMember({.id = leader});
}

void GuildData::AddMember(const SocialCharacterData& member) {
  // This sets the role even of a member already known, who is back at the lowest one unless
  // leading. To give another role, use the overload below.
  AddMember(member, IsLeader(member.id) ? LEADER_ROLE : LowestMemberRole());
}
void GuildData::AddMember(const SocialCharacterData& member, uint8_t guildRole) {
  // The member goes in first, because SetMemberRole ignores whoever isn't one.
  SocialGroupData::AddMember(member);
  SetMemberRole(member.id, guildRole);
}
void GuildData::UpdateMember(const SocialCharacterData& member, uint8_t guildRole) {
  UpdateMember(member);
  SetMemberRole(member.id, guildRole);
}
bool GuildData::RemoveMember(const std::string& characterId) {
  // The role goes with the member, so none is left behind to be sent along. leaderId isn't
  // touched.
  memberRoles.Remove(characterId);
  return SocialGroupData::RemoveMember(characterId);
}
void GuildData::ClearMembers() {
  memberRoles.Clear();
  SocialGroupData::ClearMembers();
}
void GuildData::SetLeader(const std::string& characterId) {
  if (!IsMember(characterId)) return;
  // The old leader steps down before the new one is set. With three roles, A gets 2 and B gets 0;
  // if B was the leader already, the last line puts the 0 back.
  memberRoles[leaderId] = LowestMemberRole();
  leaderId = characterId;
  memberRoles[leaderId] = LEADER_ROLE;
}
int32_t GuildData::MaxMember() const { return SystemSetting().maxGuildMember + IncreaseMaxMember(); }

std::vector<GuildData::SortedMember> GuildData::GetSortedMembers() const {
  std::vector<SortedMember> sorted;
  for (SocialCharacterData& member : SortedMembers()) {
    // Read before the move below, which takes the id away with the member.
    const uint8_t role = GetMemberRole(member.id);
    sorted.push_back({std::move(member), role});
  }
  return sorted;
}

// The fallbacks serve a guild without roles, such as one made empty and not yet read: role 0 is
// "Master", who may invite and kick, and any other is "Member".
GuildRoleData GuildData::GetRole(uint8_t guildRole) const {
  if (IsRoleAvailable(guildRole)) return roles[guildRole];
  if (guildRole == LEADER_ROLE) return {.roleName = "Master", .canInvite = true, .canKick = true};
  return {.roleName = "Member"};
}
void GuildData::SetRole(uint8_t guildRole, const GuildRoleData& role) {
  if (!IsRoleAvailable(guildRole)) return;
  roles[guildRole] = role;
  // The role is copied whole, then its share is cut to the cap: with a cap of 20, a share of 50
  // becomes 20 and one of 10 stays.
  roles[guildRole].shareExpPercentage = std::min(role.shareExpPercentage, SystemSetting().maxShareExpPercentage);
}
// The first role is the leader's, who has no other unless one was given.
uint8_t GuildData::GetMemberRole(const std::string& characterId) const {
  // A stored 0 counts for nothing by itself, since leaderId decides who leads: anyone else with a
  // 0, or with no entry, has the lowest role.
  const uint8_t* role = memberRoles.Find(characterId);
  if (role && *role != LEADER_ROLE) return *role;
  return IsLeader(characterId) ? LEADER_ROLE : LowestMemberRole();
}
void GuildData::SetMemberRole(const std::string& characterId, uint8_t guildRole) {
  if (!IsMember(characterId)) return;
  // With roles 0 to 2, a member who is given 7 gets 2, and so does one given 0 without leading; a
  // leader given 7 gets 0. A leader given 1 keeps the 1.
  if (!IsRoleAvailable(guildRole)) guildRole = IsLeader(characterId) ? LEADER_ROLE : LowestMemberRole();
  else if (guildRole == LEADER_ROLE && !IsLeader(characterId)) guildRole = LowestMemberRole();
  memberRoles[characterId] = guildRole;
}

// ---------------------------------------------------------------- a guild's skills

int16_t GuildData::GetSkillLevel(int32_t dataId) const {
  // A level stored for a skill that the game doesn't have counts as 0.
  return GameInstance::GuildSkills().Has(dataId) ? skillLevels.Get(dataId) : 0;
}
// A skill never learned has no entry and so isn't at its maximum.
bool GuildData::IsSkillReachedMaxLevel(int32_t dataId) const {
  const GuildSkill* skill = GameInstance::GuildSkills().Get(dataId);
  const int16_t* learned = skillLevels.Find(dataId);
  return skill && learned && *learned >= skill->maxLevel;
}
void GuildData::AddSkillLevel(int32_t dataId) {
  if (!GameInstance::GuildSkills().Has(dataId)) return;
  // Set through SetSkillLevel so that the bonuses are summed again. The skill's maximum isn't
  // checked here; IsSkillReachedMaxLevel tells.
  SetSkillLevel(dataId, static_cast<int16_t>(GetSkillLevel(dataId) + 1));
  --skillPoint;
}
void GuildData::SetSkillLevel(int32_t dataId, int16_t skillLevel) {
  if (!GameInstance::GuildSkills().Has(dataId)) return;
  skillLevels[dataId] = skillLevel;
  // The sums are out of date now. Writing to skillLevels directly would leave the old ones in use.
  areBonusesKnown_ = false;
}

const GuildData::SkillBonuses& GuildData::Bonuses() const {
  // Gives the old flag and sets it in one step: the first call after a change goes on to the sum,
  // later ones return what is kept.
  if (std::exchange(areBonusesKnown_, true)) return bonuses_;
  // Starts from zero, or the bonuses of the last sum would be counted twice.
  bonuses_ = {};
  for (const auto& [dataId, learned] : skillLevels) {
    // Levels of 0 or less and skills unknown to the game add nothing.
    const GuildSkill* skill = learned > 0 ? GameInstance::GuildSkills().Get(dataId) : nullptr;
    if (!skill) continue;
    bonuses_.maxMember += skill->GetIncreaseMaxMember(learned);
    bonuses_.expGain += skill->GetIncreaseExpGainPercentage(learned);
    bonuses_.goldGain += skill->GetIncreaseGoldGainPercentage(learned);
    bonuses_.shareExpGain += skill->GetIncreaseShareExpGainPercentage(learned);
    bonuses_.shareGoldGain += skill->GetIncreaseShareGoldGainPercentage(learned);
    bonuses_.expLost += skill->GetDecreaseExpLostPercentage(learned);
  }
  return bonuses_;
}

int32_t GuildData::GetNextLevelExp() const { return SystemSetting().GetNextLevelExp(level); }

void GuildData::Update(const UpdateGuildMessage& change) {
  using Type = UpdateGuildMessage::UpdateType;
  // Each message carries the new value, not a difference, so applying one twice gives the same
  // guild as applying it once.
  switch (change.type) {
    case Type::ChangeLeader:
      return SetLeader(change.characterId);
    case Type::SetGuildMessage:
      guildMessage = change.guildMessage;
      return;
    case Type::SetGuildMessage2:
      // The second message travels in the same field as the first; the type alone tells them
      // apart.
      guildMessage2 = change.guildMessage;
      return;
    case Type::SetGuildRole:
      return SetRole(change.guildRole, {change.roleName, change.canInvite, change.canKick, change.shareExpPercentage});
    case Type::SetGuildMemberRole:
      return SetMemberRole(change.characterId, change.guildRole);
    case Type::SetSkillLevel:
      return SetSkillLevel(change.dataId, change.level);
    case Type::LevelExpSkillPoint:
      level = change.level;
      exp = change.exp;
      skillPoint = change.skillPoint;
      return;
    case Type::SetGold:
      gold = change.gold;
      return;
    case Type::SetScore:
      score = change.score;
      return;
    case Type::SetOptions:
      options = change.options;
      return;
    case Type::SetAutoAcceptRequests:
      autoAcceptRequests = change.autoAcceptRequests;
      return;
    case Type::SetRank:
      rank = change.rank;
      return;
    // These change nothing in the guild's own data.
    case Type::Create:
    case Type::Terminate:
    case Type::UpdateStorage:
      return;
  }
}

// ---------------------------------------------------------------- on the wire

namespace {

// Numbers as keys and values travel packed, all else as ever.
template <class T>
void WriteEach(ByteWriter& writer, const T& value) {
  // Both integer types go out as packed ints; a role, being a uint8_t, takes the other way.
  // ReadEach must make the same choice, or all that follows is read from the wrong place.
  if constexpr (std::same_as<T, int32_t> || std::same_as<T, int16_t>) writer.WritePackedInt(value);
  else engine::WriteWire(writer, value);
}
template <class T>
void ReadEach(ByteReader& reader, T& value) {
  if constexpr (std::same_as<T, int32_t> || std::same_as<T, int16_t>) value = static_cast<T>(reader.ReadPackedInt());
  else engine::ReadWire(reader, value);
}
template <class Key, class Value>
void Write(ByteWriter& writer, const OrderedMap<Key, Value>& map) {  // int32 count, then key and value
  writer.Write(static_cast<int32_t>(map.Count()));
  for (const auto& [key, value] : map) {
    WriteEach(writer, key);
    WriteEach(writer, value);
  }
}
template <class Key, class Value>
void Read(ByteReader& reader, OrderedMap<Key, Value>& map) {
  map.Clear();
  // Stops as soon as the reader fails, so a count larger than the data can't keep the loop
  // running.
  for (int32_t left = reader.ReadCount(); left > 0 && !reader.Failed(); --left) {
    Key key{};
    ReadEach(reader, key);
    // Reads straight into the map's entry; if a key comes twice, the later value stays.
    ReadEach(reader, map[key]);
  }
}

}  // namespace

void SocialGroupData::Serialize(ByteWriter& writer) const {
  writer.Write(id);
  writer.Write(leaderId);
  Write(writer, members);
}
void SocialGroupData::Deserialize(ByteReader& reader) {
  id = reader.Read<int32_t>();
  leaderId = reader.ReadText();
  Read(reader, members);
}

void PartyData::Serialize(ByteWriter& writer) const {
  // The base's part comes first, here and in Deserialize.
  SocialGroupData::Serialize(writer);
  writer.Write(shareExp);
  writer.Write(shareItem);
}
void PartyData::Deserialize(ByteReader& reader) {
  SocialGroupData::Deserialize(reader);
  shareExp = reader.Read<bool>();
  shareItem = reader.Read<bool>();
}

void GuildData::Serialize(ByteWriter& writer) const {
  SocialGroupData::Serialize(writer);
  writer.Write(guildName);
  writer.WritePackedShort(level);
  writer.WritePackedInt(exp);
  writer.WritePackedShort(skillPoint);
  writer.Write(guildMessage);
  writer.Write(guildMessage2);
  writer.WritePackedInt(score);
  writer.WritePackedInt(gold);
  writer.Write(options);
  writer.Write(autoAcceptRequests);
  writer.WritePackedInt(rank);
  engine::WriteWire(writer, roles);
  Write(writer, memberRoles);
  Write(writer, skillLevels);
}
void GuildData::Deserialize(ByteReader& reader) {
  // Fills members directly, without AddMember, so no roles are given here: they come from their
  // own map further down.
  SocialGroupData::Deserialize(reader);
  guildName = reader.ReadText();
  level = reader.ReadPackedShort();
  exp = reader.ReadPackedInt();
  skillPoint = reader.ReadPackedShort();
  guildMessage = reader.ReadText();
  guildMessage2 = reader.ReadText();
  score = reader.ReadPackedInt();
  gold = reader.ReadPackedInt();
  options = reader.ReadText();
  autoAcceptRequests = reader.Read<bool>();
  rank = reader.ReadPackedInt();
  engine::ReadWire(reader, roles);
  Read(reader, memberRoles);
  Read(reader, skillLevels);
  // Read fills skillLevels without SetSkillLevel, so the flag is cleared by hand; otherwise a
  // guild read over an older copy would keep that one's bonuses.
  areBonusesKnown_ = false;
}

}  // namespace Kalvora
