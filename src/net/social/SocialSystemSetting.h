// How large parties and guilds may grow, what founding a guild takes, and how guilds level.
#pragma once

#include "core/Amounts.h"
#include "core/Names.h"
#include "engine/object/Assets.h"
#include "gamedata/GuildRecords.h"

namespace Kalvora {

class SocialSystemSetting : public Described<SocialSystemSetting, Asset> {
 public:
  static void Describe(ClassBuilder<SocialSystemSetting>& setting);

  // ---- parties
  int32_t maxPartyMember = 8;
  bool partyMemberCanInvite = false;  // others than the leader
  bool partyMemberCanKick = false;

  // ---- guilds
  int32_t maxGuildMember = 50;  // their skills may add to it
  int32_t minGuildNameLength = 2, maxGuildNameLength = 16;
  int32_t minGuildRoleNameLength = 2, maxGuildRoleNameLength = 16;
  int32_t maxGuildMessageLength = 140, maxGuildMessage2Length = 140;
  std::vector<GuildRoleData> guildMemberRoles;  // of new guilds: the leader's first, last that of new members
  uint8_t maxShareExpPercentage = 20;
  std::vector<ItemAmount> createGuildRequireItems;
  int32_t createGuildRequiredGold = 1000;
  std::vector<int32_t> guildExpTree;  // what each level needs to reach the next

  SocialSystemSetting();

  ItemMap CreateGuildRequireItems() const;  // each once
  // What a player lacks to found a guild; NONE: nothing.
  UITextKeys CanCreateGuild(const IPlayerCharacterData& character) const;
  void DecreaseCreateGuildResource(IPlayerCharacterData& character) const;

  int32_t GetNextLevelExp(int32_t level) const;  // 0: it is the highest
  void IncreaseGuildExp(GuildData& guild, int32_t exp) const;
};

}  // namespace Kalvora
