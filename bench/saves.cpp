// What saving a whole game takes of the frame loop, as it happens every two seconds: 2,000 buildings, 2,000 stored
// items and a character with 100 items. Against encoding and writing the same files at once.
#include <filesystem>

#include "bench/Bench.h"
#include "character/PlayerCharacterDataExtension.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/SaveData.h"
#include "inventory/SerializationSurrogates.h"

using namespace Kalvora;

namespace {

CharacterItemPtr MakeItem(int i) {
  auto item = std::make_shared<CharacterItem>();
  item->id = engine::Str("item", 10000000 + i);
  item->dataId = i;
  item->sockets = {i, 0};
  return item;
}

const Benchmark saves("saves", [] {
  engine::SetLogLevel(engine::LogLevel::Warning);
  const auto folder = std::filesystem::temp_directory_path() / "kalvora-bench-saves";
  std::filesystem::remove_all(folder);
  {
    engine::App app({.data = folder});
    std::vector<BuildingSaveData> walls(2000);
    for (size_t i = 0; i < walls.size(); ++i) {
      walls[i].id = engine::Str("wall", 10000000 + i);
      walls[i].creatorId = "somebody1234";
      walls[i].creatorName = "Somebody with a name";
    }
    StorageSaveData storages;
    for (int i = 0; i < 2000; ++i)
      storages.storageItems.push_back({StorageType::Building, walls[static_cast<size_t>(i)].id, MakeItem(i)});
    PlayerCharacterData hero;
    hero.SetId("hero");
    for (int i = 0; i < 100; ++i) hero.NonEquipItems().Add(MakeItem(i));

    const auto takeWorld = [&] {
      WorldSaveData world;
      world.buildings.reserve(walls.size());
      for (const BuildingSaveData& wall : walls)
        BuildingSaveDataExtension::CloneTo(wall, world.buildings.emplace_back());
      return world;
    };
    const double ours = Measure([&] {
      ++walls[0].currentHp;  // something must have changed
      PlayerCharacterDataExtension::SavePersistentCharacterData(hero);
      takeWorld().SavePersistentData("hero", "Town");
      storages.SavePersistentData("hero");
      SaveFiles().EndFrame();
    });
    SaveFiles().Flush();
    const double plain = Measure([&] {
      engine::WriteSaveFile(folder / "plain.sav", *ToSaveRecord(hero));
      engine::WriteSaveFile(folder / "plain_world_Town.sav", *ToSaveRecord(takeWorld()));
      engine::WriteSaveFile(folder / "plain_storage.sav", *ToSaveRecord(storages));
    });
    Report("saves", ours, plain, "µs a save");
  }
  std::filesystem::remove_all(folder);
});

}  // namespace
