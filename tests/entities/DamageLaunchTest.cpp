#include "core/IUnHittable.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/RigidBody.h"
#include "entities/DamageInfoExtensions.h"
#include "entities/MissileDamageEntity.h"
#include "entities/ThrowableDamageEntity.h"
#include "presentation/models/GameEffect.h"
#include "presentation/models/ImpactEffects.h"
#include "presentation/models/ProjectileEffect.h"
#include "tests/entities/Target.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A vehicle with two seats.
class Howdah : public Described<Howdah, Target>, public virtual IVehicleEntity {
 public:
  class VehicleType* VehicleType() const override { return nullptr; }
  const std::vector<VehicleSeat>& Seats() const override { return seats_; }
  bool HasDriver() const override { return false; }
  bool IsAttackable(uint8_t) const override { return true; }
  BaseGameEntity* GetPassenger(uint8_t) const override { return nullptr; }
  std::vector<BaseGameEntity*> GetAllPassengers() const override { return {}; }
  bool IsDestroyWhenDriverExit() const override { return false; }
  bool IsSeatAvailable(uint8_t) const override { return true; }
  bool GetAvailableSeat(uint8_t&) const override { return true; }
  void SetPassenger(uint8_t, BaseGameEntity&) override {}
  bool RemovePassenger(uint8_t) override { return true; }
  void RemoveAllPassengers() override {}

 private:
  std::vector<VehicleSeat> seats_{2};
};

// A fighter at the origin looks along +z; each blow takes 10.
class DamageLaunches : public testing::Test {
 protected:
  DamageLaunches() { game.Frame(); }

  DamageHitObjects Launch(const DamageInfo& info, const AimPosition& aim = AimPosition::CreatePosition({0, 0, 100})) {
    game.Frame();  // makes the hit boxes
    DamageHitObjects touched;
    info.LaunchDamageEntity({.attacker = &hero, .damageAmounts = &damage, .aimPosition = aim}, touched);
    return touched;
  }

  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 100});
  const DamageMap damage{{game.instance.defaultDamageElement, {10, 10}}};
  const DamageInfo blow = Blow(false), aimedBlow = Blow(true), ray = Ray(0), piercing = Ray(1);

 private:
  static DamageInfo Blow(bool isAimed) {
    DamageInfo info;
    info.hitOnlySelectedTarget = isAimed;
    info.hitDistance = 3;
    info.hitFov = 90;
    return info;
  }
  static DamageInfo Ray(uint8_t pierceThroughEntities) {
    DamageInfo info;
    info.damageType = DamageType::Raycast;
    info.missileDistance = 20;
    info.pierceThroughEntities = pierceThroughEntities;
    return info;
  }
};

}  // namespace

// ---------------------------------------------------------------- blows

TEST_F(DamageLaunches, ABlowHurtsEachHitBoxInFront) {
  Target &front = MakeTarget("Front", {0, 0, 2}, {1, 2}), &back = MakeTarget("Back", {0, 0, -2}),
         &dead = MakeTarget("Dead", {1, 0, 2});
  Target &far = MakeTarget("Far", {0, 0, 6}), &ghost = MakeTarget("Ghost", {-1, 0, 2}, {1});
  dead.SetCurrentHp(0);
  for (auto* hitBox : ghost.gameObject->GetComponentsInChildren<DamageableHitBox>())
    hitBox->gameObject->AddComponent<UnHittable>();
  int launches = 0;
  hero.onLaunchDamageEntity.Add(
      nullptr, [&](const DamageLaunch&, const DamageHitObjects& touched) { launches += touched.size() == 4; });
  const DamageHitObjects touched = Launch(blow);
  EXPECT_THAT(front.blows, testing::UnorderedElementsAre(10, 20));
  for (const Target* other : {&back, &dead, &far, &ghost}) EXPECT_THAT(other->blows, IsEmpty()) << other->Name();
  EXPECT_TRUE(touched.contains({dead.ObjectId(), 0})) << "touched, though not hurt";
  EXPECT_TRUE(touched.contains({front.ObjectId(), 1}));
  EXPECT_EQ(launches, 1);
}

// A blow hurts only some of many buildings in one place, since everybody around is told of each. Characters behind them
// are hurt all the same.
TEST_F(DamageLaunches, ABlowHurtsSomeOfManyWallsAndWhoIsBehindThem) {
  std::vector<Target*> walls;
  for (int i = 0; i < 30; ++i) {
    walls.push_back(&MakeTarget("Wall", {0, 0, 1}));
    walls.back()->isStaticHitBoxes = true;
  }
  const Target& foe = MakeTarget("Foe", {0, 0, 2});
  Launch(blow);
  EXPECT_EQ(std::ranges::count_if(walls, [](const Target* wall) { return !wall->blows.empty(); }), 10);
  EXPECT_THAT(foe.blows, ElementsAre(10));
}

TEST_F(DamageLaunches, ABlowReachesNoFartherThanItsWeaponWhateverAPlayerSays) {
  Target &near = MakeTarget("Near", {0, 0, 3.2f}), &away = MakeTarget("Away", {0, 0, 4.2f});
  Launch(blow, AimPosition::CreateDirection({0, 0, 1.4f}, {0, 0, 1}));
  EXPECT_THAT(near.blows, ElementsAre(10));
  EXPECT_THAT(away.blows, IsEmpty());
}

TEST_F(DamageLaunches, ABlowGoesThroughNoFloorButDownFromItsEdge) {
  MakeBlock("Floor", {0, -1.1f, 0}, {3, 0.2f, 3});
  const Target &under = MakeTarget("Under", {0, -2, 0.8f}), &beside = MakeTarget("Beside", {0, -2, 2.2f});
  Launch(blow);
  EXPECT_THAT(under.blows, IsEmpty());
  EXPECT_THAT(beside.blows, ElementsAre(10));
}

// Fences are lower than walls, and a post hides only a part of whoever stands behind it.
TEST_F(DamageLaunches, ABlowGoesOverAFenceAndPastAPostButThroughNoWall) {
  const struct {
    const char* name;
    Vector3 middle, size;
    bool hurts;
  } cases[] = {{"Fence", {0, 0.5f, 1}, {6, 1, 0.2f}, true},
               {"Wall", {0, 1.5f, 1}, {6, 3, 0.2f}, false},
               {"Post", {0.9f, 1.5f, 1}, {2, 3, 0.2f}, true},
               {"Corner", {0.6f, 1.5f, 1}, {2, 3, 0.2f}, false}};
  Target &foe = MakeTarget("Foe", {0, 0, 2}), &wall = MakeTarget("Wall", {0, 0, 1});
  wall.isStaticHitBoxes = true;
  for (const auto& [name, middle, size, hurts] : cases) {
    GameObject& block = MakeBlock(name, middle, size);
    foe.blows.clear(), wall.blows.clear();
    Launch(blow);
    EXPECT_THAT(foe.blows, testing::SizeIs(hurts)) << name;
    EXPECT_THAT(wall.blows, testing::SizeIs(1)) << "the wall itself is struck";
    engine::DestroyNow(block);
  }
}

TEST_F(DamageLaunches, BareHandsHurt) {
  GameInstance::AddItems({game.instance.defaultWeaponItem});
  game.instance.DefaultWeaponItem()->WeaponType()->damageInfo = blow;
  Target& foe = MakeTarget("Foe", {0, 0, 1.5f});
  game.Seconds(0.5);
  EXPECT_TRUE(hero.Attack(false));
  game.Seconds(1);
  EXPECT_THAT(foe.blows, testing::SizeIs(1));
}

TEST_F(DamageLaunches, AnAimedBlowHurtsOneAndRatherTheTarget) {
  Target &near = MakeTarget("Near", {0, 0, 1}), &middle = MakeTarget("Middle", {0, 0, 2}),
         &away = MakeTarget("Away", {0, 0, 9});
  hero.SetTargetEntity(&near);
  Launch(aimedBlow);
  EXPECT_THAT(near.blows, ElementsAre(10));
  EXPECT_THAT(middle.blows, IsEmpty());
  hero.SetTargetEntity(&away);
  Launch(aimedBlow);
  EXPECT_THAT(near.blows, ElementsAre(10));
  EXPECT_THAT(middle.blows, ElementsAre(10)) << "the last one it meets";
}

TEST_F(DamageLaunches, WhoIsHurtMayStrikeBackAndFall) {
  Target &first = MakeTarget("First", {0, 0, 1}), &second = MakeTarget("Second", {0, 0, 2}),
         &third = MakeTarget("Third", {1, 0, 2});
  first.onBlow = [&] {
    hero.AttackPhysicFunctions().OverlapObjects({500, 0, 0}, 1, -1);  // a query while the blow uses its own results
    engine::Destroy(*third.gameObject);
  };
  Launch(blow);
  EXPECT_THAT(second.blows, ElementsAre(10));
  EXPECT_THAT(third.blows, IsEmpty());
}

// ---------------------------------------------------------------- rays

TEST_F(DamageLaunches, ARayPiercesAsManyAsItMayEachTime) {
  std::vector<Target*> row;
  for (const float z : {4.0f, 6.0f, 8.0f}) row.push_back(&MakeTarget("Row", {0, 0, z}));
  MakeBlock("Drop", {0, 0, 2}, {1, 1, 1}, game.instance.itemDropLayer);
  MakeBlock("Water", {0, 0, 3}, {1, 1, 0.1f}, engine::Layers::WATER);
  for (int shot = 1; shot <= 2; ++shot) {
    Launch(piercing);
    EXPECT_THAT(row[0]->blows, testing::SizeIs(shot));
    EXPECT_THAT(row[1]->blows, testing::SizeIs(shot)) << "what the designer set isn't used up";
    EXPECT_THAT(row[2]->blows, IsEmpty());
  }
  Launch(ray);
  EXPECT_THAT(row[0]->blows, testing::SizeIs(3));
  EXPECT_THAT(row[1]->blows, testing::SizeIs(2));
  MakeBlock("Wall", {0, 0, 3.3f}, {1, 1, 0.1f});
  EXPECT_THAT(Launch(piercing), IsEmpty());
}

TEST_F(DamageLaunches, GoThroughWhatTheAttackerRides) {
  auto& elephant = MakeBlock("Elephant", {0, 0, 1}, {1, 1, 1}, game.instance.characterLayer).AddComponent<Howdah>();
  elephant.SetCurrentHp(1000);
  Host().Spawn(elephant.Identity());
  MakeBlock("Tusk", {0, 0, 1.6f}, {1, 1, 0.1f}).SetParent(elephant.gameObject);
  Target& foe = MakeTarget("Foe", {0, 0, 2.4f});
  ASSERT_TRUE(hero.EnterVehicle(&elephant, 1));
  GameObject& arrow = game.assets.CreateTemplate("Arrow");
  arrow.AddComponent<engine::SphereCollider>().SetTrigger(true);
  arrow.AddComponent<engine::RigidBody>().useGravity = false;
  DamageInfo shot = ray;
  shot.damageType = DamageType::Missile;
  shot.missileSpeed = 50;
  shot.missileDamageEntity = &arrow.AddComponent<MissileDamageEntity>();
  for (const DamageInfo* info : {&blow, &ray, &std::as_const(shot)}) {
    foe.blows.clear();
    Launch(*info);
    game.Seconds(0.5);
    EXPECT_THAT(foe.blows, ElementsAre(10)) << static_cast<int>(info->damageType);
  }
  EXPECT_THAT(elephant.blows, IsEmpty());
}

// Scatter must bend each shot, whether it is aimed at a place or in a direction.
TEST_F(DamageLaunches, ScatterHoweverTheyAreAimed) {
  for (const AimPosition& aim :
       {AimPosition::CreatePosition({0, 0, 100}), AimPosition::CreateDirection({}, {0, 0, 1})}) {
    const Vector3 straight = DamageInfoExtensions::GetDamagePositionAndRotation(ray, hero, false, aim, {}).direction;
    const Vector3 scattered =
        DamageInfoExtensions::GetDamagePositionAndRotation(ray, hero, false, aim, {3, -4, 0}).direction;
    EXPECT_NEAR(Angle(straight, scattered), 5, 0.01f);
  }
}

TEST_F(DamageLaunches, ShowWhereTheyStrike) {
  const auto make = [&]<class T>(const char* path, T*) -> T& {
    return game.assets.CreateTemplate(path).template AddComponent<T>();
  };
  auto &dust = make("Dust", static_cast<GameEffect*>(nullptr)),
       &blood = make("Blood", static_cast<GameEffect*>(nullptr));
  blood.lifeTime = dust.lifeTime = 1;
  auto& tracer = make("Tracer", static_cast<ProjectileEffect*>(nullptr));
  auto& impacts = game.Make<ImpactEffects>("Impacts");
  impacts.defaultEffect = &dust;
  impacts.effects = {{{"Flesh"}, &dust}, {{"Flesh"}, &blood}, {{"Stone"}, {}}};
  DamageInfo info = ray;
  info.impactEffects = &impacts;
  info.projectileEffect = &tracer;
  info.missileSpeed = 7;
  MakeTarget("Man", {0, 0, 4}).gameObject->tag = "Flesh";
  Launch(info);
  const auto shown = [&]<class T>(T* kind) {
    std::vector<T*> found = game.scenes.FindAll<T>();
    std::erase(found, kind);
    return found;
  };
  std::vector<GameEffect*> effects = shown(&blood);
  ASSERT_EQ(effects.size(), 1u);
  EXPECT_EQ(effects[0]->ObjectPrefab().Get(), &blood);
  EXPECT_LT(Distance(effects[0]->transform->Position(), {0, 0, 3.5f}), 1e-3f);
  ASSERT_EQ(shown(&tracer).size(), 1u);
  game.Seconds(0.4);
  EXPECT_EQ(shown(&tracer).size(), 1u);
  EXPECT_NEAR(shown(&tracer)[0]->transform->Position().z, 2.8f, 0.2f);
  game.Seconds(0.2);
  EXPECT_EQ(shown(&tracer).size(), 0u) << "it has arrived";
  EXPECT_EQ(shown(&blood).size(), 1u);
  game.Seconds(0.6);
  EXPECT_EQ(shown(&blood).size(), 0u);
}

// ---------------------------------------------------------------- where from

TEST_F(DamageLaunches, BeginAtTheWeaponWhateverAPlayerSays) {
  constexpr float NONSENSE = std::numeric_limits<float>::quiet_NaN();
  MakeBlock("Wall", {0, 0, -0.6f}, {3, 3, 0.1f});
  const struct {
    AimPosition aim;
    Vector3 position, direction;
  } cases[] = {
      {AimPosition::CreateDirection({1, 1, 0}, {0, 0, 1}), {1, 1, 0}, {0, 0, 1}},
      {AimPosition::CreateDirection({900, 0, 0}, {1, 0, 0}), {0, 0, 0}, {1, 0, 0}},
      {AimPosition::CreateDirection({4, 0, 0}, {1, 0, 0}), {0, 0, 0}, {1, 0, 0}},   // the direction counts
      {AimPosition::CreateDirection({0, 0, -1}, {1, 0, 0}), {0, 0, 0}, {1, 0, 0}},  // behind a wall
      {AimPosition::CreateDirection({NONSENSE, 0, 0}, {1, 0, 0}), {0, 0, 0}, {1, 0, 0}},
      {AimPosition::CreatePosition({0, 0, -7}), {0, 0, 0}, {0, 0, -1}},
      {AimPosition::CreatePosition({0, 0, NONSENSE}), {0, 0, 0}, {0, 0, 1}},
  };
  for (const auto& [aim, position, direction] : cases) {
    const DamagePose pose = DamageInfoExtensions::GetDamagePositionAndRotation(ray, hero, false, aim, {});
    EXPECT_EQ(pose.position, position);
    EXPECT_LT(Distance(pose.direction, direction), 1e-4f);
    EXPECT_LT(Distance(pose.rotation * Vector3::Forward(), direction), 1e-4f);
  }
  const AimPosition ahead = AimPosition::CreatePosition({0, 0, 5});
  const DamagePose aside = DamageInfoExtensions::GetDamagePositionAndRotation(ray, hero, false, ahead, {0, 90, 0});
  EXPECT_LT(Distance(aside.direction, {1, 0, 0}), 1e-4f);
}

// In the flat world attacks go where the attacker faces, and missiles turn within the plane.
TEST(DamageLaunches2D, GoWhereTheAttackerFaces) {
  TestGame game;
  game.instance.dimensionType = DimensionType::Dimension2D;
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 100});
  GameObject& object = engine::CreateObject("Target");
  object.layer = game.instance.characterLayer;
  object.transform.SetPosition({6, 0, 0});
  object.AddComponent<engine::BoxCollider2D>();
  auto& target = object.AddComponent<Target>();
  target.SetCurrentHp(1000);
  Host().Spawn(target.Identity());
  const auto make = [&]<class T>(const char* path, T*) -> T& {
    GameObject& made = game.assets.CreateTemplate(path);
    auto& ball = made.AddComponent<engine::CircleCollider2D>();
    ball.SetRadius(0.1f);
    ball.SetTrigger(true);
    made.AddComponent<engine::RigidBody2D>().useGravity = false;
    return made.AddComponent<T>();
  };
  DamageInfo info;
  info.hitDistance = 6, info.hitFov = 60;
  info.missileDistance = 20, info.missileSpeed = 400;
  info.missileDamageEntity = &make("Arrow", static_cast<MissileDamageEntity*>(nullptr));
  info.throwForce = 12, info.throwableLifeTime = 0.5f;
  auto& bomb = make("Bomb", static_cast<ThrowableDamageEntity*>(nullptr));
  bomb.explodeDistance = 1;
  info.throwableDamageEntity = &bomb;
  game.Frame();
  const DamageMap damage{{game.instance.defaultDamageElement, {10, 10}}};
  DamageHitObjects around;
  info.LaunchDamageEntity({.attacker = &hero, .damageAmounts = &damage}, around);
  EXPECT_THAT(target.blows, IsEmpty()) << "who has never turned strikes not all around";
  for (const DamageType type : {DamageType::Melee, DamageType::Missile, DamageType::Raycast, DamageType::Throwable})
    for (const float facing : {-1.0f, 1.0f}) {
      target.blows.clear();
      hero.SetDirection2D({facing, 0});
      info.damageType = type;
      DamageHitObjects touched;
      // Aims straight ahead, which is out of the plane, as long as there is no target.
      info.LaunchDamageEntity(
          {.attacker = &hero, .damageAmounts = &damage, .aimPosition = hero.GetAttackAimPosition(info, false)},
          touched);
      game.Seconds(0.7);
      EXPECT_THAT(target.blows, testing::SizeIs(facing > 0)) << static_cast<int>(type) << " towards " << facing;
    }
  // Hands are above the feet in the picture, and what stands beside them may be smaller.
  GameObject& hand = engine::CreateObject("Hand", hero.gameObject);
  hand.transform.SetLocalPosition({0, 0.8f, 0});
  hero.missileDamageTransform = &hand;
  hero.SetTargetEntity(&target);
  for (const DamageType type : {DamageType::Missile, DamageType::Raycast}) {
    target.blows.clear();
    info.damageType = type;
    DamageHitObjects touched;
    info.LaunchDamageEntity({.attacker = &hero, .damageAmounts = &damage}, touched);
    game.Seconds(0.2);
    EXPECT_THAT(target.blows, testing::SizeIs(1)) << static_cast<int>(type);
  }
}
