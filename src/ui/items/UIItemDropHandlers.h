// What can be done with a thing by dropping it on one place of a list: change places, put it on or off, store it.
//
//   "UICharacterItemDropHandler": {}         on an entry of a bag or a storage
//   "UIEquipItemSlotDropHandler": {}         on a place for equipment
#pragma once

#include "ui/framework/UIDropTarget.h"

namespace Kalvora {

class UICharacterItem;
class UICharacterItemDragHandler;

// What both do.
class BaseItemPlaceDropHandler : public Described<BaseItemPlaceDropHandler, UIDropTarget> {
 public:
  static void Describe(ClassBuilder<BaseItemPlaceDropHandler>& target);
  Ref<UICharacterItem> uiCharacterItem;  // the place; not set: the one on its own object

  // Has it put on here, where this is a place for equipment. The server knows which hand takes what.
  void EquipItem(const UICharacterItemDragHandler& draggedItemUI);
  void Start() override;

 protected:
  bool Accepts(const UIDragHandler& drag) override;
};

class UICharacterItemDropHandler : public Described<UICharacterItemDropHandler, BaseItemPlaceDropHandler> {
 public:
  static void Describe(ClassBuilder<UICharacterItemDropHandler>& target);
  bool doNotUnEquipItem = false, doNotSwapOrMergeItem = false, doNotEquipItem = false;
  bool doNotMoveToStorage = false, doNotMoveFromStorage = false, doNotSwapOrMergeStorageItem = false;
  // It comes in wherever there is room, not in the place of what lies here.
  bool doNotSwapOrMergeWithStorageItem = false, doNotSwapOrMergeWithInventoryItem = false;

  virtual void OnDropEquipItem(UICharacterItemDragHandler& draggedItemUI);
  virtual void OnDropNonEquipItem(UICharacterItemDragHandler& draggedItemUI);
  void OnDropStorageItem(UICharacterItemDragHandler& draggedItemUI);

 protected:
  bool Accepts(const UIDragHandler& drag) override;
  void Take(UIDragHandler& drag) override;

 private:
  void MoveToStorage(UICharacterItemDragHandler& draggedItemUI);
};

class UIEquipItemSlotDropHandler : public Described<UIEquipItemSlotDropHandler, BaseItemPlaceDropHandler> {
 public:
  static void Describe(ClassBuilder<UIEquipItemSlotDropHandler>& target);
  Ref<GameObject> objectFits;  // shown while something is dragged that the player can put on here

  void OnEnable() override;
  void OnDisable() override;

 protected:
  void Take(UIDragHandler& drag) override;

 private:
  void ShowWhetherItFits(UIDragHandler* drag);
  bool Fits(const UICharacterItem& item) const;
};

}  // namespace Kalvora
