// Kills a host's program while it saves. Afterwards each of its files can be read, and none misses more than the last
// two seconds. KALVORA_KILLS=100 ./check 'KilledHost*' sets how often.
#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include "engine/base/Process.h"
#include "net/server/PeopleSaveData.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

namespace {

constexpr const char* DATA = "KALVORA_KILLED_HOST";  // the environment variable with the folder of its saved games
constexpr int32_t START = 25;                        // the gold of a new character

class KilledHost : public LanPlayers {
 protected:
  // Writes the number of this frame into everything that is saved.
  static void Mark(Player& host, int32_t frame) {
    host.Run([&] {
      host.Me()->SetGold(frame);
      CharacterItemList& stored =
          GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Player, ids["Rowan"]});
      if (stored.Empty()) stored.Add(CharacterItem::Create(1));
      stored[0]->exp = frame;
      IServerGuildHandlers& guilds = *GameInstance::ServerGuildHandlers();
      if (!guilds.TryGetGuild(1)) guilds.SetGuild(1, GuildData(1, "Wolves", SocialCharacterData{.id = ids["Rowan"]}));
      guilds.TryGetGuild(1)->gold = frame;
      BuildingEntity* floor = GameInstance::ServerBuildingHandlers()->TryGetBuilding("floor");
      if (floor) return floor->SetRemainsLifeTime(static_cast<float>(frame));
      BuildingSaveData placed;
      placed.id = "floor";
      placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Floor"));
      placed.remainsLifeTime = static_cast<float>(frame);
      placed.currentHp = 100;
      host.manager->CreateBuildingEntity(placed, false);
    });
  }

  // The frame number that each file holds.
  static std::map<std::string, int32_t> Saved(const std::filesystem::path& data) {
    std::map<std::string, int32_t> frames{
        {"character", START}, {"storage", START}, {"people", START}, {"world", START}};
    const TestApp app({}, {.data = data});
    for (const std::string& name : SaveFiles().Names())  // the killed process has made the character
      ids["Rowan"] = name.substr(0, 12);
    for (const std::string& name : SaveFiles().Names())
      EXPECT_TRUE(engine::ReadSaveFile(data / name).has_value()) << name;
    const auto character = engine::ReadSaveFile(data / (ids["Rowan"] + ".sav"));
    if (character) frames["character"] = *(*character)->Get<int32_t>("gold");
    StorageSaveData storage;
    EXPECT_TRUE(storage.LoadPersistentData(ids["Rowan"]));
    for (const StorageCharacterItem& each : storage.storageItems) frames["storage"] = each.characterItem->exp;
    PeopleSaveData people;
    EXPECT_TRUE(people.LoadPersistentData(ids["Rowan"]));
    for (const GuildData& guild : people.guilds) frames["people"] = guild.gold;
    WorldSaveData world;
    EXPECT_TRUE(world.LoadPersistentData(ids["Rowan"], "Willowmere"));
    for (const BuildingSaveData& building : world.buildings)
      frames["world"] = static_cast<int32_t>(building.remainsLifeTime);
    return frames;
  }

  // The last frame that the killed process finished.
  static int32_t Reached(const std::filesystem::path& data) {
    int32_t frame = 0;
    const int file = open((data / "frame").c_str(), O_RDONLY);
    if (file < 0 || read(file, &frame, sizeof(frame)) < 0) frame = 0;
    if (file >= 0) close(file);
    return frame;
  }
  static void Sleep(int milliseconds) { usleep(static_cast<useconds_t>(milliseconds) * 1000); }
};

}  // namespace

// The host that is killed, in a process of its own. It waits for the disk after each frame, so that two seconds are
// always the same number of frames.
TEST_F(KilledHost, DISABLED_PlaysOn) {
  const std::filesystem::path data = std::getenv(DATA);
  Player& host = Start(data.native());
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  const int file = open((data / "frame").c_str(), O_WRONLY | O_CREAT, 0600);
  for (int32_t frame = host.Me()->Gold() + 1;; ++frame) {
    Mark(host, frame);
    Frame();
    host.Run([] { SaveFiles().Flush(); });
    ASSERT_EQ(pwrite(file, &frame, sizeof(frame), 0), ssize_t{sizeof(frame)});
  }
}

TEST_F(KilledHost, LosesTwoSecondsAtMost) {
  const char* wanted = std::getenv("KALVORA_KILLS");
  const int kills = wanted ? engine::ParseNumber<int>(wanted).value_or(1) : 2;
  const std::filesystem::path data = folder.path / "host";
  std::filesystem::create_directories(data);
  setenv(DATA, data.c_str(), 1);
  for (const char* shard : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(shard);  // or it might skip its test
  constexpr int32_t TWO_SECONDS = 2 * 60 + 5;  // frames, with some to spare for the save itself
  for (int kill = 0; kill < kills && !HasFailure(); ++kill) {
    const int32_t before = Reached(data);
    const auto host = engine::Process::Start("/proc/self/exe", {"--gtest_filter=KilledHost.DISABLED_PlaysOn",
                                                                "--gtest_also_run_disabled_tests", "--gtest_brief=1"});
    ASSERT_TRUE(host);
    while (host->IsRunning() && Reached(data) == before) Sleep(5);
    Sleep(static_cast<int>(engine::SecureBits() % 1000));
    ASSERT_TRUE(host->IsRunning()) << "it ended by itself";
    ::kill(host->Id(), SIGKILL);
    while (host->IsRunning()) Sleep(1);
    const int32_t reached = Reached(data);
    for (const auto& [file, frame] : Saved(data)) {
      EXPECT_GE(frame, reached - TWO_SECONDS) << file;
      EXPECT_LE(frame, reached + 1) << file;
    }
  }
}
