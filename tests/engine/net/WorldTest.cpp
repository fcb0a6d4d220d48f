// A host and its clients share a world, over every kind of connection.

#include "tests/engine/net/TestCertificate.h"
#include "tests/engine/net/TestHero.h"

using namespace engine;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

struct Line {
  const char* name;
  TransportMaker transport;  // null: the test's own network
  LoopbackLine line = {};
};
void PrintTo(const Line& line, std::ostream* out) { *out << line.name; }

class World : public testing::TestWithParam<Line> {
 protected:
  HeroNet net{WithHeroes({.clients = 3, .line = GetParam().line, .transport = GetParam().transport})};
  World() {
    EXPECT_TRUE(net.Until([&] {
      return std::ranges::all_of(net.clients,
                                 [](const auto& client) { return client->manager.SpawnedObjects().size() == 4; });
    })) << "each sees the heroes of all";
  }
  Hero& HeroOf(size_t client) { return net.host.manager.HeroOf(net.clients[client]->manager.ClientConnectionId()); }
  // All programs' copies of a hero, the host's first; null where there is none.
  std::vector<Hero*> Everywhere(uint32_t id) {
    std::vector<Hero*> all{net.host.manager.Find<Hero>(id)};
    for (const auto& client : net.clients) all.push_back(client->manager.Find<Hero>(id));
    return all;
  }
  template <class Holds>
  bool Eventually(uint32_t id, const Holds& holds) {
    return net.Until(
        [&] { return std::ranges::all_of(Everywhere(id), [&](Hero* hero) { return hero && holds(*hero); }); });
  }
};

INSTANTIATE_TEST_SUITE_P(, World,
                         testing::Values(Line{"Loopback", nullptr},
                                         Line{"BadLine", nullptr, {.delayMs = 100, .loss = 0.05f}},
                                         Line{"Udp", MakeUdpTransport}, Line{"Tcp", MakeTcpTransport},
                                         Line{"Tls",
                                              [](const TransportOptions& options) {
                                                return MakeSecureWebSocketTransport(WithCertificate(options));
                                              }}),
                         [](const auto& info) { return info.param.name; });

TEST_P(World, ObjectsComeToLifeInOneOrder) {
  Hero& hero = HeroOf(0);
  ASSERT_TRUE(Eventually(hero.ObjectId(), [](Hero& each) { return std::ranges::count(each.story, "start") == 1; }));
  const std::vector<Hero*> all = Everywhere(hero.ObjectId());
  EXPECT_THAT(all[0]->story, ElementsAre("awake", "setup, level 5", "first level 5", "first vehicle 0", "items 8 at 1",
                                         "not mine", "start"));
  // A reference to the vehicle is set once all objects that were spawned with the hero exist.
  EXPECT_THAT(all[1]->story, ElementsAre("awake", "setup, level 5", "first level 5", "items 8 at 1", "mine",
                                         "first vehicle 0", "start"));
  EXPECT_THAT(all[2]->story, ElementsAre("awake", "setup, level 5", "first level 5", "items 8 at 1", "not mine",
                                         "first vehicle 0", "start"));
}

TEST_P(World, FieldsAndListsFollowTheServer) {
  Hero& hero = HeroOf(0);
  const uint32_t id = hero.ObjectId();
  net.host.Run([&] {
    hero.level.Set(6);
    hero.gold.Set(70);
    hero.items = {"bow", "arrow", "arrow"};
    hero.items.Set(1, "quiver");
    hero.items.RemoveAt(0);
    hero.secrets.Insert(0, "key");
  });
  for (int step = 1; step <= 10; ++step) {
    net.host.Run([&] { hero.aim.Set({static_cast<float>(step), 0, 0}); });
    net.Seconds(0.05);
  }
  EXPECT_TRUE(Eventually(id, [](Hero& each) {
    return each.level.Get() == 6 && each.aim.Get().x == 10 &&
           each.items.Items() == std::vector<std::string>{"quiver", "arrow"};
  }));
  EXPECT_TRUE(net.Until([&] { return Everywhere(id)[1]->gold.Get() == 70; }));
  EXPECT_THAT(Everywhere(id)[1]->secrets.Items(), ElementsAre("key", "map"));
  EXPECT_THAT(Everywhere(id)[2]->secrets.Items(), ElementsAre()) << "another's secrets stay secret";
  EXPECT_EQ(Everywhere(id)[2]->gold.Get(), 0);
  // The operations in order: clear, three adds, set and remove, each with its index after the change.
  const std::vector<std::string> operations{"items 1 at -1", "items 0 at 0", "items 0 at 1",
                                            "items 0 at 2",  "items 4 at 1", "items 6 at 0"};
  for (const Hero* each : Everywhere(id)) EXPECT_THAT(each->story, IsSupersetOf(operations));
}

TEST_P(World, AnOwnerWritesItsOwnFieldForEveryone) {
  const uint32_t id = HeroOf(1).ObjectId();
  Hero& own = *net.clients[1]->manager.Find<Hero>(id);
  Hero& others = *net.clients[2]->manager.Find<Hero>(id);
  net.clients[1]->Run([&] { own.target.Set(42), own.level.Set(99); });
  net.clients[2]->Run([&] { others.target.Set(1); });
  EXPECT_TRUE(net.Until([&] {
    return HeroOf(1).target.Get() == 42 && others.target.Get() == 42 && Everywhere(id)[1]->target.Get() == 42;
  }));
  EXPECT_EQ(HeroOf(1).level.Get(), 5) << "a client's write to the server's field stays local";
  EXPECT_EQ(net.host.manager.server.RefusedMessages(), 0u);
}

TEST_P(World, CallsGoWhereTheyAreDeclared) {
  Hero& hero = HeroOf(0);
  const uint32_t id = hero.ObjectId();
  Hero& own = *net.clients[0]->manager.Find<Hero>(id);
  Hero& seen = *net.clients[1]->manager.Find<Hero>(id);
  net.clients[0]->Run([&] {
    EXPECT_TRUE(own.Wave(3));
    EXPECT_TRUE(own.Play("lute"));
    EXPECT_FALSE(own.Die()) << "that is for the server to say";
  });
  net.clients[1]->Run([&] { EXPECT_FALSE(seen.Wave(4)) << "not its hero"; });
  net.host.Run([&] {
    EXPECT_TRUE(hero.Die());
    EXPECT_EQ(hero.story.back(), "die") << "a call to all runs on the server at once";
    EXPECT_TRUE(hero.Whisper("psst"));
    EXPECT_TRUE(hero.Wave(5));
    EXPECT_EQ(hero.story.back(), "die") << "its own calls to itself come in the next network stage";
  });
  EXPECT_TRUE(Eventually(id, [](Hero& each) { return each.Times("play lute") == 1 && each.Times("die") == 1; }));
  EXPECT_TRUE(net.Until(
      [&] { return own.Times("whisper psst") == 1 && hero.Times("wave 3") == 1 && hero.Times("wave 5") == 1; }));
  net.Seconds(0.3);
  EXPECT_EQ(hero.Times("play lute"), 1);
  EXPECT_EQ(own.Times("play lute"), 1);
  EXPECT_EQ(seen.Times("whisper psst"), 0);
  EXPECT_EQ(own.Times("wave 3"), 0);
}

TEST_P(World, ObjectsChangeTheirOwner) {
  Hero& pet =
      net.host.Run([&]() -> Hero& { return net.host.manager.MakeHero(net.clients[0]->manager.ClientConnectionId()); });
  const uint32_t id = pet.ObjectId();
  ASSERT_TRUE(Eventually(id, [](Hero&) { return true; }));
  net.host.Run([&] { pet.gold.Set(7), pet.Identity().SetOwner(net.clients[1]->manager.ClientConnectionId()); });
  net.clients[0]->Run([&] { Everywhere(id)[1]->target.Set(13); });  // which doesn't know yet
  Hero &before = *Everywhere(id)[1], &after = *Everywhere(id)[2];
  EXPECT_TRUE(net.Until([&] { return after.IsOwnerClient() && !before.IsOwnerClient(); }));
  EXPECT_EQ(after.gold.Get(), 7);
  net.Seconds(0.5);
  EXPECT_EQ(pet.target.Get(), 0u) << "another client owned it by then";
  EXPECT_THAT(after.secrets.Items(), ElementsAre("map"));
  EXPECT_EQ(before.story.back(), "not mine");
  EXPECT_EQ(after.story.back(), "mine");
  net.clients[1]->Run([&] { EXPECT_TRUE(after.Wave(9)); });
  EXPECT_TRUE(net.Until([&] { return pet.Times("wave 9") == 1; }));
}

TEST_P(World, ObjectsLeaveTheViewAndComeBack) {
  Hero& hero = HeroOf(0);
  const uint32_t id = hero.ObjectId();
  Ref<Hero> seen = Everywhere(id)[2];
  net.host.Run([&] { hero.transform->SetPosition({500, 0, 0}); });
  EXPECT_TRUE(net.Until([&] { return !Everywhere(id)[2] && !Everywhere(id)[3]; }));
  EXPECT_FALSE(seen);
  EXPECT_EQ(hero.Identity().ObserverCount(), 1) << "its owner alone";
  net.host.Run([&] { hero.level.Set(20), hero.transform->SetPosition({0, 0, 0}); });
  EXPECT_TRUE(Eventually(id, [](Hero& each) { return each.level.Get() == 20; }));
  net.host.Run([&] { hero.Identity().SetHide(true); });
  EXPECT_TRUE(net.Until([&] { return !Everywhere(id)[2] && Everywhere(id)[1]; })) << "hidden from all but the owner";
  net.host.Run([&] { hero.Identity().SetHide(false); });
  EXPECT_TRUE(Eventually(id, [](Hero&) { return true; }));
  net.host.Run([&] { hero.NetworkDestroy(0.1f); });
  EXPECT_TRUE(net.Until([&] { return std::ranges::all_of(Everywhere(id), [](Hero* each) { return !each; }); }));
}

TEST_P(World, WhoComesLateSeesWhatTheOthersSee) {
  Hero& hero = HeroOf(0);
  net.host.Run([&] {
    hero.level.Set(30);
    hero.aim.Set({1, 2, 3});
    hero.vehicle.Set(HeroOf(1).ObjectId());
    for (int i = 0; i < 100; ++i) hero.items.Add(Str("stone ", i));
    hero.items.RemoveAt(50);
  });
  auto& late = net.Join();
  ASSERT_TRUE(net.Until([&] { return net.ReadyPlayers() == 5; }));
  net.host.Run([&] { hero.items.RemoveAt(0); });
  const auto seesAll = [&](const auto& program) {
    if (program.manager.SpawnedObjects().size() != net.host.manager.SpawnedObjects().size()) return false;
    return std::ranges::all_of(net.host.manager.SpawnedObjects(), [&](const NetworkObject* object) {
      const Hero* there = object->gameObject->GetComponent<Hero>();
      const Hero* here = program.manager.template Find<Hero>(object->ObjectId());
      return here && here->level.Get() == there->level.Get() && here->aim.Get() == there->aim.Get() &&
             here->vehicle.Get() == there->vehicle.Get() && here->items.Items() == there->items.Items();
    });
  };
  EXPECT_TRUE(net.Until([&] { return seesAll(late) && seesAll(*net.clients[1]); }));
}

TEST_P(World, WhoLeavesTakesItsObjectsAlong) {
  const uint32_t id = HeroOf(0).ObjectId(), other = HeroOf(1).ObjectId();
  net.host.Run([&] { HeroOf(1).Identity().outlivesOwner = true; });
  net.clients[0]->Run([&] { net.clients[0]->manager.StopClient(); });
  net.host.Run([&] { net.host.manager.Kick(net.clients[1]->manager.ClientConnectionId()); });
  EXPECT_TRUE(net.Until([&] { return !net.host.manager.Find(id) && !net.clients[2]->manager.Find(id); }));
  EXPECT_TRUE(net.Until([&] { return !net.clients[1]->manager.IsClient(); }));
  EXPECT_TRUE(net.clients[0]->manager.SpawnedObjects().empty());
  ASSERT_TRUE(net.host.manager.Find(other));
  EXPECT_EQ(net.host.manager.Find(other)->OwnerConnection(), NO_CONNECTION);
  EXPECT_TRUE(net.Until([&] { return net.clients[2]->manager.Find(other)->OwnerConnection() == NO_CONNECTION; }));
}

}  // namespace
