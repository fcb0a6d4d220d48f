#include "gamedata/Harvestable.h"

#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(Harvestable, YieldsOnlyToWhatWorksOnIt) {
  TestGame game;
  auto &axes = game.Make<WeaponType>("Axes"), &swords = game.Make<WeaponType>("Swords");
  auto &log = game.Make<JunkItem>("Log"), &sap = game.Make<JunkItem>("Sap");
  auto& chop = game.Make<Skill>("Chop");
  auto& tree = game.Make<Harvestable>("Tree");
  tree.harvestEffectivenesses = {{&axes, 2, {{&log, 1, 5}}},
                                 {&axes, 1, {{&log, 1, 5}, {&log, 1, 5}, {&log, 2, 5}, {&log, 1, 0}, {nullptr, 1, 1}}},
                                 {&swords, 0, {{&log, 1, 5}}}};
  tree.skillHarvestEffectivenesses = {{&chop, 1, {{&sap, 1, 1}}}};

  ASSERT_TRUE(tree.CacheHarvestEffectivenesses().Has(&axes));
  EXPECT_EQ(tree.CacheHarvestEffectivenesses().Get(&axes)->damageEffectiveness, 1) << "the later entry counts";
  EXPECT_EQ(tree.CacheHarvestItems().Get(&axes).Count(), 2u);
  EXPECT_FALSE(tree.CacheHarvestItems().Has(&swords));
  EXPECT_EQ(tree.CacheSkillHarvestItems().Get(&chop).Count(), 1u);

  tree.PrepareRelatesData();
  EXPECT_EQ(GameInstance::Items().Get(log.DataId()), &log);
  EXPECT_EQ(GameInstance::Items().Get(sap.DataId()), &sap) << "what a skill yields must be known too";
  EXPECT_EQ(GameInstance::Skills().Get(chop.DataId()), &chop);
}

TEST(AimPosition, TakesAsManyBytesAsItNeeds) {
  const Vector3 way{0.707f, 0, -0.707f};
  const struct {
    AimPosition aim;
    size_t bytes;
  } cases[] = {
      {{}, 1}, {AimPosition::CreatePosition({1, 2, 3}), 13}, {AimPosition::CreateDirection({1, 2, 3}, way), 16}};
  for (const auto& [aim, bytes] : cases) {
    engine::ByteWriter writer;
    aim.Serialize(writer);
    EXPECT_EQ(writer.Bytes().size(), bytes);
    engine::ByteReader reader(writer.Bytes());
    AimPosition read;
    read.Deserialize(reader);
    EXPECT_EQ(read.type, aim.type);
    EXPECT_EQ(read.position, aim.position);
    EXPECT_EQ(read.Direction(), aim.type == AimPositionType::Direction ? Vector3(0.70f, 0, -0.70f) : Vector3());
  }
}
