// The content of a bag or a corpse at the player's feet, to take one item, or all. It closes when the player walks
// away.
#pragma once

#include "ui/framework/localisation/LanguageWatch.h"
#include "ui/hud/UINearbyLootManager.h"
#include "ui/items/UICharacterItems.h"

namespace Kalvora {

class UIItemsContainer : public Described<UIItemsContainer, UICharacterItems> {
 public:
  static void Describe(ClassBuilder<UIItemsContainer>& window);
  bool pickUpOnSelect = false;
  bool doNotAskForAmount = true;  // of a stack, all is taken
  Ref<TextWrapper> uiTextTitle;   // its former owner

  ItemsContainerEntity* TargetEntity() const { return target_.Get(); }
  void SetTargetEntity(ItemsContainerEntity* container);

  using UICharacterItems::Show;
  void Show(ItemsContainerEntity& container);
  using UICharacterItems::UpdateData;
  void UpdateData(ItemsContainerEntity* container);  // only one within reach
  virtual void UpdateData();

  void OnClickPickUpSelectedItem();
  void OnClickPickUpAllItems();
  void OnClickPickUpItemsContainerConfirmed(int32_t selectedIndex, int32_t amount);  // -1: all of it

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

 protected:
  void OnSelect(UICharacterItem& entry) override;
  virtual void OnItemsOperation(engine::ListOperation operation, int index);

 private:
  void Follow(bool isFollowing);
  Ref<ItemsContainerEntity> target_;
  LanguageWatch language_;
  bool readyToPickUp_ = false;  // while the list is filled, what is selected again isn't meant to be taken
};

// Opens the window at the nearest container.
class UIItemsContainerManager : public Described<UIItemsContainerManager, UINearbyLootManager<UIItemsContainer>> {
 public:
  const Ref<NearbyEntityDetector>& ItemsContainerEntityDetector() const { return detector_; }

 protected:
  std::string_view DetectorName() const override { return "_ItemsContainerEntityDetector"; }
  void LookFor(NearbyEntityDetector& detector) override;
  bool ShowNearby(const NearbyEntityDetector& detector) override;
};

}  // namespace Kalvora
