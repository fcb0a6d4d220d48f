// Something that stands in a scene, or a template for it: a name, a place, and the components that make it what it is.
//
//   GameObject& door = Instantiate(*doorTemplate, {.position = Vector3{0, 0, 4}});
//   auto& lamp = door.AddComponent<Lamp>();
//   if (auto* entity = hit.GetComponentInParent<IDamageableEntity>()) ...
//   Destroy(door);
//
// Look-ups take a class or an interface. The scene owns its root objects and each object its children.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/object/ClassInfo.h"
#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace engine {

class Scene;

class GameObject final : public Object {
 public:
  explicit GameObject(std::string name = {});
  ~GameObject() override;
  const ClassInfo& Class() const override;

  std::string name;
  std::string tag;
  int32_t layer = 0;  // 0..31
  class Transform transform{*this};

  const std::string& Name() const override { return name; }

  // ---- active or not
  bool IsActive() const { return activeSelf_; }  // its own switch
  bool IsActiveInHierarchy() const { return activeInHierarchy_; }
  void SetActive(bool active);

  // ---- components, in the order added
  template <class T>
  T& AddComponent() {
    static_assert(std::same_as<typename T::DescribedSelf, T>, "derive it from engine::Described<T, Base>");
    return static_cast<T&>(*AddComponent(ClassOf<T>()));
  }
  Component& AddComponent(std::unique_ptr<Component> component);
  Component* AddComponent(const ClassInfo& info);  // null for a class that can't be made
  template <class T>
  T* GetComponent() const {
    for (const auto& component : components_)
      if (T* found = Cast<T>(component.get()); found && component->IsAlive()) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> GetComponents() const {
    std::vector<T*> found;
    CollectHere(found);
    return found;
  }
  // added, when given, says whether there was none.
  template <class T>
  T& GetOrAddComponent(bool* added = nullptr) {
    T* found = GetComponent<T>();
    if (added) *added = !found;
    return found ? *found : AddComponent<T>();
  }
  template <class T>
  T* GetComponentInParent(bool includeInactive = false) const {
    for (const GameObject* at = this; at; at = at->parent_)
      if (includeInactive || at->activeInHierarchy_)
        if (T* found = at->GetComponent<T>()) return found;
    return nullptr;
  }
  template <class T>
  T* GetComponentInChildren(bool includeInactive = false) const {
    if (includeInactive || activeInHierarchy_)
      if (T* found = GetComponent<T>()) return found;
    for (const auto& child : children_)
      if (T* found = child->GetComponentInChildren<T>(includeInactive)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const {
    std::vector<T*> found;
    CollectBelow(found, includeInactive);
    return found;
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }
  uint8_t FrameCalls() const { return frameCalls_; }  // all that any of its components has had (enum FrameCall)

  // ---- the hierarchy. Children are in order, later ones drawn on top where that matters.
  GameObject* Parent() const { return parent_; }
  GameObject& Root();
  const std::vector<std::unique_ptr<GameObject>>& Children() const { return children_; }
  int ChildCount() const { return static_cast<int>(children_.size()); }
  void SetParent(GameObject* parent, bool keepWorldPose = true);  // null: a root of its scene
  bool IsChildOf(const GameObject& other) const;                  // or the same
  int SiblingIndex() const;
  void SetSiblingIndex(int index);                     // beyond either end: first or last
  GameObject* FindChild(std::string_view path) const;  // "Panel/Title", names from here down

  Scene* GetScene() const { return scene_; }  // none for templates
  void SurviveSceneLoads();                   // moves the whole tree it belongs to out of the scene

  // ---- where it came from
  bool IsTemplate() const { return isTemplate_; }
  const std::string& TemplatePath() const { return templatePath_; }  // the template it is, or was made from
  uint32_t TemplateHash() const { return templateHash_; }            // the same on every peer; 0 for none

 private:
  friend class App;
  friend class AssetReader;
  friend class Assets;
  friend class Cloner;
  friend class Component;
  friend class Scene;
  friend class Scenes;
  friend class Transform;
  friend void Destroy(GameObject&);
  friend void Destroy(Component&);
  friend void DestroyNow(GameObject&);
  friend void DestroyNow(Component&);

  template <class T>
  void CollectHere(std::vector<T*>& found) const {
    for (const auto& component : components_)
      if (T* part = Cast<T>(component.get()); part && component->IsAlive()) found.push_back(part);
  }
  template <class T>
  void CollectBelow(std::vector<T*>& found, bool includeInactive) const {
    if (includeInactive || activeInHierarchy_) CollectHere(found);
    for (const auto& child : children_) child->CollectBelow(found, includeInactive);
  }

  std::vector<std::unique_ptr<GameObject>>& Siblings();
  std::unique_ptr<GameObject> Detach();
  static void Attach(std::unique_ptr<GameObject> child, GameObject* parent, Scene* scene);
  void SetScene(Scene* scene);
  void TellChildrenChanged();

  // Activation in three passes over the tree: the active state, then Awake, then OnEnable.
  void RefreshActive();
  static bool MarkActive(GameObject& object, bool parentActive, std::vector<Ref<Component>>& changed);
  static void WakeAndEnable(const std::vector<Ref<Component>>& components);
  static void Wake(Component& component);
  static void Enable(Component& component);
  static void Disable(Component& component);
  void EndTree();      // every Ref to it and what it carries reads none
  void RunEndHooks();  // OnDisable everywhere, then OnDestroy; children after their parents
  static void EndRunning(Component& component);
  static void EndAwake(Component& component);

  GameObject* parent_ = nullptr;
  Scene* scene_ = nullptr;
  std::vector<std::unique_ptr<GameObject>> children_;
  std::vector<std::unique_ptr<Component>> components_;
  std::string templatePath_;
  uint32_t templateHash_ = 0;
  bool activeSelf_ = true, activeInHierarchy_ = false;
  bool isTemplate_ = false;
  uint8_t frameCalls_ = 0;
  std::vector<Component*> watchers_;  // want to know when it moves
};

// ---------------------------------------------------------------- making and ending

struct InstanceOptions {
  std::optional<Vector3> position;  // as the template says when not given
  std::optional<Quaternion> rotation;
  GameObject* parent = nullptr;
  bool worldPose = true;       // the pose is the world's, or else the parent's
  std::optional<bool> active;  // as the template says when not given
};

// A copy of a template, or of any object: designer's values are copied deeply, references inside the original point
// into the copy. Its Awake and OnEnable have run when this returns.
GameObject& Instantiate(const GameObject& original, const InstanceOptions& options = {});
template <class T>
  requires std::derived_from<T, Component>
T& Instantiate(const T& original, const InstanceOptions& options = {}) {
  size_t index = 0;
  for (const auto& component : original.gameObject->Components()) {
    if (component.get() == &original) break;
    ++index;
  }
  return static_cast<T&>(*Instantiate(*original.gameObject, options).Components()[index]);
}
// Makes copies in two steps, so that references may point anywhere in the tree: first all objects, then their fields.
class Cloner {
 public:
  // Where a reference leads after the copy: into the copied tree, or where it did.
  static Object* CopyOf(Object* original) { return original && original->copy_ ? original->copy_ : original; }

  static std::unique_ptr<GameObject> CloneStructure(const GameObject& original);
  static void CopyFields(const GameObject& original);  // to the copy just made
  static void Forget(const GameObject& original);
  static void Place(std::unique_ptr<GameObject> object, const InstanceOptions& options);
};

// An empty object in the active scene, or below a parent.
GameObject& CreateObject(std::string name, GameObject* parent = nullptr);

// From this call on every Ref to it reads none; its end hooks run, and it goes, after this frame's late updates. So the
// caller may finish with its raw pointer.
void Destroy(GameObject& object);
void Destroy(Component& component);
void Destroy(GameObject& object, float afterSeconds);  // the scaled clock
void DestroyNow(GameObject& object);  // the hooks run inside the call; the memory stays until the frame ends
void DestroyNow(Component& component);

template <class T>
Object* PickAs(Object& object) {
  if constexpr (std::same_as<T, GameObject>) return Cast<GameObject>(&object);
  else {
    if (Cast<T>(&object)) return &object;
    if (auto* gameObject = Cast<GameObject>(&object))
      for (const auto& component : gameObject->Components())
        if (Cast<T>(component.get())) return component.get();
    return nullptr;
  }
}

}  // namespace engine
