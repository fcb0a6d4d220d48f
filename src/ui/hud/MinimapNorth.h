// The sign for north at the edge of the map: it goes round when the map turns.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class MinimapNorth : public Described<MinimapNorth, Component> {
 public:
  static constexpr float EDGE = 19;  // from its middle to the edge of the map

 protected:
  void LateUpdate() override;
};

}  // namespace Kalvora
