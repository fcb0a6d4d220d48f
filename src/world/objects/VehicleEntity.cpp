/*
 * Runs a vehicle from setup to wreck: its seats, its speed, the damage it takes and its return to
 * the map. The synced list syncPassengerIds holds one object id for each seat, 0 when free, and
 * seat 0 is the driver's, on whom speed and control depend. Damage lowers the hit points, and
 * ReceivedDamage calls Destroy once they are used up. Destroy first ends the life, then empties
 * the seats, tells the clients and hands over to life_ for removal or respawn.
 */
#include "world/objects/VehicleEntity.h"

#include <optional>

#include "combat/GameSpawnArea.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "engine/net/WorldNetworkManager.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/MapInfo.h"
#include "world/objects/Loot.h"

namespace Kalvora {

static const engine::Register<VehicleEntity, MountEntity> registered;

void VehicleEntity::Describe(ClassBuilder<VehicleEntity>& vehicle) {
  using Self = VehicleEntity;
  vehicle
      .Fields<&Self::vehicleType, &Self::moveSpeedType, &Self::moveSpeed, &Self::driverMoveSpeedRate, &Self::seats,
              &Self::canBeAttacked, &Self::level, &Self::hp, &Self::resistances, &Self::armors, &Self::destroyDelay,
              &Self::destroyRespawnDelay, &Self::onVehicleDestroy>()
      .Receives<&Self::AllOnVehicleDestroy>(engine::To::All, engine::From::Server);
}

void VehicleEntity::PrepareRelatesData() {
  DamageableEntity::PrepareRelatesData();
  GameInstance::AddDamageElements(resistances);
  GameInstance::AddDamageElements(armors);
}

// ---------------------------------------------------------------- its life

void VehicleEntity::EntityAwake() {
  DamageableEntity::EntityAwake();
  gameObject->layer = GameInstance::Singleton()->characterLayer;
  // Kept because EntityUpdate overwrites movementSecure whenever there is no driver.
  defaultMovementSecure_ = movementSecure;
}

void VehicleEntity::OnSetup() {
  DamageableEntity::OnSetup();
  Identity().outlivesOwner = true;  // its owner is its driver, whose connection may be lost
  life_.Begin();
  InitStats();
  // One zero for each seat. RemovePassenger checks an index against this list and then uses it on
  // seats, so both must keep the same length.
  if (IsServer()) syncPassengerIds.Assign(std::vector<uint32_t>(seats.size()));
}

void VehicleEntity::InitStats() {
  if (!IsServer()) return;
  // Comes before the hit points are filled to their maximum, so that the stats belong to the
  // current level by then.
  UpdateStats();
  SetCurrentHp(MaxHp());
}
void VehicleEntity::UpdateStats() {
  // Emptied first, so that a repeated call starts afresh and does not build on the earlier sums.
  resistances_.Clear();
  armors_.Clear();
  GameDataHelpers::CombineResistances(resistances_, resistances, level);
  GameDataHelpers::CombineArmors(armors_, armors, level);
}

void VehicleEntity::EntityUpdate() {
  DamageableEntity::EntityUpdate();
  // Without a driver there is no client to steer, so the server takes over the movement.
  movementSecure = HasDriver() ? defaultMovementSecure_ : MovementSecure::ServerAuthoritative;
  if (!IsServer() || life_.HasEnded()) return;
  if (HasFallenOut()) return Destroy();  // the map would never have it back
  if (IsForgotten()) Teleport(SpawnPosition(), transform->Rotation());
}
// Whether a vehicle that belongs to the map has stood elsewhere for long, without passengers. Then it goes back.
bool VehicleEntity::IsForgotten() {
  constexpr double PATIENCE = 600;  // seconds
  constexpr float PLACE = 5;        // metres
  const double now = engine::App::Current().time.unscaledTime;
  const bool isAway = IsSceneObject() && Distance(transform->Position(), SpawnPosition()) > PLACE;
  // The clock restarts while the vehicle is near its place, rides on another or carries anybody.
  // Left alone far away at second 1000, it counts as forgotten after second 1600.
  if (!isAway || PassengingVehicleEntity() || !GetAllPassengers().empty()) aloneSince_ = now;
  return now - aloneSince_ > PATIENCE;
}
bool VehicleEntity::HasFallenOut() const {
  const BaseMapInfo* map = CurrentMapInfo();
  // Without a known map, or in a flat world, there is no depth to fall to.
  return map && !IsFlatWorld() && transform->Position().y <= map->DeadY();
}

void VehicleEntity::Destroy() {
  if (!IsServer()) return;
  SetCurrentHp(0);
  // Only the first call gets past this. Ending the life before the seats are emptied also makes
  // IsSeatAvailable refuse anyone who would get in meanwhile.
  if (!life_.End()) return;
  RemoveAllPassengers();
  Identity().SetOwner(engine::NO_CONNECTION);  // a wreck has no driver
  StopMove();
  CallAllOnVehicleDestroy();
  life_.Replace(destroyDelay, destroyRespawnDelay);
}

// ---------------------------------------------------------------- seats

BaseGameEntity* VehicleEntity::GetPassenger(uint8_t seatIndex) const {
  return syncPassengerIds.HasIndex(seatIndex) ? FindByObjectId(syncPassengerIds[seatIndex]) : nullptr;
}
std::vector<BaseGameEntity*> VehicleEntity::GetAllPassengers() const {
  std::vector<BaseGameEntity*> all;
  // Free seats and ids that find no entity are skipped, so a position in the result is not a seat
  // number.
  for (const uint32_t id : syncPassengerIds)
    if (BaseGameEntity* passenger = FindByObjectId(id)) all.push_back(passenger);
  return all;
}

bool VehicleEntity::IsSeatAvailable(uint8_t seatIndex) const {
  // Looks at the id, not at the entity: a seat whose passenger cannot be found still counts as
  // taken.
  return !life_.HasEnded() && syncPassengerIds.HasIndex(seatIndex) && syncPassengerIds[seatIndex] == 0;
}
bool VehicleEntity::GetAvailableSeat(uint8_t& seatIndex) const {
  // The lowest free seat wins. On failure the output is 0, which is also the driver's seat, so
  // callers must go by the result.
  for (size_t i = 0; i < seats.size(); ++i)
    if (IsSeatAvailable(seatIndex = static_cast<uint8_t>(i))) return true;
  seatIndex = 0;
  return false;
}

void VehicleEntity::SetPassenger(uint8_t seatIndex, BaseGameEntity& entity) {
  if (IsServer() && syncPassengerIds.HasIndex(seatIndex)) syncPassengerIds.Set(seatIndex, entity.ObjectId());
}

// Where a passenger gets off: where the designer wants it, or on another side if a rock or a wall is there, or if the
// ground lies deep below, as beside a bridge.
static Vector3 FreePlaceBeside(const Vector3& here, const Vector3& wanted) {
  constexpr float STEP = 2;        // up or down to the ground, half of it each
  constexpr float BREADTH = 0.4f;  // of the passenger
  constexpr float DEEP = 0.5f;     // below the vehicle
  // Without an offset there is no direction to turn. This is also the case when the seat has no
  // exit of its own.
  if (wanted == here) return wanted;
  const bool isFlat = IsFlatWorld();
  const int32_t ground = GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask();
  const Vector3 above = isFlat ? here : here + Vector3::Up();
  engine::PhysicsHit hits[8];
  std::optional<Vector3> first;
  // Tries the wanted side, the opposite one, then the two at right angles, each at the same
  // distance from the vehicle.
  for (const float turned : {0.0f, 180.0f, 90.0f, 270.0f}) {
    const Vector3 way = Quaternion::AngleAxis(turned, isFlat ? Vector3::Forward() : Vector3::Up()) * (wanted - here);
    // The passenger's breadth is added to the way: for an exit 2 metres off, 2.4 metres must be
    // clear.
    if (IsWallBetween(above, above + way + way.Normalized() * BREADTH)) continue;
    Vector3 place = here + way;
    // With the vehicle at height 10, ground at 9.5 is accepted and ground at 9.4 is not. A flat
    // world needs only the free way.
    if (isFlat || (PhysicUtils::FindGroundedPosition(place, hits, STEP, ground, place) && place.y >= here.y - DEEP))
      return place;
    // The first side without a wall is remembered in case none has good ground. If walls block all
    // four, the passenger gets off at the vehicle's own position.
    if (!first) first = place;
  }
  return first.value_or(here);
}

bool VehicleEntity::RemovePassenger(uint8_t seatIndex) {
  if (!IsServer() || !syncPassengerIds.HasIndex(seatIndex)) return false;
  // Looked up before the seat is cleared, since the id is the only link to the passenger.
  BaseGameEntity* passenger = GetPassenger(seatIndex);
  syncPassengerIds.Set(seatIndex, 0);
  // The id led to no entity, but the seat is free now, which counts as success.
  if (!passenger) return true;
  const auto& exit = seats[seatIndex].exitTransform;
  const engine::Transform& at = exit ? exit->transform : MovementTransform();
  passenger->ExitedVehicle(FreePlaceBeside(MovementTransform().Position(), at.Position()), at.Rotation());
  return true;
}
void VehicleEntity::RemoveAllPassengers() {
  for (int i = 0; i < syncPassengerIds.Count(); ++i) RemovePassenger(static_cast<uint8_t>(i));
}

// ---------------------------------------------------------------- moving

// One vehicle may drive another. A client may be told that they do so in a circle: then there is no driver.
const BaseGameEntity* VehicleEntity::Driver() const {
  constexpr int MAX_DEPTH = 8;
  const BaseGameEntity* driver = GetPassenger(0);
  const auto* next = engine::Cast<VehicleEntity>(driver);
  // Follows seat 0 from vehicle to vehicle only to find circles. If A drives B and B drives A, the
  // count reaches 8 and the answer is null; otherwise GetMoveSpeed and CanMove would call each
  // other without end. The driver returned is the direct one, not the last in the chain.
  for (int depth = 0; next; next = engine::Cast<VehicleEntity>(next->GetPassenger(0)))
    if (++depth == MAX_DEPTH) return nullptr;
  return driver;
}

float VehicleEntity::GetMoveSpeed() const {
  if (moveSpeedType == VehicleMoveSpeedType::FixedMovedSpeed) return moveSpeed;
  const BaseGameEntity* driver = Driver();
  // A driver with speed 6 and a rate of 1.5 give 9; without a driver the vehicle stands still.
  return driver ? driver->GetMoveSpeed() * driverMoveSpeedRate : 0;
}
bool VehicleEntity::CanMove() const {
  const BaseGameEntity* driver = Driver();
  return driver && driver->CanMove();
}

// ---------------------------------------------------------------- being hurt

void VehicleEntity::ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                       const DamageMap& damageAmounts, const HitWith& with, int32_t randomSeed,
                                       CombatAmountType& combatAmountType, int32_t& totalDamage) {
  // Set before the check below, so that a vehicle that cannot be attacked reports a miss with no
  // damage.
  combatAmountType = CombatAmountType::Miss;
  totalDamage = 0;
  if (!canBeAttacked) return;
  GameInstance& game = *GameInstance::Singleton();
  float damage = 0;
  for (const auto& [element, amount] : damageAmounts) {
    DamageElement& hurts = element ? *element : *game.defaultDamageElement;
    // Each element is reduced on its own before the sum goes to the gameplay rule.
    damage += hurts.GetDamageReducedByResistance(resistances_, armors_, amount.Random(randomSeed));
  }
  combatAmountType = CombatAmountType::NormalDamage;
  // A negative result from the rule becomes 0, so a hit cannot repair the vehicle.
  totalDamage = std::max(0, game.gameplayRule->GetTotalDamage(fromPosition, instigator, *this, damage, with));
  SetCurrentHp(CurrentHp() - totalDamage);
}

void VehicleEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                   const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                   int32_t totalDamage, const HitWith& with) {
  DamageableEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
  // A miss never destroys, even when the hit points are already at 0.
  if (combatAmountType != CombatAmountType::Miss && IsDead()) Destroy();
}

bool VehicleEntity::CallAllOnVehicleDestroy() { return Call<&VehicleEntity::AllOnVehicleDestroy>(); }

}  // namespace Kalvora
