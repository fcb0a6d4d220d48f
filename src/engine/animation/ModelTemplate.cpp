// Model files as assets: "art/Knight" is a template with an object for each node of the file, bones and sockets among
// them, "art/Knight#run" a clip, and "art/House#surface" what a MeshCollider needs.
#include "engine/animation/AnimationClip.h"
#include "engine/animation/ModelFile.h"
#include "engine/object/Hooks.h"
#include "engine/physics/CollisionMesh.h"

namespace engine {

// All triangles, where they stand in the pose of the file.
static std::unique_ptr<CollisionMesh> MakeSurface(const ModelFile& model, const std::vector<GameObject*>& objects) {
  std::vector<Vector3> vertices;
  std::vector<int32_t> triangles;
  for (size_t i = 0; i < model.nodes.size(); ++i) {
    const ModelNode& node = model.nodes[i];
    if (node.mesh < 0) continue;
    const ModelMesh& mesh = model.meshes[static_cast<size_t>(node.mesh)];
    for (const uint32_t index : mesh.indices) triangles.push_back(static_cast<int32_t>(vertices.size() + index));
    for (const Vector3& position : mesh.positions)
      vertices.push_back(node.skin < 0 ? objects[i]->transform.TransformPoint(position) : position);
  }
  auto surface = std::make_unique<CollisionMesh>();
  surface->Set(std::move(vertices), std::move(triangles));
  return surface;
}

static AssetFormat::Content ReadModelAssets(const std::string& file) {
  AssetFormat::Content content;
  ModelFile* model = LoadModelFile(file);
  if (!model) return content;

  const std::string name = file.substr(file.rfind('/') + 1);
  content.object = std::make_unique<GameObject>(name.substr(0, name.rfind('.')));
  std::vector<GameObject*> objects;
  for (const ModelNode& node : model->nodes) {
    GameObject& object =
        CreateObject(node.name, node.parent < 0 ? content.object.get() : objects[static_cast<size_t>(node.parent)]);
    object.transform.SetLocalPosition(node.position);
    object.transform.SetLocalRotation(node.rotation);
    object.transform.SetLocalScale(node.scale);
    objects.push_back(&object);
  }
  content.parts.emplace_back("surface", MakeSurface(*model, objects));
  RunHooks(*model, "MakeTemplate", objects, content);

  for (const ModelClip& clip : model->clips) {
    auto made = std::make_unique<AnimationClip>();
    made->Read(*model, clip);
    content.parts.emplace_back(clip.name, std::move(made));
  }
  return content;
}

static const AssetFormat models(".glb", ReadModelAssets);

}  // namespace engine
