// Solid colliders that stop nothing for a while: an open door's leaf, the body of somebody who rides. They are triggers
// meanwhile. Those that were triggers before stay so.
#pragma once

#include <utility>

#include "engine/physics/Collider.h"

namespace engine {

class PassableColliders {
 public:
  void Open(const std::vector<Collider*>& colliders) {
    for (Collider* collider : colliders) {
      if (collider->IsTrigger()) continue;
      collider->SetTrigger(true);
      opened_.emplace_back(collider);
    }
  }
  void Close() {
    for (const Ref<Collider>& collider : std::exchange(opened_, {}))
      if (collider) collider->SetTrigger(false);
  }

 private:
  std::vector<Ref<Collider>> opened_;
};

}  // namespace engine
