// Adds up designer amounts, by what they are amounts of. The same rules hold wherever something is totalled: a missing
// damage element means the default one, whatever else is missing adds nothing, and a resistance is cut to its element's
// maximum after every single addition, so that the order of the sources is part of the result.
#pragma once

#include <utility>

#include "core/Amounts.h"
#include "core/CharacterStats.h"

namespace Kalvora {

class GameDataHelpers {
 public:
  template <class T>
  using List = std::vector<T>;

  // ---- one more entry. All of these change the result and give it back.
  static DamageMap& CombineDamages(DamageMap& result, std::pair<DamageElement*, MinMaxFloat> amount);
  static ElementMap& CombineDamageInflictions(ElementMap& result, std::pair<DamageElement*, float> amount);
  static AttributeMap& CombineAttributes(AttributeMap& result, std::pair<Attribute*, float> amount);
  static AttributeMap& MultiplyAttributes(AttributeMap& result, std::pair<Attribute*, float> rate);
  static CurrencyMap& CombineCurrencies(CurrencyMap& result, std::pair<Currency*, int32_t> amount);
  static ElementMap& CombineResistances(ElementMap& result, std::pair<DamageElement*, float> amount);
  static ElementMap& CombineArmors(ElementMap& result, std::pair<DamageElement*, float> amount);
  static SkillMap& CombineSkills(SkillMap& result, std::pair<BaseSkill*, int16_t> level);
  static ItemMap& CombineItems(ItemMap& result, std::pair<BaseItem*, int32_t> amount);
  static AmmoTypeMap& CombineAmmoTypes(AmmoTypeMap& result, std::pair<AmmoType*, int32_t> amount);

  // ---- another total
  static DamageMap& CombineDamages(DamageMap& result, const DamageMap& more);
  static ElementMap& CombineDamageInflictions(ElementMap& result, const ElementMap& more);
  static AttributeMap& CombineAttributes(AttributeMap& result, const AttributeMap& more);
  static ElementMap& CombineResistances(ElementMap& result, const ElementMap& more);
  static ElementMap& CombineArmors(ElementMap& result, const ElementMap& more);
  static SkillMap& CombineSkills(SkillMap& result, const SkillMap& more);
  static ItemMap& CombineItems(ItemMap& result, const ItemMap& more);
  // Leaves only the attributes the rates name, each multiplied by its rate.
  static AttributeMap& MultiplyAttributes(AttributeMap& result, const AttributeMap& rates);

  // ---- designer records
  static DamageMap& CombineDamages(DamageMap& result, const List<DamageAmount>& amounts, float rate = 1);
  static DamageMap& CombineDamages(DamageMap& result, const List<DamageIncremental>& amounts, int16_t level,
                                   float rate = 1);
  static ElementMap& CombineDamageInflictions(ElementMap& result, const List<DamageInflictionIncremental>& amounts,
                                              int16_t level);
  static AttributeMap& CombineAttributes(AttributeMap& result, const List<AttributeAmount>& amounts, float rate = 1);
  static AttributeMap& CombineAttributes(AttributeMap& result, const List<AttributeIncremental>& amounts, int16_t level,
                                         float rate = 1);
  static CurrencyMap& CombineCurrencies(CurrencyMap& result, const List<CurrencyAmount>& amounts);
  static ElementMap& CombineResistances(ElementMap& result, const List<ResistanceAmount>& amounts, float rate = 1);
  static ElementMap& CombineResistances(ElementMap& result, const List<ResistanceIncremental>& amounts, int16_t level,
                                        float rate = 1);
  static ElementMap& CombineArmors(ElementMap& result, const List<ArmorAmount>& amounts, float rate = 1);
  static ElementMap& CombineArmors(ElementMap& result, const List<ArmorIncremental>& amounts, int16_t level,
                                   float rate = 1);
  static SkillMap& CombineSkills(SkillMap& result, const List<SkillLevel>& levels);
  static SkillMap& CombineSkills(SkillMap& result, const List<MonsterSkill>& skills);
  static ItemMap& CombineItems(ItemMap& result, const List<ItemAmount>& amounts);
  static AmmoTypeMap& CombineAmmoTypes(AmmoTypeMap& result, const List<AmmoTypeAmount>& amounts);
  static AttributeMap& CombineDamageEffectivenessAttributes(AttributeMap& result,
                                                            const List<DamageEffectivenessAttribute>& amounts);

  // ---- a record as an entry; without a key where there is nothing to add
  static std::pair<DamageElement*, MinMaxFloat> ToKeyValuePair(const DamageAmount& amount, float rate,
                                                               float effectiveness);
  static std::pair<DamageElement*, MinMaxFloat> ToKeyValuePair(const DamageIncremental& amount, int16_t level,
                                                               float rate, float effectiveness);
  static std::pair<DamageElement*, float> ToKeyValuePair(const DamageInflictionAmount& amount);
  static std::pair<DamageElement*, float> ToKeyValuePair(const DamageInflictionIncremental& amount, int16_t level);
  static std::pair<DamageElement*, float> ToKeyValuePair(const ResistanceAmount& amount, float rate);
  static std::pair<DamageElement*, float> ToKeyValuePair(const ResistanceIncremental& amount, int16_t level,
                                                         float rate);
  static std::pair<DamageElement*, float> ToKeyValuePair(const ArmorAmount& amount, float rate);
  static std::pair<DamageElement*, float> ToKeyValuePair(const ArmorIncremental& amount, int16_t level, float rate);

  // ---- totals of totals
  // What a character's attributes add to the damage of a weapon or skill that names them.
  static float GetEffectivenessDamage(const AttributeMap& effectivenessAttributes, const ICharacterData& character);
  static CharacterStats GetStatsFromAttributes(const AttributeMap& amounts);
  static MinMaxFloat GetSumDamages(const DamageMap& damages);
};

}  // namespace Kalvora
