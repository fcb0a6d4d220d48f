#include "character/CharacterDataExtension.h"
#include "character/CharacterRelatesDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "gamedata/MonsterCharacter.h"

namespace Kalvora::CharacterDataExtension {

// The data of a monster in the world, which fights without weapons; none for players.
static const MonsterCharacter* GetMonster(const ICharacterData& character) {
  const auto* monster = dynamic_cast<const BaseMonsterCharacterEntity*>(&character);
  return monster ? monster->characterDatabase : nullptr;
}

static std::pair<DamageElement*, MinMaxFloat> GetDamages(const MonsterCharacter& monster, int16_t level) {
  return GameDataHelpers::ToKeyValuePair(monster.DamageAmount(), level, 1, 0);
}

static const DamageInfo& GetDamageInfo(const IWeaponItem* weapon) {
  static const DamageInfo none;
  return weapon && weapon->WeaponType() ? weapon->WeaponType()->damageInfo : none;
}

CharacterItemPtr GetAvailableWeapon(const ICharacterData& character, bool& isLeftHand) {
  const EquipWeaponsPtr hands = character.EquipWeapons();
  const bool hasRight = GetRightHandWeaponItem(hands), hasLeft = GetLeftHandWeaponItem(hands);
  if (!hasRight && !hasLeft) {
    isLeftHand = false;
    const IWeaponItem* weapon = GameInstance::Singleton()->DefaultWeaponItem();
    return weapon ? CharacterItem::Create(weapon->DataId()) : std::make_shared<CharacterItem>();
  }
  isLeftHand = isLeftHand ? hasLeft : !hasRight;
  return isLeftHand ? hands->leftHand : hands->rightHand;
}

CharacterItemPtr FindInHand(const ICharacterData& character, const CharacterItemPtr& weapon, bool isLeftHand) {
  const EquipWeaponsPtr hands = character.EquipWeapons();
  const CharacterItemPtr& held = isLeftHand ? hands->leftHand : hands->rightHand;
  return held == weapon || (!held->id.empty() && held->id == weapon->id) ? held : nullptr;
}

const DamageInfo& GetWeaponDamageInfo(const ICharacterData& character, bool& isLeftHand) {
  if (const MonsterCharacter* monster = GetMonster(character)) {
    isLeftHand = false;
    return monster->damageInfo;
  }
  return GetDamageInfo(GetAvailableWeapon(character, isLeftHand)->GetWeaponItem());
}
const DamageInfo& GetWeaponDamageInfo(const ICharacterData& character, const IWeaponItem& weapon) {
  const MonsterCharacter* monster = GetMonster(character);
  return monster ? monster->damageInfo : GetDamageInfo(&weapon);
}

std::pair<DamageElement*, MinMaxFloat> GetWeaponDamages(const ICharacterData& character, bool& isLeftHand) {
  if (const MonsterCharacter* monster = GetMonster(character)) {
    isLeftHand = false;
    return GetDamages(*monster, character.Level());
  }
  return GetAvailableWeapon(character, isLeftHand)->GetDamageAmount(character);
}
std::pair<DamageElement*, MinMaxFloat> GetWeaponDamages(const ICharacterData& character,
                                                        const CharacterItemPtr& weapon) {
  const MonsterCharacter* monster = GetMonster(character);
  return monster ? GetDamages(*monster, character.Level()) : weapon->GetDamageAmount(character);
}

float GetMoveSpeedRateWhileReloading(const ICharacterData& character, const IWeaponItem& weapon) {
  return GetMonster(character) ? 1 : weapon.MoveSpeedRateWhileReloading();
}
float GetMoveSpeedRateWhileCharging(const ICharacterData& character, const IWeaponItem& weapon) {
  return GetMonster(character) ? 1 : weapon.MoveSpeedRateWhileCharging();
}
float GetMoveSpeedRateWhileAttacking(const ICharacterData& character, const IWeaponItem& weapon) {
  const MonsterCharacter* monster = GetMonster(character);
  return monster ? monster->moveSpeedRateWhileAttacking : weapon.MoveSpeedRateWhileAttacking();
}

}  // namespace Kalvora::CharacterDataExtension
