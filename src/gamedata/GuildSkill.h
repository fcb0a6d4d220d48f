// What a guild learns together, and the emblem it chooses.
#pragma once

#include "core/BaseGameData.h"
#include "gamedata/Buff.h"

namespace Kalvora {

enum class GuildSkillType : uint8_t { Active, Passive };

class GuildSkill : public Described<GuildSkill, BaseGameData> {
 public:
  static void Describe(ClassBuilder<GuildSkill>& skill);
  int16_t maxLevel = 1;
  GuildSkillType skillType = GuildSkillType::Active;
  IncrementalFloat coolDownDuration;
  IncrementalInt increaseMaxMember;
  IncrementalFloat increaseExpGainPercentage;
  IncrementalFloat increaseGoldGainPercentage;
  IncrementalFloat increaseShareExpGainPercentage;
  IncrementalFloat increaseShareGoldGainPercentage;
  IncrementalFloat decreaseExpLostPercentage;
  struct Buff buff;  // for each member online, when an active one is used

  int32_t GetIncreaseMaxMember(int16_t level) const { return increaseMaxMember.GetAmount(level); }
  float GetIncreaseExpGainPercentage(int16_t level) const { return increaseExpGainPercentage.GetAmount(level); }
  float GetIncreaseGoldGainPercentage(int16_t level) const { return increaseGoldGainPercentage.GetAmount(level); }
  float GetIncreaseShareExpGainPercentage(int16_t level) const {
    return increaseShareExpGainPercentage.GetAmount(level);
  }
  float GetIncreaseShareGoldGainPercentage(int16_t level) const {
    return increaseShareGoldGainPercentage.GetAmount(level);
  }
  float GetDecreaseExpLostPercentage(int16_t level) const { return decreaseExpLostPercentage.GetAmount(level); }
  float GetCoolDownDuration(int16_t level) const { return std::max(0.0f, coolDownDuration.GetAmount(level)); }
  bool IsActive() const { return skillType == GuildSkillType::Active; }
  const struct Buff& Buff() const { return buff; }

  bool CanLevelUp(const IPlayerCharacterData& character, int16_t level) const;
  bool CanUse(const ICharacterData& character, int16_t level) const;
  void PrepareRelatesData() override;
};

class GuildIcon : public Described<GuildIcon, BaseGameData> {};

}  // namespace Kalvora
