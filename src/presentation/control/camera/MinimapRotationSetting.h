// One way for the map to turn, as a switch or a button: the player picks it, and the preferences keep it.
//
//   { "template": "ui/settings/Choice", "MinimapRotationSetting": { "cameraRotationMode": "FollowCharacterRotation" } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"

namespace Kalvora {

class MinimapRotationSetting : public Described<MinimapRotationSetting, Component> {
 public:
  enum class ECameraRotationMode : int32_t { LockRotation, FollowCharacterRotation, FollowGameplayCameraRotation };

  static void Describe(ClassBuilder<MinimapRotationSetting>& setting);
  ECameraRotationMode cameraRotationMode = ECameraRotationMode::LockRotation;
  int32_t lockYRotation = 0;  // degrees, for LockRotation
  Ref<engine::Toggle> toggle;
  Ref<engine::Button> button;

  // What holds now.
  static ECameraRotationMode CameraRotationMode();
  static void SetCameraRotationMode(ECameraRotationMode mode);
  static int32_t LockYRotation();
  static void SetLockYRotation(int32_t degrees);

 protected:
  void Start() override;

 private:
  void OnToggle(bool isOn);
  void OnClick();
};

}  // namespace Kalvora
