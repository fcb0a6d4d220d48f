// The slider for how fast the player's camera turns.
//
//   { "name": "Speed", "template": "ui/Slider", "CameraRotationSpeedScaleSetting": { "slider": "#Speed" } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Slider.h"

namespace Kalvora {

class CameraRotationSpeedScaleSetting : public Described<CameraRotationSpeedScaleSetting, Component> {
 public:
  static constexpr std::string_view DEFAULT_KEY = "DEFAULT_CAMERA_ROTATION_SPEED_SCALE";

  static void Describe(ClassBuilder<CameraRotationSpeedScaleSetting>& setting);
  Ref<engine::Slider> slider;
  float defaultValue = 1;
  std::string cameraRotationSpeedScaleSaveKey{DEFAULT_KEY};

  // What the player has chosen under a key; without one, or without a choice, the default.
  static float GetCameraRotationSpeedScaleByKey(std::string_view key, float defaultValue);
  float CameraRotationSpeedScale() const;
  void SetCameraRotationSpeedScale(float scale);

 protected:
  void Start() override;
};

}  // namespace Kalvora
