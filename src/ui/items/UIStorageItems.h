// The window of an open storage: the player's own, the guild's, or a chest. The server sends its content, after opening
// and after every change; items are moved by their buttons, and by drag and drop. Closing the window tells the server.
#pragma once

#include "core/StorageId.h"
#include "ui/items/UICharacterItems.h"

namespace Kalvora {

class CampFireEntity;

class UIStorageItems : public Described<UIStorageItems, UICharacterItems> {
 public:
  static void Describe(ClassBuilder<UIStorageItems>& window);
  UILocaleKeySetting formatKeyWeightLimit = UIFormatKeys::UI_FORMAT_CURRENT_WEIGHT;
  UILocaleKeySetting formatKeySlotLimit = UIFormatKeys::UI_FORMAT_CURRENT_SLOT;
  Ref<TextWrapper> uiTextWeightLimit, uiTextSlotLimit;

  // ---- which storage; none while it is closed
  enum StorageType StorageType() const { return storage_.storageType; }
  const std::string& StorageOwnerId() const { return storage_.storageOwnerId; }
  BaseGameEntity* TargetEntity() const { return targetEntity_; }  // the chest
  int16_t WeightLimit() const { return weightLimit_; }            // 0 and less: none
  int16_t SlotLimit() const { return slotLimit_; }
  float TotalWeight() const { return totalWeight_; }
  int16_t UsedSlots() const { return usedSlots_; }

  using UICharacterItems::Show;
  void Show(enum StorageType storageType, const std::string& storageOwnerId, BaseGameEntity* targetEntity,
            int16_t weightLimit, int16_t slotLimit);
  void Hide() override { Hide(false); }
  void Hide(bool doNotCloseStorageOnDisable);  // for the server has closed it by opening another one

  using UICharacterItems::UpdateData;
  virtual void UpdateData(const std::vector<CharacterItemPtr>& characterItems);
  void GenerateList() override;

  void OnEnable() override;
  void OnDisable() override;
  void Update() override;

 private:
  StorageId storage_, listed_;  // listed_: the storage in the list, also while the window is closed
  Ref<BaseGameEntity> targetEntity_;
  int16_t weightLimit_ = 0, slotLimit_ = 0, usedSlots_ = 0;
  float totalWeight_ = 0;
  bool isOfBuilding_ = false, doNotCloseStorageOnDisable_ = false;
};

// The same for a campfire, with how long it has been burning, and what lights it and puts it out.
class UICampfireItems : public Described<UICampfireItems, UIStorageItems> {
 public:
  static void Describe(ClassBuilder<UICampfireItems>& window);
  Ref<TextWrapper> uiTextTurnOnElapsed;
  std::vector<Ref<GameObject>> turnOnObjects, turnOffObjects;  // shown while it burns, and while it doesn't

  void OnClickTurnOn();
  void OnClickTurnOff();

  void OnEnable() override;
  void Update() override;

 private:
  Ref<CampFireEntity> campFireEntity_;
};

}  // namespace Kalvora
