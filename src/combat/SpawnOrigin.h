// What a place has and gets again: monsters, things to pick up, trees and rocks. When one has ended it stays for a
// moment and goes, and later there is another one: from the spawn area that made it, or itself where it belongs to the
// scene.
#pragma once

#include "core/Names.h"
#include "engine/task/Task.h"

namespace Kalvora {

template <class T>
class GameSpawnArea;

// Where an entity comes from: the spawn area that made it, as what, and where. It tells the entity before it is
// spawned.
template <class T>
struct SpawnOrigin {
  Ref<GameSpawnArea<T>> area;  // none: it was placed, called or dropped
  Ref<T> prefab;
  int16_t level = 0;
  Vector3 position;
};

// The rotation of something that comes back.
Quaternion RandomYaw();

// An entity that has one calls Begin in its OnSetup. Sources that call Replace include GameSpawnArea.h.
template <class T>
class Respawning {
 public:
  explicit Respawning(T& entity) : entity_(entity) {}
  SpawnOrigin<T> origin;

  void Begin() {
    hasEnded_ = false;
    if (!origin.area) origin.position = entity_.transform->Position();
  }
  bool HasEnded() const { return hasEnded_; }

  // Server: its life is over. False: it was before. Then it goes after so many seconds, and so many later there is
  // another one.
  bool End() { return !std::exchange(hasEnded_, true); }
  void Replace(float destroyDelay, float destroyRespawnDelay) {
    const float ofArea = origin.area ? origin.area->respawnDelay : 0;
    const float delay = destroyDelay + (ofArea > 0 ? ofArea : destroyRespawnDelay);
    if (origin.area) origin.area->Spawn(origin.prefab, origin.level, delay).Forget();
    else if (entity_.IsSceneObject()) ComeBack(entity_, *this, delay).Forget();
    entity_.NetworkDestroy(destroyDelay);
  }

 private:
  static engine::Task<> ComeBack(T& entity, const Respawning& life, float delay) {
    co_await engine::Delay(engine::CeilToInt(delay * 1000));
    while (entity.Identity().IsSpawned()) {  // with no delay of its own, it must first be gone
      if (!life.hasEnded_) co_return;        // other code has brought it back
      co_await engine::NextFrame();
    }
    auto* world = entity.Identity().Manager();
    if (!world || !world->IsServer()) co_return;
    const Quaternion rotation = RandomYaw();
    entity.Teleport(life.origin.position, rotation);  // wherever it was going
    entity.transform->SetPose(life.origin.position, rotation);
    if (!world->Spawn(entity.Identity())) co_return;
    if constexpr (requires { entity.OnRespawn(); }) entity.OnRespawn();
  }

  T& entity_;
  bool hasEnded_ = false;  // in this life
};

}  // namespace Kalvora
