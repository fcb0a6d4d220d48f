// Asks what is where. There are two worlds, one for 3D and one for 2D games; the same questions serve both. In 2D only
// x and y count.
//
//   PhysicsHit hit;
//   if (Physics3D().Raycast(eye, forward, 100, hit, {.layers = walls, .triggers = QueryTriggers::Ignore})) ...
//   if (Physics3D().Cast(Shape::Sphere(eye, 0.5f), forward, 100, hit)) ...
//
//   PhysicsHit hits[50];
//   const size_t count = Physics3D().RaycastAll(eye, forward, 100, hits);
//
// Answers hold for every transform written before, also in the same call. Bodies move, and triggers tell what they
// notice, in each fixed step after the components' FixedUpdate; so what is moved only for a query and put back is never
// noticed.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/object/GameObject.h"
#include "engine/object/Layers.h"
#include "engine/physics/BoundsTree.h"
#include "engine/physics/Collider.h"

namespace engine {

enum class QueryTriggers : uint8_t { ProjectDefault, Ignore, Include };

struct QueryFilter {
  LayerMask layers{LayerMask::ALL};
  QueryTriggers triggers = QueryTriggers::ProjectDefault;
};

struct PhysicsHit {
  Vector3 point, normal;
  float distance = 0;
  Ref<Collider> collider;
  GameObject* Object() const { return collider ? collider->gameObject : nullptr; }
};

class Dynamics;

class PhysicsSpace {
 public:
  explicit PhysicsSpace(bool is2D);
  ~PhysicsSpace();
  PhysicsSpace(const PhysicsSpace&) = delete;

  // ---- What a ray or a moving shape meets: the nearest, or everything in no special order, as much as fits. It
  // doesn't meet what it touches at the start. The direction may have any length; distances are the world's.
  bool Raycast(const Vector3& origin, const Vector3& direction, float distance, PhysicsHit& hit,
               const QueryFilter& filter = {});
  size_t RaycastAll(const Vector3& origin, const Vector3& direction, float distance, std::span<PhysicsHit> hits,
                    const QueryFilter& filter = {});
  bool Cast(const Shape& shape, const Vector3& direction, float distance, PhysicsHit& hit,
            const QueryFilter& filter = {});
  size_t CastAll(const Shape& shape, const Vector3& direction, float distance, std::span<PhysicsHit> hits,
                 const QueryFilter& filter = {});
  // From point to point. A line of no length finds what lies there.
  size_t LinecastAll(const Vector3& start, const Vector3& end, std::span<PhysicsHit> hits,
                     const QueryFilter& filter = {});

  // ---- What a shape touches where it is, as much as fits.
  size_t Overlap(const Shape& shape, std::span<Ref<Collider>> found, const QueryFilter& filter = {});

  // ---- Rules
  Vector3 gravity{0, -9.81f, 0};
  bool queriesHitTriggers = true;  // the project's default
  bool LayersCollide(int a, int b) const { return collides_[a & 31] >> (b & 31) & 1; }
  void SetLayersCollide(int a, int b, bool collide);  // at first all do; triggers obey too

 private:
  friend class BaseRigidBody;
  friend class Collider;
  friend class Dynamics;
  friend class NearbyColliders;
  struct Contact {
    uint64_t order;
    Collider *a, *b;
  };

  void Step(float seconds);  // one fixed step: bodies, then triggers

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void SwapPlaces(size_t a, size_t b);
  void MarkStale(Collider& collider) {
    if (collider.isStale_) return;
    collider.isStale_ = true;
    stale_.push_back(&collider);
  }
  void Refresh();  // brings what has moved up to date
  void Refresh(Collider& collider);
  void RefreshBody(Collider& collider);
  static void SetBody(Collider& collider, BaseRigidBody* body);

  bool Accepts(const QueryFilter& filter, const Collider& collider) const;
  Shape Flat(const Shape& shape) const;
  template <class Visit>
  void ForTouching(const Bounds& bounds, Visit visit) const {
    for (const auto& tree : trees_) tree.ForTouching(bounds, visit);
  }
  template <class Visit>
  void ForSolidTouching(const Bounds& bounds, Visit visit) const {
    trees_[STILL].ForTouching(bounds, visit);
    trees_[MOVING].ForTouching(bounds, visit);
  }
  template <class Found>
  void ForHits(const Shape& shape, Vector3 direction, float& reach, const QueryFilter& filter, Found found);

  // ---- triggers (Physics_Triggers.cpp)
  void StepTriggers();
  static LayerMask HeardLayers(const Collider& collider);
  void FindContacts(std::vector<Contact>& found) const;
  bool MayTell(const Collider& a, const Collider& b) const;
  static void Tell(const Contact& contact, void (Component::*call)(Collider&), const char* name);

  const bool is2D_;
  uint32_t collides_[32];
  struct Listed {
    Collider* collider;
    const GameObject* object;  // its own
    LayerMask heard;           // the layers of which triggers tell the components beside it
  };
  std::vector<Listed> colliders_;  // all that are enabled. First triggers and what is told of them, then walls
  std::vector<Collider*> stale_;
  std::vector<BaseRigidBody*> bodies_;
  std::unique_ptr<Dynamics> dynamics_;
  enum Tree : uint8_t { STILL, MOVING, TRIGGERS };  // characters look among what is solid alone
  BoundsTree<Collider*> trees_[3];
  std::vector<Contact> contacts_, newContacts_;  // of triggers, in order
  uint32_t lastSerial_ = 0;
  uint32_t withTriggers_ = 0;  // so many come first
};

PhysicsSpace& Physics3D();
PhysicsSpace& Physics2D();

}  // namespace engine
