// Walking characters seen from several programs. Each player of a TestNet gets one, moved by the component that is
// named.
//
//   WalkerNet net(Walkers("RigidBodyEntityMovement", {.clients = 2, .line = {.delayMs = 100}}));
//   net.clients[0]->Run([&] { WalkerOf(net, 0).KeyMovement({0, 0, 1}, MovementState::Forward); });
#pragma once

#include "entities/movement/BaseEntityMovement.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

class Walker : public engine::Described<Walker, Kalvora::BasePlayerCharacterEntity> {
 public:
  static void Describe(engine::ClassBuilder<Walker>&) {}
  float speed = 5;
  bool canMove = true, canCrouch = true, canSprint = true;
  int32_t CurrentHp() const override { return 1; }
  float GetMoveSpeed() const override { return speed; }
  bool CanMove() const override { return canMove; }
  bool CanCrouch() const override { return canCrouch; }
  bool CanCrawl() const override { return canCrouch; }
  bool CanSprint() const override { return canSprint; }
};
inline const engine::Register<Walker> walkerRegistered;

class WalkerSession : public engine::Described<WalkerSession, Kalvora::BaseGameNetworkManager> {
 public:
  engine::Task<bool> DeserializeClientReadyData(engine::ConnectionId connection, engine::OwnedReader) override {
    engine::NetworkObject* made =
        Instantiate(engine::NameHash("Walker"), {5.0f * static_cast<float>(connection), 0, 0});
    Spawn(*made, connection);
    co_return true;
  }
};
using WalkerNet = TestNet<WalkerSession>;

// The options for such a net. `prepare` adds the ground and other objects to every program's world.
inline NetOptions Walkers(const std::string& component, Kalvora::MovementSecure secure, NetOptions options = {}) {
  const char* mode = secure == Kalvora::MovementSecure::NotSecure ? "NotSecure" : "ServerAuthoritative";
  const std::string body = R"("CapsuleCollider": { "center": [0, 1, 0], "radius": 0.35 })";
  const std::string walker = engine::Str(R"("Walker": { "movementSecure": ")", mode, R"(" })");
  options.files.push_back({"Walker", engine::Str("{ ", body, ", \"", component, "\": {}, ", walker, " }")});
  options.prepare = [prepare = options.prepare](engine::WorldNetworkManager& manager) {
    MakeGameInstance();
    engine::App::Current().assets.Load<engine::GameObject>("Walker");
    if (prepare) prepare(manager);
  };
  return options;
}

// A program's copy of a character; null while it has none.
inline Walker* WalkerIn(const WalkerNet::Program& program, uint32_t objectId) {
  return program.manager.Find<Walker>(objectId);
}
// The copy in its owner's program.
inline Walker& WalkerOf(WalkerNet& net, size_t client) {
  const engine::ConnectionId connection = net.clients[client]->manager.ClientConnectionId();
  const uint32_t id = net.host.manager.FindPlayerCharacter(connection)->ObjectId();
  net.Until([&] { return WalkerIn(*net.clients[client], id) != nullptr; });
  return *WalkerIn(*net.clients[client], id);
}
