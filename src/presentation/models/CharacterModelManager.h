// Which of a character's models is shown, and whether any is: several may wish it hidden, each under its own number.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

struct VehicleCharacterModel;

class CharacterModelManager : public Described<CharacterModelManager, BaseGameEntityComponent<BaseGameEntity>> {
 public:
  static constexpr uint8_t HIDE_SETTER_ENTITY = 0;
  static constexpr uint8_t HIDE_SETTER_CONTROLLER = 1;
  static constexpr uint8_t HIDE_SETTER_CAMERA = 2;  // it is within the figure
  CharacterModelManager();
  ~CharacterModelManager() override;
  static void Describe(ClassBuilder<CharacterModelManager>& manager);

  // ---- set by the designer
  Ref<BaseCharacterModel> mainTpsModel;    // not set: the one on its object
  Ref<BaseCharacterModel> fpsModelPrefab;  // the first-person model: mostly two arms
  Vector3 fpsModelPositionOffsets;
  Vector3 fpsModelRotationOffsets;                   // degrees
  std::vector<VehicleCharacterModel> vehicleModels;  // an older place of the main model's

  // ---- what is shown. Any of them may be none.
  BaseCharacterModel* ActiveTpsModel() const { return activeTpsModel_; }  // in third person
  BaseCharacterModel* ActiveFpsModel() const { return activeFpsModel_; }
  BaseCharacterModel* MainTpsModel() const { return mainTpsModel; }
  BaseCharacterModel* MainFpsModel() const { return mainFpsModel_; }
  void UpdatePassengingVehicle(VehicleType* vehicleType, uint8_t seatIndex);  // some sit differently; each frame

  bool IsHide() const;
  void SetIsHide(uint8_t setter, bool isHide);
  bool IsFps() const { return isFps_; }
  void SetIsFps(bool isFps);

  // Makes the first-person model, before the player's camera. None without a template for it.
  BaseCharacterModel* InstantiateFpsModel(GameObject& container);

  void EntityAwake() override;

 protected:
  void Start() override;

 private:
  void UpdateVisibleState();
  static void Switch(Ref<BaseCharacterModel>& active, BaseCharacterModel* next);

  Ref<BaseCharacterModel> activeTpsModel_, activeFpsModel_, mainFpsModel_;
  OrderedMap<uint8_t, bool> hideStates_;
  bool isFps_ = false;
  const VehicleType* seenVehicleType_ = nullptr;  // what was shown last
  uint8_t seenSeatIndex_ = 0;
};

}  // namespace Kalvora
