// A trade with another player: what each lays on the table, and how far each has agreed. The server decides everything;
// the window sends what is clicked and shows what it hears (PlayerCharacterDealingComponent.h). Closing it ends
// nothing: its button to leave asks the server to.
//
// Things are offered from the bag, while this window is open and takes them.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIList.h"
#include "ui/framework/UISelectionEntry.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

class UICharacter;
class UICharacterItem;
class UICharacterItemSelectionManager;

// Another player asks for a trade.
class UIDealingRequest : public Described<UIDealingRequest, UISelectionEntry<Ref<BasePlayerCharacterEntity>>> {
 public:
  static void Describe(ClassBuilder<UIDealingRequest>& question);
  Ref<UICharacter> uiAnotherCharacter;

  void OnClickAccept();
  void OnClickDecline();

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  double acceptsFrom_ = 0;  // on the unscaled clock
};

class UIDealing : public Described<UIDealing, UISelectionEntry<Ref<BasePlayerCharacterEntity>>> {
 public:
  static void Describe(ClassBuilder<UIDealing>& window);

  UILocaleKeySetting formatKeyDealingGold = UIFormatKeys::UI_FORMAT_GOLD;
  UILocaleKeySetting formatKeyAnotherDealingGold = UIFormatKeys::UI_FORMAT_GOLD;
  Ref<UICharacterItem> uiDealingItemPrefab;  // an offered thing, of either
  Ref<UICharacterItem> uiItemDialog;         // explains the selected one
  Ref<TextWrapper> uiTextDealingGold, uiTextAnotherDealingGold;
  Ref<GameObject> uiDealingItemsContainer, uiAnotherDealingItemsContainer;
  Ref<UICharacter> uiAnotherCharacter;
  Event<> onStateChangeToDealing, onStateChangeToLock, onStateChangeToConfirm;
  Event<> onAnotherStateChangeToDealing, onAnotherStateChangeToLock, onAnotherStateChangeToConfirm;
  Event<> onBothStateChangeToLock;

  enum DealingState DealingState() const { return own_.state; }
  enum DealingState AnotherDealingState() const { return another_.state; }
  int32_t DealingGold() const { return own_.gold; }

  void OnClickSetDealingGold();  // asks how much
  void OnDealingGoldConfirmed(int32_t amount);
  void OnClickLock();
  void OnClickConfirm();
  void OnClickCancel();

  // ---- what the server tells
  void UpdateDealingState(enum DealingState state);
  void UpdateAnotherDealingState(enum DealingState state);
  void UpdateDealingGold(int32_t gold);
  void UpdateAnotherDealingGold(int32_t gold);
  void UpdateDealingItems(const DealingCharacterItems& items);
  void UpdateAnotherDealingItems(const DealingCharacterItems& items);

  void OnEnable() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;
  void OnHide() override;

 private:
  struct Side {
    enum DealingState state = DealingState::None;
    int32_t gold = 0;
    Ref<UIList> list;
    std::vector<Ref<UICharacterItem>> shown;
  };
  void BeginAnew();
  void TellIfBothLocked();
  void ShowItems(Side& side, const Ref<GameObject>& container, const DealingCharacterItems& items);
  UICharacterItemSelectionManager& CacheItemSelectionManager();
  template <class Listen>
  void ForEachNotice(PlayerCharacterDealingComponent& dealing, Listen listen);
  void OnSelectCharacterItem(UICharacterItem& entry);
  void OnDeselectCharacterItem(UICharacterItem& entry);
  void OnItemDialogHide();

  Side own_, another_;
  double agreesFrom_ = 0;                           // the same
  Ref<BasePlayerCharacterEntity> partner_;          // of the trade that is shown
  Ref<PlayerCharacterDealingComponent> followed_;   // the source of its events
  Ref<UICharacterItemSelectionManager> selection_;  // one for both sides
};

}  // namespace Kalvora
