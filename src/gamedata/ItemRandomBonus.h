// Extra bonuses that differ from one piece of equipment to the next. Only a seed is kept in the item: every peer works
// out the same bonuses from it, so the order of the draws never changes.
#pragma once

#include "gamedata/Bonus.h"

namespace Kalvora {

// For each stat the range it is drawn from, and the chance that it is drawn at all.
struct RandomCharacterStats {
  float minHp = 0, maxHp = 0, hpApplyRate = 0;
  float minHpRecovery = 0, maxHpRecovery = 0, hpRecoveryApplyRate = 0;
  float minHpLeechRate = 0, maxHpLeechRate = 0, hpLeechRateApplyRate = 0;
  float minMp = 0, maxMp = 0, mpApplyRate = 0;
  float minMpRecovery = 0, maxMpRecovery = 0, mpRecoveryApplyRate = 0;
  float minMpLeechRate = 0, maxMpLeechRate = 0, mpLeechRateApplyRate = 0;
  float minStamina = 0, maxStamina = 0, staminaApplyRate = 0;
  float minStaminaRecovery = 0, maxStaminaRecovery = 0, staminaRecoveryApplyRate = 0;
  float minStaminaLeechRate = 0, maxStaminaLeechRate = 0, staminaLeechRateApplyRate = 0;
  float minFood = 0, maxFood = 0, foodApplyRate = 0;
  float minWater = 0, maxWater = 0, waterApplyRate = 0;
  float minAccuracy = 0, maxAccuracy = 0, accuracyApplyRate = 0;
  float minEvasion = 0, maxEvasion = 0, evasionApplyRate = 0;
  float minCriRate = 0, maxCriRate = 0, criRateApplyRate = 0;
  float minCriDmgRate = 0, maxCriDmgRate = 0, criDmgRateApplyRate = 0;
  float minBlockRate = 0, maxBlockRate = 0, blockRateApplyRate = 0;
  float minBlockDmgRate = 0, maxBlockDmgRate = 0, blockDmgRateApplyRate = 0;
  float minMoveSpeed = 0, maxMoveSpeed = 0, moveSpeedApplyRate = 0;
  float minAtkSpeed = 0, maxAtkSpeed = 0, atkSpeedApplyRate = 0;
  float minWeightLimit = 0, maxWeightLimit = 0, weightLimitApplyRate = 0;
  float minSlotLimit = 0, maxSlotLimit = 0, slotLimitApplyRate = 0;
  float minGoldRate = 0, maxGoldRate = 0, goldRateApplyRate = 0;
  float minExpRate = 0, maxExpRate = 0, expRateApplyRate = 0;
  static void Describe(ClassBuilder<RandomCharacterStats>& stats);

  bool operator==(const RandomCharacterStats&) const = default;

  // The same 23, in their order, for code that walks over them.
  struct Stat {
    float RandomCharacterStats::* min;
    float RandomCharacterStats::* max;
    float RandomCharacterStats::* applyRate;
    float CharacterStats::* stat;
  };
  static constexpr int COUNT = 23;
  static const Stat STATS[COUNT];
};

struct ItemRandomBonus {
  int32_t maxRandomStatsAmount = 0;  // the most that may apply, over all the lists together; 0 or less: any number
  RandomCharacterStats randomCharacterStats;
  RandomCharacterStats randomCharacterStatsRate;
  std::vector<AttributeRandomAmount> randomAttributeAmounts;
  std::vector<AttributeRandomAmount> randomAttributeAmountRates;
  std::vector<ResistanceRandomAmount> randomResistanceAmounts;
  std::vector<ArmorRandomAmount> randomArmorAmounts;
  std::vector<DamageRandomAmount> randomDamageAmounts;
  std::vector<SkillRandomLevel> randomSkillLevels;
  static void Describe(ClassBuilder<ItemRandomBonus>& bonus);

  bool IsEmpty() const;
  void PrepareRelatesData() const;
};

// What each seed gives to an item. Every outcome is kept for the rest of the run, but for items that leave nothing to
// luck.
class ItemRandomBonusCacheManager {
 public:
  static const Bonus& GetCaches(const IEquipmentItem& item, int32_t randomSeed);
};

}  // namespace Kalvora
