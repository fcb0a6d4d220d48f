// A game for tests of its rules: an App with a live GameInstance, its rule and a damage element. Data can be written as
// files, as in TestApp, or made on the spot:
//
//   TestGame game;
//   auto& arrow = game.Make<AmmoItem>("Arrow");
//   arrow.maxStack = 20;
//   GameInstance::AddItems({&arrow});          from now on the rules know it
//   game.instance.inventorySystem = InventorySystem::LimitSlots;
#pragma once

#include "character/DefaultGameplayRule.h"
#include "core/GameInstance.h"
#include "gamedata/EquipmentTypes.h"
#include "tests/kit/TestApp.h"

class TestGame : public TestApp {
 public:
  explicit TestGame(const TestFiles& files = {}) : TestApp(files), instance(MakeInstance(*this)) {}

  // A piece of designer data; its name is its id.
  template <class T>
  T& Make(std::string name) {
    return assets.Create<T>(std::move(name));
  }

  Kalvora::GameInstance& instance;

 private:
  static Kalvora::GameInstance& MakeInstance(engine::App& app) {
    engine::GameObject& object = engine::CreateObject("GameInstance");
    object.SetActive(false);  // its settings are filled before it awakes
    auto& game = object.AddComponent<Kalvora::GameInstance>();
    game.gameplayRule = &app.assets.Create<Kalvora::DefaultGameplayRule>("TestRule");
    game.defaultDamageElement = &app.assets.Create<Kalvora::DamageElement>("TestElement");
    Kalvora::GameInstance::SetSingleton(&game);
    return game;
  }
};
