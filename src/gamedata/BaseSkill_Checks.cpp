#include "gamedata/BaseSkill.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool BaseSkill::CanLevelUp(const IPlayerCharacterData& character, int16_t level, UITextKeys& gameMessage,
                           bool checkSkillPoint) const {
  return Unbuilt();
}
bool BaseSkill::CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                       UITextKeys& gameMessage, bool isItem) const {
  return Unbuilt();
}
bool BaseSkill::IsAvailable(const ICharacterData& character) const { return Unbuilt(); }
bool BaseSkill::HasEnoughItems(const ICharacterData& character, int32_t& itemDataId, int16_t& amount) const {
  return Unbuilt();
}
bool BaseSkill::HasEnoughAmmos(const BaseCharacterEntity& character, bool isLeftHand, class AmmoType*& ammoType,
                               int16_t& amount) const {
  return Unbuilt();
}
bool BaseSkill::DecreaseItems(BaseCharacterEntity& character) const { return Unbuilt(); }
bool BaseSkill::DecreaseAmmos(BaseCharacterEntity& character, bool isLeftHand, DamageMap& increaseDamages) const {
  return Unbuilt();
}

}  // namespace Kalvora
