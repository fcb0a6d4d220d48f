// A ribbon through some points that always shows its face: a laser, a rope, the border of an area.
//
//   "LineRenderer": { "points": [[0, 0, 0], [0, 0, 5]], "width": 0.1, "colors": { "keys": [ { "at": 0, "color":
//   "#ffd040" } ] } }
#pragma once

#include <vector>

#include "engine/object/Gradient.h"
#include "engine/view/QuadRenderer.h"

namespace engine {

class LineRenderer : public Described<LineRenderer, QuadRenderer> {
 public:
  static void Describe(ClassBuilder<LineRenderer>& renderer);

  std::vector<Vector3> points;
  bool inWorldSpace = false;  // or else they move with the object
  bool loop = false;          // the last point is joined to the first
  bool isTrail = false;       // never longer than the way that the object has come since it appeared
  float width = 0.1f;
  float endWidth = -1;  // below 0: as wide as the beginning
  Gradient colors;      // from the first point to the last
  bool isAdditive = false;
  Sprite* sprite = nullptr;  // drawn out over the whole length; none: plain

  Bounds LocalBounds() const override;
  Bounds WorldBounds() const override;
  void AddQuads(QuadList& quads, const RenderView& view) const override;

 protected:
  void OnEnable() override;

 private:
  Vector3 start_;  // where the object appeared
};

}  // namespace engine
