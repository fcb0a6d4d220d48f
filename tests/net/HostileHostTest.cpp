// A changed program hosts: it tells its guests what no game would.
#include "character/CharacterBuff.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "engine/net/ObjectChanges.h"
#include "engine/net/Outbox.h"
#include "engine/ui/Text.h"
#include "gamedata/MapInfo.h"
#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/kit/Spoiler.h"
#include "tests/net/LanPlayers.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBase.h"
#include "ui/items/UICharacterQuest.h"
#include "ui/items/UICharacterQuests.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;

namespace {

// What leaves the host is changed here, and then sealed.
class Forger final : public engine::Transport {
 public:
  using ConnectionId = engine::ConnectionId;
  using Forge = std::function<std::vector<uint8_t>(std::span<const uint8_t>)>;
  explicit Forger(std::unique_ptr<engine::Transport> line) : line_(std::move(line)) {}
  std::map<ConnectionId, std::unique_ptr<engine::PacketSeal>> seals;
  Forge forge;

  bool StartServer(uint16_t port, int limit) override { return line_->StartServer(port, limit); }
  bool StartClient(const std::string& address, uint16_t port) override { return line_->StartClient(address, port); }
  void Stop() override { line_->Stop(); }
  uint16_t Port() const override { return line_->Port(); }
  void Step() override { line_->Step(); }
  bool Next(engine::TransportEvent& event) override { return line_->Next(event); }
  bool Send(ConnectionId to, int channel, engine::Delivery delivery, std::span<const uint8_t> packet) override {
    const auto seal = seals.find(to);
    if (seal == seals.end()) return line_->Send(to, channel, delivery, packet);
    const auto told = forge ? forge(packet) : std::vector<uint8_t>(packet.begin(), packet.end());
    return told.empty() || line_->Send(to, channel, delivery, seal->second->Close(told));
  }
  void Flush() override { line_->Flush(); }
  void Admit(ConnectionId connection) override { line_->Admit(connection); }
  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, engine::DisconnectReason why) override {
    line_->Disconnect(connection, data, why);
  }
  int RoundTripMs(ConnectionId connection) const override { return line_->RoundTripMs(connection); }
  size_t WaitingBytes(ConnectionId connection) const override { return line_->WaitingBytes(connection); }

 private:
  std::unique_ptr<engine::Transport> line_;
};

// Changes values in frames that stay well formed, says some twice or again, and others never.
class Liar {
 public:
  Liar(Dice& dice, int oneIn) : dice_(dice), oneIn_(oneIn) {}

  std::vector<uint8_t> Change(std::span<const uint8_t> packet) {
    ByteReader in(packet);
    ByteWriter out;
    while (in.Left() > 0 && !in.Failed()) {
      const uint32_t kind = in.ReadPackedUInt();
      if (kind == engine::frame::STATE) State(in, out);
      else if (kind == engine::frame::REPEATED) Repeated(in, out);
      else Frame(kind, in.ReadBytes(in.ReadPackedUInt()), out);
    }
    return out.Take();
  }

 private:
  using Bytes = std::vector<uint8_t>;
  static Bytes Copy(std::span<const uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }
  bool Odd(int times = 1) { return dice_.OneIn(oneIn_ * times); }

  Bytes OddBytes(size_t size) {
    ByteWriter writer;
    while (writer.Size() < size) switch (dice_.Any(0, 5)) {
        case 0:
          writer.Write(dice_.AnyOf(std::array{0.0f, -1.0f, 1e9f, -3e38f, 9e5f, std::nanf(""), HUGE_VALF}));
          break;
        case 1:
          writer.Write(dice_.AnyOf(std::array{0, 1, 2, -1, 100, INT32_MAX, INT32_MIN, 32767, 65536}));
          break;
        case 2:
        case 3:
          writer.Write(ids_.empty() ? 0u : dice_.AnyOf(ids_));
          break;
        default:
          writer.Write(dice_.AnyOf(std::array<uint8_t, 8>{0, 1, 2, 5, 127, 128, 240, 255}));
      }
    Bytes bytes = writer.Take();
    bytes.resize(size);
    return bytes;
  }
  Bytes Value(std::span<const uint8_t> value) {
    Bytes bytes = Copy(value);
    if (bytes.empty() || !Odd()) return bytes;
    const size_t size = dice_.AnyOf(std::array<size_t, 4>{1, 1, 4, 4});
    if (dice_.Any(0, 3) == 0) {
      const auto& others = values_[bytes.size()];
      if (!others.empty()) return dice_.AnyOf(others);
    }
    const size_t length = std::min(size, bytes.size());
    const auto at = static_cast<size_t>(dice_.Any(0, static_cast<int>(bytes.size() - length)));
    const Bytes odd = OddBytes(length);
    std::ranges::copy(odd, bytes.begin() + static_cast<ptrdiff_t>(at));
    return bytes;
  }
  void Remember(std::span<const uint8_t> value) {
    auto& others = values_[value.size()];
    if (others.size() < 50) others.push_back(Copy(value));
    else others[static_cast<size_t>(dice_.Any(0, 49))].assign(value.begin(), value.end());
  }
  void Entries(ByteReader& in, ByteWriter& out) {
    engine::EntryWriter writer(out);
    for (engine::Entry entry{.isLast = false}; !entry.isLast;) {
      entry = engine::ReadEntry(in);
      if (in.Failed()) return;
      const auto value = entry.value.ReadBytes(entry.value.Left());
      Remember(value);
      writer.Add(entry.index, Value(value));
    }
    writer.Finish();
  }
  void State(ByteReader& in, ByteWriter& out) {
    out.WritePackedUInt(engine::frame::STATE);
    out.Write(in.Read<uint16_t>());
    while (in.Left() > 0) {
      const auto slot = in.Read<uint16_t>();
      out.Write(slot);
      if (slot == 0) return;
      Entries(in, out);
    }
  }
  void Repeated(ByteReader& in, ByteWriter& out) {
    out.WritePackedUInt(engine::frame::REPEATED);
    out.Write(in.Read<uint32_t>());
    while (in.Left() > 0) {
      const auto slot = in.Read<uint16_t>();
      out.Write(slot);
      if (slot == 0) return;
      const auto tag = in.Read<uint8_t>();
      out.Write(tag);
      if (!(tag & 128)) continue;
      out.WritePackedUInt(in.ReadPackedUInt());
      const Bytes payload = Value(in.ReadBytes(in.ReadPackedUInt()));
      out.WritePackedUInt(static_cast<uint32_t>(payload.size()));
      out.WriteBytes(payload);
    }
  }
  Bytes Spawn(ByteReader in) {
    ByteWriter out;
    ids_.push_back(in.ReadPackedUInt());
    out.WritePackedUInt(ids_.back());
    out.WritePackedLong(in.ReadPackedLong());
    const auto isSceneObject = in.Read<bool>();
    out.Write(isSceneObject);
    if (isSceneObject) {
      out.WritePackedUInt(in.ReadPackedUInt());
    } else {
      templates_.push_back(in.Read<uint32_t>());
      out.Write(Odd(4) ? dice_.AnyOf(templates_) : templates_.back());
    }
    const Bytes pose = Copy(in.ReadBytes(2 * sizeof(Vector3)));
    out.WriteBytes(Odd(2) ? OddBytes(pose.size()) : pose);
    const auto hasValues = in.Read<bool>();
    out.Write(hasValues);
    out.Write(in.Read<uint32_t>());
    if (hasValues) Entries(in, out);
    out.WriteBytes(in.ReadBytes(in.Left()));
    return out.Take();
  }
  void Frame(uint32_t kind, std::span<const uint8_t> payload, ByteWriter& out) {
    const Bytes told = kind == engine::frame::SPAWN   ? Spawn(ByteReader(payload))
                       : kind == engine::frame::SCENE ? Copy(payload)
                                                      : Value(payload);
    const int times = Odd(10) ? dice_.Any(0, 2) : 1;
    for (int i = 0; i < times; ++i) Write(kind, told, out);
    auto& earlier = frames_[kind];
    if (!earlier.empty() && Odd(10)) Write(kind, Value(dice_.AnyOf(earlier)), out);
    if (earlier.size() < 100) earlier.push_back(told);
    else earlier[static_cast<size_t>(dice_.Any(0, 99))] = told;
  }
  static void Write(uint32_t kind, const Bytes& payload, ByteWriter& out) {
    out.WritePackedUInt(kind);
    out.WritePackedUInt(static_cast<uint32_t>(payload.size()));
    out.WriteBytes(payload);
  }

  Dice& dice_;
  int oneIn_;
  std::vector<uint32_t> ids_, templates_;
  std::map<size_t, std::vector<Bytes>> values_;
  std::map<uint32_t, std::vector<Bytes>> frames_;
};

class HostileHost : public LanPlayers {
 protected:
  void SetUp() override {
    host = &Start("Rowan");
    maud = &Start("Maud");
    host->manager->transportFactory = [this](const engine::TransportOptions& options) {
      auto line = std::make_unique<Forger>(network.MakeTransport(options));
      forger = line.get();
      return line;
    };
    host->app.At(engine::Stage::Pointer).Add(nullptr, [this] {
      for (const engine::NetworkPlayer* player : host->manager->Players())
        if (engine::Outbox* line = host->manager->server.FindOutbox(player->connection); line && line->saysUnder)
          forger->seals[player->connection] = std::move(line->saysUnder);
    });
    Play(*host, StartType::Host, "Rowan");
    ASSERT_TRUE(Until([&] { return host->Me() != nullptr; }));
    ASSERT_TRUE(ComesIn());
  }
  bool ComesIn() {
    Play(*maud, StartType::Client, "Maud");
    Until([&] { return maud->Me() || !maud->manager->IsClient(); }, 5);
    return maud->Me();
  }
  void Leave() {
    maud->Run([&] { maud->manager->StopHost(); });
    Seconds(0.2);
  }

  void Travel() {
    host->Run([&] {
      const bool isHome = BaseGameNetworkManager::CurrentMapInfo()->Id() == "Willowmere";
      if (Hero* rowan = GameInstance::PlayingCharacterEntity())
        host->manager->WarpCharacter(*rowan, isHome ? "Lanternfen" : "Willowmere", {0, 0, -50}, false, {});
    });
  }

  // She does this and that, and is told whatever fits for it.
  void HearLies(int frames) {
    for (int frame = 0; frame < frames && maud->manager->IsClient(); ++frame) {
      if (frame % 200 == 199 && dice.OneIn(2)) Travel();
      maud->Run([&] {
        if (!maud->Me()) return;
        mauds.Act();
        Hero& me = *GameInstance::PlayingCharacterEntity();
        if (frame % 60 == 30) {
          PlayerCharacterData spoiled;
          PlayerCharacterDataExtension::CloneTo(me, spoiled);
          Spoiler spoiler(dice, dice.Any(1, 40));
          SerializationSurrogate<PlayerCharacterData>::Members(spoiler, spoiled);
          PlayerCharacterDataExtension::CloneTo(spoiled, me);  // as if it had come so
        }
        if (frame % 30 == 0 && me.CanAttack()) me.Attack(false);
        if (const auto* scene = frame % 20 ? nullptr : BaseUISceneGameplay::Singleton())
          dice.AnyOf(scene->gameObject->GetComponentsInChildren<UIBase>(true))->Toggle();
      });
      Frame();
    }
  }
  void PlaysOnAtHome() {
    Play(*maud, StartType::SinglePlayer, "Maud");
    const auto isThere = [&] { return maud->Me() != nullptr; };
    ASSERT_TRUE(Until(isThere));
    for (int lives = 3; lives > 0; --lives) {  // what burns her may still go on
      maud->Run([&] {
        if (maud->Me()->IsDead()) GameInstance::ServerCharacterHandlers()->Respawn(0, *maud->Me());
      });
      Seconds(0.5);
      ASSERT_TRUE(Until(isThere));  // her bed may be on another map
    }
    Hero& me = *maud->Me();
    EXPECT_FALSE(me.IsDead()) << me.CurrentHp() << " of " << me.MaxHp();
    EXPECT_LT(std::abs(me.transform->Position().y), 100);
    EXPECT_GE(me.Level(), 1);
    for (const int32_t owned : {me.Exp(), me.Gold(), me.UserGold(), me.UserCash()}) EXPECT_GE(owned, 0);
    for (const float points : {me.StatPoint(), me.SkillPoint()}) EXPECT_GE(points, 0);
    for (const CharacterSkillUsagePtr& usage : me.SkillUsages())
      if (usage->GetSkill()) EXPECT_LT(usage->coolDownRemainsDuration, 1000);
  }

  Player *host = nullptr, *maud = nullptr;
  Forger* forger = nullptr;
  const int seed = Setting("KALVORA_LIES_SEED", 7);
  Dice dice{seed};
  Gang gang;
  RandomPlayer mauds{gang, seed};
};

}  // namespace

TEST_F(HostileHost, LeadsNobodyInCircles) {
  const Vector3 place = host->Me()->transform->Position() + Vector3{2, 0, 0};
  const auto show = [&](const char* path) {
    const uint32_t id = host->Run([&] {
      engine::NetworkObject* made = host->manager->Instantiate(engine::NameHash(path), place);
      EXPECT_TRUE(host->manager->Spawn(*made));
      return made->ObjectId();
    });
    EXPECT_TRUE(Until([&] { return maud->manager->Find(id) != nullptr; }));
    return id;
  };
  const uint32_t horse = show("entities/vehicles/Horse"), wolf = show("entities/monsters/GreyWolf");
  maud->Run([&] {  // what she is told stays with her
    maud->manager->Find<VehicleEntity>(horse)->syncPassengerIds.Assign({horse});
    auto& told = *maud->manager->Find<BaseMonsterCharacterEntity>(wolf);
    told.summonerObjectId.Set(wolf);
    told.summonType.Set(SummonType::Skill);
    EXPECT_FALSE(told.GetInfo().hasSummoner);
  });
  Seconds(0.5);
  EXPECT_TRUE(maud->Me());
}

// Who has summoned one is asked who has summoned him. Of 34,000 that he showed her, her program ended by that.
TEST_F(HostileHost, ShowsNobodyWhoWasSummonedByThousandsInTurn) {
  std::vector<uint32_t> slimes(12);
  host->Run([&] {
    for (uint32_t& slime : slimes) {
      engine::NetworkObject* made = host->manager->Instantiate(engine::NameHash("entities/monsters/MeadowSlime"),
                                                               host->Me()->transform->Position());
      ASSERT_TRUE(host->manager->Spawn(*made));
      slime = made->ObjectId();
    }
  });
  ASSERT_TRUE(Until([&] { return maud->manager->Find(slimes.back()) != nullptr; }));
  maud->Run([&] {
    const auto told = [&](size_t i) { return maud->manager->Find<BaseMonsterCharacterEntity>(slimes[i]); };
    for (size_t i = 1; i < slimes.size(); ++i) told(i)->summonerObjectId.Set(slimes[i - 1]);
    EXPECT_FALSE(told(11)->GetInfo().hasSummoner);
    EXPECT_EQ(told(2)->GetInfo().summonerObjectId, slimes[1]);
  });
}

// Neither with what only his own game knows, which nobody sees or throws away at home, nor with more than any friend
// would let in again.
TEST_F(HostileHost, FillsNobodysBagForGood) {
  const auto fillsHerBagWith = [&](int count, int32_t firstId, int32_t step) {
    host->Run([&] {
      std::vector<CharacterItemPtr> things;
      for (int i = 0; i < count; ++i) things.push_back(CharacterItem::Create(firstId + i * step));
      GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud")->NonEquipItems().Assign(things);
    });
    Seconds(0.5);
    Leave();
    Play(*maud, StartType::SinglePlayer, "Maud");
    EXPECT_TRUE(Until([&] { return maud->Me() != nullptr; }));
    maud->Run([&] {
      Hero& me = *maud->Me();
      EXPECT_FALSE(CharacterDataExtension::IncreasingItemsWillOverwhelming(me, BaseGameData::MakeDataId("Apple"), 1));
      EXPECT_LT(me.NonEquipItems().Count(), 100);
    });
    Leave();
  };
  fillsHerBagWith(60, 1000, 1);
  ASSERT_TRUE(ComesIn());
  fillsHerBagWith(5000, BaseGameData::MakeDataId("Apple"), 0);
}

static size_t SizeOf(const auto& what) {
  ByteWriter writer;
  if constexpr (requires { what.Quests(); }) PlayerCharacterDataExtension::SerializeCharacterData(what, writer);
  else engine::WriteWire(writer, what);
  return writer.Size();
}

// Twice as much each time: after four evenings nobody's game let her in any more, for she said more than any player.
TEST_F(HostileHost, LoadsNobodyMoreAndMoreFromEveningToEvening) {
  constexpr size_t LITTLE = 33 << 10;  // bytes
  const auto herSize = [&] { return maud->Run([&] { return SizeOf(*maud->manager->selectedCharacter); }); };
  for (int evening = 0; evening < 5; ++evening) {
    if (evening > 0) ASSERT_TRUE(ComesIn()) << "evening " << evening;
    const size_t most = std::max(LITTLE, herSize() * 19 / 10);
    host->Run([&] {
      Hero& her = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud");
      CharacterQuest hunt;
      for (int32_t monster = 0; monster < 200; ++monster) hunt.killedMonsters[1'000'000'000 + monster] = 1'000'000'000;
      std::vector<CharacterQuestPtr> quests = her.Quests().Items();
      for (size_t size = SizeOf(her); size + 2500 < most; size += 2100) {
        quests.push_back(std::make_shared<CharacterQuest>(hunt));
        quests.back()->dataId = 1000 + static_cast<int32_t>(quests.size());
      }
      her.Quests().Assign(std::move(quests));
    });
    Seconds(2);
    Leave();
  }
  EXPECT_LT(herSize(), 2 * LITTLE);
  EXPECT_TRUE(ComesIn());
}

// The same with her chest at home, of which she is told in his game: there it took a few moments.
TEST_F(HostileHost, FillsNobodysChestAtHome) {
  std::vector<CharacterItemPtr> apples;
  for (const size_t count : {1000, 1900, 3600, 6800}) {
    host->Run([&] {
      while (apples.size() < count) apples.push_back(CharacterItem::Create(BaseGameData::MakeDataId("Apple")));
      const engine::ConnectionId line =
          GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud")->ConnectionId();
      host->manager->server.Send(line, GameNetworkingConsts::NOTIFY_STORAGE_OPENED,
                                 {.storageType = StorageType::Player, .storageOwnerId = "Maud"});
      host->manager->server.Send(line, GameNetworkingConsts::NOTIFY_STORAGE_ITEMS_UPDATED, apples);
    });
    Seconds(1.5);
  }
  Leave();
  maud->Run([&] {
    const CharacterItemList kept =
        GameInstance::Singleton()->saveSystem->LoadPlayerStorage(maud->manager->selectedCharacter.get());
    EXPECT_LT(SizeOf(kept.Items()), 64u << 10) << kept.Count();
  });
}

// A house is solid: whoever is in there can't take a step.
TEST_F(HostileHost, ShutsNobodyIntoAHouseForGood) {
  constexpr Vector3 HOUSE{8, 0, 15};
  for (const float height : {0.0f, 2.5f}) {
    host->Run([&] {
      GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud")->Teleport(HOUSE + Vector3{0, height, 0},
                                                                                      {});
    });
    Seconds(1);
    ASSERT_LT(Distance(maud->Me()->transform->Position(), HOUSE), 3);
    Leave();
    Play(*maud, StartType::SinglePlayer, "Maud");
    ASSERT_TRUE(Until([&] { return maud->Me() != nullptr; }));
    EXPECT_GT(Distance(maud->Me()->transform->Position(), HOUSE), 2.5f);
    Leave();
    ASSERT_TRUE(ComesIn());
  }
}

// Each of the three hundred pets that she is said to have is one wolf, with three hundred buffs.
TEST_F(HostileHost, GivesNobodysCreaturesMoreBuffsThanTheyCanHave) {
  Leave();
  Play(*maud, StartType::SinglePlayer, "Maud");  // her program has loaded what her creatures have, and saves it now
  ASSERT_TRUE(Until([&] { return maud->Me() != nullptr; }));
  Leave();
  ASSERT_TRUE(ComesIn());
  host->Run([&] {
    Hero& guest = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud");
    engine::NetworkObject* made =
        host->manager->Instantiate(engine::NameHash("entities/monsters/GreyWolf"), guest.transform->Position());
    ASSERT_TRUE(host->manager->Spawn(*made));
    for (int i = 0; i < 300; ++i) {
      const CharacterBuffPtr buff = CharacterBuff::Create(BuffType::SkillBuff, 1 + i, 1);
      buff->buffRemainsDuration = 1000;
      made->gameObject->GetComponent<BaseMonsterCharacterEntity>()->Buffs().Add(buff);
      const CharacterSummonPtr pet = CharacterSummon::Create(SummonType::Custom, 1 + i);
      pet->objectId = made->ObjectId();
      guest.Summons().Add(pet);
    }
  });
  Seconds(2.5);
  maud->Run([&] {
    const auto buffs = GameInstance::Singleton()->saveSystem->LoadSummonBuffs(*maud->manager->selectedCharacter);
    EXPECT_FALSE(buffs.empty());
    EXPECT_LT(buffs.size(), 1000) << "no friend would let her in again";
  });
}

// A name of a million letters above his head took gigabytes, and held up all who met him for sixteen seconds.
TEST_F(HostileHost, CallsHimselfByNoMoreThanFitsAScreen) {
  host->Run([&] { host->Me()->SetCharacterName(std::string(30'000, 'W')); });
  Seconds(1);
  maud->Run([] {
    size_t most = 0;
    for (engine::BaseText* text : engine::App::Current().scenes.FindAll<engine::BaseText>())
      if (text->text.starts_with("WWW")) most = std::max(most, text->Layout().Glyphs().size());
    EXPECT_GT(most, 10u) << "she sees it";
    EXPECT_LT(most, 2000u);
  });
}

// All that she is said to have comes at once, with her hero. Of 100,000 quests each would have had its place in her
// list.
TEST_F(HostileHost, FillsNobodysListsWithMoreThanAnybodyReads) {
  host->Run([&] {
    const Hero& her = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById("Maud");
    engine::NetworkObject* made =
        host->manager->Instantiate(engine::NameHash("entities/heroes/ValefolkMale"), her.transform->Position());
    Hero& twin = *made->gameObject->GetComponent<Hero>();
    PlayerCharacterDataExtension::CloneTo(her, twin);
    CharacterQuest tracked;
    tracked.dataId = GameInstance::Quests().begin()->first;
    tracked.isTracking = true;
    std::vector<CharacterQuestPtr> quests(4000);
    for (CharacterQuestPtr& quest : quests) quest = std::make_shared<CharacterQuest>(tracked);
    twin.Quests().Assign(std::move(quests));
    ASSERT_TRUE(host->manager->Spawn(*made, her.ConnectionId()));
  });
  ASSERT_TRUE(Until([&] { return maud->Me() && maud->Me()->Quests().Count() == 4000; }));
  maud->Run([] {  // she looks into her log
    for (auto* list : BaseUISceneGameplay::Singleton()->gameObject->GetComponentsInChildren<UICharacterQuests>(true))
      list->Show();
  });
  Seconds(0.5);
  const size_t shown = maud->Run([] { return engine::App::Current().scenes.FindAll<UICharacterQuest>().size(); });
  EXPECT_GT(shown, 10u);
  EXPECT_LE(shown, 3100u);
}

// KALVORA_LIES=100 KALVORA_LIES_SEED=5 ./check 'HostileHost*' tells more of them, and others.
TEST_F(HostileHost, SendsHisGuestsHomeFitToPlay) {
  const engine::LogCapture log;
  for (int round = 0, rounds = Setting("KALVORA_LIES", 1); round < rounds; ++round) {
    SCOPED_TRACE(round);
    Liar liar(dice, dice.AnyOf(std::array{20, 5, 100, 400}));
    forger->forge = [&](std::span<const uint8_t> packet) { return liar.Change(packet); };
    if (round > 0) Until([&] { return host->Me() != nullptr; }), ComesIn();
    HearLies(dice.Any(60, rounds > 1 ? 600 : 120));
    forger->forge = nullptr;
    Leave();
    PlaysOnAtHome();
    if (HasFatalFailure()) return;
    Leave();
  }
  if (std::getenv("KALVORA_LIES")) std::cout << gang.Deeds();
}
