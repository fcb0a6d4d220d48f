// What entities know of the vehicles they ride in. The first seat is the driver's.
#pragma once

#include "entities/IEntityMovement.h"

namespace Kalvora {

enum class VehicleSeatCameraTarget : int32_t { Vehicle, Passenger };

struct VehicleSeat {
  Ref<GameObject> passengingTransform;  // where the passenger is held
  Ref<GameObject> exitTransform;        // where they get off; none: where the vehicle is
  bool canAttack = false, canUseSkill = false;
  VehicleSeatCameraTarget cameraTarget = VehicleSeatCameraTarget::Vehicle;
  static void Describe(ClassBuilder<VehicleSeat>& seat);
  static const VehicleSeat Empty;
};

// The seat that an entity has taken, as other programs are told.
struct PassengingVehicle {
  uint32_t objectId = 0;  // of the vehicle; 0: on foot
  uint8_t seatIndex = 0;
  bool operator==(const PassengingVehicle&) const = default;
  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

class IVehicleEntity : public virtual IEntityMovement {
 public:
  virtual class VehicleType* VehicleType() const = 0;
  virtual const std::vector<VehicleSeat>& Seats() const = 0;
  virtual bool HasDriver() const = 0;
  virtual bool IsAttackable(uint8_t seatIndex) const = 0;             // whether the passenger there may attack
  virtual BaseGameEntity* GetPassenger(uint8_t seatIndex) const = 0;  // none for a free seat
  virtual std::vector<BaseGameEntity*> GetAllPassengers() const = 0;
  virtual bool IsSeatAvailable(uint8_t seatIndex) const = 0;
  virtual bool GetAvailableSeat(uint8_t& seatIndex) const = 0;  // the first free one
  virtual bool IsDestroyWhenDriverExit() const = 0;

  // ---- on the server
  virtual void SetPassenger(uint8_t seatIndex, BaseGameEntity& entity) = 0;
  virtual bool RemovePassenger(uint8_t seatIndex) = 0;  // tells them with ExitedVehicle
  virtual void RemoveAllPassengers() = 0;
};

namespace VehicleEntityExtension {
inline bool IsDriver(const IVehicleEntity* vehicle, uint8_t seatIndex) { return vehicle && seatIndex == 0; }
// A mount that was called, not a cart that stands there.
bool IsDestroyWhenExit(const IVehicleEntity* vehicle, uint8_t seatIndex);
}  // namespace VehicleEntityExtension

}  // namespace Kalvora
