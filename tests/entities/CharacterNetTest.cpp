// Characters over the network: all players see what the server knows, except what only the owner may know.

#include "character/BaseGameplayRule.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/physics/Colliders3D.h"
#include "entities/VehicleReach.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "tests/character/Fighter.h"
#include "tests/kit/GameNet.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;

namespace {

class Wagon : public Described<Wagon, VehicleEntity> {
 protected:
  void InitialRequiredComponents() override {
    gameObject->GetOrAddComponent<Leaper>();
    VehicleEntity::InitialRequiredComponents();
    seats = {{.passengingTransform = gameObject}, {.passengingTransform = gameObject}};
  }
};

const engine::Register<Leaper, Wagon> registered;

// The game data and templates that all programs need.
void MakeGame(engine::WorldNetworkManager&) {
  engine::Assets& assets = engine::App::Current().assets;
  auto& knight = assets.Create<PlayerCharacter>("Knight");
  knight.stats.baseStats = {.hp = 100, .mp = 50, .stamina = 10, .moveSpeed = 5};
  GameInstance::AddCharacters({&knight});
  auto& strength = assets.Create<Attribute>("Strength");
  strength.statsIncreaseEachLevel.hp = 10;
  GameInstance::AddAttributes({&strength});
  auto& hidden = assets.Create<StatusEffect>("Hidden");
  hidden.buff.duration.baseAmount = 3;
  hidden.buff.isHide = true;
  hidden.buff.increaseStats.baseStats.hp = 5;
  auto& blessed = assets.Create<StatusEffect>("Blessed");
  blessed.buff.duration.baseAmount = 20;
  blessed.buff.isExtendDuration = true;
  blessed.buff.increaseStats.statsIncreaseEachLevel.hp = 10;
  GameInstance::AddStatusEffects({&hidden, &blessed});
  auto& sword = assets.Create<WeaponItem>("Sword");
  GameInstance::AddItems({&sword});

  GameObject& hero = assets.CreateTemplate("Hero");
  hero.AddComponent<Leaper>();
  hero.AddComponent<BasePlayerCharacterEntity>();
  GameObject& wagon = assets.CreateTemplate("Wagon");
  wagon.AddComponent<engine::SphereCollider>();
  wagon.AddComponent<Wagon>();
}

int32_t IdOf(const char* name) { return engine::App::Current().assets.Load<BaseGameData>(name)->DataId(); }

void FillHero(BasePlayerCharacterEntity& hero) {
  hero.SetId("hero-id");
  hero.SetCharacterName("Aldric");
  hero.SetTitleB("the Bold");
  hero.SetDataId(IdOf("Knight"));
  hero.SetLevel(3);
  hero.SetExp(12);
  hero.Attributes().Add(CharacterAttribute::Create(IdOf("Strength"), 4));
  hero.NonEquipItems().Add(CharacterItem::Create(IdOf("Sword"), 2));
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(IdOf("Sword"), 5);
  hero.SelectableWeaponSets().Add(hands);
  hero.SetCurrentHp(80);
  hero.SetCurrentMp(40);
  hero.SetCurrentStamina(7);
}

// Everything about a character that all players may see, as text.
std::string Public(const BasePlayerCharacterEntity& hero) {
  std::string text =
      engine::Str(hero.Id(), " ", hero.Title(), " ", hero.TitleB(), " class ", hero.DataId(), " level ", hero.Level(),
                  " exp ", hero.Exp(), " hp ", hero.CurrentHp(), "/", hero.MaxHp(), " mp ", hero.CurrentMp(), "/",
                  hero.MaxMp(), " stamina ", hero.CurrentStamina(), " pitch ", hero.Pitch(), " hide ", hero.IsHide(),
                  " seat ", hero.PassengingVehicleEntity() ? int{hero.PassengingVehicleSeatIndex()} : -1);
  for (const auto& attribute : hero.Attributes()) text += engine::Str(" +", attribute->dataId, "x", attribute->amount);
  for (const auto& skill : hero.Skills()) text += engine::Str(" skill ", skill->dataId, ":", skill->level);
  for (const auto& buff : hero.Buffs()) text += engine::Str(" buff ", buff->id, " ", buff->GetKey(), ":", buff->level);
  text += engine::Str(" holds ", hero.EquipWeapons()->rightHand->dataId, ":", hero.EquipWeapons()->rightHand->level);
  return text;
}
std::string Private(const BasePlayerCharacterEntity& hero) {
  std::string text;
  for (const auto& item : hero.NonEquipItems())
    text += engine::Str(" item ", item->dataId, ":", item->level, "x", item->amount);
  for (const auto& usage : hero.SkillUsages()) text += engine::Str(" waits ", usage->dataId);
  for (const auto& summon : hero.Summons()) text += engine::Str(" summon ", summon->dataId, ":", summon->objectId);
  return text;
}

class CharacterNet : public testing::Test {
 protected:
  using Hero = BasePlayerCharacterEntity;

  // All programs must show the same hero, and only its owner's program what is in the bag.
  void ExpectTheSame(const char* when) {
    SCOPED_TRACE(when);
    net.Seconds(0.5);
    const std::string expected = net.host.Run([&] { return Public(hero); });
    for (size_t i = 0; i < net.clients.size(); ++i) {
      const Hero* seen = net.At(i, hero);
      ASSERT_TRUE(seen) << "client " << i;
      EXPECT_EQ(net.clients[i]->Run([&] { return Public(*seen); }), expected) << "client " << i;
      EXPECT_EQ(net.clients[i]->Run([&] { return Private(*seen); }),
                i == 0 ? net.host.Run([&] { return Private(hero); }) : "")
          << "client " << i;
    }
  }
  // Does something to the hero in its owner's program.
  template <class Work>
  void AsOwner(Work work) {
    net.clients[0]->Run([&] { work(*net.At(0, hero)); });
  }

  GameNet net{{.clients = 2, .line = {.delayMs = 20}, .prepare = MakeGame}};
  Hero& hero = net.Spawn<Hero>("Hero", 0, FillHero);
  Hero& watcher = net.Spawn<Hero>("Hero", 1);  // so that this client sees the hero
};

TEST_F(CharacterNet, IsTheSameForEverybody) {
  ExpectTheSame("spawned");
  EXPECT_EQ(hero.MaxHp(), 140);
  net.host.Run([&] {
    hero.SetTitle("Sir Aldric");
    hero.Attributes().Assign(
        {CharacterAttribute::Create(IdOf("Strength"), 1), CharacterAttribute::Create(IdOf("Strength"), 2)});
    hero.NonEquipItems().RemoveAt(0);
    hero.NonEquipItems().Add(CharacterItem::Create(IdOf("Sword"), 9));
    hero.SetLevel(4);
    hero.SetLevel(5);
    hero.SetCurrentHp(60);
    hero.SetEquipWeapons(std::make_shared<EquipWeapons>());
  });
  ExpectTheSame("changed in one frame");
  net.Join();
  ASSERT_TRUE(net.Until([&] { return net.ReadyPlayers() == 4; }));
  net.Spawn<Hero>("Hero", 2);
  ExpectTheSame("joined late");
}

TEST_F(CharacterNet, HidesFromAllButItsOwner) {
  ExpectTheSame("spawned");
  net.host.Run([&] { hero.ApplyBuff(IdOf("Hidden"), BuffType::StatusEffect, 1, {}); });
  net.Seconds(0.5);
  ASSERT_TRUE(net.At(0, hero));
  AsOwner([](const Hero& mine) { EXPECT_TRUE(mine.IsHide()); });
  EXPECT_FALSE(net.At(1, hero));
  net.Seconds(6);
  ExpectTheSame("out again");
}

TEST_F(CharacterNet, IsBlessedTheSameWay) {
  for (const int16_t level : {1, 3, 3}) {
    net.host.Run([&] { hero.ApplyBuff(IdOf("Blessed"), BuffType::StatusEffect, level, {}); });
    ExpectTheSame("blessed");
    EXPECT_EQ(hero.MaxHp(), 140 + 10 * (level - 1));
  }
  EXPECT_EQ(hero.Buffs().Count(), 1);
}

TEST_F(CharacterNet, RidesTheSameWay) {
  // Its player has just run up to it. The server has the hero a step behind.
  Wagon& wagon = net.Spawn<Wagon>("Wagon", GameNet::NOBODY, [](Wagon& made) {
    const float reach = GameInstance::Singleton()->conversationDistance + Hero::FIND_ENTITY_DISTANCE_BUFFER;
    made.transform->SetPosition({reach + 1, 0, 0});
  });
  net.Seconds(0.5);
  AsOwner([&](Hero& mine) { EXPECT_TRUE(mine.CallServerEnterVehicle(wagon.ObjectId())); });
  ExpectTheSame("driving");
  EXPECT_EQ(hero.passengingVehicle.Get().objectId, wagon.ObjectId());
  EXPECT_TRUE(net.At(0, wagon)->IsOwnerClient());
  EXPECT_FALSE(hero.Movement()->Enabled());
  net.host.Run([&] { wagon.transform->SetPosition({3, 0, 0}); });
  net.Seconds(0.1);
  EXPECT_EQ(hero.transform->Position(), Vector3(3, 0, 0));

  // Gets off and on again before the clients have heard of the first change.
  net.host.Run([&] {
    wagon.RemovePassenger(0);
    EXPECT_TRUE(hero.EnterVehicle(&wagon, 1));
    wagon.RemovePassenger(1);
    EXPECT_TRUE(hero.EnterVehicle(&wagon, 0));
  });
  ExpectTheSame("changed seats at once");
  net.Join();
  ASSERT_TRUE(net.Until([&] { return net.ReadyPlayers() == 4; }));
  net.Spawn<Hero>("Hero", 2);
  ExpectTheSame("seen riding by one who joins");

  const uint32_t cartId = wagon.ObjectId();
  AsOwner([](Hero& mine) { mine.CallServerExitVehicle(); });
  ExpectTheSame("off, and the wagon that was called is gone");
  EXPECT_FALSE(net.host.manager.Find(cartId));
  EXPECT_TRUE(hero.Movement()->Enabled());
}

TEST_F(CharacterNet, FallsOnUntilTheServerSeesItBelowTheMap) {
  for (engine::App* program : {&net.host.app, &net.clients[0]->app}) {
    const engine::App::Use use(*program);
    auto& map = program->assets.Create<MapInfo>("Cliff");
    map.deadY = -10;
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
  }
  ExpectTheSame("before");
  Hero& mine = *net.At(0, hero);
  mine.transform->SetPosition({0, -11, 0});
  net.Seconds(0.2);
  EXPECT_TRUE(mine.Movement()->Enabled());
  hero.transform->SetPosition({0, -11, 0});
  net.Seconds(0.2);
  EXPECT_TRUE(mine.IsDead());
  EXPECT_FALSE(mine.Movement()->Enabled());
}

TEST_F(CharacterNet, MountsWhatItCalls) {
  const auto mount = [&] {
    net.host.Run(
        [&] { hero.Mount(engine::App::Current().assets.Load<GameObject>("Wagon")->GetComponent<VehicleEntity>()); });
    return hero.passengingVehicle.Get().objectId;
  };
  const uint32_t first = mount();
  ASSERT_NE(first, 0u);
  ExpectTheSame("mounted");
  EXPECT_TRUE(net.clients[0]->manager.Find(first)->IsOwnerClient());
  EXPECT_EQ(mount(), first) << "not so soon";
  net.Seconds(1);
  EXPECT_NE(mount(), first);
  ExpectTheSame("mounted anew");
  EXPECT_FALSE(net.host.manager.Find(first)) << "a mount goes with its rider";
}

TEST_F(CharacterNet, StaysWhenItsVehicleEnds) {
  Wagon& wagon = net.Spawn<Wagon>("Wagon");
  net.host.Run([&] { EXPECT_TRUE(hero.EnterVehicle(&wagon, 1)); });
  ExpectTheSame("riding");
  net.host.Run([&] { wagon.NetworkDestroy(); });
  ExpectTheSame("on foot");
  Wagon& next = net.Spawn<Wagon>("Wagon");
  net.host.Run([&] { EXPECT_TRUE(hero.EnterVehicle(&next, 0)); });
}

TEST_F(CharacterNet, TellsWhereItLooksAndWhomItHasSelected) {
  ExpectTheSame("spawned");
  AsOwner([&](Hero& mine) {
    mine.SetPitch(90);
    mine.SetTargetEntity(net.At(0, watcher));
  });
  net.Seconds(0.5);
  for (const Hero* seen : {&hero, net.At(1, hero)}) {
    EXPECT_EQ(seen->Pitch(), 90);
    EXPECT_EQ(seen->targetEntityId.Get(), watcher.ObjectId());
  }
}

TEST_F(CharacterNet, VehiclesRideOnlyInWhatIsNearAndNeverInEachOther) {
  Wagon &wagon = net.Spawn<Wagon>("Wagon"), &ferry = net.Spawn<Wagon>("Wagon"), &farFerry = net.Spawn<Wagon>("Wagon");
  farFerry.transform->SetPosition({50, 0, 0});
  net.host.Run([&] { EXPECT_TRUE(hero.EnterVehicle(&wagon, 0)); });
  net.Seconds(0.5);
  const auto board = [&](const Wagon& onto) {
    net.clients[0]->Run([&] { EXPECT_TRUE(net.At(0, wagon)->CallServerEnterVehicle(onto.ObjectId())); });
    net.Seconds(0.5);
    return wagon.PassengingVehicleEntity() != nullptr;
  };
  EXPECT_FALSE(board(farFerry));
  EXPECT_TRUE(board(ferry));
  net.host.Run([&] {
    EXPECT_FALSE(ferry.EnterVehicle(&wagon, 1));
    EXPECT_FALSE(ferry.EnterVehicle(&ferry, 1));
  });
}

// Its player sees the wagon past the corner of a house. The server has the hero a step behind.
TEST_F(CharacterNet, ReachesRoundACorner) {
  const Wagon& wagon = net.Spawn<Wagon>("Wagon");
  wagon.transform->SetPosition({3, 0, 0});
  net.host.Run([&] {
    constexpr float HALF = 2;  // metres of the wall
    const GameInstance& game = *GameInstance::Singleton();
    engine::GameObject& wall = engine::CreateObject("Wall");
    wall.layer = game.buildingLayer;
    wall.AddComponent<engine::BoxCollider>().SetSize({0.1f, 4, 2 * HALF});
    wall.AddComponent<BuildingEntity>();
    for (const auto& [edge, reaches] : {std::pair(0.1f, true), {0.5f, false}}) {
      wall.transform.SetPosition({1.5f, 0, edge - HALF});
      EXPECT_EQ(game.gameplayRule->CanInteractEntity(hero, wagon.ObjectId()), reaches) << edge;
      EXPECT_EQ(IsVehicleBehindWall(hero, wagon), !reaches) << edge;
    }
  });
}

TEST_F(CharacterNet, OnlyItsOwnerMayAskAndOnlyForWhatIsThere) {
  Wagon &wagon = net.Spawn<Wagon>("Wagon"), &farWagon = net.Spawn<Wagon>("Wagon");
  farWagon.transform->SetPosition({50, 0, 0});
  net.Seconds(0.5);
  net.clients[1]->Run([&] { net.At(1, hero)->CallServerEnterVehicle(wagon.ObjectId()); });
  AsOwner([&](Hero& mine) {
    mine.CallServerEnterVehicle(12345);
    mine.CallServerEnterVehicle(mine.ObjectId());
    mine.CallServerEnterVehicleToSeat(wagon.ObjectId(), 200);
    mine.CallServerEnterVehicle(farWagon.ObjectId());
    mine.CallServerDropItem(0, -5);
  });
  net.Seconds(0.5);
  EXPECT_EQ(hero.passengingVehicle.Get().objectId, 0u);
  EXPECT_EQ(hero.NonEquipItems().Count(), 1);
}

}  // namespace
