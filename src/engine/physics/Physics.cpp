#include "engine/physics/Physics.h"

#include "engine/object/App.h"
#include "engine/physics/Dynamics.h"

namespace engine {

namespace {

struct Spaces {
  PhysicsSpace in3D{false}, in2D{true};
};

}  // namespace

PhysicsSpace& Physics3D() { return App::Current().Shared<Spaces>().in3D; }
PhysicsSpace& Physics2D() { return App::Current().Shared<Spaces>().in2D; }

PhysicsSpace::PhysicsSpace(bool is2D) : is2D_(is2D), dynamics_(std::make_unique<Dynamics>(*this)) {
  std::fill(std::begin(collides_), std::end(collides_), ~0u);
  App& app = App::Current();
  app.At(Stage::Physics).Add(nullptr, [this, &app] { Step(app.time.fixedDeltaTime); });
}

PhysicsSpace::~PhysicsSpace() = default;

void PhysicsSpace::SetLayersCollide(int a, int b, bool collide) {
  const auto set = [&](int from, int to) {
    const uint32_t bit = 1u << (to & 31);
    collides_[from & 31] = collide ? collides_[from & 31] | bit : collides_[from & 31] & ~bit;
  };
  set(a, b);
  set(b, a);
}

void PhysicsSpace::Step(float seconds) {
  dynamics_->Step(seconds);
  StepTriggers();
  for (auto& tree : trees_) tree.Tidy();
}

// ---------------------------------------------------------------- the colliders

void PhysicsSpace::Add(Collider& collider) {
  collider.serial_ = ++lastSerial_;
  collider.place_ = colliders_.size();
  colliders_.push_back({&collider, collider.gameObject, {}});
  collider.isBodyOld_ = true;
  MarkStale(collider);
}

void PhysicsSpace::Remove(Collider& collider) {
  dynamics_->Forget(collider);
  SetBody(collider, nullptr);
  if (collider.isStale_) std::erase(stale_, &collider);
  collider.isStale_ = false;
  if (collider.leaf_ >= 0) trees_[collider.tree_].Remove(collider.leaf_);
  collider.leaf_ = -1;
  if (collider.place_ < withTriggers_) SwapPlaces(collider.place_, --withTriggers_);
  SwapPlaces(collider.place_, colliders_.size() - 1);
  colliders_.pop_back();
  std::erase_if(contacts_, [&](const Contact& contact) { return contact.a == &collider || contact.b == &collider; });
}

void PhysicsSpace::SwapPlaces(size_t a, size_t b) {
  std::swap(colliders_[a], colliders_[b]);
  colliders_[a].collider->place_ = a;
  colliders_[b].collider->place_ = b;
}

void PhysicsSpace::Refresh() {
  for (Collider* collider : stale_) Refresh(*collider);
  stale_.clear();
}

void PhysicsSpace::Refresh(Collider& collider) {
  Shape shape = collider.CurrentShape();
  collider.isStale_ = false;
  // A character that only turns, as fighters do in each frame, is where it was, and those beside it can go on resting.
  const bool isSame = collider.leaf_ >= 0 && collider.hasMover_ && shape == collider.shape_;
  if (!isSame) {
    collider.shape_ = std::move(shape);
    ++collider.version_;
  }
  RefreshBody(collider);
  const LayerMask heard = colliders_[collider.place_].heard = HeardLayers(collider);
  const bool wasFirst = collider.place_ < withTriggers_, isFirst = collider.isTrigger || heard.value != 0;
  if (isFirst && !wasFirst) SwapPlaces(collider.place_, withTriggers_++);
  if (!isFirst && wasFirst) SwapPlaces(collider.place_, --withTriggers_);
  // What has once moved is likely to move again.
  const bool isMoving = collider.leaf_ >= 0 || collider.body_ || collider.hasMover_;
  const Tree tree = collider.isTrigger ? TRIGGERS : isMoving ? MOVING : STILL;
  if (collider.leaf_ >= 0) {
    if (collider.tree_ == tree) {
      if (!isSame) trees_[tree].Move(collider.leaf_, collider.shape_.bounds);
      return;
    }
    trees_[collider.tree_].Remove(collider.leaf_);
  }
  collider.tree_ = tree;
  collider.leaf_ = trees_[tree].Add(collider.shape_.bounds, &collider);
}

// Looks for its body only when that may be another one. Those on its own object say so themselves; those above change
// with its parents.
void PhysicsSpace::RefreshBody(Collider& collider) {
  const GameObject* object = collider.gameObject;
  const bool hasOnlyOwn = collider.body_ ? collider.body_->gameObject == object : !object->Parent();
  if (std::exchange(collider.isBodyOld_, false) || !hasOnlyOwn) SetBody(collider, collider.Body());
}

void PhysicsSpace::SetBody(Collider& collider, BaseRigidBody* body) {
  if (collider.body_ == body) return;
  if (collider.body_) std::erase(collider.body_->colliders_, &collider);
  collider.body_ = body;
  if (body) body->colliders_.push_back(&collider);
}

// ---------------------------------------------------------------- queries

bool PhysicsSpace::Accepts(const QueryFilter& filter, const Collider& collider) const {
  if (!filter.layers.Has(collider.gameObject->layer) || !collider.IsAlive()) return false;
  return !collider.isTrigger || filter.triggers == QueryTriggers::Include ||
         (filter.triggers == QueryTriggers::ProjectDefault && queriesHitTriggers);
}

// In 2D, the shape as it lies in the plane.
Shape PhysicsSpace::Flat(const Shape& shape) const {
  if (!is2D_) return shape;
  const Vector3 position = shape.pose.position.XY();
  if (shape.kind == Shape::Kind::Round) return Shape::Capsule(position, position + shape.extent.XY(), shape.radius);
  if (shape.kind == Shape::Kind::Box) return Shape::Box(position, shape.extent.XY(), shape.pose.rotation);
  return shape;
}

// Calls found(collider, hit) for what the shape meets within reach, which it may shorten.
template <class Found>
void PhysicsSpace::ForHits(const Shape& shape, Vector3 direction, float& reach, const QueryFilter& filter,
                           Found found) {
  constexpr float FURTHEST = 1e5f;  // beyond it the number format leaves nothing of a shape
  Refresh();
  if (is2D_) direction.z = 0;
  direction = direction.Normalized();
  reach = std::min(reach, FURTHEST);
  if (direction == Vector3::Zero() || !direction.IsFinite() || !shape.bounds.center.IsFinite() || !(reach >= 0)) return;
  const auto visit = [&](Collider* collider) {
    ShapeHit hit;
    if (Accepts(filter, *collider) && engine::Cast(shape, direction, reach, collider->shape_, hit))
      found(*collider, hit);
  };
  for (const auto& tree : trees_) tree.ForAlong(shape.bounds.center, direction, shape.bounds.Extents(), reach, visit);
}

bool PhysicsSpace::Raycast(const Vector3& origin, const Vector3& direction, float distance, PhysicsHit& hit,
                           const QueryFilter& filter) {
  return Cast(Shape::Point(origin), direction, distance, hit, filter);
}

size_t PhysicsSpace::RaycastAll(const Vector3& origin, const Vector3& direction, float distance,
                                std::span<PhysicsHit> hits, const QueryFilter& filter) {
  return CastAll(Shape::Point(origin), direction, distance, hits, filter);
}

bool PhysicsSpace::Cast(const Shape& shape, const Vector3& direction, float distance, PhysicsHit& hit,
                        const QueryFilter& filter) {
  Collider* nearest = nullptr;
  ShapeHit at;
  ForHits(Flat(shape), direction, distance, filter, [&](Collider& collider, const ShapeHit& each) {
    nearest = &collider;
    at = each;
    distance = each.distance;
  });
  if (nearest) hit = {at.point, at.normal, at.distance, nearest};
  return nearest != nullptr;
}

size_t PhysicsSpace::CastAll(const Shape& shape, const Vector3& direction, float distance, std::span<PhysicsHit> hits,
                             const QueryFilter& filter) {
  size_t count = 0;
  ForHits(Flat(shape), direction, distance, filter, [&](Collider& collider, const ShapeHit& each) {
    if (count < hits.size()) hits[count++] = {each.point, each.normal, each.distance, &collider};
  });
  return count;
}

size_t PhysicsSpace::LinecastAll(const Vector3& start, const Vector3& end, std::span<PhysicsHit> hits,
                                 const QueryFilter& filter) {
  const Shape point = Flat(Shape::Point(start));
  const Vector3 way = Flat(Shape::Point(end)).pose.position - point.pose.position;
  if (way != Vector3::Zero()) return CastAll(point, way, way.Magnitude(), hits, filter);
  Refresh();
  size_t count = 0;
  ForTouching(point.bounds, [&](Collider* collider) {
    if (count < hits.size() && Accepts(filter, *collider) && engine::Overlap(collider->shape_, point))
      hits[count++] = {point.pose.position, {}, 0, collider};
  });
  return count;
}

size_t PhysicsSpace::Overlap(const Shape& given, std::span<Ref<Collider>> found, const QueryFilter& filter) {
  Refresh();
  const Shape shape = Flat(given);
  size_t count = 0;
  ForTouching(shape.bounds, [&](Collider* collider) {
    if (count < found.size() && Accepts(filter, *collider) && engine::Overlap(collider->shape_, shape))
      found[count++] = collider;
  });
  return count;
}

}  // namespace engine
