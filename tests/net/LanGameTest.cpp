// The starter game played by a host and its guests: joining, building, travelling, saving and coming back.
#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "character/DefaultGameplayRule.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/MonsterActivityComponent.h"
#include "core/DayNightTime.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/net/Outbox.h"
#include "engine/view/ViewWorld.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Quest.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GameMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "net/social/SocialSystemSetting.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "server/DadEzuServerGuildMessageHandlers.h"
#include "tests/net/LanPlayers.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/UIChatHandler.h"
#include "ui/hud/UISceneGameplay.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;

namespace {

class LanGame : public LanPlayers {};

// A clock that shows 23:00 from its first step on.
class LateClock : public Described<LateClock, BaseDayNightTimeUpdater> {
  void InitTimeOfDay(BaseGameNetworkManager*) override { SetTimeOfDay(12); }
  void UpdateTimeOfDay(float) override { SetTimeOfDay(23); }
};

}  // namespace

TEST_F(LanGame, IsHostedFoundAndPlayedTogether) {
  Player& host = Start("Rowan");
  host.Run([] {
    GameInstance::Singleton()->dayNightTimeUpdater = &engine::App::Current().assets.Create<LateClock>("LateClock");
  });
  std::vector<float> progress;
  host.manager->onSpawnEntitiesProgress.Add(nullptr,
                                            [&](const std::string&, bool, float done) { progress.push_back(done); });
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  EXPECT_EQ(host.Me()->CharacterName(), "Rowan");
  EXPECT_TRUE(std::ranges::is_sorted(progress));
  for (const float stage : {0.25f, 0.5f, 0.75f, 0.875f, 1.0f})
    EXPECT_TRUE(std::ranges::count(progress, stage)) << stage;

  Player& guest = Start("Maud");
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  EXPECT_EQ(guest.Me()->CharacterName(), "Maud");
  const Hero* seen = nullptr;
  ASSERT_TRUE(Until([&] { return (seen = host.manager->Find<Hero>(guest.Me()->ObjectId())) != nullptr; }));
  EXPECT_GT(Distance(seen->transform->Position(), host.Me()->transform->Position()), 0.8f) << "one beside the other";
  for (Player* each : {&host, &guest})
    EXPECT_NEAR(each->Run([] { return GameInstance::Singleton()->dayNightTimeUpdater->TimeOfDay(); }), 23, 0.1f);

  host.Run([&] { host.Me()->SetLevel(7); });
  EXPECT_TRUE(Until([&] { return DiscoveryData::Read(host.manager->discovery.text).level == 7; }))
      << "in friends' lists";
}

TEST_F(LanGame, FriendsHearEachOtherWhereverTheyAre) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  std::vector<std::string> heard;
  host.Run([&] {
    ClientGenericActions::OnClientReceiveChatMessage().Add(
        nullptr, [&](const ChatMessage& line) { heard.push_back(line.sender + ": " + line.message); });
  });
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  host.Run([&] { host.manager->Find<Hero>(guest.Me()->ObjectId())->Teleport({90, 0, 60}, {}); });
  guest.Run([] { GameInstance::ClientChatHandlers()->SendChatMessage({.message = "Where are you?"}); });
  EXPECT_TRUE(Until([&] { return heard.size() == 2; }));

  // Who comes back to a party needn't hear of parties again.
  guest.Run([] { (void)GameInstance::ClientPartyHandlers()->RequestCreateParty.Ask({}); });
  EXPECT_TRUE(Until([&] { return guest.Me()->PartyId() != 0; }));
  guest.Run([&] { guest.manager->StopHost(); });
  EXPECT_TRUE(Until([&] { return heard.size() == 3; }));
  Play(guest, StartType::Client, "Maud");
  EXPECT_TRUE(Until([&] { return heard.size() == 4; }));
  EXPECT_EQ(heard, (std::vector<std::string>{": Maud has come to play. In a party, you share what you win.",
                                             "Maud: Where are you?", ": Maud has left.", ": Maud has come to play."}));
}

// A house with a door, and a campfire beside it. Each part is placed with a preview, as players do.
TEST_F(LanGame, WhatIsBuiltStandsThereNextTime) {
  Player* host = &Start("Rowan");
  ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
  host->Run([&] { host->Me()->Teleport({12, 0, 30}, {}); });  // one may not build in the village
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
  ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
  EXPECT_EQ(describe(), built);
  EXPECT_NE(built.find(" Moon locked"), std::string::npos) << built;
  EXPECT_NE(built.find(" burning"), std::string::npos) << built;
}

// The limits of buildings hold for guests only: a single one with three addresses could use up that of a map.
TEST_F(LanGame, AHostBuildsAsMuchAsHeLikes) {
  Player& host = Start("Rowan");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  constexpr size_t HOUSE = 100;
  host.Run([&] {
    Hero& hero = *host.Me();
    for (size_t i = 0; i < HOUSE; ++i) {
      BuildingSaveData floor;
      floor.id = engine::Str("floor ", i), floor.creatorId = hero.Id();
      floor.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Floor"));
      floor.position = {12, 50 + static_cast<float>(i), 30};
      ASSERT_TRUE(host.manager->CreateBuildingEntity(floor, true));
    }
    hero.Teleport({12, 0, 30}, {});
    hero.Building().maxBuildings = hero.Building().buildingsOfFullMap = HOUSE;
    hero.NonEquipItems().Add(CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/items/Floor")));
    hero.Building().CallServerConstructBuilding(static_cast<int16_t>(hero.NonEquipItems().Count() - 1),
                                                hero.transform->Position() + Vector3{0, 0.2f, 3}, {}, 0);
  });
  Seconds(0.5);
  EXPECT_EQ(host.Run([] { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); }), HOUSE + 1);
}

// A guest left, and the host built a floor at the height of her neck. She comes back beside it, since beneath it she
// couldn't walk.
TEST_F(LanGame, NobodyIsBuiltInWhileHeIsAway) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  const auto comes = [&] { return Enters(maud, StartType::Client, "Maud"); };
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

TEST_F(LanGame, RidersComeBackToTheRoomThatTheyLeft) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  const auto comes = [&] { return Enters(maud, StartType::Client, "Maud"); };
  const auto hero = [&]() -> Hero& { return *host.manager->Find<Hero>(maud.Me()->ObjectId()); };
  ASSERT_TRUE(comes());
  host.Run([&] { hero().Teleport({16, 0, 34}, {}); });
  Seconds(1);
  const Vector3 place = hero().transform->Position();
  host.Run([&] {
    BuildingSaveData ceiling;
    ceiling.id = "Ceiling";
    ceiling.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Floor"));
    ceiling.currentHp = 100;
    ceiling.position = place + Vector3{0, 3, 0};
    host.manager->CreateBuildingEntity(ceiling, true);
    hero().Mount(engine::App::Current().assets.Load<VehicleEntity>("entities/vehicles/Horse"));
  });
  Seconds(1);
  ASSERT_TRUE(hero().PassengingVehicleEntity());
  maud.Run([&] { maud.manager->StopClient(); });
  Seconds(0.5);
  ASSERT_TRUE(comes());
  EXPECT_LT(Distance(hero().MovementTransform().Position(), place), 1);
}

// Through the portals to the second map and back, and through the castle's gate. Where the host goes, all guests
// follow, with all that they own.
TEST_F(LanGame, GoesThroughPortalsTogether) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));

  // The host's copy of a player's hero.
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

  const auto heard = std::make_shared<std::vector<std::string>>();
  for (Player* each : {&host, &guest})
    each->Run([&] {
      ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr, [=](UITextKeys message) {
        heard->push_back(each->home + (message == UITextKeys::UI_ERROR_HOST_LEADS ? " leads" : " ?"));
      });
    });
  host.Run([&] { of(guest)->Teleport({2, 0, -36}, of(guest)->transform->Rotation()); });
  EXPECT_TRUE(Until([&] { return !heard->empty(); }));
  EXPECT_EQ(*heard, std::vector<std::string>{"Maud leads"}) << "a guest alone goes nowhere";
  host.Run([] {
    GameInstance::ClientChatHandlers()->SendChatMessage(
        {.channel = ChatChannel::Local, .message = "/warp_character Maud Lanternfen 0 0 0"});
  });
  EXPECT_TRUE(Until([&] { return heard->size() == 2; }));
  EXPECT_EQ(heard->back(), "Rowan leads") << "who has sent her there is told";

  host.Run([&] { host.manager->WarpCharacter(*of(guest), "", of(guest)->transform->Position(), true, {0, 90, 0}); });
  Seconds(0.5);
  EXPECT_LT(Angle(guest.Me()->transform->Forward(), Vector3::Right()), 1)
      << "a portal within the map turns its traveller, too";

  const struct {
    const char* map;
    Vector3 portal, arrival;
  } ways[] = {{"Lanternfen", {2, 0, -36}, {-2, 0, -47}},    {"Willowmere", {0, 0, -56}, {4, 0, -29}},
              {"Turnabout", {14, 0, -30}, {0, 0, -44}},     {"Willowmere", {0, 0, -53}, {7.3f, 0, -24.4f}},
              {"Neverfell", {-16, 0.4f, -34}, {0, 0, -15}}, {"Willowmere", {0, 0, -24.5f}, {-11.5f, 0.2f, -26.5f}}};
  for (const auto& [map, portal, arrival] : ways) {
    SCOPED_TRACE(map);
    host.Run([&] { of(guest)->SetGold(0); });
    Frame();
    host.Run([&] {
      Hero &hero = *of(host), &friendly = *of(guest);
      friendly.SetGold(77);                                                             // is told a moment later
      friendly.Teleport(friendly.transform->Position(), Quaternion::Euler(0, 120, 0));  // looks elsewhere
      hero.Teleport(portal, hero.transform->Rotation());
    });
    if (const std::string_view to = map; to == "Turnabout" || to == "Neverfell") {  // these gates open when asked
      for (int i = 0; i < 30; ++i) Frame();
      host.Run([&] {
        for (WarpPortalEntity* gate : engine::App::Current().scenes.FindAll<WarpPortalEntity>())
          if (gate->warpToMapInfo && gate->warpToMapInfo->Id() == map) host.Me()->CallServerEnterWarp(gate->ObjectId());
      });
    }
    ASSERT_TRUE(Until([&] {
      return mapOf(host) == map && mapOf(guest) == map && of(host) && of(guest) &&
             guest.manager->Find<Hero>(host.Me()->ObjectId());
    }));
    for (Player* player : {&host, &guest}) {
      const Vector3 at = of(*player)->transform->Position();
      EXPECT_LT((at.Horizontal() - arrival.Horizontal()).Magnitude(), 2.5f) << at.x << " " << at.z;
    }
    EXPECT_GT(Distance(of(host)->transform->Position(), of(guest)->transform->Position()), 1.4f) << "side by side";
    EXPECT_LT(Angle(of(host)->transform->Forward(), of(guest)->transform->Forward()), 1) << "as the gate says";
    EXPECT_EQ(belongings(*of(host)), hosts);
    EXPECT_EQ(belongings(*of(guest)), guests);
  }
}

// A friend's computer that only hosts: nobody there could lead the way.
TEST_F(LanGame, FollowsGuestsWhereNobodyPlaysTheHost) {
  Player &host = Start("Host1234"), &maud = Start("Maud"), &ada = Start("Ada");
  host.manager->guestsLead = true;
  ASSERT_TRUE(Enters(host, StartType::Host, "Host1234"));
  Play(maud, StartType::Client, "Maud");
  Play(ada, StartType::Client, "Ada");
  ASSERT_TRUE(Until([&] { return maud.Me() && ada.Me(); }));
  const auto of = [&](Player& player) {
    return player.Me() ? host.manager->Find<Hero>(player.Me()->ObjectId()) : nullptr;
  };
  const auto areAllAt = [&](const char* map) {
    return std::ranges::all_of(players, [&](const auto& player) {
      return player->Run([&] {
        const BaseMapInfo* current = BaseGameNetworkManager::CurrentMapInfo();
        return current && current->Id() == map;
      }) && of(*player);
    });
  };
  host.Run([&] { of(maud)->Teleport({2, 0, -36}, {}); });
  ASSERT_TRUE(Until([&] { return areAllAt("Lanternfen"); }));

  host.Run([&] {  // who falls leaves the others where they fight
    of(ada)->SetCurrentHp(0);
    of(ada)->ValidateRecovery({});
    GameInstance::ServerCharacterHandlers()->Respawn(0, *of(ada));
  });
  Seconds(2);
  EXPECT_TRUE(areAllAt("Lanternfen"));
  EXPECT_FALSE(of(ada)->IsDead());

  host.Run([&] {  // nobody is there to bring the host's hero back, either
    of(host)->SetCurrentHp(0);
    of(host)->ValidateRecovery({});
    of(ada)->Teleport({0, 0, -56}, {});
  });
  EXPECT_TRUE(Until([&] { return areAllAt("Willowmere"); }));
}

// The server sees the attack end later than the guest's program does: here by 45 ms, as on any uneven line.
TEST_F(LanGame, AGateThatIsUsedInAFightIsEnteredAfterTheAttack) {
  struct Controls : BasePlayerCharacterController {
    using BasePlayerCharacterController::Activate;
  };
  Player &host = Start("Host1234"), &maud = Start("Maud");
  host.manager->guestsLead = true;
  ASSERT_TRUE(Enters(host, StartType::Host, "Host1234") && Enters(maud, StartType::Client, "Maud"));
  uint32_t gate = 0;
  host.Run([&] {
    for (const WarpPortalEntity* each : host.app.scenes.FindAll<WarpPortalEntity>())
      if (each->warpToMapInfo && each->warpToMapInfo->Id() == "Neverfell") gate = each->ObjectId();
    host.manager->Find<Hero>(maud.Me()->ObjectId())->Teleport({-16, 0.4f, -34}, {});
  });
  const auto told = std::make_shared<std::vector<UITextKeys>>();
  maud.Run([&] {
    ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr, [=](UITextKeys text) { told->push_back(text); });
  });
  Seconds(1);

  network.SetLine({.delayMs = 75});
  EXPECT_TRUE(maud.Run([&] { return maud.Me()->Attack(false); }));
  Seconds(0.1);
  maud.Run([&] { maud.Me()->NpcAction().CallServerNpcActivate(gate); });  // doesn't wait for the end
  Seconds(0.2);
  EXPECT_EQ(*told, std::vector{UITextKeys::UI_ERROR_NOT_ALLOWED});
  network.SetLine({.delayMs = 30});
  maud.Run([&] {
    EXPECT_FALSE(maud.Me()->CanDoActions());
    (BasePlayerCharacterController::Singleton()->*&Controls::Activate)(*maud.manager->Find<WarpPortalEntity>(gate));
  });
  EXPECT_TRUE(Until([&] {
    return maud.Run([] {
      const BaseMapInfo* current = BaseGameNetworkManager::CurrentMapInfo();
      return current && current->Id() == "Neverfell";
    });
  }));
}

// The host may have a guest a little further back, where a blow from the edge of reach would miss. The last foe stands
// on a rock, and no way leads nearer than that edge.
TEST_F(LanGame, AGuestStrikesTheFoeThatItGoesTo) {
  constexpr Vector3 MEADOW{45, 1, 10}, SLOPE{-29.9f, 8.8f, 25.5f}, ROCK{-29, 6.6f, 21};
  Player &host = Start("Rowan"), &guest = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan") && Enters(guest, StartType::Client, "Maud"));
  network.SetLine({.delayMs = 40, .jitterMs = 30});
  Hero& maud = *host.manager->Find<Hero>(guest.Me()->ObjectId());
  for (int fight = 0; fight <= 12; ++fight) {
    const bool hasSkill = fight % 2, isOnRock = fight == 12;
    const Vector3 from = isOnRock ? SLOPE : MEADOW;
    const Vector3 way =
        isOnRock ? ROCK - SLOPE : Quaternion::Euler(0, 30.0f * static_cast<float>(fight), 0) * Vector3{0, 0, 5};
    bool isStruck = false;
    BaseMonsterCharacterEntity& boar = host.Run([&]() -> BaseMonsterCharacterEntity& {
      for (auto* each : host.app.scenes.FindAll<BaseMonsterCharacterEntity>()) each->NetworkDestroy();
      maud.SkillUsages().Clear();
      maud.SetCurrentMp(maud.MaxMp());
      maud.Teleport(from, {});
      engine::NetworkObject& made =
          *host.manager->Instantiate(engine::NameHash("entities/monsters/GrumpyBoar"), from + way);
      host.manager->Spawn(made);
      made.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
      return *made.gameObject->GetComponent<BaseMonsterCharacterEntity>();
    });
    boar.onReceivedDamage.Add(nullptr, [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t,
                                           const HitWith& with) { isStruck |= hasSkill == (with.skill != nullptr); });
    Seconds(0.7);
    const auto attack = [&](bool isHeld) {
      guest.Run([&] { guest.app.Shared<engine::Input>().SimulateButton("Attack", isHeld); });
    };
    guest.Run([&] {
      BasePlayerCharacterController& controls = *BasePlayerCharacterController::Singleton();
      controls.Select(*guest.manager->Find<BaseMonsterCharacterEntity>(boar.ObjectId()));
      if (hasSkill) controls.UseHotkey(HotkeyType::Skill, "MightyCleave", {});
    });
    attack(!hasSkill);
    EXPECT_TRUE(Until([&] { return isStruck; }, 2.5)) << way.x << " " << way.z << (hasSkill ? " skill" : " blow");
    attack(false);
    Seconds(0.5);
  }
}

TEST_F(LanGame, IsKeptWhenItEnds) {
  Player& host = Start("Rowan");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  Player& guest = Start("Maud");
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  host.Run([&] { host.Me()->SetGold(111); });
  const auto leave = [] { engine::Cast<UISceneGameplay>(BaseUISceneGameplay::Singleton())->OnClickLeave(); };
  host.Run([&] {
    leave();
    EXPECT_TRUE(host.manager->IsServer() && UISceneGlobal::IsDialogVisible()) << "a guest would lose her game";
    UISceneGlobal::Singleton()->uiMessageDialog->Hide();
  });
  for (const int32_t gold : {221, 222}) {  // the second change waits to be told, for a moment
    host.Run([&] { host.manager->Find<Hero>(guest.Me()->ObjectId())->SetGold(gold); });
    Frame();
  }
  guest.Run(leave);
  EXPECT_TRUE(Until([&] { return host.manager->Players().size() == 1; }));
  host.Run(leave);
  EXPECT_FALSE(host.manager->IsServer());
  Seconds(0.5);

  Play(host, StartType::SinglePlayer, "Rowan");  // loads the saved game
  guest.Run([&] {                                // plays on with the character in memory
    guest.manager->startType = StartType::SinglePlayer;
    guest.manager->StartGame();
  });
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me(); }));
  EXPECT_EQ(host.Me()->Gold(), 111);
  EXPECT_EQ(guest.Me()->Gold(), 222);

  // Another character plays on without the first one leaving, and its map no longer exists.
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

// Shutting the host's window saves what both players have earned since the last save.
TEST_F(LanGame, IsKeptWhenAWindowIsShut) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  for (Player* player : {&host, &guest}) player->manager->autoSaveDuration = 1000;
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  Seconds(0.5);
  host.Run([&] { host.Me()->SetGold(111); });
  for (const int32_t gold : {221, 222}) {  // the second change waits to be told, for a moment
    Frame();
    host.Run([&] { host.manager->Find<Hero>(guest.Me()->ObjectId())->SetGold(gold); });
  }
  host.Run([&] { host.app.Quit(); });
  players.erase(players.begin());
  EXPECT_TRUE(Until([&] { return !guest.manager->IsClient(); }));
  players.clear();

  for (const auto& [name, gold] : {std::pair("Rowan", 111), {"Maud", 222}})
    Start(name).Run([&] { EXPECT_EQ(GameInstance::Singleton()->saveSystem->LoadCharacters().at(0)->Gold(), gold); });
}

// The hero of a headless host doesn't get hungry: no player is there to feed it.
TEST_F(LanGame, TheHeroOfAHostWithoutAWindowDoesntHunger) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  host.Run([] {
    engine::ViewWorld::Current().isWatched = false;
    dynamic_cast<DefaultGameplayRule&>(*GameInstance::Singleton()->gameplayRule).foodDecreasePerSeconds = 10;
  });
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  const int32_t his = host.Me()->CurrentFood(), hers = guest.Me()->CurrentFood();
  Seconds(3);
  EXPECT_EQ(host.Me()->CurrentFood(), his);
  EXPECT_LT(guest.Me()->CurrentFood(), hers);
}

// Only the window that began last saves the character. The other one would overwrite what it has earned since.
TEST_F(LanGame, TwoWindowsDontSaveOneCharacter) {
  Player &first = Start("Rowan"), &second = Start("Rowan");
  const auto earn = [&](Player& player, int32_t gold) {
    player.Run([&] { player.Me()->SetGold(gold); });
    Seconds(3);
    return player.Run([] { return !UISceneGlobal::IsDialogVisible(); });
  };
  ASSERT_TRUE(Enters(first, StartType::Host, "Rowan"));
  EXPECT_TRUE(earn(first, 50));
  for (const StartType type : {StartType::Host, StartType::Client}) {  // while the first window hosts, neither works
    Play(second, type, "Rowan");
    EXPECT_TRUE(Until([&] { return !second.manager->IsClient(); }));
    EXPECT_TRUE(earn(first, 60)) << "it is saved no more";
    const bool isTold = second.Run([] {
      return UISceneGlobal::Singleton()->uiMessageDialog->Description().contains(
          LanguageManager::GetText("UI_LABEL_ANOTHER_GAME_IS_HOSTED_HERE"));
    });
    EXPECT_EQ(isTold, type == StartType::Host) << "why it can't host";
  }
  second.Run([] { UISceneGlobal::Singleton()->uiMessageDialog->Hide(); });
  ASSERT_TRUE(Enters(second, StartType::SinglePlayer, "Rowan"));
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

// The host has a horse and a pet. A guest who joins later sees them, and they follow the host through a portal.
TEST_F(LanGame, ShowsWhoComesLateWhatOthersSeeAndTakesItAlong) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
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

  // What this player's program knows of the host's hero.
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
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  EXPECT_TRUE(Until([&] { return seen(guest) == before; }, 3)) << seen(guest);

  host.Run([] {
    GameInstance::ClientChatHandlers()->SendChatMessage({.channel = ChatChannel::Local, .message = "/warp Lanternfen"});
  });
  ASSERT_TRUE(Until([&] { return !host.Me(); }));
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me() && seen(guest) != "nobody"; }));
  EXPECT_TRUE(Until([&] { return seen(host) == before; }, 3)) << seen(host);
  EXPECT_TRUE(Until([&] { return seen(guest) == before; }, 3)) << seen(guest);
}

// No player is taken out of a fight because another one dies far from home, not even the host. Going home by a scroll
// takes everybody there.
TEST_F(LanGame, ComesBackToLifeOnAnotherMap) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  host.manager->enableGmCommands = DadEzuNetworkManager::EnableGmCommandType::HostOnly;
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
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
    EXPECT_LT(Distance(host.Me()->transform->Position(), BaseGameNetworkManager::CurrentMapInfo()->StartPosition()), 5);
    EXPECT_GT(host.Me()->CurrentHp(), 0);
  });
  Seconds(1);
  ASSERT_TRUE(host.Me());
  EXPECT_EQ(host.Me()->CurrentMapName(), "Lanternfen");
  host.Run([&] { GameInstance::ServerCharacterHandlers()->Respawn(0, *host.Me()); });
  ASSERT_TRUE(Until([&] { return !host.Me(); }));
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me() && host.manager->Find<Hero>(guest.Me()->ObjectId()); }));
  Seconds(2);
  host.Run([&] {
    EXPECT_EQ(host.Me()->CurrentMapName(), "Willowmere");
    EXPECT_EQ(host.Me()->userLevel, 1);
    EXPECT_EQ(host.manager->Find<Hero>(guest.Me()->ObjectId())->userLevel, 0);
    host.Me()->SetRespawnPosition({900, 0, 0});
    host.Me()->SetCurrentHp(0);
    host.Me()->Killed(host.Me()->GetInfo());
    GameInstance::ServerCharacterHandlers()->Respawn(0, *host.Me());
    EXPECT_LT(Distance(host.Me()->transform->Position(), BaseGameNetworkManager::CurrentMapInfo()->StartPosition()), 5)
        << "the map has no land there any more";
  });
  EXPECT_GT(host.Me()->CurrentHp(), 0);
  EXPECT_EQ(guest.Me()->CurrentHp(), 0);
}

// The host's game ends. Played without its buildings, it would save over them.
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

// The hero would fall for ever.
TEST_F(LanGame, EndsWhenItsMapCantBeLoaded) {
  Player& host = Start("Rowan");
  host.Run([&] {
    host.app.scenes.LoadNow(GameInstance::Singleton()->HomeSceneName());
    GameInstance::MapInfos().Get("Willowmere")->scene.sceneName = "Nowhere";
  });
  Play(host, StartType::Host, "Rowan");
  EXPECT_TRUE(host.manager->IsServer());
  EXPECT_TRUE(Until([&] { return !host.manager->IsServer(); }, 5));
  EXPECT_FALSE(host.Me());
  EXPECT_TRUE(host.Run(UISceneGlobal::IsDialogVisible)) << "the player is told";
}

// What a guest stores on the host's map stays in the guest's own storage: on the next map, and in single player.
TEST_F(LanGame, AGuestFindsWhatHePutAway) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  Play(guest, StartType::Client, "Maud");  // joins while the host still loads the map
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
                          .storageOwnerId = ids["Maud"],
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
  // The wood in Maud's bag and in her storage, as this server has them.
  const auto has = [&](Player& server) {
    return server.Run([&] {
      const auto& storages = GameInstance::ServerStorageHandlers()->GetAllStorageItems();
      const CharacterItemList* stored = storages.Find({StorageType::Player, ids["Maud"]});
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
  ASSERT_TRUE(Enters(guest, StartType::SinglePlayer, "Maud"));
  EXPECT_EQ(has(guest), std::pair(all - 5, 5));
}

static void BringPet(PlayerCharacterData& owner) {
  const BaseItem& bell = *engine::App::Current().assets.Load<BaseItem>("data/items/SlimeBell");
  const CharacterSummonPtr pet = CharacterSummon::Create(SummonType::PetItem, bell.DataId());
  pet->level = 5;
  pet->exp = 33;
  pet->currentHp = 10;
  owner.Summons().Add(pet);
}

// A guest's program learns the pet's level only after the pet itself. Leaving in between must not save the pet without
// it.
TEST_F(LanGame, AGuestsPetKeepsItsLevel) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  Play(guest, StartType::Client, "Maud", BringPet);
  ASSERT_TRUE(Until([&] {
    return guest.Run([&] {
      const Hero* maud = guest.Me();
      return maud && !maud->Summons().Empty() && maud->Summons()[0]->CacheEntity();
    });
  }));
  guest.Run([&] {
    guest.manager->StopClient();
    const auto saved = GameInstance::Singleton()->saveSystem->LoadCharacters().at(0);
    ASSERT_EQ(saved->Summons().Count(), 1);
    EXPECT_EQ(saved->Summons()[0]->level, 5);
    EXPECT_EQ(saved->Summons()[0]->exp, 33);
  });
}

// What a pet has learned at the host's goes with its owner to the next map, and home.
TEST_F(LanGame, AGuestsPetKeepsWhatItHasLearned) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  Play(host, StartType::Host, "Rowan");
  Play(guest, StartType::Client, "Maud", BringPet);
  const auto pet = [&] {
    return host.Run([&]() -> BaseMonsterCharacterEntity* {
      const Hero* maud = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]);
      return maud && guest.Me() && !maud->Summons().Empty() ? maud->Summons()[0]->CacheEntity() : nullptr;
    });
  };
  ASSERT_TRUE(Until([&] { return pet() != nullptr; }));
  host.Run([&] { pet()->SetLevel(6), pet()->SetExp(7); });
  Seconds(2);
  host.Run([&] { host.manager->WarpCharacter(*host.Me(), "Lanternfen", {0, 0, -50}, false, {}); });
  ASSERT_TRUE(Until([&] { return !guest.Me(); }));
  ASSERT_TRUE(Until([&] { return pet() != nullptr; }));
  EXPECT_EQ(pet()->Level(), 6);
  EXPECT_EQ(pet()->Exp(), 7);
  host.Run([&] { pet()->SetExp(8); });
  Seconds(2);
  guest.Run([&] {
    guest.manager->StopClient();
    const auto saved = GameInstance::Singleton()->saveSystem->LoadCharacters().at(0);
    ASSERT_EQ(saved->Summons().Count(), 1);
    EXPECT_EQ(saved->Summons()[0]->level, 6);
    EXPECT_EQ(saved->Summons()[0]->exp, 8);
  });
}

// The host's saved world keeps its guilds and their storages. Parties end with the evening.
TEST_F(LanGame, GuildsLastLongerThanAnEveningAndPartiesDont) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  const auto begin = [&] {
    ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
    ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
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
    PartyData party(3, true, false, ids["Rowan"]);
    party.AddMember(SocialCharacterData::Create(*host.manager->Find<Hero>(guest.Me()->ObjectId())));
    GameInstance::ServerPartyHandlers()->SetParty(3, party);
  });
  Seconds(0.2);
  guest.Run([&] { guest.manager->StopClient(); });
  Seconds(0.5);
  host.Run([&] { host.manager->StopHost(); });
  Seconds(0.5);

  begin();
  EXPECT_TRUE(Until([&] { return guest.Me()->GuildId() == wolves; }, 2));
  EXPECT_EQ(guest.Me()->PartyId(), 0) << "a party is for an evening: both can be invited by others tonight";
  EXPECT_EQ(guest.Me()->GuildName(), "Wolves");
  EXPECT_TRUE(Until([&] { return guest.Run([] { return GameInstance::JoinedGuild() != nullptr; }); }, 2));
  guest.Run([] {
    const GuildData& guild = *GameInstance::JoinedGuild();
    EXPECT_EQ(guild.guildMessage, "We meet at the well");
    EXPECT_EQ(guild.gold, 77);
    EXPECT_TRUE(guild.IsLeader(ids["Maud"]));
    EXPECT_EQ(guild.roles.size(), GameInstance::Singleton()->socialSystemSetting->guildMemberRoles.size());
  });
  // A new guild never gets the number of an old one, or it would open that one's storage.
  host.Run([&] {
    GameInstance::ServerGuildHandlers()->RemoveGuild(wolves);
    DadEzuServerGuildMessageHandlers::Id() = 0;
  });
  EXPECT_NE(found(host, "Bears"), wolves);
}

// The host stops while the destroyed chest is still falling apart: its items are saved.
TEST_F(LanGame, WhatWasInAChestThatIsBeingDestroyedIsNotLost) {
  Player& host = Start("Rowan");
  const auto wood = [&] {
    const auto* kind = engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    return CharacterDataExtension::CountNonEquipItems(*host.Me(), kind->DataId());
  };
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  const int before = host.Run([&] {
    const int had = wood();
    BuildingSaveData placed;
    placed.id = "chest";
    placed.creatorId = ids["Rowan"];
    placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
    placed.currentHp = 100;
    placed.position = host.Me()->transform->Position();
    auto& chest = dynamic_cast<StorageEntity&>(*host.manager->CreateBuildingEntity(placed, false));
    const BaseItem& kind = *engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    GameInstance::ServerStorageHandlers()->GetStorageItems(chest.StorageId()).Add(CharacterItem::Create(kind, 1, 5));
    chest.Destroy();
    host.manager->StopHost();
    return had;
  });
  Seconds(0.5);
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  EXPECT_FALSE(host.Run([] { return GameInstance::ServerBuildingHandlers()->TryGetBuilding("chest"); }));
  EXPECT_EQ(host.Run(wood), before + 5);
}

// A guest's program has gone silent, and the host still waits for it. What she is given meanwhile must not get lost: a
// trade can't be closed, and the items of her destroyed chest wait for her.
TEST_F(LanGame, WhoHasShutHerLaptopLosesNothingThatIsGivenToHer) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
  const auto wood = [](Player& player) {
    return player.Run([&] {
      const auto* kind = engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
      return CharacterDataExtension::CountNonEquipItems(*player.Me(), kind->DataId());
    });
  };
  Ref<StorageEntity> chest;
  host.Run([&] {
    const BaseItem& kind = *engine::App::Current().assets.Load<BaseItem>("data/items/Wood");
    host.Me()->NonEquipItems().Assign({CharacterItem::Create(kind, 1, 3)});
    BuildingSaveData placed;
    placed.id = "chest";
    placed.creatorId = ids["Maud"];
    placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
    placed.currentHp = 100;
    placed.position = host.Me()->transform->Position();
    chest = dynamic_cast<StorageEntity*>(host.manager->CreateBuildingEntity(placed, false));
    ASSERT_TRUE(chest);
    GameInstance::ServerStorageHandlers()->GetStorageItems(chest->StorageId()).Add(CharacterItem::Create(kind, 1, 5));
    host.Me()->Dealing().CallServerSendDealingRequest(guest.Me()->ObjectId());
  });
  const auto deal = [&](Player& player, const auto& step) {
    player.Run([&] { step(player.Me()->Dealing()); });
    Seconds(0.1);
  };
  deal(guest, [](auto& hers) { hers.CallServerAcceptDealingRequest(); });
  deal(host, [](auto& his) { his.CallServerSetDealingItem(0, 3), his.CallServerLockDealing(); });
  deal(guest, [](auto& hers) { hers.CallServerLockDealing(), hers.CallServerConfirmDealing(); });
  Seconds(2);  // until everything is saved
  const int before = wood(guest);
  const std::unique_ptr<Player> asleep = std::move(players.back());
  players.pop_back();

  Seconds(0.2);
  host.Run([&] { chest->Destroy(); });
  Seconds(6);
  ASSERT_FALSE(chest);
  ASSERT_TRUE(host.Me()->Dealing().IsDealing());
  deal(host, [](auto& his) { his.CallServerConfirmDealing(); });
  EXPECT_EQ(wood(host), 3);

  Player& again = Start("Maud");
  Play(again, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return again.Me() != nullptr; }, 5));
  EXPECT_TRUE(Until([&] { return wood(again) == before + 5; }, 10)) << wood(again);
}
