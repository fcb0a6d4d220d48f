#include "engine/view/RenderQueue.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "engine/view/Quality.h"
#include "engine/view/ViewWorld.h"

namespace engine {

void RenderQueue::Begin() {
  ++frame_;
  bones_.clear();
  places_.clear();
  for (Drawable* drawable : ViewWorld::Current().Drawables()) drawable->Prepare();
}

uint32_t RenderQueue::BonesOf(Drawable& drawable) {
  if (std::exchange(drawable.bonesFrame_, frame_) != frame_) {  // several passes may see it
    drawable.firstBone_ = static_cast<uint32_t>(bones_.size());
    drawable.AddBones(bones_);
  }
  return drawable.firstBone_;
}

RenderQueue::Group& RenderQueue::GroupOf(const Look& look) {
  if (look.group < 0) {
    look.group = static_cast<int32_t>(groupCount_++);
    if (groups_.size() < groupCount_) groups_.emplace_back();
    groups_[groupCount_ - 1].look = &look;
  }
  return groups_[static_cast<size_t>(look.group)];
}

// How far fine things are seen where the quality cares little for detail.
static constexpr float FINE_WITHIN = 60;

static Vector3 RootOf(const BoneMatrix& place) { return {place.rows[0][3], place.rows[1][3], place.rows[2][3]}; }

// Small things are sown by the thousand, so each is looked at by itself. Beyond denseWithin they stand ever thinner.
static bool IsSeen(const BoneMatrix& place, uint32_t copy, const RenderView& view, const RenderView::Frustum& edges,
                   float denseWithin) {
  constexpr float SIZE = 2;
  const Vector3 at = RootOf(place);
  if (!edges.Touch({at, {SIZE, SIZE, SIZE}})) return false;
  const float modesty = static_cast<float>(copy * 13 % 32 + 1) / 32;
  return denseWithin <= 0 || Distance(view.eye, at) * modesty < denseWithin;
}

// Plants right before the player's eye fade: a single blade would stand across the picture like a post. In steps, since
// draw calls refer to the value. None: it is seen as a whole.
static constexpr float PLANTS_GONE = 0.8f, PLANTS_WHOLE = 1.7f;  // metres from the eye
static const float* PlantVisibility(float distance) {
  static constexpr auto steps = [] {
    std::array<float, 16> parts{};
    for (size_t i = 0; i < parts.size(); ++i) parts[i] = static_cast<float>(i) / static_cast<float>(parts.size());
    return parts;
  }();
  const float share = Clamp01((distance - PLANTS_GONE) / (PLANTS_WHOLE - PLANTS_GONE));
  return share < 1 ? &steps[static_cast<size_t>(share * static_cast<float>(steps.size()))] : nullptr;
}

void RenderQueue::Gather(const RenderView& view, DrawPass pass, std::vector<DrawCall>& calls) {
  FindSeen(view, pass);
  AddOpaque(calls);
  AddBlended(calls);
}

void RenderQueue::FindSeen(const RenderView& view, DrawPass pass) {
  const RenderView::Frustum edges = view.Edges();
  const Vector3 forward = view.rotation * Vector3::Forward();
  const float detail = Quality::Current().detail;
  for (Drawable* drawable : ViewWorld::Current().Drawables()) {
    if (drawable->looks.empty() || !view.layers.Has(drawable->layer) || !edges.Touch(drawable->bounds)) continue;
    if (pass == DrawPass::Shadows && !drawable->castsShadows) continue;
    const bool isSmall = drawable->seenWithin > 0;
    if (isSmall && pass == DrawPass::Reflections) continue;  // too small to be told there
    const bool canBeFar = isSmall || (detail < 1 && !drawable->coarseLooks.empty());
    const float distance = canBeFar ? Distance(view.eye, drawable->bounds.ClosestPoint(view.eye)) : 0;
    if (isSmall && distance > drawable->seenWithin) continue;
    const bool isCoarse = canBeFar && !isSmall && distance > FINE_WITHIN * detail;
    const float denseWithin = detail < 1 ? drawable->seenWithin * detail / 2 : 0;
    const float* visibility =
        view.isPlayers && drawable->visibility && *drawable->visibility < 1 ? drawable->visibility : nullptr;
    if (visibility && *visibility <= 0) continue;
    const uint32_t firstBone = BonesOf(*drawable);
    for (const auto& look : isCoarse ? drawable->coarseLooks : drawable->looks) {
      const bool blended = visibility || look->material->blend != MaterialBlend::Opaque;
      if (blended && pass != DrawPass::Picture) continue;
      const bool fadesAtEye = isSmall && view.isPlayers && distance < PLANTS_WHOLE && look->material->sway > 0;
      Group* group = blended ? nullptr : &GroupOf(*look);
      for (uint32_t copy = 0; copy < drawable->copies; ++copy) {
        const uint32_t place = firstBone + copy * look->boneCount;
        if (isSmall && !IsSeen(bones_[place], copy, view, edges, denseWithin)) continue;
        if (fadesAtEye) {
          const Vector3 way = RootOf(bones_[place]) - view.eye;
          const float* faded = PlantVisibility(way.Magnitude());
          if (faded && *faded > 0) blended_.push_back({Dot(way, forward), look.get(), place, faded});
          if (faded) continue;
        }
        if (group) group->places.push_back(place);
        else blended_.push_back({Dot(drawable->bounds.center - view.eye, forward), look.get(), place, visibility});
      }
    }
  }
}

void RenderQueue::AddCall(const Look& look, std::span<const uint32_t> places, std::vector<DrawCall>& calls) {
  calls.push_back({&look, static_cast<uint32_t>(places_.size()), static_cast<uint32_t>(places.size())});
  places_.insert(places_.end(), places.begin(), places.end());
}

void RenderQueue::AddOpaque(std::vector<DrawCall>& calls) {
  const std::span groups(groups_.data(), std::exchange(groupCount_, 0));
  std::ranges::sort(groups, {},
                    [](const Group& group) { return std::tuple(group.look->material->queue, group.look->material); });
  for (Group& group : groups) {
    if (!group.places.empty()) AddCall(*group.look, group.places, calls);
    group.look->group = -1;
    group.places.clear();
  }
}

void RenderQueue::AddBlended(std::vector<DrawCall>& calls) {
  // What fades as one thing is as far away as its farthest part.
  for (Blended& one : blended_) {
    if (!one.visibility) continue;  // in most frames nothing fades
    for (const Blended& other : blended_)
      if (one.visibility == other.visibility) one.distance = std::max(one.distance, other.distance);
  }
  // Of one thing, its glass comes last: the walls behind that are seen through it.
  std::ranges::sort(blended_, {}, [](const Blended& one) {
    return std::tuple(one.visibility != nullptr, one.visibility ? 0 : one.look->material->queue, -one.distance,
                      one.visibility, one.look->material->blend != MaterialBlend::Opaque, one.place);
  });
  for (const Blended& one : blended_) {
    AddCall(*one.look, {&one.place, 1}, calls);
    calls.back().visibility = one.visibility;
  }
  blended_.clear();
}

}  // namespace engine
