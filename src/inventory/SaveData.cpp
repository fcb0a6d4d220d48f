#include "inventory/SaveData.h"

#include <algorithm>

#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "inventory/SerializationSurrogates.h"
#include "net/server/PeopleSaveData.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

namespace {

struct SharedSaveFolder : engine::SaveFolder {
  SharedSaveFolder() : SaveFolder(engine::App::Current().options.data) {
    engine::App::Current().At(engine::Stage::Draw).Add(nullptr, [this] {
      EndFrame();
      SayFailure();
    });
  }

 private:
  // Tells the player when saving fails: hours of play could be lost.
  void SayFailure() {
    const char* why = HasLost() ? "UI_LABEL_PLAYED_IN_ANOTHER_WINDOW" : HasFailed() ? "UI_LABEL_NOTHING_IS_SAVED" : "";
    if (std::exchange(said_, why) == why || said_.empty()) return;
    const std::string text = LanguageManager::GetText(said_);
    engine::LogWarning("SaveData", text);  // for a host without a window
    UISceneGlobal::ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_ERROR), text);
  }

  std::string_view said_;
};

// Reads a record from its file. Without an id there is no file, and the record is empty.
template <class Record>
bool Load(const std::string& id, const std::string& name, Record& record) {
  record = {};
  if (id.empty()) return true;
  return SaveFiles()
      .Read(name,
            [&record](const engine::SaveRecord& saved) {
              Record read;
              std::string problem = FromSaveRecord(saved, read);
              if (problem.empty()) record = std::move(read);
              return problem;
            })
      .has_value();
}

std::string WorldFile(const std::string& hostId, const std::string& mapId) {
  return engine::Str(hostId, "_world_", mapId, ".sav");
}
std::string StorageFile(const std::string& characterId) { return characterId + "_storage.sav"; }
std::string PeopleFile(const std::string& hostId) { return hostId + "_people.sav"; }
std::string SummonBuffsFile(const std::string& characterId) { return characterId + "_summon_buffs.sav"; }

}  // namespace

engine::SaveFolder& SaveFiles() { return engine::App::Current().Shared<SharedSaveFolder>(); }

void WorldSaveData::SavePersistentData(const std::string& hostId, const std::string& mapId) && {
  if (!hostId.empty() && !mapId.empty())
    SaveFiles().Write(WorldFile(hostId, mapId), [world = std::move(*this)] { return ToSaveRecord(world); });
}
bool WorldSaveData::LoadPersistentData(const std::string& hostId, const std::string& mapId) {
  return Load(hostId, WorldFile(hostId, mapId), *this);
}

void StorageSaveData::SavePersistentData(const std::string& characterId) const {
  if (characterId.empty()) return;
  StorageSaveData copy = *this;
  for (StorageCharacterItem& each : copy.storageItems)
    if (each.characterItem) each.characterItem = each.characterItem->Clone();  // the game goes on changing its own
  SaveFiles().Write(StorageFile(characterId), [copy = std::move(copy)] { return ToSaveRecord(copy); });
}
bool StorageSaveData::LoadPersistentData(const std::string& characterId) {
  return Load(characterId, StorageFile(characterId), *this);
}

void SaveStorages(const std::string& characterId, StorageCopies copies) {
  if (characterId.empty()) return;
  SaveFiles().Write(StorageFile(characterId), [copies = std::move(copies)] {
    // A free slot says where the things after it lie, so those at the end aren't saved: they are there again when a
    // player looks into the chest. So thousands of empty chests that were opened add nothing to each map's loading.
    constexpr int MAX_FREE = 20'000;
    const auto isFree = [](const CharacterItem& item) { return item.dataId == 0; };
    int free = 0;
    StorageSaveData saved;
    for (const auto& [storage, items] : copies) {
      const auto end = std::find_if_not(items->rbegin(), items->rend(), isFree).base();
      for (auto item = items->begin(); item != end; ++item)
        if (!isFree(*item) || ++free <= MAX_FREE)
          saved.storageItems.push_back(
              {storage.storageType, storage.storageOwnerId, std::make_shared<CharacterItem>(*item)});
    }
    return ToSaveRecord(saved);
  });
}

void SummonBuffsSaveData::SavePersistentData(const std::string& characterId) const {
  if (characterId.empty()) return;
  SaveFiles().Write(SummonBuffsFile(characterId), [record = ToSaveRecord(*this)] { return record; });
}
bool SummonBuffsSaveData::LoadPersistentData(const std::string& characterId) {
  return Load(characterId, SummonBuffsFile(characterId), *this);
}

void PeopleSaveData::SavePersistentData(const std::string& hostId) && {
  if (!hostId.empty())
    SaveFiles().Write(PeopleFile(hostId), [people = std::move(*this)] { return ToSaveRecord(people); });
}
bool PeopleSaveData::LoadPersistentData(const std::string& hostId) { return Load(hostId, PeopleFile(hostId), *this); }

}  // namespace Kalvora
