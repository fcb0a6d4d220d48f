#include "gamedata/SimpleResurrectionSkill.h"

#include "combat/Buff.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<SimpleResurrectionSkill> registered;

void SimpleResurrectionSkill::Describe(ClassBuilder<SimpleResurrectionSkill>& skill) {
  skill.Fields<&SimpleResurrectionSkill::buffDistance, &SimpleResurrectionSkill::buff,
               &SimpleResurrectionSkill::resurrectHpRate, &SimpleResurrectionSkill::resurrectMpRate,
               &SimpleResurrectionSkill::resurrectStaminaRate, &SimpleResurrectionSkill::resurrectFoodRate,
               &SimpleResurrectionSkill::resurrectWaterRate>();
}

bool SimpleResurrectionSkill::CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand,
                                     uint32_t targetObjectId, UITextKeys& gameMessage, bool isItem) const {
  return Unbuilt();
}
void SimpleResurrectionSkill::ApplySkillImplement(const SkillUse& use) { Unbuilt(); }

}  // namespace Kalvora
