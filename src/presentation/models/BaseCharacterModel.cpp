#include "presentation/models/BaseCharacterModel.h"

#include "engine/object/GameObject.h"
#include "gamedata/Attributes.h"

namespace Kalvora {

static const engine::Register<BaseCharacterModel> registered;

void VehicleCharacterModel::Describe(ClassBuilder<VehicleCharacterModel>& model) {
  model.Fields<&VehicleCharacterModel::vehicleType, &VehicleCharacterModel::modelsForEachSeats>();
}
void BaseCharacterModel::Describe(ClassBuilder<BaseCharacterModel>& model) {
  model.Fields<&BaseCharacterModel::activateObjectsWhenSwitchModel,
               &BaseCharacterModel::deactivateObjectsWhenSwitchModel, &BaseCharacterModel::vehicleModels,
               &BaseCharacterModel::equipmentContainers>();
}

void BaseCharacterModel::SetDefaultAnimations() {
  isDead_ = false, moveAnimationSpeedMultiplier_ = 1;
  SetMovementState(MovementState::IsGrounded, ExtraMovementState::None, {0, -1}, false);
}

void BaseCharacterModel::SetMovementState(MovementState movementState, ExtraMovementState extraMovementState,
                                          const Vector2& direction2D, bool isFreezeAnimation) {
  movementState_ = movementState, extraMovementState_ = extraMovementState;
  direction2D_ = direction2D, isFreezeAnimation_ = isFreezeAnimation;
  PlayMoveAnimation();
}

// ---------------------------------------------------------------- one of several

BaseCharacterModel& BaseCharacterModel::MainModel() const {
  return mainModel_ ? *mainModel_ : const_cast<BaseCharacterModel&>(*this);
}

void BaseCharacterModel::BecomeMain(bool isFps) {
  mainModel_ = nullptr;
  isFpsModel_ = isFps, isTpsModel_ = !isFps;
  for (const VehicleCharacterModel& vehicle : vehicleModels)
    for (const Ref<BaseCharacterModel>& seat : vehicle.modelsForEachSeats) {
      if (!seat || seat == this) continue;
      seat->mainModel_ = this;
      seat->isFpsModel_ = isFps, seat->isTpsModel_ = !isFps;
    }
}

// Of two entries for a type the later one counts.
BaseCharacterModel* BaseCharacterModel::FindSeatModel(const VehicleType& vehicleType, uint8_t seatIndex) const {
  for (auto vehicle = vehicleModels.rbegin(); vehicle != vehicleModels.rend(); ++vehicle)
    if (vehicle->vehicleType == &vehicleType)
      return seatIndex < vehicle->modelsForEachSeats.size() ? vehicle->modelsForEachSeats[seatIndex].Get() : nullptr;
  return nullptr;
}

void BaseCharacterModel::ApplySwitchObjects(bool isShown) const {
  for (const auto& object : activateObjectsWhenSwitchModel)
    if (object) object->SetActive(isShown);
  for (const auto& object : deactivateObjectsWhenSwitchModel)
    if (object) object->SetActive(!isShown);
}

void BaseCharacterModel::SwitchModel(BaseCharacterModel* previousModel) {
  const BaseCharacterModel& last = previousModel ? *previousModel : *this;
  if (previousModel) {
    previousModel->OnSwitchingToAnotherModel();
    previousModel->ApplySwitchObjects(false);
    worn_ = std::exchange(previousModel->worn_, {});
    buffEffects_ = std::exchange(previousModel->buffEffects_, {});
  }
  SetDefaultAnimations();
  SetEquipWeapons(last.equipWeapons_);
  SetEquipItems(last.equipItems_);
  SetBuffs(last.buffs_);
  if (previousModel) {
    isDead_ = last.isDead_, moveAnimationSpeedMultiplier_ = last.moveAnimationSpeedMultiplier_;
    SetMovementState(last.movementState_, last.extraMovementState_, last.direction2D_, last.isFreezeAnimation_);
  }
  ApplySwitchObjects(true);
  OnSwitchedToThisModel();
}

}  // namespace Kalvora
