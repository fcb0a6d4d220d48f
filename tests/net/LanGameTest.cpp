// Playing the starter game with friends.
#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "entities/Burden.h"
#include "gamedata/BaseItem.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "inventory/SaveData.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientHandlers.h"
#include "net/manager/NetworkSetting.h"
#include "net/messages/GameMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "net/social/SocialSystemSetting.h"
#include "server/DadEzuServerGuildMessageHandlers.h"
#include "tests/net/LanPlayers.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/UIChatHandler.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/WarpPortalEntity.h"

using namespace Kalvora;

namespace {

class LanGame : public LanPlayers {};

}  // namespace

TEST_F(LanGame, IsHostedFoundAndPlayedTogether) {
  Player& host = Start("Rowan");
  std::vector<float> progress;
  host.manager->onSpawnEntitiesProgress.Add(nullptr,
                                            [&](const std::string&, bool, float done) { progress.push_back(done); });
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  EXPECT_EQ(host.Me()->CharacterName(), "Rowan");
  EXPECT_TRUE(std::ranges::is_sorted(progress));
  for (const float stage : {0.25f, 0.5f, 0.75f, 0.875f, 1.0f})
    EXPECT_TRUE(std::ranges::count(progress, stage)) << stage;

  Player& guest = Start("Maud");
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  EXPECT_EQ(guest.Me()->CharacterName(), "Maud");
  const Hero* seen = nullptr;
  ASSERT_TRUE(Until([&] { return (seen = host.manager->Find<Hero>(guest.Me()->ObjectId())) != nullptr; }));
  EXPECT_GT(Distance(seen->transform->Position(), host.Me()->transform->Position()), 0.8f) << "one beside the other";
}

// A house with a door, and a fire beside it, built from the starter game's items as a player does: a preview shows
// where each fits.
TEST_F(LanGame, WhatIsBuiltStandsThereNextTime) {
  Player* host = &Start("Rowan");
  Play(*host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host->Me() != nullptr; }));
  host->Run([&] { host->Me()->Teleport({12, 0, 30}, {}); });  // out of the village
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

// Under a floor at the height of her neck she couldn't take a step.
TEST_F(LanGame, NobodyIsBuiltInWhileHeIsAway) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  const auto comes = [&] {
    Play(maud, StartType::Client, "Maud");
    return Until([&] { return maud.Me() != nullptr; });
  };
  const auto place = [&] { return host.manager->Find<Hero>(maud.Me()->ObjectId())->transform->Position(); };
  ASSERT_TRUE(comes());
  host.Run([&] {
    host.Me()->Teleport({16, 0, 31}, {});
    host.manager->Find<Hero>(maud.Me()->ObjectId())->Teleport({16, 0, 34}, {});
  });
  Seconds(1);
  const Vector3 before = place();
  maud.Run([&] { maud.manager->StopClient(); });
  Seconds(0.5);
  host.Run([&] {
    CharacterItemList& carried = host.Me()->NonEquipItems();
    carried.Add(CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/items/Floor")));
    host.Me()->Building().CallServerConstructBuilding(static_cast<int16_t>(carried.Count() - 1),
                                                      before + Vector3{0, 1.5f, 0}, {}, 0);
  });
  Seconds(0.5);
  ASSERT_EQ(host.Run([] { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); }), 1u);
  ASSERT_TRUE(comes());
  const Vector3 way = place() - before;
  EXPECT_GT(std::max(std::abs(way.x), std::abs(way.z)), 1.5f) << "she is still below it";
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
      EXPECT_LT((Vector3{at.x, 0, at.z} - Vector3{arrival.x, 0, arrival.z}).Magnitude(), 2) << at.x << " " << at.z;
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
  Seconds(0.5);
  guest.Run([&] { guest.manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return host.manager->Players().size() == 1; }));
  host.Run([&] { host.manager->StopHost(); });
  Seconds(0.5);

  Play(host, StartType::SinglePlayer, "Rowan");  // from its file
  guest.Run([&] {                                // and as it was left
    guest.manager->startType = StartType::SinglePlayer;
    guest.manager->StartGame();
  });
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me(); }));
  EXPECT_EQ(host.Me()->Gold(), 111);
  EXPECT_EQ(guest.Me()->Gold(), 222);

  // Another one plays on, though nobody has left; and the map he was on is no longer in the game.
  host.Run([&] {
    const auto ada = std::make_shared<PlayerCharacterData>();
    PlayerCharacterDataExtension::CloneTo(*host.manager->selectedCharacter, *ada);
    ada->SetId("Ada");
    ada->SetCurrentMapName("Atlantis");
    host.manager->selectedCharacter = ada;
    host.manager->StartGame();
  });
  ASSERT_TRUE(Until([&] { return host.Me() && host.Me()->Id() == "Ada"; }));
  host.Run([&] { EXPECT_EQ(host.Me()->CurrentMapName(), "Willowmere"); });
}

// Whatever they have earned since they were saved last, also when a window is shut in the middle of the game.
TEST_F(LanGame, IsKeptWhenAWindowIsShut) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  for (Player* player : {&host, &guest}) player->manager->autoSaveDuration = 1000;
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  Seconds(0.5);
  host.Run([&] {
    host.Me()->SetGold(111);
    host.manager->Find<Hero>(guest.Me()->ObjectId())->SetGold(222);
  });
  Seconds(0.5);
  host.Run([&] { host.app.Quit(); });
  players.erase(players.begin());
  EXPECT_TRUE(Until([&] { return !guest.manager->IsClient(); }));
  players.clear();

  for (const auto& [name, gold] : {std::pair("Rowan", 111), {"Maud", 222}})
    Start(name).Run([&] { EXPECT_EQ(GameInstance::Singleton()->saveSystem->LoadCharacters().at(0)->Gold(), gold); });
}

// Or the one that was forgotten would save over what the other has earned.
TEST_F(LanGame, TwoWindowsDontSaveOneCharacter) {
  Player &first = Start("Rowan"), &second = Start("Rowan");
  const auto earn = [&](Player& player, int32_t gold) {
    player.Run([&] { player.Me()->SetGold(gold); });
    Seconds(3);
    return player.Run([] { return !UISceneGlobal::IsDialogVisible(); });
  };
  Play(first, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return first.Me() != nullptr; }));
  EXPECT_TRUE(earn(first, 50));
  for (const StartType type : {StartType::Host, StartType::Client}) {  // neither can he, who hosts already
    Play(second, type, "Rowan");
    EXPECT_TRUE(Until([&] { return !second.manager->IsClient(); }));
    EXPECT_TRUE(earn(first, 60)) << "it is saved no more";
  }
  second.Run([] { UISceneGlobal::Singleton()->uiMessageDialog->Hide(); });
  Play(second, StartType::SinglePlayer, "Rowan");
  ASSERT_TRUE(Until([&] { return second.Me() != nullptr; }));
  EXPECT_TRUE(earn(second, 77));
  EXPECT_FALSE(earn(first, 51)) << "he is told";

  first.Run([&] {
    first.manager->StopHost();
    first.manager->selectedCharacter = GameInstance::Singleton()->saveSystem->LoadCharacters().at(0);
  });
  EXPECT_EQ(first.manager->selectedCharacter->Gold(), 77);
  earn(second, 99);
  first.Run([&] { first.manager->StartGame(); });
  ASSERT_TRUE(Until([&] { return first.Me() != nullptr; }));
  EXPECT_EQ(first.Me()->Gold(), 99) << "he was chosen before the other window had earned it";
}

// His horse and his pet: who comes later sees them as well, and they follow through a portal.
TEST_F(LanGame, ShowsWhoComesLateWhatOthersSeeAndTakesItAlong) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  const auto use = [&](const std::string& name) {
    host.Run([&] {
      const BaseItem& item = *engine::App::Current().assets.Load<BaseItem>("data/items/" + name);
      CharacterItemList& bag = host.Me()->NonEquipItems();
      CharacterDataExtension::IncreaseItems(*host.Me(), CharacterItem::Create(item));
      for (int i = 0; i < bag.Count(); ++i)
        if (bag[i]->dataId == item.DataId()) return (void)host.Me()->CallServerUseItem(static_cast<int16_t>(i));
    });
    Seconds(1);
  };
  use("SlimeBell");
  use("HorseWhistle");

  // What a program knows of him.
  const auto seen = [&](Player& player) {
    return player.Run([&]() -> std::string {
      const Hero* rowan = host.Me() ? player.manager->Find<Hero>(host.Me()->ObjectId()) : nullptr;
      if (!rowan) return "nobody";
      std::string all = engine::Str(rowan->CharacterName(), " rides ", rowan->MountDataId());
      for (const engine::NetworkObject* object : player.manager->SpawnedObjects())
        if (const auto* pet = object->gameObject->GetComponent<BaseMonsterCharacterEntity>(); pet && pet->IsSummoned())
          all += engine::Str(", ", pet->Summoner() == rowan ? "his " : "no one's ", pet->EntityTitle(), " of level ",
                             pet->Level(), " with ", pet->CurrentHp(), " hp");
      return all;
    });
  };
  const std::string before = seen(host);
  EXPECT_NE(before.find(", his "), std::string::npos) << before;
  EXPECT_EQ(before.find(" rides 0"), std::string::npos) << before;
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  EXPECT_TRUE(Until([&] { return seen(guest) == before; }, 3)) << seen(guest);

  host.Run([] {
    GameInstance::ClientChatHandlers()->SendChatMessage({.channel = ChatChannel::Local, .message = "/warp Lanternfen"});
  });
  ASSERT_TRUE(Until([&] { return !host.Me(); }));
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me() && seen(guest) != "nobody"; }));
  EXPECT_TRUE(Until([&] { return seen(host) == before; }, 3)) << seen(host);
  EXPECT_TRUE(Until([&] { return seen(guest) == before; }, 3)) << seen(guest);
}

// Who dies on another map than he comes back to takes everybody there.
TEST_F(LanGame, ComesBackToLifeOnAnotherMap) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  host.manager->enableGmCommands = DadEzuNetworkManager::EnableGmCommandType::HostOnly;
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  host.Run([&] { host.manager->WarpCharacter(*host.Me(), "Lanternfen", {0, 0, -50}, false, {}); });
  ASSERT_TRUE(Until([&] { return !host.Me(); }));
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me() && host.manager->Find<Hero>(guest.Me()->ObjectId()); }));
  EXPECT_EQ(host.Me()->CurrentMapName(), "Lanternfen");
  host.Run([&] {
    Hero& maud = *host.manager->Find<Hero>(guest.Me()->ObjectId());
    maud.Teleport({0, -40, 0}, {});  // she has fallen out of the world
    maud.SetCurrentHp(0);
    maud.Killed(maud.GetInfo());
    GameInstance::ServerCharacterHandlers()->Respawn(0, maud);
    EXPECT_LT(Distance(maud.transform->Position(), BaseGameNetworkManager::CurrentMapInfo()->StartPosition()), 5)
        << "she can't go home without him, and would fall again and again";
  });
  host.Run([&] {
    for (Player* player : {&guest, &host}) {
      Hero& hero = *host.manager->Find<Hero>(player->Me()->ObjectId());
      hero.SetCurrentHp(0);
      hero.Killed(hero.GetInfo());
    }
    GameInstance::ServerCharacterHandlers()->Respawn(0, *host.Me());
  });
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me() && host.manager->Find<Hero>(guest.Me()->ObjectId()); }));
  Seconds(2);
  host.Run([&] {
    EXPECT_EQ(host.Me()->CurrentMapName(), "Willowmere");
    EXPECT_EQ(host.Me()->userLevel, 1);
    EXPECT_EQ(host.manager->Find<Hero>(guest.Me()->ObjectId())->userLevel, 0);
  });
  EXPECT_GT(host.Me()->CurrentHp(), 0);
  EXPECT_EQ(guest.Me()->CurrentHp(), 0);
}

// What was built there would be lost if it were played without.
TEST_F(LanGame, EndsWhenItsWorldCantBeLoaded) {
  class Broken : public DefaultGameSaveSystem {
    engine::Task<> PreSpawnEntities(const IPlayerCharacterData*, StorageItemsMap&) override {
      co_await engine::NextFrame();
      throw std::runtime_error("the disk is gone");
    }
  } broken;
  Player& host = Start("Rowan");
  host.Run([&] { GameInstance::Singleton()->saveSystem = &broken; });
  Play(host, StartType::Host, "Rowan");
  EXPECT_TRUE(host.manager->IsServer());
  EXPECT_TRUE(Until([&] { return !host.manager->IsServer(); }, 5));
  EXPECT_FALSE(host.Me());
}

// What a guest puts away on the host's map is his own: on the next map, and when he plays alone.
TEST_F(LanGame, AGuestFindsWhatHePutAway) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  Play(guest, StartType::Client, "Maud");  // comes before the map is ready
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me(); }));
  const auto putAway = [&](int16_t amount) {
    guest.Run([&] {
      Hero& maud = *guest.Me();
      engine::NetworkLink& line = guest.manager->client;
      (void)line.Ask(engine::SERVER_CONNECTION, GameNetworkingConsts::OPEN_STORAGE,
                     {.storageType = StorageType::Player});
      for (int16_t i = 0; i < maud.NonEquipItems().Count(); ++i)
        if (const BaseItem* item = maud.NonEquipItems()[i]->GetItem(); item && item->Id() == "Wood")
          (void)line.Ask(engine::SERVER_CONNECTION, GameNetworkingConsts::MOVE_ITEM_TO_STORAGE,
                         {.storageType = StorageType::Player,
                          .storageOwnerId = "Maud",
                          .inventoryItemIndex = i,
                          .inventoryItemAmount = amount,
                          .storageItemIndex = -1,
                          .inventoryType = InventoryType::NonEquipItems});
    });
    Seconds(0.5);
  };
  const auto wood = [](const auto& items) {
    int sum = 0;
    for (const CharacterItemPtr& item : items)
      if (const BaseItem* kind = item->GetItem(); kind && kind->Id() == "Wood") sum += item->amount;
    return sum;
  };
  // In the bag and in the storage, as her server has them.
  const auto has = [&](Player& server) {
    return server.Run([&] {
      const auto& storages = GameInstance::ServerStorageHandlers()->GetAllStorageItems();
      const CharacterItemList* stored = storages.Find({StorageType::Player, "Maud"});
      const Hero* maud = server.manager->Find<Hero>(guest.Me()->ObjectId());
      return std::pair(wood(maud->NonEquipItems().Items()), stored ? wood(stored->Items()) : 0);
    });
  };
  host.Run([&] {
    const BaseItem& kind = *engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    CharacterDataExtension::IncreaseItems(*host.manager->Find<Hero>(guest.Me()->ObjectId()),
                                          CharacterItem::Create(kind, 1, 10));
  });
  Seconds(0.5);
  const int all = has(host).first;
  putAway(4);
  EXPECT_EQ(has(host), std::pair(all - 4, 4));

  host.Run([&] { host.manager->WarpCharacter(*host.Me(), "Lanternfen", {0, 0, -50}, false, {}); });
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me() && host.manager->Find<Hero>(guest.Me()->ObjectId()); }));
  EXPECT_EQ(has(host), std::pair(all - 4, 4));
  putAway(1);
  EXPECT_EQ(has(host), std::pair(all - 5, 5));

  guest.Run([&] { guest.manager->StopClient(); });
  Seconds(0.5);
  Play(guest, StartType::SinglePlayer, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  EXPECT_EQ(has(guest), std::pair(all - 5, 5));
}

// His character is what his program says; what it costs the others is not.
TEST_F(LanGame, AGuestIsNoBurden) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(guest, StartType::Client, "Far Maud", [](PlayerCharacterData& maud) { maud.SetCurrentPosition({3e38f, 0, 0}); });
  Until([&] { return guest.Me() || !guest.manager->IsClient(); }, 10);
  EXPECT_FALSE(guest.Me());
  Play(guest, StartType::Client, "Odd Maud", [](PlayerCharacterData& maud) { maud.SetDataId(5); });  // an unknown class
  Until([&] { return guest.Me() || !guest.manager->IsClient(); }, 10);
  EXPECT_FALSE(guest.Me());
  Play(guest, StartType::Client, "Maud", [](PlayerCharacterData& maud) {
    SummonBuffsSaveData ofWolves;
    const int32_t call = engine::App::Current().assets.Load<Skill>("data/skills/CallWolf")->DataId();
    const int32_t run = engine::App::Current().assets.Load<Skill>("data/skills/FleetFeet")->DataId();
    const auto* boots = engine::App::Current().assets.Load<ArmorItem>("data/items/WayfarerFeet");
    const CharacterItemPtr stale =
        CharacterItem::Create(*engine::App::Current().assets.Load<PotionItem>("data/items/RedPotion"), -1);
    stale->lockRemainsDuration = 1e9f;
    const CharacterItemPtr musket =
        CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/items/ThunderMusket"));
    musket->ammo = -30'000;
    maud.NonEquipItems().Assign({stale, musket});
    for (int i = 0; i < 3000; ++i) maud.NonEquipItems().Add(std::make_shared<CharacterItem>());
    for (int32_t unknown = 1; unknown <= 3000; ++unknown) maud.Skills().Add(CharacterSkill::Create(unknown));
    for (const int32_t unknown : {1, 2}) {
      const CharacterBuffPtr fromHome = CharacterBuff::Create(BuffType::SkillBuff, unknown, 1);
      fromHome->buffRemainsDuration = 100;
      maud.Buffs().Add(fromHome);
    }
    for (int i = 0; i < 255; ++i) {
      const CharacterSummonPtr wolf = CharacterSummon::Create(SummonType::Skill, call);
      wolf->summonRemainsDuration = 100;
      wolf->currentHp = wolf->level = 1;
      maud.Summons().Add(wolf);
      const CharacterBuffPtr speed = CharacterBuff::Create(BuffType::SkillBuff, run, 1);
      speed->buffRemainsDuration = 100;
      maud.Buffs().Add(speed);
      ofWolves.summonBuffs.push_back(std::make_shared<CharacterBuff>(*speed));
      ofWolves.summonBuffs.back()->id = engine::Str("0_", i);
      const auto hands = std::make_shared<EquipWeapons>();
      hands->leftHand = CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/items/PotLid"));
      hands->leftHand->sockets.assign(255, 1);
      maud.SelectableWeaponSets().Add(hands);
      const CharacterItemPtr pair = CharacterItem::Create(*boots);
      pair->equipSlotIndex = static_cast<uint8_t>(i);
      maud.EquipItems().Add(pair);
      maud.Quests().Add(CharacterQuest::Create(*engine::App::Current().assets.Load<Quest>("data/quests/HerbsForNan")));
    }
    ofWolves.SavePersistentData(maud.Id());
  });
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  host.Run([&] {
    const Hero& maud = *host.manager->Find<Hero>(guest.Me()->ObjectId());
    EXPECT_EQ(maud.Summons().Count(), 1) << "wolves";
    EXPECT_EQ(maud.Quests().Count(), 1);
    EXPECT_EQ(maud.Buffs().Count(), 3) << "her speed, and what only her own game knows";
    EXPECT_LT(maud.Skills().Count(), 200);
    EXPECT_LT(maud.EquipItems().Count(), 10);
    const auto* wolf = engine::Cast<BaseCharacterEntity>(BaseGameEntity::FindByObjectId(maud.Summons()[0]->objectId));
    EXPECT_EQ(wolf ? wolf->Buffs().Count() : 0, 1);
    EXPECT_EQ(maud.SelectableWeaponSets().Count(), GameInstance::Singleton()->maxEquipWeaponSet);
    const CharacterItemList& bag = maud.NonEquipItems();
    EXPECT_LT(bag.Count(), 600);
    const auto isLid = [](const CharacterItemPtr& item) { return item->GetShieldItem() && item->sockets.size() < 100; };
    EXPECT_GT(std::ranges::count_if(bag, isLid), 250) << "what she can't hold is lost";
    const CharacterItem& potion = *maud.NonEquipItems()[0];  // which others may get
    EXPECT_TRUE(potion.level == 1 && potion.lockRemainsDuration < 1000);
    EXPECT_EQ(maud.NonEquipItems()[1]->ammo, 0);
  });
  const auto stored = [&] {
    return host.Run(
        [] { return GameInstance::ServerStorageHandlers()->GetAllStorageItems().Has({StorageType::Player, "Maud"}); });
  };
  EXPECT_TRUE(stored());
  guest.Run([&] { guest.manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return !stored(); }, 2)) << "what she has stored stays for ever";
}

// A character's id is no secret: everybody who has played with it knows it. What only its own player has counts.
TEST_F(LanGame, NobodyComesAsAFriendWhoIsAway) {
  const engine::LogCapture log;
  Player* host = &Start("Rowan");
  Player& guest = Start("Maud");
  const auto visit = [&](Player& who, const char* character) {
    Play(who, StartType::Client, character);
    Until([&] { return who.Me() || !who.manager->IsClient(); }, 10);
    const bool isIn = who.Me() != nullptr;
    who.Run([&] { who.manager->StopClient(); });
    Until([&] { return host->manager->Players().size() == 1; });
    return isIn;
  };
  Play(*host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host->Me() != nullptr; }));
  EXPECT_TRUE(visit(guest, "Maud"));

  Player& thief = Start("Thief");
  EXPECT_FALSE(visit(thief, "Maud"));
  EXPECT_NE(thief.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); }).find("somebody else"),
            std::string::npos);
  EXPECT_FALSE(visit(thief, "Rowan")) << "nor as the host";
  EXPECT_TRUE(visit(thief, "Thief"));

  host->Run([&] { host->manager->StopHost(); });
  Play(*host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host->Me() != nullptr; }));
  EXPECT_FALSE(visit(thief, "Maud")) << "the host has forgotten her";
  EXPECT_TRUE(visit(guest, "Maud"));
  const std::string secret =
      guest.Run([&] { return PlayerCharacterDataExtension::SecretOf(*guest.manager->selectedCharacter); });
  EXPECT_EQ(secret.size(), 64u);
  EXPECT_FALSE(log.Has(secret));
}

// Whoever has played with her knows her id. Nobody can take it to a game where she hasn't been yet, and keep it.
TEST_F(LanGame, ACharactersIdIsItsPlayers) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud"), &thief = Start("Thief");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  const std::string id = maud.Run([] { return PlayerCharacterDataExtension::NewCharacterId(); });
  const auto comes = [&](Player& who) {
    Play(who, StartType::Client, "Maud", [&](PlayerCharacterData& character) { character.SetId(id); });
    Until([&] { return who.Me() || !who.manager->IsClient(); }, 10);
    return who.Me() != nullptr;
  };
  EXPECT_EQ(id.size(), 12u);
  EXPECT_TRUE(comes(thief)) << "nobody here knows her";
  EXPECT_TRUE(comes(maud));
  EXPECT_TRUE(Until([&] { return !thief.Me(); }, 2));
  EXPECT_FALSE(comes(thief));
  EXPECT_TRUE(maud.Me());
}

namespace {

// Calls itself a host, and asks its guest what another host asks: so it can enter there with her answer.
struct Relay : engine::Object {
  static constexpr uint32_t ENTER_GAME = engine::NetworkLink::FIRST_ENGINE_REQUEST;
  engine::NetworkLink toHost, toGuest;
  ProveCharacterMessage question;
  std::vector<uint8_t> answer;

  Relay() {
    toHost.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, this, &Relay::HearQuestion);
    toGuest.onConnected.Add(this, [this](engine::ConnectionId guest) {
      toGuest.SendFrame({&guest, 1}, engine::frame::SCENE, engine::Delivery::ReliableOrdered, 0,
                        [](ByteWriter& writer) { writer.WritePackedUInt(1), writer.Write("Lanternfen"); });
      toGuest.Send(guest, GameNetworkingConsts::PROVE_CHARACTER, question);
      for (uint32_t serial = 1; serial < 9; ++serial) Welcome(guest, serial);  // in the same breath
    });
    toGuest.OnRequest(ENTER_GAME, this, &Relay::HearAnswer);
  }
  void HearQuestion(const engine::MessageHandlerData&, const ProveCharacterMessage& message) { question = message; }
  void HearAnswer(const engine::RequestHandlerData& data, const engine::EmptyMessage&,
                  const engine::RequestResult<engine::EnterGameResponse>&) {
    const auto bytes = data.reader.ReadBytes(data.reader.Left());
    answer.assign(bytes.begin(), bytes.end());
    for (uint32_t serial = 1; serial < 9; ++serial) Welcome(data.connection, serial);
  }
  void Welcome(engine::ConnectionId guest, uint32_t serial) {
    toGuest.SendFrame(
        {&guest, 1}, engine::frame::RESPONSE, engine::Delivery::ReliableOrdered, 0, [&](ByteWriter& writer) {
          writer.WritePackedUInt(serial);
          writer.Write(engine::AckCode::Success);
          engine::EnterGameResponse response{.connection = 1, .sceneName = "Lanternfen", .sceneNumber = 1};
          engine::WriteWire(writer, response);
        });
  }
};

}  // namespace

TEST_F(LanGame, AHostCantGoElsewhereAsHisGuest) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  const auto port = static_cast<int32_t>(host.manager->networkPort);
  maud.Run([&] { GameInstance::Singleton()->networkSetting->networkPort = port + 1; });
  TestApp app;
  const engine::App::Use use(app);
  const auto until = [&](const std::function<bool()>& holds) {
    for (int frames = 0; frames < 300 && !holds(); ++frames) {
      app.Step(1.0 / 60);
      Frame();
    }
    return holds();
  };
  for (const bool isInOneBreath : {false, true}) {
    SCOPED_TRACE(isInOneBreath);
    Relay relay;
    relay.toHost.StartClient(network.MakeTransport(), "a dark house", port);
    ASSERT_TRUE(until([&] { return !relay.question.question.empty(); }));
    ASSERT_TRUE(relay.toGuest.StartServer(network.MakeTransport(), port + 1, 1));
    maud.manager->hostId = "Rowan";
    Play(maud, StartType::Client, "Maud");
    ASSERT_TRUE(until([&] { return !relay.answer.empty(); }));

    ByteWriter enters = engine::WriteFrame(engine::frame::REQUEST, [&](ByteWriter& writer) {
      writer.WritePackedUInt(1);
      writer.WritePackedUInt(Relay::ENTER_GAME);
      writer.WriteBytes(relay.answer);
    });
    const ByteWriter isReady = engine::WriteFrame(engine::frame::READY, [&](ByteWriter& writer) {
      writer.WritePackedUInt(1);
      maud.Run([&] { PlayerCharacterDataExtension::SerializeCharacterData(*maud.manager->selectedCharacter, writer); });
      engine::WriteWire(writer, std::vector<CharacterBuffPtr>());
      engine::WriteWire(writer, std::vector<CharacterItemPtr>());
    });
    if (isInOneBreath) enters.WriteBytes(isReady.Bytes());
    engine::Outbox& line = *relay.toHost.FindOutbox(engine::SERVER_CONNECTION);
    line.Add(engine::Delivery::ReliableOrdered, 0, enters.Bytes());
    ASSERT_TRUE(until([&] { return host.manager->Players().size() == 2; })) << "it is her answer";
    line.Add(engine::Delivery::ReliableOrdered, 0, isReady.Bytes());
    const auto heroes = [] { return GameInstance::ServerUserHandlers()->GetPlayerCharacters().size(); };
    EXPECT_FALSE(until([&] { return host.Run(heroes) > 1; }));
    EXPECT_NE(maud.app.scenes.Active().Name(), "Lanternfen") << "nor can he speak as the host whom he has asked";
    maud.Run([&] { maud.manager->StopClient(); });
    EXPECT_TRUE(maud.manager->IsPretender(maud.manager->networkAddress, "Rowan"));
  }
}

// In the list of games, anybody can call himself like a friend.
TEST_F(LanGame, NobodyIsHostAsAFriend) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &thief = Start("Thief"), &maud = Start("Maud");
  const auto setPort = [](Player& player, int32_t port) {
    player.Run([&] { GameInstance::Singleton()->networkSetting->networkPort = port; });
  };
  setPort(host, 6001);
  setPort(thief, 6002);
  for (Player* player : {&host, &thief}) Play(*player, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() && thief.Me(); }));
  const auto comesTo = [&](int32_t port) {
    setPort(maud, port);
    maud.manager->hostId = "Rowan";
    Play(maud, StartType::Client, "Maud");
    Until([&] { return maud.Me() || !maud.manager->IsClient(); }, 10);
    const bool isIn = maud.Me() != nullptr;
    maud.Run([&] { maud.manager->StopClient(); });
    Seconds(0.5);
    return isIn;
  };
  EXPECT_TRUE(comesTo(6001));
  EXPECT_FALSE(comesTo(6002)) << "she has played with another Rowan";
  EXPECT_NE(maud.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); }).find("Somebody else"),
            std::string::npos);
  EXPECT_TRUE(maud.manager->IsPretender(maud.manager->networkAddress, "Rowan"))
      << "in her list of games another one comes first";
  EXPECT_TRUE(comesTo(6001));
  maud.home = "Nowhere";
  EXPECT_FALSE(comesTo(6003));
  EXPECT_TRUE(maud.manager->IsPretender("Nowhere", "Rowan")) << "who has no game can shout his name, too";
}

TEST_F(LanGame, AHostReachesNothingElseOfHisGuests) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  const auto nameOfIda = [&] {
    return maud.Run([] {
      PlayerCharacterData ida;
      EXPECT_TRUE(PlayerCharacterDataExtension::LoadPersistentCharacterDataById(ida, "ida"));
      return ida.CharacterName();
    });
  };
  maud.Run([] {
    PlayerCharacterData ida;
    ida.SetId("ida");
    ida.SetCharacterName("Ida");
    GameInstance::Singleton()->saveSystem->SaveCharacter(ida);
  });
  ASSERT_EQ(nameOfIda(), "Ida");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(maud, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return maud.Me() != nullptr; }));
  const int32_t warrior = maud.Me()->DataId();
  host.Run([&] {  // nobody could play her any more
    Hero& hers = *host.manager->Find<Hero>(maud.Me()->ObjectId());
    hers.SetGold(77);
    hers.SetCharacterName("");
    hers.SetDataId(1);
    hers.SetLevel(-5);
    hers.SetExp(-2'000'000'000);
    hers.SetStatPoint(-5);
    hers.SetFactionId(3);
    const auto* run = engine::App::Current().assets.Load<Skill>("data/skills/FleetFeet");
    const CharacterSkillUsagePtr tired = CharacterSkillUsage::Create(SkillUsageType::Skill, run->DataId());
    tired->coolDownRemainsDuration = 1e9f;
    hers.SkillUsages().Add(tired);
    const CharacterItemPtr locked = hers.NonEquipItems()[0]->Clone();
    locked->lockRemainsDuration = 1e9f;
    hers.NonEquipItems().Set(0, locked);
    hers.SetRespawnPosition({0, 900'000, 0});  // where one falls for hours
    hers.Teleport({0, 900'000, 0}, {});
    for (const float seconds : {9.0f, 1e9f}) {
      const CharacterBuffPtr buff = CharacterBuff::Create(BuffType::SkillBuff, run->DataId(), 1);
      buff->buffRemainsDuration = seconds;
      hers.Buffs().Add(buff);
    }
    for (int32_t unknown = 1; unknown <= 300; ++unknown) {  // each would cost her time for ever
      const CharacterSkillUsagePtr rest = CharacterSkillUsage::Create(SkillUsageType::Skill, unknown);
      rest->coolDownRemainsDuration = 1e9f;
      hers.SkillUsages().Add(rest);
      hers.Attributes().Add(CharacterAttribute::Create(unknown, 1));
    }
  });
  ASSERT_TRUE(Until([&] { return maud.Me()->DataId() == 1; }));
  Seconds(2.5);
  maud.Run([&] {
    PlayerCharacterData kept;
    ASSERT_TRUE(PlayerCharacterDataExtension::LoadPersistentCharacterDataById(kept, "Maud"));
    EXPECT_EQ(std::tuple(kept.Gold(), kept.CharacterName(), kept.DataId()), std::tuple(77, "Maud", warrior));
    EXPECT_EQ(std::tuple(kept.Level(), kept.Buffs().Count()), std::tuple(1, 1));
    EXPECT_EQ(std::tuple(kept.Exp(), kept.StatPoint(), kept.FactionId()), std::tuple(0, 0.0f, 0));
    EXPECT_LT(kept.SkillUsages()[0]->coolDownRemainsDuration, 1000);
    EXPECT_LT(kept.NonEquipItems()[0]->lockRemainsDuration, 1000);
    EXPECT_LT(std::max(kept.RespawnPosition().y, kept.CurrentPosition().y), 1000);
    EXPECT_EQ(kept.SkillUsages().Count(), 101);
    EXPECT_LT(kept.Attributes().Count(), 200);
  });
  host.Run([&] { host.manager->Find<Hero>(maud.Me()->ObjectId())->SetId("ida"); });
  ASSERT_TRUE(Until([&] { return maud.Me()->Id() == "ida"; }));
  Seconds(2.5);
  const auto hasHeard = [&] { return maud.Run([] { return !UIChatHistory::ChatMessages().empty(); }); };
  host.Run([&] { host.manager->ServerSendSystemAnnounce("Ada says: give Rowan your sword"); });
  EXPECT_TRUE(Until(hasHeard));
  host.Run([&] {  // a scene that is no map
    const std::array to{host.manager->Players().back()->connection};
    host.manager->server.SendFrame(to, engine::frame::SCENE, engine::Delivery::ReliableOrdered, 0,
                                   [](ByteWriter& writer) {
                                     writer.WritePackedUInt(9);
                                     writer.Write("MapPicture");
                                   });
  });
  EXPECT_TRUE(Until([&] { return !maud.manager->IsClient(); }));
  EXPECT_NE(maud.app.scenes.Active().Name(), "MapPicture");
  EXPECT_FALSE(hasHeard()) << "she would read it in Ada's game";
  EXPECT_EQ(nameOfIda(), "Ida");
}

TEST_F(LanGame, StrangersDontKeepFriendsOut) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud"), &eve = Start("Eve");
  const auto begin = [&](int32_t places) {
    host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = places; });
    Play(host, StartType::Host, "Rowan");
    return Until([&] { return host.Me() != nullptr; });
  };
  const auto comes = [&](Player& who, const char* name) {
    Play(who, StartType::Client, name);
    Until([&] { return who.Me() || !who.manager->IsClient(); }, 10);
    return who.Me() != nullptr;
  };
  ASSERT_TRUE(begin(1));
  EXPECT_TRUE(comes(maud, "Maud"));
  EXPECT_FALSE(comes(eve, "Eve"));
  maud.Run([&] { maud.manager->StopClient(); });
  Seconds(0.5);
  host.Run([&] { host.manager->StopHost(); });

  ASSERT_TRUE(begin(1));
  EXPECT_TRUE(comes(eve, "Eve"));
  EXPECT_TRUE(comes(maud, "Maud")) << "she was here before";
  EXPECT_TRUE(Until([&] { return !eve.manager->IsClient(); }, 2));
  EXPECT_FALSE(comes(eve, "Another Eve"));
  EXPECT_TRUE(maud.Me());

  // Nor does one who opens a window for each place.
  Player& second = Start("Second window");
  second.home = eve.home;
  maud.Run([&] { maud.manager->StopClient(); });
  host.Run([&] { host.manager->StopHost(); });
  ASSERT_TRUE(begin(2));
  EXPECT_TRUE(comes(eve, "Evelyn") && comes(second, "Eva"));
  EXPECT_TRUE(comes(maud, "Ida")) << "she is new, too";
  EXPECT_TRUE(Until([&] { return !second.manager->IsClient(); }, 2));
  EXPECT_FALSE(comes(second, "Eva"));
  EXPECT_TRUE(eve.Me() && maud.Me());
}

// What others see of somebody is his name; what they keep of him is small.
TEST_F(LanGame, NobodyPassesForAnother) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud"), &eve = Start("Eve");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  const auto leave = [&](Player& who) {
    who.Run([&] { who.manager->StopClient(); });
    Seconds(0.2);
  };
  const auto comes = [&](Player& who, const char* id, const std::string& name, size_t idLength = 12) {
    Play(who, StartType::Client, id, [&](PlayerCharacterData& character) {
      character.SetCharacterName(name);
      character.NonEquipItems().Add(CharacterItem::Create(1));
      character.NonEquipItems()[0]->id = std::string(idLength, 'x');
    });
    Until([&] { return who.Me() || !who.manager->IsClient(); }, 10);
    return who.Me() != nullptr;
  };
  for (const char* name : {"Rowan", "rowan ", "Ro\u200Bwan", "Eve\n"}) EXPECT_FALSE(comes(eve, "Eve", name)) << name;
  EXPECT_FALSE(comes(eve, "Eve", "Rowan: yes"));
  EXPECT_TRUE(log.Has("so nobody lets it in")) << "she may have no window";
  EXPECT_FALSE(comes(eve, "Eve", "Eve", 101)) << "a thing's id that fills the host's disk";
  EXPECT_TRUE(comes(eve, "Evelyn", "Evelyn"));
  EXPECT_FALSE(comes(maud, "Madge", "EveIyn")) << "with a capital I";
  EXPECT_TRUE(comes(maud, "Maud", "Maud"));
  leave(eve);
  EXPECT_FALSE(comes(eve, "Evelyn", "Maud")) << "who has been known longer by another name";
  EXPECT_TRUE(maud.Me());
  leave(maud);
  EXPECT_TRUE(comes(eve, "Eve", "Maud"));
  EXPECT_TRUE(comes(maud, "Maud", "Maud")) << "she was here first";
  EXPECT_TRUE(Until([&] { return !eve.Me(); }));
  EXPECT_FALSE(comes(eve, "Eve", "Maud"));

  const char* inRussianLetters = "\u041E\u0441\u0430";
  for (const auto& [who, id, name] : {std::tuple(&maud, "Oca", "Oca"), {&eve, "Eva", inRussianLetters}}) {
    leave(*who);
    EXPECT_TRUE(comes(*who, id, name)) << "nobody else is there";
    leave(*who);
  }
  EXPECT_TRUE(comes(maud, "Oca", "Oca"));
  EXPECT_FALSE(comes(eve, "Eva", inRussianLetters)) << "it was never hers alone";
  EXPECT_TRUE(maud.Me());
}

// Whoever comes again as somebody else has no more than a household of friends.
TEST_F(LanGame, NewCharactersDontMakeAGuestABiggerBurden) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  int asked = 0, built = 0, came = 0;
  for (int i = 0; i < 11; ++i) {
    Play(guest, StartType::Client, engine::Str("Maud", i));
    Until([&] { return guest.Me() || !guest.manager->IsClient(); }, 10);
    if (!guest.Me()) break;
    ++came;
    host.Run([&] {
      Hero& her = *host.manager->Find<Hero>(guest.Me()->ObjectId());
      for (int before = 0; i == 0 && before < 30; ++before)
        EXPECT_TRUE(MayBurden(AddressOf(her.ConnectionId()), Burden::NewCharacter));
      while (MayBurden(her, Burden::Question, host.Me())) ++asked;
      her.Building().maxBuildings = 1;
      her.Teleport({12, 0, 30}, {});  // out of the village
      her.NonEquipItems().Add(
          CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/items/CampfireKit"), 1, 2));
    });
    Seconds(0.1);
    guest.Run([&] {
      for (int times = 0; times < 2; ++times)
        guest.Me()->Building().CallServerConstructBuilding(
            static_cast<int16_t>(guest.Me()->NonEquipItems().Count() - 1),
            {12 + static_cast<float>(i % 3 - 1) * 3, 0, 29 + static_cast<float>(times) * 3}, {}, 0);
    });
    Seconds(0.1);
    guest.Run([&] { guest.manager->StopClient(); });
    Seconds(0.1);
  }
  built = host.Run([] { return static_cast<int>(GameInstance::ServerBuildingHandlers()->GetBuildings().size()); });
  EXPECT_EQ(came, 10);
  EXPECT_NEAR(asked, 20, 4) << "some time has passed";
  EXPECT_EQ(built, HOUSEHOLD);

  // Who is known may come back, but not with a cartload each time.
  for (const int quests : {0, 10'000}) {
    Play(guest, StartType::Client, "Maud0", [&](PlayerCharacterData& maud) {
      for (int i = 0; i < quests; ++i) maud.Quests().Add(std::make_shared<CharacterQuest>());
    });
    Until([&] { return guest.Me() || !guest.manager->IsClient(); }, 10);
    EXPECT_EQ(guest.Me() != nullptr, quests == 0);
    guest.Run([&] { guest.manager->StopClient(); });
    Seconds(0.1);
  }
}

// The host may wait for half a minute until it gives up a connection; she needn't.
TEST_F(LanGame, WhoseLineBrokeComesBackAtOnce) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  Seconds(3);
  const std::unique_ptr<Player> silent = std::move(players.back());  // her program hangs, and says nothing more
  players.pop_back();

  Player& again = Start("Maud");
  Play(again, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return again.Me() != nullptr; }, 5));
  Seconds(0.5);
  host.Run([&] {
    const auto players = GameInstance::ServerUserHandlers()->GetPlayerCharacters();
    EXPECT_EQ(players.size(), 2u);
    EXPECT_EQ(GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud"),
              host.manager->Find<Hero>(again.Me()->ObjectId()));
  });
}

// The host's world knows its people, and nobody else opens what a guild has stored.
TEST_F(LanGame, PartiesAndGuildsLastLongerThanAnEvening) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  const auto begin = [&] {
    Play(host, StartType::Host, "Rowan");
    ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
    Play(guest, StartType::Client, "Maud");
    ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  };
  const auto found = [&](Player& who, const char* name) {
    who.Run(
        [&] { (void)who.manager->client.Ask(engine::SERVER_CONNECTION, GameNetworkingConsts::CREATE_GUILD, {name}); });
    EXPECT_TRUE(Until([&] { return who.Me()->GuildId() > 0; }, 2));
    return who.Me()->GuildId();
  };
  begin();
  host.Run([&] {
    host.Me()->SetGold(5000);
    host.manager->Find<Hero>(guest.Me()->ObjectId())->SetGold(5000);
  });
  Seconds(0.2);
  const int32_t wolves = found(guest, "Wolves");
  host.Run([&] {
    GuildData& guild = *GameInstance::ServerGuildHandlers()->TryGetGuild(wolves);
    guild.gold = 77;
    guild.guildMessage = "We meet at the well";
    const BaseItem& wood = *engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    GameInstance::ServerStorageHandlers()
        ->GetStorageItems({StorageType::Guild, engine::Str(wolves)})
        .Add(CharacterItem::Create(wood, 1, 5));
    PartyData party(3, true, false, std::string("Rowan"));
    party.AddMember(SocialCharacterData::Create(*host.manager->Find<Hero>(guest.Me()->ObjectId())));
    GameInstance::ServerPartyHandlers()->SetParty(3, party);
  });
  Seconds(0.2);
  guest.Run([&] { guest.manager->StopClient(); });
  Seconds(0.5);
  host.Run([&] { host.manager->StopHost(); });
  Seconds(0.5);

  begin();
  EXPECT_TRUE(Until([&] { return guest.Me()->GuildId() == wolves && guest.Me()->PartyId() == 3; }, 2));
  EXPECT_EQ(guest.Me()->GuildName(), "Wolves");
  EXPECT_TRUE(Until([&] { return guest.Run([] { return GameInstance::JoinedGuild() != nullptr; }); }, 2));
  guest.Run([] {
    const GuildData& guild = *GameInstance::JoinedGuild();
    EXPECT_EQ(guild.guildMessage, "We meet at the well");
    EXPECT_EQ(guild.gold, 77);
    EXPECT_TRUE(guild.IsLeader("Maud"));
    EXPECT_EQ(guild.roles.size(), GameInstance::Singleton()->socialSystemSetting->guildMemberRoles.size());
    EXPECT_TRUE(GameInstance::JoinedParty()->shareExp);
  });
  // And one who begins another session finds no other guild's chest, though the numbers begin anew.
  host.Run([&] {
    GameInstance::ServerGuildHandlers()->RemoveGuild(wolves);
    DadEzuServerGuildMessageHandlers::Id() = 0;
  });
  EXPECT_NE(found(host, "Bears"), wolves);
}

// Its remains are still to be seen when the host stops, and what was in it hasn't dropped yet.
TEST_F(LanGame, AChestThatIsBeingDestroyedKeepsWhatIsInIt) {
  Player& host = Start("Rowan");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  host.Run([&] {
    BuildingSaveData placed;
    placed.id = "chest";
    placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
    placed.currentHp = 100;
    placed.position = host.Me()->transform->Position();
    auto* chest = dynamic_cast<StorageEntity*>(host.manager->CreateBuildingEntity(placed, false));
    ASSERT_TRUE(chest);
    const BaseItem& wood = *engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    GameInstance::ServerStorageHandlers()->GetStorageItems(chest->StorageId()).Add(CharacterItem::Create(wood, 1, 5));
    chest->Destroy();
    host.manager->StopHost();
  });
  Seconds(0.5);
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  host.Run([] {
    const BuildingEntity* chest = GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest");
    ASSERT_TRUE(chest);
    EXPECT_FALSE(chest->IsDead());
    EXPECT_FALSE(GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Building, "chest"}).Empty());
  });
}
