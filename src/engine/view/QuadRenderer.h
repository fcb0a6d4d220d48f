// The base of what consists of flat pictures in the world: sprites, tiles, lines, particles. They are sorted and laid
// out anew for each camera, and go to the device as the windows do (ui/DrawList.h).
#pragma once

#include "engine/ui/DrawList.h"
#include "engine/view/RenderView.h"
#include "engine/view/Renderer.h"
#include "engine/view/Sprite.h"

namespace engine {

// Four corners of a picture, in order round it; the first is its lower left one.
class QuadList {
 public:
  // What follows shows this texture (none: plain white), and fades this many metres before it meets solid things.
  void Begin(const Texture* texture, float softness = 0);

  // Light that is added to what lies behind, instead of covering it.
  bool isAdditive = false;
  // Below 1 there are too many clouds for one picture, and each shows only this share of what it consists of.
  float cloudShare = 1;

  void Add(const Vector3 (&corners)[4], const Rect& area, const Color& color);  // area: pixels of the texture
  void AddFacing(const Vector3& center, const Vector3& right, const Vector3& up, const Rect& area, const Color& color);

  DrawList& List() { return list_; }
  void Clear();
  bool HasSoftOnes() const;

 private:
  DrawList list_;
};

// The pixels to show of a sprite. Of a sheet, half a pixel at each edge is left out: it would be blended with the
// neighbours.
Rect TexelsOf(const Sprite& sprite);

class QuadRenderer : public Described<QuadRenderer, Renderer> {
 public:
  QuadRenderer() { castsShadows = false; }
  static void Describe(ClassBuilder<QuadRenderer>& renderer);

  int32_t sortingOrder = 0;  // larger ones are drawn over smaller ones, whatever their distance

  virtual void AddQuads(QuadList& quads, const RenderView& view) const = 0;
  // How many times its clouds cover a picture that is taken from `eye`.
  virtual float CloudsSeenFrom(const Vector3& /*eye*/) const { return 0; }

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

// Everything of that kind that can be seen, far things first.
void GatherQuads(const RenderView& view, QuadList& quads);

}  // namespace engine
