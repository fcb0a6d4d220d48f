#include "character/CharacterRef.h"

#include <gtest/gtest.h>

#include "character/CharacterData.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

TEST(CharacterRef, KeepsARecordAndLetsGoOfAnEntity) {
  TestGame game;
  auto record = std::make_shared<PlayerCharacterData>();
  record->SetGold(7);
  const CharacterRef kept = record.get();
  record = nullptr;
  ASSERT_TRUE(kept);
  EXPECT_EQ(kept.Player()->Gold(), 7);

  auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  auto& wolf = game.Spawn<BaseMonsterCharacterEntity>("Wolf");
  const CharacterRef player = &hero, monster = &wolf;
  EXPECT_EQ(player.Player(), &hero);
  EXPECT_EQ(monster.Get(), &wolf);
  EXPECT_EQ(monster.Player(), nullptr);
  EXPECT_FALSE(player == monster);
  engine::Destroy(*hero.gameObject);
  EXPECT_FALSE(player);
  EXPECT_EQ(player.Player(), nullptr);
  EXPECT_TRUE(player == nullptr);

  const engine::LogCapture log;
  PlayerCharacterData onTheStack;
  EXPECT_FALSE(CharacterRef(&onTheStack)) << "it would go without a word";
}
