#include "character/CharacterTotals_Sources.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetPassiveSkillStats(const SkillMap& skills, const CharacterStats& baseStats,
                                    const AttributeMap& baseAttributes) {
  CharacterStats sum;
  ForEachPassiveSkill(skills, [&](const Buff& buff, int16_t level) {
    sum += BuffExtension::GetIncreaseStats(buff, level);
    sum += StatsOf(BuffExtension::GetIncreaseAttributes(buff, level));
    sum += baseStats * BuffExtension::GetIncreaseStatsRate(buff, level);
    sum += StatsOf(ShareOf(baseAttributes, BuffExtension::GetIncreaseAttributesRate(buff, level)));
  });
  return sum;
}

AttributeMap GetPassiveSkillAttributes(const SkillMap& skills, const AttributeMap& baseAttributes) {
  AttributeMap sum;
  ForEachPassiveSkill(skills, [&](const Buff& buff, int16_t level) {
    GameDataHelpers::CombineAttributes(sum, BuffExtension::GetIncreaseAttributes(buff, level));
    GameDataHelpers::CombineAttributes(sum,
                                       ShareOf(baseAttributes, BuffExtension::GetIncreaseAttributesRate(buff, level)));
  });
  return sum;
}

ElementMap GetPassiveSkillResistances(const SkillMap& skills) {
  ElementMap sum;
  ForEachPassiveSkill(skills, [&](const Buff& buff, int16_t level) {
    GameDataHelpers::CombineResistances(sum, BuffExtension::GetIncreaseResistances(buff, level));
  });
  return sum;
}

ElementMap GetPassiveSkillArmors(const SkillMap& skills) {
  ElementMap sum;
  ForEachPassiveSkill(skills, [&](const Buff& buff, int16_t level) {
    GameDataHelpers::CombineArmors(sum, BuffExtension::GetIncreaseArmors(buff, level));
  });
  return sum;
}

DamageMap GetPassiveSkillIncreaseDamages(const SkillMap& skills) {
  DamageMap sum;
  ForEachPassiveSkill(skills, [&](const Buff& buff, int16_t level) {
    GameDataHelpers::CombineDamages(sum, BuffExtension::GetIncreaseDamages(buff, level));
  });
  return sum;
}

}  // namespace Kalvora::CharacterDataExtension
