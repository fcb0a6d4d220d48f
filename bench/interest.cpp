// Finding out again who sees what: 400 players and 1,000 monsters on a map of 600 by 600, spread out or in one place.
// By the map's grid, against by range.
#include "bench/Bench.h"
#include "engine/base/Random.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "net/grid/GridManager.h"
#include "tests/kit/ScriptedTransport.h"

using namespace engine;

namespace {

constexpr int PLAYERS = 400, MONSTERS = 1000;
constexpr double FRAME = 1.0 / 30;

class Crowd {
 public:
  explicit Crowd(float spread) {
    app_.assets.CreateTemplate("Somebody").AddComponent<NetworkObject>();
    manager_.transportFactory = [this](const TransportOptions&) {
      auto transport = std::make_unique<ScriptedTransport>();
      transport_ = transport.get();
      return transport;
    };
    manager_.maxConnections = PLAYERS;
    manager_.StartServer();
    for (ConnectionId player = 1; player <= PLAYERS; ++player)
      transport_->Connect(player), transport_->SayEnter(player);
    app_.Step(FRAME);
    for (ConnectionId player = 1; player <= PLAYERS; ++player) transport_->SayReady(player);
    app_.Step(FRAME);
    SeededRandom random(7);
    const auto place = [&] { return static_cast<float>(random.Next(0, 10000)) / 10000 * spread - spread / 2; };
    for (int i = 0; i < PLAYERS + MONSTERS; ++i) {
      NetworkObject* made = manager_.Instantiate(NameHash("Somebody"), {place(), 0, place()});
      manager_.Spawn(*made, i < PLAYERS ? i + 1 : NO_CONNECTION);
    }
    for (const float x : {-300.0f, 300.0f}) {  // mark the ends of the map
      auto& end = CreateObject("End").AddComponent<BoxCollider>();
      end.transform->SetPosition({x, 0, x});
    }
    byGrid_.generateGridByCollider3D = true;
    byRange_.manager = byGrid_.manager = &manager_;
    byGrid_.InitGrid();
  }
  void Compare(const std::string& name) {
    Report(name, Measure([&] { byGrid_.UpdateInterest(); }, [&] { byRange_.UpdateInterest(); }), "µs a look");
  }

 private:
  App app_;
  WorldNetworkManager& manager_ = CreateObject("manager").AddComponent<WorldNetworkManager>();
  InterestGrid::GridManager& byGrid_ = CreateObject("grid").AddComponent<InterestGrid::GridManager>();
  DefaultInterestManager& byRange_ = CreateObject("range").AddComponent<DefaultInterestManager>();
  ScriptedTransport* transport_ = nullptr;
};

const Benchmark interest("interest", [] {
  Crowd(600).Compare("interest, spread out");
  Crowd(40).Compare("interest, in one place");
});

}  // namespace
