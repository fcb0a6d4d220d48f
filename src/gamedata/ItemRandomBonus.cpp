#include "gamedata/ItemRandomBonus.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "engine/object/App.h"
#include "gamedata/AimPosition.h"
#include "gamedata/IItem.h"

namespace Kalvora {

void RandomCharacterStats::Describe(ClassBuilder<RandomCharacterStats>& stats) {
  stats.Fields<
      &RandomCharacterStats::minHp, &RandomCharacterStats::maxHp, &RandomCharacterStats::hpApplyRate,
      &RandomCharacterStats::minHpRecovery, &RandomCharacterStats::maxHpRecovery,
      &RandomCharacterStats::hpRecoveryApplyRate, &RandomCharacterStats::minHpLeechRate,
      &RandomCharacterStats::maxHpLeechRate, &RandomCharacterStats::hpLeechRateApplyRate, &RandomCharacterStats::minMp,
      &RandomCharacterStats::maxMp, &RandomCharacterStats::mpApplyRate, &RandomCharacterStats::minMpRecovery,
      &RandomCharacterStats::maxMpRecovery, &RandomCharacterStats::mpRecoveryApplyRate,
      &RandomCharacterStats::minMpLeechRate, &RandomCharacterStats::maxMpLeechRate,
      &RandomCharacterStats::mpLeechRateApplyRate, &RandomCharacterStats::minStamina, &RandomCharacterStats::maxStamina,
      &RandomCharacterStats::staminaApplyRate, &RandomCharacterStats::minStaminaRecovery,
      &RandomCharacterStats::maxStaminaRecovery, &RandomCharacterStats::staminaRecoveryApplyRate,
      &RandomCharacterStats::minStaminaLeechRate, &RandomCharacterStats::maxStaminaLeechRate,
      &RandomCharacterStats::staminaLeechRateApplyRate, &RandomCharacterStats::minFood, &RandomCharacterStats::maxFood,
      &RandomCharacterStats::foodApplyRate, &RandomCharacterStats::minWater, &RandomCharacterStats::maxWater,
      &RandomCharacterStats::waterApplyRate, &RandomCharacterStats::minAccuracy, &RandomCharacterStats::maxAccuracy,
      &RandomCharacterStats::accuracyApplyRate, &RandomCharacterStats::minEvasion, &RandomCharacterStats::maxEvasion,
      &RandomCharacterStats::evasionApplyRate, &RandomCharacterStats::minCriRate, &RandomCharacterStats::maxCriRate,
      &RandomCharacterStats::criRateApplyRate, &RandomCharacterStats::minCriDmgRate,
      &RandomCharacterStats::maxCriDmgRate, &RandomCharacterStats::criDmgRateApplyRate,
      &RandomCharacterStats::minBlockRate, &RandomCharacterStats::maxBlockRate,
      &RandomCharacterStats::blockRateApplyRate, &RandomCharacterStats::minBlockDmgRate,
      &RandomCharacterStats::maxBlockDmgRate, &RandomCharacterStats::blockDmgRateApplyRate,
      &RandomCharacterStats::minMoveSpeed, &RandomCharacterStats::maxMoveSpeed,
      &RandomCharacterStats::moveSpeedApplyRate, &RandomCharacterStats::minAtkSpeed, &RandomCharacterStats::maxAtkSpeed,
      &RandomCharacterStats::atkSpeedApplyRate, &RandomCharacterStats::minWeightLimit,
      &RandomCharacterStats::maxWeightLimit, &RandomCharacterStats::weightLimitApplyRate,
      &RandomCharacterStats::minSlotLimit, &RandomCharacterStats::maxSlotLimit,
      &RandomCharacterStats::slotLimitApplyRate, &RandomCharacterStats::minGoldRate, &RandomCharacterStats::maxGoldRate,
      &RandomCharacterStats::goldRateApplyRate, &RandomCharacterStats::minExpRate, &RandomCharacterStats::maxExpRate,
      &RandomCharacterStats::expRateApplyRate>();
}
void ItemRandomBonus::Describe(ClassBuilder<ItemRandomBonus>& bonus) {
  bonus.Fields<&ItemRandomBonus::maxRandomStatsAmount, &ItemRandomBonus::randomCharacterStats,
               &ItemRandomBonus::randomCharacterStatsRate, &ItemRandomBonus::randomAttributeAmounts,
               &ItemRandomBonus::randomAttributeAmountRates, &ItemRandomBonus::randomResistanceAmounts,
               &ItemRandomBonus::randomArmorAmounts, &ItemRandomBonus::randomDamageAmounts,
               &ItemRandomBonus::randomSkillLevels>();
}

const RandomCharacterStats::Stat RandomCharacterStats::STATS[COUNT] = {
    {&RandomCharacterStats::minHp, &RandomCharacterStats::maxHp, &RandomCharacterStats::hpApplyRate,
     &CharacterStats::hp},
    {&RandomCharacterStats::minHpRecovery, &RandomCharacterStats::maxHpRecovery,
     &RandomCharacterStats::hpRecoveryApplyRate, &CharacterStats::hpRecovery},
    {&RandomCharacterStats::minHpLeechRate, &RandomCharacterStats::maxHpLeechRate,
     &RandomCharacterStats::hpLeechRateApplyRate, &CharacterStats::hpLeechRate},
    {&RandomCharacterStats::minMp, &RandomCharacterStats::maxMp, &RandomCharacterStats::mpApplyRate,
     &CharacterStats::mp},
    {&RandomCharacterStats::minMpRecovery, &RandomCharacterStats::maxMpRecovery,
     &RandomCharacterStats::mpRecoveryApplyRate, &CharacterStats::mpRecovery},
    {&RandomCharacterStats::minMpLeechRate, &RandomCharacterStats::maxMpLeechRate,
     &RandomCharacterStats::mpLeechRateApplyRate, &CharacterStats::mpLeechRate},
    {&RandomCharacterStats::minStamina, &RandomCharacterStats::maxStamina, &RandomCharacterStats::staminaApplyRate,
     &CharacterStats::stamina},
    {&RandomCharacterStats::minStaminaRecovery, &RandomCharacterStats::maxStaminaRecovery,
     &RandomCharacterStats::staminaRecoveryApplyRate, &CharacterStats::staminaRecovery},
    {&RandomCharacterStats::minStaminaLeechRate, &RandomCharacterStats::maxStaminaLeechRate,
     &RandomCharacterStats::staminaLeechRateApplyRate, &CharacterStats::staminaLeechRate},
    {&RandomCharacterStats::minFood, &RandomCharacterStats::maxFood, &RandomCharacterStats::foodApplyRate,
     &CharacterStats::food},
    {&RandomCharacterStats::minWater, &RandomCharacterStats::maxWater, &RandomCharacterStats::waterApplyRate,
     &CharacterStats::water},
    {&RandomCharacterStats::minAccuracy, &RandomCharacterStats::maxAccuracy, &RandomCharacterStats::accuracyApplyRate,
     &CharacterStats::accuracy},
    {&RandomCharacterStats::minEvasion, &RandomCharacterStats::maxEvasion, &RandomCharacterStats::evasionApplyRate,
     &CharacterStats::evasion},
    {&RandomCharacterStats::minCriRate, &RandomCharacterStats::maxCriRate, &RandomCharacterStats::criRateApplyRate,
     &CharacterStats::criRate},
    {&RandomCharacterStats::minCriDmgRate, &RandomCharacterStats::maxCriDmgRate,
     &RandomCharacterStats::criDmgRateApplyRate, &CharacterStats::criDmgRate},
    {&RandomCharacterStats::minBlockRate, &RandomCharacterStats::maxBlockRate,
     &RandomCharacterStats::blockRateApplyRate, &CharacterStats::blockRate},
    {&RandomCharacterStats::minBlockDmgRate, &RandomCharacterStats::maxBlockDmgRate,
     &RandomCharacterStats::blockDmgRateApplyRate, &CharacterStats::blockDmgRate},
    {&RandomCharacterStats::minMoveSpeed, &RandomCharacterStats::maxMoveSpeed,
     &RandomCharacterStats::moveSpeedApplyRate, &CharacterStats::moveSpeed},
    {&RandomCharacterStats::minAtkSpeed, &RandomCharacterStats::maxAtkSpeed, &RandomCharacterStats::atkSpeedApplyRate,
     &CharacterStats::atkSpeed},
    {&RandomCharacterStats::minWeightLimit, &RandomCharacterStats::maxWeightLimit,
     &RandomCharacterStats::weightLimitApplyRate, &CharacterStats::weightLimit},
    {&RandomCharacterStats::minSlotLimit, &RandomCharacterStats::maxSlotLimit,
     &RandomCharacterStats::slotLimitApplyRate, &CharacterStats::slotLimit},
    {&RandomCharacterStats::minGoldRate, &RandomCharacterStats::maxGoldRate, &RandomCharacterStats::goldRateApplyRate,
     &CharacterStats::goldRate},
    {&RandomCharacterStats::minExpRate, &RandomCharacterStats::maxExpRate, &RandomCharacterStats::expRateApplyRate,
     &CharacterStats::expRate},
};

void ItemRandomBonus::PrepareRelatesData() const { Unbuilt(); }

ItemRandomBonusCache::ItemRandomBonusCache(const IEquipmentItem& item, int32_t randomSeed)
    : dataId(item.DataId()), randomSeed(randomSeed) {
  Unbuilt();
}

const ItemRandomBonusCache& ItemRandomBonusCacheManager::GetCaches(const IEquipmentItem& item, int32_t randomSeed) {
  using Outcomes = OrderedMap<int64_t, std::shared_ptr<ItemRandomBonusCache>>;  // by item and seed
  std::shared_ptr<ItemRandomBonusCache>& cache =
      engine::App::Current().Shared<Outcomes>()[int64_t{item.DataId()} << 32 | static_cast<uint32_t>(randomSeed)];
  if (!cache) cache = std::make_shared<ItemRandomBonusCache>(item, randomSeed);
  return *cache;
}

}  // namespace Kalvora
