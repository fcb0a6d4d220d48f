#include "engine/object/GameObject.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace engine {

GameObject::GameObject(std::string name) : name(std::move(name)) {}
GameObject::~GameObject() = default;

const ClassInfo& GameObject::Class() const { return ClassOf<GameObject>(); }

// ---------------------------------------------------------------- components

Component& GameObject::AddComponent(std::unique_ptr<Component> component) {
  Component& added = *component;
  for (const ClassInfo* info = &added.Class(); info; info = info->base)
    for (const auto& needed : info->needs)
      if (std::ranges::none_of(components_, [&](const auto& each) { return each->Class().Is(needed()); }))
        AddComponent(needed());
  added.gameObject = this;
  added.transform = &transform;
  const bool hearsTriggers = added.Class().frameCalls & ~frameCalls_ & CALL_TRIGGER;
  frameCalls_ |= added.Class().frameCalls;
  components_.push_back(std::move(component));
  if (hearsTriggers) transform.Moved();  // its colliders search for listeners again
  if (activeInHierarchy_) WakeAndEnable({Ref<Component>(&added)});
  return added;
}

Component* GameObject::AddComponent(const ClassInfo& info) {
  if (!info.create || !info.Is(ClassOf<Component>())) return nullptr;
  return &AddComponent(std::unique_ptr<Component>(static_cast<Component*>(info.create().release())));
}

// ---------------------------------------------------------------- activation

void GameObject::SetActive(bool active) {
  if (activeSelf_ == active) return;
  activeSelf_ = active;
  RefreshActive();
}

// A list of components, used again since effects come and go all the time. A component that wakes may change other
// objects, which makes lists of their own.
struct SpareComponentList {
  std::vector<Ref<Component>> list;
};

void GameObject::RefreshActive() {
  const bool parentActive = parent_ ? parent_->activeInHierarchy_ : scene_ != nullptr;
  std::vector<Ref<Component>>& spare = App::Current().Shared<SpareComponentList>().list;
  std::vector<Ref<Component>> changed = std::exchange(spare, {});
  if (MarkActive(*this, parentActive, changed)) {
    if (activeInHierarchy_) WakeAndEnable(changed);
    else
      for (const auto& component : changed) {
        if (!component || component->gameObject->activeInHierarchy_) continue;
        // One that deactivates its own object in Awake is told so, although it was never enabled.
        if (component->running_ || component->awaking_) Disable(*component);
      }
  }
  changed.clear();
  spare = std::move(changed);
}

bool GameObject::MarkActive(GameObject& object, bool parentActive, std::vector<Ref<Component>>& changed) {
  const bool active = parentActive && object.activeSelf_;
  if (active == object.activeInHierarchy_) return false;
  object.activeInHierarchy_ = active;
  for (const auto& component : object.components_) changed.emplace_back(component.get());
  for (const auto& child : object.children_) MarkActive(*child, active, changed);
  return true;
}

void GameObject::WakeAndEnable(const std::vector<Ref<Component>>& components) {
  const auto stillActive = [](const Ref<Component>& component) {
    return component && component->gameObject->activeInHierarchy_;
  };
  for (const auto& component : components)
    if (stillActive(component) && !component->awake_) Wake(*component);
  for (const auto& component : components)
    if (stillActive(component) && component->enabled_ && !component->running_) Enable(*component);
}

void GameObject::Wake(Component& component) {
  component.awake_ = component.awaking_ = true;
  try {
    component.Awake();
  } catch (...) {
    LogException(component.Class().name, "Awake");
  }
  component.awaking_ = false;
}

void GameObject::Enable(Component& component) {
  component.running_ = true;
  try {
    component.OnEnable();
  } catch (...) {
    LogException(component.Class().name, "OnEnable");
  }
  if (!component.running_ || !component.IsAlive()) return;
  if (component.started_) App::Current().JoinCalls(component);
  else App::Current().toStart_.emplace_back(&component);
}

void GameObject::Disable(Component& component) {
  component.running_ = false;
  App::Current().LeaveCalls(component);
  component.CancelRepeats();
  try {
    component.OnDisable();
  } catch (...) {
    LogException(component.Class().name, "OnDisable");
  }
}

// ---------------------------------------------------------------- hierarchy

GameObject& GameObject::Root() {
  GameObject* at = this;
  while (at->parent_) at = at->parent_;
  return *at;
}

bool GameObject::IsChildOf(const GameObject& other) const {
  for (const GameObject* at = this; at; at = at->parent_)
    if (at == &other) return true;
  return false;
}

std::vector<std::unique_ptr<GameObject>>& GameObject::Siblings() {
  return parent_ ? parent_->children_ : scene_->roots_;
}

int GameObject::SiblingIndex() const {
  if (!parent_ && !scene_) return 0;
  const auto& siblings = const_cast<GameObject*>(this)->Siblings();
  return static_cast<int>(std::find_if(siblings.begin(), siblings.end(), [&](auto& s) { return s.get() == this; }) -
                          siblings.begin());
}

void GameObject::SetSiblingIndex(int index) {
  if (!parent_ && !scene_) return;
  auto& siblings = Siblings();
  const auto from = siblings.begin() + SiblingIndex();
  const auto to = siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
  if (from == to) return;
  if (from < to) std::rotate(from, from + 1, to + 1);
  else std::rotate(to, from, from + 1);
  if (parent_) parent_->TellChildrenChanged();
}

void GameObject::TellChildrenChanged() {
  for (Component* watcher : watchers_)
    if (watcher->IsAlive()) watcher->OnChildrenChanged();
}

std::unique_ptr<GameObject> GameObject::Detach() {
  if (!parent_ && !scene_) return nullptr;
  auto& siblings = Siblings();
  const auto place = siblings.begin() + SiblingIndex();
  std::unique_ptr<GameObject> self = std::move(*place);
  siblings.erase(place);
  if (parent_) parent_->TellChildrenChanged();
  parent_ = nullptr;
  scene_ = nullptr;
  return self;
}

void GameObject::Attach(std::unique_ptr<GameObject> child, GameObject* parent, Scene* scene) {
  child->parent_ = parent;
  child->SetScene(parent ? parent->scene_ : scene);
  auto& siblings = parent ? parent->children_ : scene->roots_;
  siblings.push_back(std::move(child));
  if (parent) parent->TellChildrenChanged();
}

void GameObject::SetScene(Scene* scene) {
  scene_ = scene;
  for (const auto& child : children_) child->SetScene(scene);
}

void GameObject::SetParent(GameObject* parent, bool keepWorldPose) {
  if (parent == parent_ || isTemplate_ || !scene_) return;
  if (parent && parent->IsChildOf(*this)) {
    LogError("GameObject", Str(name, " can't be put below its own child ", parent->name));
    return;
  }
  const Vector3 position = transform.Position(), scale = transform.LossyScale();
  const Quaternion rotation = transform.Rotation();
  Scene* scene = scene_;
  std::unique_ptr<GameObject> self = Detach();
  Attach(std::move(self), parent, scene);
  if (keepWorldPose) {
    const Vector3 above = parent ? parent->transform.LossyScale() : Vector3::One();
    const auto divide = [](float value, float by) { return by == 0 ? value : value / by; };
    transform.localScale_ = {divide(scale.x, above.x), divide(scale.y, above.y), divide(scale.z, above.z)};
    transform.SetPose(position, rotation);
  }
  transform.Moved();
  RefreshActive();
}

GameObject* GameObject::FindChild(std::string_view path) const {
  const size_t slash = path.find('/');
  const std::string_view first = path.substr(0, slash);
  for (const auto& child : children_) {
    if (child->name != first || !child->IsAlive()) continue;
    if (slash == std::string_view::npos) return child.get();
    if (GameObject* found = child->FindChild(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

void GameObject::SurviveSceneLoads() {
  GameObject& root = Root();
  Scene& surviving = App::Current().scenes.Surviving();
  if (root.scene_ && root.scene_ != &surviving) Attach(root.Detach(), nullptr, &surviving);
}

// ---------------------------------------------------------------- copies

std::unique_ptr<GameObject> Cloner::CloneStructure(const GameObject& original) {
  auto copy = std::make_unique<GameObject>(original.name);
  const_cast<GameObject&>(original).copy_ = copy.get();
  copy->tag = original.tag;
  copy->layer = original.layer;
  copy->activeSelf_ = original.activeSelf_;
  copy->templatePath_ = original.templatePath_;
  copy->templateHash_ = original.templateHash_;
  copy->transform.SetLocalPosition(original.transform.LocalPosition());
  copy->transform.SetLocalRotation(original.transform.LocalRotation());
  copy->transform.SetLocalScale(original.transform.LocalScale());
  for (const auto& component : original.components_) {
    std::unique_ptr<Object> made = component->Class().create();
    component->copy_ = made.get();
    copy->AddComponent(std::unique_ptr<Component>(static_cast<Component*>(made.release())));
  }
  for (const auto& child : original.children_) {
    std::unique_ptr<GameObject> below = CloneStructure(*child);
    below->parent_ = copy.get();
    copy->children_.push_back(std::move(below));
  }
  return copy;
}

void Cloner::CopyFields(const GameObject& original) {
  for (const auto& component : original.components_) {
    Object& from = *component;
    if (!from.copy_) continue;
    CopyRecord(from.copy_, &from, from.Class());
    static_cast<Component*>(from.copy_)->enabled_ = component->enabled_;  // files say it among the fields
  }
  for (const auto& child : original.children_) CopyFields(*child);
}

void Cloner::Forget(const GameObject& original) {
  const_cast<GameObject&>(original).copy_ = nullptr;
  for (const auto& component : original.components_) component->copy_ = nullptr;
  for (const auto& child : original.children_) Forget(*child);
}

GameObject& Instantiate(const GameObject& original, const InstanceOptions& options) {
  std::unique_ptr<GameObject> copy = Cloner::CloneStructure(original);
  Cloner::CopyFields(original);
  Cloner::Forget(original);
  GameObject& made = *copy;
  Cloner::Place(std::move(copy), options);
  return made;
}

void Cloner::Place(std::unique_ptr<GameObject> object, const InstanceOptions& options) {
  GameObject& made = *object;
  if (options.active) made.activeSelf_ = *options.active;
  GameObject::Attach(std::move(object), options.parent, &App::Current().scenes.Active());
  Transform& transform = made.transform;
  transform.Moved();
  if (options.worldPose) {
    if (options.position) transform.SetPosition(*options.position);
    if (options.rotation) transform.SetRotation(*options.rotation);
  } else {
    if (options.position) transform.SetLocalPosition(*options.position);
    if (options.rotation) transform.SetLocalRotation(*options.rotation);
  }
  made.RefreshActive();
}

GameObject& CreateObject(std::string name, GameObject* parent) {
  auto object = std::make_unique<GameObject>(std::move(name));
  GameObject& made = *object;
  Cloner::Place(std::move(object), {.parent = parent});
  return made;
}

// ---------------------------------------------------------------- the end

void GameObject::EndTree() {
  for (const auto& component : components_) {
    component->EndLife();
    App::Current().LeaveCalls(*component);
  }
  EndLife();
  for (const auto& child : children_) child->EndTree();
}

void GameObject::RunEndHooks() {
  const auto forAll = [](GameObject& object, auto& self, void (*hook)(Component&)) -> void {
    for (size_t i = 0; i < object.components_.size(); ++i) hook(*object.components_[i]);
    for (size_t i = 0; i < object.children_.size(); ++i) self(*object.children_[i], self, hook);
  };
  forAll(*this, forAll, &EndRunning);
  forAll(*this, forAll, &EndAwake);
}

void GameObject::EndRunning(Component& component) {
  if (component.running_) Disable(component);
}

void GameObject::EndAwake(Component& component) {
  if (!component.awake_) return;
  component.awake_ = false;
  try {
    component.OnDestroy();
  } catch (...) {
    LogException(component.Class().name, "OnDestroy");
  }
}

void Destroy(GameObject& object) {
  if (!object.IsAlive() || object.IsTemplate()) return;
  object.EndTree();
  App::Current().destroyed_.push_back(&object);
}

void Destroy(Component& component) {
  if (!component.IsAlive()) return;
  component.EndLife();
  App::Current().LeaveCalls(component);
  App::Current().destroyedComponents_.push_back(&component);
}

static Task<> DestroyLater(Ref<GameObject> object, float seconds) {
  co_await DelaySeconds(seconds);
  if (object) Destroy(*object);
}

void Destroy(GameObject& object, float afterSeconds) {
  if (afterSeconds <= 0) return Destroy(object);
  DestroyLater(&object, afterSeconds).Forget();
}

void DestroyNow(GameObject& object) {
  if (object.IsTemplate()) return;
  if (object.IsAlive()) object.EndTree();
  object.RunEndHooks();
  if (auto self = object.Detach()) App::Current().gone_.push_back(std::move(self));
}

void DestroyNow(Component& component) {
  if (component.IsAlive()) {
    component.EndLife();
    App::Current().LeaveCalls(component);
  }
  GameObject::EndRunning(component);
  GameObject::EndAwake(component);
  std::erase(component.gameObject->watchers_, &component);
  auto& components = component.gameObject->components_;
  const auto place =
      std::find_if(components.begin(), components.end(), [&](const auto& each) { return each.get() == &component; });
  if (place == components.end()) return;
  App::Current().goneComponents_.push_back(std::move(*place));
  components.erase(place);
}

}  // namespace engine
