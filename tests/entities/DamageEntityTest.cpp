#include "combat/AreaBuffEntity.h"
#include "engine/physics/RigidBody.h"
#include "entities/AreaDamageEntity.h"
#include "entities/MissileDamageEntity.h"
#include "entities/ThrowableDamageEntity.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Skill.h"
#include "tests/entities/Target.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// A shooter at the origin fires along +z; each hit takes 10.
class DamageEntities : public testing::Test {
 protected:
  template <class T>
  T& MakeTemplate(const std::string& path, float radius = 0.1f) {
    GameObject& object = game.assets.CreateTemplate(path);
    auto& ball = object.AddComponent<engine::SphereCollider>();
    ball.SetRadius(radius);
    ball.SetTrigger(true);
    auto& body = object.AddComponent<engine::RigidBody>();
    body.isKinematic = true;
    body.useGravity = false;
    return object.AddComponent<T>();
  }
  MissileDamageEntity& Shoot(MissileDamageEntity& missile, float distance, float speed, Target* locked = nullptr) {
    game.Frame();  // makes the hit boxes
    auto& shot = PoolSystem::GetInstance(missile);
    shot.Setup(shooter, {}, damage, nullptr, 0, distance, speed, locked);
    return shot;
  }
  AreaDamageEntity& Place(AreaDamageEntity& area, const Vector3& position, float duration, float interval) {
    auto& placed = PoolSystem::GetInstance(area, position);
    placed.Setup(shooter, {}, damage, nullptr, 0, duration, interval);
    return placed;
  }

  TestGame game;
  const EntityInfo shooter{.objectId = 4711, .id = "Shooter"};
  const DamageMap damage{{game.instance.defaultDamageElement, {10, 10}}};
};

}  // namespace

// ---------------------------------------------------------------- missiles

// Even very fast missiles must not skip thin targets.
TEST_F(DamageEntities, MissilesStrikeWhatIsFirstOnTheirWay) {
  auto& arrow = MakeTemplate<MissileDamageEntity>("Arrow");
  for (const float speed : {3.0f, 60.0f, 2000.0f}) {
    SCOPED_TRACE(speed);
    Target &close = MakeTarget("Close", {0, 0, 1.2f}), &behind = MakeTarget("Behind", {0, 0, 4});
    Shoot(arrow, 100, speed);
    game.Seconds(2);
    EXPECT_THAT(close.blows, SizeIs(1));
    EXPECT_THAT(behind.blows, IsEmpty());
    engine::DestroyNow(*close.gameObject);
    GameObject& wall = MakeBlock("Wall", {0, 0, 3.4f}, {5, 5, 0.01f});
    Shoot(arrow, 100, speed);
    game.Seconds(2);
    EXPECT_THAT(behind.blows, IsEmpty());
    engine::DestroyNow(wall);
    Shoot(arrow, 100, speed);
    game.Seconds(2);
    EXPECT_THAT(behind.blows, SizeIs(1));
    engine::DestroyNow(*behind.gameObject);
  }
}

TEST_F(DamageEntities, AMissileHitsWhoStandsAtTheMuzzle) {
  Target& close = MakeTarget("Close", {0, 0, 0.2f});
  Shoot(MakeTemplate<MissileDamageEntity>("Arrow"), 100, 500);
  game.Frames(5);
  EXPECT_THAT(close.blows, SizeIs(1));
}

TEST_F(DamageEntities, ALockedMissileFliesThroughOthers) {
  Target &other = MakeTarget("Other", {0, 0, 3}), &wanted = MakeTarget("Wanted", {0, 0, 6});
  auto& arrow = MakeTemplate<MissileDamageEntity>("Arrow");
  for (const float speed : {20.0f, 900.0f}) Shoot(arrow, 100, speed, &wanted);
  game.Seconds(1);
  EXPECT_THAT(other.blows, IsEmpty());
  EXPECT_THAT(wanted.blows, SizeIs(2));
  MakeBlock("Wall", {0, 0, 4.5f}, {5, 5, 0.1f});
  Shoot(arrow, 100, 20, &wanted);
  game.Seconds(1);
  EXPECT_THAT(wanted.blows, SizeIs(2));
}

TEST_F(DamageEntities, AMissileEndsWhenItHasFlownFarEnough) {
  auto& shot = Shoot(MakeTemplate<MissileDamageEntity>("Arrow"), 10, 20);
  game.Seconds(0.55);
  EXPECT_TRUE(shot.gameObject->IsActive());
  EXPECT_GT(shot.transform->Position().z, 10);
  game.Seconds(0.15);
  EXPECT_FALSE(shot.gameObject->IsActive()) << "back in its pool";
}

TEST_F(DamageEntities, ARocketBurstsWhereItStrikes) {
  auto& rocket = MakeTemplate<MissileDamageEntity>("Rocket");
  rocket.explodeDistance = 3;
  rocket.poolSize = 1;  // reuses the same rocket
  int bursts = 0;
  Target &before = MakeTarget("Before", {2, 0, 19}, {1, 1}), &beyond = MakeTarget("Beyond", {0, 0, 26});
  before.gameObject->GetComponentInChildren<DamageableHitBox>()
      ->gameObject->AddComponent<engine::SphereCollider>()
      .SetTrigger(true);
  MakeBlock("Wall", {0, 0, 20}, {1, 5, 0.1f});
  for (int shot = 1; shot <= 2; ++shot) {
    MissileDamageEntity& flying = Shoot(rocket, 100, 400);
    if (shot == 1) flying.onExploded.Add(nullptr, [&] { ++bursts; });
    game.Seconds(1);
    EXPECT_EQ(bursts, shot);
    EXPECT_THAT(before.blows, SizeIs(2 * shot)) << "once each hit box, however many colliders it has";
    EXPECT_THAT(beyond.blows, IsEmpty());
  }
  Shoot(rocket, 0, 0);
  EXPECT_EQ(bursts, 3) << "at once";
  game.Seconds(1);
  Shoot(rocket, 10, 20);
  game.Seconds(1);
  EXPECT_EQ(bursts, 4) << "where it flies no farther";
}

// ---------------------------------------------------------------- thrown

TEST_F(DamageEntities, AGrenadeBurstsWhenItsTimeHasCome) {
  auto& grenade = MakeTemplate<ThrowableDamageEntity>("Grenade");
  grenade.gameObject->GetComponent<engine::RigidBody>()->isKinematic = false;
  grenade.explodeDistance = 2;
  grenade.poolSize = 1;
  Target &there = MakeTarget("There", {0, 0, 10}), &here = MakeTarget("Here", {0, 1, 0});
  game.Frame();
  const auto hurl = [&](float lifetime) {
    PoolSystem::GetInstance(grenade).Setup(shooter, {}, damage, nullptr, 0, 10, lifetime);
  };
  hurl(1);
  game.Seconds(0.9);
  EXPECT_THAT(there.blows, IsEmpty());
  game.Seconds(0.3);
  EXPECT_THAT(there.blows, SizeIs(1));
  EXPECT_THAT(here.blows, IsEmpty());
  hurl(0);
  EXPECT_THAT(here.blows, SizeIs(1));
}

// ---------------------------------------------------------------- areas

TEST_F(DamageEntities, AnAreaHurtsWhoStandsInItOnceATime) {
  Target& target = MakeTarget("Target", {0, 0, 0}, {1, 1});
  auto& fire = MakeTemplate<AreaDamageEntity>("Fire", 2);
  fire.poolSize = 1;
  game.Frame();
  Place(fire, {}, 3, 0.5f);
  game.Seconds(0.45);
  EXPECT_THAT(target.blows, IsEmpty());
  game.Seconds(0.6);
  EXPECT_THAT(target.blows, SizeIs(2));
  target.transform->SetPosition({0, -2, 0});  // still touched by one of its hit boxes
  game.Seconds(0.5);
  EXPECT_THAT(target.blows, SizeIs(3));
  target.transform->SetPosition({50, 0, 0});
  game.Seconds(0.6);
  EXPECT_THAT(target.blows, SizeIs(3));
  target.transform->SetPosition({});
  game.Seconds(1);
  const size_t before = target.blows.size();
  Place(fire, {50, 0, 0}, 3, 0.1f);
  game.Seconds(1);
  EXPECT_THAT(target.blows, SizeIs(before)) << "the same area elsewhere has forgotten him";
}

// An area spreads its blows over several frames: hitting hundreds of campfires at once would hold up everybody.
TEST_F(DamageEntities, AnAreaFullOfThingsHurtsSomeInEachFrame) {
  constexpr size_t COUNT = 100;
  std::vector<Target*> targets;
  for (size_t i = 0; i < COUNT; ++i) targets.push_back(&MakeTarget("Target", {}));
  auto& snow = MakeTemplate<AreaDamageEntity>("Snow", 2);
  game.Frame();
  for (int mage = 0; mage < 2; ++mage) Place(snow, {}, 3, 0.5f);  // both share the limit of one frame
  const auto blows = [&] {
    size_t sum = 0;
    for (const Target* target : targets) sum += target->blows.size();
    return sum;
  };
  size_t before = 0;
  for (int frame = 0; frame < 45; ++frame) {
    game.Frame();
    const size_t now = blows();
    EXPECT_LE(now - before, COUNT / 2);
    before = now;
  }
  for (const Target* target : targets) EXPECT_THAT(target->blows, SizeIs(2));
}

TEST_F(DamageEntities, AnAreaMayHurtItsUser) {
  auto& map = game.Make<MapInfo>("Field");
  BaseGameNetworkManager::SetCurrentMapInfo(&map);
  Fighter& user = MakeFighter(game, "User", {.hp = 100});
  user.SetId("User");
  user.gameObject->layer = game.instance.characterLayer;
  user.gameObject->AddComponent<engine::BoxCollider>();
  int hits = 0;
  user.onReceiveDamage.Add(nullptr, [&](const Vector3&, IGameEntity*, const DamageMap&, const HitWith&) { ++hits; });
  game.Frame();
  for (const bool hurtsUser : {false, true}) {
    auto& fire = MakeTemplate<AreaDamageEntity>(hurtsUser ? "Fire" : "Frost", 2);
    fire.canApplyDamageToUser = hurtsUser;
    PoolSystem::GetInstance(fire).Setup(user.GetInfo(), {}, damage, nullptr, 0, 0.5f, 0.3f);
    game.Seconds(0.6);
    EXPECT_EQ(hits, hurtsUser);
  }
}

TEST_F(DamageEntities, ABlessingReachesFriends) {
  auto& map = game.Make<MapInfo>("Field");
  map.pvpMode = MapInfo::PvpMode::Pvp;
  BaseGameNetworkManager::SetCurrentMapInfo(&map);
  auto& blessing = game.Make<Skill>("Blessing");
  GameInstance::AddSkills({&blessing});
  std::vector<std::string> blessed;
  std::vector<Fighter*> fighters;
  for (const char* name : {"Priest", "Foe"}) {
    Fighter& fighter = MakeFighter(game, name, {.hp = 100});
    fighter.SetId(name);
    fighter.gameObject->AddComponent<engine::BoxCollider>();
    fighter.onBuff = [&blessed, name](int32_t) { blessed.emplace_back(name); };
    fighters.push_back(&fighter);
  }
  game.Frame();
  auto& area = MakeTemplate<AreaBuffEntity>("Circle", 3);
  const auto place = [&] { PoolSystem::GetInstance(area).Setup(*fighters[0], &blessing, 1, 1.1f, 0.5f); };
  place();
  game.Seconds(1.5);
  EXPECT_THAT(blessed, ElementsAre("Priest", "Priest"));
  blessed.clear();
  area.applyBuffToEveryone = true;
  PoolSystem::Clear();
  place();
  game.Seconds(0.6);
  EXPECT_THAT(blessed, testing::UnorderedElementsAre("Priest", "Foe"));
}
