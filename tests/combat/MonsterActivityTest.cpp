#include "gamedata/AreaSkills.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "net/social/SocialGroups.h"
#include "tests/combat/Monsters.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

namespace {

class MonsterMinds : public testing::Test, public Glade {
 protected:
  static Paws& Legs(const BaseMonsterCharacterEntity& monster) { return *monster.gameObject->GetComponent<Paws>(); }
  static int Strikes(const BaseMonsterCharacterEntity& monster) {
    return monster.gameObject->GetComponent<Claws>()->strikes;
  }
};

}  // namespace

TEST_F(MonsterMinds, WanderAboutWhereTheyLive) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {30, 0, 0}});
  game.Seconds(30);
  const auto& walks = Legs(boar).orders;
  EXPECT_GE(walks.size(), 6u);
  EXPECT_LE(walks.size(), 15u);
  for (const Vector3& walk : walks) EXPECT_LE(Distance(walk, {30, 0, 0}), 2.001f);
  EXPECT_EQ(boar.GetMoveSpeed(), kind.wanderMoveSpeed);
  Legs(boar).isFree = false;
  hero.SetCurrentHp(100);  // it has starved meanwhile
  boar.SetAttackTarget(&hero);
  game.Seconds(1);
  EXPECT_GT(boar.GetMoveSpeed(), kind.wanderMoveSpeed) << "it runs at its enemy";
}

TEST_F(MonsterMinds, FightWhomTheirKindFights) {
  const struct {
    MonsterCharacteristic characteristic;
    bool isHurt, fights;
  } cases[] = {{MonsterCharacteristic::Normal, false, false},
               {MonsterCharacteristic::Normal, true, true},
               {MonsterCharacteristic::Aggressive, false, true},
               {MonsterCharacteristic::NoHarm, true, false}};
  for (const auto& each : cases) {
    kind.characteristic = each.characteristic;
    MonsterCharacterEntity& boar = MakeMonster({.position = {5, 0, 0}});
    if (each.isHurt) boar.SetAttackTarget(&hero);
    game.Seconds(3);
    EXPECT_EQ(Strikes(boar) > 0, each.fights) << static_cast<int>(each.characteristic) << each.isHurt;
    EXPECT_EQ(Distance(boar.transform->Position(), {}) <= 2.1f, each.fights);
    engine::Destroy(*boar.gameObject);
  }
}

TEST_F(MonsterMinds, StrikeWhenTheyCannotPayForTheirSkill) {
  auto& fire = game.Make<Skill>("Fire");
  fire.consumeMp.baseAmount = 50;
  GameInstance::AddSkills({&fire});
  auto& witches = game.Make<MonsterCharacter>("Witch");
  witches.stats.baseStats = {.hp = 100, .mp = 100};
  witches.damageInfo.hitDistance = 2;
  witches.skills = {{.skill = &fire, .level = 1, .useRate = 1}};
  GameInstance::AddCharacters({&witches});
  prefab->characterDatabase = &witches;
  MonsterCharacterEntity& witch = MakeMonster({.position = {1, 0, 0}});
  witch.SetCurrentMp(0);
  witch.SetAttackTarget(&hero);
  game.Seconds(2);
  EXPECT_GT(Strikes(witch), 0);
  witch.SetCurrentMp(100);
  game.Seconds(2);
  EXPECT_LT(witch.CurrentMp(), 60) << "it can pay again";
}

TEST_F(MonsterMinds, KeepTheirEnemyWhenTheyLeapAtIt) {
  auto& leap = game.Make<SimpleWarpToTargetSkill>("Leap");
  leap.castDistance.baseAmount = 8;
  MonsterCharacterEntity& boar = MakeMonster({.position = {6, 0, 0}});
  boar.SetAttackTarget(&hero);
  const AimPosition aim = AimPosition::CreatePosition({1, 0, 0});
  leap.ApplySkillImplement({.user = boar, .level = 1, .weapon = {}, .damageAmounts = {}, .aimPosition = aim});
  EXPECT_EQ(boar.GetTargetEntity(), &hero);
}

// A hidden hero must not keep monsters from finding the next one.
TEST_F(MonsterMinds, LookPastWhoHides) {
  kind.characteristic = MonsterCharacteristic::Aggressive;
  auto& cloak = game.Make<StatusEffect>("Cloak");
  cloak.buff.isHide = true;
  cloak.buff.duration.baseAmount = 100;
  GameInstance::AddStatusEffects({&cloak});
  Fighter& friendly = MakeHero("Friend");
  for (Fighter* hidden : {&hero, &friendly}) {
    hidden->ApplyBuff(cloak.DataId(), BuffType::StatusEffect, 1, {});
    MonsterCharacterEntity& boar = MakeMonster({.position = {3, 0, 0}});
    game.Seconds(2);
    EXPECT_EQ(boar.GetTargetEntity(), hidden == &hero ? &friendly : &hero);
    engine::Destroy(*boar.gameObject);
    hidden->Buffs().Clear();
  }
}

TEST_F(MonsterMinds, FaceTheirEnemyBeforeLong) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {0, 0, 1}});
  boar.SetAttackTarget(&hero);
  game.Frames(3);
  const float turned = Angle(boar.transform->Forward(), {0, 0, 1});
  EXPECT_GT(turned, 0);
  EXPECT_LE(turned, 800 * 3 / 60.0f);
  game.Seconds(1);
  EXPECT_NEAR(Angle(boar.transform->Forward(), {0, 0, -1}), 0, 1);
}

TEST_F(MonsterMinds, StandAroundTheirEnemyAndNotInEachOther) {
  std::vector<MonsterCharacterEntity*> boars;
  for (const float behind : {0, 1, 2, 3}) boars.push_back(&MakeMonster({.position = {6 + behind, 0, 0}}));
  for (MonsterCharacterEntity* boar : boars) boar->SetAttackTarget(&hero);
  game.Seconds(3);
  for (const auto* boar : boars) {
    EXPECT_GT(Strikes(*boar), 0);
    for (const auto* other : boars)
      if (other != boar) EXPECT_GT(Distance(boar->transform->Position(), other->transform->Position()), 0.8f);
  }
}

TEST_F(MonsterMinds, DontRunAroundTheWallBesideTheirEnemy) {
  auto& wall = engine::CreateObject("Wall").AddComponent<engine::BoxCollider>();
  wall.SetCenter({0, 1, -1});
  wall.SetSize({20, 2, 0.2f});
  std::vector<MonsterCharacterEntity*> boars;
  for (const float behind : {0, 1, 2}) boars.push_back(&MakeMonster({.position = {6 + behind, 0, 0}}));
  for (MonsterCharacterEntity* boar : boars) boar->SetAttackTarget(&hero);
  game.Seconds(2);
  for (const auto* boar : boars)
    for (const Vector3& order : Legs(*boar).orders) EXPECT_GT(order.z, -1);
}

// The line is free, but what flies along it is wider.
TEST_F(MonsterMinds, ShootPastATrunkAndNotIntoIt) {
  kind.damageInfo.damageType = DamageType::Missile;
  kind.damageInfo.missileDistance = 10;
  GameObject& trunk = engine::CreateObject("Trunk");
  trunk.AddComponent<engine::CapsuleCollider>().SetRadius(0.2f);
  trunk.transform.SetPosition({3, 0, 0.3f});
  MonsterCharacterEntity& goblin = MakeMonster({.position = {6, 0, 0}});
  Legs(goblin).isFree = false;
  goblin.SetAttackTarget(&hero);
  game.Seconds(1);
  EXPECT_EQ(Strikes(goblin), 0);
  EXPECT_LT(Distance(Legs(goblin).orders.back(), {}), 1) << "it comes nearer";
  goblin.transform->SetPosition({2.5f, 0, 0});
  game.Seconds(1);
  EXPECT_GT(Strikes(goblin), 0);
}

// They can't hurt it, and would strike at it for ever.
TEST_F(MonsterMinds, LeaveTheHousesOfTheirSummonersPartyAlone) {
  constexpr int32_t PARTY = 7;
  GameObject& model = game.assets.CreateTemplate("entities/Wall");
  model.AddComponent<engine::BoxCollider>();
  model.AddComponent<BuildingEntity>();
  engine::NetworkObject& wall = *Host().Instantiate(model.TemplateHash(), {3, 0, 0});
  Host().Spawn(wall);
  auto& building = *wall.gameObject->GetComponent<BuildingEntity>();
  building.SetCurrentHp(building.MaxHp());
  building.SetCreatorId("Friend");
  hero.SetPartyId(PARTY);
  GameInstance::JoinedParty() = std::make_shared<PartyData>(PARTY, true, true, "Friend");
  MonsterCharacterEntity& pet = MakeMonster({.position = {1, 0, 0}, .summoner = &hero});
  auto& mind = *pet.gameObject->GetComponent<MonsterActivityComponent>();
  mind.isAttackBuilding = mind.isAggressiveWhileSummonerIdle = true;
  game.Seconds(3);
  EXPECT_EQ(pet.GetTargetEntity(), nullptr);
  hero.SetPartyId(0);
  game.Seconds(3);
  EXPECT_EQ(pet.GetTargetEntity(), &building);
}

TEST_F(MonsterMinds, GiveUpAChaseAndGoHome) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {20, 0, 0}});
  game.Frame();
  Legs(boar).isFree = false;  // it runs but never arrives
  boar.SetAttackTarget(&hero);
  game.Seconds(4.8);
  EXPECT_EQ(boar.GetTargetEntity(), &hero);
  EXPECT_NEAR(Distance(Legs(boar).orders.back(), {}), 1.9f, 0.01f) << "as near as it strikes";
  game.Seconds(0.3);
  EXPECT_EQ(boar.GetTargetEntity(), nullptr);
  EXPECT_LE(Distance(Legs(boar).orders.back(), {20, 0, 0}), 2.001f);
}

TEST_F(MonsterMinds, AreNoDangerToOthersWhereSomebodyHasLedThem) {
  kind.characteristic = MonsterCharacteristic::Aggressive;
  for (const float home : {9.0f, 20.0f}) {
    MonsterCharacterEntity& boar = MakeMonster({.position = {home, 0, 0}});
    Legs(boar).isFree = false;
    boar.transform->SetPosition({5, 0, 0});
    game.Seconds(4);
    EXPECT_EQ(boar.GetTargetEntity() == &hero, home < 10);
    boar.SetAttackTarget(&hero);  // but it defends itself
    game.Seconds(1);
    EXPECT_EQ(boar.GetTargetEntity(), &hero);
    engine::Destroy(*boar.gameObject);
  }
}

TEST_F(MonsterMinds, DefendTheirSummonerHoweverLongItTakes) {
  static_cast<MapInfo*>(BaseGameNetworkManager::CurrentMapInfo())->pvpMode = MapInfo::PvpMode::Pvp;
  MonsterCharacterEntity& wolf = MakeMonster({.position = {4, 0, 0}, .summoner = &hero});
  Fighter& foe = MakeHero("Foe");
  foe.transform->SetPosition({-9, 0, 0});
  game.Frame();
  Legs(wolf).isFree = false;
  wolf.NotifyEnemySpotted(hero, foe);
  game.Seconds(8);
  EXPECT_EQ(wolf.GetTargetEntity(), &foe);
}

TEST_F(MonsterMinds, LeaveThoseAloneWhoAreSafe) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {20, 0, 0}});
  Legs(boar).isFree = false;
  boar.transform->SetPosition({1, 0, 0});
  boar.SetAttackTarget(&hero);
  hero.SetIsImmune(true);
  game.Seconds(1);
  EXPECT_EQ(boar.GetTargetEntity(), nullptr);
  EXPECT_EQ(Strikes(boar), 0);
  EXPECT_LE(Distance(Legs(boar).orders.back(), {20, 0, 0}), 2.001f);
  EXPECT_GT(boar.GetMoveSpeed(), kind.wanderMoveSpeed) << "it runs: from where they are safe, they could shoot it";
}

TEST_F(MonsterMinds, GoHomeFromWhereNobodyMayFight) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {20, 0, 0}});
  Legs(boar).isFree = false;
  boar.transform->SetPosition({1, 0, 0});
  boar.SetAttackTarget(&hero);
  for (int frame = 0; frame < 60; ++frame) boar.StandInSafeArea(), game.Frame();
  EXPECT_EQ(Strikes(boar), 0);
  ASSERT_FALSE(Legs(boar).orders.empty());
  EXPECT_LE(Distance(Legs(boar).orders.back(), {20, 0, 0}), 2.001f);
}

TEST_F(MonsterMinds, RestWhenTheyAreDead) {
  MonsterCharacterEntity& boar = MakeMonster({.position = {1, 0, 0}});
  boar.SetAttackTarget(&hero);
  boar.SetCurrentHp(0);
  game.Frame();
  EXPECT_EQ(boar.GetTargetEntity(), nullptr);
  EXPECT_GT(Legs(boar).stops, 0);
}
