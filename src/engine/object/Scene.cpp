#include "engine/object/Scene.h"

#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"

namespace engine {

Scenes::Scenes() : active_(std::make_unique<Scene>("")), surviving_(std::make_unique<Scene>("")) {}
Scenes::~Scenes() = default;

bool Scenes::Exists(std::string_view name) const { return App::Current().assets.Exists(Str("scenes/", name)); }

Task<bool> Scenes::Load(std::string name) {
  if (!Exists(name)) {
    LogError("Scenes", Str("there is no scene ", name));
    co_return false;
  }
  struct UnderWay {  // ends as well when the task is stopped
    explicit UnderWay(Scenes& scenes) : scenes(scenes) { scenes.loading_ = true, scenes.progress_ = 0; }
    ~UnderWay() { scenes.loading_ = false, scenes.progress_ = 1; }
    Scenes& scenes;
  };
  const UnderWay underWay(*this);
  co_await NextFrame();  // so that a loading screen can show itself first
  co_return LoadNow(name);
}

bool Scenes::LoadNow(const std::string& name) {
  App& app = App::Current();
  if (app.time.frameCount == 0 && active_->Name().empty()) RunHooks(*this, "BeforeFirstScene");

  std::vector<std::unique_ptr<GameObject>> roots;
  if (!app.assets.LoadScene(name, roots)) return false;
  Clear(*active_);
  // Makes the new scene before the old one ends, so that it has another address: some code may still remember the old
  // one.
  auto next = std::make_unique<Scene>(name);
  active_.swap(next);

  std::vector<Ref<GameObject>> added;
  for (auto& root : roots) {
    added.emplace_back(root.get());
    GameObject::Attach(std::move(root), nullptr, active_.get());
  }
  // All stand before the first wakes: an object's Awake may look for any other.
  onObjectsMade.Raise(*active_);
  std::vector<Ref<Component>> components;
  for (const auto& root : added) GameObject::MarkActive(*root, true, components);
  GameObject::WakeAndEnable(components);
  onActiveSceneChanged.Raise(*active_);
  return true;
}

void Scenes::Clear(Scene& scene) {
  while (!scene.roots_.empty()) DestroyNow(*scene.roots_.back());
}

void Scenes::ForEachRoot(const std::function<bool(GameObject&)>& visit) const {
  for (const Scene* scene : {active_.get(), surviving_.get()})
    for (size_t i = 0; i < scene->roots_.size(); ++i)
      if (scene->roots_[i]->IsAlive() && visit(*scene->roots_[i])) return;
}

GameObject* Scenes::FindObject(const std::function<bool(const GameObject&)>& fits) const {
  GameObject* found = nullptr;
  const auto search = [&](GameObject& object, const auto& self) -> bool {
    if (!object.IsActiveInHierarchy() || !object.IsAlive()) return false;
    if (fits(object)) return found = &object, true;
    for (const auto& child : object.Children())
      if (self(*child, self)) return true;
    return false;
  };
  ForEachRoot([&](GameObject& root) { return search(root, search); });
  return found;
}

GameObject* Scenes::FindByName(std::string_view name) const {
  return FindObject([&](const GameObject& object) { return object.name == name; });
}

GameObject* Scenes::FindByTag(std::string_view tag) const {
  return FindObject([&](const GameObject& object) { return object.tag == tag; });
}

}  // namespace engine
