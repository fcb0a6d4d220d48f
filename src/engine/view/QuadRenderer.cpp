#include "engine/view/QuadRenderer.h"

#include <algorithm>
#include <tuple>

#include "engine/object/App.h"
#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<QuadRenderer> registered;

void QuadRenderer::Describe(ClassBuilder<QuadRenderer>& renderer) { renderer.Fields<&QuadRenderer::sortingOrder>(); }
void QuadRenderer::OnEnable() { ViewWorld::Current().quads.push_back(this); }
void QuadRenderer::OnDisable() {
  std::vector<QuadRenderer*>& quads = ViewWorld::Current().quads;
  const auto found = std::find(quads.rbegin(), quads.rend(), this);  // what came last mostly goes first
  if (found != quads.rend()) quads.erase(found.base() - 1);
}

// ---------------------------------------------------------------- corners

void QuadList::Clear() {
  list_.vertices.clear();
  list_.commands.clear();
  ++list_.version;
}

static const Texture* White() {
  struct WhiteTexture {
    Texture texture;
    WhiteTexture() { texture.SetPixels(1, 1, {255, 255, 255, 255}); }
  };
  return &App::Current().Shared<WhiteTexture>().texture;
}

bool QuadList::HasSoftOnes() const {
  return std::any_of(list_.commands.begin(), list_.commands.end(),
                     [](const DrawCommand& command) { return command.softness > 0 && command.quadCount > 0; });
}

void QuadList::Begin(const Texture* texture, float softness) {
  if (!texture) texture = White();
  isAdditive = false;
  if (list_.commands.empty() || list_.commands.back().texture != texture || list_.commands.back().softness != softness)
    list_.commands.push_back(
        {.texture = texture, .firstQuad = static_cast<uint32_t>(list_.vertices.size() / 4), .softness = softness});
}

// Colours are multiplied by their alpha; one without any alpha covers nothing and only adds.
static uint32_t PackedColor(const Color& color, bool isAdditive) {
  const auto byte = [](float part) { return static_cast<uint32_t>(Clamp01(part) * 255 + 0.5f); };
  return byte(color.r * color.a) | byte(color.g * color.a) << 8 | byte(color.b * color.a) << 16 |
         (isAdditive ? 0 : byte(color.a)) << 24;
}

void QuadList::Add(const Vector3 (&corners)[4], const Rect& area, const Color& color) {
  const float left = area.x, top = area.y, right = area.x + area.width, bottom = area.y + area.height;
  const Vector2 texels[] = {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
  const uint32_t packed = PackedColor(color, isAdditive);
  for (size_t i = 0; i < 4; ++i)
    list_.vertices.push_back({corners[i].x, corners[i].y, corners[i].z, texels[i].x, texels[i].y, packed});
  ++list_.commands.back().quadCount;
}

void QuadList::AddFacing(const Vector3& center, const Vector3& right, const Vector3& up, const Rect& area,
                         const Color& color) {
  Add({center - right - up, center - right + up, center + right + up, center + right - up}, area, color);
}

Rect TexelsOf(const Sprite& sprite) {
  const Rect area = sprite.Area();
  if (!sprite.sheet || area.width <= 1 || area.height <= 1) return area;
  return {area.x + 0.5f, area.y + 0.5f, area.width - 1, area.height - 1};
}

// ---------------------------------------------------------------- all of them

// Without a graphics card, each layer of smoke takes long to draw: a hundred fires get no more than this.
static constexpr float MAX_CLOUDS = 6;

void GatherQuads(const RenderView& view, QuadList& quads) {
  struct Seen {
    int32_t order;
    float distance;
    const QuadRenderer* renderer;
  };
  std::vector<Seen> seen;
  const RenderView::Frustum edges = view.Edges();
  const Vector3 forward = view.rotation * Vector3::Forward();
  float clouds = 0;
  for (const QuadRenderer* renderer : ViewWorld::Current().quads) {
    if (!renderer->IsShown() || !view.layers.Has(renderer->gameObject->layer)) continue;
    const Bounds bounds = renderer->WorldBounds();
    if (!edges.Touch(bounds)) continue;
    seen.push_back({renderer->sortingOrder, Dot(bounds.center - view.eye, forward), renderer});
    clouds += renderer->CloudsSeenFrom(view.eye);
  }
  quads.cloudShare = clouds > MAX_CLOUDS ? MAX_CLOUDS / clouds : 1;
  std::sort(seen.begin(), seen.end(), [](const Seen& a, const Seen& b) {
    return std::tuple(a.order, -a.distance, -a.renderer->InstanceId()) <
           std::tuple(b.order, -b.distance, -b.renderer->InstanceId());
  });
  for (const Seen& one : seen) one.renderer->AddQuads(quads, view);
}

}  // namespace engine
