/*
 * Puts a character's totals together kind by kind and then adds the bonus of its equipment sets.
 * Skills are found first, because the sums of the other kinds are handed them.
 * GetEquipmentSetBonus counts the pieces of each set, has TotalsOf work out one effect at a time
 * from the character's base, and joins the results with Add. Maxima and speeds are read from the
 * stats only after that.
 */
#include "character/CharacterTotals_Sources.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora::CharacterDataExtension {

// All that one effect of a set brings.
static CharacterTotals TotalsOf(const EquipmentBonus& effect, const CharacterStats& baseStats,
                                const AttributeMap& baseAttributes) {
  CharacterTotals totals;
  GameDataHelpers::CombineAttributes(totals.attributes, effect.attributes);
  GameDataHelpers::CombineResistances(totals.resistances, effect.resistances);
  GameDataHelpers::CombineArmors(totals.armors, effect.armors);
  GameDataHelpers::CombineDamages(totals.increaseDamages, effect.damages);
  GameDataHelpers::CombineSkills(totals.skills, effect.skills);

  AttributeMap rates;
  const AttributeMap share = ShareOf(baseAttributes, GameDataHelpers::CombineAttributes(rates, effect.attributesRate));
  // The share must not be in totals.attributes yet: its stats are added here by themselves, and
  // joining it earlier would count them twice.
  totals.stats = effect.stats + StatsOf(totals.attributes) + baseStats * effect.statsRate + StatsOf(share);
  GameDataHelpers::CombineAttributes(totals.attributes, share);
  return totals;
}

// Leaves equipmentSets alone, which lets GetEquipmentSetBonus add to the same totals whose sets it
// is walking.
static void Add(CharacterTotals& sum, const CharacterTotals& more) {
  GameDataHelpers::CombineAttributes(sum.attributes, more.attributes);
  GameDataHelpers::CombineResistances(sum.resistances, more.resistances);
  GameDataHelpers::CombineArmors(sum.armors, more.armors);
  GameDataHelpers::CombineDamages(sum.increaseDamages, more.increaseDamages);
  GameDataHelpers::CombineSkills(sum.skills, more.skills);
  sum.stats += more.stats;
}

void GetEquipmentSetBonus(const ICharacterData& character, CharacterTotals& bonus) {
  ForEachPiece(character, [&](const CharacterItem& item, bool) {
    const IEquipmentItem* equipment = item.GetEquipmentItem();
    EquipmentSet* set = equipment ? equipment->EquipmentSet() : nullptr;
    if (set && !bonus.equipmentSets.TryAdd(set, 0)) ++bonus.equipmentSets[set];
  });
  // Without a set there is nothing to add, and the base needn't be worked out.
  if (bonus.equipmentSets.Empty()) return;

  // The base is taken once, without equipment or buffs, so the effects don't build on one another.
  // Below, four pieces of a set stand as 3 and bring its first three effects, or fewer if it has
  // fewer.
  const CharacterStats baseStats = GetCharacterStats(character);
  const AttributeMap baseAttributes = GetCharacterAttributes(character);
  for (const auto& [set, furtherPieces] : bonus.equipmentSets)
    for (size_t i = 0; std::cmp_less(i, furtherPieces) && i < set->effects.size(); ++i)
      Add(bonus, TotalsOf(set->effects[i], baseStats, baseAttributes));
}

CharacterTotals GetAllStats(const ICharacterData& character) {
  CharacterTotals totals;
  // Has to come first, as the five calls below are given its address.
  totals.skills = GetSkills(character, true);
  totals.attributes = GetAttributes(character, true, true, &totals.skills);
  totals.resistances = GetResistances(character, true, true, &totals.skills);
  totals.armors = GetArmors(character, true, true, &totals.skills);
  totals.increaseDamages = GetIncreaseDamages(character, true, true, &totals.skills);
  totals.stats = GetStats(character, true, true, &totals.skills);
  // Skills lent by a set come too late to count as passive ones.
  GetEquipmentSetBonus(character, totals);

  totals.maxHp = engine::ToInt(totals.stats.hp);
  totals.maxMp = engine::ToInt(totals.stats.mp);
  totals.maxStamina = engine::ToInt(totals.stats.stamina);
  totals.maxFood = engine::ToInt(totals.stats.food);
  totals.maxWater = engine::ToInt(totals.stats.water);
  totals.atkSpeed = totals.stats.atkSpeed;
  totals.moveSpeed = totals.stats.moveSpeed;

  // What attributes have given above stays, also beyond their limit.
  for (auto& [attribute, amount] : totals.attributes)
    if (attribute->maxAmount > 0) amount = std::min(amount, static_cast<float>(attribute->maxAmount));
  return totals;
}

}  // namespace Kalvora::CharacterDataExtension
