// Marks what attacks go through.
#pragma once

namespace Kalvora {

class IUnHittable {
 public:
  virtual ~IUnHittable() = default;
};

}  // namespace Kalvora
