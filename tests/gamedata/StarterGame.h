// The game that designers have written in assets/, running: its data registered, its rule in force.
#pragma once

#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/kit/TestApp.h"

class StarterGame : public TestApp {
 public:
  StarterGame() : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets"}) {
    using namespace Kalvora;
    engine::GameObject& object = engine::CreateObject("GameInstance");
    object.SetActive(false);
    auto& game = object.AddComponent<GameInstance>();
    game.gameplayRule = assets.Load<BaseGameplayRule>("data/GameplayRule");
    game.defaultDamageElement = assets.Load<DamageElement>("data/elements/Physical");
    GameInstance::SetSingleton(&game);
    GameInstance::AddAttributes(assets.LoadAll<Attribute>("data"));
    GameInstance::AddItems(assets.LoadAll<BaseItem>("data"));
    GameInstance::AddSkills(assets.LoadAll<BaseSkill>("data"));
    const auto characters = assets.LoadAll<BaseCharacter>("data");
    GameInstance::AddCharacters(characters);
  }

  // The one with this name; the test ends when there is none.
  template <class T>
  T& Find(const std::string& name) {
    T* found = assets.Load<T>(name);
    if (!found) throw std::runtime_error("no " + name);
    return *found;
  }
};
