// Sells or dismantles many items at once: while one of these panels is open, the bag allows multiple selection, and the
// panel shows the total return.
#pragma once

#include "core/Amounts.h"
#include "engine/ui/Button.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/items/OneRequest.h"
#include "world/player/AskWhenFree.h"

namespace Kalvora {

class UICharacterItem;
class UIItemAmounts;
class UINonEquipItems;

class UIBulkItems : public Described<UIBulkItems, FollowsPlayingCharacter<UIBase>> {
 public:
  static void Describe(ClassBuilder<UIBulkItems>& panel);
  UILocaleKeySetting formatKeyReturnGold = UIFormatKeys::UI_FORMAT_GOLD;
  Ref<UINonEquipItems> uiNonEquipItems;  // the bag; not set: the first one there is
  Ref<TextWrapper> uiTextReturnGold;
  Ref<TextWrapper> uiTextChosen;  // how many
  Ref<TextWrapper> uiTextResult;
  Ref<engine::Button> button;

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

 protected:
  std::vector<const UICharacterItem*> Chosen() const;
  // What it doesn't take counts as not chosen.
  virtual bool Takes(const CharacterItemPtr& /*item*/) const { return true; }
  virtual int32_t GoldFor(const BaseItem& item) const = 0;  // for one of it
  virtual void ShowTotals(const std::vector<const UICharacterItem*>& chosen);

  template <class Asked, class Sender>
  void Ask(const Sender& request, std::string_view doneKey) {
    if (request_.IsOut()) return;
    const auto send = [&](const Asked& asked, auto answered) {
      AskWhenFree(request, asked, answered,
                  [ids = TakeChosen()](Asked& later) { later.selectedIndexes = PlacesOf(ids); });
    };
    request_.Send(*this, send, Asked(), [this, doneKey](bool isDone, UITextKeys message) {
      WriteTextOrHide(uiTextResult, OneRequest::ResultText(isDone, message, doneKey));
    });
  }

  void OnHide() override { WriteTextOrHide(uiTextResult, {}); }
  void ShowPlayingCharacter(IPlayerCharacterData&) override { request_.ListsChanged(); }
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  std::vector<std::string> TakeChosen();                                      // their ids; they are not chosen any more
  static std::vector<int16_t> PlacesOf(const std::vector<std::string>& ids);  // of those that are still there

  OneRequest request_;
};

class UIBulkSellItems : public Described<UIBulkSellItems, UIBulkItems> {
 public:
  static void Describe(ClassBuilder<UIBulkSellItems>& panel);
  void OnClickSellItems();

 protected:
  int32_t GoldFor(const BaseItem& item) const override;
};

class UIBulkDismantleItems : public Described<UIBulkDismantleItems, UIBulkItems> {
 public:
  static void Describe(ClassBuilder<UIBulkDismantleItems>& panel);
  Ref<UIItemAmounts> uiReturnItems;
  void OnClickDismantleItems();

 protected:
  bool Takes(const CharacterItemPtr& item) const override;
  int32_t GoldFor(const BaseItem& item) const override;
  void ShowTotals(const std::vector<const UICharacterItem*>& chosen) override;
};

}  // namespace Kalvora
