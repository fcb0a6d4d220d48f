// Finds entities near the player's character, at its client: people, items, enemies. The caller adds one to an object
// of its own, sets the kinds to look for, and reads the lists, which are sorted by distance.
//
//   auto& detector = engine::CreateObject("Conversations").AddComponent<NearbyEntityDetector>();
//   detector.detectingRadius = 3;
//   detector.findNpc = detector.findWarpPortal = true;
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"

namespace Kalvora {

class NearbyEntityDetector : public Described<NearbyEntityDetector, Component> {
 public:
  // ---- what it looks for; may be changed at any time, and counts for what comes near from then on
  float detectingRadius = 0;
  bool findPlayer = false, findOnlyAlivePlayers = false, findPlayerToAttack = false;  // only those it can damage
  bool findMonster = false, findOnlyAliveMonsters = false, findMonsterToAttack = false;
  bool findNpc = false, findItemDrop = false;
  bool findBuilding = false, findOnlyAliveBuildings = false, findOnlyActivatableBuildings = false;
  bool findVehicle = false, findWarpPortal = false, findItemsContainer = false;

  // ---- what it has found
  std::vector<Ref<BaseCharacterEntity>> characters;     // players and monsters together
  std::vector<Ref<BasePlayerCharacterEntity>> players;  // never the player's own character
  std::vector<Ref<BaseMonsterCharacterEntity>> monsters;
  std::vector<Ref<NpcEntity>> npcs;
  std::vector<Ref<ItemDropEntity>> itemDrops;
  std::vector<Ref<BuildingEntity>> buildings;
  std::vector<Ref<VehicleEntity>> vehicles;
  std::vector<Ref<WarpPortalEntity>> warpPortals;
  std::vector<Ref<ItemsContainerEntity>> itemsContainers;
  Event<> onUpdateList;  // the lists have changed

  // The nearest of a list, or none.
  template <class T>
  static T* First(const std::vector<Ref<T>>& entities) {
    for (const Ref<T>& entity : entities)
      if (entity) return entity;
    return nullptr;
  }

  // What is of no kind that it looks for is ignored until then.
  void ClearExcludeColliders() { excludeColliders_.clear(); }

  void Awake() override;
  void Start() override;
  void Update() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;

 private:
  bool IsLookedFor(BaseGameEntity* entity);
  bool AddEntity(BaseGameEntity* entity);
  void LookAgain();
  bool RemoveEntity(BaseGameEntity* entity);
  template <class Action>
  bool OnListsOf(BaseGameEntity* entity, bool isFiltered, Action action);
  template <class Action>
  void ForEachList(Action action);
  void SetRadius();

  std::unordered_set<int32_t> excludeColliders_;               // by instance id
  std::unordered_map<int32_t, Ref<BaseGameEntity>> touching_;  // by collider: an entity may have several
  double lookedAgainAt_ = 0;                                   // on the unscaled clock
};

}  // namespace Kalvora
