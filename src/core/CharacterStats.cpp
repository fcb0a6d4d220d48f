#include "core/CharacterStats.h"

#include "core/Amounts.h"
#include "gamedata/Attributes.h"

namespace Kalvora {

const CharacterStats CharacterStats::Empty{};

void CharacterStats::Describe(ClassBuilder<CharacterStats>& stats) {
  using S = CharacterStats;
  stats.Fields<&S::hp, &S::hpRecovery, &S::hpLeechRate, &S::mp, &S::mpRecovery, &S::mpLeechRate, &S::stamina,
               &S::staminaRecovery, &S::staminaLeechRate, &S::food, &S::water, &S::accuracy, &S::evasion, &S::criRate,
               &S::criDmgRate, &S::blockRate, &S::blockDmgRate, &S::moveSpeed, &S::atkSpeed, &S::weightLimit,
               &S::slotLimit, &S::goldRate, &S::expRate, &S::testStats>();
}

void CharacterStatsIncremental::Describe(ClassBuilder<CharacterStatsIncremental>& stats) {
  stats.Fields<&CharacterStatsIncremental::baseStats, &CharacterStatsIncremental::statsIncreaseEachLevel>();
}

// ---------------------------------------------------------------- arithmetic

CharacterStats CharacterStats::RunHooks(CharacterStats stats, const char* hook, float by) {
  engine::RunHooks(stats, hook, by);
  return stats;
}
CharacterStats CharacterStats::RunHooks(CharacterStats stats, const char* hook, const CharacterStats& by) {
  engine::RunHooks(stats, hook, by);
  return stats;
}

CharacterStats CharacterStatsIncremental::GetCharacterStats(int16_t level) const {
  return (CharacterStats() + baseStats) + statsIncreaseEachLevel * static_cast<float>(level - 1);
}

// ---------------------------------------------------------------- what attributes give

CharacterStats AttributeExtension::GetStats(const Attribute* attribute, float level) {
  return attribute ? attribute->statsIncreaseEachLevel * level : CharacterStats();
}
CharacterStats AttributeExtension::GetStats(const AttributeAmount& amount) {
  return GetStats(amount.attribute, amount.amount);
}
CharacterStats AttributeExtension::GetStats(const AttributeIncremental& amount, int16_t level) {
  return GetStats(amount.attribute, amount.amount.GetAmount(level));
}

}  // namespace Kalvora
