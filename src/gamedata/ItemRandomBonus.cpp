#include "gamedata/ItemRandomBonus.h"

#include <functional>
#include <numeric>

#include "core/Amounts.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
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

void ItemRandomBonus::PrepareRelatesData() const {
  GameInstance::AddAttributes(randomAttributeAmounts);
  GameInstance::AddAttributes(randomAttributeAmountRates);
  GameInstance::AddDamageElements(randomResistanceAmounts);
  GameInstance::AddDamageElements(randomArmorAmounts);
  GameInstance::AddDamageElements(randomDamageAmounts);
  GameInstance::AddSkills(randomSkillLevels);
}

// ---------------------------------------------------------------------------------------------- the draws

namespace {

// One draw decides whether an entry applies, further ones its value; none is made once the most that may apply have.
class BonusDraws {
 public:
  BonusDraws(int32_t seed, int32_t most) : random_(seed), most_(most) {}

  // The tables take their turns in an order of the seed's own.
  std::vector<int> OrderOfTables(int count) {
    std::vector<int> order(static_cast<size_t>(count));
    std::iota(order.begin(), order.end(), 0);
    GenericUtils::Shuffle(order, random_);
    return order;
  }

  template <class Entry, class Add>
  void Each(const std::vector<Entry>& entries, const Add& add) {
    for (const Entry& entry : entries)
      if (Applies(entry.applyRate)) add(entry);
  }
  void Each(const RandomCharacterStats& ranges, CharacterStats& stats) {
    for (const RandomCharacterStats::Stat& stat : RandomCharacterStats::STATS)
      if (Applies(ranges.*stat.applyRate)) stats.*stat.stat = Between(ranges.*stat.min, ranges.*stat.max);
  }

  float Between(float min, float max) { return GenericUtils::RandomFloat(random_, min, max); }
  int16_t Between(int16_t min, int16_t max) { return static_cast<int16_t>(GenericUtils::RandomInt(random_, min, max)); }

 private:
  bool Applies(float rate) {
    if (most_ > 0 && applied_ >= most_) return false;
    if (!(random_.NextFraction() <= rate)) return false;
    ++applied_;
    return true;
  }

  engine::SeededRandom random_;
  int32_t most_;
  int32_t applied_ = 0;
};

}  // namespace

ItemRandomBonusCache::ItemRandomBonusCache(const IEquipmentItem& item, int32_t randomSeed)
    : dataId(item.DataId()), randomSeed(randomSeed) {
  using Helpers = GameDataHelpers;
  const ItemRandomBonus& bonus = item.RandomBonus();
  BonusDraws draws(randomSeed, bonus.maxRandomStatsAmount);
  const auto amountOf = [&](const auto& entry) { return draws.Between(entry.minAmount, entry.maxAmount); };

  const std::function<void()> tables[] = {
      [&] {
        draws.Each(bonus.randomAttributeAmounts, [&](const AttributeRandomAmount& entry) {
          Helpers::CombineAttributes(attributeAmounts, std::pair{entry.attribute, amountOf(entry)});
        });
      },
      [&] {
        draws.Each(bonus.randomAttributeAmountRates, [&](const AttributeRandomAmount& entry) {
          Helpers::CombineAttributes(attributeAmountRates, std::pair{entry.attribute, amountOf(entry)});
        });
      },
      [&] {
        draws.Each(bonus.randomResistanceAmounts, [&](const ResistanceRandomAmount& entry) {
          const ResistanceAmount drawn{entry.damageElement, amountOf(entry)};
          Helpers::CombineResistances(resistanceAmounts, Helpers::ToKeyValuePair(drawn, 1));
        });
      },
      [&] {
        draws.Each(bonus.randomArmorAmounts, [&](const ArmorRandomAmount& entry) {
          const ArmorAmount drawn{entry.damageElement, amountOf(entry)};
          Helpers::CombineArmors(armorAmounts, Helpers::ToKeyValuePair(drawn, 1));
        });
      },
      [&] {
        draws.Each(bonus.randomDamageAmounts, [&](const DamageRandomAmount& entry) {
          const float min = draws.Between(entry.minAmount.min, entry.minAmount.max);
          const float max = draws.Between(entry.maxAmount.min, entry.maxAmount.max);
          // Every drawn damage is one more than its ranges say. Players' items count on it.
          Helpers::CombineDamages(damageAmounts,
                                  Helpers::ToKeyValuePair(DamageAmount{entry.damageElement, {min, max}}, 1, 1));
        });
      },
      [&] {
        draws.Each(bonus.randomSkillLevels, [&](const SkillRandomLevel& entry) {
          Helpers::CombineSkills(skillLevels, std::pair{entry.skill, draws.Between(entry.minLevel, entry.maxLevel)});
        });
      },
      [&] { draws.Each(bonus.randomCharacterStats, characterStats); },
      [&] { draws.Each(bonus.randomCharacterStatsRate, characterStatsRate); },
  };
  for (const int table : draws.OrderOfTables(static_cast<int>(std::size(tables)))) tables[table]();
}

const ItemRandomBonusCache& ItemRandomBonusCacheManager::GetCaches(const IEquipmentItem& item, int32_t randomSeed) {
  using Outcomes = OrderedMap<int64_t, std::shared_ptr<ItemRandomBonusCache>>;  // by item and seed
  std::shared_ptr<ItemRandomBonusCache>& cache =
      engine::App::Current().Shared<Outcomes>()[int64_t{item.DataId()} << 32 | static_cast<uint32_t>(randomSeed)];
  if (!cache) cache = std::make_shared<ItemRandomBonusCache>(item, randomSeed);
  return *cache;
}

}  // namespace Kalvora
