// What a frame consists of, sorted into few draw calls (frustum culling, batching). The device uploads the bones and
// places, and makes the calls; nothing here needs a graphics card.
//
//   queue.Begin();
//   queue.Gather(shadowView, DrawPass::Shadows, shadowCalls);
//   queue.Gather(camera.GetRenderView(), DrawPass::Picture, calls);
#pragma once

#include <span>
#include <vector>

#include "engine/view/Drawable.h"
#include "engine/view/RenderView.h"

namespace engine {

enum class DrawPass : uint8_t { Shadows, Reflections, Picture };

struct DrawCall {
  const Look* look;
  uint32_t firstPlace, placeCount;
  const float* visibility = nullptr;  // of what fades. Calls that share one follow each other, and are one thing
};

class RenderQueue {
 public:
  void Begin();  // a new frame

  // Adds what is to be seen: the opaque looks first, then the blended ones, each copy by itself and far ones first.
  // What fades comes last, in the same way.
  void Gather(const RenderView& view, DrawPass pass, std::vector<DrawCall>& calls);

  const std::vector<BoneMatrix>& Bones() const { return bones_; }
  const std::vector<uint32_t>& Places() const { return places_; }  // the first bone of each copy to draw, call by call

 private:
  struct Group {
    const Look* look;
    std::vector<uint32_t> places;
  };
  struct Blended {
    float distance;
    const Look* look;
    uint32_t place;
    const float* visibility;
  };
  uint32_t BonesOf(Drawable& drawable);
  Group& GroupOf(const Look& look);
  void FindSeen(const RenderView& view, DrawPass pass);
  void AddOpaque(std::vector<DrawCall>& calls);
  void AddBlended(std::vector<DrawCall>& calls);
  void AddCall(const Look& look, std::span<const uint32_t> places, std::vector<DrawCall>& calls);

  std::vector<BoneMatrix> bones_;
  std::vector<uint32_t> places_;
  std::vector<Group> groups_;
  size_t groupCount_ = 0;
  std::vector<Blended> blended_;
  uint32_t frame_ = 0;
};

}  // namespace engine
