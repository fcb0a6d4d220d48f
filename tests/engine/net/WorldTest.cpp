#include <gmock/gmock.h>

#include "engine/net/NetworkBehaviour.h"
#include "tests/kit/TestNet.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class Hero : public Described<Hero, NetworkBehaviour> {
 public:
  static void Describe(ClassBuilder<Hero>& hero) {
    hero.Receives<&Hero::ServerWave>(To::Server, From::OwnerClient)
        .Receives<&Hero::AllPlay>(To::All, From::OwnerClient, {.channel = 1})
        .Receives<&Hero::AllDie>(To::All, From::Server)
        .Receives<&Hero::TargetWhisper>(To::One, From::Server);
  }
  SyncField<int32_t> level{*this, {.delivery = Delivery::ReliableOrdered}};
  SyncField<Vector3> aim{*this};
  SyncField<int32_t> gold{*this, {.ownerOnly = true}};
  SyncField<uint32_t> target{*this, {.ownerWrites = true}};
  SyncField<uint32_t> vehicle{*this, {.inSpawnData = false}};
  SyncList<std::string> items{*this};
  SyncList<std::string> secrets{*this, {.ownerOnly = true}};

  std::vector<std::string> story;
  void Awake() override { Note("awake"); }
  void Start() override { Note("start"); }
  void Note(const std::string& line) { story.push_back(line); }

  bool Wave(int strength) { return Call<&Hero::ServerWave>(strength); }
  bool Play(const std::string& name) { return Call<&Hero::AllPlay>(name); }
  bool Die() { return Call<&Hero::AllDie>(); }
  bool Whisper(const std::string& text) { return CallOwner<&Hero::TargetWhisper>(text); }

 protected:
  void OnSetup() override {
    Note(Str("setup, level ", level.Get()));
    level.onChange.Add(this, &Hero::OnLevelChange);
    vehicle.onChange.Add(this, &Hero::OnVehicleChange);
    items.onOperation.Add(this, &Hero::OnItemsOperation);
  }
  void OnSetOwnerClient(bool isOwnerClient) override { Note(isOwnerClient ? "mine" : "not mine"); }
  void OnNetworkDestroy(uint8_t reasons) override { Note(Str("end ", int{reasons}, IsServer() ? " at the server" : "")); }
  void OnLevelChange(bool isInitial, int32_t value) { Note(Str(isInitial ? "first level " : "level ", value)); }
  void OnVehicleChange(bool isInitial, uint32_t value) { Note(Str(isInitial ? "first vehicle " : "vehicle ", value)); }
  void OnItemsOperation(ListOperation operation, int index) { Note(Str("items ", static_cast<int>(operation), " at ", index)); }
  virtual void ServerWave(int strength) { Note(Str("wave ", strength)); }
  void AllPlay(std::string name) { Note(Str("play ", name)); }
  void AllDie() { Note("die"); }
  void TargetWhisper(std::string text) { Note(Str("whisper ", text)); }
};
const Register<Hero> registered;

// Makes each player a hero when it is ready.
class Session : public Described<Session, WorldNetworkManager> {
 public:
  Hero& MakeHero(ConnectionId owner, const Vector3& position = {}) {
    NetworkObject* made = Instantiate(NameHash("Hero"), position);
    Hero& hero = *made->gameObject->GetComponent<Hero>();
    hero.level.Set(5);
    hero.items.Add("sword");
    hero.items.Add("shield");
    hero.secrets.Add("map");
    Spawn(*made, owner);
    return hero;
  }
  Task<bool> DeserializeClientReadyData(ConnectionId connection, OwnedReader) override {
    co_await NextFrame();
    MakeHero(connection);
    co_return true;
  }
};

const TestFiles FILES = {{"Hero", R"({ "Hero": {} })"}};
using Net = TestNet<Session>;

NetOptions With(NetOptions options) {
  options.files.insert(options.files.end(), FILES.begin(), FILES.end());
  options.prepare = [](WorldNetworkManager&) { App::Current().assets.Load<GameObject>("Hero"); };
  return options;
}

TEST(World, AnObjectComesToLifeInTheSameOrderEverywhere) {
  Net net(With({.clients = 2}));
  const ConnectionId first = net.clients[0]->manager.ClientConnectionId();
  Hero* hero = net.host.manager.FindPlayer(first)->ownedObjects[0]->gameObject->GetComponent<Hero>();
  const uint32_t id = hero->ObjectId();
  net.Seconds(0.5);
  const auto storyWith = [](const char* owner) {
    return ElementsAre("awake", "setup, level 5", "first level 5", "first vehicle 0", "items 8 at 1", owner, "start");
  };
  EXPECT_THAT(hero->story, storyWith("not mine"));
  const auto atClient = [](const char* owner) {
    return ElementsAre("awake", "setup, level 5", "first level 5", "items 8 at 1", owner, "first vehicle 0", "start");
  };
  EXPECT_THAT(net.clients[0]->manager.Find<Hero>(id)->story, atClient("mine"));
  EXPECT_THAT(net.clients[1]->manager.Find<Hero>(id)->story, atClient("not mine"));
}

}  // namespace
