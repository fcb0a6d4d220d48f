// An icon on the minimap for the entity above its object: upright however the map turns, of one size on every map, and
// optionally clamped to the map's edge.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class MinimapIcon : public Described<MinimapIcon, Component> {
 public:
  static void Describe(ClassBuilder<MinimapIcon>& icon);
  float size = 0.22f;  // of the map's height
  bool staysAtEdge = false;

  void OnEnable() override { LateUpdate(); }
  void LateUpdate() override;
};

}  // namespace Kalvora
