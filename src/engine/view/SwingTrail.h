// The way that a blade has just gone, as a ribbon that fades at once. Only a quick swing leaves one:
//
//   "SwingTrail": { "from": [0, 0.4, 0], "to": [0, 0.95, 0] }
//
// It starts by itself. The movement is measured relative to the body that the blade is part of: running, jumping or
// turning leaves no trail.
#pragma once

#include <vector>

#include "engine/view/QuadRenderer.h"

namespace engine {

class SwingTrail : public Described<SwingTrail, QuadRenderer> {
 public:
  static void Describe(ClassBuilder<SwingTrail>& trail);

  Vector3 from, to;  // the edge that draws it
  Color color{1, 0.97f, 0.9f, 0.3f};

  Bounds LocalBounds() const override;
  void AddQuads(QuadList& quads, const RenderView& view) const override;

 private:
  struct Edge {
    double time = 0;
    Vector3 from, to;    // away from the holder
    Vector3 reach;       // the same as `to`, relative to the holder's body
    float strength = 0;  // 0: slow, 1: a full swing
  };
  void Follow(const Vector3& holder, const Quaternion& facing) const;

  mutable std::vector<Edge> way_;  // the latest last; kept only while it is drawn
};

}  // namespace engine
