// One line makes a host and its clients that play the same game, each with a GameInstance of its own.
//
//   GameNet net({.clients = 2, .prepare = [](auto&) { ...data and templates, the same for all... }});
//   auto& hero = net.Spawn<BasePlayerCharacterEntity>("Hero", 0, [](auto& hero) { hero.SetLevel(3); });     of the first client
//   net.Seconds(1);
//   EXPECT_EQ(net.At(1, hero)->Level(), 3);                                       the same hero, as the second client sees it
#pragma once

#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"

class GameNet : public TestNet<Kalvora::BaseGameNetworkManager> {
 public:
  static constexpr size_t NOBODY = static_cast<size_t>(-1);

  explicit GameNet(NetOptions options) : TestNet(WithGame(std::move(options))) {}

  template <class T, class Fill>
  T& Spawn(const std::string& name, size_t owner, Fill fill) {
    return host.Run([&]() -> T& {
      T& entity = *host.manager.Instantiate(engine::NameHash(name))->gameObject->template GetComponent<T>();
      fill(entity);
      host.manager.Spawn(entity.Identity(),
                         owner == NOBODY ? engine::NO_CONNECTION : clients[owner]->manager.ClientConnectionId());
      return entity;
    });
  }
  template <class T>
  T& Spawn(const std::string& name, size_t owner = NOBODY) {
    return Spawn<T>(name, owner, [](T&) {});
  }
  // Null while that client doesn't see it.
  template <class T>
  T* At(size_t client, const T& entity) const {
    return clients[client]->manager.Find<T>(entity.ObjectId());
  }

 private:
  static NetOptions WithGame(NetOptions options) {
    options.prepare = [prepare = options.prepare](engine::WorldNetworkManager& manager) {
      MakeGameInstance();
      if (prepare) prepare(manager);
    };
    return options;
  }
};
