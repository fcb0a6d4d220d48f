#include "presentation/control/input/MobileInputConfigManager.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<MobileInputConfigManager> registered;

void MobileInputConfigManager::Describe(ClassBuilder<MobileInputConfigManager>& manager) {
  using Manager = MobileInputConfigManager;
  manager.Fields<&Manager::uiRoot, &Manager::scaleSlider, &Manager::alphaSlider, &Manager::turnOnEditModeOnEnable>()
      .Methods<&Manager::TurnOnEditMode, &Manager::TurnOffEditMode, &Manager::DeselectMobileInput, &Manager::LoadConfig,
               &Manager::SaveConfig, &Manager::ResetConfig>();
}

MobileInputConfigManager* MobileInputConfigManager::Instance() { return engine::Live<MobileInputConfigManager>(); }

void MobileInputConfigManager::OnEnable() {
  DeselectMobileInput();
  if (turnOnEditModeOnEnable) TurnOnEditMode();
  else TurnOffEditMode();
  engine::Live<MobileInputConfigManager>() = this;
}
void MobileInputConfigManager::OnDisable() {
  if (engine::Live<MobileInputConfigManager>() == this) engine::Live<MobileInputConfigManager>() = {};
}

std::vector<MobileInputConfig*> MobileInputConfigManager::Inputs() const {
  return gameObject->GetComponentsInChildren<MobileInputConfig>();
}

void MobileInputConfigManager::TurnOnEditMode() {
  for (MobileInputConfig* input : Inputs()) input->isEditMode = true;
}
void MobileInputConfigManager::TurnOffEditMode() {
  for (MobileInputConfig* input : Inputs()) input->isEditMode = false;
}

static void Bind(engine::Slider* slider, float minimum, float maximum, float value, MobileInputConfig& input,
                 void (MobileInputConfig::*change)(float)) {
  if (!slider) return;
  slider->onValueChanged.RemoveAll();
  slider->SetMinimum(minimum);
  slider->SetMaximum(maximum);
  slider->SetValue(value);
  slider->onValueChanged.Add(&input, change);
}

void MobileInputConfigManager::SelectMobileInput(MobileInputConfig* input) {
  if (!input) return DeselectMobileInput();
  selected_ = input;
  if (uiRoot) uiRoot->SetActive(true);
  Bind(scaleSlider, input->minScale, input->maxScale, input->CurrentScale(), *input, &MobileInputConfig::SetScale);
  Bind(alphaSlider, input->minAlpha, input->maxAlpha, input->CurrentAlpha(), *input, &MobileInputConfig::SetAlpha);
}
void MobileInputConfigManager::ShowSelected() {
  if (selected_) SelectMobileInput(selected_);
}
void MobileInputConfigManager::DeselectMobileInput() {
  selected_ = {};
  if (uiRoot) uiRoot->SetActive(false);
}

void MobileInputConfigManager::LoadConfig() {
  for (MobileInputConfig* input : engine::App::Current().scenes.FindAll<MobileInputConfig>()) {
    input->LoadPosition();
    input->LoadScale();
    input->LoadAlpha();
  }
  ShowSelected();
}
void MobileInputConfigManager::SaveConfig() {
  for (MobileInputConfig* input : Inputs()) {
    input->SavePosition();
    input->SaveScale();
    input->SaveAlpha();
  }
  LoadConfig();
}
void MobileInputConfigManager::ResetConfig() {
  for (MobileInputConfig* input : Inputs()) {
    input->ResetPosition();
    input->ResetScale();
    input->ResetAlpha();
  }
  ShowSelected();
}

}  // namespace Kalvora
