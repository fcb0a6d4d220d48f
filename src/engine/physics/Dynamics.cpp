#include "engine/physics/Dynamics.h"

namespace engine {

// Values that came from a broken message or a division by zero must not reach a library: it would end the program over
// them.
static bool HasSoundValues(const BaseRigidBody& body) {
  constexpr float MAX_VALUE = 1e6f;
  const auto isSound = [](const Vector3& v) {
    return v.SqrMagnitude() < MAX_VALUE * MAX_VALUE;
  };  // false for "not a number"
  const Quaternion& r = body.transform->Rotation();
  return isSound(body.transform->Position()) && isSound(body.velocity) && isSound(body.angularVelocity) &&
         isSound({r.x, r.y, r.z}) && body.mass < MAX_VALUE;
}

void Dynamics::Step(float seconds) {
  space_.Refresh();
  std::vector<BaseRigidBody*> simulated;
  for (BaseRigidBody* body : space_.bodies_) {
    if (!body->IsAlive()) continue;
    if (body->isKinematic && body->velocity == Vector3::Zero() && body->angularVelocity == Vector3::Zero()) {
      Forget(*body);
      continue;
    }
    if (!body->isKinematic) ApplyForces(*body, space_.gravity, seconds);
    const bool isSound = HasSoundValues(*body);
    if (isSound && !body->isKinematic && Simulate(*body)) {
      simulated.push_back(body);
      continue;
    }
    Forget(*body);
    if (isSound) Fly(*body, seconds);
    else body->velocity = body->angularVelocity = {};
  }
  if (simulated.empty()) {
    obstacles_.clear();
    obstaclePlaces_.clear();
    return;
  }
  for (const BaseRigidBody* body : simulated) UseObstaclesNear(*body, seconds);
  MoveObstacles(seconds);
  simulation_->Step(seconds);
  for (BaseRigidBody* body : simulated) ReadBack(*body);
  TellContacts();
}

// ---------------------------------------------------------------- bodies

void Dynamics::ApplyForces(BaseRigidBody& body, const Vector3& gravity, float seconds) {
  if (body.velocity != Vector3::Zero() || body.angularVelocity != Vector3::Zero() || body.force_ != Vector3::Zero())
    body.isAsleep_ = false;
  if (!body.isAsleep_) {
    if (body.useGravity) body.velocity += gravity * (body.gravityScale * seconds);
    body.velocity += body.force_ * (seconds / std::max(body.mass, BaseRigidBody::MIN_MASS));
    body.velocity *= std::max(1 - body.drag * seconds, 0.0f);
    body.angularVelocity *= std::max(1 - body.angularDrag * seconds, 0.0f);
  }
  body.force_ = {};
  if (body.freezePosition) body.velocity = {};
  if (body.freezeRotation) body.angularVelocity = {};
}

void Dynamics::Fly(BaseRigidBody& body, float seconds) {
  Transform& transform = *body.transform;
  if (body.velocity != Vector3::Zero()) transform.SetPosition(transform.Position() + body.velocity * seconds);
  const float turn = body.angularVelocity.Magnitude();
  if (turn > 0)
    transform.SetRotation(Quaternion::AngleAxis(turn * seconds, body.angularVelocity) * transform.Rotation());
}

// The colliders that can be stopped, as the body sees them.
std::vector<BodyPart> Dynamics::PartsOf(const BaseRigidBody& body) {
  std::vector<BodyPart> parts;
  for (Collider* collider : body.colliders_) {
    if (collider->isTrigger || !collider->IsAlive()) continue;
    Shape::Pose pose;
    for (const GameObject* at = collider->gameObject; at != body.gameObject; at = at->Parent()) {
      const Transform& transform = at->transform;
      pose.position =
          transform.LocalPosition() + transform.LocalRotation() * Scale(transform.LocalScale(), pose.position);
      pose.rotation = transform.LocalRotation() * pose.rotation;
    }
    pose.position = Scale(body.transform->LossyScale(), pose.position);
    pose.scale = collider->transform->LossyScale();
    parts.push_back({collider, collider->MakeShape(pose)});
  }
  return parts;
}

bool Dynamics::Simulate(BaseRigidBody& body) {
  std::vector<BodyPart> parts = PartsOf(body);
  if (parts.empty()) return false;
  if (!simulation_) simulation_ = space_.is2D_ ? MakeSimulation2D() : MakeSimulation3D();
  Body& known = bodies_[&body];
  const Settings settings{body.mass, body.friction, body.bounciness, body.freezePosition, body.freezeRotation};
  if (!known.object || known.parts != parts || known.settings != settings) {
    known.object.reset();
    known.object = simulation_->Add(&body, parts, *body.transform);
    known.parts = std::move(parts);
    known.settings = settings;
  } else if (body.isPlaced_) {
    known.object->Place(body.transform->Position(), body.transform->Rotation());
  }
  known.object->SetMotion({body.velocity, body.angularVelocity, body.isAsleep_});
  return true;
}

void Dynamics::ReadBack(BaseRigidBody& body) const {
  const SimulatedObject& object = *bodies_.at(&body).object;
  const Motion motion = object.GetMotion();
  body.velocity = motion.velocity;
  body.angularVelocity = motion.angularVelocity;
  body.isAsleep_ = motion.isAsleep;
  if (!motion.isAsleep) {
    Vector3 position;
    Quaternion rotation;
    object.GetPlace(position, rotation);
    if (space_.is2D_) position.z = body.transform->Position().z;
    body.transform->SetPosition(position);
    if (!body.freezeRotation) body.transform->SetRotation(rotation);
  }
  (void)body.transform->Position();  // or it wouldn't be told of the next change
  body.isPlaced_ = false;
}

// ---------------------------------------------------------------- what may stop them

void Dynamics::UseObstaclesNear(const BaseRigidBody& body, float seconds) {
  constexpr float MARGIN = 0.2f;
  const std::vector<BodyPart>& parts = bodies_.at(&body).parts;
  Bounds near = parts[0].collider->shape_.bounds;
  for (const BodyPart& part : parts) near.Encapsulate(part.collider->shape_.bounds);
  near.Encapsulate(Bounds{near.center + body.velocity * seconds, near.size});
  near.size += Vector3::One() * (2 * MARGIN);
  space_.ForTouching(near, [&](Collider* collider) {
    if (collider->isTrigger || !collider->IsAlive() || (collider->body_ && bodies_.contains(collider->body_))) return;
    const auto [place, isNew] = obstaclePlaces_.try_emplace(collider, obstacles_.size());
    if (isNew) obstacles_.push_back({collider, 0, {}, nullptr});
    obstacles_[place->second].stepsUnused = 0;
  });
}

void Dynamics::MoveObstacles(float seconds) {
  constexpr int KEPT = 50;  // steps, so that one a body bounces on isn't made again for each jump
  for (size_t i = 0; i < obstacles_.size();) {
    Obstacle& obstacle = obstacles_[i];
    Collider& collider = *obstacle.collider;
    if (obstacle.stepsUnused++ > KEPT || collider.isTrigger || (collider.body_ && bodies_.contains(collider.body_))) {
      Forget(collider);
      continue;
    }
    ++i;
    if (obstacle.object && obstacle.version == collider.version_) continue;
    obstacle.version = collider.version_;
    const Transform& transform = *collider.transform;
    BodyPart part{&collider, collider.MakeShape({{}, {}, transform.LossyScale()})};
    if (obstacle.object && obstacle.part == part) {
      obstacle.object->MoveTo(transform.Position(), transform.Rotation(), seconds);
      continue;
    }
    obstacle.object.reset();
    obstacle.object = simulation_->Add(nullptr, {&part, 1}, transform);
    obstacle.part = std::move(part);
  }
}

void Dynamics::Forget(Collider& collider) {
  const auto place = obstaclePlaces_.find(&collider);
  if (place == obstaclePlaces_.end()) return;
  WakeNear(collider.shape_.bounds);
  obstaclePlaces_[obstacles_.back().collider] = place->second;
  std::swap(obstacles_[place->second], obstacles_.back());
  obstacles_.pop_back();
  obstaclePlaces_.erase(&collider);
}

void Dynamics::Forget(BaseRigidBody& body) {
  if (bodies_.empty() || !bodies_.erase(&body)) return;
  for (const Collider* collider : body.colliders_) WakeNear(collider->shape_.bounds);
}

// What has rested on something that is gone must find out.
void Dynamics::WakeNear(const Bounds& bounds) {
  const Bounds around{bounds.center, bounds.size + Vector3::One() * 0.2f};
  for (BaseRigidBody* body : space_.bodies_)
    for (const Collider* collider : body->colliders_)
      if (collider->shape_.bounds.Intersects(around)) body->isAsleep_ = false;
}

void Dynamics::TellContacts() const {
  std::vector<SimulatedContact> contacts;
  simulation_->AddContacts(contacts);
  const auto tell = [](Collider& self, Collider& other, const SimulatedContact& contact, float side) {
    if (self.body_ && self.IsAlive() && other.IsAlive())
      self.body_->onContact.Raise({other, contact.point, contact.normal * side, contact.impulse * side});
  };
  for (const SimulatedContact& contact : contacts) {
    tell(*contact.a, *contact.b, contact, 1);
    tell(*contact.b, *contact.a, contact, -1);
  }
}

}  // namespace engine
