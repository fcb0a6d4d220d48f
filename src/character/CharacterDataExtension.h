// Small questions about a character: its template, its next level, the weapon it fights with.
#pragma once

#include <span>

#include "character/ICharacterData.h"
#include "core/Amounts.h"
#include "core/EntityInfo.h"
#include "gamedata/DamageInfo.h"

namespace Kalvora::CharacterDataExtension {

Ref<BaseCharacterEntity> GetEntityPrefab(const ICharacterData& character);
BaseCharacterModel* InstantiateModel(const ICharacterData& character, GameObject* parent);  // to look at, for windows
int32_t GetNextLevelExp(const ICharacterData& character);                                   // 0 at the highest level
void FillWeaponSetsIfNeeded(ICharacterData& character, uint8_t equipWeaponSet);

// ---- weapons: CharacterDataExtension_Weapons.cpp. A monster fights as its class says. isLeftHand asks for a hand, and
// tells which one it became.
// The game's default one for empty hands.
CharacterItemPtr GetAvailableWeapon(const ICharacterData& character, bool& isLeftHand);
// This very item if it is still in that hand: it may have been put away while something was done with it.
CharacterItemPtr FindInHand(const ICharacterData& character, const CharacterItemPtr& weapon, bool isLeftHand);
const DamageInfo& GetWeaponDamageInfo(const ICharacterData& character, bool& isLeftHand);
const DamageInfo& GetWeaponDamageInfo(const ICharacterData& character, const IWeaponItem& weapon);
std::pair<DamageElement*, MinMaxFloat> GetWeaponDamages(const ICharacterData& character, bool& isLeftHand);
std::pair<DamageElement*, MinMaxFloat> GetWeaponDamages(const ICharacterData& character,
                                                        const CharacterItemPtr& weapon);
float GetMoveSpeedRateWhileReloading(const ICharacterData& character, const IWeaponItem& weapon);
float GetMoveSpeedRateWhileCharging(const ICharacterData& character, const IWeaponItem& weapon);
float GetMoveSpeedRateWhileAttacking(const ICharacterData& character, const IWeaponItem& weapon);

// ---- the rest: CharacterDataExtension.cpp. Rolls each one's chance and puts those that hit on the target.
void ApplyStatusEffect(const std::vector<StatusEffectApplying>& statusEffects, int16_t level, const EntityInfo& applier,
                       BaseCharacterEntity* target);

// Records as plain numbers.
OrderedMap<int32_t, int16_t> ToAttributeAmountDictionary(const RecordList<CharacterAttributePtr>& list);
OrderedMap<int32_t, int16_t> ToSkillLevelDictionary(const RecordList<CharacterSkillPtr>& list);
std::vector<CharacterAttributePtr> ToCharacterAttributes(const OrderedMap<int32_t, int16_t>& amounts);
std::vector<CharacterSkillPtr> ToCharacterSkills(const OrderedMap<int32_t, int16_t>& levels);

}  // namespace Kalvora::CharacterDataExtension
