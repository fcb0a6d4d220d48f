// A networked object with all kinds of fields, lists and calls, which notes its events, and a manager that gives one to
// each player.
#pragma once

#include <algorithm>

#include "engine/net/NetworkBehaviour.h"
#include "tests/kit/TestNet.h"

class Hero : public engine::Described<Hero, engine::NetworkBehaviour> {
 public:
  static void Describe(engine::ClassBuilder<Hero>& hero) {
    using engine::From, engine::To;
    hero.Receives<&Hero::ServerWave>(To::Server, From::OwnerClient)
        .Receives<&Hero::AllPlay>(To::All, From::OwnerClient, {.channel = 1})
        .Receives<&Hero::AllDie>(To::All, From::Server)
        .Receives<&Hero::TargetWhisper>(To::One, From::Server);
  }
  engine::SyncField<int32_t> level{*this, {.delivery = engine::Delivery::ReliableOrdered}};
  engine::SyncField<engine::Vector3> aim{*this};
  engine::SyncField<int32_t> gold{*this, {.ownerOnly = true}};
  engine::SyncField<uint32_t> target{*this, {.ownerWrites = true}};
  engine::SyncField<uint32_t> vehicle{*this, {.inSpawnData = false}};
  engine::SyncList<std::string> items{*this};
  engine::SyncList<std::string> secrets{*this, {.ownerOnly = true}};

  bool Wave(int strength) { return Call<&Hero::ServerWave>(strength); }
  bool Play(const std::string& name) { return Call<&Hero::AllPlay>(name); }
  bool Die() { return Call<&Hero::AllDie>(); }
  bool Whisper(const std::string& text) { return CallOwner<&Hero::TargetWhisper>(text); }

  std::vector<std::string> story;
  int Times(std::string_view line) const { return static_cast<int>(std::ranges::count(story, line)); }

 protected:
  void Note(const std::string& line) { story.push_back(line); }
  void Awake() override { Note("awake"); }
  void Start() override { Note("start"); }
  void OnSetup() override {
    Note(engine::Str("setup, level ", level.Get()));
    level.onChange.Add(this, &Hero::OnLevelChange);
    vehicle.onChange.Add(this, &Hero::OnVehicleChange);
    items.onOperation.Add(this, &Hero::OnItemsOperation);
  }
  void OnSetOwnerClient(bool isOwnerClient) override { Note(isOwnerClient ? "mine" : "not mine"); }
  void OnNetworkDestroy(uint8_t reasons) override { Note(engine::Str("end ", int{reasons})); }
  void OnLevelChange(bool isInitial, int32_t value) { Note(engine::Str(isInitial ? "first level " : "level ", value)); }
  void OnVehicleChange(bool isInitial, uint32_t value) {
    Note(engine::Str(isInitial ? "first vehicle " : "vehicle ", value));
  }
  void OnItemsOperation(engine::ListOperation operation, int index) {
    Note(engine::Str("items ", static_cast<int>(operation), " at ", index));
  }
  virtual void ServerWave(int strength) { Note(engine::Str("wave ", strength)); }
  void AllPlay(std::string name) { Note(engine::Str("play ", name)); }
  void AllDie() { Note("die"); }
  void TargetWhisper(std::string text) { Note(engine::Str("whisper ", text)); }
};

inline const engine::Register<Hero> heroRegistered;

class HeroSession : public engine::Described<HeroSession, engine::WorldNetworkManager> {
 public:
  Hero& HeroOf(engine::ConnectionId connection) {
    return *FindPlayer(connection)->ownedObjects.front()->gameObject->GetComponent<Hero>();
  }
  Hero& MakeHero(engine::ConnectionId owner, const engine::Vector3& position = {}) {
    engine::NetworkObject* made = Instantiate(engine::NameHash("Hero"), position);
    Hero& hero = *made->gameObject->GetComponent<Hero>();
    hero.level.Set(5);
    hero.items.Add("sword");
    hero.items.Add("shield");
    hero.secrets.Add("map");
    Spawn(*made, owner);
    return hero;
  }
  engine::Task<bool> DeserializeClientReadyData(engine::ConnectionId connection, engine::OwnedReader) override {
    co_await engine::NextFrame();
    MakeHero(connection);
    co_return true;
  }
};

using HeroNet = TestNet<HeroSession>;

inline NetOptions WithHeroes(NetOptions options) {
  options.files.push_back({"Hero", R"({ "Hero": {} })"});
  options.prepare = [prepare = options.prepare](engine::WorldNetworkManager& manager) {
    engine::App::Current().assets.Load<engine::GameObject>("Hero");
    if (prepare) prepare(manager);
  };
  return options;
}
