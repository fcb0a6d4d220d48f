// Who stands in an area, each entity once. They are gathered anew at every physics step, because entering and leaving don't say
// it: an entity has several hit boxes, and nobody is told to have left when one side is switched off.
//
//   void FixedUpdate() override { occupants_.Clear(); }
//   void OnTriggerStay(engine::Collider& other) override { occupants_.Add(objectId, part); }
#pragma once

#include <algorithm>

#include "core/Names.h"

namespace Kalvora {

template <class T>
class AreaOccupants {
 public:
  void Clear() { inside_.clear(); }
  void Add(uint32_t objectId, T* occupant) {
    if (!std::ranges::count(inside_, objectId, &Occupant::objectId)) inside_.push_back({objectId, occupant});
  }
  // Whatever is done to them, the walk goes on over those who stood there.
  template <class Visit>
  void ForEach(Visit visit) const {
    for (const Occupant& occupant : std::vector(inside_))
      if (occupant.what && occupant.what->gameObject->IsActiveInHierarchy()) visit(*occupant.what);
  }

 private:
  struct Occupant {
    uint32_t objectId;
    Ref<T> what;
  };
  std::vector<Occupant> inside_;
};

}  // namespace Kalvora
