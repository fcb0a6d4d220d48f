// Everything with an identity: game objects, their components, and the designer's data.
//
// The creator of an object owns it (the scene its game objects, a game object its components, the App its assets); all
// others hold a Ref, a weak reference, which reads as none from the moment the object is destroyed. A raw pointer lives
// no longer than the call it was passed to. Main thread only.
#pragma once

#include <cassert>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>

namespace engine {

struct ClassInfo;
class TaskState;

// Outlives its object for as long as something refers to it.
struct Life {
  bool alive = true;
  uint32_t references = 1;     // the object itself is one
  TaskState* tasks = nullptr;  // the tasks that end with the object
};

class Object {
 public:
  Object() = default;
  Object(const Object&) = delete;  // copies are made by Instantiate, which knows what a copy is
  virtual ~Object();

  virtual const ClassInfo& Class() const;   // of the most derived class
  virtual const std::string& Name() const;  // for people; not unique

  int32_t InstanceId() const;  // negative and never given again while the program runs

  // False from the call to Destroy on, although the object stands until the end of the frame.
  bool IsAlive() const { return !life_ || life_->alive; }

 protected:
  friend class TaskState;
  friend class Lives;
  void EndLife();  // every Ref reads none from here on, and the object's tasks end

 private:
  template <class T>
  friend class Ref;
  friend class AssetReader;
  friend class Cloner;
  Life* GetLife() const {
    if (!life_) life_ = new Life;  // shared by hand: a Ref is two pointers and costs no atomic operation
    return life_;
  }

  mutable Life* life_ = nullptr;
  mutable int32_t instanceId_ = 0;
  Object* copy_ = nullptr;  // while a template is being copied: this object's copy
};

// Refers to an object, or to an object by one of its interfaces, without keeping it alive.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}  // NOLINT
  Ref(T* object) {        // NOLINT
    if (!object) return;
    object_ = object;
    if constexpr (std::derived_from<T, Object>) life_ = object->GetLife();
    else life_ = dynamic_cast<const Object&>(*object).GetLife();
    ++life_->references;
  }
  template <class U>
    requires std::convertible_to<U*, T*>
  Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}  // NOLINT
  Ref(const Ref& other) : object_(other.object_), life_(other.life_) {
    if (life_) ++life_->references;
  }
  Ref(Ref&& other) noexcept
      : object_(std::exchange(other.object_, nullptr)), life_(std::exchange(other.life_, nullptr)) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    std::swap(life_, other.life_);
    return *this;
  }
  ~Ref() {
    if (life_ && --life_->references == 0) delete life_;
  }

  T* Get() const { return life_ && life_->alive ? object_ : nullptr; }
  T* operator->() const {
    assert(Get() && "the object is gone: test the Ref before using it");
    return object_;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get() != nullptr; }
  operator T*() const { return Get(); }  // NOLINT: a Ref can be passed where the object is wanted
  bool operator==(const Ref& other) const { return Get() == other.Get(); }
  template <class U>
    requires std::convertible_to<U*, const T*>
  bool operator==(U* other) const {  // for every kind of pointer itself, or the conversions would make it ambiguous
    return Get() == other;
  }
  bool operator==(std::nullptr_t) const { return Get() == nullptr; }

 private:
  T* object_ = nullptr;
  Life* life_ = nullptr;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
  size_t operator()(const engine::Ref<T>& ref) const { return std::hash<T*>{}(ref.Get()); }
};
