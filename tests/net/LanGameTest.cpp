// The starter game with friends: programs that start as players start them, each with its own character and its own
// folder of saved games, on a line as slow as one likes.
#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

using StartType = DadEzuNetworkManager::GameStartType;
using Hero = BasePlayerCharacterEntity;

class LanGame : public testing::Test {
 protected:
  // A program whose home screen has been left with this character.
  struct Player {
    engine::App app;
    DadEzuNetworkManager* manager = nullptr;
    Player(const std::filesystem::path& data) : app({.assets = "assets", .data = data}) {}
    template <class Work>
    decltype(auto) Run(const Work& work) {
      const engine::App::Use use(app);
      return work();
    }
    Hero* Me() {
      return Run([] { return GameInstance::PlayingCharacterEntity().Get(); });
    }
  };

  Player& Start(const std::string& name) {
    players.push_back(std::make_unique<Player>(folder.path / name));
    Player& player = *players.back();
    player.Run([&] {
      player.app.scenes.LoadNow("init");
      player.manager = dynamic_cast<DadEzuNetworkManager*>(BaseGameNetworkManager::Singleton());
      player.manager->transportFactory = [this](const engine::TransportOptions& options) {
        return network.MakeTransport(options);
      };
      GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
    });
    Until([&] { return player.Run([] { return !GameInstance::PlayerCharacters().Empty(); }); });
    return player;
  }
  void Play(
      Player& player, StartType type, const std::string& name,
      const std::function<void(PlayerCharacterData&)>& change = [](auto&) {}) {
    player.Run([&] {
      std::shared_ptr<PlayerCharacterData> character;
      for (const auto& saved : GameInstance::Singleton()->saveSystem->LoadCharacters())
        if (saved->CharacterName() == name) character = saved;
      if (!character) {
        character = std::make_shared<PlayerCharacterData>();
        character->SetId(name);
        PlayerCharacterDataExtension::SetNewPlayerCharacterData(
            *character, name, engine::App::Current().assets.Load<PlayerCharacter>("data/classes/Warrior")->DataId(),
            static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
      }
      change(*character);
      player.manager->selectedCharacter = character;
      player.manager->startType = type;
      player.manager->networkAddress = "localhost";
      player.manager->StartGame();
    });
  }

  void Frame() {
    network.Advance(1.0 / 60);
    for (const auto& player : players) player->app.Step(1.0 / 60);
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) {
      if (holds()) return true;
      Frame();
    }
    return holds();
  }

  TestFolder folder;
  engine::LoopbackNetwork network;
  std::vector<std::unique_ptr<Player>> players;
};

}  // namespace

TEST_F(LanGame, IsHostedFoundAndPlayedTogether) {
  Player& host = Start("Rowan");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  EXPECT_EQ(host.Me()->CharacterName(), "Rowan");

  Player& guest = Start("Maud");
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  EXPECT_EQ(guest.Me()->CharacterName(), "Maud");
  EXPECT_TRUE(Until([&] { return host.manager->Find<Hero>(guest.Me()->ObjectId()) != nullptr; }));
}

// A house with a door, and a fire beside it, built from the starter game's items as a player does: a preview shows
// where each fits.
TEST_F(LanGame, WhatIsBuiltStandsThereNextTime) {
  Player* host = &Start("Rowan");
  Play(*host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host->Me() != nullptr; }));
  const auto standing = [&] {
    return host->Run([] { return GameInstance::ServerBuildingHandlers()->GetBuildings(); });
  };
  const auto build = [&](const std::string& name, const Vector3& beside, BuildingEntity* socketOf) -> BuildingEntity* {
    Hero& hero = *host->Me();
    BuildingEntity* preview = host->Run([&] {
      BaseItem& item = *engine::App::Current().assets.Load<BaseItem>("data/items/" + name);
      hero.NonEquipItems().Add(CharacterItem::Create(item));
      const auto& prefab = *dynamic_cast<BuildingItem&>(item).BuildingEntity();
      BuildingEntity& made = engine::Instantiate(prefab, {.position = hero.transform->Position() + beside});
      made.SetupAsBuildMode(hero);
      made.hitSurface = true;
      if (socketOf)
        for (BuildingArea* area : socketOf->gameObject->GetComponentsInChildren<BuildingArea>())
          if (std::ranges::count(made.buildingTypes, area->buildingType)) made.buildingArea = area;
      return &made;
    });
    for (int i = 0; i < 10; ++i) Frame();
    const size_t before = standing().size();
    host->Run([&] {
      EXPECT_TRUE(preview->CanBuild()) << name;
      EXPECT_TRUE(hero.Building().CallServerConstructBuilding(
          static_cast<int16_t>(hero.NonEquipItems().Count() - 1), preview->Position(), preview->Rotation(),
          preview->buildingArea ? preview->buildingArea->GetEntityObjectId() : 0));
      engine::Destroy(*preview->gameObject);
    });
    EXPECT_TRUE(Until([&] { return standing().size() > before; })) << name;
    return standing().empty() ? nullptr : standing().back();
  };
  BuildingEntity* const floor = build("Floor", {0, 0.2f, 3}, nullptr);
  BuildingEntity* const doorway = build("Doorway", {}, floor);
  auto* const door = dynamic_cast<DoorEntity*>(build("Door", {}, doorway));
  auto* const fire = dynamic_cast<CampFireEntity*>(build("CampfireKit", {2, 0.1f, 0}, nullptr));
  ASSERT_TRUE(door && fire);
  host->Run([&] {
    const BaseItem& wood = *engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    GameInstance::ServerStorageHandlers()->GetStorageItems(fire->StorageId()).Add(CharacterItem::Create(wood, 1, 5));
    PlayerCharacterBuildingComponent& hands = host->Me()->Building();
    EXPECT_TRUE(hands.CallServerSetBuildingPassword(door->ObjectId(), "Moon"));
    EXPECT_TRUE(hands.CallServerTurnOnCampFire(fire->ObjectId()));
  });
  const auto describe = [&] {
    return host->Run([&] {
      std::string all;
      for (const BuildingEntity* each : standing()) {
        const Vector3 at = each->Position();
        all += engine::Str(each->Title(), " ", each->Id(), " on ", each->ParentId(), " at ", engine::RoundToInt(at.x),
                           " ", engine::RoundToInt(at.z), " ", each->LockPassword(), each->IsLocked() ? " locked" : "",
                           each->ExtraData().starts_with("255:") ? " burning\n" : "\n");
      }
      return all;
    });
  };
  EXPECT_TRUE(Until([&] { return fire->IsTurnOn() && door->IsLocked(); }));
  for (int i = 0; i < 180; ++i) Frame();
  const std::string built = describe();

  players.clear();
  host = &Start("Rowan");
  Play(*host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host->Me() != nullptr; }));
  EXPECT_EQ(describe(), built);
  EXPECT_NE(built.find(" Moon locked"), std::string::npos) << built;
  EXPECT_NE(built.find(" burning"), std::string::npos) << built;
}

// Through the portals to the second map and back, and through the castle's gate: the host goes, everybody follows, and
// nobody loses a thing.
TEST_F(LanGame, GoesThroughPortalsTogether) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));

  // As the host has them.
  const auto of = [&](Player& player) {
    return player.Me() ? host.manager->Find<Hero>(player.Me()->ObjectId()) : nullptr;
  };
  const auto belongings = [&](const Hero& hero) {
    std::string all = engine::Str(hero.Gold(), " gold, ", hero.Quests().Count(), " quests");
    for (const CharacterItemPtr& item : hero.NonEquipItems().Items())
      if (item->amount > 0) all += engine::Str(", ", item->amount, " ", item->GetItem()->Id());
    return all;
  };
  const auto mapOf = [](Player& player) {
    return player.Run([] {
      const BaseMapInfo* map = BaseGameNetworkManager::CurrentMapInfo();
      return map ? map->Id() : std::string();
    });
  };
  host.Run([&] {
    of(host)->SetGold(1234);
    of(guest)->SetGold(77);
    of(guest)->AcceptQuest(engine::App::Current().assets.Load<Quest>("data/quests/HerbsForNan")->DataId());
    const BaseItem& potion = *engine::App::Current().assets.Load<BaseItem>("data/items/RedPotion");
    CharacterDataExtension::IncreaseItems(*of(guest), CharacterItem::Create(potion, 1, 7));
  });
  const std::string hosts = belongings(*of(host)), guests = belongings(*of(guest));

  const struct {
    const char* map;
    Vector3 portal, arrival;
  } ways[] = {{"Lanternfen", {2, 0, -36}, {0, 0, -50}},
              {"Willowmere", {0, 0, -56}, {2, 0, -32}},
              {"Neverfell", {-16, 0.4f, -34}, {0, 0, -20}},
              {"Willowmere", {0, 0, -24.5f}, {-14, 0.4f, -30.5f}}};
  for (const auto& [map, portal, arrival] : ways) {
    SCOPED_TRACE(map);
    host.Run([&] {
      Hero& hero = *of(host);
      hero.Teleport(portal, hero.transform->Rotation());
    });
    if (std::string_view(map) == "Neverfell") {  // its gate waits to be asked
      for (int i = 0; i < 30; ++i) Frame();
      host.Run([&] {
        for (WarpPortalEntity* gate : engine::App::Current().scenes.FindAll<WarpPortalEntity>())
          if (gate->warpToMapInfo && gate->warpToMapInfo->Id() == "Neverfell")
            host.Me()->CallServerEnterWarp(gate->ObjectId());
      });
    }
    ASSERT_TRUE(Until([&] {
      return mapOf(host) == map && mapOf(guest) == map && of(host) && of(guest) &&
             guest.manager->Find<Hero>(host.Me()->ObjectId());
    }));
    for (Player* player : {&host, &guest}) {
      const Vector3 at = of(*player)->transform->Position();
      EXPECT_LT((Vector3{at.x, 0, at.z} - Vector3{arrival.x, 0, arrival.z}).Magnitude(), 1) << at.x << " " << at.z;
    }
    EXPECT_EQ(belongings(*of(host)), hosts);
    EXPECT_EQ(belongings(*of(guest)), guests);
  }
}

TEST_F(LanGame, IsKeptWhenItEnds) {
  Player& host = Start("Rowan");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Player& guest = Start("Maud");
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  host.Run([&] {
    host.Me()->SetGold(111);
    host.manager->Find<Hero>(guest.Me()->ObjectId())->SetGold(222);
  });
  Until([] { return false; }, 0.5);
  guest.Run([&] { guest.manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return host.manager->Players().size() == 1; }));
  host.Run([&] { host.manager->StopHost(); });
  Until([] { return false; }, 0.5);

  Play(host, StartType::SinglePlayer, "Rowan");
  Play(guest, StartType::SinglePlayer, "Maud");
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me(); }));
  EXPECT_EQ(host.Me()->Gold(), 111);
  EXPECT_EQ(guest.Me()->Gold(), 222);
}

// His character is what his program says; what it costs the others is not.
TEST_F(LanGame, AGuestIsNoBurden) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(guest, StartType::Client, "Maud", [](PlayerCharacterData& maud) {
    const int32_t call = engine::App::Current().assets.Load<Skill>("data/skills/CallWolf")->DataId();
    for (int i = 0; i < 255; ++i) {
      const CharacterSummonPtr wolf = CharacterSummon::Create(SummonType::Skill, call);
      wolf->summonRemainsDuration = 100;
      wolf->currentHp = wolf->level = 1;
      maud.Summons().Add(wolf);
    }
  });
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  host.Run([&] {
    const Hero& maud = *host.manager->Find<Hero>(guest.Me()->ObjectId());
    EXPECT_EQ(maud.Summons().Count(), 1) << "wolves";
    EXPECT_EQ(maud.userLevel, 0) << "a game master";
  });
  const auto stored = [&] {
    return host.Run(
        [] { return GameInstance::ServerStorageHandlers()->GetAllStorageItems().Has({StorageType::Player, "Maud"}); });
  };
  EXPECT_TRUE(stored());
  guest.Run([&] { guest.manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return !stored(); }, 2)) << "what she has stored stays for ever";
}
