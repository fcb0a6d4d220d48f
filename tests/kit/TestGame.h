// A game for tests of its rules: an App with a live GameInstance and everything it makes for itself. Data can be
// written as files, as in TestApp, or made on the spot:
//
//   TestGame game;
//   auto& arrow = game.Make<AmmoItem>("Arrow");
//   arrow.maxStack = 20;
//   GameInstance::AddItems({&arrow});          from now on the rules know it
//   game.instance.inventorySystem = InventorySystem::LimitSlots;
//   auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");      stands in the world, on a host that is alone
#pragma once

#include "character/CharacterData.h"
#include "character/DefaultGameplayRule.h"
#include "core/GameInstance.h"
#include "gamedata/EquipmentTypes.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "tests/kit/TestApp.h"

// The settings of the running program's game.
Kalvora::GameInstance& MakeGameInstance();
// The network manager of the running game, hosting. A test may have made one of its own.
Kalvora::BaseGameNetworkManager& Host();
// An entity that stands in the world.
template <class T>
T& SpawnEntity(std::string name) {
  T& entity = engine::CreateObject(std::move(name)).AddComponent<T>();
  Host().Spawn(entity.Identity());
  return entity;
}

class TestGame : public TestApp {
 public:
  explicit TestGame(const TestFiles& files = {}) : TestApp(files), instance(MakeGameInstance()) {}

  // A piece of designer data; its name is its id.
  template <class T>
  T& Make(std::string name) {
    return assets.Create<T>(std::move(name));
  }

  template <class T>
  T& Spawn(std::string name) {
    return SpawnEntity<T>(std::move(name));
  }

  Kalvora::GameInstance& instance;
};
