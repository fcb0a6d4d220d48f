// A map: its scene, its start and respawn positions, and which characters are allies or enemies on it.
#pragma once

#include "core/BaseGameData.h"
#include "core/EntityInfo.h"
#include "core/Placements.h"
#include "core/References.h"

namespace Kalvora {

// Where a dead player comes back.
struct RespawnPoint {
  WarpPortalType portalType = WarpPortalType::Default;
  std::string mapName;  // the map's id
  Vector3 position;
  bool overrideRotation = false;
  Vector3 rotation;
};

class BaseMapInfo : public Described<BaseMapInfo, BaseGameData> {
 public:
  static void Describe(ClassBuilder<BaseMapInfo>& map);
  SceneReference scene;
  Vector3 startPosition;
  Vector3 startRotation;
  float deadY = -100;  // a character that falls below it dies
  bool playerDeadDropsEquipWeapons = false;
  bool playerDeadDropsEquipItems = false;
  bool playerDeadDropsNonEquipItems = false;
  int32_t level = 0;  // what a portal to this map asks for
  int32_t price = 0;

  virtual const SceneReference& Scene() const { return scene; }
  virtual Vector3 StartPosition() const { return startPosition; }
  virtual Vector3 StartRotation() const { return startRotation; }
  virtual float DeadY() const { return deadY; }
  virtual bool PlayerDeadDropsEquipWeapons() const { return playerDeadDropsEquipWeapons; }
  virtual bool PlayerDeadDropsEquipItems() const { return playerDeadDropsEquipItems; }
  virtual bool PlayerDeadDropsNonEquipItems() const { return playerDeadDropsNonEquipItems; }
  virtual bool AutoRespawnWhenDead() const { return false; }
  virtual bool SaveCurrentMapPosition() const { return true; }
  virtual RespawnPoint GetRespawnPoint(const IPlayerCharacterData& character) const;
  bool IsSceneSet() const { return Scene().IsSet(); }

  bool IsAlly(const BaseCharacterEntity& character, const EntityInfo& target) const;
  bool IsEnemy(const BaseCharacterEntity& character, const EntityInfo& target) const;

 protected:
  virtual bool IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& target) const = 0;
  virtual bool IsMonsterAlly(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const = 0;
  virtual bool IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo& target) const = 0;
  virtual bool IsMonsterEnemy(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const = 0;
};

class MapInfo : public Described<MapInfo, BaseMapInfo> {
 public:
  enum class PvpMode : uint8_t { None, Pvp, FactionPvp, GuildPvp };

  static void Describe(ClassBuilder<MapInfo>& map);
  bool canReturnToSavePoint = false;
  PvpMode pvpMode = PvpMode::None;
  std::vector<WarpPointByCondition> respawnPointsByCondition;

  RespawnPoint GetRespawnPoint(const IPlayerCharacterData& character) const override;

 protected:
  bool IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& target) const override;
  bool IsMonsterAlly(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const override;
  bool IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo& target) const override;
  bool IsMonsterEnemy(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const override;

 private:
  bool IsSameSide(const BasePlayerCharacterEntity& player, const EntityInfo& target) const;  // as the mode has it
};

}  // namespace Kalvora
