// A changed program hosts, and tells its guests in turn who has summoned whom, and who sits on whom.
#include "character/CharacterSummon.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "tests/kit/GameNet.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;

namespace {

using Wolf = BaseMonsterCharacterEntity;

struct Menagerie : GameNet {
  Menagerie()
      : GameNet({.clients = 1, .prepare = [](auto&) {
                   engine::App::Current().assets.CreateTemplate("Wolf").AddComponent<Wolf>();
                   engine::App::Current().assets.CreateTemplate("Horse").AddComponent<VehicleEntity>();
                 }}) {}
  // As the guest sees it, in whose program a test may change what the host has told.
  template <class T>
  T& Show(const std::string& name) {
    T& shown = Spawn<T>(name, 0);
    EXPECT_TRUE(Until([&] { return At(0, shown) != nullptr; }));
    return *At(0, shown);
  }
};

}  // namespace

TEST(Sessions, LeadNobodyInCircles) {
  Menagerie net;
  auto& horse = net.Show<VehicleEntity>("Horse");
  Wolf& wolf = net.Show<Wolf>("Wolf");
  net.clients[0]->Run([&] {
    horse.syncPassengerIds.Assign({horse.ObjectId()});
    wolf.summonerObjectId.Set(wolf.ObjectId());
    wolf.summonType.Set(SummonType::Skill);
    EXPECT_FALSE(wolf.GetInfo().hasSummoner);
  });
  net.Seconds(0.5);
  EXPECT_TRUE(net.clients[0]->manager.IsClientConnected());
}

// A creature is asked who has summoned it, and its summoner in turn. 34,000 of them in a row ended the guest's program.
TEST(Sessions, AskFewSummonersInTurn) {
  Menagerie net;
  std::vector<Wolf*> wolves;
  for (int i = 0; i < 12; ++i) wolves.push_back(&net.Show<Wolf>("Wolf"));
  net.clients[0]->Run([&] {
    for (size_t i = 1; i < wolves.size(); ++i) wolves[i]->summonerObjectId.Set(wolves[i - 1]->ObjectId());
    EXPECT_FALSE(wolves[11]->GetInfo().hasSummoner);
    EXPECT_EQ(wolves[2]->GetInfo().summonerObjectId, wolves[1]->ObjectId());
  });
}
