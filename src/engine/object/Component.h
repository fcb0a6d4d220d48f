// A part of a game object that does something. The engine calls it back at fixed points of its life and of each frame.
//
// Order of a life: constructor (sets defaults, nothing else) -> designer's values -> Awake, once, at the first
// activation in an active hierarchy -> OnEnable -> Start, once, before its first frame -> frames -> OnDisable ->
// OnDestroy. A callback that throws is logged and the frame goes on.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/object/ClassInfo.h"
#include "engine/object/Object.h"
#include "engine/task/Task.h"

namespace engine {

class GameObject;
class Transform;
class Collider;

class Component : public Object {
 public:
  using DescribedSelf = Component;

  // The object that carries this component, and where that is. Set before Awake, the same for ever.
  class GameObject* gameObject = nullptr;
  class Transform* transform = nullptr;

  const ClassInfo& Class() const override;
  const std::string& Name() const override;  // the game object's

  bool IsEnabled() const { return enabled_; }           // its own switch
  bool IsActiveAndEnabled() const { return running_; }  // and its object is active in the hierarchy
  void SetEnabled(bool enabled);

  // Calls a function again and again, first after some seconds, until the component is disabled. On the scaled clock.
  void Repeat(float firstDelay, float period, std::function<void()> function);
  void CancelRepeats();

  // ---- what the engine calls. Describe nothing here: a class that declares one of the frame calls is found by itself.
  virtual void Awake() {}
  virtual void OnEnable() {}
  virtual void Start() {}
  virtual void FixedUpdate() {}
  virtual void Update() {}
  virtual void LateUpdate() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}
  // The pose has changed for the first time since it was last read. Only for components that call WatchTransform; do
  // little here, remember to look later.
  virtual void OnTransformMoved() {}
  virtual void OnChildrenChanged() {}  // they came, went or changed places; again only for those that watch
  virtual void OnTriggerEnter(Collider& /*other*/) {}
  virtual void OnTriggerStay(Collider& /*other*/) {}
  virtual void OnTriggerExit(Collider& /*other*/) {}
  virtual void OnAnimatorMove() {}  // between Update and LateUpdate, for objects that an animation carries (RootMotion)

 protected:
  void WatchTransform();
  // While there is nothing to do for it in the calls of each frame, it can do without them, and costs nothing. They
  // come again when it joins, or is enabled anew.
  void LeaveFrames();
  void JoinFrames();

 private:
  friend class App;
  friend class AssetReader;
  friend class Cloner;
  friend class GameObject;
  friend class Transform;
  friend void Destroy(Component&);
  friend void DestroyNow(Component&);

  std::vector<Task<>> repeats_;
  int32_t frameSlots_[4] = {-1, -1, -1, -1};  // its places in the App's lists of frame calls
  bool enabled_ = true;
  bool running_ = false;
  bool awake_ = false, awaking_ = false;
  bool started_ = false;
};

// The per-frame callbacks that a class declares: found at compile time, so that others aren't called.
enum FrameCall : uint8_t {
  CALL_FIXED_UPDATE = 1,
  CALL_UPDATE = 2,
  CALL_LATE_UPDATE = 4,
  CALL_ANIMATOR_MOVE = 8,
  CALL_TRIGGER = 16,  // OnTriggerEnter, OnTriggerStay or OnTriggerExit
  CALL_TRIGGER_STAY = 32
};

namespace detail {
// A call that isn't overridden still has the base's type; one that can't be named from here is a protected override.
template <class T>
uint8_t FrameCallsOf() {
  if constexpr (std::derived_from<T, Component>) {
    using Inherited = void (Component::*)();
    using InheritedTrigger = void (Component::*)(Collider&);
    uint8_t calls = 0;
    if constexpr (!requires { requires std::same_as<decltype(&T::FixedUpdate), Inherited>; })
      calls |= CALL_FIXED_UPDATE;
    if constexpr (!requires { requires std::same_as<decltype(&T::Update), Inherited>; }) calls |= CALL_UPDATE;
    if constexpr (!requires { requires std::same_as<decltype(&T::LateUpdate), Inherited>; }) calls |= CALL_LATE_UPDATE;
    if constexpr (!requires { requires std::same_as<decltype(&T::OnAnimatorMove), Inherited>; })
      calls |= CALL_ANIMATOR_MOVE;
    if constexpr (!requires { requires std::same_as<decltype(&T::OnTriggerEnter), InheritedTrigger>; })
      calls |= CALL_TRIGGER;
    if constexpr (!requires { requires std::same_as<decltype(&T::OnTriggerExit), InheritedTrigger>; })
      calls |= CALL_TRIGGER;
    if constexpr (!requires { requires std::same_as<decltype(&T::OnTriggerStay), InheritedTrigger>; })
      calls |= CALL_TRIGGER | CALL_TRIGGER_STAY;
    return calls;
  } else {
    return 0;
  }
}
}  // namespace detail

}  // namespace engine
