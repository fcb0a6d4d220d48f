#include "gamedata/PlayerCharacter.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MapInfo.h"

namespace Kalvora {

static const engine::Register<PlayerCharacter> registered;

void StartMapByCondition::Describe(ClassBuilder<StartMapByCondition>& start) {
  start.Fields<&StartMapByCondition::forFaction, &StartMapByCondition::startMap,
               &StartMapByCondition::useOverrideStartPosition, &StartMapByCondition::overrideStartPosition,
               &StartMapByCondition::useOverrideStartRotation, &StartMapByCondition::overrideStartRotation>();
}
void PlayerCharacter::Describe(ClassBuilder<PlayerCharacter>& character) {
  character.Fields<&PlayerCharacter::skillLevels, &PlayerCharacter::rightHandEquipItem,
                   &PlayerCharacter::leftHandEquipItem, &PlayerCharacter::armorItems, &PlayerCharacter::startItems,
                   &PlayerCharacter::startMap, &PlayerCharacter::useOverrideStartPosition,
                   &PlayerCharacter::overrideStartPosition, &PlayerCharacter::useOverrideStartRotation,
                   &PlayerCharacter::overrideStartRotation, &PlayerCharacter::startPointsByCondition>();
}

BaseMapInfo* StartMapByCondition::StartMap() const { return Unbuilt(); }
Vector3 StartMapByCondition::StartPosition() const { return Unbuilt(); }
Vector3 StartMapByCondition::StartRotation() const { return Unbuilt(); }
const SkillMap& PlayerCharacter::CacheSkillLevels() const { return Neutral<const SkillMap>(); }
BaseMapInfo* PlayerCharacter::StartMap() const { return Unbuilt(); }
Vector3 PlayerCharacter::StartPosition() const { return Unbuilt(); }
Vector3 PlayerCharacter::StartRotation() const { return Unbuilt(); }
void PlayerCharacter::GetStartMapAndTransform(const IPlayerCharacterData& character, BaseMapInfo*& map,
                                              Vector3& position, Vector3& rotation) const {
  Unbuilt();
}
bool PlayerCharacter::Validate() { return Unbuilt(); }
void PlayerCharacter::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
