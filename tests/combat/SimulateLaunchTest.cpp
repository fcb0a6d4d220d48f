#include "combat/SimulateLaunchDamageEntityData.h"
#include "gamedata/Skill.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using State = SimulateLaunchDamageEntityState;

TEST(SimulateLaunch, TravelsInFewBytes) {
  TestGame game;
  auto& slash = game.Make<Skill>("Slash");
  GameInstance::AddSkills({&slash});
  const auto written = [](const SimulateLaunchDamageEntityData& data) {
    ByteWriter writer;
    data.Serialize(writer);
    return writer.Take();
  };
  SimulateLaunchDamageEntityData data{.state = State::IsLeftHand, .skillDataId = slash.DataId(), .randomSeed = 200};
  EXPECT_THAT(written(data), testing::ElementsAre(1, 0xC8, 0, 0, 0));
  EXPECT_FALSE(data.GetSkill());
  EXPECT_THAT(written({.state = State::IsSkill, .skillDataId = -1, .skillLevel = 1}),
              testing::ElementsAre(2, 0, 1, 2, 0, 0, 0, 0));

  data = {State::IsLeftHand | State::IsSkill,
          slash.DataId(),
          7,
          3,
          70000,
          AimPosition::CreateDirection({1, 2, 3}, {0, 0, -1}),
          1LL << 40};
  const std::vector<uint8_t> bytes = written(data);
  SimulateLaunchDamageEntityData read{.skillDataId = 5};
  ByteReader reader(bytes);
  read.Deserialize(reader);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(reader.Left(), 0u);
  EXPECT_EQ(read.GetSkill(), &slash);
  EXPECT_EQ(read.time, data.time);
  EXPECT_EQ(read.targetObjectId, 70000u);
  EXPECT_EQ(written(read), bytes);
}

TEST(SimulateLaunch, HappensNoMoreOftenThanItsAnimationTriggers) {
  SimulatingHits hits;
  EXPECT_FALSE(hits.Take(9)) << "nothing has begun";
  hits.Begin(9, 2);
  EXPECT_EQ(hits.Take(9), 1);
  EXPECT_EQ(hits.Take(9), 2);
  EXPECT_FALSE(hits.Take(9));
  EXPECT_FALSE(hits.Take(8));
  hits.Begin(9, 1);
  EXPECT_EQ(hits.Take(9), 1) << "another action that drew the same seed";
  hits.Begin(9, 0);
  EXPECT_FALSE(hits.Take(9));
}
