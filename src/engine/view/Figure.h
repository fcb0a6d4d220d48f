// All skinned renderers that hang on the same bones. They find each other here, so that a body and its clothes are
// drawn as one.
#pragma once

#include <memory>
#include <vector>

#include "engine/view/Drawable.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace engine {

class Figure final : public Drawable {
 public:
  // The one for a renderer's bones, made when there is none.
  static std::shared_ptr<Figure> Of(const SkinnedMeshRenderer& renderer);
  ~Figure() override;

  void Add(SkinnedMeshRenderer& renderer);
  void Remove(SkinnedMeshRenderer& renderer);
  void LooksChanged() { changed_ = true; }

  void Prepare() override;
  void AddBones(std::vector<BoneMatrix>& bones) const override;

  // Around a shape as it was modelled, moved to where the root bone is.
  static Bounds WorldBounds(const SkinnedMeshRenderer& renderer);

 private:
  bool Fits(const SkinnedMeshRenderer& renderer) const;
  void Dress();

  std::vector<Ref<GameObject>> bones_;
  const GameObject* firstBone_ = nullptr;                // how it is found, even when that is gone
  const std::vector<Matrix4x4>* inverseBind_ = nullptr;  // the meshes': figures are told apart by it
  std::vector<BoneMatrix> binds_;                        // the same
  std::vector<SkinnedMeshRenderer*> renderers_;
  bool changed_ = true;
  Ref<GameObject> root_;
  Vector3 center_;   // of all shapes, as the root bone sees it
  float reach_ = 0;  // how wide a box around them must be
};

}  // namespace engine
