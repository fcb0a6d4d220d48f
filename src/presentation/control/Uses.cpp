#include "presentation/control/Uses.h"

#include <bit>

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static UseSet AllUsesOf(const BaseGameEntity& entity, const BasePlayerCharacterEntity& hero) {
  const auto when = [](bool can, Use use) { return can ? Uses(use) : UseSet(); };
  uint8_t seat = 0;
  if (&entity == &hero) return 0;
  if (const auto* player = engine::Cast<BasePlayerCharacterEntity>(&entity))
    return Uses(Use::Meet) | when(!player->IsHideOrDead() && !player->IsAlly(hero.GetInfo()), Use::Strike);
  if (const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(&entity))
    return when(!monster->IsHideOrDead(), Use::Strike);
  if (const auto* tree = engine::Cast<HarvestableEntity>(&entity)) return when(!tree->IsDead(), Use::Strike);
  if (const auto* building = engine::Cast<BuildingEntity>(&entity))
    return building->IsBuildMode() || building->IsDead()
               ? UseSet()
               : Uses(Use::Manage) | when(building->Activatable(), Use::Operate);
  if (const auto* vehicle = engine::Cast<VehicleEntity>(&entity))
    return when(vehicle->ShouldBeAttackTarget(), Use::Strike) |
           when(!hero.PassengingVehicleEntity() && vehicle->GetAvailableSeat(seat), Use::Ride);
  if (engine::Cast<NpcEntity>(&entity)) return Uses(Use::Talk);
  if (engine::Cast<ItemDropEntity>(&entity)) return Uses(Use::PickUp);
  if (engine::Cast<ItemsContainerEntity>(&entity)) return Uses(Use::Loot);
  return when(engine::Cast<WarpPortalEntity>(&entity), Use::Travel);
}

Use UseOf(const BaseGameEntity* entity, UseSet among) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  const unsigned uses = entity && hero ? AllUsesOf(*entity, *hero) & among : 0u;
  return uses ? static_cast<Use>(std::countr_zero(uses)) : Use::None;
}

float ReachFor(Use use, const BaseGameEntity* entity) {
  const GameInstance& game = *GameInstance::Singleton();
  if (use == Use::PickUp || use == Use::Loot) return game.pickUpItemDistance;
  // Its builder tears down a wall or a roof from wherever it could be built.
  const auto* part = use == Use::Manage ? engine::Cast<BuildingEntity>(entity) : nullptr;
  return part && part->IsPlainPartOf(*GameInstance::PlayingCharacterEntity()) ? part->buildDistance
                                                                              : game.conversationDistance;
}

BaseGameEntity* EntityAt(const GameObject& part) {
  const auto* owned = part.GetComponent<IGameEntity>();
  BaseGameEntity* entity = owned ? owned->Entity() : nullptr;
  const auto* vehicle = engine::Cast<VehicleEntity>(entity);
  uint8_t seat = 0;
  BaseGameEntity* rider = vehicle && !vehicle->ShouldBeAttackTarget() && !vehicle->GetAvailableSeat(seat)
                              ? vehicle->GetPassenger(0)
                              : nullptr;
  return rider ? rider : entity;
}

// In metres. What weighs more than a thing can be away puts them in order; of equals the nearest is meant.
float CostOf(Use, const Bearing& where) {
  constexpr float POINTED = -10'000;  // the player has chosen it
  constexpr float TRIED = 100'000;    // it may be kept for others: what lies behind it is next
  return where.metres + (where.isPointed ? POINTED : 0) + (where.isTried ? TRIED : 0);
}

}  // namespace Kalvora
