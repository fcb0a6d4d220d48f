#include "entities/NearbyEntityDetector.h"

#include <algorithm>

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/RigidBody.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<NearbyEntityDetector> registered;

// ---------------------------------------------------------------- the ball around the player

void NearbyEntityDetector::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }

void NearbyEntityDetector::Start() {
  const auto make = [&]<class Ball, class Body>() {
    auto& body = gameObject->AddComponent<Body>();
    body.isKinematic = body.freezePosition = body.freezeRotation = true;
    body.useGravity = false;
    gameObject->AddComponent<Ball>().SetTrigger(true);
  };
  if (IsFlatWorld()) make.operator()<engine::CircleCollider2D, engine::RigidBody2D>();
  else make.operator()<engine::SphereCollider, engine::RigidBody>();
  SetRadius();
}

void NearbyEntityDetector::SetRadius() {
  const auto set = [&](auto* ball) {
    if (ball && ball->Radius() != detectingRadius) ball->SetRadius(detectingRadius);
  };
  set(gameObject->GetComponent<engine::SphereCollider>());
  set(gameObject->GetComponent<engine::CircleCollider2D>());
}

template <class Action>
void NearbyEntityDetector::ForEachList(Action action) {
  action(characters), action(players), action(monsters), action(npcs), action(itemDrops), action(buildings),
      action(vehicles), action(warpPortals), action(itemsContainers);
}

void NearbyEntityDetector::Update() {
  const Ref<BasePlayerCharacterEntity> player = GameInstance::PlayingCharacterEntity();
  if (!player) return;
  SetRadius();
  const Vector3 position = player->transform->Position();
  transform->SetPosition(position);
  // Takes out entities that have ended or were switched off: no collider tells that they have left.
  const auto isGone = [](const auto& entity) { return !entity || !entity->gameObject->IsActiveInHierarchy(); };
  std::erase_if(touching_, [&](const auto& touching) { return isGone(touching.second); });
  LookAgain();
  ForEachList([&](auto& entities) {
    const bool hasLost = std::erase_if(entities, isGone) > 0;
    const auto isNearer = [&](const auto& a, const auto& b) {
      return (a->transform->Position() - position).SqrMagnitude() <
             (b->transform->Position() - position).SqrMagnitude();
    };
    // They are sorted but for a few: each goes behind all that aren't farther.
    for (auto entity = entities.begin(); entity != entities.end(); ++entity)
      std::rotate(std::upper_bound(entities.begin(), entity, *entity, isNearer), entity, entity + 1);
    if (hasLost) onUpdateList.Raise();
  });
}

// Adds entities that were near already and fit a list by now: resurrected characters, and those that have left a safe
// area.
void NearbyEntityDetector::LookAgain() {
  constexpr double PAUSE = 0.5;
  const double now = engine::App::Current().time.unscaledTime;
  if (now - lookedAgainAt_ < PAUSE) return;
  lookedAgainAt_ = now;
  std::unordered_set<const BaseGameEntity*> listed;  // thousands of things may lie around the player
  ForEachList([&](const auto& entities) {
    for (const auto& entity : entities) listed.insert(entity.Get());
  });
  bool hasFound = false;
  for (const auto& [collider, entity] : touching_)
    if (!listed.contains(entity.Get()) && AddEntity(entity)) hasFound = true;
  if (hasFound) onUpdateList.Raise();
}

// ---------------------------------------------------------------- entities that come and go

static BaseGameEntity* EntityOf(const engine::Collider& collider) {
  const auto* part = collider.gameObject->GetComponent<IGameEntity>();
  return part ? part->Entity() : nullptr;
}

void NearbyEntityDetector::OnTriggerEnter(engine::Collider& other) {
  if (excludeColliders_.contains(other.InstanceId())) return;
  BaseGameEntity* entity = EntityOf(other);
  if (!IsLookedFor(entity)) {
    excludeColliders_.insert(other.InstanceId());
    return;
  }
  touching_[other.InstanceId()] = entity;
  if (AddEntity(entity)) onUpdateList.Raise();
}

void NearbyEntityDetector::OnTriggerExit(engine::Collider& other) {
  if (touching_.erase(other.InstanceId()) == 0) return;
  BaseGameEntity* entity = EntityOf(other);
  const bool isStillHere =
      std::ranges::any_of(touching_, [&](const auto& touching) { return touching.second == entity; });
  if (!isStillHere && RemoveEntity(entity)) onUpdateList.Raise();
}

// Does something with each list in which an entity belongs. The first of its kinds that is looked for decides.
template <class Action>
bool NearbyEntityDetector::OnListsOf(BaseGameEntity* entity, bool isFiltered, Action action) {
  const Ref<BasePlayerCharacterEntity> playing = GameInstance::PlayingCharacterEntity();
  const auto passes = [&](const DamageableEntity& found, bool onlyAlive, bool toAttack) {
    if (!isFiltered) return true;
    return !(onlyAlive && found.IsDead()) &&
           !(toAttack && !(playing && found.CanReceiveDamageFrom(playing->GetInfo())));
  };
  if (auto* player = engine::Cast<BasePlayerCharacterEntity>(entity);
      findPlayer && player && player != playing.Get() && passes(*player, findOnlyAlivePlayers, findPlayerToAttack))
    return action(characters, player) && action(players, player);
  if (auto* monster = engine::Cast<BaseMonsterCharacterEntity>(entity);
      findMonster && monster && passes(*monster, findOnlyAliveMonsters, findMonsterToAttack))
    return action(characters, monster) && action(monsters, monster);
  if (auto* npc = engine::Cast<NpcEntity>(entity); findNpc && npc) return action(npcs, npc);
  if (auto* drop = engine::Cast<ItemDropEntity>(entity); findItemDrop && drop) return action(itemDrops, drop);
  if (auto* building = engine::Cast<BuildingEntity>(entity);
      findBuilding && building && passes(*building, findOnlyAliveBuildings, false) &&
      !(isFiltered && findOnlyActivatableBuildings && !building->Activatable()))
    return action(buildings, building);
  if (auto* vehicle = engine::Cast<VehicleEntity>(entity); findVehicle && vehicle) return action(vehicles, vehicle);
  if (auto* portal = engine::Cast<WarpPortalEntity>(entity); findWarpPortal && portal)
    return action(warpPortals, portal);
  if (auto* container = engine::Cast<ItemsContainerEntity>(entity); findItemsContainer && container)
    return action(itemsContainers, container);
  return false;
}

bool NearbyEntityDetector::IsLookedFor(BaseGameEntity* entity) {
  return OnListsOf(entity, false, [](auto&, auto*) { return true; });
}
bool NearbyEntityDetector::AddEntity(BaseGameEntity* entity) {
  return OnListsOf(entity, true, [](auto& entities, auto* found) {
    if (std::ranges::none_of(entities, [&](const auto& entity) { return entity == found; }))
      entities.emplace_back(found);
    return true;
  });
}
bool NearbyEntityDetector::RemoveEntity(BaseGameEntity* entity) {
  return OnListsOf(entity, false, [](auto& entities, auto* found) {
    return std::erase_if(entities, [&](const auto& entity) { return entity == found; }) > 0;
  });
}

}  // namespace Kalvora
