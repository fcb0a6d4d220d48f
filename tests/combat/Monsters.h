// A glade with monsters of one kind, and a hero that sees them. The host plays it.
//
//   Glade glade;
//   auto& boar = glade.MakeMonster({.position = {5, 0, 0}});
//   glade.Hurt(boar, glade.hero, 40);
#pragma once

#include "combat/MonsterActivityComponent.h"
#include "combat/MonsterCharacterEntity.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/MapInfo.h"
#include "tests/character/Fighter.h"

// A movement component that notes its orders. Every place has ground.
class Paws : public engine::Described<Paws, Leaper> {
 public:
  bool FindGroundedPosition(const engine::Vector3& from, float, engine::Vector3& result) const override {
    return result = from, true;
  }
  void PointClickMovement(const engine::Vector3& position) override {
    if (isFree) Leaper::PointClickMovement(position);
    orders.push_back(position);
  }
  bool isFree = true;
  std::vector<engine::Vector3> orders;
};

// An attack component that counts attacks instead of making them.
class Claws : public engine::Described<Claws, Kalvora::BaseGameEntityComponent<Kalvora::BaseGameEntity>>,
              public Kalvora::ICharacterAttackComponent {
 public:
  bool IsAttacking() const override { return false; }
  double LastAttackEndTime() const override { return -1e9; }
  float MoveSpeedRateWhileAttacking() const override { return 1; }
  void CancelAttack() override {}
  void ClearAttackStates() override {}
  void Attack(bool) override { ++strikes; }
  int strikes = 0;
};

class Glade {
 public:
  Glade() {
    game.instance.expTree = {1000000};
    auto& map = game.Make<Kalvora::MapInfo>("Glade");
    Kalvora::BaseGameNetworkManager::SetCurrentMapInfo(&map);
    kind.stats.baseStats = {.hp = 100, .moveSpeed = 3};
    kind.damageInfo.hitDistance = 2;
    kind.visualRange = 8;
    Kalvora::GameInstance::AddCharacters({&kind});
    engine::GameObject& object = game.assets.CreateTemplate("entities/Boar");
    object.AddComponent<Paws>();
    object.AddComponent<Claws>();
    object.AddComponent<Kalvora::MonsterActivityComponent>();
    object.AddComponent<engine::SphereCollider>();
    prefab = &object.AddComponent<Kalvora::MonsterCharacterEntity>();
    prefab->characterDatabase = &kind;
    game.Frame();
  }

  struct MonsterOptions {
    engine::Vector3 position = {};
    Kalvora::BaseCharacterEntity* summoner = nullptr;
  };
  Kalvora::MonsterCharacterEntity& MakeMonster(const MonsterOptions& options) {
    engine::NetworkObject& made = *Host().Instantiate(prefab->gameObject->TemplateHash(), options.position);
    Host().Spawn(made);
    auto& monster = *made.gameObject->GetComponent<Kalvora::MonsterCharacterEntity>();
    if (options.summoner) monster.Summon(*options.summoner, Kalvora::SummonType::Skill, 1);
    return monster;
  }
  Fighter& MakeHero(const std::string& name) {
    Fighter& made = MakeFighter(game, name, {.hp = 100, .moveSpeed = 5});
    made.SetId(name);
    made.gameObject->AddComponent<engine::SphereCollider>();
    return made;
  }
  static void Hurt(Kalvora::BaseMonsterCharacterEntity& monster, Kalvora::BaseCharacterEntity& attacker,
                   int32_t damage) {
    monster.ReceivedDamage({}, attacker.GetInfo(), nullptr, Kalvora::CombatAmountType::NormalDamage, damage, {});
  }

  TestGame game;
  Kalvora::MonsterCharacter& kind = game.Make<Kalvora::MonsterCharacter>("Boar");
  Fighter& hero = [this]() -> Fighter& {
    Host();
    game.Frames(5);  // until the host's player has entered
    Fighter& made = MakeHero("Hero");
    made.Identity().SetOwner(Host().ClientConnectionId());
    return made;
  }();
  Kalvora::MonsterCharacterEntity* prefab = nullptr;
};
