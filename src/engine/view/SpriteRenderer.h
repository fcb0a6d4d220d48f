// Shows a picture in the plane of its object: "SpriteRenderer": { "sprite": "art/sprites/wolf", "flipX": true }.
#pragma once

#include "engine/animation/BaseAnimator.h"
#include "engine/view/QuadRenderer.h"

namespace engine {

class SpriteRenderer : public Described<SpriteRenderer, QuadRenderer>, public ISpriteTarget {
 public:
  static void Describe(ClassBuilder<SpriteRenderer>& renderer);

  Color color = Color::White();
  bool flipX = false, flipY = false;
  bool facesCamera = false;  // stands upright and turns to the camera

  class Sprite* Sprite() const { return sprite; }
  void SetSprite(class Sprite* replacement) override { sprite = replacement; }

  Bounds LocalBounds() const override;
  void AddQuads(QuadList& quads, const RenderView& view) const override;

 private:
  Rect Area() const;  // in its object's units
  class Sprite* sprite = nullptr;
};

}  // namespace engine
