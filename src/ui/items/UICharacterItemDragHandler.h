// Drag and drop of an item: onto a slot, a hotkey, another window, the ground. The creator of the entry sets its
// source. The target accepts the drag and marks it dropped; the source handles one that wasn't accepted.
#pragma once

#include "ui/framework/UIDragHandler.h"

namespace Kalvora {

class UICharacterHotkey;
class UICharacterItem;

class UICharacterItemDragHandler : public Described<UICharacterItemDragHandler, UIDragHandler> {
 public:
  enum class SourceLocation : uint8_t {
    NonEquipItems,
    EquipItems,
    StorageItems,
    ItemsContainer,
    Hotkey,
    Unknow = 254  // can't be dragged
  };
  static void Describe(ClassBuilder<UICharacterItemDragHandler>& handler);

  bool requireDropArea = false;  // a drag that no target took does nothing
  SourceLocation sourceLocation = SourceLocation::NonEquipItems;
  Ref<UICharacterItem> uiCharacterItem;      // what is dragged ...
  Ref<UICharacterHotkey> uiCharacterHotkey;  // ... or the hotkey that shows it

  void SetupForNonEquipItems(UICharacterItem& ui) { Setup(SourceLocation::NonEquipItems, ui); }
  void SetupForEquipItems(UICharacterItem& ui) { Setup(SourceLocation::EquipItems, ui); }
  void SetupForStorageItems(UICharacterItem& ui) { Setup(SourceLocation::StorageItems, ui); }
  void SetupForItemsContainer(UICharacterItem& ui) { Setup(SourceLocation::ItemsContainer, ui); }
  void SetupForUnknow(UICharacterItem& ui) { Setup(SourceLocation::Unknow, ui); }
  void SetupForHotkey(const Ref<UICharacterHotkey>& ui);

  UICharacterItem* CacheUI();  // the entry on its own object
  bool CanDrag() override;     // while it is dragged: it is still the same item
  void Start() override;

 protected:
  void OnNotDropped(const engine::PointerEvent& event) override;

 private:
  void Setup(SourceLocation location, UICharacterItem& ui);
  void Lifted();
  Ref<UICharacterItem> cacheUI_;
  std::string draggedId_;
};

}  // namespace Kalvora
