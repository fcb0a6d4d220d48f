// Saves and loads what a game without a server keeps: its characters, the host's world, storages, and the buffs of
// creatures that were called. Another one can be set in the GameInstance.
#pragma once

#include "core/StorageId.h"
#include "engine/object/Assets.h"
#include "engine/task/Task.h"
#include "inventory/SaveData.h"

namespace Kalvora {

class PeopleSaveData;

using StorageItemsMap = OrderedMap<StorageId, CharacterItemList>;

class BaseGameSaveSystem : public Described<BaseGameSaveSystem, Asset> {
 public:
  virtual void OnServerStart() = 0;
  // Before anything else of a map stands: the host's buildings on it, and all storages.
  virtual engine::Task<> PreSpawnEntities(const IPlayerCharacterData* host, StorageItemsMap& storageItems) = 0;
  virtual void SaveWorld(const IPlayerCharacterData& host, const std::vector<const IBuildingSaveData*>& buildings) = 0;
  // Storages that haven't changed since the last time needn't be copied again.
  using HasChanged = std::function<bool(const StorageId&)>;
  virtual void SaveStorage(const IPlayerCharacterData& host, const StorageItemsMap& storageItems,
                           const HasChanged& hasChanged) = 0;
  virtual void SavePeople(const IPlayerCharacterData& host, PeopleSaveData people) = 0;
  virtual PeopleSaveData LoadPeople(const IPlayerCharacterData& host) = 0;
  virtual void SavePlayerStorage(const IPlayerCharacterData& character, const CharacterItemList& items) = 0;
  virtual void SaveCharacter(const IPlayerCharacterData& character) = 0;
  virtual void SaveSummonBuffs(const IPlayerCharacterData& character,
                               const std::vector<CharacterSummonPtr>& summons) = 0;
  virtual std::vector<std::shared_ptr<PlayerCharacterData>> LoadCharacters() = 0;
  virtual void UpdateCharacter(IPlayerCharacterData& character) = 0;        // see CharacterSaveFiles.h
  virtual void TakeCharacter(const IPlayerCharacterData& character) = 0;    // the same
  virtual std::string SecretOf(const IPlayerCharacterData& character) = 0;  // the same
  virtual std::string LastGameOf(const IPlayerCharacterData& character) = 0;
  virtual void SetCurrentGame(const IPlayerCharacterData& character, const std::string& game) = 0;
  // Their ids, like "2_0", are explained in SaveData.h.
  virtual std::vector<CharacterBuffPtr> LoadSummonBuffs(const IPlayerCharacterData& character) = 0;
  virtual CharacterItemList LoadPlayerStorage(const IPlayerCharacterData* character) = 0;
  virtual void OnSceneChanging() = 0;
};

// Into the files of SaveData.h and CharacterSaveFiles.h.
class DefaultGameSaveSystem : public Described<DefaultGameSaveSystem, BaseGameSaveSystem> {
 public:
  void OnServerStart() override { OnSceneChanging(); }
  engine::Task<> PreSpawnEntities(const IPlayerCharacterData* host, StorageItemsMap& storageItems) override;
  void SaveWorld(const IPlayerCharacterData& host, const std::vector<const IBuildingSaveData*>& buildings) override;
  void SaveStorage(const IPlayerCharacterData& host, const StorageItemsMap& storageItems,
                   const HasChanged& hasChanged) override;
  void SavePeople(const IPlayerCharacterData& host, PeopleSaveData people) override;
  PeopleSaveData LoadPeople(const IPlayerCharacterData& host) override;
  void SavePlayerStorage(const IPlayerCharacterData& character, const CharacterItemList& items) override;
  void SaveCharacter(const IPlayerCharacterData& character) override;
  void SaveSummonBuffs(const IPlayerCharacterData& character, const std::vector<CharacterSummonPtr>& summons) override;
  std::vector<std::shared_ptr<PlayerCharacterData>> LoadCharacters() override;
  void UpdateCharacter(IPlayerCharacterData& character) override;
  void TakeCharacter(const IPlayerCharacterData& character) override;
  std::string SecretOf(const IPlayerCharacterData& character) override;
  std::string LastGameOf(const IPlayerCharacterData& character) override;
  void SetCurrentGame(const IPlayerCharacterData& character, const std::string& game) override;
  std::vector<CharacterBuffPtr> LoadSummonBuffs(const IPlayerCharacterData& character) override;
  CharacterItemList LoadPlayerStorage(const IPlayerCharacterData* character) override;
  void OnSceneChanging() override {
    isReadyToSave_ = false;
    copies_.Clear();
    saveStoragesAt_ = 0;
  }

 private:
  void TellOfDamaged(std::vector<std::string> characters);
  void LoadWorld(const IPlayerCharacterData& host, StorageItemsMap& storageItems);
  bool AreStoragesDue(bool isSame);  // as they were saved last

  // The world, its storages and the creatures' buffs are saved only after they were loaded: a server that has just
  // begun must not replace them with nothing.
  bool isReadyToSave_ = false;
  std::vector<BuildingSaveData>
      unknownBuildings_;                   // of kinds that the game lacks today: they are kept for the day it has them
  StorageCopies copies_;                   // as they were saved last
  double saveStoragesAt_ = 0;              // also when they are the same, on the unscaled clock
  StorageSaveData playerStorageSaveData_;  // the file of the player below: a host's has more than its own items
  std::string playerStorageOf_;
  std::vector<std::string> damagedCharacters_;  // the files that the player has been told of
  std::vector<uint8_t> savedPlayerItems_;       // the character's own items in there, as they were saved last
};

}  // namespace Kalvora
