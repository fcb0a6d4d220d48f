// Every number a character has, in one record: a total, a bonus, or as a rate a share of some base ("0.1 of the hit
// points"). Add-ons join the arithmetic through the hooks "Add", "Multiply" and "MultiplyStats".
#pragma once

#include "core/Names.h"
#include "engine/object/Hooks.h"

namespace Kalvora {

struct CharacterStats {
  float hp = 0, hpRecovery = 0, hpLeechRate = 0;
  float mp = 0, mpRecovery = 0, mpLeechRate = 0;
  float stamina = 0, staminaRecovery = 0, staminaLeechRate = 0;
  float food = 0, water = 0;
  float accuracy = 0, evasion = 0;
  float criRate = 0, criDmgRate = 0;
  float blockRate = 0, blockDmgRate = 0;
  float moveSpeed = 0, atkSpeed = 0;
  float weightLimit = 0, slotLimit = 0;
  float goldRate = 0, expRate = 0;
  float testStats = 0;  // for demonstrations
  static void Describe(ClassBuilder<CharacterStats>& stats);

  static const CharacterStats Empty;
  constexpr bool operator==(const CharacterStats&) const = default;

  CharacterStats Add(const CharacterStats& other) const;
  CharacterStats Multiply(float multiplier) const;
  CharacterStats MultiplyStats(const CharacterStats& other) const;  // stat by stat: the share of a base

 private:
  static CharacterStats RunHooks(CharacterStats stats, const char* hook, float by);
  static CharacterStats RunHooks(CharacterStats stats, const char* hook, const CharacterStats& by);
};

// The stats lie in a row. A total is made of hundreds of these: they are kept in registers, and most games have no
// hooks.
constexpr size_t STATS = 24;
static_assert(sizeof(CharacterStats) == STATS * sizeof(float));
[[gnu::always_inline]] inline CharacterStats CharacterStats::Add(const CharacterStats& other) const {
  CharacterStats sum = *this;
  for (size_t i = 0; i < STATS; ++i) (&sum.hp)[i] += (&other.hp)[i];
  if (engine::HasHooks<CharacterStats>()) sum = RunHooks(sum, "Add", other);
  return sum;
}
[[gnu::always_inline]] inline CharacterStats CharacterStats::Multiply(float multiplier) const {
  CharacterStats product = *this;
  for (size_t i = 0; i < STATS; ++i) (&product.hp)[i] *= multiplier;
  if (engine::HasHooks<CharacterStats>()) product = RunHooks(product, "Multiply", multiplier);
  return product;
}
[[gnu::always_inline]] inline CharacterStats CharacterStats::MultiplyStats(const CharacterStats& other) const {
  CharacterStats product = *this;
  for (size_t i = 0; i < STATS; ++i) (&product.hp)[i] *= (&other.hp)[i];
  if (engine::HasHooks<CharacterStats>()) product = RunHooks(product, "MultiplyStats", other);
  return product;
}
inline CharacterStats operator+(const CharacterStats& a, const CharacterStats& b) { return a.Add(b); }
[[gnu::always_inline]] inline CharacterStats operator*(const CharacterStats& a, float f) { return a.Multiply(f); }
[[gnu::always_inline]] inline CharacterStats operator*(const CharacterStats& a, const CharacterStats& b) {
  return a.MultiplyStats(b);
}
[[gnu::always_inline]] inline CharacterStats& operator+=(CharacterStats& a, const CharacterStats& b) {
  return a = a.Add(b);
}

// Stats that grow with a level.
struct CharacterStatsIncremental {
  CharacterStats baseStats;
  CharacterStats statsIncreaseEachLevel;
  static void Describe(ClassBuilder<CharacterStatsIncremental>& stats);
  CharacterStats GetCharacterStats(int16_t level) const;
};

struct AttributeAmount;
struct AttributeIncremental;

// What points of an attribute give.
class AttributeExtension {
 public:
  static CharacterStats GetStats(const Attribute* attribute, float level);
  static CharacterStats GetStats(const AttributeAmount& amount);
  static CharacterStats GetStats(const AttributeIncremental& amount, int16_t level);
};

}  // namespace Kalvora
