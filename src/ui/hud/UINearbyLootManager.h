// Watches for things to pick up near the player: while there are some, their list is open, and the signs for them are
// shown. A subclass says what it looks for, and fills the list.
#pragma once

#include "core/GameInstance.h"
#include "engine/object/GameObject.h"
#include "entities/NearbyEntityDetector.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

template <class TList>
class UINearbyLootManager : public Described<UINearbyLootManager<TList>, Component> {
 public:
  static void Describe(ClassBuilder<UINearbyLootManager>& manager) {
    manager.template Fields<&UINearbyLootManager::uiList, &UINearbyLootManager::signalObjects>();
  }
  Ref<TList> uiList;
  std::vector<Ref<GameObject>> signalObjects;

  void Awake() override {
    detector_ = &engine::CreateObject(std::string(DetectorName())).template AddComponent<NearbyEntityDetector>();
    detector_->detectingRadius = GameInstance::Singleton()->pickUpItemDistance;
    LookFor(*detector_);
    detector_->onUpdateList.Add(this, [this] { hasChanged_ = true; });
    Show(false);
  }
  void LateUpdate() override {  // the detector has put the nearest first
    if (std::exchange(hasChanged_, false) && detector_) Show(ShowNearby(*detector_));
  }
  void OnDestroy() override {
    if (detector_) engine::Destroy(*detector_->gameObject);
  }

 protected:
  virtual std::string_view DetectorName() const = 0;
  virtual void LookFor(NearbyEntityDetector& detector) = 0;
  virtual bool ShowNearby(const NearbyEntityDetector& detector) = 0;  // in the list, if any; false: there is nothing

  Ref<NearbyEntityDetector> detector_;

 private:
  void Show(bool isNearby) {
    if (uiList) uiList->SetVisible(isNearby);
    ShowWhen(isNearby, signalObjects);
  }
  bool hasChanged_ = false;
};

}  // namespace Kalvora
