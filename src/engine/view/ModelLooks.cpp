// Gives the objects of model files their renderers, and names the shapes in them: "art/models/sword#sword".
#include <cstring>
#include <unordered_map>

#include "engine/animation/ModelFile.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/Texture.h"

namespace engine {

// Files made by one artist repeat the same materials and skeletons; found alike, their models can be drawn together.
struct CommonParts {
  struct Known {
    ModelMaterial like;
    const ModelFile* file;  // which alone can repeat its pictures
    Material* material;
  };
  std::vector<Known> materials;
  std::unordered_map<const ModelTexture*, Texture*> textures;
  std::vector<const ModelSkin*> skins;
};

static Texture* TextureFor(const ModelTexture& picture, std::string_view file) {
  Texture*& texture = App::Current().Shared<CommonParts>().textures[&picture];
  if (texture) return texture;
  texture = &App::Current().assets.Create<Texture>(picture.name);
  if (!texture->SetFile({reinterpret_cast<const char*>(picture.image.data()), picture.image.size()}))
    LogError("Assets", Str(file, ".glb: its picture ", picture.name, " isn't inside it, or is no PNG or JPEG"));
  return texture;
}

static Material* MaterialFor(const ModelFile& model, int32_t index, std::string_view file) {
  if (index < 0) return &Material::Default();
  const ModelMaterial& wanted = model.materials[static_cast<size_t>(index)];
  const auto isAlike = [&](const ModelMaterial& other) {
    return wanted.texture == other.texture && wanted.color == other.color && wanted.emission == other.emission &&
           wanted.transparent == other.transparent && wanted.alphaCutoff == other.alphaCutoff &&
           wanted.doubleSided == other.doubleSided && wanted.sway == other.sway;
  };
  if (isAlike({})) return &Material::Default();
  CommonParts& common = App::Current().Shared<CommonParts>();
  for (const auto& [like, from, material] : common.materials)
    if (isAlike(like) && (wanted.texture < 0 || from == &model)) return material;
  Material& made = App::Current().assets.Create<Material>(wanted.name);
  made.color = wanted.color;
  made.emission = wanted.emission;
  made.blend = wanted.transparent ? MaterialBlend::Alpha : MaterialBlend::Opaque;
  made.alphaCutoff = wanted.alphaCutoff;
  made.doubleSided = wanted.doubleSided;
  made.sway = wanted.sway;
  if (wanted.texture >= 0) made.texture = TextureFor(model.textures[static_cast<size_t>(wanted.texture)], file);
  common.materials.emplace_back(wanted, &model, &made);
  return &made;
}

static const ModelSkin* CommonSkin(const ModelSkin& skin) {
  auto& skins = App::Current().Shared<CommonParts>().skins;
  for (const ModelSkin* known : skins)
    if (known->inverseBind == skin.inverseBind) return known;
  skins.push_back(&skin);
  return &skin;
}

static const Hook<ModelFile> dress("MakeTemplate", [](ModelFile& model, std::vector<GameObject*>& objects,
                                                      AssetFormat::Content& content) {
  std::unordered_map<int64_t, Mesh*> meshes;  // a mesh may hang on several skeletons
  const auto meshOf = [&](const ModelNode& node) {
    Mesh*& mesh = meshes[(int64_t{node.mesh} << 32) + node.skin];
    if (mesh) return mesh;
    const ModelMesh& shape = model.meshes[static_cast<size_t>(node.mesh)];
    std::vector<Material*> materials;
    for (const ModelMesh::Slot& slot : shape.slots)
      materials.push_back(MaterialFor(model, slot.material, content.object->name));
    auto made = std::make_unique<Mesh>();
    made->Use(shape, node.skin < 0 ? nullptr : CommonSkin(model.skins[static_cast<size_t>(node.skin)]),
              std::move(materials));
    mesh = made.get();
    content.parts.emplace_back(shape.name, std::move(made));
    return mesh;
  };
  for (size_t i = 0; i < model.nodes.size(); ++i) {
    const ModelNode& node = model.nodes[i];
    if (node.mesh < 0) continue;
    if (node.skin < 0) {
      objects[i]->AddComponent<MeshRenderer>().SetMesh(meshOf(node));
      continue;
    }
    std::vector<Ref<GameObject>> bones;
    const auto& joints = model.skins[static_cast<size_t>(node.skin)].joints;
    for (const int32_t joint : joints) bones.emplace_back(objects[static_cast<size_t>(joint)]);
    // Parents stand before their children: the earliest joint carries the others.
    const int32_t root = *std::min_element(joints.begin(), joints.end());
    auto& renderer = objects[i]->AddComponent<SkinnedMeshRenderer>();
    renderer.SetMesh(meshOf(node));
    renderer.SetBones(std::move(bones), objects[static_cast<size_t>(root)]);
  }
});

}  // namespace engine
