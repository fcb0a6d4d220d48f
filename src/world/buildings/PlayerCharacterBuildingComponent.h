// A player's actions with buildings: building, destroying, opening, lighting, crafting, locking. The client sends a
// request; the server checks it again, and does it. It tells the player when the building is too far away or a limit is
// reached; any other refusal is silent.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterBuildingComponent
    : public Described<PlayerCharacterBuildingComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
  static void Describe(ClassBuilder<PlayerCharacterBuildingComponent>& component);

  // ---- set by the designer
  int32_t maxBuildings = 1000;  // that a guest may have on a map: all others there have to bear them. 0: any number
  // Of all players together; more would slow down the map for good. Beyond it each player still has room for a house.
  int32_t buildingsOfFullMap = 10'000;

  // ---- called by the player's own client; false when it knows already that the server will refuse
  // Without a parent, 0, it stands on its own.
  bool CallServerConstructBuilding(int16_t itemIndex, const Vector3& position, const Quaternion& rotation,
                                   uint32_t parentObjectId);
  bool CallServerDestroyBuilding(uint32_t objectId);
  bool CallServerOpenDoor(uint32_t objectId, const std::string& password);
  bool CallServerCloseDoor(uint32_t objectId);
  bool CallServerTurnOnCampFire(uint32_t objectId);
  bool CallServerTurnOffCampFire(uint32_t objectId);
  bool CallServerCraftItemByWorkbench(uint32_t objectId, int32_t dataId);
  bool CallServerSetBuildingPassword(uint32_t objectId, const std::string& password);  // and locks it
  bool CallServerLockBuilding(uint32_t objectId);
  bool CallServerUnlockBuilding(uint32_t objectId);  // it keeps its password for the next time

 protected:
  // ---- on the server
  virtual void ServerConstructBuilding(int16_t itemIndex, Vector3 position, Quaternion rotation,
                                       uint32_t parentObjectId);
  virtual void ServerDestroyBuilding(uint32_t objectId);
  virtual void ServerOpenDoor(uint32_t objectId, std::string password);
  virtual void ServerCloseDoor(uint32_t objectId);
  virtual void ServerTurnOnCampFire(uint32_t objectId);
  virtual void ServerTurnOffCampFire(uint32_t objectId);
  virtual void ServerCraftItemByWorkbench(uint32_t objectId, int32_t dataId);
  virtual void ServerSetBuildingPassword(uint32_t objectId, std::string password);
  virtual void ServerLockBuilding(uint32_t objectId);
  virtual void ServerUnlockBuilding(uint32_t objectId);

 private:
  template <auto Receiver, class... Args>
  bool CallIfNear(uint32_t objectId, const Args&... args);
  BuildingEntity* FindOwnLockable(uint32_t objectId) const;
  bool HasBuiltTooMuch() const;
};

}  // namespace Kalvora
