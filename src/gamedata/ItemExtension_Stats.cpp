/*
 * Works out what an item gives at a level: bonuses, ammunition damage, armor and weapon damage.
 * Each method tests the kind first and returns an empty or zero value for the wrong one, then
 * leaves the sums to Bonus and GameDataHelpers. The seeded form of GetIncreases builds on the
 * plain one.
 */
#include "gamedata/ItemExtension.h"

#include "core/GameDataHelpers.h"
#include "core/Ranges.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemRandomBonus.h"

namespace Kalvora {

Bonus ItemExtension::GetIncreases(const IEquipmentItem* item, int16_t level) {
  if (!IsEquipment(item)) return {};
  Bonus bonus = Bonus::AtLevel(level, item->IncreaseStats(), item->IncreaseStatsRate(), item->IncreaseAttributes(),
                               item->IncreaseAttributesRate(), item->IncreaseResistances(), item->IncreaseArmors(),
                               item->IncreaseDamages());
  // Skill levels are not among what AtLevel is given, so they are added here, and the item's level
  // plays no part in them.
  GameDataHelpers::CombineSkills(bonus.skills, item->IncreaseSkillLevels());
  return bonus;
}
Bonus ItemExtension::GetIncreases(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  // The test is repeated here because the next line dereferences the item for its random bonus,
  // which null would not survive.
  if (!IsEquipment(item)) return {};
  // The sum is made in the fresh Bonus returned by value. The cached one is shared by all who ask
  // for that seed and must stay unchanged.
  return GetIncreases(item, level) += ItemRandomBonusCacheManager::GetCaches(*item, randomSeed);
}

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
  // The weapon's effectiveness for this character goes in as a separate argument, next to the
  // level and the rate.
  return GameDataHelpers::ToKeyValuePair(item->DamageAmount(), itemLevel, statsRate,
                                         GetEffectivenessDamage(item, character));
}
float ItemExtension::GetEffectivenessDamage(const IWeaponItem* item, const ICharacterData& character) {
  // The kind test also covers null, so the type is asked of real weapons alone.
  const WeaponType* type = IsWeapon(item) ? item->WeaponType() : nullptr;
  return type ? GameDataHelpers::GetEffectivenessDamage(type->CacheEffectivenessAttributes(), character) : 0;
}

}  // namespace Kalvora
