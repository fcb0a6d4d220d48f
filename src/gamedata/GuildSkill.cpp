#include "gamedata/GuildSkill.h"

#include "combat/Buff.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<GuildSkill> registered;

void GuildSkill::Describe(ClassBuilder<GuildSkill>& skill) {
  skill.Fields<&GuildSkill::maxLevel, &GuildSkill::skillType, &GuildSkill::coolDownDuration,
               &GuildSkill::increaseMaxMember, &GuildSkill::increaseExpGainPercentage,
               &GuildSkill::increaseGoldGainPercentage, &GuildSkill::increaseShareExpGainPercentage,
               &GuildSkill::increaseShareGoldGainPercentage, &GuildSkill::decreaseExpLostPercentage,
               &GuildSkill::buff>();
}

bool GuildSkill::CanLevelUp(const IPlayerCharacterData& character, int16_t level) const { return Unbuilt(); }
bool GuildSkill::CanUse(const ICharacterData& character, int16_t level) const { return Unbuilt(); }
void GuildSkill::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
