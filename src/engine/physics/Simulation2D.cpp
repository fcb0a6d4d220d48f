#include <box2d/box2d.h>

#include "engine/physics/Physics.h"
#include "engine/physics/ShapeParts.h"
#include "engine/physics/Simulation.h"

namespace engine {

namespace {

b2Vec2 ToBox2D(const Vector3& v) { return {v.x, v.y}; }
Vector3 FromBox2D(const b2Vec2& v) { return {v.x, v.y}; }
float AngleOf(const Quaternion& rotation) {
  const Vector3 right = rotation * Vector3::Right();
  return std::atan2(right.y, right.x);
}

class Box2DObject final : public SimulatedObject {
 public:
  Box2DObject(b2World& world, const BaseRigidBody* body, std::span<const BodyPart> parts, const Transform& transform) {
    // Far from its body's origin a small shape has no inertia left, which Box2D doesn't forgive.
    Bounds whole = parts[0].shape.bounds;
    for (const BodyPart& part : parts) whole.Encapsulate(part.shape.bounds);
    middle_ = whole.center.XY();
    b2BodyDef definition;
    definition.type = !body ? b2_staticBody : body->freezePosition ? b2_kinematicBody : b2_dynamicBody;
    definition.position = ToBox2D(transform.Position() + transform.Rotation() * middle_);
    definition.angle = AngleOf(transform.Rotation());
    definition.fixedRotation = body && body->freezeRotation;
    body_ = world.CreateBody(&definition);
    for (const BodyPart& part : parts) AddFixtures(part, body);
    if (definition.type != b2_dynamicBody) return;
    b2MassData mass;
    body_->GetMassData(&mass);
    const float factor = std::max(body->mass, 1e-3f) / std::max(mass.mass, 1e-9f);
    mass.mass *= factor;
    mass.I *= factor;
    body_->SetMassData(&mass);
  }
  ~Box2DObject() override { body_->GetWorld()->DestroyBody(body_); }

  void Place(const Vector3& position, const Quaternion& rotation) override {
    body_->SetTransform(ToBox2D(position + rotation * middle_), AngleOf(rotation));
  }
  void GetPlace(Vector3& position, Quaternion& rotation) const override {
    rotation = Quaternion::AngleAxis(body_->GetAngle() * RAD_TO_DEG, Vector3::Forward());
    position = FromBox2D(body_->GetPosition()) - rotation * middle_;
  }

  void SetMotion(const Motion& motion) override {
    if (motion.isAsleep == body_->IsAwake()) body_->SetAwake(!motion.isAsleep);
    if (motion.isAsleep) return;
    // As a push, because setting a velocity would keep it from ever falling asleep.
    const float turn = motion.angularVelocity.z * DEG_TO_RAD - body_->GetAngularVelocity();
    const float inertia = body_->GetInertia() - body_->GetMass() * body_->GetLocalCenter().LengthSquared();
    body_->ApplyLinearImpulseToCenter(body_->GetMass() * (ToBox2D(motion.velocity) - body_->GetLinearVelocity()),
                                      false);
    body_->ApplyAngularImpulse(inertia * turn, false);
  }
  Motion GetMotion() const override {
    return {FromBox2D(body_->GetLinearVelocity()), {0, 0, body_->GetAngularVelocity() * RAD_TO_DEG}, !body_->IsAwake()};
  }

  void MoveTo(const Vector3& position, const Quaternion& rotation, float seconds) override {
    constexpr float MAX_PUSH = 0.5f;  // a longer way is a jump
    const b2Vec2 way = ToBox2D(position + rotation * middle_) - body_->GetPosition();
    const float turn = std::remainder(AngleOf(rotation) - body_->GetAngle(), 2 * PI);
    body_->SetType(b2_kinematicBody);
    body_->SetAwake(true);
    if (way.Length() > MAX_PUSH) return Place(position, rotation);
    body_->SetLinearVelocity((1 / seconds) * way);
    body_->SetAngularVelocity(turn / seconds);
  }

 private:
  void AddFixtures(const BodyPart& part, const BaseRigidBody* body) {
    b2FixtureDef definition;
    definition.density = 1;
    definition.friction = body ? body->friction : 1;
    definition.restitution = body ? body->bounciness : 1;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(part.collider);
    ForParts(part.shape, {}, [&](std::span<const Vector3> corners, float radius) {
      b2CircleShape circle;
      b2PolygonShape polygon;
      if (part.shape.kind == Shape::Kind::Round) {
        circle.m_p = ToBox2D(corners[0] - middle_);
        circle.m_radius = radius;
        definition.shape = &circle;
      } else {
        const std::vector<b2Vec2> points = SoundPolygon(corners);
        if (points.empty()) return false;
        polygon.Set(points.data(), static_cast<int32>(points.size()));
        definition.shape = &polygon;
      }
      body_->CreateFixture(&definition);
      return false;
    });
  }

  // Without double corners; nothing when it has no area to speak of, which Box2D doesn't forgive either.
  std::vector<b2Vec2> SoundPolygon(std::span<const Vector3> corners) const {
    constexpr float SAME = b2_linearSlop, MIN_AREA = 1e-5f;
    std::vector<b2Vec2> points;
    for (const Vector3& corner : corners) {
      const b2Vec2 point = ToBox2D(corner - middle_);
      if (std::none_of(points.begin(), points.end(),
                       [&](const b2Vec2& other) { return b2Distance(point, other) < SAME; }))
        points.push_back(point);
    }
    float area = 0;  // of the largest triangle in it: they may stand in any order
    for (const b2Vec2& a : points)
      for (const b2Vec2& b : points) area = std::max(area, b2Cross(a - points[0], b - points[0]) / 2);
    if (area < MIN_AREA || points.size() > b2_maxPolygonVertices) points.clear();
    return points;
  }

  b2Body* body_;
  Vector3 middle_;  // of its parts, which is where Box2D has its origin
};

Collider& ColliderOf(const b2Fixture* fixture) {
  return *reinterpret_cast<Collider*>(const_cast<b2Fixture*>(fixture)->GetUserData().pointer);
}

class Simulation2D final : public Simulation, b2ContactListener {
 public:
  Simulation2D() { world_.SetContactListener(this); }

  std::unique_ptr<SimulatedObject> Add(const BaseRigidBody* body, std::span<const BodyPart> parts,
                                       const Transform& transform) override {
    return std::make_unique<Box2DObject>(world_, body, parts, transform);
  }
  void Step(float seconds) override {
    contacts_.clear();
    world_.Step(seconds, 8, 3);
    for (b2Body* body = world_.GetBodyList(); body; body = body->GetNext())
      if (body->GetType() == b2_kinematicBody) body->SetAwake(false);  // obstacles have arrived
  }
  void AddContacts(std::vector<SimulatedContact>& contacts) const override {
    contacts.insert(contacts.end(), contacts_.begin(), contacts_.end());
  }

 private:
  void PreSolve(b2Contact* contact, const b2Manifold*) override {
    const b2Fixture &a = *contact->GetFixtureA(), &b = *contact->GetFixtureB();
    const int layerA = ColliderOf(&a).gameObject->layer, layerB = ColliderOf(&b).gameObject->layer;
    if (!Physics2D().LayersCollide(layerA, layerB)) return contact->SetEnabled(false);
    // An obstacle has 1 for both, so it is the body's that count against it.
    contact->SetFriction(a.GetFriction() * b.GetFriction());
    contact->SetRestitution(a.GetRestitution() * b.GetRestitution());
  }
  void PostSolve(b2Contact* contact, const b2ContactImpulse* impulse) override {
    float push = 0;
    for (int i = 0; i < impulse->count; ++i) push += impulse->normalImpulses[i];
    if (push <= 0) return;
    b2WorldManifold where;
    contact->GetWorldManifold(&where);
    const Vector3 normal = -FromBox2D(where.normal);  // Box2D's points from A to B
    contacts_.push_back({&ColliderOf(contact->GetFixtureA()), &ColliderOf(contact->GetFixtureB()),
                         FromBox2D(where.points[0]), normal, normal * push});
  }

  b2World world_{{0, 0}};
  std::vector<SimulatedContact> contacts_;
};

}  // namespace

std::unique_ptr<Simulation> MakeSimulation2D() { return std::make_unique<Simulation2D>(); }

}  // namespace engine
