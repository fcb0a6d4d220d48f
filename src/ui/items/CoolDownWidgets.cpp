#include "ui/items/CoolDownWidgets.h"

#include "character/CharacterRecords.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/GuildSkill.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

template <class Skill>
static float CoolDownOf(const Skill* skill, const CharacterRef& character) {
  if (!skill || !character) return 0;
  constexpr SkillUsageType TYPE = std::same_as<Skill, GuildSkill> ? SkillUsageType::GuildSkill : SkillUsageType::Skill;
  const int32_t index = CharacterDataExtension::IndexOfSkillUsage(*character, skill->DataId(), TYPE);
  return index < 0 ? 0 : character->SkillUsages()[index]->coolDownRemainsDuration;
}

template <class Skill>
void CoolDownWidgets::TakeCoolDown(const Skill* skill, const CharacterRef& character) {
  const int32_t dataId = skill ? skill->DataId() : 0;
  if (std::exchange(coolingDataId_, dataId) != dataId) remains_.Stop();
  remains_.Take(CoolDownOf(skill, character));
}
template <class Skill>
void CoolDownWidgets::CatchUpWithCoolDown(const Skill* skill, const CharacterRef& character) {
  remains_.CatchUp(CoolDownOf(skill, character));
}

template <class Skill>
void CoolDownWidgets::CountCoolDown(const Skill* skill, int16_t level) {
  remains_.Count();
  const float duration = skill ? skill->GetCoolDownDuration(level) : 0, remains = remains_.Seconds();
  const bool isActive = skill && skill->IsActive(), isCountDown = remains > 0;
  ShowWhen(isActive && duration > 0, uiTextCoolDownDuration);
  if (isActive && duration > 0)
    WriteText(uiTextCoolDownDuration, formatKeyCoolDownDuration, FormatNumber(duration, "N0"));
  ShowWhen(isActive && isCountDown, uiTextCoolDownRemainsDuration);
  if (isActive && isCountDown)
    WriteText(uiTextCoolDownRemainsDuration, formatKeyCoolDownRemainsDuration, FormatNumber(remains, "N0"));
  const float share = duration > 0 ? remains / duration : 0;
  if (imageCoolDownGage) imageCoolDownGage->SetFill(share);
  ShowWhen(share > 0, imageCoolDownGage);
  if (std::exchange(dirtyIsCountDown_, isCountDown) == isCountDown) return;
  ShowWhen(isCountDown, countDownObjects);
  ShowWhen(!isCountDown, noCountDownObjects);
}

template void CoolDownWidgets::TakeCoolDown(const BaseSkill*, const CharacterRef&);
template void CoolDownWidgets::TakeCoolDown(const GuildSkill*, const CharacterRef&);
template void CoolDownWidgets::CatchUpWithCoolDown(const BaseSkill*, const CharacterRef&);
template void CoolDownWidgets::CatchUpWithCoolDown(const GuildSkill*, const CharacterRef&);
template void CoolDownWidgets::CountCoolDown(const BaseSkill*, int16_t);
template void CoolDownWidgets::CountCoolDown(const GuildSkill*, int16_t);

}  // namespace Kalvora
