#include "inventory/GameSaveSystem.h"

#include <algorithm>

#include "character/CharacterData.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "engine/ui/TextLayout.h"
#include "gamedata/MapInfo.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/KeptCharacter.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/PeopleSaveData.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

static const engine::Register<DefaultGameSaveSystem> registered;

static constexpr std::string_view TAG = "GameSaveSystem";

static const std::string& CurrentMapId() {
  static const std::string none;
  const BaseMapInfo* map = BaseGameNetworkManager::CurrentMapInfo();
  return map ? map->Id() : none;
}

// Players read no log, and would miss their houses.
static void TellOfMissingThings() {
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_ERROR),
                                   LanguageManager::GetText("UI_LABEL_SAVED_WORLD_IS_DAMAGED"));
}

// ---------------------------------------------------------------- the host's world

engine::Task<> DefaultGameSaveSystem::PreSpawnEntities(const IPlayerCharacterData* host,
                                                       StorageItemsMap& storageItems) {
  isReadyToSave_ = false;
  storageItems.Clear();
  unknownBuildings_.clear();
  if (host && !host->Id().empty()) LoadWorld(*host, storageItems);
  isReadyToSave_ = true;
  co_await engine::NextFrame();
}

void DefaultGameSaveSystem::LoadWorld(const IPlayerCharacterData& host, StorageItemsMap& storageItems) {
  BaseGameNetworkManager* creator = BaseGameNetworkManager::Singleton();
  WorldSaveData saved;
  StorageSaveData storages;
  // What can't be read begins anew, each for itself. The damaged file stays beside the new one.
  const bool hasBuildings = saved.LoadPersistentData(host.Id(), CurrentMapId());
  const bool hasStorages = storages.LoadPersistentData(host.Id());
  if (!hasBuildings)
    engine::LogError(TAG,
                     engine::Str("The buildings of the map ", CurrentMapId(), " can't be read: it begins without"));
  if (!hasStorages) engine::LogError(TAG, "The storages can't be read: they begin empty");
  if (!hasBuildings || !hasStorages) TellOfMissingThings();
  for (const BuildingSaveData& building : saved.buildings)
    if (!creator || !creator->CreateBuildingEntity(building, true)) unknownBuildings_.push_back(building);
  for (const StorageCharacterItem& each : storages.storageItems)
    storageItems[{each.storageType, each.storageOwnerId}].Add(each.characterItem);
}

void DefaultGameSaveSystem::SaveWorld(const IPlayerCharacterData& host,
                                      const std::vector<const IBuildingSaveData*>& buildings) {
  if (!isReadyToSave_) return;
  WorldSaveData saved;
  saved.buildings.reserve(buildings.size() + unknownBuildings_.size());
  for (const IBuildingSaveData* building : buildings)
    if (building) BuildingSaveDataExtension::CloneTo(*building, saved.buildings.emplace_back());
  saved.buildings.insert(saved.buildings.end(), unknownBuildings_.begin(), unknownBuildings_.end());
  std::move(saved).SavePersistentData(host.Id(), CurrentMapId());
}

// To write out 100,000 things takes seconds. So it is done when something has changed, and now and then when nothing
// has, for the file may be gone.
bool DefaultGameSaveSystem::AreStoragesDue(bool isSame) {
  constexpr double PAUSE = 60;  // seconds
  const double now = engine::App::Current().time.unscaledTime;
  if (isSame && now < saveStoragesAt_ && !SaveFiles().HasFailed()) return false;
  saveStoragesAt_ = now + PAUSE;
  return true;
}

static std::shared_ptr<const std::vector<CharacterItem>> CopyOf(const CharacterItemList& items) {
  std::vector<CharacterItem> copy;
  copy.reserve(static_cast<size_t>(items.Count()));
  for (const CharacterItemPtr& item : items) copy.push_back(item ? *item : CharacterItem());
  return std::make_shared<const std::vector<CharacterItem>>(std::move(copy));
}

void DefaultGameSaveSystem::SaveStorage(const IPlayerCharacterData& host, const StorageItemsMap& storageItems,
                                        const HasChanged& hasChanged) {
  if (!isReadyToSave_) return;
  StorageCopies copies;
  bool isSame = true;
  for (const auto& [storage, items] : storageItems) {
    const bool isTouched = hasChanged(storage);
    const bool isGuests = storage.storageType == StorageType::Player && storage.storageOwnerId != host.Id();
    if (isGuests) continue;  // the guest's own file has it
    const auto* last = isTouched ? nullptr : copies_.Find(storage);
    copies[storage] = last ? *last : CopyOf(items);
    isSame &= last != nullptr;
  }
  if (!AreStoragesDue(isSame && copies.Count() == copies_.Count())) return;
  copies_ = copies;
  SaveStorages(host.Id(), std::move(copies));
  if (playerStorageOf_ == host.Id()) playerStorageOf_.clear();  // it was this very file
}

void DefaultGameSaveSystem::SavePeople(const IPlayerCharacterData& host, PeopleSaveData people) {
  std::move(people).SavePersistentData(host.Id());
}
PeopleSaveData DefaultGameSaveSystem::LoadPeople(const IPlayerCharacterData& host) {
  PeopleSaveData people;
  if (!people.LoadPersistentData(host.Id())) {
    engine::LogError(TAG, "The guilds can't be read: the world begins without");
    TellOfMissingThings();
  }
  return people;
}

// ---------------------------------------------------------------- a player's own storage

CharacterItemList DefaultGameSaveSystem::LoadPlayerStorage(const IPlayerCharacterData* character) {
  CharacterItemList items;
  if (!character || character->Id().empty()) return items;
  playerStorageOf_ = character->Id();
  savedPlayerItems_.clear();
  // One that can't be read is kept beside the file that replaces it.
  if (!playerStorageSaveData_.LoadPersistentData(character->Id())) {
    TellOfMissingThings();
    return items;
  }
  for (const StorageCharacterItem& each : playerStorageSaveData_.storageItems)
    if (each.storageType == StorageType::Player && each.storageOwnerId == character->Id())
      items.Add(each.characterItem);
  return items;
}

void DefaultGameSaveSystem::SavePlayerStorage(const IPlayerCharacterData& character, const CharacterItemList& items) {
  const std::string& id = character.Id();
  if (id.empty()) return;
  if (playerStorageOf_ != id) LoadPlayerStorage(&character);  // what else stands in the file stays there
  ByteWriter own;
  engine::WriteWire(own, items.Items());
  if (!AreStoragesDue(std::ranges::equal(own.Bytes(), savedPlayerItems_))) return;
  savedPlayerItems_ = own.Take();
  std::vector<StorageCharacterItem>& saved = playerStorageSaveData_.storageItems;
  std::erase_if(saved, [&](const StorageCharacterItem& each) {
    return each.storageType == StorageType::Player && each.storageOwnerId == id;
  });
  for (const CharacterItemPtr& item : items) saved.push_back({StorageType::Player, id, item});
  playerStorageSaveData_.SavePersistentData(id);
}

// ---------------------------------------------------------------- characters

void DefaultGameSaveSystem::SaveCharacter(const IPlayerCharacterData& character) {
  PlayerCharacterDataExtension::SavePersistentCharacterData(character);
}
std::vector<std::shared_ptr<PlayerCharacterData>> DefaultGameSaveSystem::LoadCharacters() {
  std::vector<std::string> damaged;
  auto characters = PlayerCharacterDataExtension::LoadAllPersistentCharacterData(&damaged);
  TellOfDamaged(std::move(damaged));
  return characters;
}
// The list of characters is loaded again and again: the player reads it once.
void DefaultGameSaveSystem::TellOfDamaged(std::vector<std::string> characters) {
  if (characters == damagedCharacters_) return;
  damagedCharacters_ = std::move(characters);
  std::string files;
  for (const std::string& path : damagedCharacters_) files += (files.empty() ? "" : "\n") + engine::PlainText(path);
  if (files.empty()) return;
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_ERROR),
                                   engine::Format(LanguageManager::GetText("UI_LABEL_SAVED_HERO_IS_DAMAGED"), files));
}

void DefaultGameSaveSystem::UpdateCharacter(IPlayerCharacterData& character) {
  PlayerCharacterDataExtension::UpdatePersistentCharacterData(character);
}
void DefaultGameSaveSystem::TakeCharacter(const IPlayerCharacterData& character) {
  PlayerCharacterDataExtension::TakePersistentCharacterData(character);
}
std::string DefaultGameSaveSystem::SecretOf(const IPlayerCharacterData& character) {
  return PlayerCharacterDataExtension::SecretOf(character);
}
std::string DefaultGameSaveSystem::LastGameOf(const IPlayerCharacterData& character) {
  return PlayerCharacterDataExtension::LastGameOf(character);
}
void DefaultGameSaveSystem::SetCurrentGame(const IPlayerCharacterData& character, const std::string& game) {
  PlayerCharacterDataExtension::SetCurrentGame(character, game);
}

void DefaultGameSaveSystem::SaveSummonBuffs(const IPlayerCharacterData& character,
                                            const std::vector<CharacterSummonPtr>& summons) {
  if (!isReadyToSave_) return;
  SummonBuffsSaveData saved;
  saved.summonBuffs = PlayerCharacterDataExtension::SummonBuffsOf(summons);
  saved.SavePersistentData(character.Id());
}

std::vector<CharacterBuffPtr> DefaultGameSaveSystem::LoadSummonBuffs(const IPlayerCharacterData& character) {
  SummonBuffsSaveData saved;
  if (!saved.LoadPersistentData(character.Id())) return {};  // the creatures come without them
  return saved.summonBuffs;
}

}  // namespace Kalvora
