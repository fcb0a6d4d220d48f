// Whole windows, and parts of them, that things can be dropped on: each does with them what it is there for.
#pragma once

#include "ui/framework/UIDropTarget.h"

namespace Kalvora {

class NonEquipDropHandler : public Described<NonEquipDropHandler, UIDropTarget> {  // the bag: takes off, takes out
  void Take(UIDragHandler& drag) override;
};
class UIStorageDropHandler : public Described<UIStorageDropHandler, UIDropTarget> {  // puts it where there is room
  void Take(UIDragHandler& drag) override;
};
class UISellItemDropHandler : public Described<UISellItemDropHandler, UIDropTarget> {
  void Take(UIDragHandler& drag) override;
};
class UIRefineItemDropHandler : public Described<UIRefineItemDropHandler, UIDropTarget> {  // shows what it would cost
  void Take(UIDragHandler& drag) override;
};
class UIDealingItemDropHandler : public Described<UIDealingItemDropHandler, UIDropTarget> {  // offers it
  void Take(UIDragHandler& drag) override;
};
class DropItemDropHandler : public Described<DropItemDropHandler, UIDropTarget> {  // onto the ground
  void Take(UIDragHandler& drag) override;
};

}  // namespace Kalvora
