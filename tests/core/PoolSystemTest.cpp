#include "core/PoolDescriptor.h"
#include "tests/kit/TestGame.h"
#include "ui/framework/utils/Events.h"

using namespace Kalvora;

struct Pools : testing::Test {
  TestGame game;
  PoolDescriptor& spark = game.assets.CreateTemplate("effects/Spark").AddComponent<PoolDescriptor>();
};

TEST_F(Pools, KeepAsManyAsTheTemplateSays) {
  spark.poolSize = 3;
  std::vector<Ref<PoolDescriptor>> taken;
  for (int i = 0; i < 5; ++i) taken.emplace_back(&PoolSystem::GetInstance(spark, {1, 2, 3}));
  EXPECT_EQ(taken[4]->transform->Position(), Vector3(1, 2, 3));
  for (const auto& instance : taken) instance->PushBack();
  game.Frame();
  int left = 0;
  for (const auto& instance : taken) left += instance != nullptr;
  EXPECT_EQ(left, 3);
}

TEST_F(Pools, MayBeAddedByWhatListensToAReturn) {
  auto& smoke = game.assets.CreateTemplate("effects/Smoke").AddComponent<PoolDescriptor>();
  spark.poolSize = 1;
  PoolDescriptor& shown = PoolSystem::GetInstance(spark);
  shown.gameObject->AddComponent<OnDisableEvent>().onDisable.Add(nullptr, [&] { PoolSystem::InitPool(smoke); });
  shown.PushBack();
  EXPECT_EQ(&PoolSystem::GetInstance(spark), &shown);
}

// An effect is returned early and used again. The first user's delayed return must not take it from the second one.
TEST_F(Pools, ALateReturnSparesTheNextHolder) {
  spark.poolSize = 1;
  PoolDescriptor& first = PoolSystem::GetInstance(spark);
  first.PushBack(1.0f);
  first.PushBack();
  first.PushBack();
  PoolDescriptor& second = PoolSystem::GetInstance(spark);
  ASSERT_EQ(&first, &second);
  game.Seconds(2);
  EXPECT_TRUE(second.gameObject->IsActive());
  EXPECT_NE(&PoolSystem::GetInstance(spark), &second);
}
