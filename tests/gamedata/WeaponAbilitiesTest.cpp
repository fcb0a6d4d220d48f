#include "gamedata/WeaponAbilities.h"

#include "engine/view/Sprite.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/models/CharacterModelManager.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

// A shooter controller without a camera, which notes what a weapon ability sets.
class Shooter : public engine::Described<Shooter, BasePlayerCharacterController>, public IZoomWeaponAbilityController {
 public:
  ShooterControllerViewMode ViewMode() const override { return viewMode; }
  void SetViewMode(ShooterControllerViewMode mode) override { viewMode = mode; }
  float CameraZoomDistance() const override { return 0; }
  float CameraMinZoomDistance() const override { return 0; }
  float CameraMaxZoomDistance() const override { return 0; }
  Vector3 CameraTargetOffset() const override { return {}; }
  float CameraFov() const override { return 60; }
  float CameraNearClipPlane() const override { return 0; }
  float CameraFarClipPlane() const override { return 0; }
  const CrosshairSetting& CurrentCrosshairSetting() const override { return crosshair; }
  float CurrentCameraFov() const override { return fov; }
  void SetCurrentCameraFov(float value) override { fov = value; }
  float DefaultCameraRotationSpeedScale() const override { return 1; }
  float CameraRotationSpeedScale() const override { return rotationSpeed; }
  void SetCameraRotationSpeedScale(float scale) override { rotationSpeed = scale; }
  bool HideCrosshair() const override { return hidesCrosshair; }
  void SetHideCrosshair(bool hide) override { hidesCrosshair = hide; }
  void UpdateCameraSettings() override { fov = 60; }
  BaseWeaponAbility* WeaponAbility() const override { return nullptr; }
  enum WeaponAbilityState WeaponAbilityState() const override { return {}; }
  void InitialZoomCrosshair() override {}
  void SetZoomCrosshairSprite(engine::Sprite* value) override { sprite = value; }
  bool ShowZoomCrosshair() const override { return showsScope; }
  void SetShowZoomCrosshair(bool show) override { showsScope = show; }

  ShooterControllerViewMode viewMode = ShooterControllerViewMode::Tps;
  CrosshairSetting crosshair;
  float fov = 60, rotationSpeed = 1;
  bool hidesCrosshair = false, showsScope = false;
  engine::Sprite* sprite = nullptr;
};

class Zoom : public testing::Test {
 protected:
  Zoom() {
    GameInstance::SetPlayingCharacter(&hero);
    ability.disableRenderersOnZoom = true;
    ability.Setup(shooter, CharacterItem::Create(0));
  }
  WeaponAbilityState Frames(WeaponAbilityState state, int count) {
    while (count-- > 0) state = ability.UpdateActivation(state, 0.1f);
    return state;
  }
  TestGame game;
  ZoomWeaponAbility& ability = game.Make<ZoomWeaponAbility>("Zoom");
  Shooter& shooter = engine::CreateObject("Controller").AddComponent<Shooter>();
  BasePlayerCharacterEntity& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  CharacterModelManager& models = hero.ModelManager();
};

}  // namespace

TEST_F(Zoom, TakesEightFramesOfATenthEachWay) {
  using enum WeaponAbilityState;
  ability.OnPreActivate();
  EXPECT_EQ(Frames(Activating, 1), Activating);
  EXPECT_FLOAT_EQ(shooter.fov, 55);  // an eighth of the way from 60 to 20
  EXPECT_EQ(Frames(Activating, 1), Activating);
  EXPECT_FLOAT_EQ(shooter.fov, 46.25f);  // a quarter of the rest
  EXPECT_EQ(Frames(Activating, 5), Activating);
  EXPECT_EQ(Frames(Activating, 1), Activated);
  EXPECT_EQ(shooter.fov, 20);
  EXPECT_EQ(shooter.rotationSpeed, 0.5f);
  EXPECT_TRUE(models.IsHide());
  EXPECT_FALSE(shooter.hidesCrosshair) << "there is no scope to look through";
  EXPECT_EQ(shooter.viewMode, ShooterControllerViewMode::Tps);

  ability.OnPreDeactivate();
  EXPECT_EQ(Frames(Deactivating, 8), Deactivated);
  EXPECT_EQ(shooter.fov, 60);
  EXPECT_FALSE(models.IsHide());
}

TEST_F(Zoom, EndsAtOnceForAReload) {
  engine::Sprite scope;
  ability.zoomCrosshair = &scope;
  ability.cameraRotationSpeedScaleSaveKey = "ZOOM_SPEED";
  game.preferences.SetFloat("ZOOM_SPEED", 0.25f);
  ability.OnPreActivate();
  Frames(WeaponAbilityState::Activating, 3);
  EXPECT_EQ(shooter.viewMode, ShooterControllerViewMode::Fps);
  EXPECT_EQ(shooter.sprite, &scope);
  EXPECT_TRUE(shooter.showsScope && shooter.hidesCrosshair && models.IsHide());
  EXPECT_EQ(shooter.rotationSpeed, 0.25f);

  ability.ForceDeactivated();
  EXPECT_EQ(shooter.viewMode, ShooterControllerViewMode::Tps);
  EXPECT_FALSE(shooter.showsScope || shooter.hidesCrosshair || models.IsHide());
  EXPECT_EQ(shooter.fov, 60);
  ability.OnPreActivate();
  ability.OnPreDeactivate();
  EXPECT_EQ(shooter.viewMode, ShooterControllerViewMode::Tps) << "when the scope is put down, too";
}

// The controller of the last map is gone before it could end the zoom.
TEST_F(Zoom, LeavesTheNextMapsViewAlone) {
  ability.OnPreActivate();
  engine::DestroyNow(*shooter.gameObject);
  auto& next = engine::CreateObject("Next").AddComponent<Shooter>();
  next.viewMode = ShooterControllerViewMode::Fps;
  ability.Setup(next, CharacterItem::Create(0));
  ability.Desetup();
  EXPECT_EQ(next.viewMode, ShooterControllerViewMode::Fps);
}
