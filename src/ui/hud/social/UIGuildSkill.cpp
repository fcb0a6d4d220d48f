#include "ui/hud/social/UIGuildSkill.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/GuildSkill.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialGroups.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UIBuff.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIGuildSkill, UIGuildSkillSelectionManager> registered;

void UIGuildSkill::Describe(ClassBuilder<UIGuildSkill>& view) {
  using Self = UIGuildSkill;
  DescribeGameData(view);
  DescribeCoolDown(view);
  view.Fields<&Self::formatKeyLevel, &Self::formatKeySkillType, &Self::uiTextLevel, &Self::uiTextSkillType,
              &Self::uiTextIncreaseMaxMember, &Self::uiTextIncreaseExpGainPercentage,
              &Self::uiTextIncreaseGoldGainPercentage, &Self::uiTextIncreaseShareExpGainPercentage,
              &Self::uiTextIncreaseShareGoldGainPercentage, &Self::uiTextDecreaseExpLostPercentage, &Self::uiSkillBuff,
              &Self::uiNextLevelSkill, &Self::onSetLevelZeroData, &Self::onSetNonLevelZeroData, &Self::onAbleToLevelUp,
              &Self::onUnableToLevelUp, &Self::onAbleToUse, &Self::onUnableToUse>()
      .Methods<&Self::OnClickAdd, &Self::OnClickUse>();
}

// ---------------------------------------------------------------- what it shows

void UIGuildSkill::UpdateData() {
  const class GuildSkill* skill = GuildSkill();
  TakeCoolDown(skill, PlayingCharacter());
  (Level() < 1 ? onSetLevelZeroData : onSetNonLevelZeroData).Raise();
  ShowGameData(skill);
  WriteText(uiTextLevel, formatKeyLevel, FormatNumber(Level(), "N0"));
  const bool isActive = skill && skill->IsActive();
  WriteText(uiTextSkillType, formatKeySkillType,
            LanguageManager::GetText(isActive ? UISkillTypeKeys::UI_SKILL_TYPE_ACTIVE
                                              : UISkillTypeKeys::UI_SKILL_TYPE_PASSIVE));
  ShowBonuses();
  if (uiSkillBuff) {
    uiSkillBuff->SetVisible(isActive);
    if (isActive) uiSkillBuff->SetData({skill->Buff(), Level()});
  }
  if (uiNextLevelSkill) {
    const bool canGrow = skill && Level() < skill->maxLevel;
    if (canGrow) uiNextLevelSkill->SetData({GuildSkill(), static_cast<int16_t>(Level() + 1)});
    uiNextLevelSkill->SetVisible(canGrow);
  }
}

void UIGuildSkill::ShowBonuses() {
  const auto show = [this](const Ref<TextWrapper>& widget, UIFormatKeys format, auto amountOf, const char* digits) {
    const auto amount = GuildSkill() ? (GuildSkill()->*amountOf)(Level()) : 0;
    WriteTextOrHide(widget, amount == 0 ? "" : FormatText(format, FormatNumber(amount, digits)));
  };
  using enum UIFormatKeys;
  using Skill = class GuildSkill;
  show(uiTextIncreaseMaxMember, UI_FORMAT_INCREASE_MAX_MEMBER, &Skill::GetIncreaseMaxMember, "N0");
  show(uiTextIncreaseExpGainPercentage, UI_FORMAT_INCREASE_EXP_GAIN_PERCENTAGE, &Skill::GetIncreaseExpGainPercentage,
       "N2");
  show(uiTextIncreaseGoldGainPercentage, UI_FORMAT_INCREASE_GOLD_GAIN_PERCENTAGE, &Skill::GetIncreaseGoldGainPercentage,
       "N2");
  show(uiTextIncreaseShareExpGainPercentage, UI_FORMAT_INCREASE_SHARE_EXP_GAIN_PERCENTAGE,
       &Skill::GetIncreaseShareExpGainPercentage, "N2");
  show(uiTextIncreaseShareGoldGainPercentage, UI_FORMAT_INCREASE_SHARE_GOLD_GAIN_PERCENTAGE,
       &Skill::GetIncreaseShareGoldGainPercentage, "N2");
  show(uiTextDecreaseExpLostPercentage, UI_FORMAT_DECREASE_EXP_PENALTY_PERCENTAGE, &Skill::GetDecreaseExpLostPercentage,
       "N2");
}

void UIGuildSkill::UpdateUI() {
  CatchUpWithCoolDown(GuildSkill(), PlayingCharacter());
  (CanLevelUp() ? onAbleToLevelUp : onUnableToLevelUp).Raise();
  const bool canUse = PlayingCharacter() && GuildSkill() && Level() > 0 && GuildSkill()->IsActive();
  (canUse ? onAbleToUse : onUnableToUse).Raise();
}
bool UIGuildSkill::CanLevelUp() const {
  const auto& guild = GameInstance::JoinedGuild();
  return PlayingCharacter() && GuildSkill() && Level() < GuildSkill()->maxLevel && guild &&
         guild->IsLeader(PlayingCharacter()->Id()) && guild->skillPoint > 0;
}

void UIGuildSkill::Update() {
  UISelectionEntry::Update();
  CountCoolDown(GuildSkill(), Level());
}
void UIGuildSkill::OnDisable() {
  UISelectionEntry::OnDisable();
  ForgetCoolDown();
}

// ---------------------------------------------------------------- what the player can do

void UIGuildSkill::OnClickAdd() {
  if (GameInstance::JoinedGuild() && GuildSkill())
    GameInstance::ClientGuildHandlers()->RequestIncreaseGuildSkillLevel({.dataId = GuildSkill()->DataId()});
}
void UIGuildSkill::OnClickUse() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (GameInstance::JoinedGuild() && GuildSkill() && player) player->CallServerUseGuildSkill(GuildSkill()->DataId());
}

}  // namespace Kalvora
