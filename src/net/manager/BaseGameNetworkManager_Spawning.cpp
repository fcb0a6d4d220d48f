// Spawns a map's objects when its scene is loaded: portals, NPCs, monsters, harvestables and items, a little in each
// frame. Players join when all of it is there.
#include "combat/MonsterSpawnArea.h"
#include "core/GameInstance.h"
#include "core/PoolDescriptor.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/control/ServerCharacter.h"
#include "presentation/models/GameEffect.h"
#include "presentation/models/ProjectileEffect.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/objects/WorldSpawnAreas.h"

namespace Kalvora {

using engine::NextFrame;
using engine::Task;

static constexpr std::string_view TAG = "BaseGameNetworkManager";

// ---------------------------------------------------------------- when

static void BeforeStart(BaseGameNetworkManager& manager) {
  manager.offlineScene = GameInstance::Singleton()->HomeSceneName();
  engine::RunHooks(manager, "InitPrefabs");
}
bool BaseGameNetworkManager::StartServer() {
  BeforeStart(*this);
  return WorldNetworkManager::StartServer();
}
bool BaseGameNetworkManager::StartClient(const std::string& address, int32_t port) {
  BeforeStart(*this);
  return WorldNetworkManager::StartClient(address, port);
}

void BaseGameNetworkManager::ResetReadiness() {
  spawning_.Stop();  // of the scene before
  readyToInstantiateObjectsStates.Clear();
  isReadyToInstantiateObjects_ = isReadyToInstantiatePlayers = false;
}

void BaseGameNetworkManager::ServerSceneChange(const std::string& sceneName) {
  if (!IsServer()) return;
  ResetReadiness();
  WorldNetworkManager::ServerSceneChange(sceneName);
}

// A host could lead its guests to a scene that is no map, from which there is no way back.
void BaseGameNetworkManager::HandleServerSceneChange(const std::string& sceneName) {
  const auto& maps = GameInstance::MapInfos();
  const auto isThere = [&](const auto& map) { return map.second && map.second->Scene().sceneName == sceneName; };
  if (!IsServer() && !sceneName.empty() && !maps.Empty() && std::ranges::none_of(maps, isThere)) {
    engine::LogWarning(TAG, "the server leads to a scene that is no map");
    return OnUnknownScene();
  }
  if (!IsServer()) OnLeavingScene();
  WorldNetworkManager::HandleServerSceneChange(sceneName);
}
void BaseGameNetworkManager::OnUnknownScene() {
  constexpr std::string_view WHY = "UI_LABEL_UNKNOWN_MAP";
  StopClient();
  UISceneGlobal::ShowDisconnectDialog({engine::DisconnectReason::DisconnectPeerCalled, {WHY.begin(), WHY.end()}});
}

void BaseGameNetworkManager::OnServerOnlineSceneLoaded() {
  WorldNetworkManager::OnServerOnlineSceneLoaded();
  ResetReadiness();
  serverSceneLoadedTime_ = engine::App::Current().time.unscaledTime;
  engine::RunHooks(*this, "OnServerOnlineSceneLoaded");
  spawning_ = SpawnEntities();
}
void BaseGameNetworkManager::OnClientOnlineSceneLoaded() {
  WorldNetworkManager::OnClientOnlineSceneLoaded();
  engine::RunHooks(*this, "OnClientOnlineSceneLoaded");
  if (!IsServer()) RegisterEntities();
}

bool BaseGameNetworkManager::IsReadyToInstantiateObjects() {
  if (isReadyToInstantiateObjects_) return true;
  readyToInstantiateObjectsStates[std::string(INSTANTIATES_OBJECTS_DELAY_STATE_KEY)] =
      engine::App::Current().time.unscaledTime - serverSceneLoadedTime_ >= double{INSTANTIATES_OBJECTS_DELAY};
  engine::RunHooks(*this, "UpdateReadyToInstantiateObjectsStates");
  for (const auto& [key, isReady] : readyToInstantiateObjectsStates)
    if (!isReady) return false;
  return isReadyToInstantiateObjects_ = true;
}

// ---------------------------------------------------------------- what the scene brings

void BaseGameNetworkManager::RegisterEntities() {
  engine::Scenes& scenes = engine::App::Current().scenes;
  for (MonsterSpawnArea* area : scenes.FindAll<MonsterSpawnArea>()) area->RegisterTemplates();
  for (HarvestableSpawnArea* area : scenes.FindAll<HarvestableSpawnArea>()) area->RegisterTemplates();
  for (ItemDropSpawnArea* area : scenes.FindAll<ItemDropSpawnArea>()) area->RegisterTemplates();
  for (BaseMonsterCharacterEntity* monster : scenes.FindAll<BaseMonsterCharacterEntity>())
    GameInstance::AddCharacterEntities({monster});
  for (HarvestableEntity* harvestable : scenes.FindAll<HarvestableEntity>())
    GameInstance::AddHarvestableEntities({harvestable});
  for (ItemDropEntity* drop : scenes.FindAll<ItemDropEntity>()) GameInstance::AddItemDropEntities({drop});

  PoolSystem::Clear();
  const bool isSeen = IsClient() && engine::App::Current().hasGraphicsDevice;
  for (const Ref<IPoolDescriptor>& prefab : GameInstance::PoolingObjectPrefabs()) {
    const bool isToBeSeen = dynamic_cast<GameEffect*>(prefab.Get()) || dynamic_cast<ProjectileEffect*>(prefab.Get());
    if (prefab && (isSeen || !isToBeSeen)) PoolSystem::InitPool(*prefab);
  }
}

// ---------------------------------------------------------------- filling it

Task<> BaseGameNetworkManager::PreSpawnEntities() { co_await NextFrame(); }
Task<> BaseGameNetworkManager::PostSpawnEntities() { co_await NextFrame(); }
void BaseGameNetworkManager::HandleMapFailed() {
  UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason::ConnectionFailed);
  StopHost();
}

namespace {

// One entry that fails is left out; the map is played all the same.
template <class Make>
void Try(std::string_view what, Make make) {
  try {
    make();
  } catch (...) {
    engine::LogException(TAG, what);
  }
}

template <class Entity, class Fill>
void SpawnPlaced(BaseGameNetworkManager& manager, const Ref<Entity>& prefab, const Vector3& position,
                 const Vector3& rotation, Fill fill) {
  if (!prefab) return;
  engine::NetworkObject* made =
      manager.Instantiate(prefab->gameObject->TemplateHash(), position, Quaternion::Euler(rotation));
  if (!made) return;
  fill(*made->gameObject->template GetComponent<Entity>());
  manager.Spawn(*made);
}

void SpawnWarpPortal(BaseGameNetworkManager& manager, const WarpPortal& entry) {
  const auto& prefab = entry.entityPrefab ? entry.entityPrefab : GameInstance::Singleton()->warpPortalEntityPrefab;
  SpawnPlaced(manager, prefab, entry.position, entry.rotation, [&](WarpPortalEntity& portal) {
    portal.warpToMapInfo = entry.warpToMapInfo;
    portal.warpToPosition = entry.warpToPosition;
    portal.warpPortalType = entry.warpPortalType;
    portal.warpOverrideRotation = entry.warpOverrideRotation;
    portal.warpToRotation = entry.warpToRotation;
    portal.warpPointsByCondition = entry.warpPointsByCondition;
  });
}
void SpawnNpc(BaseGameNetworkManager& manager, const Npc& entry) {
  SpawnPlaced(manager, entry.entityPrefab, entry.position, entry.rotation, [&](NpcEntity& npc) {
    if (!entry.title.empty()) npc.SetTitle(entry.title);
    npc.startDialog = entry.startDialog;
    npc.graph = entry.graph;
  });
}

}  // namespace

Task<> BaseGameNetworkManager::SpawnEntities() {
  while (!IsReadyToInstantiateObjects()) co_await NextFrame();
  engine::Scenes& scenes = engine::App::Current().scenes;
  const std::string scene = scenes.Active().Name();
  const auto progress = [&](float done) { onSpawnEntitiesProgress.Raise(scene, true, done); };
  onSpawnEntitiesStart.Raise(scene, true, 0);
  bool isPrepared = false;
  try {
    const bool hasMap = IsInServerScene();  // without it, players would fall for ever
    if (hasMap) co_await PreSpawnEntities();
    isPrepared = hasMap;
  } catch (const engine::Cancelled&) {
    throw;
  } catch (...) {
    engine::LogException(TAG, "the world that was saved");
  }
  if (!isPrepared) co_return HandleMapFailed();  // played without the saved world, it would be lost
  RegisterEntities();
  for (HarvestableEntity* each : scenes.FindAll<HarvestableEntity>()) each->MakeWayForBuildings();
  for (ItemDropEntity* each : scenes.FindAll<ItemDropEntity>()) each->MakeWayForBuildings();

  // Each stage has its share of the progress. What it walks over is a list of its own: the world changes meanwhile.
  const auto stage = [&](auto entries, float from, float share, std::string_view what, auto spawn) -> Task<> {
    engine::LogDebug(TAG, engine::Str("Spawning ", what));
    const size_t atOnce = 1 + entries.size() / 100;  // of hundreds several in a frame, since players wait for all
    for (size_t i = 0; i < entries.size(); ++i) {
      Try(what, [&] { spawn(entries[i]); });
      if ((i + 1) % atOnce != 0) continue;
      co_await NextFrame();
      progress(from + static_cast<float>(i) / static_cast<float>(entries.size()) * share);
    }
    co_await NextFrame();
    progress(from + share);
  };
  const auto ofThisMap = [](const auto& table) {
    const auto* found = CurrentMapInfo() ? table.Find(CurrentMapInfo()->Id()) : nullptr;
    return found ? *found : std::remove_cvref_t<decltype(*found)>{};
  };
  const auto areas = [&]<class Area>(std::type_identity<Area>) {
    std::vector<Ref<Area>> found;
    for (Area* area : scenes.FindAll<Area>()) found.emplace_back(area);
    return found;
  };
  const auto spawnAll = [](const auto& area) {
    if (area) area->SpawnAll();
  };
  co_await stage(ofThisMap(GameInstance::MapWarpPortals()), 0, 0.25f, "warp portals",
                 [&](const WarpPortal& entry) { SpawnWarpPortal(*this, entry); });
  co_await stage(ofThisMap(GameInstance::MapNpcs()), 0.25f, 0.25f, "NPCs",
                 [&](const Npc& entry) { SpawnNpc(*this, entry); });
  co_await stage(areas(std::type_identity<MonsterSpawnArea>()), 0.5f, 0.25f, "monsters", spawnAll);
  co_await stage(areas(std::type_identity<HarvestableSpawnArea>()), 0.75f, 0.125f, "harvestables", spawnAll);
  co_await stage(areas(std::type_identity<ItemDropSpawnArea>()), 0.875f, 0.125f, "item drops", spawnAll);

  const auto& observer = GameInstance::Singleton()->serverCharacterPrefab;
  if (!IsClient() && observer && engine::App::Current().hasGraphicsDevice) {
    engine::LogDebug(TAG, "Spawning server character");
    engine::Instantiate(*observer, {.position = CurrentMapInfo() ? CurrentMapInfo()->StartPosition() : Vector3{}});
  }
  co_await NextFrame();
  onSpawnEntitiesFinish.Raise(scene, true, 1);
  co_await PostSpawnEntities();
  isReadyToInstantiatePlayers = true;
}

}  // namespace Kalvora
