#include "engine/view/SkinnedMeshRenderer.h"

#include "engine/view/Figure.h"

namespace engine {

static const Register<SkinnedMeshRenderer> registered;

void SkinnedMeshRenderer::Describe(ClassBuilder<SkinnedMeshRenderer>& renderer) {
  renderer.Fields<&SkinnedMeshRenderer::mesh, &SkinnedMeshRenderer::bones, &SkinnedMeshRenderer::rootBone>();
}

void SkinnedMeshRenderer::OnEnable() {
  figure_ = Figure::Of(*this);
  figure_->Add(*this);
}
void SkinnedMeshRenderer::OnDisable() {
  figure_->Remove(*this);
  figure_.reset();
}
void SkinnedMeshRenderer::LooksChanged() {
  if (figure_) figure_->LooksChanged();
}

void SkinnedMeshRenderer::SetMesh(Mesh* replacement) {
  if (mesh == replacement) return;
  const bool joined = figure_ != nullptr;
  if (joined) OnDisable();
  mesh = replacement;
  if (joined) OnEnable();
}

void SkinnedMeshRenderer::SetBones(std::vector<Ref<GameObject>> replacement, Ref<GameObject> root) {
  const bool joined = figure_ != nullptr;
  if (joined) OnDisable();
  bones = std::move(replacement);
  rootBone = std::move(root);
  if (joined) OnEnable();
}

const std::vector<Material*>& SkinnedMeshRenderer::ShapeMaterials() const {
  static const std::vector<Material*> none;
  return mesh ? mesh->Materials() : none;
}

Bounds SkinnedMeshRenderer::WorldBounds() const { return Figure::WorldBounds(*this); }

}  // namespace engine
