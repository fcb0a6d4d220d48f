#include "ui/items/UICharacterItemDragHandler.h"

#include "ui/items/UICharacterItem.h"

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
  return uiCharacterItem && uiCharacterItem->IndexOfData() >= 0 && uiCharacterItem->Item();
}

void UICharacterItemDragHandler::Start() {
  UIDragHandler::Start();
  if (UICharacterItem* ui = CacheUI()) rootTransform = &ui->CacheRoot();
}

void UICharacterItemDragHandler::OnEndDrag(const engine::PointerEvent& event) { UIDragHandler::OnEndDrag(event); }

}  // namespace Kalvora
