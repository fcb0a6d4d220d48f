// Who comes to a game on the local network: friends and strangers, as themselves or not, with too much or too often.
#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/net/Outbox.h"
#include "entities/Burden.h"
#include "gamedata/BaseItem.h"
#include "gamedata/EquipmentItems.h"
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

class LanGuests : public LanPlayers {
 protected:
  // As a host has known somebody's character of that name.
  static KnownCharacter Known(Player& player, const std::string& name, int32_t minutes) {
    return player.Run([&] {
      PlayerCharacterData known;
      known.SetId(name);
      const std::string key = engine::PublicKeyOf(PlayerCharacterDataExtension::SecretOf(known));
      return KnownCharacter{name, key, engine::ToLower(name), name, minutes};
    });
  }
  static void Knows(Player& host, std::vector<KnownCharacter> characters) {
    host.Run([&] {
      PeopleSaveData people;
      people.characters = std::move(characters);
      std::move(people).SavePersistentData(host.home);
    });
  }
};

}  // namespace

// Whoever hosts may: any guest would throw out the others, and kill them, as often as he likes.
TEST_F(LanGuests, CommandNobody) {
  Player &host = Start("Rowan"), &guest = Start("Maud"), &villain = Start("Odo");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  for (Player* each : {&guest, &villain}) {
    each->home = host.home;
    Play(*each, StartType::Client, each == &guest ? "Maud" : "Odo");
    ASSERT_TRUE(Until([&] { return each->Me() != nullptr; }));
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

// His character is what his program says; what it costs the others is not.
TEST_F(LanGuests, AGuestIsNoBurden) {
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
TEST_F(LanGuests, NobodyComesAsAFriendWhoIsAway) {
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
TEST_F(LanGuests, ACharactersIdIsItsPlayers) {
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

TEST_F(LanGuests, AHostCantGoElsewhereAsHisGuest) {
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
    EXPECT_GT(maud.manager->AskedInVainAt(maud.manager->networkAddress, "Rowan"), 0);
  }
}

// In the list of games, anybody can call himself like a friend.
TEST_F(LanGuests, NobodyIsHostAsAFriend) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &thief = Start("Thief"), &maud = Start("Maud");
  const auto setPort = [](Player& player, int32_t port) {
    player.Run([&] { GameInstance::Singleton()->networkSetting->networkPort = port; });
  };
  setPort(host, 6001);
  setPort(thief, 6002);
  for (Player* player : {&host, &thief}) Play(*player, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() && thief.Me(); }));
  const auto comesTo = [&](int32_t port, const std::string& chosen = "Rowan") {
    setPort(maud, port);
    maud.manager->hostId = chosen;
    Play(maud, StartType::Client, "Maud");
    Until([&] { return maud.Me() || !maud.manager->IsClient(); }, 10);
    const bool isIn = maud.Me() != nullptr;
    maud.Run([&] { maud.manager->StopClient(); });
    Seconds(0.5);
    return isIn;
  };
  EXPECT_TRUE(comesTo(6001));
  EXPECT_LT(maud.Run([&] { return maud.manager->AskedInVainAt(maud.manager->networkAddress, "Rowan"); }), 0)
      << "and she knows where he was";
  EXPECT_FALSE(comesTo(6002)) << "she has played with another Rowan";
  EXPECT_NE(maud.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); }).find("Somebody else"),
            std::string::npos);
  EXPECT_GT(maud.manager->AskedInVainAt(maud.manager->networkAddress, "Rowan"), 0)
      << "in her list of games another one comes first";
  EXPECT_TRUE(comesTo(6001));
  const std::string whoeverIsThere;  // she types the address
  EXPECT_TRUE(comesTo(6002, whoeverIsThere));
  EXPECT_FALSE(comesTo(6001)) << "now the stranger is Rowan to her";
  EXPECT_TRUE(comesTo(6001, whoeverIsThere)) << "but he can't keep her from her friend";
  EXPECT_TRUE(comesTo(6001));
  maud.home = "Nowhere";
  EXPECT_FALSE(comesTo(6003));
  EXPECT_GT(maud.manager->AskedInVainAt("Nowhere", "Rowan"), 0) << "who has no game can shout his name, too";
}

TEST_F(LanGuests, AHostReachesNothingElseOfHisGuests) {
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

TEST_F(LanGuests, StrangersDontKeepFriendsOut) {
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

// One machine can have many addresses in its network, and come by each of them once before.
TEST_F(LanGuests, MakeRoomForWhoIsAtHome) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud"), &ada = Start("Ada");
  std::vector<Player*> gang;
  std::vector<KnownCharacter> known{Known(maud, "Maud", 60), Known(ada, "Ada", 60)};
  for (const char* name : {"Eve", "Eva", "Evelyn"}) known.push_back(Known(*gang.emplace_back(&Start(name)), name, 1));
  Knows(host, known);
  host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = 3; });
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  for (Player* each : gang) {
    Play(*each, StartType::Client, each->home);
    ASSERT_TRUE(Until([&] { return each->Me() != nullptr; }));
  }
  for (Player* each : {&maud, &ada}) {
    Play(*each, StartType::Client, each->home);
    EXPECT_TRUE(Until([&] { return each->Me() != nullptr; }, 5)) << each->home;
  }
  EXPECT_TRUE(gang[0]->Me()) << "half of the places are for everybody";
}

// One who comes from where most play makes room for one, not for all who come in the same moment.
TEST_F(LanGuests, AreNoMoreThanTheHostWants) {
  const engine::LogCapture log;
  Player& host = Start("Rowan");
  host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = 2; });
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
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

// Two who play from one house load the next map, and somebody waits for a place.
TEST_F(LanGuests, KeepTheirPlacesOnTheWayToAnotherMap) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &eve = Start("Eve");
  host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = 4; });
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  std::vector<Player*> friends;
  for (const char* name : {"Ada", "Tom", "Maud", "Ida"}) {
    friends.push_back(&Start(name));
    if (friends.size() == 4) friends[3]->home = friends[2]->home;
    Play(*friends.back(), StartType::Client, name);
  }
  const auto areHere = [&] { return std::ranges::all_of(friends, [](Player* each) { return each->Me() != nullptr; }); };
  ASSERT_TRUE(Until(areHere));
  Play(eve, StartType::Client, "Eve");
  EXPECT_TRUE(Until([&] { return !eve.manager->IsClient(); }, 5));
  host.Run([&] { host.manager->WarpCharacter(*host.Me(), "Lanternfen", {0, 0, -50}, false, {}); });
  Play(eve, StartType::Client, "Eve");
  EXPECT_TRUE(Until([&] { return !eve.manager->IsClient(); }, 5));
  EXPECT_TRUE(Until(areHere, 5));
}

// What others see of somebody is his name; what they keep of him is small.
TEST_F(LanGuests, NobodyPassesForAnother) {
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
  EXPECT_FALSE(comes(eve, "Eve", "Eve\n"));
  EXPECT_FALSE(comes(eve, "Eve", "Rowan: yes"));
  EXPECT_TRUE(log.Has("so nobody lets it in")) << "she may have no window";
  EXPECT_FALSE(comes(eve, "Eve", "Eve", 101)) << "a thing's id that fills the host's disk";
  const auto isCalled = [&](Player& who, const std::string& name) {
    return Until([&] { return who.Me() && who.Me()->CharacterName() == name; }, 2);
  };
  const auto comesBeside = [&](Player& who, const char* id, const std::string& name) {
    return comes(who, id, name) && isCalled(who, name + " 2");
  };
  for (const char* name : {"Rowan", "rowan "}) {
    EXPECT_TRUE(comesBeside(eve, "Eve", name)) << "the host keeps his name";
    leave(eve);
  }
  EXPECT_TRUE(comes(eve, "Evelyn", "Evelyn"));
  EXPECT_TRUE(comesBeside(maud, "Madge", "EveIyn")) << "with a capital I";
  leave(maud);
  EXPECT_TRUE(comes(maud, "Maud", "Maud"));
  leave(eve);
  EXPECT_TRUE(comesBeside(eve, "Evelyn", "Maud")) << "who has been known longer by another name";
  EXPECT_TRUE(isCalled(maud, "Maud"));
  leave(maud);
  leave(eve);
  EXPECT_TRUE(comes(eve, "Eve", "Maud"));
  EXPECT_TRUE(comes(maud, "Maud", "Maud")) << "she was here first";
  EXPECT_TRUE(isCalled(eve, "Maud 2")) << "nobody is thrown out by whoever had his name first";
  leave(eve);
  EXPECT_EQ(eve.manager->selectedCharacter->CharacterName(), "Maud");
  EXPECT_TRUE(comesBeside(eve, "Eve", "Maud") && isCalled(maud, "Maud"));

  // A stranger was here before her, calls himself like her, and sits there whenever she wants to play with her friends.
  for (Player* who : {&maud, &eve}) leave(*who);
  EXPECT_TRUE(comes(eve, "Mallory", "Ida"));
  EXPECT_TRUE(comesBeside(maud, "Ida", "Ida")) << "nobody shuts out a friend";

  // One comes when the other isn't there: it was never his alone.
  for (const auto& [first, second] : {std::pair("Oca", "\u041E\u0441\u0430"), {"DarkIce", "Darklce"}}) {
    for (const auto& [who, name] : {std::pair(&maud, first), {&eve, second}}) {
      leave(*who);
      EXPECT_TRUE(comes(*who, name, name));
      leave(*who);
    }
    EXPECT_TRUE(comes(maud, first, first));
    EXPECT_TRUE(comesBeside(eve, second, second) && isCalled(maud, first));
  }

  // Who has nearly the same name has one of her own.
  leave(maud);
  EXPECT_TRUE(comes(eve, "Elia", "Elia") && comes(maud, "Ella", "Ella"));
  leave(eve);
  EXPECT_TRUE(comesBeside(eve, "Elia", "ElIa")) << "which is read as Ella";
  for (Player* who : {&maud, &eve}) leave(*who);
  EXPECT_TRUE(comes(eve, "Eve", "Ella"));
  EXPECT_TRUE(comes(maud, "Ella", "Ella")) << "she was here first";
}

// Rowan would lend her his sword, and she comes an hour later.
TEST_F(LanGuests, NobodySpeaksInTheNameOfAFriendWhoIsAway) {
  Player &host = Start("Rowan"), &maud = Start("Maud"), &eve = Start("Eve");
  Knows(host, {Known(maud, "Maud", 60)});
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  for (Player* who : {&eve, &maud}) {
    Play(*who, StartType::Client, who->home, [](PlayerCharacterData& hero) { hero.SetCharacterName("Maud"); });
    ASSERT_TRUE(Until([&] { return who->Me() != nullptr; }));
    EXPECT_EQ(who->Me()->CharacterName(), who == &eve ? "Maud 2" : "Maud");
  }
}

// Friends of earlier evenings go on, whatever their host's program has learnt about names since.
TEST_F(LanGuests, KeepTheNamesByWhichEarlierVersionsKnewThem) {
  const engine::LogCapture log;
  Player &host = Start("Rowan"), &maud = Start("Maud"), &eve = Start("Eve");
  const std::string maudsKey = maud.Run([] {
    PlayerCharacterData known;
    known.SetId("Maud");
    return engine::PublicKeyOf(PlayerCharacterDataExtension::SecretOf(known));
  });
  host.Run([&] {
    PeopleSaveData people;
    people.characters = {{"Maud", maudsKey, "dark_knight"}};  // it is written without "_" today
    std::move(people).SavePersistentData("Rowan");
  });
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  for (Player* who : {&eve, &maud}) {
    Play(*who, StartType::Client, who->home, [](auto& character) { character.SetCharacterName("Dark_Knight"); });
    EXPECT_TRUE(Until([&] { return who->Me() != nullptr; }, 10)) << who->home;
  }
  EXPECT_TRUE(Until([&] { return eve.Me() && eve.Me()->CharacterName() == "Dark_Knight 2"; }, 2))
      << "who only calls herself so";
}

// Ten machines that came as ever new people left 40,000 buildings on a map within some evenings, and each step there
// took 12 ms.
TEST_F(LanGuests, BuildOnFullMapsWhereTheyAreAtHome) {
  constexpr size_t MANY = 50;
  for (const int32_t minutes : {59, 60}) {
    Player &host = Start(engine::Str("Rowan", minutes)), &maud = Start(engine::Str("Maud", minutes));
    const std::string key = maud.Run([&] {
      PlayerCharacterData known;
      known.SetId(maud.home);
      return engine::PublicKeyOf(PlayerCharacterDataExtension::SecretOf(known));
    });
    host.Run([&] {
      PeopleSaveData people;
      people.characters = {{.id = maud.home, .publicKey = key, .name = "maud", .minutes = minutes}};
      std::move(people).SavePersistentData(host.home);
    });
    Play(host, StartType::Host, host.home);
    ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
    Play(maud, StartType::Client, maud.home);
    ASSERT_TRUE(Until([&] { return maud.Me() != nullptr; }));
    host.Run([&] {
      for (size_t i = 0; i < MANY; ++i) {
        BuildingSaveData floor;
        floor.id = engine::Str("floor ", i), floor.creatorId = "somebody";
        floor.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Floor"));
        floor.position = {12, 50 + static_cast<float>(i), 30};
        ASSERT_TRUE(host.manager->CreateBuildingEntity(floor, true));
      }
      Hero& her = *host.manager->Find<Hero>(maud.Me()->ObjectId());
      her.Building().buildingsOfFullMap = MANY;
      her.Teleport({12, 0, 30}, {});
      her.NonEquipItems().Add(CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/items/Floor")));
    });
    Seconds(0.3);
    maud.Run([&] {
      maud.Me()->Building().CallServerConstructBuilding(static_cast<int16_t>(maud.Me()->NonEquipItems().Count() - 1),
                                                        {12, 0.2f, 33}, {}, 0);
    });
    Seconds(0.3);
    EXPECT_EQ(host.Run([] { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); }),
              MANY + (minutes == 60))
        << minutes;
    players.clear();
  }
}

// Whoever comes again as somebody else has no more than a household of friends.
TEST_F(LanGuests, NewCharactersDontMakeAGuestABiggerBurden) {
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
TEST_F(LanGuests, WhoseLineBrokeComesBackAtOnce) {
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
