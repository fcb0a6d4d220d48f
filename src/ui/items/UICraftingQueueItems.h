// The orders of one place that needs time for them, a workbench or the player's own hands: what it makes now, what
// comes after, and, beside them, what else can be ordered. It follows the place from Show until it is hidden; when the
// workbench is torn down, it closes.
#pragma once

#include "character/CharacterRecords.h"
#include "character/SyncLists.h"
#include "inventory/ICraftingQueueSource.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/RunningTime.h"
#include "ui/framework/UIListWindow.h"
#include "ui/framework/localisation/LanguageWatch.h"
#include "ui/items/UIItemCraftFormulas.h"

namespace Kalvora {

class UICraftingQueueItems;

// One order. The first of all is being made, and counts down smoothly between the server's seconds.
class UICraftingQueueItem : public Described<UICraftingQueueItem, UIDataForCharacter<CraftingQueueItem>> {
 public:
  static void Describe(ClassBuilder<UICraftingQueueItem>& entry);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyCraftDuration = UIFormatKeys::UI_FORMAT_CRAFT_DURATION;
  UILocaleKeySetting formatKeyCraftRemainsDuration = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextAmount, uiTextDuration, uiTextRemainsDuration;
  Ref<engine::Image> imageDurationGage;
  Ref<UIItemCraft> uiItemCraft;
  Ref<InputFieldWrapper> inputAmount;
  std::vector<Ref<GameObject>> ownOrderObjects, othersOrderObjects;  // only its owner can change it
  Ref<UICraftingQueueItems> craftingQueueManager;

  // order: by which it is known again, for orders have no names of their own.
  void ShowOrder(uint64_t order, const CraftingQueueItem& data, int32_t indexOfData);
  void ShowSameAs(const UISelectionEntry<CraftingQueueItem>& other) override;
  void OnClickChange();  // to what inputAmount says; 0 cancels it
  void OnClickCancel();

  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void Ask(int16_t amount) const;  // 0 cancels it

  uint64_t order_ = 0;
  RunningTime remains_;
};

class UICraftingQueueItemSelectionManager
    : public Described<UICraftingQueueItemSelectionManager, UISelectionManagerOf<UICraftingQueueItem>> {};

class UICraftingQueueItems
    : public Described<UICraftingQueueItems, UIListWindow<UICraftingQueueItem, UICraftingQueueItemSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UICraftingQueueItems>& list);
  Ref<UIItemCraftFormulas> uiFormulas;
  Ref<TextWrapper> uiTextSource;     // what the workbench is called
  Ref<TextWrapper> uiTextQueueSize;  // "2 of 5"

  using UIBase::Show;
  void Show(ICraftingQueueSource& source);
  void ShowPlayerCraftingQueue();  // what the player makes by hand
  virtual void UpdateData();
  ICraftingQueueSource* Source() const { return sourceObject_ ? source_ : nullptr; }  // none while closed
  int32_t PlaceOf(uint64_t order) const;                                              // -1: it is gone

  static void MindDistance(bool isSent);  // a place that is too far away isn't asked: the player is told

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

 protected:
  void ForgetSelection() override { CacheSelectionManager().Clear(); }  // the dialog stays for the same order

 private:
  void Follow(ICraftingQueueSource* source);  // nullptr: none any more
  void Open(ICraftingQueueSource* source);
  void OnCraftingQueueItemsOperation(engine::ListOperation operation, int itemIndex);

  ICraftingQueueSource* source_ = nullptr;
  LanguageWatch language_;
  Ref<engine::Object> sourceObject_;  // that may go
  std::vector<uint64_t> orders_;      // one name for each; it stays while the queue moves up
  uint64_t lastOrder_ = 0;
};

}  // namespace Kalvora
