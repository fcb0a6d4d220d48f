// Messages of strangers to the servers of the online game: in the lobby, on the cluster link, and when entering a map
// server. Also the answers of a foreign lobby, and what map servers send to be saved together.
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/map/MapNetworkManager.h"
#include "tests/fuzz/Fuzz.h"
#include "tests/kit/ScriptedTransport.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using namespace Kalvora::MMO;

namespace {

auto Scripted(ScriptedTransport*& line) {
  return [&line](const engine::TransportOptions&) {
    auto made = std::make_unique<ScriptedTransport>();
    line = made.get();
    return made;
  };
}

struct Central {
  Central() {
    MakeGameInstance();
    manager = &engine::CreateObject("Central").AddComponent<CentralNetworkManager>();
    manager->database = &engine::CreateObject("Database").AddComponent<DatabaseNetworkManager>();  // can't be reached
    manager->transportFactory = Scripted(lobby);
    manager->Cluster().transportFactory = Scripted(cluster);
    ClusterSecret() = "secret";
    manager->StartServer();
  }
  void Hear(ScriptedTransport& line, std::span<const uint8_t> bytes) {
    line.Connect(1);
    app.Step(0.1);
    manager->Cluster().Admit(1);  // without the secret nothing would be read
    ForEachPacket(bytes, [&](std::span<const uint8_t> packet) {
      line.Say(1, packet);
      app.Step(0.1);
    });
    for (int i = 0; i < 3; ++i) app.Step(1);
  }
  engine::App app;
  CentralNetworkManager* manager = nullptr;
  ScriptedTransport *lobby = nullptr, *cluster = nullptr;
};

const FuzzTarget lobby("lobby", [](std::span<const uint8_t> bytes) {
  Central central;
  central.Hear(*central.lobby, bytes);
});
const FuzzTarget cluster("cluster", [](std::span<const uint8_t> bytes) {
  Central central;
  central.Hear(*central.cluster, bytes);
});

// Answers that the central server of another game may send to a player's program.
const FuzzTarget answers("answers", [](std::span<const uint8_t> bytes) {
  engine::App app;
  MakeGameInstance();
  ScriptedTransport* line = nullptr;
  auto& manager = engine::CreateObject("Lobby").AddComponent<CentralNetworkManager>();
  manager.transportFactory = Scripted(line);
  manager.StartClient("server", 1);
  line->Connect(engine::SERVER_CONNECTION);
  app.Step(0.1);
  const auto heard = [](const auto&...) {};
  manager.RequestUserLogin("Ada", "secret", heard);
  manager.RequestCharacters(heard);
  manager.RequestSelectCharacter("ada", heard);
  ForEachPacket(bytes, [&](std::span<const uint8_t> packet) {
    if (manager.IsClient()) line->Say(engine::SERVER_CONNECTION, packet);
    app.Step(0.1);
  });
});

struct Door : MapNetworkManager {
  using MapNetworkManager::PacketVersion;
};
const FuzzTarget entering("entering", [](std::span<const uint8_t> bytes) {
  engine::App app;
  MakeGameInstance();
  ScriptedTransport* line = nullptr;
  auto& manager = engine::CreateObject("Map").AddComponent<MapNetworkManager>();
  manager.transportFactory = Scripted(line);
  manager.StartServer();
  line->Connect(1);
  line->Say(1, engine::frame::REQUEST, [&](engine::ByteWriter& writer) {
    writer.WritePackedUInt(1);  // serial number
    writer.WritePackedUInt(engine::NetworkLink::FIRST_ENGINE_REQUEST);
    writer.Write((manager.*&Door::PacketVersion)());
    writer.WriteBytes(bytes);
  });
  for (int i = 0; i < 3; ++i) app.Step(0.1);
});

// What could be read must be written as the same bytes.
const FuzzTarget together("together", [](std::span<const uint8_t> bytes) {
  engine::App app;
  MakeGameInstance();
  engine::ByteReader reader(bytes);
  SaveTransaction read, again;
  engine::ReadWire(reader, read);
  if (reader.Failed()) return;
  for (BuildingSaveData& building : read.Buildings) building.rotation = {};  // sent as rounded angles
  engine::ByteWriter first, second;
  engine::WriteWire(first, read);
  engine::ByteReader back(first.Bytes());
  engine::ReadWire(back, again);
  engine::WriteWire(second, again);
  if (back.Failed() || !std::ranges::equal(first.Bytes(), second.Bytes())) std::abort();
});

}  // namespace
