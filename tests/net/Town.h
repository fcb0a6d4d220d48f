// A host and its clients. Each client has a hero, and all stand in one square. The network managers have all components
// of a LAN game, for servers as for players' programs.
#pragma once

#include "character/ICharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/PlayerCharacter.h"
#include "net/client/ClientHandlers.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/GameNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

class Town : public GameNet {
 public:
  using Hero = Kalvora::BasePlayerCharacterEntity;

  // people: each hero's name, and how far from the first one it stands.
  explicit Town(
      const std::vector<std::pair<std::string, float>>& people, const std::function<void()>& prepare = [] {})
      : GameNet({.clients = static_cast<int>(people.size()), .prepare = [prepare](auto& manager) {
                   Prepare(static_cast<Kalvora::BaseGameNetworkManager&>(manager));
                   prepare();
                 }}) {
    for (size_t i = 0; i < people.size(); ++i) {
      heroes.push_back(&Spawn<Hero>("Hero", i, [&](Hero& hero) {
        hero.SetId(engine::Str("hero", i));
        hero.SetUserId(hero.Id());
        hero.SetCharacterName(people[i].first);
        hero.SetLevel(1);
        hero.transform->SetPosition({people[i].second, 0, 0});
      }));
      host.Run([&] { host.manager.RegisterPlayerCharacter(heroes[i]->ConnectionId(), *heroes[i]); });
    }
    Seconds(0.3);
  }
  std::vector<Hero*> heroes;  // the server's copies of them

  template <class Work>
  decltype(auto) At(size_t client, const Work& work) {
    return clients[client]->Run(work);
  }

  // Sends a request as that client's player, and returns the server's answer.
  template <class Asked, class Answered>
  engine::Answer<Answered> Ask(size_t client, const engine::Request<Asked, Answered>& request,
                               const std::type_identity_t<Asked>& asked = {}) {
    const auto answer =
        At(client, [&] { return clients[client]->manager.client.Ask(engine::SERVER_CONNECTION, request, asked); });
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }, 1)) << "request " << request.id << " was not answered";
    return answer.Succeeded() ? answer.Result() : engine::Answer<Answered>();
  }

 private:
  static void Prepare(Kalvora::BaseGameNetworkManager& manager) {
    Kalvora::DadEzuNetworkManager::AddHandlers(*manager.gameObject);
    manager.Awake();  // finds the handlers
    engine::App::Current().assets.CreateTemplate("Hero").AddComponent<Kalvora::BasePlayerCharacterEntity>();
  }
};
