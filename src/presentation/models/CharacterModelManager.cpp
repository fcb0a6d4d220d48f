#include "presentation/models/CharacterModelManager.h"

#include <algorithm>

#include "core/GenericUtils.h"
#include "engine/object/GameObject.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static const engine::Register<CharacterModelManager> registered;

CharacterModelManager::CharacterModelManager() = default;
CharacterModelManager::~CharacterModelManager() = default;

void CharacterModelManager::Describe(ClassBuilder<CharacterModelManager>& manager) {
  manager.Fields<&CharacterModelManager::mainTpsModel, &CharacterModelManager::fpsModelPrefab,
                 &CharacterModelManager::fpsModelPositionOffsets, &CharacterModelManager::fpsModelRotationOffsets,
                 &CharacterModelManager::vehicleModels>();
}

void CharacterModelManager::EntityAwake() {
  if (!mainTpsModel) mainTpsModel = gameObject->GetComponent<BaseCharacterModel>();
  if (!mainTpsModel) return;
  if (!vehicleModels.empty()) mainTpsModel->vehicleModels = std::exchange(vehicleModels, {});
  mainTpsModel->BecomeMain(false);
  activeTpsModel_ = mainTpsModel;
}
// Its models have awoken, whatever their order: the first of them begins.
void CharacterModelManager::Start() {
  if (activeTpsModel_) activeTpsModel_->SwitchModel(nullptr);
}

// ---------------------------------------------------------------- which one

void CharacterModelManager::Switch(Ref<BaseCharacterModel>& active, BaseCharacterModel* next) {
  if (!next || active == next) return;
  const Ref<BaseCharacterModel> previous = std::exchange(active, next);
  next->SwitchModel(previous);
}

void CharacterModelManager::UpdatePassengingVehicle(VehicleType* vehicleType, uint8_t seatIndex) {
  if (vehicleType == seenVehicleType_ && (!vehicleType || seatIndex == seenSeatIndex_)) return;
  seenVehicleType_ = vehicleType, seenSeatIndex_ = seatIndex;
  const auto sit = [&](Ref<BaseCharacterModel>& active, BaseCharacterModel* main) {
    BaseCharacterModel* seated = main && vehicleType ? main->FindSeatModel(*vehicleType, seatIndex) : nullptr;
    Switch(active, seated ? seated : main);
  };
  sit(activeTpsModel_, mainTpsModel);
  sit(activeFpsModel_, mainFpsModel_);
}

// ---------------------------------------------------------------- whether it is seen

bool CharacterModelManager::IsHide() const {
  return std::ranges::any_of(hideStates_, [](const auto& state) { return state.second; });
}
void CharacterModelManager::SetIsHide(uint8_t setter, bool isHide) {
  bool& state = hideStates_[setter];
  if (state == isHide) return;
  state = isHide;
  UpdateVisibleState();
}
void CharacterModelManager::SetIsFps(bool isFps) {
  if (isFps_ == isFps) return;
  isFps_ = isFps;
  if (isFps && activeFpsModel_) activeFpsModel_->StopWeaponChargeAnimation();  // not told while hidden
  UpdateVisibleState();
}

void CharacterModelManager::UpdateVisibleState() {
  using State = GameEntityModel::EVisibleState;
  if (mainTpsModel) mainTpsModel->SetVisibleState(IsHide() ? State::Invisible : isFps_ ? State::Fps : State::Visible);
  if (activeTpsModel_) activeTpsModel_->CoverDefaultModels();
  if (mainFpsModel_) mainFpsModel_->gameObject->SetActive(isFps_);
}

BaseCharacterModel* CharacterModelManager::InstantiateFpsModel(GameObject& container) {
  if (!fpsModelPrefab) return nullptr;
  if (!fpsModelPrefab->isIdAssigned) fpsModelPrefab->AssignId();  // no entity that would have been registered with it
  BaseCharacterModel& model =
      engine::Instantiate(*fpsModelPrefab, {.position = fpsModelPositionOffsets,
                                            .rotation = Quaternion::Euler(fpsModelRotationOffsets),
                                            .parent = &container,
                                            .worldPose = false});
  GenericUtils::SetLayerRecursively(*model.gameObject, fpsModelPrefab->gameObject->layer, true);
  model.BecomeMain(true);
  if (mainTpsModel) {
    const BaseCharacterModel& dressed = activeTpsModel_ ? *activeTpsModel_ : *mainTpsModel;  // the one that is told
    model.SetEquipItems(dressed.equipItems_);
    model.SetEquipWeapons(dressed.equipWeapons_);
  }
  activeFpsModel_ = mainFpsModel_ = &model;
  UpdateVisibleState();
  return &model;
}

}  // namespace Kalvora
