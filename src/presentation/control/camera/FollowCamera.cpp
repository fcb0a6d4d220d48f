#include "presentation/control/camera/FollowCamera.h"

#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "presentation/control/camera/Occluders.h"

namespace Kalvora {

static const engine::Register<FollowCamera> registered;

constexpr float MIN_DISTANCE = 0.0001f;  // it always has a direction to look along
constexpr float TELEPORT = 10;           // what moves farther in a frame isn't followed smoothly
constexpr float ASPECT_TOLERANCE = 0.025f;
constexpr float SECONDS_IN = 0.1f, SECONDS_OUT = 0.35f;  // how long it takes, roughly, to come closer and to go back

// What is near the line of sight counts as well, the less the farther off it is: so the camera is on its way when a
// corner comes between, and needn't jump.
constexpr int RINGS = 5;
constexpr float NEAR_SIGHT = 1;
constexpr float SECONDS_AHEAD = 0.15f;  // and so does what it is about to turn or walk behind
constexpr int MAX_FRAMES_AHEAD = 30;
constexpr float FLAT = 0.82f;   // of a normal's height: steeper ones are walls and roofs
constexpr float MAX_TURN = 45;  // degrees a frame: what is quicker is no turn, but another view

void FollowCamera::ZoomByAspectRatioSetting::Describe(ClassBuilder<ZoomByAspectRatioSetting>& setting) {
  setting.Fields<&ZoomByAspectRatioSetting::width, &ZoomByAspectRatioSetting::height,
                 &ZoomByAspectRatioSetting::zoomDistance>();
}
void FollowCamera::Describe(ClassBuilder<FollowCamera>& camera) {
  camera.Fields<&FollowCamera::targetCamera, &FollowCamera::target, &FollowCamera::targetOffset,
                &FollowCamera::smoothFollow, &FollowCamera::followSmoothing, &FollowCamera::xRotation,
                &FollowCamera::yRotation, &FollowCamera::useTargetYRotation, &FollowCamera::zoomDistance,
                &FollowCamera::zoomByAspectRatio, &FollowCamera::zoomByAspectRatioSettings,
                &FollowCamera::enableWallHitSpring, &FollowCamera::closest, &FollowCamera::wallHitLayerMask,
                &FollowCamera::wallHitQueryTriggerInteraction>();
}

void FollowCamera::PrepareComponents() {
  if (!targetCamera) targetCamera = gameObject->GetComponent<engine::Camera>();
}

void FollowCamera::PlaceCamera() {
  if (target) {
    const Vector3 at = target->transform.Position();
    const bool glides = smoothFollow && followSmoothing > 0 && followed_ && Distance(at, followerPosition_) < TELEPORT;
    followerPosition_ =
        glides ? Lerp(followerPosition_, at, followSmoothing * engine::App::Current().time.deltaTime) : at;
    followerUp_ = target->transform.Up();
    followerYaw_ = target->transform.EulerAngles().y;
    followed_ = target;
  }
  if (!targetCamera) return;
  if (zoomByAspectRatio) ChooseZoomByAspectRatio();
  if (zoomDistance == 0) zoomDistance = MIN_DISTANCE;
  if (targetCamera->orthographic) targetCamera->orthographicSize = zoomDistance;

  const Quaternion rotation = Quaternion::Euler(xRotation, useTargetYRotation ? followerYaw_ : yRotation, 0);
  const Vector3 right = rotation * Vector3::Right(), forward = rotation * Vector3::Forward();
  // First up, which is within the followed figure, then aside and back, where walls may be.
  Vector3 position = followerPosition_ + followerUp_ * HeightBelowCeiling();
  const Vector3 aside = right * targetOffset.x;
  position = GoAlong(position, aside * ChooseShoulder(position, aside) + forward * targetOffset.z, 0, aside_, nullptr);
  position = GoAlong(position, forward * -zoomDistance, closest, back_, gameObject->GetComponent<Occluders>());
  targetCamera->transform->SetPose(position, rotation);
}

// Less than wanted below a low bridge: the camera would stand on it, and the character beneath.
float FollowCamera::HeightBelowCeiling() const {
  constexpr float BELT = 0.8f, HEADROOM = 0.25f;  // metres
  const float height = targetOffset.y;
  engine::PhysicsHit ceiling;
  const bool isLow =
      enableWallHitSpring && height > BELT &&
      engine::Physics3D().Raycast(followerPosition_ + followerUp_ * BELT, followerUp_, height - BELT, ceiling,
                                  {.layers = wallHitLayerMask, .triggers = wallHitQueryTriggerInteraction});
  return isLow ? std::max(BELT, BELT + ceiling.distance - HEADROOM) : height;
}

// The row for this shape of screen; of several the narrowest.
void FollowCamera::ChooseZoomByAspectRatio() {
  const float aspect = targetCamera->Aspect();
  const ZoomByAspectRatioSetting* chosen = nullptr;
  for (const ZoomByAspectRatioSetting& row : zoomByAspectRatioSettings)
    if (std::abs(row.Aspect() - aspect) < aspect * ASPECT_TOLERANCE && (!chosen || row.Aspect() < chosen->Aspect()))
      chosen = &row;
  if (chosen) zoomDistance = chosen->zoomDistance;
}

// As large as a ball around the eye must be for nothing outside to reach in front of the near plane.
static float EyeRadius(const engine::Camera& camera) {
  if (camera.orthographic) return 0;
  const float halfHeight = std::tan(camera.fieldOfView * 0.5f * engine::DEG_TO_RAD), aspect = camera.Aspect();
  return camera.nearClipPlane * std::sqrt(1 + halfHeight * halfHeight * (1 + aspect * aspect));
}

constexpr Vector3 SIDES[] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};

// A ball that looks from one place for walls that are in the camera's way.
struct FollowCamera::Feeler {
  Vector3 from;
  float radius;
  float closest;
  engine::QueryFilter walls;
  const Occluders* occluders;

  // A cast passes what it touches at the start: the ball begins small enough to touch nothing.
  void FitIn() {
    for (Ref<engine::Collider> touched;
         engine::Physics3D().Overlap(engine::Shape::Sphere(from, radius), {&touched, 1}, walls) > 0;)
      if ((radius /= 2) < MIN_DISTANCE) break;
  }

  // Ground, a floor or a ceiling. The top of a rail or post is none: it doesn't reach on to three sides at least.
  bool IsFloor(const engine::PhysicsHit& hit) const {
    constexpr float AROUND = 0.4f, STEP = 0.5f;
    if (engine::Cast<engine::TerrainCollider>(hit.collider.Get())) return true;
    const Vector3 before{0, std::copysign(STEP, hit.normal.y), 0};  // a ray meets nothing that it begins in
    return std::abs(hit.normal.y) >= FLAT &&
           std::ranges::count_if(SIDES, [&](const Vector3& side) {
             engine::PhysicsHit other;
             return engine::Physics3D().Raycast(hit.point + side * AROUND + before, -before, 2 * STEP, other, walls);
           }) >= 3;
  }

  // Whether the camera would see nothing but this wall from behind. It looks over a rail, out of the inside of a thick
  // wall, and through what fades.
  bool IsBlindBehind(const engine::PhysicsHit& wall, const Vector3& way) const {
    if (!occluders || wall.collider->WorldBounds().Max().y < from.y) return false;
    const Vector3 farthest = from + way.Normalized() * closest;
    engine::PhysicsHit hits[32];
    const size_t count = engine::Physics3D().RaycastAll(farthest, from - farthest, closest, hits, walls);
    return std::ranges::any_of(std::span(hits, count),
                               [&](const engine::PhysicsHit& hit) { return hit.collider == wall.collider; });
  }

  // It looks past round things, trunks and posts: they are out of sight again before the camera has arrived. What one
  // sees through may come between for a moment: `isAtOnce` asks for the rest.
  float FreeShare(const Vector3& way, float wider = 0, bool isAtOnce = false) const {
    const float whole = way.Magnitude();
    float free = whole;
    engine::PhysicsHit hits[32];
    const size_t count =
        engine::Physics3D().CastAll(engine::Shape::Sphere(from, radius + wider), way, whole, hits, walls);
    for (const engine::PhysicsHit& hit : std::span(hits, count)) {
      if (hit.distance >= free) continue;
      if (engine::Cast<engine::CapsuleCollider>(hit.collider.Get()) || (occluders && occluders->CanFade(*hit.Object())))
        continue;
      if (closest <= 0 || IsFloor(hit) || IsBlindBehind(hit, way)) free = std::min(free, hit.distance);
      else if (!isAtOnce) free = std::min(free, std::max(hit.distance, closest));
    }
    return free / whole;
  }

  // The least of the next frames, if each turns and walks as this one did.
  float FreeShareSoon(const Vector3& way, const Quaternion& turn, const Vector3& walked, int frames) const {
    float share = 1;
    Vector3 turned = way, seen = way;
    for (int frame = 1; frame <= frames; ++frame) {
      turned = turn * turned;
      const Vector3 soon = turned + walked * static_cast<float>(frame);
      if (frame == frames || Distance(soon, seen) > NEAR_SIGHT) share = std::min(share, FreeShare(seen = soon));
    }
    return share;
  }
};

FollowCamera::Feeler FollowCamera::FeelerAt(const Vector3& from, float nearest, const Occluders* occluders) const {
  Feeler feeler{from,
                EyeRadius(*targetCamera),
                nearest,
                {.layers = wallHitLayerMask, .triggers = wallHitQueryTriggerInteraction},
                occluders};
  feeler.FitIn();
  return feeler;
}

// With a wall at its shoulder the target would cover what it faces: the camera looks past the other one, if there is
// more room, and comes back when there is enough.
float FollowCamera::ChooseShoulder(const Vector3& head, const Vector3& aside) {
  constexpr float COVERS = 0.75f;   // of the way aside: the target covers the middle of the view with less
  constexpr float MORE = 0.2f;      // of it: or the camera would go to and fro between two walls
  constexpr float PASSING = 0.25f;  // seconds: as long as it takes to go through a door
  constexpr float SECONDS = 0.15f;  // to change, roughly
  if (!enableWallHitSpring || aside.Magnitude() <= MIN_DISTANCE) return (shoulder_ = {}).side;
  const Feeler feeler = FeelerAt(head, 0, nullptr);
  const float free = feeler.FreeShare(aside * shoulder_.wanted);
  const float other = free < COVERS || shoulder_.wanted < 0 ? feeler.FreeShare(aside * -shoulder_.wanted) : 0;
  const bool isBetter = (free < COVERS && other > free + MORE) || (shoulder_.wanted < 0 && other >= 1);
  const float seconds = engine::App::Current().time.deltaTime;
  shoulder_.blocked = isBetter ? shoulder_.blocked + seconds : 0;
  if (shoulder_.blocked > PASSING) shoulder_.wanted = -shoulder_.wanted, shoulder_.blocked = 0;
  return shoulder_.side = engine::SmoothDamp(shoulder_.side, shoulder_.wanted, shoulder_.speed, SECONDS,
                                             std::numeric_limits<float>::infinity(), seconds);
}

Vector3 FollowCamera::GoAlong(const Vector3& from, const Vector3& way, float nearest, Reach& reach,
                              const Occluders* occluders) const {
  const float length = way.Magnitude();
  if (!enableWallHitSpring || length <= MIN_DISTANCE) {
    reach = {};
    return from + way;
  }
  const float seconds = engine::App::Current().time.deltaTime;
  const Vector3 walked = from - std::exchange(reach.from, from), before = std::exchange(reach.way, way);
  const Feeler feeler = FeelerAt(from, nearest, occluders);
  const float free = feeler.FreeShare(way, 0, true);
  float wanted = feeler.FreeShare(way);
  if (seconds > 0 && walked.Magnitude() < NEAR_SIGHT && Angle(before, way) < MAX_TURN) {
    const int frames = engine::RoundToInt(std::clamp(SECONDS_AHEAD / seconds, 1.0f, float{MAX_FRAMES_AHEAD}));
    wanted = std::min(wanted, feeler.FreeShareSoon(way, Quaternion::FromToRotation(before, way), walked, frames));
  }
  for (int ring = 1; ring < RINGS; ++ring) {
    const float off = static_cast<float>(ring) / RINGS;
    wanted = std::min(wanted, engine::Lerp(feeler.FreeShare(way, off * NEAR_SIGHT), 1, off * off));
  }
  reach.share = engine::SmoothDamp(reach.share, wanted, reach.speed, wanted < reach.share ? SECONDS_IN : SECONDS_OUT,
                                   std::numeric_limits<float>::infinity(), seconds);
  if (reach.share > free) reach.share = free, reach.speed = 0;
  return from + way * reach.share;
}

}  // namespace Kalvora
