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

// Whether players have built there, on the ground or above it: nobody gets at what appears under a floor or in a locked
// room.
bool IsBuiltOver(const Vector3& place, float radius);
bool IsBuiltOver(const BaseGameEntity& entity);  // also one that is gone, where it was

// An entity that has one calls Begin in its OnSetup. Sources that call Replace include GameSpawnArea.h.
template <class T>
class Respawning {
 public:
  // isRooted: it can't leave its place, and only comes back to one that no building takes.
  explicit Respawning(T& entity, bool isRooted = false) : entity_(entity), isRooted_(isRooted) {}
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
  // Server: for a scene that is loaded anew, where players had built in the place of what was gone.
  void MakeWayForBuildings() {
    if (!entity_.IsServer() || !entity_.IsSceneObject() || !IsBuiltOver(entity_) || !End()) return;
    ComeBack(entity_, *this, 0).Forget();
    entity_.NetworkDestroy();
  }

 private:
  static engine::Task<> ComeBack(T& entity, const Respawning& life, float delay) {
    co_await engine::Delay(engine::CeilToInt(delay * 1000));
    constexpr int64_t LOOK_AGAIN_MS = 5000;
    for (;;) {
      const bool isStillThere = entity.Identity().IsSpawned();  // with no delay of its own, it must first be gone
      if (!isStillThere && !(life.isRooted_ && IsBuiltOver(entity))) break;
      if (!life.hasEnded_) co_return;  // other code has brought it back
      co_await engine::Delay(isStillThere ? 0 : LOOK_AGAIN_MS);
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
  const bool isRooted_;
  bool hasEnded_ = false;  // in this life
};

}  // namespace Kalvora
