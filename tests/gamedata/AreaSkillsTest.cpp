#include "gamedata/AreaSkills.h"

#include <limits>

#include "combat/AreaBuffEntity.h"
#include "engine/input/Input.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/ui/Interface.h"
#include "entities/AreaDamageEntity.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

// The player's program says where a skill is aimed. The server must keep it within the skill's reach.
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

TEST(AreaSkills, HappenWhereTheyWereAimedThoughTheirUserWalksOn) {
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero", {.moveSpeed = 5});
  auto& jump = game.Make<SimpleWarpToTargetSkill>("Jump");
  jump.castDistance = {8, 0};
  jump.castDuration = {2, 0};
  const auto landsAt = [&](float aimed) {
    hero.transform->SetPosition({-4, 0, 0});  // the cast began at 0
    const AimPosition aim = AimPosition::CreatePosition({aimed, 0, 0});
    jump.ApplySkillImplement({.user = hero, .level = 1, .weapon = {}, .damageAmounts = {}, .aimPosition = aim});
    return hero.transform->Position().x;
  };
  EXPECT_FLOAT_EQ(landsAt(8), 5) << "nobody walks while he casts this";
  jump.moveSpeedRateWhileUsingSkill = 0.5f;
  EXPECT_FLOAT_EQ(landsAt(8), 8);
  EXPECT_FLOAT_EQ(landsAt(80), 10);
}

// A skill that moves the player must not end in a building: the player couldn't be hit there, but could still shoot.
TEST(AreaSkills, LeadBeforeAHouseOrBehindItButNotInto) {
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero");
  GameObject& house = engine::CreateObject("House");
  house.transform.SetPosition({6, 2, 0});
  house.AddComponent<engine::BoxCollider>().SetSize({4, 4, 4});
  auto& jump = game.Make<SimpleWarpToTargetSkill>("Jump");
  jump.castDistance = {10, 0};
  for (const auto& [aimed, nearest, farthest] : {std::tuple{3.0f, 3.0f, 3.0f}, {6, 3, 4}, {9, 9, 9}}) {
    hero.transform->SetPosition({});
    const AimPosition aim = AimPosition::CreatePosition({aimed, 0, 0});
    jump.ApplySkillImplement({.user = hero, .level = 1, .weapon = {}, .damageAmounts = {}, .aimPosition = aim});
    EXPECT_GE(hero.transform->Position().x, nearest);
    EXPECT_LE(hero.transform->Position().x, farthest);
  }
}

TEST(AreaSkills, LeadNobodyOverTheEdgeOfAMap) {
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero");
  GameObject& edge = engine::CreateObject("Edge");
  edge.layer = engine::Layers::IGNORE_RAYCAST;
  edge.transform.SetPosition({6, 0, 0});
  edge.AddComponent<engine::BoxCollider>().SetSize({1, 60, 50});
  auto& jump = game.Make<SimpleWarpToTargetSkill>("Jump");
  jump.castDistance = {10, 0};
  const AimPosition aim = AimPosition::CreatePosition({9, 0, 0});
  jump.ApplySkillImplement({.user = hero, .level = 1, .weapon = {}, .damageAmounts = {}, .aimPosition = aim});
  EXPECT_GT(hero.transform->Position().x, 4);
  EXPECT_LT(hero.transform->Position().x, 5.5f);

  engine::Destroy(edge);
  game.instance.dimensionType = DimensionType::Dimension2D;
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
  for (const float x : {-6.0f, 6.0f}) {
    GameObject& fence = engine::CreateObject("Fence");
    fence.transform.SetPosition({x, 0, 0});
    fence.AddComponent<engine::BoxCollider2D>().SetSize({1, 20});
  }
  hero.gameObject->AddComponent<engine::CircleCollider2D>();
  hero.transform->SetPosition({});
  jump.ApplySkillImplement({.user = hero, .level = 1, .weapon = {}, .damageAmounts = {}, .aimPosition = aim});
  EXPECT_GT(hero.transform->Position().x, 4);
  EXPECT_LT(hero.transform->Position().x, 5.1f) << "with all of the body";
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

static const engine::BoxCollider* FindMarker(TestGame& game) {
  for (const engine::BoxCollider* box : game.scenes.FindAll<engine::BoxCollider>())
    if (box->IsTrigger()) return box;
  return nullptr;
}

// A hero at 100, 0, 0, on a floor one metre below. The camera looks down at the place below the cursor.
TEST(AreaSkills, AreAimedAtTheGround) {
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero");
  hero.transform->SetPosition({100, 0, 0});
  GameInstance::SetPlayingCharacter(&hero);
  GameObject& floor = engine::CreateObject("Floor");
  floor.transform.SetPosition({100, -1.5f, 0});
  floor.AddComponent<engine::BoxCollider>().SetSize({200, 1, 200});
  engine::Interface::Current().lookThrough = [](Vector2 cursor) {
    return engine::Ray{{cursor.x, 20, cursor.y}, Vector3::Down()};
  };
  GameObject& camera = engine::CreateObject("Camera");
  camera.tag = "MainCamera";
  camera.transform.SetRotation(Quaternion::Euler(45, 90, 0));  // towards +x
  auto& jump = game.Make<SimpleWarpToTargetSkill>("Jump");
  jump.castDistance.baseAmount = 10;
  GameObject& prefab = engine::CreateObject("Marker");
  prefab.AddComponent<engine::BoxCollider>().SetTrigger(true);
  prefab.SetActive(false);
  jump.targetObjectPrefab = &prefab;

  const auto aim = [&](const Vector2& cursor) {
    return AreaSkillControls::UpdateAimControls_PC(cursor, jump, 1, nullptr).position;
  };
  EXPECT_LT(Distance(aim({104, 3}), {104, -1, 3}), 1e-3f);
  const Vector3 farthest = aim({160, 0});
  EXPECT_NEAR(farthest.x, 110, 0.01f) << "no farther than it reaches";
  EXPECT_NEAR(farthest.y, -1, 1e-3f);

  engine::Input::Current().platform = engine::Platform::Mobile;
  const AimPosition half = jump.UpdateAimControls({0, 0.5f}, 1);
  EXPECT_EQ(half.type, AimPositionType::Position);
  EXPECT_LT(Distance(half.position, {105, -1, 0}), 1e-3f) << "half a tilt, half the way";
  const engine::BoxCollider* marker = FindMarker(game);
  ASSERT_TRUE(marker);
  EXPECT_EQ(marker->transform->Position(), half.position);
  jump.FinishAimControls(false);
  EXPECT_FALSE(FindMarker(game));
}
