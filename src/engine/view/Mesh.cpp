#include "engine/view/Mesh.h"

#include "engine/view/Material.h"

namespace engine {

static const Register<Mesh> registered;

const ModelMesh Mesh::NOTHING;

const std::vector<Matrix4x4>& Mesh::NoBones() {
  static const std::vector<Matrix4x4> none;
  return none;
}

static std::unique_ptr<ModelMesh> Complete(ModelMesh shape) {
  if (shape.slots.empty()) shape.slots.push_back({0, static_cast<uint32_t>(shape.indices.size()), -1});
  if (!shape.positions.empty()) {
    shape.bounds = {shape.positions[0], {}};
    for (const Vector3& corner : shape.positions) shape.bounds.Encapsulate(corner);
  }
  return std::make_unique<ModelMesh>(std::move(shape));
}

void Mesh::SetShape(ModelMesh shape) {
  own_ = Complete(std::move(shape));
  shape_ = own_.get();
  make_ = nullptr;
  skin_ = nullptr;
  materials_.assign(shape_->slots.size(), &Material::Default());
}

void Mesh::SetShape(std::function<ModelMesh()> make) {
  make_ = std::move(make);
  skin_ = nullptr;
  materials_ = {&Material::Default()};
}

const ModelMesh& Mesh::Made() const {
  own_ = Complete(std::exchange(make_, nullptr)());
  shape_ = own_.get();
  return *shape_;
}

void Mesh::Use(const ModelMesh& shape, const ModelSkin* skin, std::vector<Material*> materials) {
  own_.reset();
  make_ = nullptr;
  shape_ = &shape;
  skin_ = skin;
  materials_ = std::move(materials);
}

}  // namespace engine
