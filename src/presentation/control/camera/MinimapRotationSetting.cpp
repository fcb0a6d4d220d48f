#include "presentation/control/camera/MinimapRotationSetting.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<MinimapRotationSetting> registered;

constexpr std::string_view SETTING_CAMERA_ROTATION_MODE = "SETTING_CAMERA_ROTATION_MODE";
constexpr std::string_view SETTING_LOCK_Y_ROTATION = "SETTING_LOCK_Y_ROTATION";

void MinimapRotationSetting::Describe(ClassBuilder<MinimapRotationSetting>& setting) {
  setting.Fields<&MinimapRotationSetting::cameraRotationMode, &MinimapRotationSetting::lockYRotation,
                 &MinimapRotationSetting::toggle, &MinimapRotationSetting::button>();
}

MinimapRotationSetting::ECameraRotationMode MinimapRotationSetting::CameraRotationMode() {
  return static_cast<ECameraRotationMode>(engine::App::Current().preferences.GetInt(SETTING_CAMERA_ROTATION_MODE));
}
void MinimapRotationSetting::SetCameraRotationMode(ECameraRotationMode mode) {
  engine::App::Current().preferences.SetInt(SETTING_CAMERA_ROTATION_MODE, static_cast<int32_t>(mode));
}
int32_t MinimapRotationSetting::LockYRotation() {
  return engine::App::Current().preferences.GetInt(SETTING_LOCK_Y_ROTATION);
}
void MinimapRotationSetting::SetLockYRotation(int32_t degrees) {
  engine::App::Current().preferences.SetInt(SETTING_LOCK_Y_ROTATION, degrees);
}

void MinimapRotationSetting::Start() {
  if (toggle) {
    toggle->SetOnSilently(CameraRotationMode() == cameraRotationMode && LockYRotation() == lockYRotation);
    toggle->onValueChanged.Add(this, &MinimapRotationSetting::OnToggle);
  }
  if (button) button->onClick.Add(this, &MinimapRotationSetting::OnClick);
}

// Of a group the one going on reports last, so its values stay.
void MinimapRotationSetting::OnToggle(bool /*isOn*/) { OnClick(); }
void MinimapRotationSetting::OnClick() {
  SetCameraRotationMode(cameraRotationMode);
  SetLockYRotation(lockYRotation);
}

}  // namespace Kalvora
