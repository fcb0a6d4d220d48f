// Vehicles in a single program: seats, speed, destruction and respawning.

#include "world/objects/VehicleEntity.h"

#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Skill.h"
#include "presentation/models/BaseCharacterModel.h"
#include "tests/character/Fighter.h"
#include "tests/gamedata/StarterGame.h"

using namespace Kalvora;

namespace {

VehicleEntity& MakeVehicle(const std::function<void(VehicleEntity&)>& fill) {
  GameObject& object = engine::CreateObject("Cart");
  object.SetActive(false);
  auto& vehicle = object.AddComponent<VehicleEntity>();
  fill(vehicle);
  object.SetActive(true);
  Host().Spawn(vehicle.Identity());
  return vehicle;
}

}  // namespace

TEST(Vehicles, GoAsFastAsTheyOrTheirDriverCan) {
  TestGame game;
  Fighter& driver = MakeFighter(game, "Driver", {.hp = 10, .moveSpeed = 4});
  VehicleEntity& cart = MakeVehicle([](VehicleEntity& made) {
    made.moveSpeedType = VehicleMoveSpeedType::BasedOnDriverMoveSpeed;
    made.seats.resize(1);
  });
  EXPECT_EQ(cart.GetMoveSpeed(), 0);
  EXPECT_FALSE(cart.CanMove());
  ASSERT_TRUE(driver.EnterVehicle(&cart, 0));
  EXPECT_FLOAT_EQ(cart.GetMoveSpeed(), 6);
  EXPECT_TRUE(cart.CanMove());
  cart.moveSpeedType = VehicleMoveSpeedType::FixedMovedSpeed;
  EXPECT_FLOAT_EQ(cart.GetMoveSpeed(), 5);
  driver.SetCurrentHp(0);
  game.Frames(2);
  EXPECT_FALSE(driver.PassengingVehicleEntity()) << "the dead don't ride on";
}

TEST(Vehicles, AreWhereTheSkillsOfTheirRidersBegin) {
  TestGame game;
  Fighter& rider = MakeFighter(game, "Rider", {.hp = 10});
  const auto& blessing = game.Make<Skill>("Blessing");
  EXPECT_EQ(&blessing.GetApplyTransform(rider, false), &*rider.transform);
  VehicleEntity& cart = MakeVehicle([](VehicleEntity& made) { made.seats = {{.canUseSkill = true}}; });
  ASSERT_TRUE(rider.EnterVehicle(&cart, 0));
  EXPECT_EQ(&blessing.GetApplyTransform(rider, false), &*cart.transform);
  EXPECT_TRUE(rider.CanUseSkill() && !rider.CanAttack()) << "as its seat allows";
}

TEST(Vehicles, OfferTheirFirstFreeSeat) {
  TestGame game;
  VehicleEntity& cart = MakeVehicle([](VehicleEntity& made) { made.seats.resize(3); });
  for (const uint8_t expected : {0, 1, 2}) {
    uint8_t seat = 9;
    ASSERT_TRUE(cart.GetAvailableSeat(seat));
    EXPECT_EQ(seat, expected);
    EXPECT_TRUE(MakeFighter(game, engine::Str("Rider", int{expected}), {.hp = 10}).EnterVehicle(&cart, seat));
  }
  uint8_t seat = 9;
  EXPECT_FALSE(cart.GetAvailableSeat(seat));
  EXPECT_EQ(seat, 0);
  EXPECT_EQ(cart.GetAllPassengers().size(), 3u);
  EXPECT_FALSE(cart.IsSeatAvailable(3));
  EXPECT_FALSE(cart.RemovePassenger(3));
  EXPECT_TRUE(cart.RemovePassenger(1));
  EXPECT_FALSE(cart.GetPassenger(1));
  EXPECT_TRUE(cart.IsSeatAvailable(1));

  auto* guest = dynamic_cast<Fighter*>(cart.GetPassenger(2));
  guest->Teleport({50, 0, 0}, {});
  game.Frames(2);
  EXPECT_EQ(guest->transform->Position(), Vector3(50, 0, 0)) << "who only sits in it goes alone";
  EXPECT_EQ(cart.transform->Position(), Vector3());
}

TEST(Vehicles, AreDestroyedOnlyIfTheyMayBeAndThoseOfTheMapComeBack) {
  TestGame game({{"scenes/Yard", R"({ "objects": [{
      "name": "Cart", "position": [3, 0, 4], "BoxCollider": {},
      "VehicleEntity": { "hp": { "baseAmount": 100, "amountIncreaseEachLevel": 10 }, "level": 2,
                         "seats": [{ "exitTransform": "#Left" }, { "exitTransform": "#Right" }] },
      "children": [{ "name": "Left", "position": [-2, 0, 0] }, { "name": "Right", "position": [2, 0, 0] }] }] })"}});
  game.instance.gameObject->SurviveSceneLoads();
  auto& manager = engine::CreateObject("Network").AddComponent<BaseGameNetworkManager>();
  manager.onlineScene = "Yard";
  manager.StartHost(true);
  game.Seconds(1);
  auto* cart = game.scenes.Find<VehicleEntity>();
  ASSERT_TRUE(cart && cart->Identity().IsSpawned());
  Fighter &driver = MakeFighter(game, "Driver", {.hp = 10}), &guest = MakeFighter(game, "Guest", {.hp = 10});
  ASSERT_TRUE(driver.EnterVehicle(cart, 0) && guest.EnterVehicle(cart, 1));
  game.Frames(2);

  std::string blows;
  cart->onReceivedDamage.Add(&game.instance,
                             [&](const Vector3&, IGameEntity*, CombatAmountType type, int32_t amount, const HitWith&) {
                               blows += engine::Str(static_cast<int>(type), ":", amount, " ");
                             });
  const DamageMap damage{{game.instance.defaultDamageElement, {60, 60}}};
  const auto hit = [&] { cart->ApplyDamage({}, EntityInfo::Empty, damage, {}, 1); };
  hit();
  EXPECT_EQ(cart->MaxHp(), 1);
  EXPECT_TRUE(cart->IsImmune());
  cart->canBeAttacked = true;
  cart->InitStats();
  EXPECT_EQ(cart->CurrentHp(), 110);
  hit();
  EXPECT_EQ(cart->CurrentHp(), 50);
  std::vector<Vector3> places;  // of driver and guest, when they are out
  cart->onVehicleDestroy.Add(&game.instance,
                             [&] { places = {driver.transform->Position(), guest.transform->Position()}; });
  cart->transform->SetPosition({30, 0, 0});
  hit();
  EXPECT_EQ(blows, "0:0 1:60 1:60 ");
  EXPECT_FALSE(cart->IsSeatAvailable(0));
  game.Seconds(0.1);
  EXPECT_THAT(places, testing::ElementsAre(Vector3(28, 0, 0), Vector3(32, 0, 0)));
  EXPECT_FALSE(driver.PassengingVehicleEntity());

  game.Seconds(2);
  EXPECT_FALSE(cart->Identity().IsSpawned());
  game.Seconds(5.5);
  EXPECT_TRUE(cart->Identity().IsSpawned());
  EXPECT_EQ(cart->transform->Position(), Vector3(3, 0, 4));
  EXPECT_EQ(cart->CurrentHp(), 110);
  EXPECT_TRUE(cart->IsSeatAvailable(0) && cart->IsSeatAvailable(1));

  // A vehicle can be the passenger of another one, but doesn't keep the driver's seat when its own driver leaves.
  VehicleEntity& ferry = MakeVehicle([](VehicleEntity& made) { made.seats.resize(1); });
  ASSERT_TRUE(driver.EnterVehicle(cart, 0) && cart->EnterVehicle(&ferry, 0));
  driver.ExitVehicle();
  EXPECT_TRUE(ferry.IsSeatAvailable(0));
  EXPECT_FALSE(cart->PassengingVehicleEntity());
  VehicleEntity& called = MakeVehicle([](VehicleEntity& made) { made.seats.resize(1); });
  Fighter& passing = MakeFighter(game, "Passing", {.hp = 10});
  ASSERT_TRUE(passing.EnterVehicle(&called, 0) && called.EnterVehicle(cart, 0));
  engine::Destroy(*passing.gameObject);  // the vehicle that it has called is removed, too
  game.Frames(5);
  EXPECT_TRUE(cart->IsSeatAvailable(0));

  // A vehicle that fell off the map comes back, too.
  BaseGameNetworkManager::SetCurrentMapInfo(&game.Make<MapInfo>("Yard"));
  cart->transform->SetPosition({300, -101, 0});
  game.Seconds(7.5);
  EXPECT_TRUE(cart->Identity().IsSpawned());
  EXPECT_EQ(cart->transform->Position(), Vector3(3, 0, 4));
}

TEST(Vehicles, TakeNobodyThroughAWall) {
  TestGame game;
  VehicleEntity& cart = MakeVehicle([](VehicleEntity& vehicle) {
    GameObject& left = engine::CreateObject("Left", vehicle.gameObject);
    left.transform.SetLocalPosition({-1, 0, 0});
    vehicle.seats = {{}, {.exitTransform = &left}};
    vehicle.gameObject->AddComponent<engine::BoxCollider>();
  });
  Fighter& rider = MakeFighter(game, "Rider", {.hp = 10});
  for (const float exit : {-1.0f, 1.0f}) {
    ASSERT_TRUE(rider.EnterVehicle(&cart, 1));
    game.Frames(2);
    rider.ExitVehicle();
    game.Frames(2);
    EXPECT_NEAR(rider.transform->Position().x, exit, 0.01f);
    GameObject& wall = engine::CreateObject("Wall");
    wall.transform.SetPosition({-0.6f, 1, 0});
    wall.AddComponent<engine::BoxCollider>().SetSize({0.2f, 2, 4});
    game.Frames(2);
  }
  GameObject& fence = engine::CreateObject("Fence");
  fence.transform.SetPosition({0.6f, 0.55f, 0});
  fence.AddComponent<engine::BoxCollider>().SetSize({0.1f, 1.1f, 4});
  for (const float side : {-1.5f, 1.5f}) {  // nobody gets in through a wall, but over a fence
    rider.transform->SetPosition({side, 0, 0});
    rider.CallServerEnterVehicle(cart.ObjectId());
    game.Frames(2);
    EXPECT_EQ(rider.PassengingVehicleEntity() != nullptr, side > 0);
  }
}

TEST(Vehicles, TakeNobodyThroughAWallOfTheFlatWorldEither) {
  TestGame game;
  game.instance.dimensionType = DimensionType::Dimension2D;
  VehicleEntity& cart = MakeVehicle([](VehicleEntity& vehicle) {
    GameObject& left = engine::CreateObject("Left", vehicle.gameObject);
    left.transform.SetLocalPosition({-1, 0, 0});
    vehicle.seats = {{}, {.exitTransform = &left}};
    vehicle.gameObject->AddComponent<engine::BoxCollider2D>();
  });
  GameObject& wall = engine::CreateObject("Wall");
  wall.transform.SetPosition({-0.6f, 0, 0});
  wall.AddComponent<engine::BoxCollider2D>().SetSize({0.2f, 4});
  Fighter& rider = MakeFighter(game, "Rider", {.hp = 10});
  for (const float side : {-1.5f, 1.5f}) {
    rider.transform->SetPosition({side, 0, 0});
    game.Frames(2);
    rider.CallServerEnterVehicleToSeat(cart.ObjectId(), 1);
    game.Frames(2);
    EXPECT_EQ(rider.PassengingVehicleEntity() != nullptr, side > 0);
  }
  rider.ExitVehicle();
  game.Frames(2);
  EXPECT_NEAR(rider.transform->Position().x, 1, 0.01f);
}

// The stream is near enough to be found, or too deep for that. Where it is on all sides, they get off as usual.
TEST(Vehicles, LetTheirPassengersOffOnTheBridge) {
  for (const auto& [bridge, depth, side] : {std::tuple(2.4f, -0.9f, 0.6f), {2.4f, -5.0f, 0.6f}, {0.5f, -0.9f, -1.6f}}) {
    TestGame game;
    for (const auto& [height, width] : {std::pair(0.0f, bridge), {depth, 40.0f}}) {
      GameObject& ground = engine::CreateObject("Ground");
      ground.transform.SetPosition({0, height - 0.1f, 0});
      ground.AddComponent<engine::BoxCollider>().SetSize({width, 0.2f, width});
    }
    VehicleEntity& horse = MakeVehicle([](VehicleEntity& made) {
      GameObject& beside = engine::CreateObject("Beside", made.gameObject);
      beside.transform.SetLocalPosition({-1.1f, 0, 0});
      made.transform->SetPosition({-0.5f, 0, 0});
      made.seats = {{.exitTransform = &beside}};
    });
    Fighter& rider = MakeFighter(game, "Rider", {.hp = 10});
    ASSERT_TRUE(rider.EnterVehicle(&horse, 0));
    rider.ExitVehicle();
    EXPECT_NEAR(rider.transform->Position().x, side, 0.01f) << bridge << " " << depth;
  }
}

TEST(StarterHorse, CarriesItsRiderFasterThanHeRuns) {
  StarterGame game;
  GameObject& ground = engine::CreateObject("Ground");
  ground.transform.SetPosition({0, -1, 0});
  ground.AddComponent<engine::BoxCollider>().SetSize({200, 2, 200});
  auto& made = *Host().Instantiate(engine::NameHash("entities/heroes/ValefolkMale"), {0, 0, 0});
  auto& hero = *made.gameObject->GetComponent<BasePlayerCharacterEntity>();
  hero.SetDataId(game.Find<PlayerCharacter>("data/classes/Warrior").DataId());
  hero.SetLevel(5);
  Host().Spawn(made, Host().ClientConnectionId());
  hero.SetCurrentHp(hero.MaxHp());
  const auto run = [&] {
    game.Seconds(0.5);
    const float start = hero.transform->Position().z;
    hero.KeyMovement({0, 0, 1}, MovementState::Forward);
    game.Seconds(1);
    hero.KeyMovement({}, MovementState::None);
    return hero.transform->Position().z - start;
  };
  const float onFoot = run();
  SkillUse whistle{.user = hero, .level = 1, .weapon = {}, .damageAmounts = {}, .aimPosition = {}};
  game.Find<Skill>("data/skills/WhistleForHorse").ApplySkill(whistle);
  ASSERT_TRUE(hero.PassengingVehicleEntity());
  EXPECT_GT(run(), onFoot * 1.5f);
  EXPECT_NE(hero.CharacterModel()->gameObject, hero.gameObject) << "he sits";
  EXPECT_NEAR(hero.transform->Position().y, 1.45f, 0.1f);
  const uint32_t horse = hero.PassengingVehicleEntity()->Entity()->ObjectId();
  hero.ExitVehicle();
  game.Seconds(0.5);
  EXPECT_FALSE(Host().Find(horse));
  EXPECT_NEAR(hero.transform->Position().y, 0, 0.05f);
}
