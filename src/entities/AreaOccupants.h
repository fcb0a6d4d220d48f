// Who stands in an area, each entity once. They are gathered anew at every physics step, because entering and leaving
// don't say it: an entity has several hit boxes, and nobody is told to have left when one side is switched off.
// Something happens to them again and again.
//
//   void FixedUpdate() override { occupants_.Clear(); }
//   void OnTriggerStay(engine::Collider& other) override { occupants_.Add(objectId, part); }
//   void Update() override { occupants_.ForEachInTime([this](DamageableHitBox& hitBox) { ApplyDamageTo(&hitBox); }); }
#pragma once

#include <algorithm>

#include "core/Names.h"
#include "engine/object/App.h"

namespace Kalvora {

template <class T>
class AreaOccupants {
 public:
  void Begin(float applyDuration) {  // seconds between two times
    applyDuration_ = applyDuration;
    lastAppliedTime_ = Now();
  }
  void Clear() { inside_.clear(); }
  void Add(uint32_t objectId, T* occupant) {
    if (!std::ranges::count(inside_, objectId, &Occupant::objectId)) inside_.push_back({objectId, occupant});
  }
  // When it is time again. Whatever is done to them, the walk goes on over those who stood there.
  template <class Visit>
  void ForEachInTime(Visit visit) {
    if (Now() - lastAppliedTime_ < static_cast<double>(applyDuration_)) return;
    lastAppliedTime_ = Now();
    for (const Occupant& occupant : std::vector(inside_))
      if (occupant.what && occupant.what->gameObject->IsActiveInHierarchy()) visit(*occupant.what);
  }

 private:
  struct Occupant {
    uint32_t objectId;
    Ref<T> what;
  };
  static double Now() { return engine::App::Current().time.unscaledTime; }

  std::vector<Occupant> inside_;
  float applyDuration_ = 0;
  double lastAppliedTime_ = 0;
};

}  // namespace Kalvora
