#include "core/GameInstance.h"
#include "entities/BaseCharacterEntity.h"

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

bool BaseGameEntity::EnterVehicle(IVehicleEntity* vehicle, uint8_t seatIndex) {
  if (!vehicle || !IsServer() || PassengingVehicleEntity() || !vehicle->IsSeatAvailable(seatIndex)) return false;
  BaseGameEntity& entity = *vehicle->Entity();
  if (&entity == this) return false;
  if (VehicleEntityExtension::IsDriver(vehicle, seatIndex))
    entity.Identity().SetOwner(OwnerConnection());  // whose program moves it
  vehicle->SetPassenger(seatIndex, *this);
  passengingVehicle.Set({entity.ObjectId(), seatIndex});
  return true;
}
// What a player's program asks for must be in reach, as with everything it may touch, or any cart would take it across
// the map.
static IVehicleEntity* FindVehicleInReach(const BaseGameEntity& entity, uint32_t objectId) {
  BaseGameEntity* found = BaseGameEntity::FindByObjectId(objectId);
  const auto* character = engine::Cast<BaseCharacterEntity>(&entity);
  if (found && character &&
      !character->IsGameEntityInDistance(*found, GameInstance::Singleton()->conversationDistance, true))
    return nullptr;
  return dynamic_cast<IVehicleEntity*>(found);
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
  if (isDriver) vehicle->StopMove();
}

void BaseGameEntity::ExitedVehicle(const Vector3& exitPosition, const Quaternion& exitRotation) {
  passengingVehicle.Set({});
  Call<&BaseGameEntity::AllOnExitVehicle>();
  Teleport(exitPosition, exitRotation);
}
void BaseGameEntity::AllOnExitVehicle() { leftVehicle_ = passengingVehicle.Get().objectId; }

}  // namespace Kalvora
