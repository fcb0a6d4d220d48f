#include "ui/hud/UICharacterEntity.h"

#include "entities/BaseCharacterEntity.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UICharacterBuffs.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/FillWidgets.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterEntity> registered;

void UICharacterEntity::Describe(ClassBuilder<UICharacterEntity>& view) {
  view.Fields<&UICharacterEntity::formatKeyLevel, &UICharacterEntity::formatKeySkillCastDuration,
              &UICharacterEntity::uiTextLevel, &UICharacterEntity::uiGageMp, &UICharacterEntity::uiSkillCastContainer,
              &UICharacterEntity::uiTextSkillCast, &UICharacterEntity::imageSkillCastGage,
              &UICharacterEntity::uiCharacterBuffs, &UICharacterEntity::otherPlayerObjects>()
      .Methods<&UICharacterEntity::OnClickMeet>();
}

BaseCharacterEntity* UICharacterEntity::Character() const { return engine::Cast<BaseCharacterEntity>(Entity()); }

// Shows a hidden character to its own player alone.
bool UICharacterEntity::ValidateToUpdateUI() const {
  const BaseCharacterEntity* character = Character();
  return Described::ValidateToUpdateUI() && character && (character->IsOwnerClient() || !character->IsHide());
}

void UICharacterEntity::UpdateData() {
  Described::UpdateData();
  shownLevel_ = -1;
  const BasePlayerCharacterEntity* player = engine::Cast<BasePlayerCharacterEntity>(Entity());
  ShowWhen(player && player != PlayingCharacterEntity(), otherPlayerObjects);
}

void UICharacterEntity::OnClickMeet() {
  auto* player = engine::Cast<BasePlayerCharacterEntity>(Entity());
  BaseUISceneGameplay* screen = BaseUISceneGameplay::Singleton();
  if (player && screen) screen->SetActivePlayerCharacter(player);
}

void UICharacterEntity::UpdateUI() {
  Described::UpdateUI();
  if (uiCharacterBuffs && ValidateToUpdateUI()) uiCharacterBuffs->UpdateData(Character());
}

void UICharacterEntity::ShowEntity() {
  Described::ShowEntity();
  const BaseCharacterEntity* character = Character();
  const int32_t level = character ? character->Level() : 1;
  if (std::exchange(shownLevel_, level) != level) WriteText(uiTextLevel, formatKeyLevel, FormatNumber(level, "N0"));
  uiGageMp.Update(character ? character->CurrentMp() : 0, character ? character->MaxMp() : 0);
  if (uiSkillCastContainer || uiTextSkillCast || imageSkillCastGage) ShowCast();
}

void UICharacterEntity::ShowCast() {
  const BaseCharacterEntity* character = Character();
  const ICharacterUseSkillComponent* skills = character ? character->UseSkillComponent() : nullptr;
  const float remains = skills ? skills->CastingSkillCountDown() : 0;
  const float duration = skills ? skills->CastingSkillDuration() : 0;
  ShowWhen(remains > 0 && duration > 0, uiSkillCastContainer);
  WriteText(uiTextSkillCast, formatKeySkillCastDuration, FormatNumber(remains, "N2"));
  if (imageSkillCastGage) imageSkillCastGage->SetFill(duration > 0 ? 1 - remains / duration : 0);
}

}  // namespace Kalvora
