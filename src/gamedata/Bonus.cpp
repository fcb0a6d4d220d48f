#include "gamedata/Bonus.h"

#include "core/GameDataHelpers.h"
#include "gamedata/Equipment.h"

namespace Kalvora {

// What designers write and what has been worked out differ in the types of their lists alone.
template <class Source, class Damages>
static Bonus& Add(Bonus& sum, const Source& more, const Damages& increaseDamages) {
  sum.stats += more.stats;
  sum.statsRate += more.statsRate;
  GameDataHelpers::CombineAttributes(sum.attributes, more.attributes);
  GameDataHelpers::CombineAttributes(sum.attributesRate, more.attributesRate);
  GameDataHelpers::CombineResistances(sum.resistances, more.resistances);
  GameDataHelpers::CombineArmors(sum.armors, more.armors);
  GameDataHelpers::CombineDamages(sum.increaseDamages, increaseDamages);
  GameDataHelpers::CombineSkills(sum.skills, more.skills);
  return sum;
}
Bonus& Bonus::operator+=(const Bonus& more) { return Add(*this, more, more.increaseDamages); }
Bonus& Bonus::operator+=(const EquipmentBonus& more) { return Add(*this, more, more.damages); }

void Bonus::Clear() {
  stats = statsRate = {};
  attributes.Clear();
  attributesRate.Clear();
  resistances.Clear();
  armors.Clear();
  increaseDamages.Clear();
  skills.Clear();
}

Bonus Bonus::AtLevel(int16_t level, const CharacterStatsIncremental& stats, const CharacterStatsIncremental& statsRate,
                     const std::vector<AttributeIncremental>& attributes,
                     const std::vector<AttributeIncremental>& attributesRate,
                     const std::vector<ResistanceIncremental>& resistances, const std::vector<ArmorIncremental>& armors,
                     const std::vector<DamageIncremental>& increaseDamages) {
  Bonus bonus{.stats = stats.GetCharacterStats(level), .statsRate = statsRate.GetCharacterStats(level)};
  GameDataHelpers::CombineAttributes(bonus.attributes, attributes, level);
  GameDataHelpers::CombineAttributes(bonus.attributesRate, attributesRate, level);
  GameDataHelpers::CombineResistances(bonus.resistances, resistances, level);
  GameDataHelpers::CombineArmors(bonus.armors, armors, level);
  GameDataHelpers::CombineDamages(bonus.increaseDamages, increaseDamages, level);
  return bonus;
}

const Gift Gift::Empty;

Gift::Gift(std::initializer_list<const Bonus*> bonuses) {
  const auto addStats = [](std::vector<CharacterStats>& list, const CharacterStats& more) {
    if (more != CharacterStats::Empty) list.push_back(more);
  };
  const auto addEntries = [](auto& list, const auto& more) { list.insert(list.end(), more.begin(), more.end()); };
  for (const Bonus* bonus : bonuses) addStats(stats, bonus->stats);
  for (const Bonus* bonus : bonuses) addStats(stats, GameDataHelpers::GetStatsFromAttributes(bonus->attributes));
  for (const Bonus* bonus : bonuses) {
    addStats(statsRates, bonus->statsRate);
    addEntries(attributes, bonus->attributes);
    if (!bonus->attributesRate.Empty()) attributesRates.push_back(bonus->attributesRate);
    addEntries(resistances, bonus->resistances);
    addEntries(armors, bonus->armors);
    addEntries(increaseDamages, bonus->increaseDamages);
    addEntries(skills, bonus->skills);
  }
}

}  // namespace Kalvora
