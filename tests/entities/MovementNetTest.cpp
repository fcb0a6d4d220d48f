// Players' characters as all programs see them: on good and bad connections, and with changed programs.

#include "engine/nav/NavMesh.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "entities/movement/RigidBodyEntityMovement.h"
#include "net/GameNetworkingConsts.h"
#include "tests/entities/MovementNet.h"
#include "world/objects/VehicleEntity.h"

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

// Where each program shows a character: first its owner's, then the host's, then the others'.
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

  // Runs around a square, looking ahead, with one jump on each side.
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

  // Other players don't see it turn when it stops or steps backwards.
  steer([&] { mine.KeyMovement({1, 0, 0}, MovementState::Backward); });
  net.Seconds(0.4);
  steer([&] { mine.KeyMovement({}, MovementState::None); });
  for (int frame = 0; frame < 60; ++frame, net.Frame())
    ASSERT_NEAR(engine::DeltaAngle(WalkerIn(*net.clients[1], id)->transform->EulerAngles().y, 270), 0, 1.1f) << frame;

  // Walks to a clicked place, crouching for half of the way.
  steer([&] { mine.PointClickMovement({12, 0, 8}); });
  net.Seconds(1);
  steer([&] { mine.SetExtraMovementState(ExtraMovementState::IsCrouching); });
  net.Seconds(4);
  for (const Vector3& place : Places(net, id)) EXPECT_LT(Distance(place, {12, 0, 8}), 0.5f);
  EXPECT_EQ(WalkerIn(*net.clients[1], id)->ExtraMovementState(), ExtraMovementState::IsCrouching);

  // The server teleports it.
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

// While it is in the air, the server goes on with the last input it had. When the owner's input comes late, both must
// agree on the server's place.
TEST(MovementOfJumpers, StandsWhereTheServerTakesItWhenItsLastWordComesLate) {
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = GOOD, .prepare = MakeGround, .dedicated = true}));
  Walker& mine = WalkerOf(net, 0);
  const uint32_t id = mine.ObjectId();
  const auto walk = [&](const Vector3& way, MovementState keys, int frames) {
    for (; frames > 0; --frames, net.Frame()) net.clients[0]->Run([&] { mine.KeyMovement(way, keys); });
  };
  walk({0, 0, 1}, MovementState::Forward, 30);
  walk({0, 0, 1}, MovementState::Forward | MovementState::IsJump, 1);
  walk({0, 0, 1}, MovementState::Forward, 15);
  net.network.SetLine({.delayMs = 1600});
  walk({}, MovementState::None, 6);
  net.network.SetLine(GOOD);
  int apartUntil = 0;
  for (int frame = 1; frame <= 360; ++frame, net.Frame())
    if (Spread(Places(net, id)) > 0.35f) apartUntil = frame;
  EXPECT_GT(apartUntil, 90) << "its word came in time";
  EXPECT_LT(apartUntil, 225);  // about a second after the input arrived
}

// A blow holds it where it strikes. The server hears of that while its own copy is still on the way there.
TEST(MovementOfFighters, ComesToWhereItsOwnerStrikes) {
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = {.delayMs = 75}, .prepare = MakeGround}));
  Walker& mine = WalkerOf(net, 0);
  Walker& there = *WalkerIn(net.host, mine.ObjectId());
  net.clients[0]->Run([&] { mine.PointClickMovement({5, 0, 10}); });
  net.Seconds(1);
  net.clients[0]->Run([&] { mine.StopMove(); });
  const Vector3 place = mine.transform->Position();
  mine.speed = there.speed = 0;
  EXPECT_GT(Distance(there.transform->Position(), place), 0.3f);
  net.Seconds(1);
  EXPECT_LT(Distance(there.transform->Position(), place), 0.11f);
  EXPECT_LT(Distance(mine.transform->Position(), place), 0.01f) << "its player saw it slide";

  mine.speed = there.speed = 5;
  net.clients[0]->Run([&] { mine.PointClickMovement({5, 0, 40}); });
  net.Seconds(1);
  mine.speed = there.speed = 0;
  net.Seconds(1);
  EXPECT_LT(there.transform->Position().z, mine.transform->Position().z) << "it went on without its owner";
}

TEST(MovementOfRunners, IsWhereItsOwnerHasItAgainAfterTheHostStoodStill) {
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = GOOD, .prepare = MakeGround}));
  Walker& mine = WalkerOf(net, 0);
  net.clients[0]->Run([&] { mine.KeyMovement({0, 0, 1}, MovementState::Forward); });
  net.Seconds(1);
  const auto standStill = [&](int seconds) {
    for (int frames = 0; frames < seconds * 60; ++frames) {
      net.network.Advance(1.0 / 60);
      net.clients[0]->app.Frame();
    }
    net.host.app.Frame(seconds);
  };
  standStill(2);
  net.Seconds(0.2);
  EXPECT_LT(Distance(WalkerIn(net.host, mine.ObjectId())->transform->Position(), mine.transform->Position()), 1);

  standStill(4);
  for (int frames = 0; frames < 12; ++frames) {
    const float before = mine.transform->Position().z;
    net.Frame();
    EXPECT_GE(mine.transform->Position().z, before) << "its player sees it thrown back";
  }
}

TEST(MovementOfRunners, StaysWhereItHasStoppedWhileTheLineStalls) {
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = GOOD, .prepare = MakeGround}));
  Walker& mine = WalkerOf(net, 0);
  net.clients[0]->Run([&] { mine.KeyMovement({0, 0, 1}, MovementState::Forward); });
  net.Seconds(1);
  Vector3 place;
  for (int left = 3000; left > 0; left -= 100) {  // all that is sent in this time comes at its end
    net.network.SetLine({.delayMs = left});
    if (left == 2500) net.clients[0]->Run([&] { mine.KeyMovement({}, MovementState::None); });
    net.Seconds(0.1);
    if (left == 2500) place = mine.transform->Position();
    if (left < 2500) ASSERT_LT(Distance(mine.transform->Position(), place), 0.1f) << left;
  }
}

// The others hear of each jump a little early or late. For them, too, it must touch the ground between two jumps.
TEST(MovementOfJumpers, HopsAsOftenForEverybody) {
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative}) {
    WalkerNet net(Walkers("RigidBodyEntityMovement", secure,
                          {.clients = 2, .line = BAD, .prepare = MakeGround, .dedicated = true}));
    Walker& mine = WalkerOf(net, 0);
    const uint32_t id = mine.ObjectId();
    ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
    int hops[3] = {}, landings = 0;
    bool isUp[3] = {}, isGrounded = false;
    for (int frame = 0; frame < 900; ++frame, net.Frame()) {
      const auto keys = frame < 780 ? MovementState::Forward | MovementState::IsJump : MovementState::None;
      net.clients[0]->Run([&] { mine.KeyMovement({}, keys); });
      const std::vector<Vector3> places = Places(net, id);
      for (size_t i = 0; i < 3; ++i) {
        const bool isNowUp = places[i].y > 0.3f;
        hops[i] += isNowUp && !isUp[i];
        isUp[i] = isNowUp;
      }
      const bool stands = Has(WalkerIn(net.host, id)->MovementState(), MovementState::IsGrounded);
      landings += stands && !isGrounded;
      isGrounded = stands;
    }
    EXPECT_NEAR(landings, hops[0], 2) << "or many hops down a hill would count as one fall";
    EXPECT_GE(hops[0], 9);
    EXPECT_NEAR(hops[2], hops[0], 1);
    // A server that only gets the owner's position from time to time may miss a short landing.
    EXPECT_NEAR(hops[1], hops[0], secure == MovementSecure::NotSecure ? 4 : 1);
  }
}

// Over a gap that it can't walk through. One that keeps its speed in the air does so while it strikes there.
TEST(MovementOfJumpers, LeapsAcrossForEverybodyHoweverItsTemplateHasItWalk) {
  constexpr auto AUTHORITATIVE = MovementSecure::ServerAuthoritative;
  const struct {
    MovementSecure secure;
    void (*change)(RigidBodyEntityMovement&);
    bool strikes = false;
  } ways[] = {
      {AUTHORITATIVE, [](auto& legs) { legs.doNotChangeVelocityWhileAirborne = true; }, true},
      {MovementSecure::NotSecure, [](auto& legs) { legs.doNotChangeVelocityWhileAirborne = true; }, true},
      {AUTHORITATIVE, [](auto& legs) { legs.stoppingDistance = 0; }},
      {AUTHORITATIVE, [](auto& legs) { legs.stoppingDistance = 1; }},
  };
  for (const auto& way : ways) {
    const auto prepare = [&](engine::WorldNetworkManager&) {
      way.change(*engine::App::Current().assets.Load<GameObject>("Walker")->GetComponent<RigidBodyEntityMovement>());
      for (const float z : {0.0f, 25.0f}) {
        GameObject& bank = engine::CreateObject("Bank");
        bank.transform.SetPosition({0, -1, z});
        bank.AddComponent<engine::BoxCollider>().SetSize({60, 2, 20});
      }
    };
    WalkerNet net(Walkers("RigidBodyEntityMovement", way.secure, {.clients = 2, .line = GOOD, .prepare = prepare}));
    Walker &mine = WalkerOf(net, 0), &there = *WalkerIn(net.host, mine.ObjectId());
    ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], mine.ObjectId()) != nullptr; }));
    float lowest = 0;
    for (int frame = 0; frame < 240; ++frame, net.Frame()) {
      const bool isAtEdge = mine.transform->Position().z > 9.3f && mine.transform->Position().z < 10;
      const auto keys = isAtEdge ? MovementState::Forward | MovementState::IsJump : MovementState::Forward;
      net.clients[0]->Run([&] { mine.KeyMovement({0, 0, 1}, keys); });
      if (way.strikes) mine.speed = there.speed = mine.transform->Position().y > 1 ? 0 : 5;
      for (const Vector3& place : Places(net, mine.ObjectId())) lowest = std::min(lowest, place.y);
    }
    EXPECT_GT(lowest, -0.1f);
    for (const Vector3& place : Places(net, mine.ObjectId())) EXPECT_GT(place.z, 17);
  }
}

// The server strikes where it has a character facing. Saved games and portals turn it, too, and messages get lost.
TEST(MovementOnThePlane, ItsOwnerSaysWhereItFaces) {
  const auto make2D = [](const auto&) { GameInstance::Singleton()->dimensionType = DimensionType::Dimension2D; };
  WalkerNet net(Walkers("RigidBodyEntityMovement2D", MovementSecure::NotSecure,
                        {.line = {.delayMs = 20, .loss = 0.2f}, .prepare = make2D}));
  Walker &mine = WalkerOf(net, 0), &there = *WalkerIn(net.host, mine.ObjectId());
  for (const float x : {1.0f, -1.0f, -1.0f, 1.0f, 1.0f}) {
    net.host.Run([&] { there.SetDirection2D({0, 1}); });
    net.Seconds(1);
    net.clients[0]->Run([&] { mine.SetLookRotation(Quaternion::LookRotation({x, 0, 0})); });
    net.Seconds(1);
    EXPECT_NEAR(there.Direction2D().x, x, 0.1f);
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
      // Stops on the way, and is sent to the same place again.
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

// The server's can't follow for a moment, while it strikes for example, and stays behind for good.
TEST(MovementOnThePlane, StandsWhereTheServerHasIt) {
  const auto make2D = [](const auto&) { GameInstance::Singleton()->dimensionType = DimensionType::Dimension2D; };
  WalkerNet net(Walkers("RigidBodyEntityMovement2D", MovementSecure::ServerAuthoritative,
                        {.clients = 2, .line = BAD, .prepare = make2D}));
  Walker& mine = WalkerOf(net, 0);
  const uint32_t id = mine.ObjectId();
  ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
  Walker& atHost = *WalkerIn(net.host, id);
  const Vector3 place = atHost.transform->Position();
  atHost.canMove = false;
  net.clients[0]->Run([&] { mine.PointClickMovement(place + Vector3{2, 0, 0}); });
  net.Seconds(1);
  atHost.canMove = true;
  net.Seconds(3);
  for (const Vector3& each : Places(net, id)) EXPECT_LT(Distance(each, place), 0.2f);
}

// A jump can end on a crate in one program and before it in another. They must agree within a second.
TEST(MovementOfJumpers, StandsOnTheSameCrateForEverybodyWithinASecond) {
  const auto makeCrate = [](engine::WorldNetworkManager& manager) {
    MakeGround(manager);
    GameObject& crate = engine::CreateObject("Crate");
    crate.transform.SetPosition({0, 0.75f, 10});
    crate.AddComponent<engine::BoxCollider>().SetSize({100, 1.5f, 6});
  };
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative}) {
    WalkerNet net(Walkers("RigidBodyEntityMovement", secure,
                          {.clients = 2, .line = BAD, .prepare = makeCrate, .dedicated = true}));
    Walker& mine = WalkerOf(net, 0);
    const uint32_t id = mine.ObjectId();
    ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
    int landed = 0;
    for (int attempt = 0; attempt < 10; ++attempt) {
      net.host.Run([&] { WalkerIn(net.host, id)->Teleport({0, 0, 0}, {}); });
      net.Seconds(1);
      bool hasJumped = false;
      float longestStep = 0;
      for (int frame = 0; frame < 200; ++frame) {  // it stands for the last second
        const Vector3 before = mine.transform->Position();
        const bool runs = before.z < 9.5f && frame < 120;
        const bool jumps = runs && !hasJumped && before.z > 4.0f + 0.15f * static_cast<float>(attempt);
        hasJumped |= jumps;
        net.clients[0]->Run([&] {
          mine.KeyMovement(runs ? Vector3{0, 0, 1} : Vector3{}, jumps  ? MovementState::Forward | MovementState::IsJump
                                                                : runs ? MovementState::Forward
                                                                       : MovementState::None);
        });
        net.Frame();
        longestStep = std::max(longestStep, Distance(before, mine.transform->Position()));
      }
      landed += mine.transform->Position().y > 1.4f;
      EXPECT_LT(Spread(Places(net, id)), 0.3f) << "attempt " << attempt;
      EXPECT_LT(longestStep, 0.25f) << "its player sees it jerk";
    }
    EXPECT_GE(landed, 5);
  }
}

namespace {

std::string CartFile(const char* secure) {
  return engine::Str(R"({ "CapsuleCollider": { "center": [0, 1, 0] }, "RigidBodyEntityMovement": {},
      "VehicleEntity": { "moveSpeed": 8, "movementSecure": ")",
                     secure, R"(", "seats": [
          { "passengingTransform": "#Seat", "exitTransform": "#Beside" },
          { "passengingTransform": "#Seat", "exitTransform": "#Beside" }] },
      "children": [{ "name": "Seat" }, { "name": "Beside", "position": [0, 0, -2] }] })");
}

// Two players, and a cart that belongs to the map and stands at {0, 0, 20}.
struct Riders {
  static NetOptions Yard(const char* secure, const engine::LoopbackLine& line, bool dedicated) {
    NetOptions options =
        Walkers("RigidBodyEntityMovement", MovementSecure::NotSecure,
                {.clients = 2,
                 .line = line,
                 .files = {{"Cart", CartFile(secure)},
                           {"scenes/Yard", R"({ "objects": [{ "template": "Cart", "position": [0, 0, 20] },
                        { "name": "Ground", "position": [0, -1, 0], "BoxCollider": { "size": [200, 2, 200] } }] })"}},
                 .dedicated = dedicated});
    options.scene = "Yard";
    options.prepare = [prepare = options.prepare](engine::WorldNetworkManager& manager) {
      prepare(manager);
      GameInstance::Singleton()->gameObject->SurviveSceneLoads();
    };
    return options;
  }
  explicit Riders(const char* secure, const engine::LoopbackLine& line = {}, bool dedicated = false)
      : net(Yard(secure, line, dedicated)) {}
  Vector3 CartIn(const WalkerNet::Program& program) const {
    return program.manager.Find<VehicleEntity>(cart->ObjectId())->transform->Position();
  }

  WalkerNet net;
  Walker &driver = WalkerOf(net, 0), &passenger = WalkerOf(net, 1);
  VehicleEntity* cart = net.host.Run([] { return engine::App::Current().scenes.Find<VehicleEntity>(); });
};

}  // namespace

TEST(MovementOfVehicles, ObeysTheDriverAlone) {
  for (const char* secure : {"NotSecure", "ServerAuthoritative"}) {
    Riders with(secure);
    auto& [net, driver, passenger, cart] = with;
    net.host.Run([&] {
      for (const Walker* each : {&driver, &passenger})
        EXPECT_TRUE(WalkerIn(net.host, each->ObjectId())->EnterVehicle(cart, each == &passenger));
    });
    net.Seconds(0.5);
    EXPECT_LT(Distance(with.CartIn(net.host), {0, 0, 20}), 0.1f);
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
    EXPECT_NEAR(with.CartIn(net.host).x, 7.5f, 1.5f);
    EXPECT_NEAR(with.CartIn(net.host).z, 20, 0.2f);
    for (const auto* program : {&net.host, net.clients[0].get(), net.clients[1].get()})
      EXPECT_LT(Distance(WalkerIn(*program, passenger.ObjectId())->transform->Position(), with.CartIn(*program)), 0.2f);

    // The driver gets off without releasing the key: the cart stands still in the driver's program, too.
    net.host.Run([&] { WalkerIn(net.host, driver.ObjectId())->ExitVehicle(); });
    net.Seconds(1);
    const Vector3 parked = with.CartIn(*net.clients[0]);
    net.Seconds(1);
    EXPECT_LT(Distance(parked, with.CartIn(*net.clients[0])), 0.05f);
    EXPECT_LT(Distance(parked, with.CartIn(net.host)), 0.2f);
  }
}

// Tested on the host and over a slow connection. The driver runs all the time.
TEST(MovementOfVehicles, StandsWhereItIsWhenSomebodyGetsOnOrOff) {
  const engine::LoopbackLine slow{.delayMs = 150, .jitterMs = 40};
  for (const char* secure : {"NotSecure", "ServerAuthoritative"})
    for (const bool hostDrives : {false, true}) {
      Riders with(secure, slow, !hostDrives);
      auto& net = with.net;
      auto& program = hostDrives ? net.host : *net.clients[0];
      Walker& driver = hostDrives ? *net.host.manager.FindPlayerCharacter(net.host.manager.ClientConnectionId())
                                         ->gameObject->GetComponent<Walker>()
                                  : *WalkerIn(net.host, with.driver.ObjectId());
      Walker& mine = *WalkerIn(program, driver.ObjectId());
      net.host.Run([&] { driver.Teleport({0, 0, 17}, {}); });
      net.Seconds(1);
      float moved = 0;
      const auto run = [&](const Vector3& way, double seconds, const Vector3& from) {
        for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames, net.Frame()) {
          program.Run([&] { mine.KeyMovement(way, MovementState::Forward); });
          moved =
              std::max({moved, Distance(with.CartIn(net.host), from), Distance(with.CartIn(*net.clients[1]), from)});
        }
      };
      run({1, 0, 0}, 0.2, {0, 0, 20});
      net.host.Run([&] { EXPECT_TRUE(driver.EnterVehicle(with.cart, 0)); });
      run({1, 0, 0}, hostDrives ? 0 : 0.25, {0, 0, 20});
      EXPECT_LT(moved, 0.1f);
      run({1, 0, 0}, 1.5, {0, 0, 20});
      EXPECT_GT(with.cart->transform->Position().x, 4);
      EXPECT_TRUE(Has(with.cart->MovementState(), MovementState::Forward));

      net.host.Run([&] { driver.ExitVehicle(); });
      const Vector3 parked = with.cart->transform->Position();
      net.Seconds(1);
      EXPECT_LT(Distance(with.cart->transform->Position(), parked), 0.3f);
      for (const auto* each : {&net.host, net.clients[1].get()}) {
        EXPECT_LT(Distance(with.CartIn(*each), parked), 0.3f);
        EXPECT_EQ(each->manager.Find<VehicleEntity>(with.cart->ObjectId())->MovementState(), MovementState::IsGrounded);
      }
    }
}

TEST(MovementOfVehicles, OneOfTheMapStaysWhenItsDriverLosesHisConnection) {
  Riders with("NotSecure");
  auto& [net, driver, passenger, cart] = with;
  net.host.Run([&] {
    EXPECT_TRUE(WalkerIn(net.host, driver.ObjectId())->EnterVehicle(cart, 0));
    EXPECT_TRUE(WalkerIn(net.host, passenger.ObjectId())->EnterVehicle(cart, 1));
  });
  net.Seconds(0.5);
  const auto* seen = net.clients[1]->manager.Find<VehicleEntity>(cart->ObjectId());
  ASSERT_TRUE(seen);
  EXPECT_TRUE(seen->HasDriver());
  net.clients[0]->Run([&] { net.clients[0]->manager.StopClient(); });
  net.Seconds(0.5);
  EXPECT_TRUE(cart->Identity().IsSpawned());
  EXPECT_EQ(net.clients[1]->manager.Find<VehicleEntity>(cart->ObjectId()), seen);
  EXPECT_FALSE(seen->HasDriver());
  EXPECT_EQ(seen->GetPassenger(1), &passenger);
  net.host.Run([&] { EXPECT_TRUE(cart->IsSeatAvailable(0)); });

  // The passenger leaves the cart in a hidden place. After ten minutes alone, it returns to its own.
  for (const bool isAlone : {false, true}) {
    net.host.Run([&] {
      if (isAlone) WalkerIn(net.host, passenger.ObjectId())->ExitVehicle();
      cart->Teleport({60, 0, 0}, {});
    });
    net.Seconds(0.5);
    net.host.Run([&] { engine::App::Current().time.unscaledTime += 601; });
    net.Seconds(0.5);
    const Vector3 place = isAlone ? Vector3{0, 0, 20} : Vector3{60, 0, 0};
    for (const auto* program : {&net.host, net.clients[1].get()}) EXPECT_LT(Distance(with.CartIn(*program), place), 1);
  }
}

// Slow moves and turns change little between two messages, but must add up for the others.
TEST(MovementOfPlayers, IsSeenHoweverSlowlyItGoesAndTurns) {
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = GOOD, .prepare = MakeGround}));
  Walker& mine = WalkerOf(net, 0);
  Walker& atHost = *WalkerIn(net.host, mine.ObjectId());
  mine.speed = atHost.speed = 0.6f;
  for (int frame = 0; frame < 600; ++frame, net.Frame()) {
    const Quaternion facing = Quaternion::Euler(0, 0.2f * static_cast<float>(frame), 0);
    net.clients[0]->Run([&] {
      mine.SetLookRotation(facing);
      mine.KeyMovement(facing * Vector3::Forward(), MovementState::Forward);
    });
    ASSERT_LT(Distance(atHost.transform->Position(), mine.transform->Position()), 0.3f) << frame;
    ASSERT_NEAR(engine::DeltaAngle(atHost.transform->EulerAngles().y, mine.transform->EulerAngles().y), 0, 5) << frame;
  }
}

// The server hears of the next corner when the character is still a step before the last one. From there, the way
// around the other end of a wall may seem better.
TEST(MovementOfPlayers, GoesTheSameWayAroundWallsForTheServer) {
  const auto makeWalls = [](engine::WorldNetworkManager&) {
    const std::pair<Vector3, Vector3> boxes[] = {
        {{0, -1, 0}, {80, 2, 80}}, {{4.5f, 1, -6.5f}, {1.5f, 2, 0.5f}}, {{2, 1, 4.5f}, {2, 2, 0.5f}}};
    for (const auto& [position, size] : boxes) {
      GameObject& box = engine::CreateObject("Box");
      box.transform.SetPosition(position);
      box.AddComponent<engine::BoxCollider>().SetSize(size);
    }
    engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>().settings.cellSize = 0.25f;
  };
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = {.delayMs = 120}, .prepare = makeWalls, .dedicated = true}));
  Walker& mine = WalkerOf(net, 0);
  const Walker& atServer = *WalkerIn(net.host, mine.ObjectId());
  net.host.Run([&] { WalkerIn(net.host, mine.ObjectId())->Teleport({6.5f, 0, -9}, {}); });
  net.Seconds(1);
  net.clients[0]->Run([&] { mine.PointClickMovement({1.5f, 0, 9}); });
  for (int frame = 0; frame < 360; ++frame, net.Frame())
    ASSERT_LT(Distance(mine.transform->Position(), atServer.transform->Position()), 1.2f) << frame;
  EXPECT_LT(Distance(atServer.transform->Position(), {1.5f, 0, 9}), 0.2f);
}

// Such as a monster, which stands where the player has clicked.
TEST(MovementOfPlayers, LeavesWhatBarredItsWayForTheServerToo) {
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .line = GOOD, .prepare = MakeGround, .dedicated = true}));
  Walker& mine = WalkerOf(net, 0);
  const Vector3 here = mine.transform->Position();
  const auto goTo = [&](float z) {
    net.clients[0]->Run([&] { mine.PointClickMovement(here + Vector3{0, 0, z}); });
    net.Seconds(3.5);
  };
  goTo(1);
  for (auto* program : {&net.host, net.clients[0].get()})
    program->Run([&] {
      GameObject& body = engine::CreateObject("Body");
      body.transform.SetPosition(here + Vector3{0, 1, 5});
      body.AddComponent<engine::BoxCollider>().SetSize({2, 2, 2});
    });
  goTo(3.9f);
  goTo(-10);
  EXPECT_NEAR(WalkerIn(net.host, mine.ObjectId())->transform->Position().z, here.z - 10, 0.2f);
}

// A stop or a teleport also ends the way that the server was following for the player.
TEST(MovementOfPlayers, ForgetsItsWayForTheServerToo) {
  for (const char* component : {"RigidBodyEntityMovement2D", "RigidBodyEntityMovement"}) {
    const bool is2D = std::string_view(component).ends_with("2D");
    const auto prepare = [is2D](engine::WorldNetworkManager& manager) {
      if (is2D) GameInstance::Singleton()->dimensionType = DimensionType::Dimension2D;
      else MakeGround(manager);
    };
    WalkerNet net(Walkers(component, MovementSecure::ServerAuthoritative,
                          {.clients = 1, .line = {.delayMs = 100}, .prepare = prepare, .dedicated = true}));
    Walker& mine = WalkerOf(net, 0);
    Walker& atServer = *WalkerIn(net.host, mine.ObjectId());
    const auto click = [&](const Vector3& position) {
      net.clients[0]->Run([&] { mine.PointClickMovement(position); });
    };
    net.Seconds(1);
    click({40, 0, 0});
    net.Seconds(1);
    net.clients[0]->Run([&] { mine.StopMove(); });
    const Vector3 stopped = mine.transform->Position();
    net.Seconds(1);
    EXPECT_LT(Distance(mine.transform->Position(), stopped), 0.1f);
    EXPECT_LT(Distance(atServer.transform->Position(), stopped), 0.2f);

    click({50, 0, 0});
    net.Seconds(0.1);
    click({-38, 0, 0});  // close to where the server puts it at the same time
    const Vector3 there{-40, 0, 0};
    net.host.Run([&] { atServer.Teleport(there, {}); });
    for (int frame = 0; frame < 90; ++frame, net.Frame())
      ASSERT_LT(Distance(atServer.transform->Position(), there), 0.1f) << component << " " << frame;
    EXPECT_LT(Distance(mine.transform->Position(), there), 0.1f);
    click({-30, 0, 0});  // goes on from there at once
    net.Seconds(3);
    EXPECT_LT(Distance(atServer.transform->Position(), {-30, 0, 0}), 0.2f);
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

    // Asks for many ways at once; the server searches for one in each frame.
    for (int i = 0; i < 900; ++i)  // the most messages that a server accepts at once
      say(consts::MOVEMENT_INPUT, [=](ByteWriter& writer) {
        writer.Write(InputState::PositionChanged), writer.Write(uint16_t{0});
        writer.Write(Vector3{static_cast<float>(i % 90), 0, 80}), writer.WritePackedLong(INT64_MAX);
      });
    // Claims to be far away. That works only where the owner's position counts.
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

// Repeated clicks on a place that can't be reached must cost the server little, and the character can still go
// elsewhere.
TEST(MovementOfLiars, SearchesLittleForNothing) {
  const auto prepare = [](engine::WorldNetworkManager& manager) {
    MakeGround(manager);
    for (int i = 0; i < 400; ++i) {
      GameObject& pillar = engine::CreateObject("Pillar");
      pillar.transform.SetPosition({static_cast<float>(i % 20) * 9 - 87, 0, static_cast<float>(i / 20) * 9 - 87});
      pillar.AddComponent<engine::BoxCollider>().SetSize({2, 12, 2});
    }
    GameObject& island = engine::CreateObject("Island");
    island.transform.SetPosition({0, 10, 0});
    island.AddComponent<engine::BoxCollider>().SetSize({8, 1, 8});
  };
  WalkerNet net(Walkers("RigidBodyEntityMovement", MovementSecure::ServerAuthoritative,
                        {.clients = 1, .prepare = prepare, .dedicated = true}));
  const Walker& atServer = *WalkerIn(net.host, WalkerOf(net, 0).ObjectId());
  const auto askFor = [&](const Vector3& position) {
    net.clients[0]->Run([&] {
      net.clients[0]->manager.client.Send(engine::SERVER_CONNECTION, consts::MOVEMENT_INPUT, [&](ByteWriter& writer) {
        writer.Write(InputState::PositionChanged), writer.Write(uint16_t{0});
        writer.Write(position), writer.WritePackedLong(INT64_MAX);
      });
    });
    net.Frame();
  };
  for (int frame = 0; frame < 180; ++frame) askFor({0, 10.5f, 0});
  net.host.Run([] { EXPECT_LT(engine::NavMesh::Current().Searched(), 12'000); });
  askFor({8, 0, 5});
  net.Seconds(3);
  EXPECT_LT(Distance(atServer.transform->Position(), {8, 0, 5}), 0.3f);
}
