// Characters of players, seen by everybody: on good lines and bad ones, and what a liar can do.

#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "entities/movement/RigidBodyEntityMovement.h"
#include "net/GameNetworkingConsts.h"
#include "tests/entities/MovementNet.h"

using namespace Kalvora;
using consts = GameNetworkingConsts;

namespace {

void MakeGround(engine::WorldNetworkManager&) {
  GameObject& ground = engine::CreateObject("Ground");
  ground.transform.SetPosition({0, -1, 0});
  ground.AddComponent<engine::BoxCollider>().SetSize({200, 2, 200});
  ground.AddComponent<engine::NavMeshSurface>().settings.cellSize = 0.5f;
}

struct Case {
  const char* component;
  MovementSecure secure;
  bool dedicated;
  engine::LoopbackLine line;
};
constexpr engine::LoopbackLine GOOD{.delayMs = 20},
    BAD{.delayMs = 100, .jitterMs = 40, .loss = 0.1f, .duplicate = 0.05f, .reorder = 0.1f};

// Where each program believes a character to be, the owner's first, then the host's.
std::vector<Vector3> Places(WalkerNet& net, uint32_t id) {
  std::vector<Vector3> places{WalkerIn(*net.clients[0], id)->transform->Position(),
                              WalkerIn(net.host, id)->transform->Position()};
  for (size_t i = 1; i < net.clients.size(); ++i)
    places.push_back(WalkerIn(*net.clients[i], id)->transform->Position());
  return places;
}
float Spread(const std::vector<Vector3>& places) {
  float spread = 0;
  for (const Vector3& place : places) spread = std::max(spread, Distance(place, places[0]));
  return spread;
}

class SeenByAll : public testing::TestWithParam<Case> {};

}  // namespace

TEST_P(SeenByAll, EverybodyAgreesWhereItIs) {
  const Case& with = GetParam();
  WalkerNet net(Walkers(with.component, with.secure,
                        {.clients = 2, .line = with.line, .prepare = MakeGround, .dedicated = with.dedicated}));
  Walker& mine = WalkerOf(net, 0);
  const uint32_t id = mine.ObjectId();
  ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
  const auto steer = [&](const auto& what) { net.clients[0]->Run([&] { what(); }); };

  // Round a square, looking where it goes, with a jump on each side.
  float worst = 0, highest = 0;
  for (int side = 0; side < 4; ++side) {
    const Quaternion facing = Quaternion::Euler(0, 90.0f * static_cast<float>(side), 0);
    for (int frame = 0; frame < 90; ++frame) {
      steer([&] {
        mine.SetLookRotation(facing);
        mine.KeyMovement(facing * Vector3::Forward(),
                         frame == 20 ? MovementState::Forward | MovementState::IsJump : MovementState::Forward);
      });
      net.Frame();
      worst = std::max(worst, Spread(Places(net, id)));
      highest = std::max(highest, Places(net, id)[2].y);
    }
  }
  steer([&] { mine.KeyMovement({}, MovementState::None); });
  net.Seconds(1.5);
  EXPECT_LT(worst, with.line.loss > 0 ? 6.0f : 1.5f);
  EXPECT_GT(highest, 1) << "nobody else has seen it jump";
  EXPECT_LT(Spread(Places(net, id)), 0.35f);
  for (const auto* program : {&net.host, net.clients[1].get()})
    EXPECT_NEAR(engine::DeltaAngle(WalkerIn(*program, id)->transform->EulerAngles().y, 270), 0, 1.1f);

  // Nobody sees it turn round when it stops, nor when it steps back.
  steer([&] { mine.KeyMovement({1, 0, 0}, MovementState::Backward); });
  net.Seconds(0.4);
  steer([&] { mine.KeyMovement({}, MovementState::None); });
  for (int frame = 0; frame < 60; ++frame, net.Frame())
    ASSERT_NEAR(engine::DeltaAngle(WalkerIn(*net.clients[1], id)->transform->EulerAngles().y, 270), 0, 1.1f) << frame;

  // To a place that it clicked, crouching half of the way.
  steer([&] { mine.PointClickMovement({12, 0, 8}); });
  net.Seconds(1);
  steer([&] { mine.SetExtraMovementState(ExtraMovementState::IsCrouching); });
  net.Seconds(4);
  for (const Vector3& place : Places(net, id)) EXPECT_LT(Distance(place, {12, 0, 8}), 0.5f);
  EXPECT_EQ(WalkerIn(*net.clients[1], id)->ExtraMovementState(), ExtraMovementState::IsCrouching);

  // And where the server sends it.
  net.host.Run([&] { WalkerIn(net.host, id)->Teleport({-40, 0, -40}, {}); });
  net.Seconds(1.5);
  for (const Vector3& place : Places(net, id)) EXPECT_LT(Distance(place, {-40, 0, -40}), 0.2f);
}

INSTANTIATE_TEST_SUITE_P(
    Movement, SeenByAll,
    testing::Values(Case{"RigidBodyEntityMovement", MovementSecure::NotSecure, false, GOOD},
                    Case{"RigidBodyEntityMovement", MovementSecure::NotSecure, true, BAD},
                    Case{"RigidBodyEntityMovement", MovementSecure::ServerAuthoritative, false, BAD},
                    Case{"CharacterControllerEntityMovement", MovementSecure::ServerAuthoritative, true, GOOD}));

TEST(MovementOfSwimmers, RisesAndDivesForEverybody) {
  const auto makeLake = [](engine::WorldNetworkManager&) {
    GameObject& bottom = engine::CreateObject("Bottom");
    bottom.transform.SetPosition({0, -21, 0});
    bottom.AddComponent<engine::BoxCollider>().SetSize({100, 2, 100});
    GameObject& lake = engine::CreateObject("Lake");
    lake.layer = engine::Layers::WATER;
    lake.transform.SetPosition({0, -10, 0});
    auto& water = lake.AddComponent<engine::BoxCollider>();
    water.SetSize({100, 20, 100});
    water.SetTrigger(true);
  };
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative})
    for (const bool dedicated : {false, true}) {
      WalkerNet net(Walkers("RigidBodyEntityMovement", secure,
                            {.clients = 2, .line = GOOD, .prepare = makeLake, .dedicated = dedicated}));
      Walker& mine = WalkerOf(net, 0);
      const uint32_t id = mine.ObjectId();
      ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
      net.Seconds(1);
      float worst = 0;
      const auto swim = [&](const Vector3& way, double seconds) {
        net.clients[0]->Run(
            [&] { mine.KeyMovement(way, way == Vector3() ? MovementState::None : MovementState::Forward); });
        for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames, net.Frame())
          worst = std::max(worst, Spread(Places(net, id)));
      };
      swim({0, -1, 0}, 2);
      const float deep = mine.transform->Position().y;
      EXPECT_LT(deep, -9);
      swim({0, 1, 0}, 1);
      swim({}, 1);
      EXPECT_NEAR(mine.transform->Position().y, deep + 5, 0.2f);
      EXPECT_LT(Spread(Places(net, id)), 0.3f);
      EXPECT_TRUE(Has(WalkerIn(*net.clients[1], id)->MovementState(), MovementState::IsUnderWater));
      swim({1, 1, 0}, 3);
      swim({}, 1);
      for (const Vector3& place : Places(net, id)) EXPECT_NEAR(place.y, -1.5f, 0.15f);
      EXPECT_LT(worst, 2);
    }
}

// The others learn of each jump sooner or later than it takes; still it touches the ground between two for them, too.
TEST(MovementOfJumpers, HopsAsOftenForEverybody) {
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative}) {
    WalkerNet net(Walkers("RigidBodyEntityMovement", secure,
                          {.clients = 2, .line = BAD, .prepare = MakeGround, .dedicated = true}));
    Walker& mine = WalkerOf(net, 0);
    const uint32_t id = mine.ObjectId();
    ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
    int hops[3] = {};
    bool isUp[3] = {};
    for (int frame = 0; frame < 900; ++frame, net.Frame()) {
      const auto keys = frame < 780 ? MovementState::Forward | MovementState::IsJump : MovementState::None;
      net.clients[0]->Run([&] { mine.KeyMovement({}, keys); });
      const std::vector<Vector3> places = Places(net, id);
      for (size_t i = 0; i < 3; ++i) {
        const bool isNowUp = places[i].y > 0.3f;
        hops[i] += isNowUp && !isUp[i];
        isUp[i] = isNowUp;
      }
    }
    EXPECT_GE(hops[0], 9);
    for (const int seen : hops) EXPECT_NEAR(seen, hops[0], 1);
  }
}

TEST(MovementOnThePlane, IsSeenByAll) {
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative})
    for (const bool dedicated : {false, true}) {
      const auto make2D = [](const auto&) { GameInstance::Singleton()->dimensionType = DimensionType::Dimension2D; };
      WalkerNet net(Walkers("RigidBodyEntityMovement2D", secure,
                            {.clients = 2, .line = BAD, .prepare = make2D, .dedicated = dedicated}));
      Walker& mine = WalkerOf(net, 0);
      const uint32_t id = mine.ObjectId();
      ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
      net.clients[0]->Run([&] { mine.PointClickMovement({20, 6, 3}); });
      net.Seconds(1);
      EXPECT_EQ(WalkerIn(*net.clients[1], id)->MovementState(), MovementState::IsGrounded | MovementState::Forward);
      net.Seconds(4);
      for (const Vector3& place : Places(net, id)) EXPECT_LT(Distance(place, {20, 6, 0}), 0.3f);
      const Vector2 facing = mine.Direction2D();
      EXPECT_LT(Distance(WalkerIn(*net.clients[1], id)->Direction2D(), facing), 0.1f);
      // The same place again, after it has stopped on its way there.
      net.clients[0]->Run([&] { mine.PointClickMovement({30, 6, 0}); });
      net.Seconds(0.5);
      net.clients[0]->Run([&] { mine.StopMove(); });
      net.Seconds(0.5);
      net.clients[0]->Run([&] { mine.PointClickMovement({30, 6, 0}); });
      net.Seconds(3);
      for (const Vector3& place : Places(net, id)) EXPECT_LT(Distance(place, {30, 6, 0}), 0.3f);
      net.host.Run([&] { WalkerIn(net.host, id)->Teleport({-5, -9, 0}, {}); });
      net.Seconds(1.5);
      for (const Vector3& place : Places(net, id)) EXPECT_LT(Distance(place, {-5, -9, 0}), 0.1f);
    }
}

namespace {

// Two sit right inside it.
class Cart : public Described<Cart, BaseGameEntity>, public IVehicleEntity {
 public:
  class VehicleType* VehicleType() const override { return nullptr; }
  const std::vector<VehicleSeat>& Seats() const override { return seats_; }
  bool IsSeatAvailable(uint8_t seatIndex) const override { return seatIndex < 2 && !passengers_[seatIndex]; }
  bool GetAvailableSeat(uint8_t& seatIndex) const override {
    return IsSeatAvailable(seatIndex = 0) || IsSeatAvailable(seatIndex = 1);
  }
  void SetPassenger(uint8_t seatIndex, BaseGameEntity& entity) override { passengers_[seatIndex] = &entity; }
  bool RemovePassenger(uint8_t seatIndex) override {
    if (const Ref<BaseGameEntity> passenger = std::exchange(passengers_[seatIndex], {}))
      passenger->ExitedVehicle(transform->Position(), {});
    return true;
  }
  void RemoveAllPassengers() override { RemovePassenger(0), RemovePassenger(1); }
  float GetMoveSpeed() const override { return 8; }
  bool CanMove() const override { return true; }

 protected:
  void EntityAwake() override { seats_ = {{.passengingTransform = gameObject}, {.passengingTransform = gameObject}}; }

 private:
  std::vector<VehicleSeat> seats_;
  Ref<BaseGameEntity> passengers_[2];
};
const engine::Register<Cart> registered;

}  // namespace

TEST(MovementOfVehicles, ObeysTheDriverAlone) {
  for (const char* secure : {"NotSecure", "ServerAuthoritative"}) {
    const std::string cartFile =
        engine::Str(R"({ "CapsuleCollider": { "center": [0, 1, 0] }, "RigidBodyEntityMovement": {},
                                                 "Cart": { "movementSecure": ")",
                    secure, R"(" } })");
    const auto prepare = [](engine::WorldNetworkManager& manager) {
      MakeGround(manager);
      engine::App::Current().assets.Load<GameObject>("Cart");
    };
    WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::NotSecure,
                          {.clients = 2, .files = {{"Cart", cartFile}}, .prepare = prepare}));
    Walker &driver = WalkerOf(net, 0), &passenger = WalkerOf(net, 1);
    const uint32_t cart = net.host.Run([&] {
      engine::NetworkObject* made = net.host.manager.Instantiate(engine::NameHash("Cart"), {0, 0, 20});
      net.host.manager.Spawn(*made);
      for (const Walker* each : {&driver, &passenger})
        EXPECT_TRUE(WalkerIn(net.host, each->ObjectId())
                        ->EnterVehicle(made->gameObject->GetComponent<Cart>(), each == &passenger));
      return made->ObjectId();
    });
    net.Seconds(0.5);
    const auto cartIn = [&](const WalkerNet::Program& program) {
      return program.manager.Find<Cart>(cart)->transform->Position();
    };
    EXPECT_LT(Distance(cartIn(net.host), {0, 0, 20}), 0.1f);
    for (int frame = 0; frame < 60; ++frame, net.Frame()) {
      net.clients[0]->Run([&] { driver.KeyMovement({1, 0, 0}, MovementState::Forward); });
      net.clients[1]->Run([&] {
        passenger.KeyMovement({0, 0, -1}, MovementState::Forward);
        net.clients[1]->manager.client.Send(engine::SERVER_CONNECTION, consts::SYNC_TRANSFORM, [&](ByteWriter& writer) {
          writer.Write(uint16_t{0}), writer.Write(Vector3{-70, 0, -70}), writer.WritePackedInt(0),
              writer.WritePackedLong(INT64_MAX);
        });
      });
    }
    EXPECT_NEAR(cartIn(net.host).x, 7.5f, 1.5f);
    EXPECT_NEAR(cartIn(net.host).z, 20, 0.2f);
    for (const auto* program : {&net.host, net.clients[0].get(), net.clients[1].get()})
      EXPECT_LT(Distance(WalkerIn(*program, passenger.ObjectId())->transform->Position(), cartIn(*program)), 0.2f);

    // Its driver has lost it without letting go of the key: it stands still for him, too.
    net.host.Run([&] { net.host.manager.Find(cart)->SetOwner(engine::NO_CONNECTION); });
    net.Seconds(1);
    const Vector3 parked = cartIn(*net.clients[0]);
    net.Seconds(1);
    EXPECT_LT(Distance(parked, cartIn(*net.clients[0])), 0.05f);
    EXPECT_LT(Distance(parked, cartIn(net.host)), 0.2f);
  }
}

TEST(MovementOfLiars, HarmsNobodyElse) {
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative}) {
    WalkerNet net(Walkers("RigidBodyEntityMovement", secure, {.clients = 2, .prepare = MakeGround}));
    Walker& liar = WalkerOf(net, 0);
    Walker& honest = WalkerOf(net, 1);
    const uint32_t id = liar.ObjectId(), honestId = honest.ObjectId();
    const auto say = [&](const engine::MessageType& type, const auto& write) {
      net.clients[0]->Run([&] { net.clients[0]->manager.client.Send(engine::SERVER_CONNECTION, type, write); });
    };
    const auto claim = [&](const Vector3& position, int64_t when) {
      say(consts::SYNC_TRANSFORM, [=](ByteWriter& writer) {
        writer.Write(uint8_t{255}), writer.Write(uint8_t{255});
        writer.Write(position), writer.WritePackedInt(INT32_MAX), writer.WritePackedLong(when);
      });
      say(consts::MOVEMENT_INPUT, [=](ByteWriter& writer) {
        writer.Write(uint8_t{255}), writer.Write(uint8_t{255}), writer.Write(uint8_t{255});
        writer.Write(position), writer.WritePackedInt(INT32_MIN), writer.WritePackedLong(when);
      });
    };
    const float nan = std::numeric_limits<float>::quiet_NaN();
    for (const Vector3& nowhere :
         {Vector3{nan, nan, nan}, {1e30f, 0, 0}, {0, -std::numeric_limits<float>::infinity(), 0}})
      claim(nowhere, INT64_MAX);
    for (const auto& type :
         {consts::MOVEMENT_INPUT, consts::SYNC_TRANSFORM, consts::TELEPORT, consts::STOP_MOVE, consts::JUMP})
      say(type, [](ByteWriter& writer) { writer.Write(uint8_t{254}); });
    net.Seconds(0.5);
    EXPECT_LT(WalkerIn(net.host, id)->transform->Position().Magnitude(), 8);

    // A flood of ways to find: one for each frame is looked for.
    for (int i = 0; i < 900; ++i)  // as many as a server listens to at once
      say(consts::MOVEMENT_INPUT, [=](ByteWriter& writer) {
        writer.Write(InputState::PositionChanged), writer.Write(uint16_t{0});
        writer.Write(Vector3{static_cast<float>(i % 90), 0, 80}), writer.WritePackedLong(INT64_MAX);
      });
    // Far away in a moment: only where the owner's word counts.
    claim({90, 0, 90}, INT64_MAX);
    net.clients[1]->Run([&] { honest.KeyMovement({0, 0, 1}, MovementState::Forward); });
    float farthest = 0;
    for (int frame = 0; frame < 60; ++frame, net.Frame())
      farthest = std::max(farthest, WalkerIn(net.host, id)->transform->Position().z);
    EXPECT_EQ(farthest > 80, secure == MovementSecure::NotSecure);
    EXPECT_NEAR(WalkerIn(net.host, honestId)->transform->Position().z, 5, 1.2f);
    EXPECT_EQ(net.ReadyPlayers(), 3);
  }
}
