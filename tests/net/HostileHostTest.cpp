// A changed program hosts: it tells its guests what no game would.
#include <chrono>

#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/net/ObjectChanges.h"
#include "engine/net/Outbox.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Skill.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/ItemLists.h"
#include "tests/net/HostilePlayers.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBase.h"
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
    const std::vector<uint8_t> told = forge ? forge(packet) : Bytes(packet);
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
  static std::vector<uint8_t> Bytes(std::span<const uint8_t> packet) { return {packet.begin(), packet.end()}; }
  std::unique_ptr<engine::Transport> line_;
};

// Changes values in frames that stay well formed.
class Liar {
 public:
  Liar(engine::SeededRandom& random, int oneIn) : random_(random), oneIn_(oneIn) {}
  std::map<std::string, int> changed;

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
  bool Odd(int times = 1) { return Any(random_, 1, oneIn_ * times) == 1; }

  Bytes OddBytes(size_t size) {
    ByteWriter writer;
    while (writer.Size() < size) switch (Any(random_, 0, 5)) {
        case 0:
          writer.Write(AnyOf(random_, std::array{0.0f, -1.0f, 1e9f, -3e38f, 9e5f, std::nanf(""), HUGE_VALF}));
          break;
        case 1:
          writer.Write(AnyOf(random_, std::array{0, 1, 2, -1, 100, INT32_MAX, INT32_MIN, 32767, 65536}));
          break;
        case 2:
        case 3:
          writer.Write(ids_.empty() ? 0u : AnyOf(random_, ids_));
          break;
        default:
          writer.Write(AnyOf(random_, std::array<uint8_t, 8>{0, 1, 2, 5, 127, 128, 240, 255}));
      }
    Bytes bytes = writer.Take();
    bytes.resize(size);
    return bytes;
  }
  Bytes Value(std::span<const uint8_t> value) {
    Bytes bytes(value.begin(), value.end());
    if (bytes.empty() || !Odd()) return bytes;
    const size_t size = AnyOf(random_, std::array<size_t, 4>{1, 1, 4, 4});
    if (Any(random_, 0, 3) == 0) {
      const auto& others = values_[bytes.size()];
      if (!others.empty()) return AnyOf(random_, others);
    }
    const size_t length = std::min(size, bytes.size());
    const auto at = static_cast<size_t>(Any(random_, 0, static_cast<int>(bytes.size() - length)));
    const Bytes odd = OddBytes(length);
    std::ranges::copy(odd, bytes.begin() + static_cast<ptrdiff_t>(at));
    return bytes;
  }
  void Remember(std::span<const uint8_t> value) {
    auto& others = values_[value.size()];
    if (others.size() < 50) others.emplace_back(value.begin(), value.end());
    else others[static_cast<size_t>(Any(random_, 0, 49))].assign(value.begin(), value.end());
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
  void Frame(uint32_t kind, std::span<const uint8_t> payload, ByteWriter& out) {
    ++changed[engine::Str(kind)];
    Bytes told;
    if (kind == engine::frame::SPAWN) {
      ByteReader in(payload);
      ids_.push_back(ByteReader(in).ReadPackedUInt());
      ByteWriter spawn;
      const auto copyPacked = [&] { spawn.WritePackedUInt(in.ReadPackedUInt()); };
      copyPacked();
      spawn.WritePackedLong(in.ReadPackedLong());
      const auto flags = in.Read<uint8_t>();
      spawn.Write(flags);
      if (flags & 1) copyPacked();
      else {
        const auto made = in.Read<uint32_t>();
        templates_.push_back(made);
        spawn.Write(Odd(4) ? AnyOf(random_, templates_) : made);
      }
      spawn.WriteBytes(Odd(8) ? OddBytes(24) : Bytes(Span(in.ReadBytes(24))));
      const bool more = in.Read<bool>();
      spawn.Write(more);
      spawn.Write(in.Read<uint32_t>());
      if (more) Entries(in, spawn);
      spawn.WriteBytes(in.ReadBytes(in.Left()));
      told = in.Failed() ? Bytes(payload.begin(), payload.end()) : spawn.Take();
    } else {
      told = kind == engine::frame::SCENE ? Bytes(payload.begin(), payload.end()) : Value(payload);
    }
    const int times = Odd(10) ? Any(random_, 0, 2) : 1;
    for (int i = 0; i < times; ++i) Write(kind, told, out);
    auto& earlier = frames_[kind];
    if (!earlier.empty() && Odd(10)) Write(kind, Value(AnyOf(random_, earlier)), out);
    if (earlier.size() < 100) earlier.push_back(told);
    else earlier[static_cast<size_t>(Any(random_, 0, 99))] = told;
  }
  static Bytes Span(std::span<const uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }
  static void Write(uint32_t kind, const Bytes& payload, ByteWriter& out) {
    out.WritePackedUInt(kind);
    out.WritePackedUInt(static_cast<uint32_t>(payload.size()));
    out.WriteBytes(payload);
  }

  engine::SeededRandom& random_;
  int oneIn_;
  std::vector<uint32_t> ids_, templates_;
  std::map<size_t, std::vector<Bytes>> values_;
  std::map<uint32_t, std::vector<Bytes>> frames_;
};

class HostileHost : public HostilePlayers {
 protected:
  void Meet() {
    setvbuf(stdout, nullptr, _IONBF, 0);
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
    Come();
  }
  void Come() {
    Play(*maud, StartType::Client, "Maud");
    ASSERT_TRUE(Until([&] { return maud->Me() != nullptr; }));
    Seconds(0.5);
  }
  engine::ConnectionId Hers() { return host->manager->Players().back()->connection; }
  Hero& Shown() { return *host->manager->Find<Hero>(maud->Me()->ObjectId()); }  // hers, at the host's
  void Tell(uint32_t kind, const engine::PayloadWriter& write) {
    host->Run([&] {
      const std::array to{Hers()};
      host->manager->server.SendFrame(to, kind, engine::Delivery::ReliableOrdered, 0, write);
    });
  }
  // Whoever has been a guest of such a host plays on at home.
  void GoHome() {
    maud->Run([&] { maud->manager->StopClient(); });
    Seconds(0.5);
    Play(*maud, StartType::SinglePlayer, "Maud");
    ASSERT_TRUE(Until([&] { return maud->Me() != nullptr; }));
  }
  double Longest(const std::function<void()>& what, int frames = 30) {  // ms of her steps
    what();
    double longest = 0;
    for (int i = 0; i < frames; ++i) {
      network.Advance(1.0 / 60);
      host->app.Step(1.0 / 60);
      const auto begin = std::chrono::steady_clock::now();
      maud->app.Step(1.0 / 60);
      const double took = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
      longest = std::max(longest, took);
    }
    return longest;
  }

  Player *host = nullptr, *maud = nullptr;
  Forger* forger = nullptr;
};

}  // namespace

TEST_F(HostileHost, X1VehicleDrivesItself) {
  Meet();
  const uint32_t horse = host->Run([&] {
    auto* made = host->manager->Instantiate(engine::NameHash("entities/vehicles/Horse"),
                                            host->Me()->transform->Position() + Vector3{2, 0, 0});
    EXPECT_TRUE(host->manager->Spawn(*made));
    return made->ObjectId();
  });
  ASSERT_TRUE(Until([&] { return maud->manager->Find(horse) != nullptr; }));
  maud->Run([&] {
    auto& hers = *maud->manager->Find<VehicleEntity>(horse);
    if (hers.syncPassengerIds.Count() == 0) hers.syncPassengerIds.Add(horse);
    else hers.syncPassengerIds.Set(0, horse);
  });
  Seconds(1);
}

TEST_F(HostileHost, X2MonsterSummonsItself) {
  Meet();
  const uint32_t wolf = host->Run([&] {
    uint32_t id = 0;
    for (const engine::NetworkObject* object : host->manager->SpawnedObjects())
      if (object->gameObject->GetComponent<BaseMonsterCharacterEntity>()) id = object->ObjectId();
    host->manager->Find<BaseMonsterCharacterEntity>(id)->Teleport(host->Me()->transform->Position(), {});
    return id;
  });
  ASSERT_TRUE(Until([&] { return maud->manager->Find(wolf) != nullptr; }));
  maud->Run([&] {
    auto& hers = *maud->manager->Find<BaseMonsterCharacterEntity>(wolf);
    hers.summonerObjectId.Set(wolf);
    hers.summonType.Set(SummonType::Skill);
  });
  Seconds(1);
  maud->Run([&] { maud->manager->Find<BaseMonsterCharacterEntity>(wolf)->GetInfo(); });
}

TEST_F(HostileHost, X3EveryTemplate) {
  Meet();
  std::vector<std::string> paths;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("assets"))
    if (entry.path().extension() == ".json")
      paths.push_back(std::filesystem::relative(entry.path(), "assets").replace_extension().string());
  std::ranges::sort(paths);
  int made = 0;
  uint32_t id = 40000;
  for (const std::string& path : paths) {
    if (!maud->app.assets.FindTemplate(engine::NameHash(path))) continue;
    SCOPED_TRACE(path);
    const size_t before = maud->manager->SpawnedObjects().size();
    Tell(engine::frame::SPAWN, [&](ByteWriter& writer) {
      writer.WritePackedUInt(++id);
      writer.WritePackedLong(-1);
      writer.Write<uint8_t>(0);
      writer.Write(engine::NameHash(path));
      writer.Write(maud->Me() ? maud->Me()->transform->Position() : Vector3{});
      writer.Write(Vector3{});
      writer.Write(false);
      writer.Write(uint32_t{0});
    });
    for (int i = 0; i < 4; ++i) Frame();
    if (maud->manager->SpawnedObjects().size() > before) {
      ++made;
      if (!path.starts_with("entities")) printf("MADE %s\n", path.c_str());
    }
    ASSERT_TRUE(maud->manager->IsClient()) << path;
    ASSERT_TRUE(maud->Me()) << path;
  }
  printf("made %d of %zu\n", made, paths.size());
  GoHome();
}

TEST_F(HostileHost, X4Stalls) {
  Meet();
  printf("quiet %f ms\n", Longest([] {}));
  const uint32_t me = maud->Me()->ObjectId();
  printf("repeated %f ms\n", Longest([&] {
           host->Run([&] {
             ByteWriter packet;
             packet.WritePackedUInt(engine::frame::REPEATED);
             packet.Write(static_cast<uint32_t>(host->manager->ServerTimestamp()));
             packet.Write(static_cast<uint16_t>(me));
             packet.Write(uint8_t{128});
             packet.WritePackedUInt(GameNetworkingConsts::CHAT.type.id);
             packet.WritePackedUInt(30000);
             packet.WriteBytes(std::vector<uint8_t>(30000));
             for (int i = 0; i < 10000; ++i) packet.Write(static_cast<uint16_t>(me)), packet.Write(uint8_t{0});
             host->manager->server.FindOutbox(Hers())->Add(engine::Delivery::Unreliable, 0, packet.Bytes());
           });
         }));
}
TEST_F(HostileHost, X4bStalls) {
  Meet();
  printf("2000 spawns %f ms\n", Longest([&] {
           uint32_t id = 50000;
           for (int i = 0; i < 300; ++i)
             Tell(engine::frame::SPAWN, [&](ByteWriter& writer) {
               writer.WritePackedUInt(++id);
               writer.WritePackedLong(-1);
               writer.Write<uint8_t>(0);
               writer.Write(engine::NameHash("entities/heroes/ValefolkMale"));
               writer.Write(maud->Me()->transform->Position());
               writer.Write(Vector3{});
               writer.Write(false);
               writer.Write(uint32_t{0});
             });
         }));
}
TEST_F(HostileHost, X4cStalls) {
  Meet();
  printf("2000 scenes %f ms\n", Longest(
                                    [&] {
                                      for (int i = 0; i < 100; ++i)
                                        Tell(engine::frame::SCENE, [&](ByteWriter& writer) {
                                          writer.WritePackedUInt(3);
                                          writer.Write(i % 2 ? "Willowmere" : "Lanternfen");
                                        });
                                    },
                                    60));
}

TEST_F(HostileHost, X5Luggage) {
  Meet();
  host->Run([&] {
    std::vector<CharacterItemPtr> items;
    const auto* potion = engine::App::Current().assets.Load<BaseItem>("data/items/RedPotion");
    for (int i = 0; i < 20000; ++i) {
      items.push_back(CharacterItem::Create(i % 2 ? potion->DataId() : i, 1, 1));
      items.back()->sockets.resize(200);
      items.back()->durability = 1;
    }
    Shown().NonEquipItems().Assign(items);
    for (int i = 0; i < 255; ++i) {
      const auto hotkey = std::make_shared<CharacterHotkey>();
      hotkey->hotkeyId = engine::Str(i);
      hotkey->relateId = std::string(100'000, 'x');
      Shown().Hotkeys().Add(hotkey);
    }
  });
  printf("longest %f ms\n", Longest([] {}, 300));
  printf("things %d hotkeys %d\n", maud->Me() ? maud->Me()->NonEquipItems().Count() : -1,
         maud->Me() ? maud->Me()->Hotkeys().Count() : -1);
  maud->Run([&] { maud->manager->StopClient(); });
  Seconds(0.5);
  maud->Run([&] { SaveFiles().Flush(); });
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path / "Maud"))
    if (entry.is_regular_file()) printf("%s %zu\n", entry.path().filename().c_str(), (size_t)entry.file_size());
  const auto begin = std::chrono::steady_clock::now();
  maud->Run([] { printf("heroes %zu\n", GameInstance::Singleton()->saveSystem->LoadCharacters().size()); });
  printf("load %f s\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
  Play(*maud, StartType::SinglePlayer, "Maud");
  EXPECT_TRUE(Until([&] { return maud->Me() != nullptr; }));
  printf("at home longest %f ms\n", Longest([] {}, 200));
}

TEST_F(HostileHost, X6Places) {
  Meet();
  for (const Vector3& place : {Vector3{0, 900'000, 0}, Vector3{0, -20, 0}, Vector3{900'000, 0, 0}}) {
    host->Run([&] {
      Shown().SetRespawnPosition(place);
      Shown().transform->SetPosition(place);
      Shown().Teleport(place, {});
    });
    Seconds(2.5);
    GoHome();
    Seconds(3);
    const auto at = [&] {
      const Vector3 p = maud->Me()->transform->Position();
      return engine::Str(p.x, ' ', p.y, ' ', p.z, " hp ", maud->Me()->CurrentHp());
    };
    printf("%f: home %s", (double)place.y, at().c_str());
    maud->Run([&] {
      maud->Me()->SetCurrentHp(0);
      maud->Me()->Killed(EntityInfo::Empty);
      GameInstance::ServerCharacterHandlers()->Respawn(0, *maud->Me());
    });
    Seconds(3);
    printf(" back to life %s\n", at().c_str());
    maud->Run([&] { maud->manager->StopHost(); });
    Seconds(0.5);
    Come();
  }
}

TEST_F(HostileHost, X7Lies) {
  const char* seed = std::getenv("KALVORA_LIES_SEED");
  const char* rounds = std::getenv("KALVORA_LIES");
  random = engine::SeededRandom(seed ? std::atoi(seed) : 7);
  Meet();
  int left = 0, home = 0, lost = 0, out = 0;
  auto liar = std::make_unique<Liar>(random, 20);
  for (int round = 0; round < (rounds ? std::atoi(rounds) : 2); ++round) {
    forger->forge = [&](std::span<const uint8_t> packet) { return liar->Change(packet); };
    const int frames = Any(60, 600);
    for (int frame = 0; frame < frames && maud->manager->IsClient(); ++frame) {
      CallAnything(*maud);
      if (frame % 10 == 0) AskAnything(*maud);
      maud->Run([&] {
        Hero* me = GameInstance::PlayingCharacterEntity();
        if (!me) return;
        if (frame % 60 == 59) {  // as if it had come so
          PlayerCharacterData spoiled;
          PlayerCharacterDataExtension::CloneTo(*me, spoiled);
          Spoiler spoiler(random, Any(1, 40));
          SerializationSurrogate<PlayerCharacterData>::Members(spoiler, spoiled);
          PlayerCharacterDataExtension::CloneTo(spoiled, *me);
        }
        if (frame % 20 == 0)
          me->KeyMovement({static_cast<float>(Any(-1, 1)), 0, static_cast<float>(Any(-1, 1))},
                          MovementState::Forward);
        if (frame % 30 == 0 && me->CanAttack()) me->Attack(false);
        if (frame % 40 == 0)
          if (auto* windows = BaseUISceneGameplay::Singleton()) {
            const auto all = windows->gameObject->GetComponentsInChildren<UIBase>(true);
            if (!all.empty()) AnyOf(random, all)->Toggle();
          }
      });
      Frame();
    }
    forger->forge = nullptr;
    lost += !maud->manager->IsClient();
    maud->Run([&] { maud->manager->StopClient(); });
    Seconds(0.5);
    ++left;
    Play(*maud, StartType::SinglePlayer, "Maud");
    const bool isHome = Until([&] { return maud->Me() != nullptr; });
    EXPECT_TRUE(isHome) << "round " << round;
    if (!isHome) break;
    ++home;
    Seconds(1);
    const Hero& me = *maud->Me();
    EXPECT_GE(me.Level(), 1) << "round " << round;
    EXPECT_GE(me.Gold(), 0) << "round " << round;
    EXPECT_GE(me.Exp(), 0) << "round " << round;
    EXPECT_GE(me.StatPoint(), 0) << "round " << round;
    EXPECT_GE(me.SkillPoint(), 0) << "round " << round;
    for (const auto& usage : me.SkillUsages())
      if (usage->GetSkill() || usage->GetGuildSkill())
        EXPECT_LT(usage->coolDownRemainsDuration, 1000) << "round " << round;
    maud->Run([&] { maud->manager->StopHost(); });
    Seconds(0.5);
    liar = std::make_unique<Liar>(random, AnyOf(random, std::array{5, 20, 100, 400}));
    forger->forge = [&](std::span<const uint8_t> packet) { return liar->Change(packet); };
    Play(*maud, StartType::Client, "Maud");
    Until([&] { return maud->Me() || !maud->manager->IsClient(); }, 5);
    if (!maud->Me()) {
      ++out;
      forger->forge = nullptr;
      Play(*maud, StartType::Client, "Maud");
      Until([&] { return maud->Me() || !maud->manager->IsClient(); }, 10);
    }
    EXPECT_TRUE(maud->Me()) << "round " << round;
    if (!maud->Me()) break;
    if (round % 10 == 9) {
      printf("round %d lost %d:", round, lost);
      for (const auto& [kind, count] : liar->changed) printf(" %s=%d", kind.c_str(), count);
      printf("\n");
      fflush(stdout);
    }
  }
  printf("left %d home %d lost %d out %d\n", left, home, lost, out);
}
