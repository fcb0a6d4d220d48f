#include "presentation/models/GameEffect.h"

#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(GameEffects, FadeWhenWhatTheyStickToIsGone) {
  TestGame game;
  auto& aura = game.assets.CreateTemplate("Aura").AddComponent<GameEffect>();
  aura.isLoop = true;
  aura.lifeTime = 0.5f;
  GameObject& wearer = engine::CreateObject("Wearer");
  GameEffect& worn = PoolSystem::GetInstance(aura);
  worn.SetFollowingTarget(&wearer);
  worn.SetFollowingTarget(nullptr);
  wearer.transform.SetPosition({1, 2, 3});
  game.Seconds(3);
  EXPECT_EQ(worn.transform->Position(), Vector3(1, 2, 3));
  EXPECT_TRUE(worn.gameObject->IsActive());
  engine::Destroy(wearer);
  game.Seconds(0.4);
  EXPECT_TRUE(worn.gameObject->IsActive());
  game.Seconds(0.2);
  EXPECT_FALSE(worn.gameObject->IsActive());

  // Handed out again, it has forgotten its wearer.
  PoolSystem::Clear();
  aura.poolSize = 1;
  PoolSystem::GetInstance(aura).SetFollowingTarget(&engine::CreateObject("Other"));
  game.Frame();
  game.scenes.FindAll<GameEffect>().front()->PushBack();
  GameEffect& again = PoolSystem::GetInstance(aura, {5, 0, 0});
  game.Seconds(2);
  EXPECT_EQ(again.transform->Position(), Vector3(5, 0, 0));
  EXPECT_TRUE(again.gameObject->IsActive());
}
