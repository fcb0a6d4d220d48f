// Marks what attacks go through.
#pragma once

#include "engine/object/Component.h"

namespace Kalvora {

class IUnHittable {
 public:
  virtual ~IUnHittable() = default;
};

// For objects whose own components don't say it.
class UnHittable : public engine::Described<UnHittable, engine::Component>, public virtual IUnHittable {};

}  // namespace Kalvora
