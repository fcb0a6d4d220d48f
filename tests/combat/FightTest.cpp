// Fights in the starter game, with its real heroes, monsters, weapons and skills. A host and two players must all see
// the same.
#include "character/BaseGameplayRule.h"
#include "combat/MonsterActivityComponent.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/animation/Animator.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "entities/ThrowableDamageEntity.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/IItem.h"
#include "gamedata/MapInfo.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterInventoryExtension.h"
#include "inventory/PlayerProgress.h"
#include "presentation/models/BaseCharacterModel.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

// A flat meadow with a hill at its end, and a fence.
constexpr float SLOPE = 28;  // degrees
constexpr Vector3 HILL{95, 0, 0}, FENCE{-60, 0, 18};
void MakeStarterGame(engine::WorldNetworkManager&) {
  engine::Assets& assets = engine::App::Current().assets;
  engine::Instantiate(*assets.Load<GameObject>("GameInstance"));
  GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
  BaseGameNetworkManager::SetCurrentMapInfo(assets.Load<MapInfo>("data/maps/Willowmere"));
  GameObject& ground = engine::CreateObject("Ground");
  ground.transform.SetPosition({0, -0.5f, 0});
  ground.AddComponent<engine::BoxCollider>().SetSize({240, 1, 60});
  GameObject& hill = engine::CreateObject("Hill");
  hill.transform.SetPose(HILL, Quaternion::Euler(-SLOPE, 0, 0));
  hill.AddComponent<engine::BoxCollider>().SetSize({20, 0.2f, 40});
  GameObject& fence = engine::CreateObject("Fence");
  fence.transform.SetPosition(FENCE + Vector3{0, 0.5f, 0});
  fence.AddComponent<engine::BoxCollider>().SetSize({12, 1, 0.2f});
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>().settings.cellSize = 0.5f;
}

template <class T>
T& Data(const std::string& path) {
  return *engine::App::Current().assets.Load<T>("data/" + path);
}

class Fight : public testing::Test {
 protected:
  using Hero = BasePlayerCharacterEntity;
  using Monster = BaseMonsterCharacterEntity;
  using Program = NetProgram<BaseGameNetworkManager>;

  template <class T>
  T& Spawn(const std::string& name, const Vector3& position, const Program* owner,
           const std::function<void(T&)>& fill = {}) {
    return net.host.Run([&]() -> T& {
      engine::NetworkObject& made = *net.host.manager.Instantiate(engine::NameHash("entities/" + name), position);
      T& entity = *made.gameObject->GetComponent<T>();
      if (fill) fill(entity);
      net.host.manager.Spawn(made, owner ? owner->manager.ClientConnectionId() : engine::NO_CONNECTION);
      return entity;
    });
  }
  Hero& SpawnHero(const std::string& name, const std::string& type, const Vector3& position, const Program& owner) {
    return Spawn<Hero>("heroes/ValefolkMale", position, &owner, [&](Hero& made) {
      made.SetId(name);
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(
          made, name, Data<PlayerCharacter>("classes/" + type).DataId(), made.EntityId());
      made.Teleport(position, {});  // new heroes begin at the map's start
    });
  }
  Monster& SpawnMonster(const std::string& name, const Vector3& position) {
    return Spawn<Monster>("monsters/" + name, position, nullptr);
  }

  // Does something as the server, or to the hero in its player's program.
  template <class Work>
  auto AsServer(Work work) {
    return net.host.Run(work);
  }
  template <class Work>
  auto AsPlayer(Work work) {
    return player.Run([&] { return work(*player.manager.Find<Hero>(hero.ObjectId())); });
  }
  void Give(const std::string& item, int16_t amount = 1) {
    AsServer([&] {
      CharacterDataExtension::IncreaseItems(hero, CharacterItem::Create(Data<BaseItem>("items/" + item), 1, amount));
    });
  }
  int16_t PlaceOf(const std::string& item) {
    return AsServer([&] {
      return static_cast<int16_t>(
          CharacterDataExtension::IndexOfNonEquipItem(hero, Data<BaseItem>("items/" + item).DataId()));
    });
  }
  void Hold(const std::string& weapon) {
    UITextKeys refusal = UITextKeys::NONE;
    const int16_t place = PlaceOf(weapon);
    EXPECT_TRUE(AsServer([&] {
      return CharacterInventoryExtension::EquipWeapon(hero, place, hero.EquipWeaponSet(), false, refusal);
    })) << weapon
        << " " << static_cast<int>(refusal);
    net.Seconds(0.3);
  }
  void Learn(const std::string& skill) {
    AsServer([&] { hero.Skills().Add(CharacterSkill::Create(Data<BaseSkill>("skills/" + skill), 1)); });
    net.Seconds(0.2);
  }
  // Turns to the enemy as a player does; the controller then aims at its middle.
  static void FaceAndAim(Hero& me, const Monster& enemy) {
    const Vector3 way = enemy.transform->Position() - me.transform->Position();
    me.SetLookRotation(Quaternion::LookRotation(way.Horizontal()));
    me.SetTargetEntity(&enemy);
  }
  void ComeBack(const Vector3& position) {
    AsServer([&] {
      GameInstance::Singleton()->gameplayRule->OnCharacterRespawn(hero);
      hero.Teleport(position, {});
      hero.OnRespawn();
    });
  }
  bool UseSkill(const std::string& skill, const AimPosition& aim = {}, uint32_t targetObjectId = 0) {
    return AsPlayer(
        [&](Hero& me) { return me.UseSkill(Data<BaseSkill>("skills/" + skill).DataId(), false, targetObjectId, aim); });
  }
  // Strikes until the enemy has lost this much.
  bool Strike(Monster& enemy, int32_t damage, const std::function<void(Hero&)>& strike) {
    const int32_t target = std::max(0, enemy.CurrentHp() - damage);
    return net.Until([&] {
      AsPlayer([&](Hero& me) {
        if (const auto* seen = player.manager.Find<Monster>(enemy.ObjectId()); seen && me.CanAttack())
          FaceAndAim(me, *seen), strike(me);
      });
      return enemy.CurrentHp() <= target;
    });
  }

  static std::string Facts(const Hero& hero) {
    std::string text = engine::Str(hero.CharacterName(), " level ", hero.Level(), " exp ", hero.Exp(), " hp ",
                                   hero.CurrentHp(), "/", hero.MaxHp(), " mp ", hero.CurrentMp(), "/", hero.MaxMp(),
                                   " holds ", hero.EquipWeapons()->rightHand->dataId);
    for (const auto& buff : hero.Buffs()) text += engine::Str(" buff ", buff->GetKey());
    return text;
  }
  // Values that recover may be on their way, so this tries for a while.
  void ExpectAllAgree(const char* when) {
    const std::vector<const Hero*> heroes{&hero, &friendly};
    const auto differing = [&]() -> std::string {
      for (const Hero* each : heroes) {
        const std::string expected = AsServer([&] { return Facts(*each); });
        for (const auto& client : net.clients) {
          const Hero* seen = client->manager.Find<Hero>(each->ObjectId());
          if (!seen) return each->CharacterName() + " isn't seen";
          const std::string facts = client->Run([&] { return Facts(*seen); });
          const float apart = Distance(seen->transform->Position(), each->transform->Position());
          if (facts != expected || apart > 0.3f) return engine::Str(expected, "\n", facts, "\n", apart, " apart");
        }
      }
      return {};
    };
    net.Seconds(0.5);
    EXPECT_TRUE(net.Until([&] { return differing().empty(); }, 2)) << when << ": " << differing();
  }

  TestNet<BaseGameNetworkManager> net{{.clients = 2,
                                       .line = {.delayMs = 30},
                                       .app = {.assets = KALVORA_SOURCE_DIR "/assets"},
                                       .prepare = MakeStarterGame}};
  Program &player = *net.clients[0], &watcher = *net.clients[1];
  Hero& hero = SpawnHero("Rowan", "Warrior", {}, player);
  Hero& friendly = SpawnHero("Maud", "Ranger", {-6, 0, 0}, watcher);
};

}  // namespace

TEST_F(Fight, IsTheSameForAllWhoSeeIt) {
  Monster& boar = SpawnMonster("GrumpyBoar", {0, 0, 12});
  net.Seconds(1.5);
  ExpectAllAgree("before it");

  // He walks to the boar.
  ASSERT_TRUE(net.Until([&] {
    AsPlayer(
        [&](Hero& me) { me.PointClickMovement(player.manager.Find<Monster>(boar.ObjectId())->transform->Position()); });
    return Distance(hero.transform->Position(), boar.transform->Position()) < 1.3f;
  })) << hero.transform->Position().z;
  AsPlayer([](Hero& me) { me.StopMove(); });

  ASSERT_TRUE(Strike(boar, 30, [](Hero& me) { me.Attack(false); })) << "with a sword";
  ASSERT_TRUE(net.Until([&] { return hero.CurrentHp() < hero.MaxHp() - 5; })) << "it strikes back";

  Give("RedPotion");
  const int32_t hurtHp = hero.CurrentHp();
  const int16_t potion = PlaceOf("RedPotion");
  AsServer([&] {
    const CharacterItemPtr item = hero.NonEquipItems()[potion];
    dynamic_cast<IUsableItem&>(*item->GetItem()).UseItem(hero, potion, item);
  });
  EXPECT_TRUE(net.Until([&] { return hero.CurrentHp() > hurtHp; }, 2)) << "drunk";

  Give("HuntingBow");
  Give("WoodenArrow", 50);
  Hold("HuntingBow");
  const int32_t arrow = AsServer([] { return Data<BaseItem>("items/WoodenArrow").DataId(); });
  ASSERT_TRUE(Strike(boar, 20, [](Hero& me) { me.Attack(false); })) << "with a bow";
  EXPECT_LT(AsServer([&] { return CharacterDataExtension::CountNonEquipItems(hero, arrow); }), 50);

  Learn("Fireball");
  int burns = 0;
  boar.onReceivedDamage.Add(nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith& with) {
    burns += with.skill != nullptr;
  });
  ASSERT_TRUE(Strike(boar, 1, [&](Hero& me) {
    me.UseSkill(Data<BaseSkill>("skills/Fireball").DataId(), false, 0, {});
  })) << "with a spell";
  EXPECT_GT(burns, 0);

  const int32_t gold = hero.Gold();
  const uint32_t boarId = boar.ObjectId();
  const auto exp = [&] { return hero.Level() * 100000 + hero.Exp(); };
  const int32_t expBefore = exp();
  ASSERT_TRUE(Strike(boar, 10000, [](Hero& me) { me.Attack(false); }));
  EXPECT_GT(exp(), expBefore);
  EXPECT_GT(hero.Gold(), gold);
  const int32_t rewarded = exp();
  net.Seconds(4);
  ExpectAllAgree("after it");
  EXPECT_EQ(exp(), rewarded) << "once";
  for (const auto& client : net.clients) EXPECT_FALSE(client->manager.Find(boarId));

  // He fights a wolf and dies.
  Monster& wolf = SpawnMonster("GreyWolf", hero.transform->Position() + Vector3(1, 0, 1));
  net.Seconds(1.5);
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  AsServer([&] {
    hero.SetCurrentHp(3);
    wolf.SetAttackTarget(&hero);
  });
  ASSERT_TRUE(net.Until([&] { return hero.IsDead(); }));
  ExpectAllAgree("dead");
  EXPECT_EQ(deaths, 1);
  EXPECT_FALSE(AsPlayer([](Hero& me) { return me.Attack(false); }));

  ComeBack({20, 0, -20});
  net.Join();
  ASSERT_TRUE(net.Until([&] { return net.ReadyPlayers() == 4; }));
  SpawnHero("Late", "Mage", {5, 0, 5}, *net.clients[2]);
  net.Seconds(1.5);
  ExpectAllAgree("back, also for one who comes late");
  EXPECT_FALSE(hero.IsDead());
  EXPECT_LT(Distance(hero.transform->Position(), {20, 0, -20}), 0.5f);
}

TEST_F(Fight, EveryKindOfWeaponHurts) {
  AsServer([&] { hero.SetLevel(20); });
  Give("WoodenArrow", 50);
  Give("MusketBall", 50);
  for (const char* weapon : {"BarnDoorBlade", "CrookedStaff", "HuntingBow", "TeaspoonWand", "ThunderMusket"}) {
    Give(weapon);
    Hold(weapon);
    Monster& slime = SpawnMonster("MeadowSlime", hero.transform->Position() + Vector3(0, 0, 1.4f));
    net.Seconds(1.2);
    const auto isLoaded = [&] { return hero.EquipWeapons()->rightHand->IsAmmoFull(); };
    EXPECT_TRUE(net.Until(isLoaded)) << weapon;  // loads by itself
    net.Seconds(1);                              // until the clip has ended
    EXPECT_TRUE(Strike(slime, 1, [](Hero& me) { me.Attack(false); })) << weapon;
    AsServer([&] { slime.NetworkDestroy(); });
  }
}

TEST_F(Fight, ShotsPassTheLightOfAGate) {
  Spawn<WarpPortalEntity>("portals/ToTurnabout", hero.transform->Position(), nullptr);
  AsServer([&] { hero.SetLevel(20); });
  Give("WoodenArrow", 50);
  Give("MusketBall", 50);
  for (const char* weapon : {"HuntingBow", "ThunderMusket"}) {
    Give(weapon);
    Hold(weapon);
    Monster& boar = SpawnMonster("GrumpyBoar", hero.transform->Position() + Vector3(0, 0, 4));
    net.Seconds(3);  // until it is loaded
    EXPECT_TRUE(Strike(boar, 1, [](Hero& me) { me.Attack(false); })) << weapon;
    AsServer([&] { boar.NetworkDestroy(); });
  }
}

TEST_F(Fight, FromTheSaddleEvenFistsReachASlime) {
  net.Seconds(1.2);
  AsServer([&] { hero.Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse")); });
  ASSERT_TRUE(net.Until([&] { return AsPlayer([](Hero& me) { return me.PassengingVehicleEntity() != nullptr; }); }));
  for (const char* weapon : {"TrainingSword", "Hatchet", "Fists"}) {
    if (weapon == std::string("Fists")) {
      AsServer([&] { hero.SetEquipWeapons(std::make_shared<EquipWeapons>()); });
    } else {
      Give(weapon);
      Hold(weapon);
    }
    Monster& slime = SpawnMonster("MeadowSlime", hero.transform->Position() + Vector3(0, -1.4f, 1.1f));
    net.Seconds(1.2);
    EXPECT_TRUE(Strike(slime, 1, [](Hero& me) { me.Attack(false); })) << weapon;
    AsServer([&] { slime.NetworkDestroy(); });
  }
}

// With its teeth, or with a rock that bursts beside the hero.
TEST_F(Fight, AMonsterHurtsAHouseOnlyWhenItIsAfterIt) {
  const Vector3 here = hero.transform->Position();
  auto& wall = Spawn<BuildingEntity>("buildings/Wall", here + Vector3(0.6f, 0, 0), nullptr, [](BuildingEntity& made) {
    made.SetRotation(Quaternion::Euler(0, 90, 0));  // beside both
  });
  int blows = 0;
  hero.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
  for (const auto& [name, away] : {std::pair("GreyWolf", 1.3f), {"OldGrumblestone", 9.0f}}) {
    Monster& monster = SpawnMonster(name, here + Vector3(0, 0, away));
    blows = 0;
    AsServer([&] {
      wall.SetCurrentHp(wall.MaxHp());
      hero.SetLevel(50), hero.SetCurrentHp(hero.MaxHp());
      monster.SetAttackTarget(&hero);
    });
    EXPECT_TRUE(net.Until([&] { return blows > 2; }, 20)) << name;
    EXPECT_EQ(wall.CurrentHp(), wall.MaxHp()) << name;
    AsServer([&] {
      monster.SetTargetEntity(nullptr);
      monster.SetAttackTarget(&wall);
    });
    EXPECT_TRUE(net.Until([&] { return wall.CurrentHp() < wall.MaxHp(); }, 12)) << name;
    AsServer([&] { monster.NetworkDestroy(); });
  }
}

TEST_F(Fight, BesiegersBreakIntoAHouse) {
  const Vector3 middle = hero.transform->Position() + Vector3(0, 0, 16);
  std::vector<BuildingEntity*> walls;
  for (const float side : {0, 90, 180, 270})
    walls.push_back(&Spawn<BuildingEntity>("buildings/Wall",
                                           middle + Quaternion::Euler(0, side, 0) * Vector3(0, 0, 1.5f), nullptr,
                                           [&](BuildingEntity& made) {
                                             made.SetRotation(Quaternion::Euler(0, side, 0));
                                             made.SetCurrentHp(made.MaxHp());
                                           }));
  for (const char* name : {"KingNibble", "GoblinSparkler"}) {
    Monster& monster = SpawnMonster(name, middle + Vector3(0, 0, 5));
    AsServer([&] { monster.gameObject->GetComponent<MonsterActivityComponent>()->isAttackBuilding = true; });
    const auto isHurt = [](const BuildingEntity* wall) { return wall->CurrentHp() < wall->MaxHp(); };
    EXPECT_TRUE(net.Until([&] { return std::ranges::any_of(walls, isHurt); }, 12)) << name;
    AsServer([&] {
      monster.NetworkDestroy();
      for (BuildingEntity* wall : walls) wall->SetCurrentHp(wall->MaxHp());
    });
  }
}

// A closed room. Blows through its walls and its shut door hurt nobody, in either direction. A hero who stands half
// behind a post of the open doorway can be struck.
TEST_F(Fight, NobodyIsStruckThroughAWall) {
  const Vector3 here = hero.transform->Position(), besideDoor = here + Vector3(0.8f, 0, 1);
  const auto build = [&](const char* part, const Vector3& place, float turned = 0) -> BuildingEntity& {
    return Spawn<BuildingEntity>(engine::Str("buildings/", part), here + place, nullptr, [&](BuildingEntity& made) {
      made.SetRotation(Quaternion::Euler(0, turned, 0));
      made.SetCurrentHp(made.MaxHp());
    });
  };
  build("Wall", {0, 0, -1.5f});
  for (const float side : {-1.5f, 1.5f}) build("Wall", {side, 0, 0}, 90);
  AsServer([&] { hero.Teleport(besideDoor, {}), hero.SetLevel(50); });
  net.Seconds(1.2);
  int blows = 0;
  hero.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
  const struct {
    std::vector<const char*> front;
    bool isOpen;
  } cases[] = {{{"Wall"}, false}, {{"Doorway", "Door"}, false}, {{"Doorway"}, true}};
  for (const auto& [front, isOpen] : cases) {
    std::vector<BuildingEntity*> parts;
    for (const std::string part : front) parts.push_back(&build(part.c_str(), {part == "Door" ? 0.54f : 0, 0, 1.5f}));
    for (const char* name : {"GreyWolf", "KingNibble", "TheLastButler"}) {
      Monster& monster = SpawnMonster(name, here + Vector3(0, 0, 2.1f));
      net.Seconds(0.5);
      AsServer([&] { hero.SetCurrentHp(hero.MaxHp()), monster.SetAttackTarget(&hero); });
      blows = 0;
      EXPECT_EQ(net.Until([&] { return blows > 0; }, 3), isOpen) << name << " " << front.back();
      AsServer([&] {
        monster.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
        for (float aside = -0.9f; aside < 0.9f && !isOpen; aside += 0.03f) {  // nor through the crack beside a door
          monster.transform->SetPosition(here + Vector3(aside, 0, 2.1f));
          EXPECT_TRUE(monster.IsBlowBarred(hero)) << name << " " << front.back() << " " << aside;
        }
        monster.Teleport(here + Vector3(0, 0, 2.1f), {});
      });
      net.Seconds(0.5);
      int hits = 0;
      monster.onReceivedDamage.Add(
          nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++hits; });
      const auto strikeBack = [&] {
        AsServer([&] { parts.back()->SetCurrentHp(parts.back()->MaxHp()); });  // or the blows would smash it
        AsPlayer([&](Hero& me) {
          if (const auto* seen = player.manager.Find<Monster>(monster.ObjectId()); seen && me.CanAttack())
            FaceAndAim(me, *seen), me.Attack(false);
        });
        return hits > 0;
      };
      EXPECT_EQ(net.Until(strikeBack, 3), isOpen) << name << " " << front.back();
      AsServer([&] { monster.NetworkDestroy(); });
    }
    AsServer([&] {
      for (BuildingEntity* part : parts) part->NetworkDestroy();
    });
  }
}

TEST_F(Fight, NobodyIsStruckThroughTheCeilingBelow) {
  const Vector3 here = hero.transform->Position();
  Spawn<BuildingEntity>("buildings/Floor", here + Vector3(0, 3, 0), nullptr);
  AsServer([&] { hero.Teleport(here + Vector3(0, 3.1f, 0), {}); });
  int blows = 0;
  hero.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
  for (const char* name : {"GreyWolf", "EmberSlime", "KingNibble", "TheLastButler"}) {
    Monster& monster = SpawnMonster(name, here);
    AsServer([&] { monster.SetAttackTarget(&hero); });
    net.Seconds(2);
    EXPECT_EQ(blows, 0) << name;
    AsServer([&] { monster.NetworkDestroy(); });
  }
  EXPECT_NEAR(hero.transform->Position().y - here.y, 3, 0.2f);
}

// They are much taller than pets, and strike downwards.
TEST_F(Fight, GolemsReachAPetThatStandsBelowThem) {
  const auto uphill = [](float far) {
    return HILL + Vector3(0, far * std::tan(SLOPE * engine::DEG_TO_RAD) + 0.2f, far);
  };
  AsServer([&] { hero.Teleport(uphill(5), {}); });
  net.Seconds(1.2);
  for (const char* name : {"MossGolem", "Doorman", "PebbleGolem", "TheLastButler"}) {
    Monster &golem = SpawnMonster(name, uphill(13)), &pet = SpawnMonster("Puddle", uphill(8));
    int blows = 0;
    pet.onReceivedDamage.Add(nullptr,
                             [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
    AsServer([&] {
      pet.Summon(hero, SummonType::PetItem, 1);
      pet.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
      golem.SetAttackTarget(&pet);
    });
    EXPECT_TRUE(net.Until([&] { return blows > 0; }, 6)) << name;
    AsServer([&] { golem.NetworkDestroy(), pet.NetworkDestroy(); });
  }
}

TEST_F(Fight, ACompanionBitesAFoeThatStrollsAway) {
  net.Seconds(1.2);
  Monster &wolf = SpawnMonster("GreyFriend", {2, 0, 0}), &boar = SpawnMonster("GrumpyBoar", {4, 0, 0});
  int bites = 0;
  boar.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++bites; });
  AsServer([&] {
    boar.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
    wolf.Summon(hero, SummonType::Skill, 1);
    wolf.SetAttackTarget(&boar);
  });
  EXPECT_TRUE(net.Until(
      [&] {
        AsServer([&] {
          boar.SetExtraMovementState(ExtraMovementState::IsWalking);
          boar.PointClickMovement({20, 0, 0});
        });
        return bites > 1;
      },
      6));
}

TEST_F(Fight, EveryMonsterReachesWhoItIsAfter) {
  net.Seconds(1.2);
  int blows = 0;
  hero.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
  for (const bool isRiding : {false, true}) {
    if (isRiding)
      AsServer([&] { hero.Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse")); });
    for (const auto* prefab : AsServer([] { return engine::App::Current().assets.LoadAll<Monster>("entities"); })) {
      if (prefab->characterDatabase->characteristic == MonsterCharacteristic::NoHarm) continue;
      AsServer([&] { hero.SetLevel(20), hero.SetCurrentHp(hero.MaxHp()); });
      const Vector3 ground = AlongGround(hero.transform->Position().x, hero.transform->Position().z);
      Monster& monster = SpawnMonster(prefab->gameObject->name, ground + Vector3(0, 0, 6));
      net.Seconds(0.2);
      AsServer([&] { monster.SetAttackTarget(&hero); });
      blows = 0;
      EXPECT_TRUE(net.Until([&] { return blows > 0; }, 12))
          << prefab->gameObject->name << (isRiding ? " a rider " : " ")
          << Distance(hero.transform->Position(), monster.transform->Position());
      AsServer([&] { monster.NetworkDestroy(); });
    }
  }
}

TEST_F(Fight, MonstersReachARiderWhoStandsAboveThem) {
  const auto uphill = [](float far) {
    return HILL + Vector3(0, far * std::tan(SLOPE * engine::DEG_TO_RAD) + 0.2f, far);
  };
  net.Seconds(1.2);
  AsServer([&] {
    hero.Teleport(uphill(8), {});
    hero.Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse"));
  });
  int blows = 0;
  hero.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
  for (const char* name : {"MeadowSlime", "GrumpyBoar", "GreyWolf", "ThicketSpider", "BogSlime"}) {
    Monster& monster = SpawnMonster(name, uphill(2));
    AsServer([&] {
      hero.SetLevel(20), hero.SetCurrentHp(hero.MaxHp());
      monster.SetAttackTarget(&hero);
    });
    blows = 0;
    EXPECT_TRUE(net.Until([&] { return blows > 0; }, 8)) << name;
    AsServer([&] { monster.NetworkDestroy(); });
  }
}

TEST_F(Fight, MonstersStrikeOverAFenceInsteadOfGoingRoundIt) {
  net.Seconds(1.2);
  AsServer([&] { hero.Teleport(FENCE + Vector3{0, 0.1f, -0.6f}, {}); });
  int blows = 0;
  hero.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++blows; });
  Monster& golem = SpawnMonster("PebbleGolem", FENCE + Vector3{0, 0.1f, 8});
  AsServer([&] { golem.SetAttackTarget(&hero); });
  EXPECT_TRUE(net.Until([&] { return blows > 0; }, 6)) << golem.transform->Position().x - FENCE.x;
}

TEST_F(Fight, WhoRunsFromAMonsterGetsAway) {
  constexpr float MAX_SECONDS = 15;  // seconds; bosses hunt longer than others
  net.Seconds(1.2);
  for (const auto* prefab : AsServer([] { return engine::App::Current().assets.LoadAll<Monster>("entities"); })) {
    const MonsterCharacter& kind = *prefab->characterDatabase;
    const std::string& name = prefab->gameObject->name;
    if (kind.characteristic == MonsterCharacteristic::NoHarm || kind.randomExp.baseAmount.max == 0) continue;
    AsServer([&] {
      hero.Teleport({-110, 0, 0}, {});
      hero.SetLevel(name == "GreyWolf" ? 1 : kind.defaultLevel);
      hero.SetCurrentHp(hero.MaxHp());
    });
    net.Seconds(0.5);
    Monster& monster = SpawnMonster(name, {-112, 0, 0});
    const auto isAfterHim = [&] { return AsServer([&] { return monster.GetTargetEntity() == &hero; }); };
    EXPECT_TRUE(net.Until([&] { return AsServer([&] { monster.SetAttackTarget(&hero); }), isAfterHim(); }, 2)) << name;
    AsPlayer([](Hero& me) { me.PointClickMovement({115, 0, 0}); });
    EXPECT_TRUE(net.Until([&] { return !isAfterHim(); }, MAX_SECONDS)) << name;
    EXPECT_GT(hero.CurrentHp(), hero.MaxHp() / 3) << name;
    AsServer([&] { monster.NetworkDestroy(); });
  }
}

TEST_F(Fight, AMonsterThatWasLedAwayHurtsOnlyWhomItIsAfter) {
  net.Seconds(1.2);
  AsServer([&] { friendly.Teleport(hero.transform->Position() + Vector3(0.3f, 0, 0), {}); });
  int blows = 0, others = 0;
  const auto count = [](int& counted) {
    return [&counted](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++counted; };
  };
  hero.onReceivedDamage.Add(nullptr, count(blows));
  friendly.onReceivedDamage.Add(nullptr, count(others));
  for (const auto& [name, away, wanders, isLedAway] : {std::tuple("KingNibble", 0.f, 2.f, false),
                                                       {"KingNibble", 60.f, 2.f, true},
                                                       {"KingNibble", 60.f, 30.f, false},
                                                       {"OldGrumblestone", 60.f, 2.f, true}}) {
    Monster& king = SpawnMonster(name, hero.transform->Position() + Vector3(0, 0, 2));
    AsServer([&] {
      king.SetSpawnArea({.position = hero.transform->Position() + Vector3(0, 0, away)});
      king.gameObject->GetComponent<MonsterActivityComponent>()->randomWanderDistance = wanders;
      for (Hero* each : {&hero, &friendly}) each->SetLevel(50), each->SetCurrentHp(each->MaxHp());
      king.SetAttackTarget(&hero);
    });
    blows = others = 0;
    EXPECT_TRUE(net.Until([&] { return blows > 2; }, 12));
    EXPECT_EQ(others > 0, !isLedAway);
    AsServer([&] { king.NetworkDestroy(); });
  }
}

TEST_F(Fight, WhoLedAMonsterAwayAndLeavesHasItHurtNobodyElse) {
  net.Seconds(1.2);
  int others = 0;
  friendly.onReceivedDamage.Add(
      nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++others; });
  const Vector3 village = hero.transform->Position();
  AsServer([&] {
    hero.Teleport({-20, 0, 0}, {});
    friendly.SetLevel(50), friendly.SetCurrentHp(friendly.MaxHp());
  });
  for (const bool isInTheAir : {false, true}) {
    Hero& bait = SpawnHero("Bait", "Warrior", village, *net.clients[1]);
    Monster& golem = SpawnMonster("OldGrumblestone", village + Vector3(0, 0, 12));
    AsServer([&] { golem.SetSpawnArea({.position = village + Vector3(0, 0, 60)}); });  // it seeks nobody so far away
    net.Seconds(1.2);
    AsServer([&] {
      friendly.Teleport(village + Vector3(0.8f, 0, 0), {});
      golem.SetAttackTarget(&bait);
    });
    const auto isFlying = [&] {
      return AsServer([] { return engine::App::Current().scenes.Find<ThrowableDamageEntity>() != nullptr; });
    };
    ASSERT_TRUE(net.Until([&] { return isInTheAir ? isFlying() : golem.IsPlayingActionAnimation(); }, 20));
    AsServer([&] { bait.NetworkDestroy(); });
    net.Seconds(3.5);
    EXPECT_EQ(others, 0) << isInTheAir;
    AsServer([&] { golem.NetworkDestroy(); });
    net.Seconds(1);
  }
}

// Each program computes the flight of the rock itself.
TEST_F(Fight, AThrownRockComesDownWhereEverybodySeesItAndSparesWhoStepsAside) {
  net.Seconds(1.2);
  AsServer([&] { hero.SetLevel(50), friendly.Teleport({-20, 0, 0}, {}); });
  const BaseSkill& toss = Data<BaseSkill>("skills/PebbleToss");
  int hits = 0;
  hero.onReceivedDamage.Add(nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith& with) {
    hits += with.skill && with.skill->DataId() == toss.DataId();
  });
  const auto findRock = [](Program& program) {
    return program.Run([] { return engine::App::Current().scenes.Find<ThrowableDamageEntity>(); });
  };
  for (const auto& [away, stepsAside] : {std::pair(5.f, false), {12.f, false}, {12.f, true}}) {
    Monster& golem = SpawnMonster("OldGrumblestone", hero.transform->Position() + Vector3(0, 0, away));
    AsServer([&] { golem.SetAttackTarget(&hero); });
    hits = 0;
    ASSERT_TRUE(net.Until(
        [&] {
          AsServer([&] { hero.SetCurrentHp(hero.MaxHp()); });  // the hero must survive until the throw
          return findRock(net.host) != nullptr;
        },
        30));
    if (stepsAside) AsPlayer([](Hero& me) { me.PointClickMovement(me.transform->Position() + Vector3(5, 0, 0)); });
    net.Seconds(1.4);
    const Vector3 place = findRock(net.host)->transform->Position();
    EXPECT_NEAR(place.y, 0.6f, 0.05f) << "on the ground";
    for (const auto& client : net.clients) {
      const auto* seen = findRock(*client);
      ASSERT_TRUE(seen);
      EXPECT_LT(Distance(seen->transform->Position(), place), 0.3f);
    }
    net.Seconds(0.5);
    EXPECT_EQ(hits, stepsAside ? 0 : 1) << away;
    AsServer([&] { golem.NetworkDestroy(); });
    net.Seconds(1);
  }
}

TEST_F(Fight, FriendsAreHealedAndRaised) {
  net.Seconds(1.2);
  AsServer([&] {
    hero.SetLevel(20), hero.SetCurrentMp(hero.MaxMp());
    friendly.Teleport({-2, 0, 0}, {});
    friendly.SetCurrentHp(10);
  });
  Learn("KindLight");
  Learn("RiseAndShine");
  EXPECT_TRUE(UseSkill("KindLight", {}, friendly.ObjectId()));
  net.Seconds(2);
  EXPECT_GT(friendly.CurrentHp(), 50);

  // The player has a monster selected, near or far. Healing then works on the hero: skills don't heal enemies.
  Monster& slime = SpawnMonster("MeadowSlime", {2, 0, 15});
  net.Seconds(4);
  AsServer([&] {
    net.host.manager.SetMapInfo("Willowmere");
    slime.SetCurrentHp(5), hero.SetCurrentHp(10);
  });
  EXPECT_TRUE(UseSkill("KindLight", {}, slime.ObjectId()));
  net.Seconds(2);
  EXPECT_EQ(slime.CurrentHp(), 5);
  EXPECT_GT(hero.CurrentHp(), 50);

  AsServer([&] { friendly.SetCurrentHp(0), friendly.ValidateRecovery(EntityInfo::Empty); });
  net.Seconds(0.5);
  EXPECT_TRUE(UseSkill("RiseAndShine", {}, friendly.ObjectId()));
  net.Seconds(4);
  EXPECT_FALSE(friendly.IsDead());
  ExpectAllAgree("raised");
  EXPECT_TRUE(watcher.Run([&] { return watcher.manager.Find<Hero>(friendly.ObjectId())->Attack(false); }));
}

TEST_F(Fight, WhoIsWokenWhileHeIsAwayLosesNothingMore) {
  net.Seconds(1.2);
  Learn("RiseAndShine");
  const auto kill = [&] {
    AsServer([&] { friendly.SetCurrentHp(0), friendly.ValidateRecovery(EntityInfo::Empty); });
    EXPECT_TRUE(friendly.IsDead());
  };
  const auto wake = [&] {
    AsServer([&] { hero.SetCurrentMp(hero.MaxMp()), hero.SkillUsages().Clear(); });
    net.Seconds(0.5);
    EXPECT_TRUE(UseSkill("RiseAndShine", {}, friendly.ObjectId()));
    EXPECT_TRUE(net.Until([&] { return !friendly.IsDead(); }, 5));
  };
  AsServer([&] {
    friendly.Teleport({-2, 0, 0}, {}), friendly.SetLevel(10), friendly.SetExp(500);
    hero.SetLevel(20);
  });
  kill();
  const int32_t exp = friendly.Exp();
  EXPECT_LT(exp, 500);

  wake();
  net.Seconds(60);
  EXPECT_FALSE(friendly.IsDead()) << "starved";
  kill();
  EXPECT_EQ(friendly.Exp(), exp);

  wake();
  AsServer([&] { friendly.Teleport({-4, 0, 0}, {}); });
  kill();
  EXPECT_LT(friendly.Exp(), exp) << "he has walked on";
}

TEST_F(Fight, WhoLeavesInTheMiddleLeavesNothingBehind) {
  net.Seconds(1.2);
  AsServer([&] { hero.SetLevel(15), hero.SetCurrentMp(hero.MaxMp()); });
  for (const char* skill : {"CallWolf", "Snowfall", "Fireball"}) Learn(skill);
  const Vector3 place = hero.transform->Position() + Vector3(0, 0, 5);
  Monster& boar = SpawnMonster("GrumpyBoar", place);
  EXPECT_TRUE(UseSkill("CallWolf"));
  net.Seconds(2.5);
  ASSERT_EQ(hero.Summons().Count(), 1);
  const uint32_t heroId = hero.ObjectId(), pet = hero.Summons()[0]->objectId;
  EXPECT_TRUE(UseSkill("Snowfall", AimPosition::CreatePosition(place)));
  net.Seconds(2.2);
  AsPlayer([&](Hero& me) { FaceAndAim(me, *player.manager.Find<Monster>(boar.ObjectId())); });
  EXPECT_TRUE(UseSkill("Fireball"));
  net.Seconds(1.1);  // the fireball is still flying

  player.Run([&] { player.manager.StopClient(); });
  net.Seconds(6);
  EXPECT_FALSE(net.host.manager.Find(heroId));
  EXPECT_FALSE(net.host.manager.Find(pet));
  EXPECT_FALSE(watcher.manager.Find(heroId));
  EXPECT_FALSE(boar.IsDead());
  EXPECT_FALSE(boar.GetTargetEntity());
  const int32_t exp = friendly.Exp();
  AsServer([&] {
    boar.SetCurrentHp(0);
    boar.ReceivedDamage({}, friendly.GetInfo(), nullptr, CombatAmountType::NormalDamage, 100, {});
  });
  EXPECT_GT(friendly.Exp(), exp) << "the rest is for those who stay";
}

TEST_F(Fight, MonstersMoveOnlyWhereSomebodySeesThem) {
  net.Seconds(1.2);
  const auto moves = [&](const Vector3& position) {
    const Monster& wolf = SpawnMonster("GreyWolf", position);
    net.Seconds(0.5);
    return wolf.gameObject->GetComponent<engine::Animator>()->IsEnabled();
  };
  EXPECT_TRUE(moves(hero.transform->Position() + Vector3(0, 0, 8)));
  EXPECT_FALSE(moves({0, 0, 900}));
}

TEST_F(Fight, WhoFallsOutOfTheWorldComesBack) {
  net.Seconds(1.2);
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  AsServer([&] { hero.Teleport({150, 0, 0}, {}); });
  ASSERT_TRUE(net.Until([&] { return hero.IsDead(); }));
  net.Seconds(3);
  EXPECT_EQ(deaths, 1);
  ComeBack({5, 0, 5});
  ExpectAllAgree("back");
  EXPECT_FALSE(hero.IsDead());
  EXPECT_LT(Distance(hero.transform->Position(), {5, 0, 5}), 0.5f);
  AsPlayer([](Hero& me) { me.PointClickMovement({0, 0, 0}); });
  EXPECT_TRUE(net.Until([&] { return hero.transform->Position().Magnitude() < 0.5f; }, 5)) << "on its own feet";
}

TEST_F(Fight, SkillsBlessSummonBurnAndHeal) {
  net.Seconds(1.5);
  AsServer([&] {
    hero.SetLevel(15);
    hero.SetCurrentMp(hero.MaxMp());
  });
  const auto refill = [&] {
    net.Seconds(1);
    AsServer([&] { hero.SetCurrentMp(hero.MaxMp()), hero.SetCurrentHp(hero.MaxHp()); });
    net.Seconds(0.3);
  };
  for (const char* skill : {"BattleSong", "CallWolf", "Snowfall", "QuietGarden", "Blink", "WhistleForHorse"})
    Learn(skill);

  refill();
  EXPECT_TRUE(UseSkill("BattleSong"));
  net.Seconds(1);
  EXPECT_EQ(hero.Buffs().Count(), 1);

  refill();
  EXPECT_TRUE(UseSkill("CallWolf"));
  net.Seconds(2);
  ASSERT_EQ(hero.Summons().Count(), 1);
  const uint32_t pet = hero.Summons()[0]->objectId;
  for (const auto& client : net.clients) EXPECT_TRUE(client->manager.Find<Monster>(pet));

  refill();
  Monster& boar = SpawnMonster("GrumpyBoar", {5, 0, 0});
  net.Seconds(0.1);
  int chills = 0;
  boar.onReceivedDamage.Add(nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith& with) {
    chills += with.skill != nullptr;
  });
  EXPECT_TRUE(UseSkill("Snowfall", AimPosition::CreatePosition({3, 0, 0})));
  net.Seconds(4);
  EXPECT_GE(chills, 2);
  AsServer([&] { boar.NetworkDestroy(); });

  refill();
  AsServer([&] { hero.SetCurrentHp(20); });
  net.Seconds(0.2);
  EXPECT_TRUE(UseSkill("QuietGarden", AimPosition::CreatePosition(hero.transform->Position())));
  net.Seconds(4);
  EXPECT_GT(hero.CurrentHp(), 50);

  refill();
  const Vector3 from = hero.transform->Position();
  EXPECT_TRUE(UseSkill("Blink", AimPosition::CreatePosition(from + Vector3(0, 0, 7))));
  net.Seconds(1);
  EXPECT_NEAR(hero.transform->Position().z, from.z + 7, 0.5f);
  ExpectAllAgree("elsewhere at once");

  refill();
  const size_t before = net.host.manager.SpawnedObjects().size();
  EXPECT_TRUE(UseSkill("WhistleForHorse"));
  net.Seconds(1);
  EXPECT_EQ(net.host.manager.SpawnedObjects().size(), before + (hero.PassengingVehicleEntity() ? 1 : 0))
      << "no horse stands about";

  AsServer([&] { hero.SetCurrentHp(0), hero.ValidateRecovery(EntityInfo::Empty); });
  net.Seconds(0.5);
  EXPECT_EQ(hero.Summons().Count(), 0);
  EXPECT_FALSE(watcher.manager.Find(pet));
  ExpectAllAgree("dead");
}
