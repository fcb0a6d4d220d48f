#include "inventory/GameSaveSystem.h"

#include <deque>

#include "character/CharacterData.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "gamedata/MapInfo.h"
#include "inventory/CharacterSaveFiles.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/PeopleSaveData.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

// A network manager that can only build entity 1.
class Builder : public Described<Builder, BaseGameNetworkManager> {
 public:
  std::deque<BuildingSaveData> buildings;

  IBuildingSaveData* CreateBuildingEntity(const IBuildingSaveData& saved, bool) override {
    return saved.EntityId() == 1 ? &BuildingSaveDataExtension::CloneTo(saved, buildings.emplace_back()) : nullptr;
  }
  std::vector<const IBuildingSaveData*> Buildings() const {
    std::vector<const IBuildingSaveData*> all{nullptr};
    for (const BuildingSaveData& each : buildings) all.push_back(&each);
    return all;
  }
};

class GameSaves : public testing::Test {
 protected:
  GameSaves() { host.SetId("host"), guest.SetId("guest"); }

  // Begins a map: loads the saved world.
  bool Enter(const std::string& map = "Town") {
    BaseGameNetworkManager::SetCurrentMapInfo(&game.Make<MapInfo>(map));
    world.buildings.clear();
    system.OnSceneChanging();
    const engine::Task<> task = system.PreSpawnEntities(&host, storages);
    EXPECT_FALSE(task.Succeeded());
    game.Frames(2);
    return task.Succeeded();
  }
  void Build(const std::string& id, int32_t entityId) {
    world.buildings.emplace_back().id = id;
    world.buildings.back().entityId = entityId;
    world.buildings.back().remainsLifeTime = 12;
  }
  static CharacterItemPtr Item(int32_t dataId) {
    auto item = std::make_shared<CharacterItem>();
    item->id = engine::Str(dataId);
    item->dataId = dataId;
    return item;
  }
  static std::vector<int32_t> Ids(const CharacterItemList& items) {
    std::vector<int32_t> ids;
    for (const CharacterItemPtr& item : items) ids.push_back(item->dataId);
    return ids;
  }

  TestGame game;
  Builder& world = engine::CreateObject("Network").AddComponent<Builder>();
  DefaultGameSaveSystem& system = game.Make<DefaultGameSaveSystem>("Saves");
  PlayerCharacterData host, guest;
  StorageItemsMap storages;
};

TEST_F(GameSaves, EachMapKeepsItsBuildings) {
  Build("too early", 1);
  system.SaveWorld(host, world.Buildings());
  ASSERT_TRUE(Enter());
  EXPECT_TRUE(world.buildings.empty()) << "a server that has just begun replaces nothing";

  Build("wall", 1);
  Build("of an add-on that is missing today", 2);
  system.SaveWorld(host, world.Buildings());
  ASSERT_TRUE(Enter("Forest"));
  EXPECT_TRUE(world.buildings.empty());
  for (int visit = 0; visit < 2; ++visit) {
    ASSERT_TRUE(Enter());
    ASSERT_EQ(world.buildings.size(), 1u);
    EXPECT_EQ(world.buildings[0].id, "wall");
    EXPECT_EQ(world.buildings[0].remainsLifeTime, 12);
    system.SaveWorld(host, world.Buildings());
  }
  WorldSaveData saved;
  ASSERT_TRUE(saved.LoadPersistentData("host", "Town"));
  EXPECT_EQ(saved.buildings.size(), 2u) << "what the game doesn't know today is kept";
}

TEST_F(GameSaves, StoragesStayWithTheHostAndOthersOwnWithThem) {
  ASSERT_TRUE(Enter());
  const StorageId chest{StorageType::Building, "chest"}, hostsOwn{StorageType::Player, "host"},
      guestsOwn{StorageType::Player, "guest"};
  storages[chest].Add(Item(1));
  storages[hostsOwn].Add(Item(2));
  storages[guestsOwn].Add(Item(3));
  system.SaveStorage(host, storages, [](const StorageId&) { return true; });
  system.SavePlayerStorage(guest, storages[guestsOwn]);
  storages[chest][0]->dataId = 99;  // changes after the save

  ASSERT_TRUE(Enter());
  EXPECT_EQ(Ids(storages[chest]), std::vector{1});
  EXPECT_EQ(Ids(storages[hostsOwn]), std::vector{2});
  EXPECT_FALSE(storages.Has(guestsOwn));
  EXPECT_EQ(Ids(system.LoadPlayerStorage(&guest)), std::vector{3});
  EXPECT_EQ(Ids(system.LoadPlayerStorage(nullptr)), std::vector<int32_t>{});

  // The host visits another world and saves its own storage there. The chests of its world must stay as they are.
  system.SavePlayerStorage(host, {Item(5), Item(6)});
  ASSERT_TRUE(Enter());
  EXPECT_EQ(Ids(storages[hostsOwn]), (std::vector{5, 6}));
  EXPECT_EQ(Ids(storages[chest]), std::vector{1});
  EXPECT_FALSE(storages.Has(guestsOwn)) << "nothing of the one saved before";

  for (const int32_t dataId : {7, 8}) {
    storages[chest][0]->dataId = dataId;
    system.SaveStorage(host, storages, [&](const StorageId& id) { return id == chest; });
  }
  ASSERT_TRUE(Enter());
  EXPECT_EQ(Ids(storages[chest]), std::vector{8});
  EXPECT_EQ(Ids(storages[hostsOwn]), (std::vector{5, 6}));
}

// Free slots behind the last item aren't saved, and only some thousands of those before: more would make loading slow.
TEST_F(GameSaves, FreeSlotsCostNothing) {
  ASSERT_TRUE(Enter());
  const auto slots = [&](int free) {
    std::vector<CharacterItemPtr> items(static_cast<size_t>(free));
    for (CharacterItemPtr& item : items) item = CharacterItem::CreateEmptySlot();
    return items;
  };
  const StorageId chest{StorageType::Building, "chest"}, opened{StorageType::Building, "opened"};
  storages[chest].Assign(slots(30));
  storages[chest].Set(3, Item(7));
  storages[opened].Assign(slots(30));
  for (int i = 0; i < 300; ++i) {
    CharacterItemList& guests = storages[{StorageType::Building, engine::Str("guest's ", i)}];
    guests.Assign(slots(99));
    guests.Add(Item(8));
  }
  system.SaveStorage(host, storages, [](const StorageId&) { return true; });
  ASSERT_TRUE(Enter());
  EXPECT_EQ(Ids(storages[chest]), (std::vector{0, 0, 0, 7})) << "it lies where it lay";
  EXPECT_FALSE(storages.Has(opened));
  int things = 0, all = 0;
  for (const auto& [id, items] : storages)
    for (const CharacterItemPtr& item : items) ++all, things += item->dataId == 8;
  EXPECT_EQ(things, 300);
  EXPECT_LT(all, 21'000);
}

// Writing large storages takes long, so it is only done when something has changed.
TEST_F(GameSaves, StoragesThatNobodyTouchesAreSeldomWritten) {
  ASSERT_TRUE(Enter());
  storages[{StorageType::Building, "chest"}].Add(Item(1));
  const auto writes = [&](const auto& save) {
    SaveFiles().Delete("host_storage.sav");
    save();
    return std::ranges::count(SaveFiles().Names(), "host_storage.sav") == 1;
  };
  const auto isWritten = [&](bool isChanged) {
    return writes([&] { system.SaveStorage(host, storages, [&](const StorageId&) { return isChanged; }); });
  };
  EXPECT_TRUE(isWritten(false)) << "the first time";
  EXPECT_FALSE(isWritten(false));
  EXPECT_TRUE(isWritten(true));
  storages.Clear();
  EXPECT_TRUE(isWritten(false)) << "it was torn down";
  game.Seconds(61);
  EXPECT_TRUE(isWritten(false)) << "the file may be gone";

  // The same while the host visits a friend and saves only its own storage.
  const auto isWrittenAtFriends = [&](const CharacterItemList& own) {
    return writes([&] { system.SavePlayerStorage(host, own); });
  };
  EXPECT_TRUE(isWrittenAtFriends({Item(2)})) << "the first time";
  EXPECT_FALSE(isWrittenAtFriends({Item(2)}));
  EXPECT_TRUE(isWrittenAtFriends({Item(3)}));
  game.Seconds(61);
  EXPECT_TRUE(isWrittenAtFriends({Item(3)}));
}

TEST_F(GameSaves, CreaturesKeepTheirBuffsAndWhatTheyLearned) {
  auto &wolf = game.Spawn<BaseMonsterCharacterEntity>("Wolf"), &bear = game.Spawn<BaseMonsterCharacterEntity>("Bear");
  wolf.SetLevel(9);
  for (const int32_t buff : {1, 2}) wolf.Buffs().Add(CharacterBuff::Create(BuffType::SkillBuff, buff, 3));
  bear.Buffs().Add(CharacterBuff::Create(BuffType::SkillBuff, 4, 3));
  std::vector<CharacterSummonPtr> summons;
  for (const uint32_t objectId : {12345u, wolf.ObjectId(), bear.ObjectId()}) {
    summons.push_back(CharacterSummon::Create(SummonType::Skill, 1));
    summons.back()->objectId = objectId;
    host.Summons().Add(summons.back());
  }
  system.SaveSummonBuffs(host, summons);
  EXPECT_TRUE(system.LoadSummonBuffs(host).empty()) << "not ready yet";
  ASSERT_TRUE(Enter());
  system.SaveSummonBuffs(host, summons);
  std::string ids;
  for (const CharacterBuffPtr& buff : system.LoadSummonBuffs(host)) ids += buff->id + " ";
  EXPECT_EQ(ids, "1_0 1_1 2_0 ");

  system.SaveCharacter(host);
  const auto characters = system.LoadCharacters();
  ASSERT_EQ(characters.size(), 1u);
  EXPECT_EQ(characters[0]->Summons()[1]->level, 9);
  EXPECT_EQ(characters[0]->Summons()[1]->objectId, 0u);
}

TEST(GameSavesOnDisk, AWorldThatCantBeReadBeginsAnewBesideIt) {
  const TestFolder folder;
  TestApp app({}, {.data = folder.path});
  const engine::LogCapture log;
  auto& system = app.assets.Create<DefaultGameSaveSystem>("Saves");
  PlayerCharacterData host;
  host.SetId("host");
  BaseGameNetworkManager::SetCurrentMapInfo(&app.assets.Create<MapInfo>("Town"));
  engine::ReplaceFile(folder.path / "host_world_Town.sav", "nonsense");
  StorageSaveData chest;
  chest.storageItems = {{StorageType::Building, "chest", CharacterItem::Create(5)}};
  chest.SavePersistentData("host");
  StorageItemsMap storages;
  const engine::Task<> task = system.PreSpawnEntities(&host, storages);
  app.Frames(2);
  EXPECT_TRUE(task.Succeeded());
  EXPECT_TRUE(log.Has("begins without"));
  EXPECT_TRUE(log.Has("no dialog to show")) << "the player is told, too";
  EXPECT_TRUE(storages.Has({StorageType::Building, "chest"})) << "it was healthy";
  system.SaveWorld(host, {});
  SaveFiles().Flush();
  EXPECT_EQ(engine::ReadFile(folder.path / "host_world_Town.sav.damaged"), "nonsense");
  WorldSaveData anew;
  EXPECT_TRUE(anew.LoadPersistentData("host", "Town"));
}

TEST(GameSavesOnDisk, ThePlayerIsToldOfGuildsAndAnOwnChestThatCantBeRead) {
  const TestFolder folder;
  TestApp app({}, {.data = folder.path});
  auto& system = app.assets.Create<DefaultGameSaveSystem>("Saves");
  PlayerCharacterData hero;
  hero.SetId("hero");
  const auto load = [&] {
    EXPECT_EQ(system.LoadPeople(hero).guilds.size() + system.LoadPlayerStorage(&hero).Count(), 0);
  };
  for (const char* file : {"hero_people.sav", "hero_storage.sav"}) {
    const engine::LogCapture log;
    load();
    EXPECT_FALSE(log.Has("no dialog to show")) << "there is no file";
    engine::ReplaceFile(folder.path / file, "nonsense");
    load();
    EXPECT_TRUE(log.Has("no dialog to show")) << file;
    std::filesystem::remove(folder.path / file);
  }
}

TEST(GameSavesOnDisk, WhoPlaysIsToldThatNothingIsSaved) {
  const TestFolder folder;
  const std::filesystem::path data = folder.path / "saves";
  engine::ReplaceFile(data, "a file where the folder should be");
  TestApp app({}, {.data = data});
  const engine::LogCapture log;
  const auto saysSo = [&] {
    return std::ranges::count_if(log.Lines(),
                                 [](const std::string& line) { return line.contains("no dialog to show"); });
  };
  const auto save = [&](int times) {
    for (int32_t gold = 1; gold <= times; ++gold) {
      PlayerCharacterData host;
      host.SetId("host");
      host.SetGold(gold);
      PlayerCharacterDataExtension::SavePersistentCharacterData(host);
      SaveFiles().Flush();
      app.Frame();
    }
  };
  save(3);
  EXPECT_EQ(saysSo(), 1);
  std::filesystem::remove(data);
  save(3);
  EXPECT_TRUE(std::filesystem::exists(data / "host.sav"));
  EXPECT_EQ(saysSo(), 1);
}
