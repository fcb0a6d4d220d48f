#include "ui/items/UICharacterHotkeyDropHandler.h"

#include "engine/base/Log.h"
#include "gamedata/BaseSkill.h"
#include "ui/items/UICharacterHotkey.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UICharacterItemDragHandler.h"
#include "ui/items/UICharacterSkill.h"
#include "ui/items/UICharacterSkillDragHandler.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterHotkeyDropHandler> registered;

void UICharacterHotkeyDropHandler::Describe(ClassBuilder<UICharacterHotkeyDropHandler>& target) {
  target.Fields<&UICharacterHotkeyDropHandler::uiCharacterHotkey>();
}

void UICharacterHotkeyDropHandler::Start() {
  if (!uiCharacterHotkey) uiCharacterHotkey = gameObject->GetComponent<UICharacterHotkey>();
}

bool UICharacterHotkeyDropHandler::Accepts(const UIDragHandler& /*drag*/) {
  if (!uiCharacterHotkey) engine::LogWarning(Class().name, "`uiCharacterHotkey` is empty");
  return uiCharacterHotkey != nullptr;
}

void UICharacterHotkeyDropHandler::Take(UIDragHandler& drag) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player) return;
  const std::string hotkeyId = uiCharacterHotkey->HotkeyId();
  const CharacterHotkey before = uiCharacterHotkey->Data() ? *uiCharacterHotkey->Data() : CharacterHotkey();
  Ref<UICharacterHotkey> source;
  bool isAssigned = false;
  if (auto* item = dynamic_cast<UICharacterItemDragHandler*>(&drag)) {
    if (item->sourceLocation == UICharacterItemDragHandler::SourceLocation::Hotkey) source = item->uiCharacterHotkey;
    const UICharacterItem* ui = item->CacheUI();
    isAssigned = ui && uiCharacterHotkey->CanAssignCharacterItem(ui->CharacterItem()) &&
                 player->AssignItemHotkey(hotkeyId, *ui->CharacterItem());
  } else if (auto* skill = dynamic_cast<UICharacterSkillDragHandler*>(&drag)) {
    if (skill->sourceLocation == UICharacterSkillDragHandler::SourceLocation::Hotkey) source = skill->uiCharacterHotkey;
    const UICharacterSkill* ui = skill->CacheUI();
    isAssigned = ui && ui->Skill() && uiCharacterHotkey->CanAssignCharacterSkill(ui->CharacterSkill()) &&
                 player->AssignSkillHotkey(hotkeyId, *ui->Skill());
  }
  if (!isAssigned) return PlaySound("error");
  if (source) player->CallServerAssignHotkey(source->HotkeyId(), before.type, before.relateId);
}

}  // namespace Kalvora
