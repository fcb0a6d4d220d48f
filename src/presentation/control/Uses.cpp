#include "presentation/control/Uses.h"

#include <bit>
#include <limits>

#include "character/BaseGameplayRule.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "entities/DamageInfoExtensions.h"
#include "entities/VehicleReach.h"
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

bool IsInReach(const BaseGameEntity& entity, Use use) {
  return GameInstance::PlayingCharacterEntity()->IsGameEntityInDistance(entity, ReachFor(use, &entity), true);
}

bool IsBehindWall(const BaseGameEntity& entity, Use use) {
  BasePlayerCharacterEntity& hero = *GameInstance::PlayingCharacterEntity();
  if (use == Use::Ride) return IsVehicleBehindWall(hero, entity);
  return use == Use::Operate && hero.CanDoActions() &&
         !GameInstance::Singleton()->gameplayRule->CanInteractEntity(hero, entity.ObjectId());
}

bool LacksToolFor(const BaseGameEntity* entity) {
  const auto* harvestable = engine::Cast<HarvestableEntity>(entity);
  const BasePlayerCharacterEntity& hero = *GameInstance::PlayingCharacterEntity();
  return harvestable && !hero.wishes.NeedHands() && !harvestable->CanBeHarvestedBy(hero);
}

UITextKeys AttackErrorOf(const BaseGameEntity* entity) {
  const auto* foe = engine::Cast<DamageableEntity>(entity);
  return foe ? foe->AttackError(GameInstance::PlayingCharacterEntity()->GetInfo()) : UITextKeys{};
}

bool IsOwn(const GameObject& part) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();  // none while the player leaves
  return hero && (part.IsChildOf(*hero->gameObject) || DamageInfoExtensions::IsRiddenBy(part, *hero));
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

// Metres, like all that is weighed below. Steps of 100 are more than a thing can be away, so they put kinds in order,
// and of one kind the nearest is meant.
struct Weight {
  Use use;
  float byPointer, byCrosshair;
  float widest;  // by crosshair: how many degrees off the view it may be
};
constexpr float SIDES = 115, ALL_AROUND = 180, ONLY_POINTED = 0;
constexpr Weight WEIGHTS[] = {
    {Use::PickUp, 0, 0, ALL_AROUND},  // it has a key of its own
    {Use::Talk, 0, 0, SIDES},
    {Use::Operate, 100, 100, SIDES},
    {Use::Ride, 200, 1'200, ALL_AROUND},  // horses wait before gates, and beside players under the crosshair
    {Use::Travel, 300, 300, ALL_AROUND},  // after an arrival, back through it without turning round
    {Use::Loot, 400, 400, SIDES},
    {Use::Meet, 500, 500, ONLY_POINTED},  // friends gather before gates, and their menu would open in a fight
};
constexpr float POINTED = -10'000;     // the player has chosen it; but a friend under the crosshair is often in the way
constexpr float TRIED = 100'000;       // it may be kept for others: what lies behind it is next
constexpr float AHEAD = 45;            // degrees off the view
constexpr float ASIDE = 1'000;         // what the player looks towards comes first
constexpr float DEGREES_A_METRE = 45;  // of two chests, the one that the player looks at

float CostOf(Use use, const Bearing& where) {
  const auto* weight = std::ranges::find(WEIGHTS, use, &Weight::use);
  if (weight == std::end(WEIGHTS)) return std::numeric_limits<float>::infinity();
  float cost = where.metres + (where.isTried ? TRIED : 0);
  if (!where.degrees) return cost + weight->byPointer + (where.isPointed ? POINTED : 0);
  if (where.isPointed) return cost + (use == Use::Meet ? weight->byCrosshair : POINTED);
  if (*where.degrees > weight->widest) return std::numeric_limits<float>::infinity();
  return cost + weight->byCrosshair + *where.degrees / DEGREES_A_METRE + (*where.degrees > AHEAD ? ASIDE : 0);
}

}  // namespace Kalvora
