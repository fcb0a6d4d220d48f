// A place in a map that the server fills with monsters, harvestables or things to pick up, and keeps filled: what dies
// or is taken asks its area for another one. What finds no room waits and is tried again.
//
//   { "position": [40, 5, 0], "MonsterSpawnArea": { "randomRadius": 12, "amount": 6, "entityTemplate": "entities/monsters/MeadowSlime" } }
#pragma once

#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/object/Layers.h"
#include "engine/task/Task.h"
#include "gamedata/GameArea.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

// So many of one template, at one level.
template <class T>
struct SpawnTemplateData {
  Ref<T> entityTemplate;
  int16_t level = 0;
  int16_t amount = 0;
  static void Describe(ClassBuilder<SpawnTemplateData>& data) {
    data.template Fields<&SpawnTemplateData::entityTemplate, &SpawnTemplateData::level, &SpawnTemplateData::amount>();
  }
};

template <class T>
class GameSpawnArea : public Described<GameSpawnArea<T>, GameArea> {
 public:
  static void Describe(ClassBuilder<GameSpawnArea>& area) {
    area.template Fields<&GameSpawnArea::entityTemplate, &GameSpawnArea::minLevel, &GameSpawnArea::maxLevel,
                         &GameSpawnArea::amount, &GameSpawnArea::respawnDelay,
                         &GameSpawnArea::respawnPendingEntitiesDelay, &GameSpawnArea::spawningTemplates>();
  }

  // ---- set by the designer
  Ref<T> entityTemplate;
  int16_t minLevel = 1, maxLevel = 1;  // the upper one is left out, unless both are the same
  int16_t amount = 1;
  float respawnDelay = 0;  // seconds until there is another one; 0: as its template says
  float respawnPendingEntitiesDelay = 5;
  std::vector<SpawnTemplateData<T>> spawningTemplates;  // and these besides

  virtual std::vector<SpawnTemplateData<T>> SpawningTemplates() const { return spawningTemplates; }
  virtual void RegisterTemplates() = 0;  // makes them known to the game's tables, on every program

  // ---- on the server
  virtual void SpawnAll() {
    SpawnByAmount(entityTemplate,
                  static_cast<int16_t>(engine::App::Current().random.Range(int32_t{minLevel}, int32_t{maxLevel})),
                  amount);
    for (const SpawnTemplateData<T>& data : SpawningTemplates())
      SpawnByAmount(data.entityTemplate, data.level, data.amount);
  }
  virtual void SpawnByAmount(const Ref<T>& wanted, int16_t level, int16_t count) {
    for (; wanted && count > 0; --count) Spawn(wanted, level, 0).Forget();
  }
  // One more after so many seconds of real time, at the earliest in the next frame.
  virtual engine::Task<> Spawn(Ref<T> wanted, int16_t level, float delay) {
    co_await engine::Delay(engine::ToInt(delay * 1000), engine::Clock::Unscaled);
    const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
    if (wanted && manager && manager->IsServer()) SpawnInternal(wanted, level);
  }
  size_t PendingCount() const { return pending_.size(); }  // those that wait for room

  void Awake() override { this->gameObject->layer = engine::Layers::IGNORE_RAYCAST; }
  void LateUpdate() override {
    if (pending_.empty()) return;
    respawnPendingEntitiesTimer_ += engine::App::Current().time.deltaTime;
    if (respawnPendingEntitiesTimer_ < respawnPendingEntitiesDelay) return;
    respawnPendingEntitiesTimer_ = 0;
    for (const SpawnTemplateData<T>& data : std::exchange(pending_, {})) {
      if (!data.entityTemplate) continue;
      engine::LogWarning(this->gameObject->name,
                         engine::Str("Spawning pending entities, Prefab: ", data.entityTemplate->gameObject->name,
                                     ", Amount: ", data.amount, "."));
      SpawnByAmount(data.entityTemplate, data.level, data.amount);
    }
  }

 protected:
  // Only land: a player may have built a floor into a hill, and what is made on that would be inside the hill for ever.
  int32_t GroundLayerMask() const override {
    return GameInstance::Singleton()->GetHarvestableSpawnGroundDetectionLayerMask();
  }

  // Makes one now; none when there is no room, and then it is tried again later.
  virtual T* SpawnInternal(const Ref<T>& wanted, int16_t level) = 0;

  T* Make(const Ref<T>& wanted, const Vector3& position, const Quaternion& rotation) {
    engine::NetworkObject* made =
        BaseGameNetworkManager::Singleton()->Instantiate(wanted->gameObject->TemplateHash(), position, rotation);
    return made ? made->gameObject->template GetComponent<T>() : nullptr;
  }
  T* Show(T& entity) { return BaseGameNetworkManager::Singleton()->Spawn(entity.Identity()) ? &entity : nullptr; }
  T* Postpone(const Ref<T>& wanted, int16_t level, std::string_view why) {
    pending_.push_back({wanted, level, 1});
    engine::LogWarning(this->gameObject->name, engine::Str(why, pending_.size()));
    return nullptr;
  }

 private:
  std::vector<SpawnTemplateData<T>> pending_;
  float respawnPendingEntitiesTimer_ = 0;
};

}  // namespace Kalvora
