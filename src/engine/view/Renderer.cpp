#include "engine/view/Renderer.h"

namespace engine {

static const Register<Renderer> registered;

void Renderer::Describe(ClassBuilder<Renderer>& renderer) {
  renderer.Fields<&Renderer::materials, &Renderer::castsShadows>();
}

void Renderer::SetMaterials(std::vector<Material*> replacement) {
  if (replacement == materials) return;
  materials = std::move(replacement);
  LooksChanged();
}

const Material* Renderer::MaterialOf(size_t part) const {
  for (const auto* list : {&materials, &ShapeMaterials()})
    if (part < list->size() && (*list)[part]) return (*list)[part];
  return &Material::Default();
}

void Renderer::Hide(bool forcedOff, int32_t covers) {
  const bool wasOff = IsForcedOff();
  forcedOff_ = forcedOff, covers_ = covers;
  if (IsForcedOff() != wasOff) LooksChanged();
}

Bounds Renderer::WorldBounds() const { return Transformed(LocalBounds(), transform->LocalToWorld()); }

void AddPieces(std::vector<DressedPiece>& pieces, const Renderer& renderer, const Mesh* mesh) {
  for (uint32_t slot = 0; mesh && slot < mesh->SlotCount(); ++slot)
    pieces.push_back({{mesh, slot}, renderer.MaterialOf(slot)});
}

Bounds Transformed(const Bounds& bounds, const Matrix4x4& by) {
  const Vector3 extents = bounds.Extents();
  Vector3 reach;
  for (size_t row = 0; row < 3; ++row)
    reach[row] =
        std::abs(by.m[row]) * extents.x + std::abs(by.m[4 + row]) * extents.y + std::abs(by.m[8 + row]) * extents.z;
  return {by.MultiplyPoint3x4(bounds.center), reach * 2};
}

}  // namespace engine
