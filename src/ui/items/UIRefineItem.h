// Refining: makes a piece of equipment better by one level, or fails. Says what it takes, how likely it is, and what is
// lost when it fails.
#pragma once

#include "ui/items/RequiredGoldWidgets.h"
#include "ui/items/UIBaseOwningCharacterItem.h"

namespace Kalvora {

class UIItemAmounts;
struct ItemRefineLevel;

class UIRefineItem : public Described<UIRefineItem, UIBaseOwningCharacterItem>, public RequiredGoldWidgets {
 public:
  static void Describe(ClassBuilder<UIRefineItem>& dialog);
  UILocaleKeySetting formatKeySuccessRate = UIFormatKeys::UI_FORMAT_REFINE_SUCCESS_RATE;
  UILocaleKeySetting formatKeyRefiningLevel = UIFormatKeys::UI_FORMAT_REFINING_LEVEL;
  Ref<UICharacterItem> uiRefiningItem;  // the same as uiCharacterItem, for layouts that name it so
  Ref<UICharacterItem> uiRefinedItem;   // what comes of it when it succeeds
  Ref<UIItemAmounts> uiRequireItemAmounts;
  Ref<TextWrapper> uiTextSuccessRate, uiTextRefiningLevel;
  Ref<TextWrapper> uiTextRisk;  // hidden while it can't fail
  Ref<engine::Button> buttonRefine;

  bool CanRefine() const { return canRefine_; }
  bool ReachedMaxLevel() const { return reachedMaxLevel_; }
  void OnClickRefine();

  void Awake() override;

 protected:
  void OnUpdateCharacterItems() override;
  void ShowButtons() override;

 private:
  const ItemRefineLevel* FindNextLevel();  // and whether it can be reached now
  void ShowRefined(const ItemRefineLevel* next);
  void ShowRisk(const ItemRefineLevel* next);

  bool canRefine_ = false, reachedMaxLevel_ = false;
};

}  // namespace Kalvora
