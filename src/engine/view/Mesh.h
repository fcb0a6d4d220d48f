// The shape of something that is drawn. Model files bring theirs: "art/models/sword#sword" is a mesh of sword.glb. The
// program may make others.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/ModelFile.h"
#include "engine/object/Assets.h"

namespace engine {

class Material;

class Mesh : public Described<Mesh, Asset> {
 public:
  // A shape that isn't there has no corners and no size.
  const ModelMesh& Shape() const { return make_ ? Made() : *shape_; }
  const Bounds& LocalBounds() const { return Shape().bounds; }
  size_t SlotCount() const { return Shape().slots.size(); }
  const std::vector<Material*>& Materials() const { return materials_; }  // what the artist gave each slot

  // How far each bone is from the mesh as it was modelled; empty for a shape without bones.
  const std::vector<Matrix4x4>& InverseBind() const { return skin_ ? skin_->inverseBind : NoBones(); }

  void SetShape(ModelMesh shape);                  // one of the program's own; its bounds are worked out here
  void SetShape(std::function<ModelMesh()> make);  // made when it is first needed
  // The shape and the skin outlive the App's assets.
  void Use(const ModelMesh& shape, const ModelSkin* skin, std::vector<Material*> materials);

 private:
  static const std::vector<Matrix4x4>& NoBones();

  static const ModelMesh NOTHING;
  const ModelMesh& Made() const;
  mutable const ModelMesh* shape_ = &NOTHING;
  const ModelSkin* skin_ = nullptr;
  mutable std::unique_ptr<ModelMesh> own_;
  mutable std::function<ModelMesh()> make_;
  std::vector<Material*> materials_;
};

}  // namespace engine
