// What the player means by a press.
#include <limits>

#include "core/GameplayUtils.h"
#include "core/IUnHittable.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "entities/NearbyEntityDetector.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/camera/Occluders.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void BasePlayerCharacterController::MakeDetectors(const char* activatableName) {
  NearbyEntityDetector& activatable = MakeDetector(activatableName, ReachFor(Use::Talk));
  activatable.findPlayer = activatable.findOnlyAlivePlayers = activatable.findNpc = true;
  activatable.findBuilding = activatable.findOnlyAliveBuildings = activatable.findOnlyActivatableBuildings = true;
  activatable.findVehicle = activatable.findWarpPortal = true;
  activatableEntityDetector_ = &activatable;
  NearbyEntityDetector& drops = MakeDetector("_ItemDropEntityDetector", ReachFor(Use::PickUp));
  drops.findItemDrop = drops.findItemsContainer = true;
  itemDropEntityDetector_ = &drops;
}

// ---------------------------------------------------------------- aimed

bool BasePlayerCharacterController::IsLookedPast(const engine::PhysicsHit& hit) const {
  const GameObject* part = hit.Object();
  if (!part || part->GetComponent<IUnHittable>() || IsOwn(*part)) return true;
  const BaseGameEntity* entity = EntityAt(*part);
  if (entity && entity->IsHide()) return true;
  // A click on a faint horse or person before the hero doesn't mean the ground behind.
  const Use use = UseOf(entity, Uses(Use::Strike, Use::Talk, Use::Ride));
  return (use == Use::None || (use == Use::Strike && LacksToolFor(entity))) && Occluders::HasFaded(*part);
}

const engine::PhysicsHit* BasePlayerCharacterController::OnRay(std::span<const engine::PhysicsHit> hits, UseSet uses,
                                                               Reach reach) const {
  const engine::PhysicsHit* gate = nullptr;  // what stands in its light goes first
  for (const engine::PhysicsHit& hit : hits) {
    const BaseGameEntity* entity = IsLookedPast(hit) ? nullptr : EntityAt(*hit.Object());
    const Use use = UseOf(entity, uses);
    if (!entity || (use == Use::None && !(uses & Uses(Use::None)))) continue;
    if (reach == Reach::FromHere && !IsInReach(*entity, use)) continue;
    if (use != Use::Travel) return &hit;
    if (!gate) gate = &hit;
  }
  return gate;
}

// ---------------------------------------------------------------- not aimed

bool BasePlayerCharacterController::HasReachedFor(const BaseGameEntity* entity) const {
  return std::ranges::any_of(reachedFor_, [&](const auto& one) { return one == entity; });
}

BaseGameEntity* BasePlayerCharacterController::Nearby(UseSet uses, Walls walls) const {
  const BasePlayerCharacterEntity* hero = PlayerCharacterEntity();
  const GameObject* camera = CacheGameplayCameraController().CameraTransform();
  if (!hero || !camera) return nullptr;
  const Vector3 here = hero->transform->Position(), view = camera->transform.Forward().Horizontal();
  BaseGameEntity* pointed = PointedEntity();
  BaseGameEntity* best = nullptr;
  float least = std::numeric_limits<float>::infinity();
  const auto weigh = [&](BaseGameEntity* entity) {
    const Use use = UseOf(entity, uses);
    if (use == Use::None) return;
    const Vector3 way = entity->transform->Position() - here;
    Bearing where{.metres = way.Magnitude(), .isPointed = entity == pointed};
    if (IsShooter()) where.degrees = Angle(view, way.Horizontal());
    where.isTried = HasReachedFor(entity);
    const float cost = CostOf(use, where);
    if (cost < least && (walls == Walls::DontCount || !IsBehindWall(*entity, use))) least = cost, best = entity;
  };
  const auto look = [&](const auto& entities) {
    for (const auto& entity : entities) weigh(entity.Get());
  };
  const NearbyEntityDetector &near = *activatableEntityDetector_, &drops = *itemDropEntityDetector_;
  if (uses & ACTIVATIONS)
    look(near.npcs), look(near.buildings), look(near.vehicles), look(near.warpPortals), look(near.players),
        look(drops.itemsContainers);
  if (uses & Uses(Use::PickUp)) look(drops.itemDrops);
  if (pointed && IsInReach(*pointed, UseOf(pointed, uses))) weigh(pointed);
  return best;
}

BaseGameEntity* BasePlayerCharacterController::FindUseTarget() const { return Nearby(ACTIVATIONS); }

BaseGameEntity* BasePlayerCharacterController::FindNearbyOrTell(UseSet uses) {
  BaseGameEntity* target = Nearby(uses);
  if (!target && (UseOf(FindFarther(uses), uses) != Use::None || Nearby(uses, Walls::DontCount)))
    PlayerCharacterEntity()->QueueGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  return target;
}

ItemDropEntity* BasePlayerCharacterController::FindItemToPickUp() const {
  return static_cast<ItemDropEntity*>(Nearby(Uses(Use::PickUp)));
}

void BasePlayerCharacterController::UpdatePickUp() {
  pickupItemInput_.OnUpdate(engine::App::Current().time.deltaTime);
  if (pickupItemInput_.IsPress()) PickUp();
  if (pickupItemInput_.IsHold()) PlayerCharacterEntity()->CallServerPickupNearbyItems();
  pickupItemInput_.OnLateUpdate();
}

// What is kept for others stays where it lies: the next press reaches for something else, until all have had their
// turn.
void BasePlayerCharacterController::PickUp() {
  BaseGameEntity* drop = FindNearbyOrTell(Uses(Use::PickUp));
  if (!drop) return;
  std::erase(reachedFor_, nullptr);
  if (HasReachedFor(drop)) reachedFor_.clear();
  reachedFor_.emplace_back(drop);
  Activate(*drop);
}

}  // namespace Kalvora
