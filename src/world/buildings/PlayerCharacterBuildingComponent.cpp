#include "world/buildings/PlayerCharacterBuildingComponent.h"

#include "character/CharacterItem.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "engine/physics/Collider.h"
#include "entities/Burden.h"
#include "entities/ChangedHands.h"
#include "entities/PhysicFunctions.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/WorkbenchEntity.h"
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
bool Self::CallServerDestroyBuilding(uint32_t objectId) { return CallIfNear<&Self::ServerDestroyBuilding>(objectId); }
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

void Self::ServerDestroyBuilding(uint32_t objectId) {
  if (auto* building = Entity()->FindNear<BuildingEntity>(objectId); building && building->IsCreator(*Entity()))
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
  if (auto* campFire = Entity()->FindNear<CampFireEntity>(objectId)) campFire->TurnOn();
}
void Self::ServerTurnOffCampFire(uint32_t objectId) {
  if (auto* campFire = Entity()->FindNear<CampFireEntity>(objectId)) campFire->TurnOff();
}
void Self::ServerCraftItemByWorkbench(uint32_t objectId, int32_t dataId) {
  if (auto* workbench = Entity()->FindNear<WorkbenchEntity>(objectId)) workbench->CraftItem(*Entity(), dataId);
}

void Self::ServerSetBuildingPassword(uint32_t objectId, std::string password) {
  constexpr size_t LONGEST_PASSWORD = 100;  // bytes: the host keeps it
  BuildingEntity* building = FindOwnLockable(objectId);
  if (!building) return;
  if (password.size() > LONGEST_PASSWORD) return Entity()->SendGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
  building->SetLockPassword(std::move(password));
  building->SetIsLocked(true);
}
void Self::ServerLockBuilding(uint32_t objectId) {
  if (BuildingEntity* building = FindOwnLockable(objectId)) building->SetIsLocked(true);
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

// Whether the place is free the builder's preview says. That it is one, near, and nobody's own, is seen from here too.
static bool IsWithinReach(const BuildingEntity& building, const BasePlayerCharacterEntity& player,
                          const Vector3& position, const Quaternion& rotation) {
  constexpr float MARGIN = 1;  // the player walks on while he asks
  constexpr float ROUNDING = 0.01f;
  const float tilt = std::hypot(rotation.x, rotation.y), length = std::hypot(tilt, rotation.z, rotation.w);
  return position.IsFinite() && std::abs(length - 1) < ROUNDING && !(IsFlatWorld() && tilt > ROUNDING) &&
         Distance(player.transform->Position(), position) <= building.buildDistance + MARGIN;
}

// Upright, or as its socket does. Buried along a slope it would bar the ways above it, unseen and out of reach. What is
// a little off is put right, or each on the socket of the last would lean more than that.
static bool StandsAsItShould(const BasePlayerCharacterEntity& player, const Vector3& position, Quaternion& rotation,
                             const BuildingEntity* parent) {
  constexpr float ALIKE = 0.99f, THERE = 0.1f;
  rotation = rotation.Normalized();
  const Vector3 up = rotation * Vector3::Up();
  const auto isLike = [&](const Vector3& wanted) {
    if (Dot(wanted, up) <= ALIKE) return false;
    rotation = Quaternion::FromToRotation(up, wanted) * rotation;
    return true;
  };
  if (IsFlatWorld() || isLike(Vector3::Up())) return true;
  const auto isIts = [&](const BuildingArea* socket) {
    return socket && Distance(socket->transform->Position(), position) < THERE && isLike(socket->transform->Up());
  };
  if (parent) return std::ranges::any_of(parent->gameObject->GetComponentsInChildren<BuildingArea>(), isIts);
  return std::ranges::any_of(
      player.FindPhysicFunctions().OverlapObjects(position, THERE, ~0, false, engine::QueryTriggers::Include),
      [&](const Ref<engine::Collider>& part) { return isIts(part->gameObject->GetComponent<BuildingArea>()); });
}

// Where people arrive, trade and go through portals. A changed program has no preview that could say so.
static bool IsKeptFree(const BuildingEntity& building, const Vector3& position, const Quaternion& rotation) {
  const engine::Transform& model = *building.transform;
  const Quaternion turned = rotation * model.Rotation().Inverse();
  std::vector<engine::Shape> parts{engine::Shape::Point(position)};
  for (const engine::Collider* part : building.gameObject->GetComponentsInChildren<engine::Collider>(true)) {
    const engine::Bounds around = part->WorldBounds();
    if (!part->IsTrigger())
      parts.push_back(
          engine::Shape::Box(position + turned * (around.center - model.Position()), around.Extents(), turned));
  }
  const auto reachesInto = [&](const engine::Collider* area) {
    return std::ranges::any_of(parts, [&](const engine::Shape& part) { return area->Overlaps(part); });
  };
  return std::ranges::any_of(NoConstructionArea::All(), [&](const NoConstructionArea* area) {
    return std::ranges::any_of(area->gameObject->GetComponents<engine::Collider>(), reachesInto);
  });
}

static constexpr float SEARCHED = 10;  // metres around a new building

// Where something of the world is when the building stands as its template does.
static Vector3 InModel(const BuildingEntity& building, const Vector3& position, const Quaternion& rotation,
                       const Vector3& point) {
  const engine::Transform& model = *building.transform;
  return model.Position() + model.Rotation() * (rotation.Inverse() * (point - position));
}

// The middle of another building would be inside: a thousand walls in one place would be a burden to all who pass. Into
// what carries it he may build when that is his own.
static bool IsTaken(const BuildingEntity& building, const BasePlayerCharacterEntity& player, const Vector3& position,
                    const Quaternion& rotation, const BuildingEntity* parent) {
  const auto parts = building.gameObject->GetComponentsInChildren<engine::Collider>(true);
  const auto holds = [&](const engine::Collider* other) {
    if (other->IsTrigger()) return false;
    const auto middle = engine::Shape::Point(InModel(building, position, rotation, other->WorldBounds().center));
    return std::ranges::any_of(
        parts, [&](const engine::Collider* part) { return !part->IsTrigger() && part->Overlaps(middle); });
  };
  const auto standing = player.FindPhysicFunctions().FindGameEntitiesInDistance<BuildingEntity>(
      position, SEARCHED, GameInstance::Singleton()->buildingLayer.Mask());
  return std::ranges::any_of(standing, [&](const BuildingEntity* other) {
    return !(other == parent && other->IsCreator(player)) && !other->IsDestroyed() &&
           std::ranges::any_of(other->gameObject->GetComponentsInChildren<engine::Collider>(), holds);
  });
}

// Somebody or a horse would be inside, or lifted: on one chest after the other as high as a tower. Who only touches it
// is pushed aside.
static bool WouldMoveSomebody(const BuildingEntity& building, const BasePlayerCharacterEntity& player,
                              const Vector3& position, const Quaternion& rotation) {
  constexpr float CORE = 0.9f;     // a share of his width
  constexpr float LIFTED = 0.05f;  // metres: the ground is no table
  const auto parts = building.gameObject->GetComponentsInChildren<engine::Collider>(true);
  const auto bodies = player.FindPhysicFunctions().FindGameEntitiesInDistance<BaseGameEntity>(
      position, SEARCHED, GameInstance::Singleton()->characterLayer.Mask());
  return std::ranges::any_of(bodies, [&](const BaseGameEntity* other) {
    const auto* body = other->gameObject->GetComponent<engine::Collider>();
    if (!body || body->IsTrigger()) return false;
    const engine::Bounds around = body->WorldBounds();
    const float radius = std::min(around.size.x, around.size.z) / 2 * CORE;
    const auto inModel = [&](float height) {
      return InModel(building, position, rotation, {around.center.x, height, around.center.z});
    };
    const engine::Shape core =
        engine::Shape::Capsule(inModel(around.Min().y + LIFTED + radius), inModel(around.Max().y - radius), radius);
    return std::ranges::any_of(
        parts, [&](const engine::Collider* part) { return !part->IsTrigger() && part->Overlaps(core); });
  });
}

bool Self::HasBuiltTooMuch(const BuildingEntity& next) const {
  const IServerBuildingHandlers* buildings = GameInstance::ServerBuildingHandlers();
  if (maxBuildings <= 0 || !buildings) return false;
  constexpr int32_t HOUSE = 100, FIRES = 20;
  const std::vector<BuildingEntity*> standing = buildings->GetBuildings();
  const std::string address = AddressOf(Entity()->ConnectionId());
  const auto burnsDown = [](const BuildingEntity& building) { return building.lifeTime > 0; };
  // The host goes on in his own world. Whoever has a large house lights campfires, which are counted by themselves.
  const bool isFull = std::ssize(standing) >= buildingsOfFullMap && !address.empty();
  // All things of a map share 65,535 numbers. Houses that had them all would let nobody in any more, for good.
  constexpr ptrdiff_t TIMES_FULL = 4;
  if (isFull && std::ssize(standing) >= TIMES_FULL * buildingsOfFullMap && !burnsDown(next)) return true;
  const int32_t most = isFull ? std::min(maxBuildings, burnsDown(next) ? FIRES : HOUSE) : maxBuildings;
  int32_t own = 0, ofHousehold = 0;
  for (const BuildingEntity* each : standing) {
    if (isFull && burnsDown(*each) != burnsDown(next)) continue;
    own += each->IsCreator(*Entity());
    ofHousehold += !address.empty() && each->builtFrom == address;
  }
  return own >= most || ofHousehold / HOUSEHOLD >= most;
}

void Self::ServerConstructBuilding(int16_t itemIndex, Vector3 position, Quaternion rotation, uint32_t parentObjectId) {
  BasePlayerCharacterEntity& player = *Entity();
  BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const Ref<BuildingEntity> building = player.CanDoActions() && manager ? BuiltBy(player, itemIndex) : nullptr;
  if (!building || !IsWithinReach(*building, player, position, rotation)) return;
  const auto* parent = engine::Cast<BuildingEntity>(BaseGameEntity::FindByObjectId(parentObjectId));
  const Vector3 place = IsFlatWorld() ? Vector3(position.XY()) : position;  // in a plane nothing is above the others
  if (!MayBurden(player, Burden::Thing) || HasBuiltTooMuch(*building) ||
      !StandsAsItShould(player, place, rotation, parent) || IsKeptFree(*building, place, rotation) ||
      IsTaken(*building, player, place, rotation, parent) || WouldMoveSomebody(*building, player, place, rotation))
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
  placed.rotation = rotation;
  placed.creatorId = player.Id();
  placed.creatorName = player.CharacterName();
  auto* built = dynamic_cast<BuildingEntity*>(manager->CreateBuildingEntity(placed, false));
  if (!built) return;
  built->builtFrom = AddressOf(player.ConnectionId());
  OnChangedHands().Raise(player, *built);
}

}  // namespace Kalvora
