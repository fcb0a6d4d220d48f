// Parties and guilds, as servers keep them and members know them.
#pragma once

#include <algorithm>

#include "core/Names.h"

namespace Kalvora {

class SocialGroupData {
 public:
  int32_t id = 0;
  std::vector<std::string> memberIds;  // their characters
  bool IsMember(const std::string& characterId) const {
    return std::ranges::find(memberIds, characterId) != memberIds.end();
  }
};

class PartyData : public SocialGroupData {
 public:
  bool shareExp = false, shareItem = false;
};

class GuildData : public SocialGroupData {
 public:
  int16_t skillPoint = 0;
  OrderedMap<int32_t, int16_t> skillLevels;  // by guild skill
  // Percentages, summed over its skills.
  float increaseExpGainPercentage = 0, increaseShareExpGainPercentage = 0;
  float increaseGoldGainPercentage = 0, increaseShareGoldGainPercentage = 0;
  float decreaseExpLostPercentage = 0;
  OrderedMap<std::string, uint8_t> shareExpPercentages;  // what members give of their experience, by character
};

}  // namespace Kalvora
