// 200 characters with 5 hit boxes each are put back to a past pose, hit by one ray, and restored. Against a plain loop
// that computes the same poses and tests the ray against every box.
#include <vector>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"

using namespace engine;

namespace {

constexpr int CHARACTERS = 200, BOXES = 5;
constexpr Vector3 SIZE{0.5f, 0.4f, 0.4f};

struct HitBox {
  Transform* transform;
  Vector3 localPosition;
  Quaternion localRotation;
  struct {
    Vector3 position;
    Quaternion rotation;
  } before, after;  // two past moments
};

bool HitsBox(const Ray& ray, const Vector3& position, const Quaternion& rotation, float& distance) {
  const Quaternion back = rotation.Inverse();
  const Vector3 origin = back * (ray.origin - position), way = back * ray.direction;
  float from = 0, to = distance;
  for (size_t i = 0; i < 3; ++i) {
    const float a = (-SIZE[i] / 2 - origin[i]) / way[i], b = (SIZE[i] / 2 - origin[i]) / way[i];
    from = std::max(from, std::min(a, b));
    to = std::min(to, std::max(a, b));
  }
  if (from > to) return false;
  distance = from;
  return true;
}

const Benchmark rewind("rewind", [] {
  App app;
  Random random(1);
  const auto spread = [&](float reach) { return Vector3{random.Range(-reach, reach), 0, random.Range(-reach, reach)}; };
  std::vector<HitBox> hitBoxes;
  for (int i = 0; i < CHARACTERS; ++i) {
    GameObject& character = CreateObject("Character");
    character.transform.SetPose(spread(50), Quaternion::Euler(0, random.Range(0.0f, 360.0f), 0));
    const Vector3 walked = spread(1);
    for (int j = 0; j < BOXES; ++j) {
      GameObject& part = CreateObject("HitBox", &character);
      part.transform.SetLocalPosition({0, 0.2f + 0.4f * static_cast<float>(j), 0});
      auto& box = part.AddComponent<BoxCollider>();
      box.SetSize(SIZE);
      box.SetTrigger(true);
      part.AddComponent<RigidBody>().isKinematic = true;
      const Vector3 here = part.transform.Position();
      const Quaternion turn = part.transform.Rotation();
      hitBoxes.push_back({&part.transform,
                          part.transform.LocalPosition(),
                          part.transform.LocalRotation(),
                          {here - walked, Quaternion::Euler(0, 20, 0) * turn},
                          {here - walked * 0.5f, Quaternion::Euler(0, 10, 0) * turn}});
    }
  }
  app.Step(0.02);

  const Ray ray{{-60, 1, 0.3f}, Vector3{1, 0.001f, 0.01f}.Normalized()};
  size_t hitOurs = 0, hitPlain = 0;
  const Pair times = Measure(
      [&] {
        for (const HitBox& box : hitBoxes)
          box.transform->SetPose(Lerp(box.before.position, box.after.position, 0.3f),
                                 Slerp(box.before.rotation, box.after.rotation, 0.3f));
        static PhysicsHit hits[512];
        hitOurs = Physics3D().RaycastAll(ray.origin, ray.direction, 120, hits);
        for (const HitBox& box : hitBoxes) {
          box.transform->SetLocalPosition(box.localPosition);
          box.transform->SetLocalRotation(box.localRotation);
        }
      },
      [&] {
        hitPlain = 0;
        for (const HitBox& box : hitBoxes) {
          float distance = 120;
          hitPlain += HitsBox(ray, Lerp(box.before.position, box.after.position, 0.3f),
                              Slerp(box.before.rotation, box.after.rotation, 0.3f), distance);
        }
        Keep(hitPlain);
      });
  Report("rewind", times, "µs");
  if (hitOurs != hitPlain) std::printf("rewind: %zu hits are not %zu!\n", hitOurs, hitPlain);
});

}  // namespace
