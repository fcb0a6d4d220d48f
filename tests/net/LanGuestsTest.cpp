// Who may join a game on the local network, as whom, with how much and how often.
#include "character/CharacterData.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/net/Outbox.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/BaseItem.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/ItemStacks.h"
#include "inventory/SaveData.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientHandlers.h"
#include "net/manager/NetworkSetting.h"
#include "net/messages/GameMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/PeopleSaveData.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "server/DadEzuServerGuildMessageHandlers.h"
#include "tests/net/LanPlayers.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/UIChatHandler.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"

using namespace Kalvora;

namespace {
using LanGuests = LanPlayers;
}

// Only the host can use commands: a guest could throw out or kill the others with them.
TEST_F(LanGuests, CommandNobody) {
  Player &host = Start("Rowan"), &guest = Start("Maud"), &villain = Start("Odo");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  for (Player* each : {&guest, &villain}) {
    each->home = host.home;
    ASSERT_TRUE(Enters(*each, StartType::Client, each == &guest ? "Maud" : "Odo"));
  }
  const auto type = [](Player& player, const std::string& line) {
    player.Run([&] { GameInstance::ClientChatHandlers()->SendChatMessage({.message = line}); });
  };
  type(villain, "/kill Rowan");
  type(villain, "/kick Maud");
  Seconds(2);
  EXPECT_GT(host.Me()->CurrentHp(), 0);
  EXPECT_TRUE(guest.Me());
  type(host, "/kick Odo");
  EXPECT_TRUE(Until([&] { return !villain.Me(); }, 2));
}

// A guest's program may send any character. The host cuts it to what can't slow down or harm the others.
TEST_F(LanGuests, AGuestIsNoBurden) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &guest = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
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
    const CharacterItem& potion = *maud.NonEquipItems()[0];  // others may get it in a trade
    EXPECT_TRUE(potion.level == 1 && potion.lockRemainsDuration < 1000);
    EXPECT_EQ(maud.NonEquipItems()[1]->ammo, 0);
  });
  const auto stored = [&] {
    return host.Run([] {
      return GameInstance::ServerStorageHandlers()->GetAllStorageItems().Has({StorageType::Player, ids["Maud"]});
    });
  };
  EXPECT_TRUE(stored());
  guest.Run([&] { guest.manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return !stored(); }, 2)) << "what she has stored stays for ever";
}

TEST_F(LanGuests, MayHaveThousandsOfThingsInTheirBank) {
  Player &host = Start("Rowan"), &guest = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  EXPECT_TRUE(Enters(guest, StartType::Client, "Maud", [&](PlayerCharacterData& maud) {
    const auto& sword = *guest.app.assets.Load<BaseItem>("data/items/IronSword");
    CharacterItemList stored;
    for (int i = 0; i < 9000; ++i) {
      stored.Add(CharacterItem::Create(sword));
      stored[i]->sockets.assign(3, BaseGameData::MakeDataId("Ruby"));
    }
    GameInstance::Singleton()->saveSystem->SavePlayerStorage(maud, stored);
  }));
}

TEST_F(LanGuests, AreNoMoreThanTheHostWants) {
  const engine::LogCapture log;
  Player& host = Start("Rowan");
  host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = 2; });
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  std::vector<Player*> gang;
  for (const char* name : {"Eve", "Eva", "Evelyn", "Evita"}) {
    gang.push_back(&Start(name));
    if (gang.size() == 2) gang[1]->home = gang[0]->home;
  }
  const auto come = [&](size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) Play(*gang[i], StartType::Client, engine::Str("Eve ", i));
    Seconds(3);
    return host.manager->Players().size();
  };
  ASSERT_EQ(come(0, 2), 3u) << "with the host";
  EXPECT_EQ(come(2, 4), 3u);
}

// The host waits for half a minute before it gives up a silent connection. A guest who connects again gets her place at
// once, whether she had played or was still loading.
TEST_F(LanGuests, WhoseLineBrokeComesBackAtOnce) {
  Player& host = Start("Rowan");
  host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = 1; });
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  for (const bool hasPlayed : {true, false}) {
    Player& guest = Start("Maud");
    Play(guest, StartType::Client, "Maud");
    ASSERT_TRUE(Until([&] { return hasPlayed ? guest.Me() != nullptr : host.manager->Players().size() == 2; }));
    if (hasPlayed) Seconds(3);                                         // until her hero is saved
    const std::unique_ptr<Player> silent = std::move(players.back());  // the program hangs: it neither sends nor leaves
    players.pop_back();
    if (hasPlayed)  // what happens to her until then, her own program never hears
      host.Run([] { GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"])->SetGold(7); });

    Player& again = Start("Maud");
    Play(again, StartType::Client, "Maud");
    ASSERT_TRUE(Until([&] { return again.Me() != nullptr; }, 5)) << hasPlayed;
    Seconds(0.5);
    host.Run([&] {
      const auto playing = GameInstance::ServerUserHandlers()->GetPlayerCharacters();
      EXPECT_EQ(playing.size(), 2u);
      EXPECT_EQ(GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]),
                host.manager->Find<Hero>(again.Me()->ObjectId()));
    });
    EXPECT_EQ(again.Me()->Gold(), 7);
    again.Run([&] { again.manager->StopClient(); });
    ASSERT_TRUE(Until([&] { return host.manager->Players().size() == 1; }));
  }
}

// Her program hangs, and the next one too before it has saved anything. Meanwhile nothing hurts her hero.
TEST_F(LanGuests, WhoseLineBreaksTwiceLoseNothing) {
  Player& host = Start("Rowan");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  const auto hers = [&] {
    return host.Run([] { return GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]); });
  };
  std::vector<std::unique_ptr<Player>> silent;
  const auto hangs = [&] {
    silent.push_back(std::move(players.back()));
    players.pop_back();
  };
  ASSERT_TRUE(Enters(Start("Maud"), StartType::Client, "Maud"));
  host.Run([&] { hers()->Teleport({36, 0, -3}, {}); });  // in the village nothing hurts anybody
  Seconds(3);
  EXPECT_FALSE(hers()->IsImmune());
  hangs();
  Seconds(4);
  EXPECT_TRUE(hers()->IsImmune());
  players.push_back(std::move(silent.back()));  // it goes on, and she holds still
  silent.pop_back();
  Seconds(1);
  EXPECT_FALSE(hers()->IsImmune());
  hangs();
  host.Run([&] { hers()->SetGold(7); });
  for (int i = 0; i < 2; ++i) {
    Player& again = Start("Maud");
    ASSERT_TRUE(Enters(again, StartType::Client, "Maud"));
    EXPECT_EQ(again.Me()->Gold(), 7) << i;
    hangs();
  }

  // All that the guest carries is moved to the guest's storage, and the guest's program isn't told any more.
  const auto stored = [&]() -> auto& {
    return GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Player, ids["Maud"]});
  };
  const auto things = [&] {
    return host.Run([&] {
      return std::ranges::count_if(stored(), std::not_fn(IsEmptySlot)) +
             std::ranges::count_if(hers()->NonEquipItems(), std::not_fn(IsEmptySlot));
    });
  };
  const auto before = things();
  EXPECT_GT(before, 0);
  host.Run([&] { stored().Assign(hers()->NonEquipItems().Items()), hers()->NonEquipItems().Clear(); });
  ASSERT_TRUE(Enters(Start("Maud"), StartType::Client, "Maud"));
  EXPECT_EQ(things(), before) << "in bag and storage together";
}

TEST_F(LanGuests, WhoHavePlayedElsewhereSinceTheirLineBrokeBringWhatTheyHaveNow) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(maud, StartType::Client, "Maud"));
  network.SetLine({.loss = 1});
  ASSERT_TRUE(Until([&] { return !maud.manager->IsClient() && host.manager->Players().size() == 1; }, 30));
  network.SetLine({});
  ASSERT_TRUE(Enters(maud, StartType::SinglePlayer, "Maud"));
  maud.Run([&] {
    maud.Me()->SetGold(5);
    maud.manager->StopHost();
  });
  ASSERT_TRUE(Enters(maud, StartType::Client, "Maud"));
  Seconds(0.5);
  EXPECT_EQ(maud.Me()->Gold(), 5);
}

// Two players of one name would get each other's whispers, so the second is shown as "maud 2".
TEST_F(LanGuests, HaveANumberWhileANamesakeIsHere) {
  Player &host = Start("Rowan"), &maud = Start("Maud"), &other = Start("Other");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(maud, StartType::Client, "Maud"));
  const auto isCalled = [&](const std::string& name) {
    return Until([&] { return other.Me() && other.Me()->CharacterName() == name; }, 10);
  };
  Play(other, StartType::Client, "maud");
  EXPECT_TRUE(isCalled("maud 2"));
  host.Run([&] { host.manager->WarpCharacter(*host.Me(), "Lanternfen", {0, 0, -50}, false, {}); });
  ASSERT_TRUE(Until([&] { return !maud.Me() && !other.Me(); }));
  EXPECT_TRUE(Until([&] { return maud.Me() && maud.Me()->CharacterName() == "Maud"; }));
  EXPECT_TRUE(isCalled("maud 2")) << "also on the next map, whoever arrives there first";
  for (Player* each : {&other, &maud}) {
    each->Run([&] { each->manager->StopClient(); });
    Seconds(0.3);
  }
  EXPECT_EQ(other.manager->selectedCharacter->CharacterName(), "maud") << "at home";
  Play(other, StartType::Client, "maud");
  EXPECT_TRUE(isCalled("maud"));
}

// What a guest signs names the address that she called. A stranger's machine that answers to a friend's name could
// otherwise pass the signature on, and play her character in that friend's game.
TEST_F(LanGuests, ProveTheirCharacterToTheMachineThatTheirHostsNameLeadsTo) {
  struct Asked {
    int32_t version = 0;
    auto WireFields() { return std::tie(version); }
  };
  std::string publicKey, address, signature;
  const std::string question = engine::NewSecret();
  NetProgram<engine::NetworkManager> host({}, {});
  host.Run([&] {
    host.manager.networkPort = 0;
    engine::NetworkLink& server = host.manager.server;
    server.onConnected.Add(&host.manager, [&](engine::ConnectionId guest) {
      server.Send(guest, GameNetworkingConsts::PROVE_CHARACTER, {question});
    });
    server.OnRequest(engine::Request<Asked, engine::EmptyMessage>{engine::NetworkLink::FIRST_ENGINE_REQUEST},
                     &host.manager, {[&](const engine::RequestHandlerData& data, const Asked&, const auto&) {
                       for (std::string* text : {&publicKey, &address, &signature}) *text = data.reader.ReadText();
                     }});
    ASSERT_TRUE(host.manager.StartServer());
  });
  Player& maud = Start("Maud");
  maud.home = "localhost";
  maud.manager->transportFactory = nullptr;
  maud.Run([&] { GameInstance::Singleton()->networkSetting->networkPort = host.manager.server.Port(); });
  Play(maud, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] {
    host.app.Step(1.0 / 60);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    return !signature.empty();
  }));
  EXPECT_EQ(address, "127.0.0.1");
  EXPECT_TRUE(engine::IsSignedBy(publicKey, engine::Str(question, " at ", address), signature));
}

// Versions of the game play together, though the host's may have monsters that the guest's lacks. She is told so once.
TEST_F(LanGuests, KnowWhenThereIsMoreThanTheySee) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(maud, StartType::Client, "Maud"));
  const auto toldHer = [&] {
    return maud.Run([] {
      return std::ranges::count_if(UIChatHistory::ChatMessages(), [](const ChatMessage& line) {
        return line.message.starts_with("Something here is invisible to you");
      });
    });
  };
  Seconds(1);
  EXPECT_EQ(toldHer(), 0);
  const engine::LogCapture log;
  host.Run([] {
    for (int i = 0; i < 2; ++i) SpawnEntity<BaseGameEntity>("NextYearsDragon");
  });
  Seconds(1);
  EXPECT_EQ(toldHer(), 1);
  EXPECT_TRUE(maud.Me()) << "plays on";
}

TEST_F(LanGuests, ReadWhyTheyAreHomeWhenTheirMapIsDamaged) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));
  ASSERT_TRUE(Enters(maud, StartType::Client, "Maud"));
  maud.Run([] { GameInstance::MapInfos().Get("Lanternfen")->scene.sceneName = "Nowhere"; });
  host.Run([&] { host.manager->ServerSceneChange("Nowhere"); });
  ASSERT_TRUE(Until([&] { return !maud.manager->IsClient(); }));
  EXPECT_TRUE(maud.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); })
                  .starts_with("The others are at a place that your game doesn't have"));
}

// An old hero's id doesn't follow from its key, so it can't prove to a host that it is its player's. Its player reads
// so, and can still host with it.
TEST_F(LanGuests, WithHeroesOfEarlierVersionsReadWhatTheyCanDo) {
  Player& maud = Start("Maud");
  Play(maud, StartType::Client, "Maud", [](PlayerCharacterData& character) { character.SetId("as of old"); });
  EXPECT_FALSE(maud.manager->IsClient());
  EXPECT_TRUE(maud.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); })
                  .starts_with("This hero was made by an earlier version"));
  EXPECT_TRUE(Enters(maud, StartType::Host, "Maud", [](PlayerCharacterData& hers) { hers.SetId("as of old"); }));
}

TEST_F(LanGuests, KeepTheirNamesWhenNewOnesMustBeShorter) {
  Player &host = Start("Rowan"), &maud = Start("Maud");
  for (Player* player : {&host, &maud}) player->Run([] { GameInstance::Singleton()->maxCharacterNameLength = 3; });
  EXPECT_TRUE(Enters(host, StartType::Host, "Rowan"));
  EXPECT_TRUE(Enters(maud, StartType::Client, "Maud"));
}
