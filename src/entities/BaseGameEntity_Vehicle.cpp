#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/PhysicFunctions.h"
#include "entities/PlayerRateLimits.h"
#include "entities/RoundCorners.h"
#include "entities/VehicleReach.h"

namespace Kalvora {

const VehicleSeat VehicleSeat::Empty{};

void VehicleSeat::Describe(ClassBuilder<VehicleSeat>& seat) {
  seat.Fields<&VehicleSeat::passengingTransform, &VehicleSeat::exitTransform, &VehicleSeat::canAttack,
              &VehicleSeat::canUseSkill, &VehicleSeat::cameraTarget>();
}

void PassengingVehicle::Serialize(ByteWriter& writer) const {
  writer.WritePackedUInt(objectId);
  writer.Write(seatIndex);
}
void PassengingVehicle::Deserialize(ByteReader& reader) {
  objectId = reader.ReadPackedUInt();
  seatIndex = reader.Read<uint8_t>();
}

bool VehicleEntityExtension::IsDestroyWhenExit(const IVehicleEntity* vehicle, uint8_t seatIndex) {
  return IsDriver(vehicle, seatIndex) && !vehicle->Entity()->IsSceneObject();
}

// ---------------------------------------------------------------- where it sits

IVehicleEntity* BaseGameEntity::PassengingVehicleEntity() const {
  const uint32_t id = passengingVehicle.Get().objectId;
  return id == 0 || id == leftVehicle_ ? nullptr : dynamic_cast<IVehicleEntity*>(FindByObjectId(id));
}
const BaseGameEntity& BaseGameEntity::Carrier() const {
  const IVehicleEntity* vehicle = PassengingVehicleEntity();
  return vehicle ? *vehicle->Entity() : *this;
}
const VehicleSeat& BaseGameEntity::PassengingVehicleSeat() const {
  const IVehicleEntity* vehicle = PassengingVehicleEntity();
  const size_t seat = passengingVehicle.Get().seatIndex;
  return vehicle && seat < vehicle->Seats().size() ? vehicle->Seats()[seat] : VehicleSeat::Empty;
}
VehicleType* BaseGameEntity::PassengingVehicleType() const {
  const IVehicleEntity* vehicle = PassengingVehicleEntity();
  return vehicle ? vehicle->VehicleType() : nullptr;
}
void BaseGameEntity::OnPassengingVehicleChange(bool /*isInitial*/, const PassengingVehicle& /*vehicle*/) {
  leftVehicle_ = 0;
}

// ---------------------------------------------------------------- on

// Whether one is the other, or carries it, itself or in what it carries.
static bool Carries(const BaseGameEntity& carrier, const BaseGameEntity& carried) {
  const BaseGameEntity* at = &carried;
  while (at != &carrier) {
    const IVehicleEntity* vehicle = at->PassengingVehicleEntity();
    if (!vehicle) return false;
    at = vehicle->Entity();
  }
  return true;
}

bool BaseGameEntity::EnterVehicle(IVehicleEntity* vehicle, uint8_t seatIndex) {
  if (!vehicle || !IsServer() || PassengingVehicleEntity() || !vehicle->IsSeatAvailable(seatIndex)) return false;
  BaseGameEntity& entity = *vehicle->Entity();
  if (Carries(*this, entity)) return false;
  const bool isDriver = VehicleEntityExtension::IsDriver(vehicle, seatIndex);
  if (isDriver) entity.Identity().SetOwner(OwnerConnection());  // the driver's program moves it
  vehicle->SetPassenger(seatIndex, *this);
  passengingVehicle.Set({entity.ObjectId(), seatIndex});
  // The driver takes the vehicle over where it stands. What the driver's program says before it knows is still about
  // the driver's own feet.
  if (isDriver && entity.movement_)
    entity.movement_->Teleport(entity.transform->Position(), entity.transform->Rotation());
  return true;
}
bool IsVehicleBehindWall(const BaseGameEntity& rider, const BaseGameEntity& vehicle) {
  const Vector3 aboveFences{0, IsFlatWorld() ? 0 : 1.5f, 0};
  return !ReachesRoundCorners(rider, rider.transform->Position() + aboveFences,
                              vehicle.transform->Position() + aboveFences, [&](const Vector3& from, const Vector3& to) {
                                return !IsWallBetween(from, to, {rider.gameObject, vehicle.gameObject});
                              });
}
// The vehicle that a player's program wants this entity to get on; none when it is out of reach, or any cart would take
// the entity across the map.
static IVehicleEntity* FindVehicleInReach(const BaseGameEntity& entity, uint32_t objectId) {
  BaseGameEntity* found = BaseGameEntity::FindByObjectId(objectId);
  auto* vehicle = dynamic_cast<IVehicleEntity*>(found);
  const float reach = GameInstance::Singleton()->conversationDistance;
  const auto* character = engine::Cast<BaseCharacterEntity>(&entity);
  const auto isNear = [&] {
    return character ? character->IsGameEntityInDistance(*found, reach, true)
                     : PhysicFunctions().IsGameEntityInDistance(
                           *found, entity.transform->Position(),
                           reach + BaseCharacterEntity::FIND_ENTITY_DISTANCE_BUFFER, true);
  };
  const bool isInReach = vehicle && isNear() && !IsVehicleBehindWall(entity, *found) && TryAcquire(entity, Limit::Act);
  return isInReach ? vehicle : nullptr;
}
void BaseGameEntity::ServerEnterVehicle(uint32_t objectId) {
  IVehicleEntity* vehicle = FindVehicleInReach(*this, objectId);
  if (uint8_t seatIndex = 0; vehicle && vehicle->GetAvailableSeat(seatIndex)) EnterVehicle(vehicle, seatIndex);
}
void BaseGameEntity::ServerEnterVehicleToSeat(uint32_t objectId, uint8_t seatIndex) {
  EnterVehicle(FindVehicleInReach(*this, objectId), seatIndex);
}

// ---------------------------------------------------------------- and off

void BaseGameEntity::ExitVehicle() {
  IVehicleEntity* vehicle = IsServer() ? PassengingVehicleEntity() : nullptr;
  if (!vehicle) return;
  const uint8_t seatIndex = PassengingVehicleSeatIndex();
  const bool isDriver = VehicleEntityExtension::IsDriver(vehicle, seatIndex);
  engine::NetworkObject& identity = vehicle->Entity()->Identity();
  if (isDriver) identity.SetOwner(engine::NO_CONNECTION);
  if (VehicleEntityExtension::IsDestroyWhenExit(vehicle, seatIndex)) {
    vehicle->RemoveAllPassengers();
    identity.NetworkDestroy();
    return;
  }
  vehicle->RemovePassenger(seatIndex);
  if (!isDriver) return;
  vehicle->StopMove();
  // A vehicle that has lost its driver leaves the vehicle that it drives itself, or that seat would stay taken.
  BaseGameEntity& left = *vehicle->Entity();
  if (left.PassengingVehicleSeatIndex() == 0) left.ExitVehicle();
}

void BaseGameEntity::ExitedVehicle(const Vector3& exitPosition, const Quaternion& exitRotation) {
  passengingVehicle.Set({});
  Call<&BaseGameEntity::AllOnExitVehicle>();
  Teleport(exitPosition, exitRotation);
}
void BaseGameEntity::AllOnExitVehicle() { leftVehicle_ = passengingVehicle.Get().objectId; }

}  // namespace Kalvora
