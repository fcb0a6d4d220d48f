// Shows a shape where its object is: "MeshRenderer": { "mesh": "art/models/sword#sword" }. Objects of model files have
// it already.
#pragma once

#include "engine/view/Drawable.h"
#include "engine/view/Renderer.h"

namespace engine {

class MeshRenderer : public Described<MeshRenderer, Renderer> {
 public:
  static void Describe(ClassBuilder<MeshRenderer>& renderer);

  Mesh* GetMesh() const { return mesh; }
  void SetMesh(Mesh* replacement);

  Bounds LocalBounds() const override { return mesh ? mesh->LocalBounds() : Bounds{}; }

 protected:
  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnTransformMoved() override { drawable_.moved = true; }
  const std::vector<Material*>& ShapeMaterials() const override;
  void LooksChanged() override { drawable_.changed = true; }

 private:
  struct Shape final : Drawable {
    explicit Shape(const MeshRenderer& owner) : owner(owner) {}
    void Prepare() override;
    void AddBones(std::vector<BoneMatrix>& bones) const override { bones.push_back(place); }
    const MeshRenderer& owner;
    BoneMatrix place;
    bool moved = true, changed = true;
  };

  Mesh* mesh = nullptr;
  Shape drawable_{*this};
};

}  // namespace engine
