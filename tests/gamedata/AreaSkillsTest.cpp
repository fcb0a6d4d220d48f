#include "gamedata/AreaSkills.h"

#include <limits>

#include "combat/AreaBuffEntity.h"
#include "entities/AreaDamageEntity.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

// Where it is aimed comes from the player's own program, which may say anything.
TEST(AreaSkills, HappenNoFartherThanTheyReach) {
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero");
  auto& jump = game.Make<SimpleWarpToTargetSkill>("Jump");
  jump.castDistance = {8, 1};
  constexpr float NONSENSE = std::numeric_limits<float>::quiet_NaN();
  const struct {
    AimPosition aim;
    Vector3 expected;
  } cases[] = {
      {AimPosition::CreatePosition({105, 0, 0}), {105, 0, 0}},
      {AimPosition::CreatePosition({109, -15, 0}), {109, -15, 0}},  // down a cliff
      {AimPosition::CreatePosition({9100, 0, 0}), {110, 0, 0}},     // 9 at level 2, and one
      {AimPosition::CreatePosition({100, 9000, 0}), {100, 25, 0}},
      {AimPosition::CreatePosition({NONSENSE, 0, 0}), {100, 0, 0}},
      {AimPosition{}, {100, 0, 0}},
  };
  for (const auto& [aim, expected] : cases) {
    hero.transform->SetPosition({100, 0, 0});
    jump.ApplySkillImplement({.user = hero, .level = 2, .weapon = {}, .damageAmounts = {}, .aimPosition = aim});
    EXPECT_LT(Distance(hero.transform->Position(), expected), 1e-3f) << aim.position.x << " " << aim.position.y;
  }
}

namespace {

struct Storm : engine::Described<Storm, AreaDamageEntity> {
  void Setup(const EntityInfo&, const CharacterItemPtr&, const DamageMap&, BaseSkill*, int16_t, float areaDuration,
             float applyDuration) override {
    durations = {areaDuration, applyDuration};
  }
  Vector2 durations;
};

}  // namespace

TEST(AreaSkills, PutTheirAreaThereAndTakeTheUserAlong) {
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero");
  auto& prefab = engine::CreateObject("Storm").AddComponent<Storm>();
  auto& skill = game.Make<SimpleAreaAttackSkill>("Tempest");
  skill.areaDamageEntity = &prefab;
  skill.castDistance = {8, 0};
  skill.areaDuration = {4, 1};
  skill.applyDuration = {0.5f, 0};
  skill.isWarpToAimPosition = true;
  skill.ApplySkillImplement({.user = hero,
                             .level = 2,
                             .weapon = {},
                             .damageAmounts = {},
                             .aimPosition = AimPosition::CreatePosition({3, 0, 4})});
  std::vector<Storm*> storms = game.scenes.FindAll<Storm>();
  std::erase(storms, &prefab);
  ASSERT_EQ(storms.size(), 1u);
  EXPECT_EQ(storms[0]->transform->Position(), Vector3(3, 0, 4));
  EXPECT_EQ(storms[0]->durations, Vector2(5, 0.5f));
  EXPECT_EQ(hero.transform->Position(), Vector3(3, 0, 4));
}
