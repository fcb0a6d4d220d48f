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
  void Clear();  // keeps the memory

  // What designers let grow with a level.
  static Bonus AtLevel(int16_t level, const CharacterStatsIncremental& stats,
                       const CharacterStatsIncremental& statsRate, const std::vector<AttributeIncremental>& attributes,
                       const std::vector<AttributeIncremental>& attributesRate,
                       const std::vector<ResistanceIncremental>& resistances,
                       const std::vector<ArmorIncremental>& armors,
                       const std::vector<DamageIncremental>& increaseDamages);
};

// What a thing gives, made ready to be added again and again: entry by entry, one bonus after the other, nothing empty.
struct Gift {
  Gift() = default;
  explicit Gift(std::initializer_list<const Bonus*> bonuses);
  static const Gift Empty;

  std::vector<CharacterStats> stats;  // also those that the attributes give
  std::vector<CharacterStats> statsRates;
  std::vector<std::pair<Attribute*, float>> attributes;
  std::vector<AttributeMap> attributesRates;
  std::vector<std::pair<DamageElement*, float>> resistances, armors;
  std::vector<std::pair<DamageElement*, MinMaxFloat>> increaseDamages;
  std::vector<std::pair<BaseSkill*, int16_t>> skills;
};

}  // namespace Kalvora
