#include "entities/AddonLog.h"

#include "combat/MonsterCharacterEntity.h"
#include "tests/kit/TestGame.h"
#include "world/player/PlayerCharacterEntity.h"

using namespace Kalvora;

// Spawns a character, hurts it once and removes it.
template <class Character>
static void Live(TestGame& game, bool writesLog) {
  GameObject& object = engine::CreateObject("Ann");
  object.SetActive(false);
  auto& character = object.AddComponent<Character>();
  character.writeAddonLog = writesLog;
  object.SetActive(true);
  Host().Spawn(character.Identity());
  game.Frame();
  character.onReceivedDamage.Raise({1, 2, 3}, nullptr, CombatAmountType::NormalDamage, 4, {});
  engine::DestroyNow(object);
}

TEST(AddonLog, TellsOfTheStepsOfALife) {
  TestGame game;
  engine::LogCapture log;
  Live<PlayerCharacterEntity>(game, false);
  Live<MonsterCharacterEntity>(game, false);
  EXPECT_FALSE(log.Has("CharacterEntity."));
  Live<PlayerCharacterEntity>(game, true);
  Live<MonsterCharacterEntity>(game, true);
  for (const std::string name : {"PlayerCharacterEntity", "MonsterCharacterEntity"})
    for (const char* step : {"Awake()", "OnEnable()", "OnSetup()", "SetupNetElements()", "Start()", "Update()",
                             "ReceivedDamage(1, 2, 3, ", "OnDisable()", "OnDestroy()"})
      EXPECT_TRUE(log.Has("[Ann] " + name + "." + step)) << name << " " << step;
}
