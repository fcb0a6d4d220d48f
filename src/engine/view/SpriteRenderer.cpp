#include "engine/view/SpriteRenderer.h"

namespace engine {

static const Register<SpriteRenderer> registered;

void SpriteRenderer::Describe(ClassBuilder<SpriteRenderer>& renderer) {
  renderer.Fields<&SpriteRenderer::sprite, &SpriteRenderer::color, &SpriteRenderer::flipX, &SpriteRenderer::flipY,
                  &SpriteRenderer::facesCamera>();
}

// A flipped picture keeps its pivot where it was.
Rect SpriteRenderer::Area() const {
  if (!sprite || sprite->pixelsPerUnit <= 0) return {};
  const Vector2 size = sprite->Size() / sprite->pixelsPerUnit;
  const Vector2 pivot{flipX ? 1 - sprite->pivot.x : sprite->pivot.x, flipY ? 1 - sprite->pivot.y : sprite->pivot.y};
  return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Bounds SpriteRenderer::LocalBounds() const {
  const Rect area = Area();
  const Bounds flat = Bounds::FromMinMax({area.x, area.y, 0}, {area.x + area.width, area.y + area.height, 0});
  if (!facesCamera) return flat;
  const float reach = std::max(std::abs(area.x), std::abs(area.x + area.width)) * 2;
  return {{0, flat.center.y, 0}, {reach, flat.size.y, reach}};
}

void SpriteRenderer::AddQuads(QuadList& quads, const RenderView& view) const {
  if (!sprite) return;
  const Rect area = Area();
  Quaternion turned = transform->Rotation();
  if (facesCamera) {
    const Vector3 away = view.rotation * Vector3::Forward();
    turned = Quaternion::LookRotation(away.Horizontal());
  }
  const Vector3& scale = transform->LossyScale();
  const auto at = [&](float x, float y) {
    return transform->Position() + turned * Vector3{x * scale.x, y * scale.y, 0};
  };
  Rect texels = TexelsOf(*sprite);
  if (flipX) texels.x += std::exchange(texels.width, -texels.width);
  if (flipY) texels.y += std::exchange(texels.height, -texels.height);
  quads.Begin(&sprite->Source());
  quads.Add({at(area.x, area.y), at(area.x, area.y + area.height), at(area.x + area.width, area.y + area.height),
             at(area.x + area.width, area.y)},
            texels, color);
}

}  // namespace engine
