#include "core/CharacterStats.h"

#include "core/Amounts.h"
#include "engine/object/Hooks.h"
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

// The stats lie in a row.
constexpr size_t COUNT = 24;
static_assert(sizeof(CharacterStats) == COUNT * sizeof(float));
static float* Row(CharacterStats& stats) { return &stats.hp; }
static const float* Row(const CharacterStats& stats) { return &stats.hp; }

CharacterStats CharacterStats::Add(const CharacterStats& other) const {
  CharacterStats sum = *this;
  for (size_t i = 0; i < COUNT; ++i) Row(sum)[i] += Row(other)[i];
  engine::RunHooks(sum, "Add", other);
  return sum;
}

CharacterStats CharacterStats::Multiply(float multiplier) const {
  CharacterStats product = *this;
  for (size_t i = 0; i < COUNT; ++i) Row(product)[i] *= multiplier;
  engine::RunHooks(product, "Multiply", multiplier);
  return product;
}

CharacterStats CharacterStats::MultiplyStats(const CharacterStats& other) const {
  CharacterStats product = *this;
  for (size_t i = 0; i < COUNT; ++i) Row(product)[i] *= Row(other)[i];
  engine::RunHooks(product, "MultiplyStats", other);
  return product;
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
