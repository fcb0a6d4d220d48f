// What a selected entry looks like, set by designers on the entry's own object:
//
//   "UISelectionEntryGraphicColors": { "settings": [ { "graphic": "#Title", "defaultColor": "text", "selectedColor": "gold" } ] }
#pragma once

#include "ui/framework/TwoLooks.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

template <class Looks>
class WhileSelected : public Described<WhileSelected<Looks>, Looks> {
 protected:
  void Awake() override { entry_ = this->gameObject->template GetComponent<IUISelectionEntry>(); }
  bool IsOn() const override { return entry_ && entry_->IsSelected(); }

 private:
  Ref<IUISelectionEntry> entry_;
};

class UISelectionEntryGraphicColors : public Described<UISelectionEntryGraphicColors, WhileSelected<TwoColors>> {};
class UISelectionEntryImageSprite : public Described<UISelectionEntryImageSprite, WhileSelected<TwoSprites>> {};
class UISelectionEntryActiveObject : public Described<UISelectionEntryActiveObject, WhileSelected<TwoObjects>> {};

}  // namespace Kalvora
