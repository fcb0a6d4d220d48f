#include "core/GameDataHelpers.h"

#include "character/CharacterDataCache.h"
#include "core/GameInstance.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

static DamageElement* OrDefault(DamageElement* element) {
  if (element) return element;
  const GameInstance* game = GameInstance::Singleton();
  return game ? game->defaultDamageElement : nullptr;
}

// ---------------------------------------------------------------- one more entry

template <class Map, class Pair>
static Map& Sum(Map& result, const Pair& amount) {
  if (amount.first) result[amount.first] += amount.second;
  return result;
}
// Whole numbers add up wide and stop at their limits.
template <class Map, class Pair>
static Map& SumWhole(Map& result, const Pair& amount) {
  if (!amount.first) return result;
  auto& sum = result[amount.first];
  sum = engine::SaturateTo<std::remove_reference_t<decltype(sum)>>(int64_t{sum} + amount.second);
  return result;
}

DamageMap& GameDataHelpers::CombineDamages(DamageMap& result, std::pair<DamageElement*, MinMaxFloat> amount) {
  amount.first = OrDefault(amount.first);
  return Sum(result, amount);
}
ElementMap& GameDataHelpers::CombineDamageInflictions(ElementMap& result, std::pair<DamageElement*, float> amount) {
  amount.first = OrDefault(amount.first);
  return Sum(result, amount);
}
AttributeMap& GameDataHelpers::CombineAttributes(AttributeMap& result, std::pair<Attribute*, float> amount) {
  return Sum(result, amount);
}
CurrencyMap& GameDataHelpers::CombineCurrencies(CurrencyMap& result, std::pair<Currency*, int32_t> amount) {
  return SumWhole(result, amount);
}
ElementMap& GameDataHelpers::CombineArmors(ElementMap& result, std::pair<DamageElement*, float> amount) {
  return Sum(result, amount);
}
SkillMap& GameDataHelpers::CombineSkills(SkillMap& result, std::pair<BaseSkill*, int16_t> level) {
  return SumWhole(result, level);
}
ItemMap& GameDataHelpers::CombineItems(ItemMap& result, std::pair<BaseItem*, int32_t> amount) {
  return SumWhole(result, amount);
}
AmmoTypeMap& GameDataHelpers::CombineAmmoTypes(AmmoTypeMap& result, std::pair<AmmoType*, int32_t> amount) {
  return SumWhole(result, amount);
}

AttributeMap& GameDataHelpers::MultiplyAttributes(AttributeMap& result, std::pair<Attribute*, float> rate) {
  if (float* amount = rate.first ? result.Find(rate.first) : nullptr) *amount *= rate.second;
  return result;
}

ElementMap& GameDataHelpers::CombineResistances(ElementMap& result, std::pair<DamageElement*, float> amount) {
  if (!amount.first) return result;
  float& sum = result[amount.first];
  sum = std::min(sum + amount.second, amount.first->maxResistanceAmount);
  return result;
}

// ---------------------------------------------------------------- another total

DamageMap& GameDataHelpers::CombineDamages(DamageMap& result, const DamageMap& more) {
  for (const auto& entry : more) CombineDamages(result, entry);
  return result;
}
ElementMap& GameDataHelpers::CombineDamageInflictions(ElementMap& result, const ElementMap& more) {
  for (const auto& entry : more) CombineDamageInflictions(result, entry);
  return result;
}
AttributeMap& GameDataHelpers::CombineAttributes(AttributeMap& result, const AttributeMap& more) {
  for (const auto& entry : more) CombineAttributes(result, entry);
  return result;
}
ElementMap& GameDataHelpers::CombineResistances(ElementMap& result, const ElementMap& more) {
  for (const auto& entry : more) CombineResistances(result, entry);
  return result;
}
ElementMap& GameDataHelpers::CombineArmors(ElementMap& result, const ElementMap& more) {
  for (const auto& entry : more) CombineArmors(result, entry);
  return result;
}
SkillMap& GameDataHelpers::CombineSkills(SkillMap& result, const SkillMap& more) {
  for (const auto& entry : more) CombineSkills(result, entry);
  return result;
}
ItemMap& GameDataHelpers::CombineItems(ItemMap& result, const ItemMap& more) {
  for (const auto& entry : more) CombineItems(result, entry);
  return result;
}

AttributeMap& GameDataHelpers::MultiplyAttributes(AttributeMap& result, const AttributeMap& rates) {
  AttributeMap kept;
  for (const auto& [attribute, amount] : result)
    if (const float* rate = rates.Find(attribute)) kept.TryAdd(attribute, amount * *rate);
  return result = std::move(kept);
}

// ---------------------------------------------------------------- designer records

DamageMap& GameDataHelpers::CombineDamages(DamageMap& result, const List<DamageAmount>& amounts, float rate) {
  for (const auto& amount : amounts) CombineDamages(result, ToKeyValuePair(amount, rate, 0));
  return result;
}
DamageMap& GameDataHelpers::CombineDamages(DamageMap& result, const List<DamageIncremental>& amounts, int16_t level,
                                           float rate) {
  for (const auto& amount : amounts) CombineDamages(result, ToKeyValuePair(amount, level, rate, 0));
  return result;
}
ElementMap& GameDataHelpers::CombineDamageInflictions(ElementMap& result,
                                                      const List<DamageInflictionIncremental>& amounts, int16_t level) {
  for (const auto& amount : amounts) CombineDamageInflictions(result, ToKeyValuePair(amount, level));
  return result;
}
AttributeMap& GameDataHelpers::CombineAttributes(AttributeMap& result, const List<AttributeAmount>& amounts,
                                                 float rate) {
  for (const auto& amount : amounts) CombineAttributes(result, std::pair{amount.attribute, amount.amount * rate});
  return result;
}
AttributeMap& GameDataHelpers::CombineAttributes(AttributeMap& result, const List<AttributeIncremental>& amounts,
                                                 int16_t level, float rate) {
  for (const auto& amount : amounts)
    CombineAttributes(result, std::pair{amount.attribute, amount.amount.GetAmount(level) * rate});
  return result;
}
CurrencyMap& GameDataHelpers::CombineCurrencies(CurrencyMap& result, const List<CurrencyAmount>& amounts) {
  for (const auto& amount : amounts) CombineCurrencies(result, std::pair{amount.currency, amount.amount});
  return result;
}
ElementMap& GameDataHelpers::CombineResistances(ElementMap& result, const List<ResistanceAmount>& amounts, float rate) {
  for (const auto& amount : amounts) CombineResistances(result, ToKeyValuePair(amount, rate));
  return result;
}
ElementMap& GameDataHelpers::CombineResistances(ElementMap& result, const List<ResistanceIncremental>& amounts,
                                                int16_t level, float rate) {
  for (const auto& amount : amounts) CombineResistances(result, ToKeyValuePair(amount, level, rate));
  return result;
}
ElementMap& GameDataHelpers::CombineArmors(ElementMap& result, const List<ArmorAmount>& amounts, float rate) {
  for (const auto& amount : amounts) CombineArmors(result, ToKeyValuePair(amount, rate));
  return result;
}
ElementMap& GameDataHelpers::CombineArmors(ElementMap& result, const List<ArmorIncremental>& amounts, int16_t level,
                                           float rate) {
  for (const auto& amount : amounts) CombineArmors(result, ToKeyValuePair(amount, level, rate));
  return result;
}
SkillMap& GameDataHelpers::CombineSkills(SkillMap& result, const List<SkillLevel>& levels) {
  for (const auto& level : levels) CombineSkills(result, std::pair{level.skill, level.level});
  return result;
}
SkillMap& GameDataHelpers::CombineSkills(SkillMap& result, const List<MonsterSkill>& skills) {
  for (const auto& skill : skills) CombineSkills(result, std::pair{skill.skill, skill.level});
  return result;
}
ItemMap& GameDataHelpers::CombineItems(ItemMap& result, const List<ItemAmount>& amounts) {
  for (const auto& amount : amounts) CombineItems(result, std::pair{amount.item, int32_t{amount.amount}});
  return result;
}
AmmoTypeMap& GameDataHelpers::CombineAmmoTypes(AmmoTypeMap& result, const List<AmmoTypeAmount>& amounts) {
  for (const auto& amount : amounts) CombineAmmoTypes(result, std::pair{amount.ammoType, int32_t{amount.amount}});
  return result;
}
AttributeMap& GameDataHelpers::CombineDamageEffectivenessAttributes(AttributeMap& result,
                                                                    const List<DamageEffectivenessAttribute>& amounts) {
  for (const auto& amount : amounts) CombineAttributes(result, std::pair{amount.attribute, amount.effectiveness});
  return result;
}

// ---------------------------------------------------------------- a record as an entry

std::pair<DamageElement*, MinMaxFloat> GameDataHelpers::ToKeyValuePair(const DamageAmount& amount, float rate,
                                                                       float effectiveness) {
  return {OrDefault(amount.damageElement), amount.amount * rate + effectiveness};
}
std::pair<DamageElement*, MinMaxFloat> GameDataHelpers::ToKeyValuePair(const DamageIncremental& amount, int16_t level,
                                                                       float rate, float effectiveness) {
  return {OrDefault(amount.damageElement), amount.amount.GetAmount(level) * rate + effectiveness};
}
std::pair<DamageElement*, float> GameDataHelpers::ToKeyValuePair(const DamageInflictionAmount& amount) {
  return {OrDefault(amount.damageElement), amount.rate};
}
std::pair<DamageElement*, float> GameDataHelpers::ToKeyValuePair(const DamageInflictionIncremental& amount,
                                                                 int16_t level) {
  return {OrDefault(amount.damageElement), amount.rate.GetAmount(level)};
}
std::pair<DamageElement*, float> GameDataHelpers::ToKeyValuePair(const ResistanceAmount& amount, float rate) {
  return {OrDefault(amount.damageElement), amount.amount * rate};
}
std::pair<DamageElement*, float> GameDataHelpers::ToKeyValuePair(const ResistanceIncremental& amount, int16_t level,
                                                                 float rate) {
  return {OrDefault(amount.damageElement), amount.amount.GetAmount(level) * rate};
}
std::pair<DamageElement*, float> GameDataHelpers::ToKeyValuePair(const ArmorAmount& amount, float rate) {
  return {OrDefault(amount.damageElement), amount.amount * rate};
}
std::pair<DamageElement*, float> GameDataHelpers::ToKeyValuePair(const ArmorIncremental& amount, int16_t level,
                                                                 float rate) {
  return {OrDefault(amount.damageElement), amount.amount.GetAmount(level) * rate};
}

// ---------------------------------------------------------------- totals of totals

float GameDataHelpers::GetEffectivenessDamage(const AttributeMap& effectivenessAttributes,
                                              const ICharacterData& character) {
  float damage = 0;
  for (const auto& [attribute, amount] : CharacterDataCacheManager::GetCaches(character).attributes)
    if (const float* effectiveness = effectivenessAttributes.Find(attribute)) damage += *effectiveness * amount;
  return damage;
}

CharacterStats GameDataHelpers::GetStatsFromAttributes(const AttributeMap& amounts) {
  CharacterStats stats;
  for (const auto& [attribute, amount] : amounts)
    if (attribute) stats += attribute->statsIncreaseEachLevel * amount;
  return stats;
}

MinMaxFloat GameDataHelpers::GetSumDamages(const DamageMap& damages) {
  MinMaxFloat sum;
  for (const auto& [element, amount] : damages) sum += amount;
  return sum;
}

}  // namespace Kalvora
