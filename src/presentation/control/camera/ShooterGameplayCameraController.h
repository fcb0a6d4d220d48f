// The camera of the shooter controller: it kicks with each shot, and helps to aim at whatever the character may hurt.
#pragma once

#include "presentation/control/camera/DefaultGameplayCameraController.h"
#include "presentation/control/camera/IShooterGameplayCameraController.h"

namespace Kalvora {

class ShooterGameplayCameraController
    : public Described<ShooterGameplayCameraController, DefaultGameplayCameraController>,
      public virtual IShooterGameplayCameraController,
      public virtual IAimAssistAvoidanceListener {
 public:
  void InitialCameraControls() override;
  void Setup(BasePlayerCharacterEntity* character) override;  // a camera not yet used begins behind the character

  bool AvoidAimAssist(const engine::PhysicsHit& hit) override;
  virtual int32_t GetAimAssistLayerMask() const;  // of the kinds it helps with

  // ---- IShooterGameplayCameraController
  bool EnableAimAssist() const override { return Get(&FollowCameraControls::enableAimAssist); }
  void SetEnableAimAssist(bool enable) override { Set(&FollowCameraControls::enableAimAssist, enable); }
  bool EnableAimAssistX() const override { return Get(&FollowCameraControls::enableAimAssistX); }
  void SetEnableAimAssistX(bool enable) override { Set(&FollowCameraControls::enableAimAssistX, enable); }
  bool EnableAimAssistY() const override { return Get(&FollowCameraControls::enableAimAssistY); }
  void SetEnableAimAssistY(bool enable) override { Set(&FollowCameraControls::enableAimAssistY, enable); }
  bool AimAssistCharacter() const override { return aimAssistCharacter; }
  void SetAimAssistCharacter(bool assist) override { aimAssistCharacter = assist; }
  bool AimAssistBuilding() const override { return aimAssistBuilding; }
  void SetAimAssistBuilding(bool assist) override { aimAssistBuilding = assist; }
  bool AimAssistHarvestable() const override { return aimAssistHarvestable; }
  void SetAimAssistHarvestable(bool assist) override { aimAssistHarvestable = assist; }
  float AimAssistRadius() const override { return Get(&FollowCameraControls::aimAssistRadius); }
  void SetAimAssistRadius(float radius) override { Set(&FollowCameraControls::aimAssistRadius, radius); }
  float AimAssistXSpeed() const override { return Get(&FollowCameraControls::aimAssistXSpeed); }
  void SetAimAssistXSpeed(float speed) override { Set(&FollowCameraControls::aimAssistXSpeed, speed); }
  float AimAssistYSpeed() const override { return Get(&FollowCameraControls::aimAssistYSpeed); }
  void SetAimAssistYSpeed(float speed) override { Set(&FollowCameraControls::aimAssistYSpeed, speed); }
  float AimAssistMaxAngleFromFollowingTarget() const override {
    return Get(&FollowCameraControls::aimAssistMaxAngleFromFollowingTarget);
  }
  void SetAimAssistMaxAngleFromFollowingTarget(float degrees) override {
    Set(&FollowCameraControls::aimAssistMaxAngleFromFollowingTarget, degrees);
  }
  float CameraRotationSpeedScale() const override { return Get(&FollowCameraControls::rotationSpeedScale); }
  void SetCameraRotationSpeedScale(float scale) override { Set(&FollowCameraControls::rotationSpeedScale, scale); }
  void Recoil(float x, float y) override;

 protected:
  float RotationSpeedScale() const override { return CameraRotationSpeedScale(); }  // its controller says so itself
};

}  // namespace Kalvora
