#include "ui/items/UICharacterSkillDragHandler.h"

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

bool UICharacterSkillDragHandler::CanDrag() {
  return sourceLocation == SourceLocation::Hotkey ? uiCharacterHotkey != nullptr : uiCharacterSkill != nullptr;
}
void UICharacterSkillDragHandler::Start() { UIDragHandler::Start(); }
void UICharacterSkillDragHandler::OnEndDrag(const engine::PointerEvent& event) { UIDragHandler::OnEndDrag(event); }

}  // namespace Kalvora
