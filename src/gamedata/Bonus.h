// What one thing gives a character: a piece of equipment, what sits in its sockets, its own luck, a buff, a called
// creature, a step of a set. Added up, it is what they give together.
#pragma once

#include "core/Amounts.h"
#include "core/CharacterStats.h"

namespace Kalvora {

struct EquipmentBonus;

struct Bonus {
  CharacterStats stats;
  CharacterStats statsRate;  // shares of what the character has by itself
  AttributeMap attributes;
  AttributeMap attributesRate;  // the same
  ElementMap resistances;
  ElementMap armors;
  DamageMap increaseDamages;
  SkillMap skills;

  // Kind by kind, each as GameDataHelpers adds it up.
  Bonus& operator+=(const Bonus& more);
  Bonus& operator+=(const EquipmentBonus& more);

  // What designers let grow with a level.
  static Bonus AtLevel(int16_t level, const CharacterStatsIncremental& stats,
                       const CharacterStatsIncremental& statsRate, const std::vector<AttributeIncremental>& attributes,
                       const std::vector<AttributeIncremental>& attributesRate,
                       const std::vector<ResistanceIncremental>& resistances,
                       const std::vector<ArmorIncremental>& armors,
                       const std::vector<DamageIncremental>& increaseDamages);
};

// A bonus that is kept, to be added again and again.
struct Gift : Bonus {
  Gift() = default;
  explicit Gift(Bonus bonus);
  static const Gift Empty;

  CharacterStats statsOfAttributes;
  bool hasStatsRate = false;
};

}  // namespace Kalvora
