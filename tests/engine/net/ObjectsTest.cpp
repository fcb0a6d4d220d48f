// Details of networked objects, on the network inside the test.

#include "engine/base/Log.h"
#include "tests/engine/net/TestHero.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// A value whose name is sent once, and then only the time that is left.
struct Cooldown {
  std::string name;
  float left = 0;
  auto WireFields() { return std::tie(name, left); }
};
class CooldownList : public SyncList<std::shared_ptr<Cooldown>> {
 public:
  using SyncList::SyncList;

 protected:
  void WriteEntryChange(ByteWriter& writer, const std::shared_ptr<Cooldown>& entry) const override {
    writer.Write(entry->left);
  }
  void ReadEntryChange(ByteReader& reader, std::shared_ptr<Cooldown>& entry) override {
    entry->left = reader.Read<float>();
  }
};

class Limb : public Described<Limb, NetworkBehaviour> {
 public:
  static void Describe(ClassBuilder<Limb>& limb) {
    limb.Receives<&Limb::AllMove>(To::All, From::Server, {.channel = 1});
  }
  bool Move(int way) { return Call<&Limb::AllMove>(way); }
  std::vector<int> moves;
  CooldownList cooldowns{*this};
  SyncField<int32_t> beat{*this, {.sendInterval = 0, .everyAssignment = true}};
  SyncField<int32_t> steps{*this, {.sendInterval = 0}};

 protected:
  virtual void AllMove(int way) { moves.push_back(way); }
};
class Leg : public Described<Leg, Limb> {
  void AllMove(int way) override { moves.push_back(-way); }
};
const Register<Limb, Leg> registered;

class Objects : public testing::Test {
 protected:
  Hero& HeroOf(size_t client) { return net.host.manager.HeroOf(net.clients[client]->manager.ClientConnectionId()); }
  template <class T>
  std::vector<T*> PartsAt(size_t client, const Hero& hero) {
    const Hero* there = net.clients[client]->manager.Find<Hero>(hero.ObjectId());
    return there ? there->gameObject->GetComponents<T>() : std::vector<T*>();
  }
  HeroNet net{{.clients = 2, .prepare = [](WorldNetworkManager&) {
                 GameObject& hero = App::Current().assets.CreateTemplate("Hero");
                 hero.AddComponent<Hero>(), hero.AddComponent<Limb>(), hero.AddComponent<Leg>();
               }}};
};

TEST_F(Objects, PartsOfOneNameAreToldApart) {
  const auto parts = HeroOf(0).gameObject->GetComponents<Limb>();
  net.host.Run([&] { parts[0]->Move(1), parts[1]->Move(2); });
  net.Seconds(0.1);
  EXPECT_THAT(PartsAt<Limb>(1, HeroOf(0))[0]->moves, ElementsAre(1));
  EXPECT_THAT(PartsAt<Limb>(1, HeroOf(0))[1]->moves, ElementsAre(-2)) << "a receiver may be overridden";
  EXPECT_THAT(parts[1]->moves, ElementsAre(-2));
}

TEST_F(Objects, AListMaySendLess) {
  Limb& limb = *HeroOf(0).gameObject->GetComponent<Limb>();
  net.host.Run([&] { limb.cooldowns.Add(std::make_shared<Cooldown>("fireball", 9.0f)); });
  net.Seconds(0.1);
  const std::shared_ptr<Cooldown> seen = PartsAt<Limb>(1, HeroOf(0))[0]->cooldowns[0];
  net.host.Run([&] {
    limb.cooldowns[0]->left = 5;
    limb.cooldowns.Dirty(0);
    limb.cooldowns.Set(0, std::make_shared<Cooldown>("other", 4.0f));
  });
  net.Seconds(0.1);
  EXPECT_EQ(seen->name, "fireball");
  EXPECT_EQ(seen->left, 4) << "the same entry, with its rest alone replaced";
}

TEST_F(Objects, EqualValuesAreNoChangeUnlessTheyCount) {
  Limb& limb = *HeroOf(0).gameObject->GetComponent<Limb>();
  Limb& seen = *PartsAt<Limb>(1, HeroOf(0))[0];
  int beats = 0, steps = 0;
  seen.beat.onChange.Add(&seen, [&](bool, int) { ++beats; });
  seen.steps.onChange.Add(&seen, [&](bool, int) { ++steps; });
  for (int i = 0; i < 3; ++i) {
    net.host.Run([&] { limb.beat.Set(1), limb.steps.Set(1); });
    net.Frame();
  }
  net.Seconds(0.1);
  EXPECT_EQ(beats, 3);
  EXPECT_EQ(steps, 1);
}

TEST_F(Objects, ValuesNeverGoBackAndEndAtTheLast) {
  Limb& limb = *HeroOf(0).gameObject->GetComponent<Limb>();
  Limb& seen = *PartsAt<Limb>(1, HeroOf(0))[0];
  std::vector<int> heard;
  seen.steps.onChange.Add(&seen, [&](bool, int step) { heard.push_back(step); });
  net.network.SetLine({.delayMs = 30, .jitterMs = 60, .loss = 0.4f, .duplicate = 0.2f, .reorder = 0.2f});
  for (int step = 1; step <= 100; ++step) {
    net.host.Run([&] { limb.steps.Set(step); });
    net.Frame();
    if (step % 10 != 0) continue;
    net.Seconds(1.5);
    EXPECT_EQ(seen.steps.Get(), step);
  }
  EXPECT_TRUE(std::ranges::is_sorted(heard, std::less_equal<>()));
  EXPECT_GT(heard.size(), 30u);
}

TEST_F(Objects, ACallThatOvertakesItsObjectWaitsForIt) {
  net.network.SetLine({.delayMs = 20, .loss = 0.4f});
  std::vector<uint32_t> ids;
  for (int i = 0; i < 20; ++i) {
    net.host.Run([&] {
      Hero& hero = net.host.manager.MakeHero(NO_CONNECTION);
      hero.gameObject->GetComponent<Limb>()->Move(i);
      ids.push_back(hero.ObjectId());
    });
    net.Seconds(0.05);
  }
  net.Seconds(3);
  for (int i = 0; i < 20; ++i) {
    Hero* seen = net.clients[0]->manager.Find<Hero>(ids[static_cast<size_t>(i)]);
    ASSERT_TRUE(seen);
    EXPECT_THAT(seen->gameObject->GetComponent<Limb>()->moves, ElementsAre(i));
  }
}

TEST_F(Objects, AnswerForTheServerBeforeTheirSpawnAndInTheirEnd) {
  struct Witness : Described<Witness, NetworkBehaviour> {
    void Awake() override { asServer += IsServer(); }
    void OnNetworkDestroy(uint8_t) override {
      asServer += IsServer() && Identity().Manager()->Find(ObjectId()) == &Identity();
    }
    void OnDestroy() override { asServer += IsServer() && ObjectId() != 0; }
    int& asServer = Count();
    static int& Count() {
      static int count = 0;
      return count;
    }
  };
  net.host.Run([&] {
    GameObject& made = CreateObject("witness");
    Witness& witness = made.AddComponent<Witness>();
    EXPECT_TRUE(net.host.manager.Spawn(witness.Identity()));
    net.host.manager.StopHost();
  });
  net.Frame();
  EXPECT_EQ(Witness::Count(), 3);
}

TEST_F(Objects, CanEndLaterAndTheLastWordCounts) {
  Hero& hero = HeroOf(0);
  const uint32_t id = hero.ObjectId();
  net.clients[0]->Run([&] { net.clients[0]->manager.Find<Hero>(id)->NetworkDestroy(); });
  net.host.Run([&] { hero.NetworkDestroy(0.2f), hero.NetworkDestroy(0.6f); });
  net.Seconds(0.4);
  EXPECT_TRUE(net.host.manager.Find(id));
  net.Seconds(0.3);
  EXPECT_FALSE(net.host.manager.Find(id) || net.clients[0]->manager.Find(id));
}

TEST_F(Objects, MayEndInTheFrameInWhichSomebodyLeavesWhoSawThem) {
  Hero& hero = HeroOf(0);
  net.clients[1]->Run([&] { net.clients[1]->manager.StopClient(); });
  net.host.Run([&] { Destroy(*hero.gameObject); });
  net.Seconds(0.2);
  EXPECT_EQ(net.ReadyPlayers(), 2);
}

TEST(ObjectsOfASleepingTemplate, WakeOnClientsToo) {
  HeroNet net(WithHeroes({.files = {{"Sleeper", R"({ "active": false, "Hero": {} })"}},
                          .prepare = [](auto&) { App::Current().assets.Load<GameObject>("Sleeper"); }}));
  const uint32_t id = net.host.Run([&] {
    NetworkObject* made = net.host.manager.Instantiate(NameHash("Sleeper"));
    net.host.manager.Spawn(*made);
    return made->ObjectId();
  });
  net.Seconds(0.2);
  EXPECT_EQ(net.host.manager.Find<Hero>(id)->Times("awake"), 1);
  EXPECT_EQ(net.clients[0]->manager.Find<Hero>(id)->Times("awake"), 1);
}

// ---------------------------------------------------------------- interest

// Players see all objects at even places, however far away.
class EvenPlaces : public Described<EvenPlaces, BaseInterestManager> {
  void UpdateInterest() override {
    for (NetworkPlayer* player : manager->Players())
      for (NetworkObject* subscriber : player->ownedObjects) {
        std::vector<uint32_t> seen;
        for (const NetworkObject* object : manager->SpawnedObjects())
          if (static_cast<int>(object->transform->Position().x) % 2 == 0) seen.push_back(object->ObjectId());
        subscriber->SetSubscriptions(seen);
      }
    if (afterwards) afterwards();
  }
  void OnSpawn(NetworkObject&) override {}

 public:
  std::function<void()> afterwards;
};

TEST(Interest, CanBeDecidedInAnotherWay) {
  HeroNet net(WithHeroes(
      {.clients = 1, .prepare = [](WorldNetworkManager& manager) { manager.gameObject->AddComponent<EvenPlaces>(); }}));
  const auto make = [&](float x) {
    return net.host.Run([&] { return net.host.manager.MakeHero(NO_CONNECTION, {x, 0, 0}).ObjectId(); });
  };
  const uint32_t odd = make(1), even = make(1002);
  net.Seconds(1.2);
  EXPECT_FALSE(net.clients[0]->manager.Find(odd));
  EXPECT_TRUE(net.clients[0]->manager.Find(even));
}

// Players who see thousands of objects are updated in turn, not all in one frame.
TEST(Interest, ComesInTurnToThoseWhoSeeThousandsOfThings) {
  constexpr size_t CLIENTS = 12, THINGS = 2001, IN_A_FRAME = 10;
  HeroNet net(WithHeroes({.clients = CLIENTS, .prepare = [](WorldNetworkManager& manager) {
                            manager.gameObject->AddComponent<EvenPlaces>();
                          }}));
  const Hero& last = net.host.Run([&]() -> Hero& {
    for (size_t i = 0; i < THINGS; ++i) net.host.manager.MakeHero(NO_CONNECTION);
    return net.host.manager.MakeHero(NO_CONNECTION, {1, 0, 0});
  });
  net.Seconds(3);
  const auto seers = [&] { return static_cast<size_t>(last.Identity().ObserverCount()); };
  ASSERT_EQ(seers(), 0u);
  // An object that changes its owner all the time must not disturb that.
  Hero& horse = net.host.Run([&]() -> Hero& { return net.host.manager.MakeHero(NO_CONNECTION, {1, 0, 0}); });
  net.host.manager.gameObject->GetComponent<EvenPlaces>()->afterwards = [&] {
    const ConnectionId rider = net.host.manager.ClientConnectionId();
    for (const ConnectionId owner : {rider, NO_CONNECTION}) horse.Identity().SetOwner(owner);
  };
  net.host.Run([&] { last.transform->SetPosition({2, 0, 0}); });
  size_t most = 0;
  for (size_t frame = 0, before = 0; frame < 75; ++frame, before = seers()) {
    net.Frame();
    most = std::max(most, seers() - before);
  }
  EXPECT_LE(most, IN_A_FRAME + 1) << "with the rider";
  EXPECT_GE(seers(), CLIENTS);
}

TEST(Interest, FollowsTheRangeOfEachObject) {
  HeroNet net(WithHeroes({.clients = 1}));
  struct Case {
    Vector3 place;
    float range;
    bool seen;
  };
  const Case cases[] = {{{80, 0, 0}, 0, true},     {{80.1f, 0, 0}, 0, false}, {{0, -60, 60}, 0, false},
                        {{0, 50, 60}, 0, true},    {{-50, 0, -60}, 0, true},  {{0, 0, 500}, 501, true},
                        {{0, 0, 500}, 499, false}, {{11, 0, 0}, 10, false},   {{NAN, 0, 0}, 0, false},
                        {{1e30f, 0, 0}, 0, false}};
  std::vector<uint32_t> ids;
  for (const Case& each : cases)
    net.host.Run([&] {
      Hero& hero = net.host.manager.MakeHero(NO_CONNECTION, {-1000, 0, 0});  // the next full update finds it
      hero.Identity().visibleRange = each.range;
      hero.transform->SetPosition(each.place);
      ids.push_back(hero.ObjectId());
    });
  net.Seconds(1.2);
  for (size_t i = 0; i < std::size(cases); ++i)
    EXPECT_EQ(net.clients[0]->manager.Find(ids[i]) != nullptr, cases[i].seen) << "case " << i;
}

// ---------------------------------------------------------------- programs

TEST(Managers, OfOneProgramHaveTablesOfTheirOwn) {
  TestNet net({.clients = 1});
  auto& program = *net.clients[0];
  // A player's program also connects to a lobby, which uses the same ids for other requests.
  TestApp lobbyApp;
  auto& lobby = CreateObject("lobby").AddComponent<NetworkManager>();
  lobby.transportFactory = program.manager.transportFactory;
  lobby.networkPort = 6000;
  ASSERT_TRUE(lobby.StartServer());
  std::vector<std::string> heard;
  const auto listen = [&](NetworkLink& link, const char* name) {
    link.OnMessage(5, &link, [&heard, name](const MessageHandlerData&) { heard.push_back(name); });
  };
  listen(lobby.server, "lobby");
  listen(net.host.manager.server, "world");
  program.Run([&] {
    auto& toLobby = CreateObject("to lobby").AddComponent<NetworkManager>();
    toLobby.transportFactory = program.manager.transportFactory;
    EXPECT_TRUE(toLobby.StartClient("localhost", 6000));
    program.manager.client.Send(SERVER_CONNECTION, 5);
    toLobby.client.onConnected.Add(&toLobby, [&](ConnectionId) { toLobby.client.Send(SERVER_CONNECTION, 5); });
  });
  for (int i = 0; i < 10; ++i) net.Frame(), lobbyApp.Frame();
  EXPECT_THAT(heard, testing::UnorderedElementsAre("world", "lobby"));
}

// A server counts beyond the half after some years, and begins anew after as many more.
TEST(Ticks, TheFirstOneHeardIsLaterThanNone) {
  for (const uint32_t tick : {1u, (1u << 31) + 5, UINT32_MAX}) {
    EXPECT_TRUE(TickCounter::IsLater(tick, 0)) << tick;
    EXPECT_FALSE(TickCounter::IsLater(0, tick)) << tick;
    TickCounter heard;
    heard.Hear32(tick);
    EXPECT_EQ(heard.Hear(static_cast<uint16_t>(tick + 3)), tick + 3);
  }
}

TEST(Managers, ClientsKnowTheServersTime) {
  TestNet net({.clients = 1, .line = {.delayMs = 80, .jitterMs = 20}});
  int64_t last = 0;
  for (int i = 0; i < 300; ++i) {
    net.Frame();
    const int64_t there = net.host.Run([&] { return net.host.manager.ServerTimestamp(); });
    const int64_t here = net.clients[0]->Run([&] { return net.clients[0]->manager.ServerTimestamp(); });
    if (i > 100) EXPECT_NEAR(static_cast<double>(here), static_cast<double>(there), 30);
    EXPECT_GE(here, last);
    last = here;
  }
}

}  // namespace
