#include "engine/base/Log.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"

namespace engine {

// What any component on the collider's object, or beside its body, wants to hear.
static uint8_t Hears(const Collider& collider, const BaseRigidBody* body) {
  return static_cast<uint8_t>(collider.gameObject->FrameCalls() | (body ? body->gameObject->FrameCalls() : 0));
}

bool PhysicsSpace::MayTell(const Collider& a, const Collider& b) const {
  if (!a.isTrigger && !b.isTrigger) return false;
  if (!a.body_ && !b.body_ && !a.hasMover_ && !b.hasMover_) return false;
  if (!a.IsAlive() || !b.IsAlive() || !LayersCollide(a.gameObject->layer, b.gameObject->layer)) return false;
  if (a.body_ && a.body_ == b.body_) return false;
  return !a.gameObject->IsChildOf(*b.gameObject) &&
         !b.gameObject->IsChildOf(*a.gameObject);  // a character and its hit boxes
}

LayerMask PhysicsSpace::HeardLayers(const Collider& collider) {
  if (!(Hears(collider, collider.body_) & CALL_TRIGGER)) return {};
  return collider.hasMover_ ? static_cast<const CapsuleCollider&>(collider).HeardLayers() : LayerMask{LayerMask::ALL};
}

// Colliders whose components listen to every layer search for contacts. Those that listen to few layers don't: the
// colliders on these layers search instead, which are triggers unless a trigger listens so. Of two that search, the
// earlier one finds the contact.
void PhysicsSpace::FindContacts(std::vector<Contact>& found) const {
  found.clear();
  LayerMask sought, soughtByTriggers;
  const std::span first(colliders_.data(), withTriggers_);
  for (const Listed& each : first)
    if (each.heard.value != LayerMask::ALL)
      (each.collider->isTrigger ? soughtByTriggers : sought).value |= each.heard.value;
  sought.value |= soughtByTriggers.value;
  const auto looks = [&](const Listed& each) {
    const LayerMask by = each.collider->isTrigger ? sought : soughtByTriggers;
    return each.heard.value == LayerMask::ALL || by.Has(each.object->layer);
  };
  for (const Listed& self : soughtByTriggers.value != 0 ? std::span(colliders_) : first) {
    if (!looks(self)) continue;
    Collider* collider = self.collider;
    ForTouching(collider->shape_.bounds, [&](Collider* other) {
      const Listed& met = colliders_[other->place_];
      const bool isEarlier = collider->serial_ < other->serial_;
      if (!isEarlier && looks(met)) return;
      if (!self.heard.Has(met.object->layer) && !met.heard.Has(self.object->layer)) return;
      if (!MayTell(*collider, *other) || !engine::Overlap(collider->shape_, other->shape_)) return;
      Collider *first = isEarlier ? collider : other, *second = isEarlier ? other : collider;
      found.push_back({uint64_t{first->serial_} << 32 | second->serial_, first, second});
    });
  }
  std::sort(found.begin(), found.end(), [](const Contact& a, const Contact& b) { return a.order < b.order; });
}

void PhysicsSpace::StepTriggers() {
  Refresh();
  FindContacts(newContacts_);
  std::vector<Contact> entered, left;
  const auto isBefore = [](const Contact& a, const Contact& b) { return a.order < b.order; };
  std::set_difference(newContacts_.begin(), newContacts_.end(), contacts_.begin(), contacts_.end(),
                      std::back_inserter(entered), isBefore);
  std::set_difference(contacts_.begin(), contacts_.end(), newContacts_.begin(), newContacts_.end(),
                      std::back_inserter(left), isBefore);
  std::swap(contacts_, newContacts_);

  for (const Contact& contact : left) Tell(contact, &Component::OnTriggerExit, "OnTriggerExit");
  for (const Contact& contact : entered) Tell(contact, &Component::OnTriggerEnter, "OnTriggerEnter");
  std::vector<Contact> staying;
  for (const Contact& contact : contacts_)
    if ((Hears(*contact.a, contact.a->body_) | Hears(*contact.b, contact.b->body_)) & CALL_TRIGGER_STAY)
      staying.push_back(contact);
  for (const Contact& contact : staying) Tell(contact, &Component::OnTriggerStay, "OnTriggerStay");
}

// What one listener does may end the contact for the next.
void PhysicsSpace::Tell(const Contact& contact, void (Component::*call)(Collider&), const char* name) {
  const auto tell = [&](const GameObject& object, Collider& other) {
    for (size_t i = 0; i < object.Components().size(); ++i) {
      Component& component = *object.Components()[i];
      if (!component.IsAlive() || !contact.a->space_ || !contact.b->space_) continue;
      try {
        (component.*call)(other);
      } catch (...) {
        LogException(component.Class().name, name);
      }
    }
  };
  const auto tellBoth = [&](Collider& self, Collider& other) {
    const GameObject* beside =
        self.body_ && self.body_->gameObject != self.gameObject ? self.body_->gameObject : nullptr;
    tell(*self.gameObject, other);
    if (beside) tell(*beside, other);
  };
  if (!contact.a->IsAlive() || !contact.b->IsAlive()) return;
  tellBoth(*contact.a, *contact.b);
  tellBoth(*contact.b, *contact.a);
}

}  // namespace engine
