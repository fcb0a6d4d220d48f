#include "gamedata/ItemExtension.h"

#include "core/CharacterStats.h"
#include "core/GameDataHelpers.h"
#include "core/Ranges.h"
#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemRandomBonus.h"

namespace Kalvora {

// What chance has given to the pieces with this seed.
static const ItemRandomBonusCache& Drawn(const IEquipmentItem* item, int32_t randomSeed) {
  return ItemRandomBonusCacheManager::GetCaches(*item, randomSeed);
}

// ---------------------------------------------------------------- equipment

CharacterStats ItemExtension::GetIncreaseStats(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  if (!IsEquipment(item)) return {};
  return item->IncreaseStats().GetCharacterStats(level) + Drawn(item, randomSeed).characterStats;
}
CharacterStats ItemExtension::GetIncreaseStatsRate(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  if (!IsEquipment(item)) return {};
  return item->IncreaseStatsRate().GetCharacterStats(level) + Drawn(item, randomSeed).characterStatsRate;
}

AttributeMap ItemExtension::GetIncreaseAttributes(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  AttributeMap amounts;
  if (!IsEquipment(item)) return amounts;
  GameDataHelpers::CombineAttributes(amounts, item->IncreaseAttributes(), level);
  if (!item->RandomBonus().randomAttributeAmounts.empty())
    GameDataHelpers::CombineAttributes(amounts, Drawn(item, randomSeed).attributeAmounts);
  return amounts;
}
AttributeMap ItemExtension::GetIncreaseAttributesRate(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  AttributeMap rates;
  if (!IsEquipment(item)) return rates;
  GameDataHelpers::CombineAttributes(rates, item->IncreaseAttributesRate(), level);
  if (!item->RandomBonus().randomAttributeAmountRates.empty())
    GameDataHelpers::CombineAttributes(rates, Drawn(item, randomSeed).attributeAmountRates);
  return rates;
}
ElementMap ItemExtension::GetIncreaseResistances(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  ElementMap amounts;
  if (!IsEquipment(item)) return amounts;
  GameDataHelpers::CombineResistances(amounts, item->IncreaseResistances(), level);
  if (!item->RandomBonus().randomResistanceAmounts.empty())
    GameDataHelpers::CombineResistances(amounts, Drawn(item, randomSeed).resistanceAmounts);
  return amounts;
}
ElementMap ItemExtension::GetIncreaseArmors(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  ElementMap amounts;
  if (!IsEquipment(item)) return amounts;
  GameDataHelpers::CombineArmors(amounts, item->IncreaseArmors(), level);
  if (!item->RandomBonus().randomArmorAmounts.empty())
    GameDataHelpers::CombineArmors(amounts, Drawn(item, randomSeed).armorAmounts);
  return amounts;
}
DamageMap ItemExtension::GetIncreaseDamages(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  DamageMap amounts;
  if (!IsEquipment(item)) return amounts;
  GameDataHelpers::CombineDamages(amounts, item->IncreaseDamages(), level);
  if (!item->RandomBonus().randomDamageAmounts.empty())
    GameDataHelpers::CombineDamages(amounts, Drawn(item, randomSeed).damageAmounts);
  return amounts;
}
SkillMap ItemExtension::GetIncreaseSkills(const IEquipmentItem* item, int32_t randomSeed) {
  SkillMap levels;
  if (!IsEquipment(item)) return levels;
  GameDataHelpers::CombineSkills(levels, item->IncreaseSkillLevels());
  if (!item->RandomBonus().randomSkillLevels.empty())
    GameDataHelpers::CombineSkills(levels, Drawn(item, randomSeed).skillLevels);
  return levels;
}

// ---------------------------------------------------------------- by kind

DamageMap ItemExtension::GetIncreaseDamages(const IAmmoItem* item, int16_t level) {
  DamageMap amounts;
  if (IsAmmo(item)) GameDataHelpers::CombineDamages(amounts, item->IncreaseDamages(), level);
  return amounts;
}

std::pair<DamageElement*, float> ItemExtension::GetArmorAmount(const IDefendEquipmentItem* item, int16_t level,
                                                               float rate) {
  if (!IsDefendEquipment(item)) return {};
  return GameDataHelpers::ToKeyValuePair(item->ArmorAmount(), level, rate);
}

std::pair<DamageElement*, MinMaxFloat> ItemExtension::GetDamageAmount(const IWeaponItem* item, int16_t itemLevel,
                                                                      float statsRate,
                                                                      const ICharacterData& character) {
  if (!IsWeapon(item)) return {};
  return GameDataHelpers::ToKeyValuePair(item->DamageAmount(), itemLevel, statsRate,
                                         GetEffectivenessDamage(item, character));
}
float ItemExtension::GetEffectivenessDamage(const IWeaponItem* item, const ICharacterData& character) {
  const WeaponType* type = IsWeapon(item) ? item->WeaponType() : nullptr;
  return type ? GameDataHelpers::GetEffectivenessDamage(type->CacheEffectivenessAttributes(), character) : 0;
}

}  // namespace Kalvora
