// Model files as assets: "art/Knight" is a template with an object for each node of the file, bones and sockets among
// them, and "art/Knight#run" a clip.
#include "engine/animation/AnimationClip.h"
#include "engine/animation/ModelFile.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"

namespace engine {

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
  RunHooks(*model, "MakeTemplate", objects);

  for (const ModelClip& clip : model->clips) {
    auto made = std::make_unique<AnimationClip>();
    made->Read(*model, clip);
    content.parts.emplace_back(clip.name, std::move(made));
  }
  return content;
}

static const AssetFormat models(".glb", ReadModelAssets);

}  // namespace engine
