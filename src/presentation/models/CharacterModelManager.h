// Which of a character's models is shown, and whether any is: several may wish it hidden, each under its own number.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class CharacterModelManager : public Described<CharacterModelManager, BaseGameEntityComponent<BaseGameEntity>> {
 public:
  static constexpr uint8_t HIDE_SETTER_ENTITY = 0;
  static constexpr uint8_t HIDE_SETTER_CONTROLLER = 1;

  BaseCharacterModel* ActiveTpsModel() const { return mainTpsModel_; }  // in third person; may be none, as the other
  BaseCharacterModel* ActiveFpsModel() const { return nullptr; }
  bool IsFps() const { return false; }
  void UpdatePassengingVehicle(VehicleType* /*vehicleType*/, uint8_t /*seatIndex*/) {}  // some sit differently

  bool IsHide() const;
  void SetIsHide(uint8_t setter, bool isHide) { hideStates_[setter] = isHide; }

  void Awake() override;

 private:
  Ref<BaseCharacterModel> mainTpsModel_;
  OrderedMap<uint8_t, bool> hideStates_;
};

}  // namespace Kalvora
