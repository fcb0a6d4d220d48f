// The window of NPC dialogs: speaker, text, and the player's answers; or the quest, the shop, the recipe that it is
// about. The dialog draws itself into it (gamedata/NpcDialog_View.cpp). Answers go to the server, which names the next
// dialog.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "engine/object/Event.h"
#include "engine/ui/Rectangle.h"
#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

class UICharacterQuest;
class UIItemCraft;
class UIList;
class UINpcDialogMenu;
class UINpcSellItem;
class UINpcSellItemSelectionManager;
struct NpcSellItem;
struct UINpcDialogMenuAction;

class UINpcDialog : public Described<UINpcDialog, UISelectionEntry<BaseNpcDialog*>>, public GameDataWidgets {
 public:
  static void Describe(ClassBuilder<UINpcDialog>& window);

  Ref<UINpcDialogMenu> uiMenuPrefab;  // the answers
  Ref<GameObject> uiMenuContainer;
  Ref<GameObject> uiMenuRoot;           // shown while there are any
  Ref<UINpcSellItem> uiSellItemDialog;  // explains the ware that is selected
  Ref<UINpcSellItem> uiSellItemPrefab;
  Ref<GameObject> uiSellItemContainer;
  Ref<GameObject> uiSellItemRoot;  // shown in a shop
  Ref<UICharacterQuest> uiCharacterQuest;
  Ref<UIItemCraft> uiCraftItem;
  // The layout holds it at the left; where it would hide the speaker's face or name there, it stands at the right. What
  // a shop explains stands beside it, or where that would hide them, at the other edge of the screen.
  bool keepsSpeakerInSight = false;
  Ref<engine::Rectangle> uiSellItemPlace;  // of uiSellItemDialog; none: it doesn't move, and so a shop doesn't, either
  Ref<engine::Rectangle> uiComparisonPlace;  // beside that
  Ref<UIBase> uiBag;                         // takes the right edge while it is shown

#define MESSAGE(name, text)                        \
  std::string message##name = text;                \
  std::vector<LanguageData> message##name##Titles; \
  std::string Message##name() const { return Language::GetText(message##name##Titles, message##name); }
#include "ui/hud/NpcDialogMessages.def"

  // By kinds of dialogs: whenever one is drawn.
  Event<> onSwitchToNormalDialog, onSwitchToQuestDialog, onSwitchToSellItemDialog, onSwitchToCraftItemDialog;
  Event<> onSwitchToSaveRespawnPointDialog, onSwitchToWarpDialog, onSwitchToRefineItemDialog;
  Event<> onSwitchToDismantleItemDialog, onSwitchToPlayerStorageDialog, onSwitchToGuildStorageDialog;
  Event<> onSwitchToRepairItemDialog;

  // ---- for the dialog that draws itself
  void ShowMenus(std::vector<UINpcDialogMenuAction> menus);
  void ShowSellItems(const std::vector<NpcSellItem>& sellItems);

  // ---- what the player does
  void Answer(int32_t menuIndex);  // once to each dialog
  void OnClickBack();              // begins the talk anew
  void OnClickClose();             // hangs up
  void StandAside();               // for keepsSpeakerInSight: also when the bag is opened or closed

  UINpcSellItemSelectionManager& CacheSellItemSelectionManager();

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  virtual void OnSelectSellItem(UINpcSellItem& ui);
  virtual void OnDeselectSellItem(UINpcSellItem& ui);
  virtual void OnSellItemDialogHide();

 private:
  void AnswerByKeys();

  BaseNpcDialog* lastData_ = nullptr;
  std::optional<engine::Margins> margins_;  // that the layout gave it
  Ref<UIList> menuList_, sellItemList_;
  Ref<UINpcSellItemSelectionManager> sellItemSelectionManager_;
  double answeredUntil_ = 0;  // the server thinks about the last answer
};

}  // namespace Kalvora
