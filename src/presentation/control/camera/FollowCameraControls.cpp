#include "presentation/control/camera/FollowCameraControls.h"

#include "engine/object/App.h"
#include "presentation/control/input/InputManager.h"

namespace Kalvora {

static const engine::Register<FollowCameraControls> registered;

constexpr float MIN_KICK = 0.01f;  // degrees
constexpr float USUAL_RATE = 60;   // frames a second; what dies away goes the same way at any other rate
constexpr size_t AIM_ASSIST_HITS = 64;

void FollowCameraControls::Describe(ClassBuilder<FollowCameraControls>& controls) {
  using Self = FollowCameraControls;
  controls.Fields<&Self::xRotationAxisName, &Self::yRotationAxisName, &Self::zoomAxisName, &Self::updateRotation,
                  &Self::updateRotationX, &Self::updateRotationY, &Self::updateZoom, &Self::limitXRotation,
                  &Self::minXRotation, &Self::maxXRotation, &Self::smoothRotateX, &Self::rotateXSmoothing,
                  &Self::limitYRotation, &Self::minYRotation, &Self::maxYRotation, &Self::smoothRotateY,
                  &Self::rotateYSmoothing, &Self::startXRotation, &Self::startYRotation, &Self::rotationSpeed,
                  &Self::rotationSpeedScale, &Self::limitZoomDistance, &Self::minZoomDistance, &Self::maxZoomDistance,
                  &Self::smoothZoom, &Self::zoomSmoothing, &Self::startZoomDistance, &Self::zoomSpeed,
                  &Self::zoomSpeedScale, &Self::enableAimAssist, &Self::enableAimAssistX, &Self::enableAimAssistY,
                  &Self::aimAssistRadius, &Self::aimAssistMinDistanceFromFollowingTarget, &Self::aimAssistDistance,
                  &Self::aimAssistLayerMask, &Self::aimAssistObstacleLayerMask, &Self::aimAssistXSpeed,
                  &Self::aimAssistYSpeed, &Self::aimAssistMaxAngleFromFollowingTarget, &Self::recoilSmoothing,
                  &Self::isSaveCamera, &Self::savePrefsPrefix>();
}

// ---------------------------------------------------------------- what the preferences keep

static constexpr std::pair<std::string_view, float FollowCameraControls::*> SAVED[] = {
    {"_XRotation", &FollowCameraControls::xRotation},
    {"_YRotation", &FollowCameraControls::yRotation},
    {"_ZoomDistance", &FollowCameraControls::zoomDistance},
};

void FollowCameraControls::Start() {
  xRotation = startXRotation;
  yRotation = startYRotation;
  zoomDistance = startZoomDistance;
  keepsView_ = isSaveCamera;
  if (!keepsView_) return;
  engine::App& app = engine::App::Current();
  for (const auto& [key, value] : SAVED)
    this->*value = app.preferences.GetFloat(engine::Str(savePrefsPrefix, key), this->*value);
  // Resets the direction in another scene, or a player coming out of a gate would look back at it.
  const std::string place = engine::Str(savePrefsPrefix, "_Place");
  if (app.preferences.GetText(place) != app.scenes.Active().Name()) yRotation = startYRotation;
  app.preferences.SetText(place, app.scenes.Active().Name());
}

// Not while the player looks around, or the game would wait for the disk again and again.
void FollowCameraControls::OnDisable() {
  if (!keepsView_) return;
  for (const auto& [key, value] : SAVED)
    engine::App::Current().preferences.SetFloat(engine::Str(savePrefsPrefix, key), this->*value);
}

// ---------------------------------------------------------------- turning and moving nearer

float FollowCameraControls::Kick::Turn(float seconds, float smoothing) {
  const bool isReturning = std::abs(recoil) <= MIN_KICK;
  float& kick = isReturning ? retain : recoil;
  if (std::abs(kick) <= MIN_KICK) return 0;
  const float frames = seconds * USUAL_RATE;
  const float kept = smoothing > 0 ? 1 - std::min(smoothing / USUAL_RATE, 1.0f) : 0;
  const float left = std::pow(kept, frames), turned = kick * (kept < 1 ? (1 - left) / (1 - kept) : frames);
  kick *= left;
  return isReturning ? -turned : turned;
}
void FollowCameraControls::Recoil(float x, float y) {
  recoilX_ = {x, x};
  recoilY_ = {y, y};
}

float FollowCameraControls::ClampAngleBetweenMinAndMax(float angle, float min, float max) {
  if (angle < -360) angle += 360;
  if (angle > 360) angle -= 360;
  return std::clamp(angle, min, std::max(min, max));
}

void FollowCameraControls::Update() {
  const float seconds = engine::App::Current().time.deltaTime, frames = seconds * USUAL_RATE;
  const float perUnit = rotationSpeed * rotationSpeedScale;
  if (updateRotation || updateRotationX) xRotationVelocity += InputManager::GetAxis(xRotationAxisName, false) * perUnit;
  if (updateRotation || updateRotationY) yRotationVelocity += InputManager::GetAxis(yRotationAxisName, false) * perUnit;
  // With a smoothing of 0 nothing is smooth, or the view would turn on for ever.
  const bool smoothX = smoothRotateX && rotateXSmoothing > 0, smoothY = smoothRotateY && rotateYSmoothing > 0;
  const bool smoothWay = smoothZoom && zoomSmoothing > 0;
  const float turnX = xRotationVelocity * (smoothX ? frames : 1) + recoilX_.Turn(seconds, recoilSmoothing);
  const float turnY = yRotationVelocity * (smoothY ? frames : 1) + recoilY_.Turn(seconds, recoilSmoothing);
  xRotation = ClampAngleBetweenMinAndMax(xRotation - turnX, limitXRotation ? minXRotation : -360,
                                         limitXRotation ? maxXRotation : 360);
  yRotation = ClampAngleBetweenMinAndMax(yRotation + turnY, limitYRotation ? minYRotation : -360,
                                         limitYRotation ? maxYRotation : 360);

  if (updateZoom) zoomVelocity += InputManager::GetAxis(zoomAxisName, false) * zoomSpeed * zoomSpeedScale;
  zoomDistance += zoomVelocity * (smoothWay ? frames : 1);
  if (limitZoomDistance)
    zoomDistance = std::clamp(zoomDistance, minZoomDistance, std::max(minZoomDistance, maxZoomDistance));

  xRotationVelocity = smoothX ? engine::Lerp(xRotationVelocity, 0, seconds * rotateXSmoothing) : 0;
  yRotationVelocity = smoothY ? engine::Lerp(yRotationVelocity, 0, seconds * rotateYSmoothing) : 0;
  zoomVelocity = smoothWay ? engine::Lerp(zoomVelocity, 0, seconds * zoomSmoothing) : 0;
}

void FollowCameraControls::LateUpdate() {
  if (enableAimAssist) UpdateAimAssist();
  FollowCamera::LateUpdate();
}

// ---------------------------------------------------------------- help with aiming

// The cast is as wide as the aim assist reaches, and touches the ground on any terrain: an obstacle only counts when it
// hides the target; otherwise the next visible target is found.
const engine::PhysicsHit* FollowCameraControls::FindAimAssistHit() {
  const engine::Transform& eye = *targetCamera->transform;
  const Vector3 forward = eye.Forward(), from = target->transform.Position();
  hits_.resize(AIM_ASSIST_HITS);
  const size_t count = engine::Physics3D().CastAll(engine::Shape::Sphere(eye.Position(), aimAssistRadius), forward,
                                                   aimAssistDistance, hits_, {.layers = aimAssistLayerMask});
  hits_.resize(count);
  std::ranges::sort(hits_, {}, &engine::PhysicsHit::distance);
  const auto isHidden = [&](const engine::PhysicsHit& hit) {
    const Vector3 way = hit.collider->WorldBounds().center - eye.Position();
    engine::PhysicsHit obstacle;
    return engine::Physics3D().Raycast(
        eye.Position(), way.Normalized(), way.Magnitude(), obstacle,
        {.layers = aimAssistObstacleLayerMask, .triggers = engine::QueryTriggers::Ignore});
  };
  bool hasMetObstacle = false;
  for (const engine::PhysicsHit& hit : hits_) {
    if (!hit.collider) continue;
    if (aimAssistObstacleLayerMask.Has(hit.Object()->layer)) {
      hasMetObstacle = true;
      continue;
    }
    if (aimAssistAvoidanceListener && aimAssistAvoidanceListener->AvoidAimAssist(hit)) continue;
    const Vector3 way = hit.point - from;
    if (way.Magnitude() > aimAssistMinDistanceFromFollowingTarget &&
        Angle(forward, way) <= aimAssistMaxAngleFromFollowingTarget && !(hasMetObstacle && isHidden(hit)))
      return &hit;
  }
  return nullptr;
}

void FollowCameraControls::UpdateAimAssist() {
  const engine::PhysicsHit* hit = target && targetCamera ? FindAimAssistHit() : nullptr;
  if (!hit) return;
  const Vector3 way = hit->collider->WorldBounds().center - targetCamera->transform->Position();
  const Vector3 angles = Quaternion::LookRotation(way).EulerAngles();
  const float seconds = engine::App::Current().time.deltaTime;
  if (enableAimAssistX) xRotation = engine::LerpAngle(xRotation, angles.x, aimAssistXSpeed * seconds);
  if (enableAimAssistY) yRotation = engine::LerpAngle(yRotation, angles.y, aimAssistYSpeed * seconds);
}

}  // namespace Kalvora
