// The base of the windows that do something to one thing of the player's own: refine it, repair it, take it apart, put
// gems into it. The item is named by its position; when it moves, the window follows it, and when it is gone, or in the
// inactive weapon set, the window is empty.
//
//   refineItem.SetData({InventoryType::NonEquipItems, 3});      which thing; {}: none yet
//   refineItem.Show();
//
// A subclass says what it costs and what comes of it. Hidden, the window forgets the thing.
#pragma once

#include "engine/ui/Button.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/items/OneRequest.h"
#include "ui/items/UIOwningCharacterItemData.h"
#include "world/player/AskWhenFree.h"

namespace Kalvora {

class UICharacterItem;

class UIBaseOwningCharacterItem
    : public Described<UIBaseOwningCharacterItem,
                       FollowsPlayingCharacter<UISelectionEntry<UIOwningCharacterItemData>>> {
 public:
  static void Describe(ClassBuilder<UIBaseOwningCharacterItem>& dialog);
  Ref<UICharacterItem> uiCharacterItem;
  std::vector<Ref<GameObject>> noItemObjects, itemObjects;  // shown while it has nothing to serve, or something
  Ref<TextWrapper> uiTextRefusal;                           // why it can't be done
  Ref<TextWrapper> uiTextResult;                            // what came of the last time

  enum InventoryType InventoryType() const { return Data().inventoryType; }
  int32_t IndexOfData() const { return Data().indexOfData; }
  CharacterItemPtr CharacterItem() const;  // none when nothing lies there
  IEquipmentItem* EquipmentItem() const;
  int16_t Level() const;   // 1 without an item
  int16_t Amount() const;  // 0 without an item

  // For AskWhenFree: looks up where the thing is when its turn comes. A blow ends first, and it may move.
  template <class Asked>
  static std::function<void(Asked&)> Finding(std::string itemId, enum InventoryType from) {
    return [itemId = std::move(itemId), from](Asked& later) {
      constexpr bool NAMES_LIST = requires { later.inventoryType; };
      const UIOwningCharacterItemData place = PlaceOf(itemId);
      const bool canBeNamed = NAMES_LIST || place.inventoryType == from;  // otherwise another thing lies there
      later.index = static_cast<int16_t>(canBeNamed ? place.indexOfData : -1);
      if constexpr (NAMES_LIST) later.inventoryType = place.inventoryType;
    };
  }

  void Update() override;

 protected:
  // ---- for subclasses
  virtual void OnNewItem() {}                 // another thing is to be served, or none
  virtual void OnUpdateCharacterItems() = 0;  // shows everything anew, also when there is no item
  virtual void ShowButtons() = 0;             // each frame: which ones can be used
  void Refuse(UITextKeys reason);             // NONE: nothing speaks against it
  void Refuse(std::string_view reason);

  // Sends nothing while the last request is out, or when the thing isn't there any more. doneKey: what the player reads
  // when the server has nothing to say but that it is done.
  bool IsBusy() const { return request_.IsOut(); }
  template <class Sender, class Asked>
  void Ask(const Sender& request, const Asked& asked, std::string_view doneKey = {}) {
    if (IsBusy() || HasMoved()) return;
    TellResult({});
    const auto send = [&](const Asked& now, auto answered) {
      AskWhenFree(request, now, answered, Finding<Asked>(itemId_, InventoryType()));
    };
    request_.Send(*this, send, asked, [this, doneKey](bool isDone, UITextKeys message) {
      TellResult(OneRequest::ResultText(isDone, message, doneKey));
    });
    ShowButtons();
  }

  void UpdateData() override;
  void OnShow() override { Refresh(); }
  void OnHide() override;
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  void Refresh();
  bool HasMoved() const;
  static UIOwningCharacterItemData PlaceOf(const std::string& itemId);  // {}: it is gone
  void FollowItem();
  void TellResult(std::string_view result) { WriteTextOrHide(uiTextResult, result); }

  std::string itemId_;  // of the thing that is served
  bool isChanged_ = false;
  OneRequest request_;
};

}  // namespace Kalvora
