// A changed host tells its guests of summoners and passengers that lead in circles or in endless chains. The guests'
// programs must not hang or crash.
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
  // Spawns an entity and returns the guest's copy. Tests change that copy as the host's messages would.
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

// A creature's information names its summoner, for which that one's summoner is asked, and so on. Long chains are cut,
// or they would overflow the stack.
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
