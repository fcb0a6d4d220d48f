// The items on the ground around the player, to take one, or all.
#pragma once

#include "ui/hud/UINearbyLootManager.h"
#include "ui/items/UICharacterItems.h"

namespace Kalvora {

class UIPickupItemList : public Described<UIPickupItemList, UICharacterItems> {
 public:
  static void Describe(ClassBuilder<UIPickupItemList>& list);
  bool pickUpOnSelect = false;

  using UICharacterItems::UpdateData;
  void UpdateData(const std::vector<CharacterItemPtr>& items);  // each bears the object id of its drop as its own

  void OnClickPickUpSelectedItem();
  void OnClickPickupNearbyItems();

 protected:
  void OnSelect(UICharacterItem& entry) override;

 private:
  bool readyToPickUp_ = false;  // while the list is filled, what is selected again isn't meant to be taken
};

// Opens the list while something lies there.
class UIPickupItemManager : public Described<UIPickupItemManager, UINearbyLootManager<UIPickupItemList>> {
 public:
  const Ref<NearbyEntityDetector>& ItemDropEntityDetector() const { return detector_; }

 protected:
  std::string_view DetectorName() const override { return "_ItemDropEntityDetector"; }
  void LookFor(NearbyEntityDetector& detector) override;
  bool ShowNearby(const NearbyEntityDetector& detector) override;
};

}  // namespace Kalvora
