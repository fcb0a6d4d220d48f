#include "ui/items/UICharacterHotkeyDropHandler.h"

#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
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

// A key uses one certain piece of equipment, and any piece of all else.
static bool Carries(const BasePlayerCharacterEntity& player, const CharacterItem& item) {
  CharacterDataExtension::FoundItem found;
  return CharacterDataExtension::FindItemById(player, item.id, found) ||
         (!item.GetEquipmentItem() && CharacterDataExtension::IndexOfNonEquipItem(player, item.dataId) >= 0);
}

void UICharacterHotkeyDropHandler::Take(UIDragHandler& drag) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player) return;
  const std::string hotkeyId = uiCharacterHotkey->HotkeyId();
  const CharacterHotkey before = uiCharacterHotkey->Data() ? *uiCharacterHotkey->Data() : CharacterHotkey();
  Ref<UICharacterHotkey> source;
  UITextKeys refusal = UITextKeys::UI_ERROR_NOT_FOR_HOTKEYS;
  bool isAssigned = false;
  if (auto* item = dynamic_cast<UICharacterItemDragHandler*>(&drag)) {
    if (item->sourceLocation == UICharacterItemDragHandler::SourceLocation::Hotkey) source = item->uiCharacterHotkey;
    const UICharacterItem* ui = item->CacheUI();
    if (ui && uiCharacterHotkey->CanAssignCharacterItem(ui->CharacterItem()))
      refusal = Carries(*player, *ui->CharacterItem()) ? UITextKeys::NONE : UITextKeys::UI_ERROR_NOT_CARRIED;
    isAssigned = refusal == UITextKeys::NONE && player->AssignItemHotkey(hotkeyId, *ui->CharacterItem());
  } else if (auto* skill = dynamic_cast<UICharacterSkillDragHandler*>(&drag)) {
    if (skill->sourceLocation == UICharacterSkillDragHandler::SourceLocation::Hotkey) source = skill->uiCharacterHotkey;
    const UICharacterSkill* ui = skill->CacheUI();
    if (ui && ui->Skill() && uiCharacterHotkey->CanAssignCharacterSkill(ui->CharacterSkill()))
      refusal = UITextKeys::NONE;
    isAssigned = refusal == UITextKeys::NONE && player->AssignSkillHotkey(hotkeyId, *ui->Skill());
  }
  if (!isAssigned) {
    PlaySound("error");
    return ClientGenericActions::ClientReceiveGameMessage(refusal);
  }
  if (source) player->CallServerAssignHotkey(source->HotkeyId(), before.type, before.relateId);
}

}  // namespace Kalvora
