// The files of a game without a server beside those of its characters. Each record is one file:
//
//   WorldSaveData        HOST_world_MAP.sav       the buildings of one map of one host
//   StorageSaveData      ID_storage.sav           items in storages: a host's file has all of its world
//   SummonBuffsSaveData  ID_summon_buffs.sav      the buffs on the creatures a character has called
//   PeopleSaveData       HOST_people.sav          guilds (net/server/PeopleSaveData.h)
#pragma once

#include "character/CharacterBuff.h"
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "core/StorageId.h"
#include "engine/data/SaveFolder.h"
#include "inventory/BuildingSaveData.h"

namespace Kalvora {

// Where this program keeps its saved games; without a folder, in memory.
engine::SaveFolder& SaveFiles();

// Saving takes or copies the record and returns. Loading leaves it empty when there is no such file, and answers false,
// with a line in the log, when neither the file nor the one before it can be read.

class WorldSaveData {
 public:
  std::vector<BuildingSaveData> buildings;

  void SavePersistentData(const std::string& hostId, const std::string& mapId) &&;
  [[nodiscard]] bool LoadPersistentData(const std::string& hostId, const std::string& mapId);
};

class StorageSaveData {
 public:
  std::vector<StorageCharacterItem> storageItems;

  void SavePersistentData(const std::string& characterId) const;
  [[nodiscard]] bool LoadPersistentData(const std::string& characterId);
};

// The same file, from storages as they stand in the world. A host saves them every two seconds, and tens of thousands
// of things may lie in its chests.
using StorageCopies = OrderedMap<StorageId, std::shared_ptr<const std::vector<CharacterItem>>>;
void SaveStorages(const std::string& characterId, StorageCopies copies);

class SummonBuffsSaveData {
 public:
  std::vector<CharacterBuffPtr> summonBuffs;  // "2_0": the first buff of the third creature

  void SavePersistentData(const std::string& characterId) const;
  [[nodiscard]] bool LoadPersistentData(const std::string& characterId);
};

}  // namespace Kalvora
