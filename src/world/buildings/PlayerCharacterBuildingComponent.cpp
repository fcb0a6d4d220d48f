#include "world/buildings/PlayerCharacterBuildingComponent.h"

#include "character/CharacterItem.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "entities/OwnershipTransfer.h"
#include "entities/PhysicFunctions.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/BuildingPlace.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterBuildingComponent> registered;

using Self = PlayerCharacterBuildingComponent;

void Self::Describe(ClassBuilder<Self>& component) {
  component.Fields<&Self::maxBuildings, &Self::buildingsOfFullMap>();
  component.Receives<&Self::ServerConstructBuilding, &Self::ServerDestroyBuilding, &Self::ServerOpenDoor,
                     &Self::ServerCloseDoor, &Self::ServerTurnOnCampFire, &Self::ServerTurnOffCampFire,
                     &Self::ServerCraftItemByWorkbench, &Self::ServerSetBuildingPassword, &Self::ServerLockBuilding,
                     &Self::ServerUnlockBuilding>(engine::To::Server, engine::From::OwnerClient);
}

// ---------------------------------------------------------------- asking

template <auto Receiver, class... Args>
bool Self::CallIfNear(uint32_t objectId, const Args&... args) {
  if (GameInstance::Singleton()->gameplayRule->CanInteractEntity(*Entity(), objectId))
    return Call<Receiver>(objectId, args...);
  ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  return false;
}

bool Self::CallServerConstructBuilding(int16_t itemIndex, const Vector3& position, const Quaternion& rotation,
                                       uint32_t parentObjectId) {
  return Entity()->CanDoActions() &&
         Call<&Self::ServerConstructBuilding>(itemIndex, position, rotation, parentObjectId);
}
bool Self::CallServerDestroyBuilding(uint32_t objectId) { return Call<&Self::ServerDestroyBuilding>(objectId); }
bool Self::CallServerOpenDoor(uint32_t objectId, const std::string& password) {
  return CallIfNear<&Self::ServerOpenDoor>(objectId, password);
}
bool Self::CallServerCloseDoor(uint32_t objectId) { return CallIfNear<&Self::ServerCloseDoor>(objectId); }
bool Self::CallServerTurnOnCampFire(uint32_t objectId) { return CallIfNear<&Self::ServerTurnOnCampFire>(objectId); }
bool Self::CallServerTurnOffCampFire(uint32_t objectId) { return CallIfNear<&Self::ServerTurnOffCampFire>(objectId); }
bool Self::CallServerCraftItemByWorkbench(uint32_t objectId, int32_t dataId) {
  return Call<&Self::ServerCraftItemByWorkbench>(objectId, dataId);
}
bool Self::CallServerSetBuildingPassword(uint32_t objectId, const std::string& password) {
  return CallIfNear<&Self::ServerSetBuildingPassword>(objectId, password);
}
bool Self::CallServerLockBuilding(uint32_t objectId) { return CallIfNear<&Self::ServerLockBuilding>(objectId); }
bool Self::CallServerUnlockBuilding(uint32_t objectId) { return CallIfNear<&Self::ServerUnlockBuilding>(objectId); }

// ---------------------------------------------------------------- using what stands there

BuildingEntity* Self::FindOwnLockable(uint32_t objectId) const {
  auto* building = Entity()->FindNear<BuildingEntity>(objectId);
  return building && building->IsCreator(*Entity()) && building->Lockable() ? building : nullptr;
}

// A builder can reach own buildings from as far as they could be built: the roof from the ground, over own walls.
void Self::ServerDestroyBuilding(uint32_t objectId) {
  BasePlayerCharacterEntity& player = *Entity();
  auto* building = engine::Cast<BuildingEntity>(BaseGameEntity::FindByObjectId(objectId));
  if (!building || !building->IsCreator(player) || !player.TryFreeHands() || !TryAcquire(player, Limit::Act)) return;
  if (!building->IsInReachOf(player.transform->Position()))
    return player.SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  building->Destroy();
}
void Self::ServerOpenDoor(uint32_t objectId, std::string password) {
  auto* door = Entity()->FindNear<DoorEntity>(objectId);
  if (door && door->OpensFor(*Entity(), password)) door->SetIsOpen(true);
}
void Self::ServerCloseDoor(uint32_t objectId) {
  if (auto* door = Entity()->FindNear<DoorEntity>(objectId)) door->SetIsOpen(false);
}
void Self::ServerTurnOnCampFire(uint32_t objectId) {
  auto* campFire = Entity()->FindNear<CampFireEntity>(objectId);
  if (!campFire) return;
  if (!campFire->CanTurnOn()) return Entity()->SendGameMessage(UITextKeys::UI_ERROR_NO_FUEL);
  campFire->TurnOn();
}
void Self::ServerTurnOffCampFire(uint32_t objectId) {
  if (auto* campFire = Entity()->FindNear<CampFireEntity>(objectId)) campFire->TurnOff();
}
void Self::ServerCraftItemByWorkbench(uint32_t objectId, int32_t dataId) {
  if (auto* workbench = Entity()->FindNear<WorkbenchEntity>(objectId)) workbench->CraftItem(*Entity(), dataId);
}

// Players that have opened a chest with its earlier password could go on taking things out.
static void ShutToOthers(const BuildingEntity& building) {
  const auto* chest = engine::Cast<StorageEntity>(&building);
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  if (!chest || !storages || !users) return;
  for (const BasePlayerCharacterEntity* player : users->GetPlayerCharacters())
    if (!chest->IsCreator(*player) && storages->TryGetOpenedStorageId(player->ConnectionId()) == chest->StorageId())
      storages->CloseStorage(player->ConnectionId());
}
void Self::ServerSetBuildingPassword(uint32_t objectId, std::string password) {
  constexpr size_t MAX_PASSWORD_BYTES = 100;  // bytes: the host keeps it
  BuildingEntity* building = FindOwnLockable(objectId);
  if (!building) return;
  if (password.size() > MAX_PASSWORD_BYTES) return Entity()->SendGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
  building->SetLockPassword(std::move(password));
  building->SetIsLocked(true);
  ShutToOthers(*building);
}
// Not counted by the rate limit: a door that its builder unlocks only to go in must be locked again in any case.
void Self::ServerLockBuilding(uint32_t objectId) {
  BasePlayerCharacterEntity& player = *Entity();
  auto* building = engine::Cast<BuildingEntity>(BaseGameEntity::FindByObjectId(objectId));
  if (!building || !building->IsCreator(player) || !building->Lockable() || !player.TryFreeHands()) return;
  if (!player.IsGameEntityInDistance(*building, GameInstance::Singleton()->conversationDistance, true))
    return player.SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  building->SetIsLocked(true);
}
void Self::ServerUnlockBuilding(uint32_t objectId) {
  if (BuildingEntity* building = FindOwnLockable(objectId)) building->SetIsLocked(false);
}

// ---------------------------------------------------------------- building

// The template that an item in the bag builds, as this game knows it.
static Ref<BuildingEntity> BuiltBy(const BasePlayerCharacterEntity& player, int32_t itemIndex) {
  if (!player.NonEquipItems().HasIndex(itemIndex)) return {};
  const CharacterItemPtr& item = player.NonEquipItems()[itemIndex];
  const IBuildingItem* kind = IsEmptySlot(item) ? nullptr : item->GetBuildingItem();
  const Ref<BuildingEntity> building = kind ? kind->BuildingEntity() : nullptr;
  return building ? GameInstance::BuildingEntities().Get(building->EntityId()) : nullptr;
}

// Whether the player, or all players of the same address, have reached the limit of buildings. On a full map each
// player still has room for a house, until the map is full several times over: all its objects share 65,535 ids, and if
// buildings had them all, no player could join. A player without an address plays alone or hosts a LAN game, and has no
// limit.
bool Self::HasBuiltTooMuch() const {
  constexpr int32_t HOUSE = 100, TIMES_FULL = 4, HOUSEHOLD = 4;  // the last one in players
  const IServerBuildingHandlers* buildings = GameInstance::ServerBuildingHandlers();
  const std::string address = AddressOf(Entity()->ConnectionId());
  if (maxBuildings <= 0 || !buildings || address.empty()) return false;
  const std::vector<BuildingEntity*> standing = buildings->GetBuildings();
  const bool isFull = std::ssize(standing) >= buildingsOfFullMap;
  if (std::ssize(standing) >= int64_t{TIMES_FULL} * buildingsOfFullMap) return true;
  const int32_t most = isFull ? std::min(maxBuildings, HOUSE) : maxBuildings;
  const auto isOwn = [&](const BuildingEntity* each) { return each->IsCreator(*Entity()); };
  const auto isFromHere = [&](const BuildingEntity* each) { return each->builtFrom == address; };
  return std::ranges::count_if(standing, isOwn) >= most ||
         std::ranges::count_if(standing, isFromHere) >= int64_t{HOUSEHOLD} * most;
}

// Puts what lies under a new building on top of it, or players wouldn't see it under a floor. At the foot of a wall it
// stays where it is.
static void LiftDrops(const BuildingEntity& built, const BasePlayerCharacterEntity& builder) {
  constexpr float AROUND = 3, MAX_RISE = 1.5f;  // metres: a floor's corner; less than from a table to the ceiling
  if (IsFlatWorld()) return;
  const GameInstance& game = *GameInstance::Singleton();
  PhysicFunctions& around = builder.FindPhysicFunctions();
  for (ItemDropEntity* drop :
       around.FindGameEntitiesInDistance<ItemDropEntity>(built.Position(), AROUND, game.itemDropLayer.Mask())) {
    const Vector3 place = drop->transform->Position();
    const auto hits = around.Raycast(place + Vector3{0, MAX_RISE, 0}, place, ~0, engine::QueryTriggers::Ignore);
    const auto top = std::ranges::find_if(
        hits, [&](const auto& hit) { return hit.Object()->template GetComponentInParent<BuildingEntity>() == &built; });
    if (top != hits.end()) drop->MoveTo(top->point);
  }
}

void Self::ServerConstructBuilding(int16_t itemIndex, Vector3 position, Quaternion rotation, uint32_t parentObjectId) {
  BasePlayerCharacterEntity& player = *Entity();
  BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const Ref<BuildingEntity> building = manager && player.TryFreeHands() ? BuiltBy(player, itemIndex) : nullptr;
  if (!building) return;
  // An instance ends soon after its last player has left, with all that stands there and what is in it.
  if (manager->IsInstanceMap()) return player.SendGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
  const auto* parent = engine::Cast<BuildingEntity>(BaseGameEntity::FindByObjectId(parentObjectId));
  BuildingPlace place{*building, player, parent, position, rotation};
  if (!place.IsWithinReach()) return;
  if (IsFlatWorld()) place.position = Vector3(position.XY());  // in a plane nothing is above the others
  if (!TryAcquire(player, Limit::Act) || HasBuiltTooMuch() || !place.StandUpright() || !place.IsFree())
    return player.SendGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
  if (!CharacterDataExtension::DecreaseItemsByIndex(player, itemIndex, 1)) return;
  CharacterDataExtension::FillEmptySlots(player);

  BuildingSaveData placed;
  placed.id = GenericUtils::GetUniqueId();
  placed.parentId = parent ? parent->Id() : "";
  placed.entityId = building->EntityId();
  placed.currentHp = building->MaxHp();
  placed.remainsLifeTime = building->lifeTime;
  placed.position = position;
  placed.rotation = place.rotation;
  placed.creatorId = player.Id();
  placed.creatorName = player.CharacterName();
  auto* built = dynamic_cast<BuildingEntity*>(manager->CreateBuildingEntity(placed, false));
  if (!built) return;
  built->builtFrom = AddressOf(player.ConnectionId());
  OnOwnershipTransfer().Raise(player, *built);
  LiftDrops(*built, player);
}

}  // namespace Kalvora
