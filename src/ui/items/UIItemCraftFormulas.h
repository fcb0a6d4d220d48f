// What can be ordered where things take their time: one formula, and the list of those that a place offers. The window
// of the orders, UICraftingQueueItems, owns the list and says which place that is.
#pragma once

#include "ui/framework/UIListWindow.h"
#include "ui/items/UIItemCraft.h"

namespace Kalvora {

class ICraftingQueueSource;
enum class ItemType : uint8_t;
class UICraftingQueueItems;
class UIItemCraftFormulas;

class UIItemCraftFormula : public Described<UIItemCraftFormula, UISelectionEntry<ItemCraftFormula*>> {
 public:
  static void Describe(ClassBuilder<UIItemCraftFormula>& entry);
  UILocaleKeySetting formatKeyCraftDuration = UIFormatKeys::UI_FORMAT_CRAFT_DURATION;
  Ref<TextWrapper> uiTextDuration;
  Ref<UIItemCraft> uiItemCraft;
  Ref<InputFieldWrapper> inputAmount;  // how many to order; one when it says nothing
  Ref<engine::Button> buttonAppend;
  Ref<TextWrapper> uiTextRefusal;                // why no more can be ordered
  Ref<UIItemCraftFormulas> craftFormulaManager;  // the list it belongs to

  void ShowSameAs(const UISelectionEntry<ItemCraftFormula*>& other) override;
  void OnClickAppend();

  void Update() override;

 protected:
  void UpdateData() override;
};

class UIItemCraftFormulaSelectionManager
    : public Described<UIItemCraftFormulaSelectionManager, UISelectionManagerOf<UIItemCraftFormula>> {};

class UIItemCraftFormulas
    : public Described<UIItemCraftFormulas, UIListWindow<UIItemCraftFormula, UIItemCraftFormulaSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UIItemCraftFormulas>& list);
  std::vector<std::string> filterCategories;  // of the formula or of what it makes; empty: all
  Ref<GameObject> kinds;                      // the tabs, where several kinds of things are offered
  Ref<UICraftingQueueItems> craftingQueueManager;

  virtual void UpdateData();    // what its place offers; without a place, what a player makes by hand
  virtual void GenerateList();  // from LoadedList, as after a change of the filters
  void ShowOnly(const std::vector<ItemType>& types);  // what makes these, for tabs; without any, all
  const std::vector<ItemCraftFormula*>& LoadedList() const { return loadedList_; }

  ICraftingQueueSource* Source() const;  // the place; none without one
  void OnEnable() override;

 private:
  void ShowFromTheTop();  // recipes for quests come first, then those that can be made now
  bool IsListed(const ItemCraftFormula& formula) const;
  bool OffersSeveralKinds() const;

  std::vector<ItemType> shownTypes_;
  std::vector<ItemCraftFormula*> loadedList_;
};

// The amount that a player has typed: one where it can't be read.
int16_t ReadAmount(const Ref<InputFieldWrapper>& inputAmount);

}  // namespace Kalvora
