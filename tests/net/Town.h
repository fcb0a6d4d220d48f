// A host and its clients, each with a hero who stands somewhere in the same square. What the server keeps and tells,
// and what players' programs do with it, stands beside every network manager.
#pragma once

#include "character/ICharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/PlayerCharacter.h"
#include "net/client/DefaultClientGameMessageHandlers.h"
#include "net/client/DefaultClientHandlers.h"
#include "net/messages/GameMessages.h"
#include "net/server/DefaultServerCharacterHandlers.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/DefaultServerUserHandlers.h"
#include "tests/kit/GameNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

class Town : public GameNet {
 public:
  using Hero = Kalvora::BasePlayerCharacterEntity;

  // Heroes by name and how far from the first one they stand.
  explicit Town(
      const std::vector<std::pair<std::string, float>>& people, const std::function<void()>& prepare = [] {})
      : GameNet({.clients = static_cast<int>(people.size()), .prepare = [prepare](auto& manager) {
                   Prepare(static_cast<Kalvora::BaseGameNetworkManager&>(manager));
                   prepare();
                 }}) {
    for (size_t i = 0; i < people.size(); ++i) {
      heroes.push_back(&Spawn<Hero>("Hero", i, [&](Hero& hero) {
        hero.SetId(engine::Str("hero", i));
        hero.SetCharacterName(people[i].first);
        hero.SetLevel(1);
        hero.transform->SetPosition({people[i].second, 0, 0});
      }));
      host.Run([&] { host.manager.RegisterPlayerCharacter(heroes[i]->ConnectionId(), *heroes[i]); });
    }
    Seconds(0.3);
  }
  std::vector<Hero*> heroes;  // as the server knows them

  template <class Work>
  decltype(auto) At(size_t client, const Work& work) {
    return clients[client]->Run(work);
  }

 private:
  template <class Part, class Slot>
  static void Add(Kalvora::BaseGameNetworkManager& manager, Slot& slot) {
    slot = &manager.gameObject->AddComponent<Part>();
  }
  static void Prepare(Kalvora::BaseGameNetworkManager& manager) {
    using namespace Kalvora;
    Add<DefaultServerUserHandlers>(manager, manager.serverHandlers.serverUserHandlers);
    Add<DefaultServerCharacterHandlers>(manager, manager.serverHandlers.serverCharacterHandlers);
    Add<DefaultServerPartyHandlers>(manager, manager.serverHandlers.serverPartyHandlers);
    Add<DefaultServerGuildHandlers>(manager, manager.serverHandlers.serverGuildHandlers);
    Add<DefaultServerGameMessageHandlers>(manager, manager.serverHandlers.serverGameMessageHandlers);
    Add<DefaultServerChatHandlers>(manager, manager.serverHandlers.serverChatHandlers);
    Add<IClientInventoryHandlers>(manager, manager.clientHandlers.clientInventoryHandlers);
    Add<IClientMailHandlers>(manager, manager.clientHandlers.clientMailHandlers);
    Add<DefaultClientOnlineCharacterHandlers>(manager, manager.clientHandlers.clientOnlineCharacterHandlers);
    Add<DefaultClientChatHandlers>(manager, manager.clientHandlers.clientChatHandlers);
    manager.gameObject->AddComponent<DefaultClientGameMessageHandlers>();

    engine::GameObject& hero = engine::App::Current().assets.CreateTemplate("Hero");
    hero.AddComponent<BasePlayerCharacterEntity>();
  }
};
