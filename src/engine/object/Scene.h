// The places the game is played in, one open at a time, and beside it the objects that outlive a change of scene.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Event.h"
#include "engine/object/GameObject.h"
#include "engine/task/Task.h"

namespace engine {

class Scene {
 public:
  explicit Scene(std::string name) : name_(std::move(name)) {}
  const std::string& Name() const { return name_; }
  const std::vector<std::unique_ptr<GameObject>>& Roots() const { return roots_; }

 private:
  friend class GameObject;
  friend class Scenes;
  std::string name_;
  std::vector<std::unique_ptr<GameObject>> roots_;
};

class Scenes {
 public:
  Scenes();
  ~Scenes();

  Scene& Active() { return *active_; }
  Scene& Surviving() { return *surviving_; }  // what SurviveSceneLoads was called on

  // Replaces the open scene with assets/scenes/<name>.json. False, with everything as it was, when there is none. The
  // old scene's objects end in the frame in which the new one's awake.
  Task<bool> Load(std::string name);
  // The same inside the call, for programs that have no frames yet.
  bool LoadNow(const std::string& name);
  bool Exists(std::string_view name) const;
  float Progress() const { return progress_; }  // 0..1 of the load under way, 1 without one

  Event<Scene&> onObjectsMade;  // the new scene's objects stand, and none has woken yet
  Event<Scene&> onActiveSceneChanged;

  // ---- over the open scene and the surviving objects, in order; only active objects unless asked otherwise
  template <class T>
  std::vector<T*> FindAll(bool includeInactive = false) const {
    std::vector<T*> found;
    ForEachRoot([&](GameObject& root) {
      const auto below = root.GetComponentsInChildren<T>(includeInactive);
      found.insert(found.end(), below.begin(), below.end());
      return false;
    });
    return found;
  }
  template <class T>
  T* Find(bool includeInactive = false) const {
    T* found = nullptr;
    ForEachRoot([&](GameObject& root) { return (found = root.GetComponentInChildren<T>(includeInactive)) != nullptr; });
    return found;
  }
  GameObject* FindByName(std::string_view name) const;
  GameObject* FindByTag(std::string_view tag) const;

 private:
  friend class App;
  void ForEachRoot(const std::function<bool(GameObject&)>& visit) const;  // until one answers true
  GameObject* FindObject(const std::function<bool(const GameObject&)>& fits) const;
  void Clear(Scene& scene);

  std::unique_ptr<Scene> active_, surviving_;
  bool loading_ = false;
  float progress_ = 1;
};

}  // namespace engine
