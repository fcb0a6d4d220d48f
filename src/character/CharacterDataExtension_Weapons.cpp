#include "character/CharacterDataExtension.h"

#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora::CharacterDataExtension {

CharacterItemPtr GetAvailableWeapon(const ICharacterData& character, bool& isLeftHand) { return Unbuilt(); }
const DamageInfo& GetWeaponDamageInfo(const ICharacterData& character, bool& isLeftHand) {
  return Neutral<const DamageInfo>();
}
const DamageInfo& GetWeaponDamageInfo(const ICharacterData& character, const IWeaponItem& weapon) {
  return Neutral<const DamageInfo>();
}
std::pair<DamageElement*, MinMaxFloat> GetWeaponDamages(const ICharacterData& character, bool& isLeftHand) {
  return Unbuilt();
}
std::pair<DamageElement*, MinMaxFloat> GetWeaponDamages(const ICharacterData& character,
                                                        const CharacterItemPtr& weapon) {
  return Unbuilt();
}
float GetMoveSpeedRateWhileReloading(const ICharacterData& character, const IWeaponItem& weapon) { return Unbuilt(); }
float GetMoveSpeedRateWhileCharging(const ICharacterData& character, const IWeaponItem& weapon) { return Unbuilt(); }
float GetMoveSpeedRateWhileAttacking(const ICharacterData& character, const IWeaponItem& weapon) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
