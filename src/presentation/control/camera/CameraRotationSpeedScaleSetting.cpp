#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<CameraRotationSpeedScaleSetting> registered;

constexpr float MIN_SPEED = 0.01f, MAX_SPEED = 1;

void CameraRotationSpeedScaleSetting::Describe(ClassBuilder<CameraRotationSpeedScaleSetting>& setting) {
  setting.Fields<&CameraRotationSpeedScaleSetting::slider, &CameraRotationSpeedScaleSetting::defaultValue,
                 &CameraRotationSpeedScaleSetting::cameraRotationSpeedScaleSaveKey>();
}

float CameraRotationSpeedScaleSetting::GetCameraRotationSpeedScaleByKey(std::string_view key, float defaultValue) {
  return key.empty() ? defaultValue : engine::App::Current().preferences.GetFloat(key, defaultValue);
}
float CameraRotationSpeedScaleSetting::CameraRotationSpeedScale() const {
  return GetCameraRotationSpeedScaleByKey(cameraRotationSpeedScaleSaveKey, defaultValue);
}
void CameraRotationSpeedScaleSetting::SetCameraRotationSpeedScale(float scale) {
  if (cameraRotationSpeedScaleSaveKey.empty()) return;
  engine::App::Current().preferences.SetFloat(cameraRotationSpeedScaleSaveKey, scale);
}

void CameraRotationSpeedScaleSetting::Start() {
  if (!slider) return;
  slider->SetMinimum(MIN_SPEED);
  slider->SetMaximum(MAX_SPEED);
  slider->SetValueSilently(CameraRotationSpeedScale());
  slider->onValueChanged.Add(this, &CameraRotationSpeedScaleSetting::SetCameraRotationSpeedScale);
}

}  // namespace Kalvora
