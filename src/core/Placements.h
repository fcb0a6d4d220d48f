// Where portals and people stand on the maps.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

enum class WarpPortalType : uint8_t { Default, EnterInstance };  // into the shared map, or an instance

// Where a character of a faction is taken.
struct WarpPointByCondition {
  Faction* forFaction = nullptr;
  WarpPortalType warpPortalType = WarpPortalType::Default;
  BaseMapInfo* warpToMapInfo = nullptr;
  Vector3 warpToPosition;
  bool warpOverrideRotation = false;
  Vector3 warpToRotation;
  static void Describe(ClassBuilder<WarpPointByCondition>& point);
};

struct WarpPortal {
  Ref<WarpPortalEntity> entityPrefab;
  Vector3 position;
  Vector3 rotation;
  WarpPortalType warpPortalType = WarpPortalType::Default;
  BaseMapInfo* warpToMapInfo = nullptr;
  Vector3 warpToPosition;
  bool warpOverrideRotation = false;
  Vector3 warpToRotation;
  std::vector<WarpPointByCondition> warpPointsByCondition;
  static void Describe(ClassBuilder<WarpPortal>& portal);
};

struct WarpPortals {
  BaseMapInfo* mapInfo = nullptr;
  std::vector<WarpPortal> warpPortals;
  static void Describe(ClassBuilder<WarpPortals>& portals);
};

class WarpPortalDatabase : public Described<WarpPortalDatabase, Asset> {
 public:
  static void Describe(ClassBuilder<WarpPortalDatabase>& database);
  std::vector<WarpPortals> maps;
};

struct Npc {
  Ref<NpcEntity> entityPrefab;
  Vector3 position;
  Vector3 rotation;
  std::string title;
  BaseNpcDialog* startDialog = nullptr;
  NpcDialogGraph* graph = nullptr;
  static void Describe(ClassBuilder<Npc>& npc);
};

struct Npcs {
  BaseMapInfo* mapInfo = nullptr;
  std::vector<Npc> npcs;
  static void Describe(ClassBuilder<Npcs>& npcs);
};

class NpcDatabase : public Described<NpcDatabase, Asset> {
 public:
  static void Describe(ClassBuilder<NpcDatabase>& database);
  std::vector<Npcs> maps;
};

}  // namespace Kalvora
