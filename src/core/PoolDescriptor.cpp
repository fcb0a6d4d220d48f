#include "core/PoolDescriptor.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

static const engine::Register<PoolDescriptor> registered;

void PoolDescriptor::Describe(ClassBuilder<PoolDescriptor>& descriptor) {
  descriptor.Fields<&PoolDescriptor::poolSize, &PoolDescriptor::onInitPrefab, &PoolDescriptor::onGetInstance>();
}

void PoolDescriptor::PushBack() {
  OnPushBack();
  PoolSystem::PushBack(*this);
}

void PoolDescriptor::PushBack(float delaySeconds) {
  PushBackLater(engine::TruncateTo<int64_t>(delaySeconds * 1000), handOut).Forget();
}

engine::Task<> PoolDescriptor::PushBackLater(int64_t delayMs, uint32_t handOutThen) {
  co_await engine::Delay(delayMs);
  if (!isIdle && handOut == handOutThen) PushBack();
}

// ---------------------------------------------------------------- PoolSystem

using Pools = OrderedMap<IPoolDescriptor*, std::deque<Ref<IPoolDescriptor>>>;  // by template
static Pools& GetPools() { return engine::App::Current().Shared<Pools>(); }

static IPoolDescriptor& MakeInstance(IPoolDescriptor& prefab) {
  GameObject& object = Instantiate(prefab.PooledObject(), {.active = false});
  auto& instance = *object.GetComponent<IPoolDescriptor>();
  instance.SetObjectPrefab(&prefab);
  return instance;
}

void PoolSystem::InitPool(IPoolDescriptor& prefab) {
  if (GetPools().Has(&prefab)) return;
  GetPools()[&prefab] = {};  // known from now on, in case that this asks for one
  prefab.InitPrefab();
  std::deque<Ref<IPoolDescriptor>> idle;
  for (int32_t i = 0; i < prefab.PoolSize(); ++i) {
    IPoolDescriptor& instance = MakeInstance(prefab);
    instance.isIdle = true;
    idle.emplace_back(&instance);
  }
  GetPools()[&prefab] = std::move(idle);
}

IPoolDescriptor& PoolSystem::GetInstance(IPoolDescriptor& prefab, const Vector3& position, const Quaternion& rotation) {
  InitPool(prefab);
  std::deque<Ref<IPoolDescriptor>>& idle = GetPools()[&prefab];
  IPoolDescriptor* instance = nullptr;
  while (!instance && !idle.empty()) {  // some may have ended with their scene
    instance = idle.front();
    idle.pop_front();
  }
  if (!instance) instance = &MakeInstance(prefab);
  instance->isIdle = false;
  ++instance->handOut;
  GameObject& object = instance->PooledObject();
  object.transform.SetPose(position, rotation);
  object.SetActive(true);
  instance->OnGetInstance();
  return *instance;
}

void PoolSystem::PushBack(IPoolDescriptor& instance) {
  if (instance.isIdle) return;
  GameObject& object = instance.PooledObject();
  const auto warn = [&](std::string_view reason) {
    engine::LogWarning("PoolSystem", engine::Str("Cannot push back (", object.Name(), "). ", reason));
  };
  const Ref<IPoolDescriptor> prefab = instance.ObjectPrefab();
  if (!prefab) return warn("The instance's prefab is empty");
  std::deque<Ref<IPoolDescriptor>>* idle = GetPools().Find(prefab);
  if (!idle) return warn("The instance's prefab does not initailized yet.");
  if (static_cast<int32_t>(idle->size()) >= prefab->PoolSize()) return Destroy(object);
  instance.isIdle = true;
  object.SetActive(false);
  // Whatever listens to that may have added a pool, which moves the others.
  if ((idle = GetPools().Find(prefab))) idle->emplace_back(&instance);
}

void PoolSystem::Clear() {
  for (auto& [prefab, idle] : GetPools())
    for (const Ref<IPoolDescriptor>& instance : idle)
      if (instance) Destroy(instance->PooledObject());
  GetPools().Clear();
}

}  // namespace Kalvora
