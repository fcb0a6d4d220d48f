#include "net/server/DefaultServerCharacterHandlers.h"

#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "gamedata/MapInfo.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultServerCharacterHandlers> registered;

static double Now() { return engine::App::Current().time.unscaledTime; }

void DefaultServerCharacterHandlers::MarkOnlineCharacter(const std::string& characterId) {
  if (!characterId.empty()) lastOnline_[characterId] = Now();
}
void DefaultServerCharacterHandlers::HandleRequestOnlineCharacter(const engine::MessageHandlerData& data) {
  RequestOnlineCharacterMessage asked;
  engine::ReadWire(data.reader, asked);
  const auto found = lastOnline_.find(asked.characterId);
  auto* manager = gameObject->GetComponent<engine::NetworkManager>();
  if (data.reader.Failed() || found == lastOnline_.end() || !manager) return;
  manager->server.Send(data.connection, GameNetworkingConsts::NOTIFY_ONLINE_CHARACTER,
                       {found->first, static_cast<int32_t>(Now() - found->second)});
}

static bool HasGround(const BaseMapInfo& map, const Vector3& place) {
  const float above = place.y + BaseGameEntity::GROUND_DETECTION_DISTANCE / 2;  // characters rise out of the ground
  engine::PhysicsHit hit;
  return above > map.DeadY() &&
         engine::Physics3D().Raycast(
             {place.x, above, place.z}, Vector3::Down(), above - map.DeadY(), hit,
             {{GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask()}, engine::QueryTriggers::Ignore});
}

// Characters keep the place where they respawn. Since then, the map may have been made anew, and smaller: they would
// fall off it again and again.
static bool HasLost(const BaseMapInfo& map, const Vector3& place) {
  return !IsFlatWorld() && !HasGround(map, place) && HasGround(map, map.StartPosition());
}

void DefaultServerCharacterHandlers::Respawn(int32_t /*option*/, IPlayerCharacterData& character) {
  auto* entity = dynamic_cast<BasePlayerCharacterEntity*>(&character);
  const bool wasDead = entity && entity->IsDead();
  GameInstance::Singleton()->gameplayRule->OnCharacterRespawn(character);
  RespawnPoint to{.mapName = character.RespawnMapName(), .position = character.RespawnPosition()};
  const BaseMapInfo* map = BaseGameNetworkManager::CurrentMapInfo();
  // A map may keep the fallen, but not the reader of a scroll that leads home.
  if (map && (!entity || wasDead)) to = map->GetRespawnPoint(character);
  if (!entity) {
    character.SetCurrentMapName(to.mapName);
    character.SetCurrentPosition(to.position);
    return;
  }
  auto* manager = BaseGameNetworkManager::Singleton();
  // A guest can't leave the host's map, and a dead host would take all players along: both respawn where characters
  // enter this map.
  const bool leavesMap = map && !to.mapName.empty() && to.mapName != map->Id();
  const bool takesFriends = wasDead && manager && manager->IsLanGame() && manager->Players().size() > 1;
  if (leavesMap && (takesFriends || (manager && !manager->CanWarpCharacter(entity, to.mapName))))
    to = {.position = map->StartPosition()};
  if (map && (to.mapName.empty() || to.mapName == map->Id()) && HasLost(*map, to.position))
    to.position = map->StartPosition();
  if (manager)
    manager->WarpCharacter(to.portalType, *entity, to.mapName, to.position, to.overrideRotation, to.rotation);
  entity->OnRespawn();
}

}  // namespace Kalvora
