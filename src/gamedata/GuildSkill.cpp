#include "gamedata/GuildSkill.h"

#include "character/IPlayerCharacterData.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"

namespace Kalvora {

static const engine::Register<GuildSkill, GuildIcon> registered;

void GuildSkill::Describe(ClassBuilder<GuildSkill>& skill) {
  skill.Fields<&GuildSkill::maxLevel, &GuildSkill::skillType, &GuildSkill::coolDownDuration,
               &GuildSkill::increaseMaxMember, &GuildSkill::increaseExpGainPercentage,
               &GuildSkill::increaseGoldGainPercentage, &GuildSkill::increaseShareExpGainPercentage,
               &GuildSkill::increaseShareGoldGainPercentage, &GuildSkill::decreaseExpLostPercentage,
               &GuildSkill::buff>();
}

bool GuildSkill::CanLevelUp(const IPlayerCharacterData& character, int16_t level) const {
  const GuildData* guild = GuildOf(character);
  return guild && guild->skillPoint > 0 && level < maxLevel;
}
bool GuildSkill::CanUse(const ICharacterData& character, int16_t level) const {
  if (level <= 0) return false;
  const int32_t usage = CharacterDataExtension::IndexOfSkillUsage(character, DataId(), SkillUsageType::GuildSkill);
  return usage < 0 || character.SkillUsages()[usage]->coolDownRemainsDuration <= 0;
}
void GuildSkill::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  buff.PrepareRelatesData();
}

}  // namespace Kalvora
