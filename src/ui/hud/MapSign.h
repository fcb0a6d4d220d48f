// A sign on the small map for whom its object's parent belongs to: upright however the map turns, as large on every
// map, and if it is told to, at the edge of the map while he is farther away.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class MapSign : public Described<MapSign, Component> {
 public:
  static void Describe(ClassBuilder<MapSign>& sign);
  float size = 0.22f;  // of the map's height
  bool staysAtEdge = false;

  void OnEnable() override { LateUpdate(); }
  void LateUpdate() override;
};

}  // namespace Kalvora
