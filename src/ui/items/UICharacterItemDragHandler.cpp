#include "ui/items/UICharacterItemDragHandler.h"

#include "engine/ui/Interface.h"
#include "presentation/control/input/IMobileInputArea.h"
#include "ui/items/UICharacterHotkey.h"
#include "ui/items/UICharacterItem.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterItemDragHandler> registered;

void UICharacterItemDragHandler::Describe(ClassBuilder<UICharacterItemDragHandler>& handler) {
  handler.Fields<&UICharacterItemDragHandler::requireDropArea>();
}

void UICharacterItemDragHandler::Setup(SourceLocation location, UICharacterItem& ui) {
  sourceLocation = location;
  uiCharacterItem = &ui;
}
void UICharacterItemDragHandler::SetupForHotkey(const Ref<UICharacterHotkey>& ui) {
  sourceLocation = SourceLocation::Hotkey;
  uiCharacterHotkey = ui;
}

UICharacterItem* UICharacterItemDragHandler::CacheUI() {
  if (!cacheUI_) cacheUI_ = gameObject->GetComponent<UICharacterItem>();
  return cacheUI_;
}

bool UICharacterItemDragHandler::CanDrag() {
  if (sourceLocation == SourceLocation::Unknow) return false;
  if (sourceLocation == SourceLocation::Hotkey) return uiCharacterHotkey != nullptr;
  return uiCharacterItem && uiCharacterItem->IndexOfData() >= 0 && uiCharacterItem->Item() &&
         (draggedId_.empty() || uiCharacterItem->CharacterItem()->id == draggedId_);
}

void UICharacterItemDragHandler::Start() {
  UIDragHandler::Start();
  if (UICharacterItem* ui = CacheUI()) rootTransform = &ui->CacheRoot();
  onBeginDrag.Add(this, &UICharacterItemDragHandler::Lifted);
  onEndDrag.Add(this, [this] { draggedId_.clear(); });
}

// What is explained beside a list would lie over the places that the player aims at.
void UICharacterItemDragHandler::Lifted() {
  if (sourceLocation == SourceLocation::Hotkey) return;
  draggedId_ = uiCharacterItem->CharacterItem()->id;
  UISelectionManager* manager = uiCharacterItem->selectionManager;
  if (manager && manager->selectionMode != UISelectionMode::SelectMultiple) manager->DeselectSelectedUI();
}

// Sticks and buttons for fingers lie over the world; they are no window.
static bool IsOverWindow(Vector2 position) {
  auto& interface = engine::Interface::Current();
  interface.RefreshHits();  // or what has just gone back would still lie under the pointer
  const GameObject* hit = interface.FrontHit(position);
  return hit && !hit->GetComponentInParent<IMobileInputArea>();
}

void UICharacterItemDragHandler::OnNotDropped(const engine::PointerEvent& event) {
  if (requireDropArea) return;
  switch (sourceLocation) {
    case SourceLocation::NonEquipItems:
      if (!IsOverWindow(event.position)) uiCharacterItem->OnClickDrop();
      return;
    case SourceLocation::EquipItems:
      if (IsOverWindow(event.position)) uiCharacterItem->OnClickUnEquip();
      return;
    case SourceLocation::StorageItems:
      return uiCharacterItem->OnClickMoveFromStorage();
    case SourceLocation::ItemsContainer:
      return uiCharacterItem->OnClickPickUpFromContainer();
    case SourceLocation::Hotkey:
      if (BasePlayerCharacterEntity* player = PlayingCharacterEntity())
        player->UnAssignHotkey(uiCharacterHotkey->HotkeyId());
      return;
    case SourceLocation::Unknow:
      return;
  }
}

}  // namespace Kalvora
