// Parties and guilds: owned by the servers, with a copy at every member's client. They have their members and roles;
// the server checks the requests for changes (server/).
#pragma once

#include "core/Names.h"
#include "gamedata/GuildRecords.h"
#include "net/social/SocialCharacterData.h"

namespace Kalvora {

struct UpdateGuildMessage;
struct UpdatePartyMessage;
struct UpdateSocialMemberMessage;

class SocialGroupData {
 public:
  virtual ~SocialGroupData() = default;
  int32_t id = 0;
  std::string leaderId;  // a member, as all the ids here a character's
  OrderedMap<std::string, SocialCharacterData> members;

  // ---- its members
  bool IsMember(const std::string& characterId) const { return members.Has(characterId); }
  bool IsLeader(const std::string& characterId) const { return characterId == leaderId; }
  int32_t CountMember() const { return static_cast<int32_t>(members.Count()); }
  const SocialCharacterData* TryGetMember(const std::string& characterId) const { return members.Find(characterId); }
  virtual int32_t MaxMember() const = 0;

  // ---- members come, change and go
  virtual void AddMember(const SocialCharacterData& member);  // of one that it knows: name, class and level
  virtual void UpdateMember(const SocialCharacterData& member);
  virtual bool RemoveMember(const std::string& characterId);
  virtual void ClearMembers() { members.Clear(); }
  virtual void SetLeader(const std::string& characterId);                  // a member
  bool UpdateSocialGroupMember(const UpdateSocialMemberMessage& message);  // false: it is about another group

  // ---- on the wire, whole: id int32, leaderId text, members by id; then what each kind adds
  virtual void Serialize(ByteWriter& writer) const;
  virtual void Deserialize(ByteReader& reader);

 protected:
  SocialGroupData() = default;
  SocialGroupData(const SocialGroupData&) = default;
  SocialGroupData& operator=(const SocialGroupData&) = default;
  std::vector<SocialCharacterData> SortedMembers() const;  // the leader, those online, the others
  static const SocialSystemSetting& SystemSetting();
};

class PartyData : public SocialGroupData {
 public:
  bool shareExp = false, shareItem = false;

  PartyData() = default;
  // The leader is known by name, class and level until the next update.
  PartyData(int32_t id, bool shareExp, bool shareItem, const SocialCharacterData& leader);
  PartyData(int32_t id, bool shareExp, bool shareItem, const std::string& leaderId);

  void Setting(bool sharesExp, bool sharesItem) { shareExp = sharesExp, shareItem = sharesItem; }
  void Update(const UpdatePartyMessage& change);  // the same on the server and for all members
  int32_t MaxMember() const override;
  bool CanInvite(const std::string& characterId) const;
  bool CanKick(const std::string& characterId) const;
  // As a player's program sees it.
  std::vector<SocialCharacterData> GetSortedMembers() const { return SortedMembers(); }

  void Serialize(ByteWriter& writer) const override;  // shareExp, shareItem bools
  void Deserialize(ByteReader& reader) override;
};

// A guild has roles, which say what members may do. The first is the leader's alone; new members get the last.
class GuildData : public SocialGroupData {
 public:
  static constexpr uint8_t LEADER_ROLE = 0;
  std::string guildName;
  int16_t level = 1;
  int32_t exp = 0;  // inside its level
  int16_t skillPoint = 0;
  std::string guildMessage, guildMessage2;
  int32_t gold = 0;
  int32_t score = 0;
  std::string options;  // GuildOptions as text
  bool autoAcceptRequests = false;
  int32_t rank = 0;
  std::vector<GuildRoleData> roles;
  OrderedMap<std::string, uint8_t> memberRoles;
  OrderedMap<int32_t, int16_t> skillLevels;  // by guild skill; change them with SetSkillLevel

  GuildData() = default;
  // With the game's roles.
  GuildData(int32_t id, std::string guildName, const SocialCharacterData& leader);
  GuildData(int32_t id, std::string guildName, const std::string& leaderId);

  // ---- members
  using SocialGroupData::AddMember;
  using SocialGroupData::UpdateMember;
  void AddMember(const SocialCharacterData& member) override;
  void AddMember(const SocialCharacterData& member, uint8_t guildRole);
  void UpdateMember(const SocialCharacterData& member, uint8_t guildRole);
  bool RemoveMember(const std::string& characterId) override;
  void ClearMembers() override;
  void SetLeader(const std::string& characterId) override;
  int32_t MaxMember() const override;
  struct SortedMember {
    SocialCharacterData character;
    uint8_t guildRole = 0;
  };
  std::vector<SortedMember> GetSortedMembers() const;  // as a player's program sees it

  // ---- roles
  uint8_t LowestMemberRole() const { return roles.size() > 1 ? static_cast<uint8_t>(roles.size() - 1) : 1; }
  bool IsRoleAvailable(uint8_t guildRole) const { return guildRole < roles.size(); }
  GuildRoleData GetRole(uint8_t guildRole) const;
  void SetRole(uint8_t guildRole, const GuildRoleData& role);  // one it has; its share has a cap
  uint8_t GetMemberRole(const std::string& characterId) const;
  void SetMemberRole(const std::string& characterId, uint8_t guildRole);
  bool CanInvite(const std::string& characterId) const { return GetRole(GetMemberRole(characterId)).canInvite; }
  bool CanKick(const std::string& characterId) const { return GetRole(GetMemberRole(characterId)).canKick; }
  uint8_t ShareExpPercentage(const std::string& characterId) const {  // of the experience that the member wins
    return GetRole(GetMemberRole(characterId)).shareExpPercentage;
  }

  // ---- skills, and what they give together
  int16_t GetSkillLevel(int32_t dataId) const;
  bool IsSkillReachedMaxLevel(int32_t dataId) const;
  void AddSkillLevel(int32_t dataId);  // for one point; whether there is one, the caller asks
  void SetSkillLevel(int32_t dataId, int16_t skillLevel);
  int32_t IncreaseMaxMember() const { return Bonuses().maxMember; }
  float IncreaseExpGainPercentage() const { return Bonuses().expGain; }
  float IncreaseGoldGainPercentage() const { return Bonuses().goldGain; }
  float IncreaseShareExpGainPercentage() const { return Bonuses().shareExpGain; }
  float IncreaseShareGoldGainPercentage() const { return Bonuses().shareGoldGain; }
  float DecreaseExpLostPercentage() const { return Bonuses().expLost; }

  int32_t GetNextLevelExp() const;
  void Update(const UpdateGuildMessage& change);  // the same on the server and for all members

  // guildName text, level packed short, exp packed int, skillPoint packed short, guildMessage, guildMessage2 texts,
  // score, gold packed ints, options text, autoAcceptRequests bool, rank packed int, roles, memberRoles, skillLevels
  void Serialize(ByteWriter& writer) const override;
  void Deserialize(ByteReader& reader) override;

 private:
  struct SkillBonuses {
    int32_t maxMember = 0;
    float expGain = 0, goldGain = 0, shareExpGain = 0, shareGoldGain = 0, expLost = 0;
  };
  const SkillBonuses& Bonuses() const;
  mutable SkillBonuses bonuses_;
  mutable bool areBonusesKnown_ = false;
};

// Whether a player may change the own party or guild as asked: the group, or why not.
template <class Group>
struct ValidateSocialRequestResult {
  UITextKeys gameMessage{};
  Group* group = nullptr;
  bool IsSuccess() const { return gameMessage == UITextKeys{}; }
};
using ValidatePartyRequestResult = ValidateSocialRequestResult<PartyData>;
using ValidateGuildRequestResult = ValidateSocialRequestResult<GuildData>;

}  // namespace Kalvora
