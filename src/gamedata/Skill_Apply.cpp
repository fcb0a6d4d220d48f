#include "gamedata/Skill.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool Skill::CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                   UITextKeys& gameMessage, bool isItem) const {
  return Unbuilt();
}
void Skill::ApplySkillImplement(const SkillUse& use) { Unbuilt(); }
void Skill::ApplySkillBuff(const SkillUse& use) { Unbuilt(); }
void Skill::ApplySkillSummon(const SkillUse& use) { Unbuilt(); }
void Skill::ApplySkillMount(const SkillUse& use) { Unbuilt(); }

}  // namespace Kalvora
