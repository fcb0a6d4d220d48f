// Shows a shape that follows bones: a body, a coat, a helmet. Clothes are put on by giving them the bones of the body:
//
//   coat.SetBones(body.Bones(), body.RootBone());
//
// All that hangs on the same bones is one figure, drawn in one call together with every figure that wears the same.
#pragma once

#include <memory>

#include "engine/view/Mesh.h"
#include "engine/view/Renderer.h"

namespace engine {

class Figure;

class SkinnedMeshRenderer : public Described<SkinnedMeshRenderer, Renderer> {
 public:
  static void Describe(ClassBuilder<SkinnedMeshRenderer>& renderer);

  Mesh* GetMesh() const { return mesh; }
  void SetMesh(Mesh* replacement);

  // In the order that the mesh names them. The root says where the whole figure is.
  const std::vector<Ref<GameObject>>& Bones() const { return bones; }
  const Ref<GameObject>& RootBone() const { return rootBone; }
  void SetBones(std::vector<Ref<GameObject>> replacement, Ref<GameObject> root);

  // As if it stood the way it was modelled: servers ask for them without stepping its animation.
  Bounds LocalBounds() const override { return mesh ? mesh->LocalBounds() : Bounds{}; }
  Bounds WorldBounds() const override;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  const std::vector<Material*>& ShapeMaterials() const override;
  void LooksChanged() override;

 private:
  friend class Figure;
  Mesh* mesh = nullptr;
  std::vector<Ref<GameObject>> bones;
  Ref<GameObject> rootBone;
  std::shared_ptr<Figure> figure_;  // while it is enabled
};

}  // namespace engine
