#include "ui/items/UICharacterSkillDragHandler.h"

#include "ui/items/UICharacterHotkey.h"
#include "ui/items/UICharacterSkill.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterSkillDragHandler> registered;

void UICharacterSkillDragHandler::Describe(ClassBuilder<UICharacterSkillDragHandler>& handler) {
  handler.Fields<&UICharacterSkillDragHandler::requireDropArea>();
}

void UICharacterSkillDragHandler::SetupForSkills(const Ref<UICharacterSkill>& ui) {
  sourceLocation = SourceLocation::Skills;
  uiCharacterSkill = ui;
}
void UICharacterSkillDragHandler::SetupForHotkey(const Ref<UICharacterHotkey>& ui) {
  sourceLocation = SourceLocation::Hotkey;
  uiCharacterHotkey = ui;
}

UICharacterSkill* UICharacterSkillDragHandler::CacheUI() {
  if (!cacheUI_) cacheUI_ = gameObject->GetComponent<UICharacterSkill>();
  return cacheUI_;
}

bool UICharacterSkillDragHandler::CanDrag() {
  return sourceLocation == SourceLocation::Hotkey ? uiCharacterHotkey != nullptr : uiCharacterSkill != nullptr;
}

void UICharacterSkillDragHandler::Start() {
  UIDragHandler::Start();
  if (UICharacterSkill* ui = CacheUI()) rootTransform = &ui->CacheRoot();
}

void UICharacterSkillDragHandler::OnNotDropped(const engine::PointerEvent& /*event*/) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!requireDropArea && player && sourceLocation == SourceLocation::Hotkey)
    player->UnAssignHotkey(uiCharacterHotkey->HotkeyId());
}

}  // namespace Kalvora
