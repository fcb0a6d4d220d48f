/*
 * Turns an item's random bonus and a seed into a fixed Bonus, and keeps the outcome for later
 * requests. GetCaches is the way in: it looks the outcome up by item and seed and calls Draw on
 * the first request. Draw visits eight tables in an order shuffled by the seed, and one BonusDraws
 * carries the generator and the count of applied entries through them all. Since every draw moves
 * that generator on, the order of the draws is part of the result: changing it changes the bonus
 * that an existing seed gives.
 */
#include "gamedata/ItemRandomBonus.h"

#include "core/Amounts.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Random.h"
#include "engine/object/App.h"
#include "gamedata/IItem.h"

namespace Kalvora {

// Each stat has three fields: the least, the most and the rate at which it applies. A new stat
// needs its three here and a row in STATS as well, for the drawing goes by STATS alone.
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

// Each row ties a stat's range and rate to the CharacterStats field that receives the value, so
// DrawStats can treat them all in one loop. The order of the rows is the order of the draws, and
// moving a row changes what seeds give. COUNT must match the rows: a row left over would hold null
// member pointers, which DrawStats would follow.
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

// The limit maxRandomStatsAmount is left out on purpose of the test, since a limit without any
// entries yields nothing. A new table must be added here, or an item that has just that table
// would count as empty and GetCaches would skip its draw.
bool ItemRandomBonus::IsEmpty() const {
  return randomCharacterStats == RandomCharacterStats() && randomCharacterStatsRate == RandomCharacterStats() &&
         randomAttributeAmounts.empty() && randomAttributeAmountRates.empty() && randomResistanceAmounts.empty() &&
         randomArmorAmounts.empty() && randomDamageAmounts.empty() && randomSkillLevels.empty();
}
// Hands over the attributes, elements and skills that the tables refer to. The two stats ranges
// are missing because they hold numbers and refer to no other game data.
void ItemRandomBonus::PrepareRelatesData() const {
  GameInstance::AddAttributes(randomAttributeAmounts);
  GameInstance::AddAttributes(randomAttributeAmountRates);
  GameInstance::AddDamageElements(randomResistanceAmounts);
  GameInstance::AddDamageElements(randomArmorAmounts);
  GameInstance::AddDamageElements(randomDamageAmounts);
  GameInstance::AddSkills(randomSkillLevels);
}

// ---------------------------------------------------------------- the draws

namespace {

// One draw decides whether an entry applies, further ones its value; none is made once the most that may apply have.
class BonusDraws {
 public:
  // A limit of 0 or less means no limit, as Applies shows.
  BonusDraws(int32_t seed, int32_t most) : random_(seed), most_(most) {}

  // The tables take their turns in an order of the seed's own.
  std::vector<int> OrderOfTables() {
    // The numbers are those that Draw compares with. A ninth table needs a number here and a
    // branch there, and a longer list would shuffle differently for existing seeds.
    std::vector<int> order{0, 1, 2, 3, 4, 5, 6, 7};
    // The shuffle uses the same generator as the draws that follow, so it has to come first and
    // happen once for each bonus.
    GenericUtils::Shuffle(order, random_);
    return order;
  }
  bool Applies(float rate) {
    // This comes before the random number is taken, so entries past the limit leave the generator
    // alone. With a limit of 2, the third entry that might have applied is refused without a draw.
    if (most_ > 0 && applied_ >= most_) return false;
    // At a rate of 0.3 a fraction of 0.25 applies and 0.31 does not. Written as a negated
    // comparison, it also refuses a rate that is not a number.
    if (!(random_.NextFraction() <= rate)) return false;
    // The count runs across all tables, not for each one.
    ++applied_;
    return true;
  }
  float Between(float min, float max) { return GenericUtils::RandomFloat(random_, min, max); }
  // Both arguments must be of the same type: a float with an int16_t would fit neither overload
  // better, and the call would not compile.
  int16_t Between(int16_t min, int16_t max) { return static_cast<int16_t>(GenericUtils::RandomInt(random_, min, max)); }

 private:
  engine::SeededRandom random_;
  int32_t most_;
  int32_t applied_ = 0;
};

// Serves both the flat stats and their rates, each with its own ranges and target. A stat has a
// single row, so the value is assigned and not added, and a stat that does not apply keeps what it
// had.
void DrawStats(BonusDraws& draws, const RandomCharacterStats& ranges, CharacterStats& stats) {
  for (const RandomCharacterStats::Stat& stat : RandomCharacterStats::STATS)
    if (draws.Applies(ranges.*stat.applyRate)) stats.*stat.stat = draws.Between(ranges.*stat.min, ranges.*stat.max);
}

// Also serves two tables, amounts and rates. If an attribute is listed twice, both entries can
// apply; they are combined under one key, but each counts towards the limit.
void DrawAttributes(BonusDraws& draws, const std::vector<AttributeRandomAmount>& entries, AttributeMap& amounts) {
  for (const AttributeRandomAmount& entry : entries)
    if (draws.Applies(entry.applyRate))
      GameDataHelpers::CombineAttributes(amounts,
                                         std::pair{entry.attribute, draws.Between(entry.minAmount, entry.maxAmount)});
}

void DrawResistances(BonusDraws& draws, const std::vector<ResistanceRandomAmount>& entries, ElementMap& amounts) {
  for (const ResistanceRandomAmount& entry : entries) {
    // A refused entry skips its value draw as well, so it uses one random number at most, and the
    // next entry goes on from there.
    if (!draws.Applies(entry.applyRate)) continue;
    const ResistanceAmount drawn{entry.damageElement, draws.Between(entry.minAmount, entry.maxAmount)};
    GameDataHelpers::CombineResistances(amounts, GameDataHelpers::ToKeyValuePair(drawn, 1));
  }
}

// Runs like DrawResistances but fills the armors. Both targets are an ElementMap, so the compiler
// would not notice if the two were mixed up.
void DrawArmors(BonusDraws& draws, const std::vector<ArmorRandomAmount>& entries, ElementMap& amounts) {
  for (const ArmorRandomAmount& entry : entries) {
    if (!draws.Applies(entry.applyRate)) continue;
    const ArmorAmount drawn{entry.damageElement, draws.Between(entry.minAmount, entry.maxAmount)};
    GameDataHelpers::CombineArmors(amounts, GameDataHelpers::ToKeyValuePair(drawn, 1));
  }
}

// A drawn damage is one more than its ranges say: items that players have count on it.
constexpr float ADDED_DAMAGE = 1;

void DrawDamages(BonusDraws& draws, const std::vector<DamageRandomAmount>& entries, DamageMap& amounts) {
  for (const DamageRandomAmount& entry : entries) {
    if (!draws.Applies(entry.applyRate)) continue;
    // The lower and upper damage are drawn separately, each from a range of its own, and the lower
    // first. Swapping these two lines would change the damage that existing seeds give.
    const float min = draws.Between(entry.minAmount.min, entry.minAmount.max);
    const float max = draws.Between(entry.maxAmount.min, entry.maxAmount.max);
    const DamageAmount drawn{entry.damageElement, {min, max}};
    // With a lower range of 2 to 4 and an upper range of 6 to 9, draws of 3 and 8 end up as 4 to 9
    // damage.
    GameDataHelpers::CombineDamages(amounts, GameDataHelpers::ToKeyValuePair(drawn, 1, ADDED_DAMAGE));
  }
}

// Levels are whole numbers, so the int16_t form of Between is chosen here. A skill listed twice is
// combined into one entry of the map.
void DrawSkills(BonusDraws& draws, const std::vector<SkillRandomLevel>& entries, SkillMap& levels) {
  for (const SkillRandomLevel& entry : entries)
    if (draws.Applies(entry.applyRate))
      GameDataHelpers::CombineSkills(levels, std::pair{entry.skill, draws.Between(entry.minLevel, entry.maxLevel)});
}

}  // namespace

// Depends on nothing but the bonus and the seed, which is what allows GetCaches to keep the
// outcome.
static Bonus Draw(const ItemRandomBonus& bonus, int32_t randomSeed) {
  Bonus drawn;
  BonusDraws draws(randomSeed, bonus.maxRandomStatsAmount);
  // OrderOfTables is called once, before the first table. The order decides who gets a share under
  // a limit: with a limit of 1 and table 6 in front, a stat that applies there shuts out the other
  // seven tables.
  for (const int table : draws.OrderOfTables()) {
    // Each number appears once in the order, so each table is drawn exactly once. Renumbering the
    // branches would give existing seeds other bonuses.
    if (table == 0) DrawAttributes(draws, bonus.randomAttributeAmounts, drawn.attributes);
    if (table == 1) DrawAttributes(draws, bonus.randomAttributeAmountRates, drawn.attributesRate);
    if (table == 2) DrawResistances(draws, bonus.randomResistanceAmounts, drawn.resistances);
    if (table == 3) DrawArmors(draws, bonus.randomArmorAmounts, drawn.armors);
    if (table == 4) DrawDamages(draws, bonus.randomDamageAmounts, drawn.increaseDamages);
    if (table == 5) DrawSkills(draws, bonus.randomSkillLevels, drawn.skills);
    // Stats come last in this list but not in the draw: they take whatever turn the shuffle gave
    // them.
    if (table == 6) DrawStats(draws, bonus.randomCharacterStats, drawn.stats);
    if (table == 7) DrawStats(draws, bonus.randomCharacterStatsRate, drawn.statsRate);
  }
  return drawn;
}

const Bonus& ItemRandomBonusCacheManager::GetCaches(const IEquipmentItem& item, int32_t randomSeed) {
  static const Bonus nothing;
  // An item without random bonuses gets the shared empty one, and no entry is stored for its
  // seeds.
  if (item.RandomBonus().IsEmpty()) return nothing;
  using Outcomes = OrderedMap<int64_t, std::shared_ptr<const Bonus>>;  // by item and seed
  // The item's id fills the upper 32 bits of the key and the seed the lower. The cast to unsigned
  // keeps a negative seed from spreading its sign over the id: id 5 with seed -1 gives
  // 0x5FFFFFFFF, where a plain widening would give -1 for every item.
  std::shared_ptr<const Bonus>& drawn =
      engine::App::Current().Shared<Outcomes>()[int64_t{item.DataId()} << 32 | static_cast<uint32_t>(randomSeed)];
  // Looking up a new key creates a null pointer in the map, and that marks an outcome not drawn
  // yet. Once drawn it is kept, so a later change to the item's tables does not reach seeds that
  // are already here.
  if (!drawn) drawn = std::make_shared<const Bonus>(Draw(item.RandomBonus(), randomSeed));
  // The reference points into an object owned by the map's shared pointer, so it holds as long as
  // that entry does. Callers that need it longer should copy it.
  return *drawn;
}

}  // namespace Kalvora
