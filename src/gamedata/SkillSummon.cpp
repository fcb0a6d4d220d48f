#include "gamedata/SkillSummon.h"

#include "combat/BaseMonsterCharacterEntity.h"

namespace Kalvora {

const SkillSummon SkillSummon::Empty{};

void SkillSummon::Describe(ClassBuilder<SkillSummon>& summon) {
  summon.Fields<&SkillSummon::monsterEntity, &SkillSummon::duration, &SkillSummon::amountEachTime,
                &SkillSummon::maxStack, &SkillSummon::level>();
}

}  // namespace Kalvora
