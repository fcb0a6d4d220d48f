// Effects, missiles and the like come and go many times a second: they are taken from a pool and put back instead of
// being made and destroyed. A poolable template carries a PoolDescriptor; PoolSystem hands out its copies.
#pragma once

#include <deque>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"

namespace Kalvora {

class IPoolDescriptor {
 public:
  virtual ~IPoolDescriptor() = default;
  virtual Ref<IPoolDescriptor> ObjectPrefab() const = 0;  // the template an instance came from; none on the template
  virtual void SetObjectPrefab(Ref<IPoolDescriptor> prefab) = 0;
  virtual GameObject& PooledObject() = 0;
  virtual int32_t PoolSize() const = 0;  // how many idle instances are kept
  virtual void InitPrefab() = 0;         // on the template, when its pool is made
  virtual void OnGetInstance() = 0;      // on an instance, each time it is handed out
  uint32_t handOut = 0;                  // counts the hand-outs, so that a late return can't take what is in use again
  bool isIdle = false;                   // it waits in its pool
};

// Something that carries poolable templates: an equipped weapon its launch effects.
class IPoolDescriptorCollection {
 public:
  virtual ~IPoolDescriptorCollection() = default;
  virtual std::vector<Ref<IPoolDescriptor>> PoolDescriptors() const = 0;
};

class PoolDescriptor : public Described<PoolDescriptor, Component>, public virtual IPoolDescriptor {
 public:
  static void Describe(ClassBuilder<PoolDescriptor>& descriptor);
  int32_t poolSize = 30;
  Event<> onInitPrefab;
  Event<> onGetInstance;

  Ref<IPoolDescriptor> ObjectPrefab() const override { return prefab_; }
  void SetObjectPrefab(Ref<IPoolDescriptor> prefab) override { prefab_ = std::move(prefab); }
  GameObject& PooledObject() override { return *gameObject; }
  int32_t PoolSize() const override { return poolSize; }
  void InitPrefab() override { onInitPrefab.Raise(); }
  void OnGetInstance() override { onGetInstance.Raise(); }

  virtual void PushBack();
  void PushBack(float delaySeconds);  // unless it was returned before, or handed out anew
  virtual void OnPushBack() {}

 private:
  engine::Task<> PushBackLater(int64_t delayMs, uint32_t handOutThen);
  Ref<IPoolDescriptor> prefab_;
};

// The pools of the running program, one for each template.
class PoolSystem {
 public:
  static void InitPool(IPoolDescriptor& prefab);
  static IPoolDescriptor& GetInstance(IPoolDescriptor& prefab, const Vector3& position = {},
                                      const Quaternion& rotation = {});
  template <class T>
  static T& GetInstance(T& prefab, const Vector3& position = {}, const Quaternion& rotation = {}) {
    return dynamic_cast<T&>(GetInstance(static_cast<IPoolDescriptor&>(prefab), position, rotation));
  }
  static void PushBack(IPoolDescriptor& instance);  // ignored for one that is idle already
  static void Clear();                              // ends every idle instance and forgets the pools
};

}  // namespace Kalvora
