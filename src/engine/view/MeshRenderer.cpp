#include "engine/view/MeshRenderer.h"

#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<MeshRenderer> registered;

void MeshRenderer::Describe(ClassBuilder<MeshRenderer>& renderer) { renderer.Fields<&MeshRenderer::mesh>(); }

void MeshRenderer::SetMesh(Mesh* replacement) {
  if (std::exchange(mesh, replacement) == replacement) return;
  drawable_.moved = true;
  LooksChanged();
}

const std::vector<Material*>& MeshRenderer::ShapeMaterials() const {
  static const std::vector<Material*> none;
  return mesh ? mesh->Materials() : none;
}

void MeshRenderer::Awake() { WatchTransform(); }
void MeshRenderer::OnEnable() {
  drawable_.moved = drawable_.changed = true;
  ViewWorld::Current().Join(drawable_);
}
void MeshRenderer::OnDisable() { ViewWorld::Current().Leave(drawable_); }

void MeshRenderer::Shape::Prepare() {
  layer = owner.gameObject->layer;
  castsShadows = owner.castsShadows;
  visibility = owner.visibility.get();
  object = owner.gameObject;
  if (std::exchange(moved, false)) {
    const Matrix4x4 matrix = owner.transform->LocalToWorld();
    place = BoneMatrix::From(matrix);
    bounds = Transformed(owner.LocalBounds(), matrix);
  }
  if (!std::exchange(changed, false)) return;
  std::vector<DressedPiece> pieces;
  if (owner.IsShown()) AddPieces(pieces, owner, owner.mesh);
  looks = LooksOf(std::move(pieces));
}

}  // namespace engine
