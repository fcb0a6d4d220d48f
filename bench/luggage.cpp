// A host's longest step when a guest joins with 6,000 items, and when it opens a storage with as many. Against reading
// and writing these items once.
#include <algorithm>
#include <ctime>
#include <filesystem>

#include "bench/Bench.h"
#include "character/CharacterData.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/data/Wire.h"
#include "engine/object/App.h"
#include "gamedata/BaseItem.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/PlayerProgress.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/Loopback.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

constexpr double FRAME = 1.0 / 60;
constexpr int THINGS = 6000;

double Milliseconds() {  // of work in this thread: the machine may be busy
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// A program with a warrior, past the home screen.
struct Player {
  engine::App app;
  DadEzuNetworkManager* manager = nullptr;
  double longest = 0;  // its longest step, in milliseconds

  Player(const std::filesystem::path& data, engine::LoopbackNetwork& network)
      : app({.assets = "assets", .data = data}) {
    const engine::App::Use use(app);
    app.scenes.LoadNow("init");
    GameInstance::Singleton()->loadHomeScenePreventions["bench"] = true;
    manager = DadEzuNetworkManager::Singleton();
    manager->transportFactory = [&](const engine::TransportOptions& options) { return network.MakeTransport(options); };
    while (GameInstance::PlayerCharacters().Empty()) app.Step(FRAME);
  }
  std::string Play(DadEzuNetworkManager::GameStartType type, const std::string& name, int things) {  // as whom
    const engine::App::Use use(app);
    auto character = std::make_shared<PlayerCharacterData>();
    character->SetId(PlayerCharacterDataExtension::NewCharacterId());
    PlayerCharacterDataExtension::SetNewPlayerCharacterData(
        *character, name, app.assets.Load<PlayerCharacter>("data/classes/Warrior")->DataId(),
        static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
    for (int i = 0; i < things; ++i) character->NonEquipItems().Add(Thing());
    manager->selectedCharacter = character;
    manager->startType = type;
    manager->networkAddress = name;
    manager->StartGame();
    return character->Id();
  }
  CharacterItemPtr Thing() {  // another kind of item each time
    const auto& items = GameInstance::Items();
    return CharacterItem::Create(*(items.begin() + static_cast<ptrdiff_t>(made++ % items.Count()))->second, 1, 1);
  }
  size_t made = 0;
  template <class Work>
  void Measured(const Work& work) {
    const double start = Milliseconds();
    work();
    longest = std::max(longest, Milliseconds() - start);
  }
  BasePlayerCharacterEntity* Me() {
    const engine::App::Use use(app);
    return GameInstance::PlayingCharacterEntity();
  }
};

const Benchmark luggage("luggage", [] {
  engine::SetLogLevel(engine::LogLevel::Error);
  const auto folder = std::filesystem::temp_directory_path() / "kalvora-bench-luggage";
  std::filesystem::remove_all(folder);
  engine::LoopbackNetwork network;
  Player host(folder / "host", network), guest(folder / "guest", network);
  const auto seconds = [&](double seconds) {
    host.longest = 0;
    for (double left = seconds; left > 0; left -= FRAME) {
      network.Advance(FRAME);
      host.Measured([&] { host.app.Step(FRAME); });
      guest.app.Step(FRAME);
    }
    return host.longest;
  };
  host.Play(DadEzuNetworkManager::GameStartType::Host, "Rowan", 0);
  seconds(5);
  double joining = 1e9, opening = 1e9;
  for (const char* name : {"Maud", "Eve", "Ann"}) {
    const std::string id = guest.Play(DadEzuNetworkManager::GameStartType::Client, name, THINGS);
    joining = std::min(joining, seconds(8));
    const engine::App::Use use(host.app);
    auto* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(id);
    if (!hero) throw std::runtime_error("nobody comes in");
    IServerStorageHandlers& storages = *GameInstance::ServerStorageHandlers();
    const StorageId own{StorageType::Player, id};
    CharacterItemList& items = storages.GetStorageItems(own);
    while (items.Count() < THINGS) items.Add(host.Thing());
    host.longest = 0;
    host.Measured([&] {
      storages.OpenStorage(hero->ConnectionId(), *hero, own);
      host.app.Step(FRAME);
    });
    opening = std::min(opening, std::max(host.longest, seconds(2)));
  }

  const engine::App::Use use(host.app);
  std::vector<CharacterItemPtr> things;
  for (int i = 0; i < THINGS; ++i) things.push_back(host.Thing());
  const double plain = Measure([&] {
                         ByteWriter writer;
                         engine::WriteWire(writer, things);
                         ByteReader reader(writer.Bytes());
                         std::vector<CharacterItemPtr> read;
                         engine::ReadWire(reader, read);
                         Keep(read.size());
                       }) /
                       1000;
  Report("luggage, joining", joining, plain, "ms");
  Report("luggage, opening a storage", opening, plain, "ms");
});

}  // namespace
