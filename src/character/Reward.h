// What a kill, a quest or a harvest gives. Rates and guild bonuses count for kills and party shares alone.
#pragma once

#include "core/Amounts.h"

namespace Kalvora {

enum class RewardGivenType : uint8_t { None, KillMonster, PartyShare, Quest, Harvestable };

struct Reward {
  int32_t exp = 0;
  int32_t gold = 0;
  std::vector<CurrencyAmount> currencies;
};

}  // namespace Kalvora
