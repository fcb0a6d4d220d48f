// What the player means by a press.
#include <limits>

#include "core/GameInstance.h"
#include "entities/NearbyEntityDetector.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "world/objects/ItemDropEntity.h"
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

bool BasePlayerCharacterController::HasReachedFor(const BaseGameEntity* entity) const {
  return std::ranges::any_of(reachedFor_, [&](const auto& one) { return one == entity; });
}

BaseGameEntity* BasePlayerCharacterController::Nearby(UseSet uses) const {
  const BasePlayerCharacterEntity* hero = PlayerCharacterEntity();
  const GameObject* camera = CacheGameplayCameraController().CameraTransform();
  if (!hero || !camera) return nullptr;
  const auto onGround = [](const Vector3& way) { return Vector3{way.x, 0, way.z}; };
  const Vector3 here = hero->transform->Position(), view = onGround(camera->transform.Forward());
  BaseGameEntity* pointed = PointedEntity();
  BaseGameEntity* best = nullptr;
  float least = std::numeric_limits<float>::infinity();
  const auto weigh = [&](BaseGameEntity* entity) {
    const Use use = UseOf(entity, uses);
    if (use == Use::None) return;
    const Vector3 way = entity->transform->Position() - here;
    Bearing where{.metres = way.Magnitude(), .isPointed = entity == pointed};
    if (IsShooter()) where.degrees = Angle(view, onGround(way));
    where.isTried = HasReachedFor(entity);
    const float cost = CostOf(use, where);
    if (cost < least) least = cost, best = entity;
  };
  for (const auto& drop : itemDropEntityDetector_->itemDrops) weigh(drop.Get());
  if (pointed && hero->IsGameEntityInDistance(*pointed, ReachFor(UseOf(pointed, uses)), true)) weigh(pointed);
  return best;
}

ItemDropEntity* BasePlayerCharacterController::FindItemToPickUp() const {
  return static_cast<ItemDropEntity*>(Nearby(Uses(Use::PickUp)));
}

// What is kept for others stays where it lies: the next press reaches for something else, until all have had their
// turn.
void BasePlayerCharacterController::PickUp() {
  ItemDropEntity* drop = FindItemToPickUp();
  if (!drop) return;
  std::erase(reachedFor_, nullptr);
  if (HasReachedFor(drop)) reachedFor_.clear();
  reachedFor_.emplace_back(drop);
  Activate(*drop);
}

}  // namespace Kalvora
