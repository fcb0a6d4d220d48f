#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <btBulletDynamicsCommon.h>

#include "engine/physics/Physics.h"
#include "engine/physics/ShapeParts.h"
#include "engine/physics/Simulation.h"

namespace engine {

namespace {

btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btTransform ToBullet(const Vector3& position, const Quaternion& r) {
  return btTransform(btQuaternion(r.x, r.y, r.z, r.w), ToBullet(position));
}

// Lets Bullet ask our own surfaces for their triangles, so that nothing is stored twice.
class BulletSurface final : public btConcaveShape {
 public:
  explicit BulletSurface(const Shape& shape) : shape_(shape) {
    m_shapeType = TERRAIN_SHAPE_PROXYTYPE;
    m_collisionMargin = 0;
  }
  void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override {
    // A copy: Bullet may ask for other triangles in between.
    const std::span<const Vector3> near =
        TrianglesWithin(shape_, Bounds::FromMinMax(FromBullet(low), FromBullet(high)));
    const std::vector<Vector3> corners(near.begin(), near.end());
    for (size_t i = 0; i < corners.size(); i += 3) {
      btVector3 triangle[] = {ToBullet(corners[i]), ToBullet(corners[i + 1]), ToBullet(corners[i + 2])};
      callback->processTriangle(triangle, 0, static_cast<int>(i / 3));
    }
  }
  void getAabb(const btTransform& at, btVector3& low, btVector3& high) const override {
    btTransformAabb(ToBullet(shape_.bounds.Min()), ToBullet(shape_.bounds.Max()), 0, at, low, high);
  }
  void setLocalScaling(const btVector3&) override {}
  const btVector3& getLocalScaling() const override { return scale_; }
  void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
  const char* getName() const override { return "surface"; }

 private:
  Shape shape_;
  btVector3 scale_{1, 1, 1};
};

// The shape of a part and where it stands in the body.
std::unique_ptr<btCollisionShape> MakeShape(const Shape& shape, bool isBody, btTransform& at) {
  at = btTransform::getIdentity();
  switch (shape.kind) {
    case Shape::Kind::Round: {
      const float length = shape.extent.Magnitude();
      at = ToBullet(shape.bounds.center,
                    length > 0 ? Quaternion::FromToRotation(Vector3::Up(), shape.extent) : Quaternion{});
      if (length == 0) return std::make_unique<btSphereShape>(shape.radius);
      return std::make_unique<btCapsuleShape>(shape.radius, length);
    }
    case Shape::Kind::Box: {
      at = ToBullet(shape.pose.position, shape.pose.rotation);
      auto box = std::make_unique<btBoxShape>(ToBullet(shape.extent));
      box->setSafeMargin(ToBullet(shape.extent));
      return box;
    }
    case Shape::Kind::Polygons:
      return std::make_unique<btEmptyShape>();
    case Shape::Kind::Surface: {
      if (!isBody) return std::make_unique<BulletSurface>(shape);
      const std::span<const Vector3> corners = TrianglesWithin(shape, shape.bounds);
      if (corners.empty()) return std::make_unique<btEmptyShape>();  // a hull of nothing would end the program
      auto hull = std::make_unique<btConvexHullShape>();
      for (const Vector3& corner : corners) hull->addPoint(ToBullet(corner), false);
      hull->optimizeConvexHull();
      hull->recalcLocalAabb();
      return hull;
    }
  }
  return nullptr;
}

class Simulation3D;

class BulletObject final : public SimulatedObject {
 public:
  BulletObject(btDiscreteDynamicsWorld& world, const BaseRigidBody* body, std::span<const BodyPart> given,
               const Transform& transform)
      : world_(world), isObstacle(!body) {
    // Bodies turn about the middle of their colliders.
    if (body) {
      Bounds whole = given[0].shape.bounds;
      for (const BodyPart& part : given) whole.Encapsulate(part.shape.bounds);
      middle_ = whole.center;
    }
    btTransform at;
    for (const BodyPart& part : given) {
      shapes_.push_back(MakeShape(part.shape, body != nullptr, at));
      colliders.push_back(part.collider);
      at.setOrigin(at.getOrigin() - ToBullet(middle_));
      whole_.addChildShape(at, shapes_.back().get());
    }
    // Only a shape that is not put together can be swept.
    const bool isSingle =
        shapes_.size() == 1 && at.getOrigin().length2() < 1e-6f && at.getRotation().getAngle() < 1e-3f;
    btCollisionShape& shape = isSingle ? *shapes_[0] : whole_;
    btVector3 inertia(0, 0, 0);
    const float mass = body ? std::max(body->mass, 1e-3f) : 0;
    if (body) shape.calculateLocalInertia(mass, inertia);
    btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, &shape, inertia);
    info.m_startWorldTransform = ToBullet(transform.Position() + transform.Rotation() * middle_, transform.Rotation());
    // Bullet multiplies these of both sides; so it is the body's that count against an obstacle.
    info.m_friction = body ? body->friction : 1;
    info.m_restitution = body ? body->bounciness : 1;
    body_ = std::make_unique<btRigidBody>(info);
    body_->setUserPointer(this);
    if (body) {
      if (body->freezePosition) body_->setLinearFactor({0, 0, 0});
      if (body->freezeRotation) body_->setAngularFactor({0, 0, 0});
      // So fast that it would leave its own place in one step, it is swept instead.
      btVector3 low, high;
      shape.getAabb(btTransform::getIdentity(), low, high);
      const btVector3 size = high - low;
      const float thinnest = size[size.minAxis()];
      body_->setCcdMotionThreshold(thinnest / 2);
      body_->setCcdSweptSphereRadius(thinnest / 4);
    } else {
      body_->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
      body_->forceActivationState(ISLAND_SLEEPING);
    }
    world_.addRigidBody(body_.get());
  }
  ~BulletObject() override { world_.removeRigidBody(body_.get()); }

  void Place(const Vector3& position, const Quaternion& rotation) override {
    const btTransform at = ToBullet(position + rotation * middle_, rotation);
    body_->setWorldTransform(at);
    body_->setInterpolationWorldTransform(at);
  }
  void GetPlace(Vector3& position, Quaternion& rotation) const override {
    const btQuaternion r = body_->getWorldTransform().getRotation();
    rotation = Quaternion{r.x(), r.y(), r.z(), r.w()}.Normalized();
    position = FromBullet(body_->getWorldTransform().getOrigin()) - rotation * middle_;
  }

  void SetMotion(const Motion& motion) override {
    body_->setLinearVelocity(ToBullet(motion.velocity));
    body_->setAngularVelocity(ToBullet(motion.angularVelocity * DEG_TO_RAD));
    if (motion.isAsleep) body_->forceActivationState(ISLAND_SLEEPING);
    else if (!body_->isActive()) body_->activate(true);
  }
  Motion GetMotion() const override {
    return {FromBullet(body_->getLinearVelocity()), FromBullet(body_->getAngularVelocity()) * RAD_TO_DEG,
            !body_->isActive()};
  }

  void MoveTo(const Vector3& position, const Quaternion& rotation, float /*seconds*/) override {
    body_->setWorldTransform(ToBullet(position, rotation));  // Bullet takes its velocity from the way
    body_->forceActivationState(ACTIVE_TAG);
    hasMoved_ = true;
  }

  // An obstacle is awake for one step after its last move, in which it comes to rest.
  void Rest() {
    if (!isObstacle || !body_->isActive()) return;
    if (!hasMoved_) body_->forceActivationState(ISLAND_SLEEPING);
    hasMoved_ = false;
  }

 private:
  btDiscreteDynamicsWorld& world_;
  std::vector<std::unique_ptr<btCollisionShape>> shapes_;
  btCompoundShape whole_;
  std::unique_ptr<btRigidBody> body_;
  Vector3 middle_;
  bool hasMoved_ = false;

 public:
  const bool isObstacle;
  std::vector<Collider*> colliders;
};

BulletObject& ObjectOf(const void* object) {
  return *static_cast<BulletObject*>(static_cast<const btCollisionObject*>(object)->getUserPointer());
}

class Simulation3D final : public Simulation {
 public:
  Simulation3D() {
    world_.setGravity({0, 0, 0});
    world_.setForceUpdateAllAabbs(false);
    world_.getPairCache()->setOverlapFilterCallback(&filter_);
    dispatcher_.setNearCallback(
        [](btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
          const GameObject &a = *ObjectOf(pair.m_pProxy0->m_clientObject).colliders[0]->gameObject,
                           &b = *ObjectOf(pair.m_pProxy1->m_clientObject).colliders[0]->gameObject;
          if (Physics3D().LayersCollide(a.layer, b.layer))
            btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
        });
  }

  std::unique_ptr<SimulatedObject> Add(const BaseRigidBody* body, std::span<const BodyPart> parts,
                                       const Transform& transform) override {
    return std::make_unique<BulletObject>(world_, body, parts, transform);
  }

  void Step(float seconds) override {
    world_.stepSimulation(seconds, 0);
    const btCollisionObjectArray& objects = world_.getCollisionObjectArray();
    for (int i = 0; i < objects.size(); ++i) ObjectOf(objects[i]).Rest();
  }

  void AddContacts(std::vector<SimulatedContact>& contacts) const override {
    for (int i = 0; i < dispatcher_.getNumManifolds(); ++i) {
      const btPersistentManifold& manifold =
          *const_cast<btCollisionDispatcher&>(dispatcher_).getManifoldByIndexInternal(i);
      SimulatedContact contact{nullptr, nullptr, {}, {}, {}};
      for (int j = 0; j < manifold.getNumContacts(); ++j) {
        const btManifoldPoint& point = manifold.getContactPoint(j);
        if (point.getAppliedImpulse() <= 0) continue;
        const auto collider = [](const void* object, int part) {
          const std::vector<Collider*>& colliders = ObjectOf(object).colliders;
          return colliders[part >= 0 && static_cast<size_t>(part) < colliders.size() ? static_cast<size_t>(part) : 0];
        };
        contact.a = collider(manifold.getBody0(), point.m_index0);
        contact.b = collider(manifold.getBody1(), point.m_index1);
        contact.point = FromBullet(point.getPositionWorldOnB());
        contact.normal = FromBullet(point.m_normalWorldOnB);
        contact.impulse += contact.normal * point.getAppliedImpulse();
      }
      if (contact.a) contacts.push_back(contact);
    }
  }

 private:
  // Obstacles never meet each other.
  struct Filter final : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
      return !ObjectOf(a->m_clientObject).isObstacle || !ObjectOf(b->m_clientObject).isObstacle;
    }
  };
  Filter filter_;
  btDefaultCollisionConfiguration configuration_;
  btCollisionDispatcher dispatcher_{&configuration_};
  btDbvtBroadphase broadphase_;
  btSequentialImpulseConstraintSolver solver_;
  btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};
};

}  // namespace

std::unique_ptr<Simulation> MakeSimulation3D() { return std::make_unique<Simulation3D>(); }

}  // namespace engine
