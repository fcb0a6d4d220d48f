// How a single character moves, in one program.

#include "engine/animation/Animator.h"
#include "engine/nav/NavMeshObstacle.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "entities/DamageableHitBox.h"
#include "entities/EntityModels.h"
#include "entities/movement/CharacterControllerEntityMovement.h"
#include "entities/movement/MovementAdjustments.h"
#include "entities/movement/RigidBodyEntityMovement.h"
#include "entities/movement/RigidBodyEntityMovement2D.h"
#include "presentation/models/GameEntityModel.h"
#include "tests/engine/animation/AnimationKit.h"
#include "tests/entities/MovementNet.h"

using namespace Kalvora;

namespace {

constexpr auto FORWARD = MovementState::Forward, GROUNDED = MovementState::IsGrounded;

GameObject& MakeBox(const std::string& name, const Vector3& center, const Vector3& size) {
  GameObject& box = engine::CreateObject(name);
  box.transform.SetPosition(center);
  box.AddComponent<engine::BoxCollider>().SetSize(size);
  return box;
}

// A character on a wide ground at height 0.
template <class Movement>
struct Walk {
  TestGame game;
  GameObject& ground = MakeBox("Ground", {0, -1, 0}, {100, 2, 100});
  Movement* legs = nullptr;
  Walker& hero = Make({});
  Vector3 At() const { return hero.transform->Position(); }

  Walker& Make(const Vector3& position) {
    GameObject& object = engine::CreateObject("Hero");
    object.SetActive(false);
    object.transform.SetPosition(position);
    auto& body = object.AddComponent<engine::CapsuleCollider>();
    body.SetCenter({0, 1, 0});
    body.SetRadius(0.35f);
    legs = &object.AddComponent<Movement>();
    auto& walker = object.AddComponent<Walker>();
    walker.movementSecure = MovementSecure::ServerAuthoritative;
    object.SetActive(true);
    Host().Spawn(walker.Identity());
    return walker;
  }
};

// A model that counts its jumps.
class Springs : public engine::Described<Springs, GameEntityModel>, public IJumppableModel {
 public:
  void PlayJumpAnimation() override { ++jumps; }
  float GetJumpAnimationDuration() const override { return 0; }
  int jumps = 0;
};

template <class Movement>
class OnFoot : public testing::Test, public Walk<Movement> {};
using Kinds = testing::Types<RigidBodyEntityMovement, CharacterControllerEntityMovement>;
TYPED_TEST_SUITE(OnFoot, Kinds);

}  // namespace

TYPED_TEST(OnFoot, WalksAsLongAsTheKeyIsHeldAndSlowerBackwards) {
  auto& hero = this->hero;
  this->game.Frames(3);
  EXPECT_EQ(hero.MovementState(), GROUNDED);
  hero.KeyMovement({0, 0, 3}, FORWARD);
  this->game.Seconds(1);
  EXPECT_NEAR(this->At().z, 5, 0.01f);
  EXPECT_NEAR(this->At().y, 0, 0.01f);
  EXPECT_EQ(hero.MovementState(), GROUNDED | FORWARD);
  hero.KeyMovement({0, 0, -1}, MovementState::Backward);
  this->game.Seconds(1);
  EXPECT_NEAR(this->At().z, 5 - 5 * 0.75f, 0.01f);
  hero.KeyMovement({}, MovementState::None);
  this->game.Frames(2);
  EXPECT_EQ(hero.MovementState(), GROUNDED);
  hero.KeyMovement({0, 0, 1}, FORWARD);
  hero.canMove = false;
  hero.KeyMovement({0, 0, 1}, FORWARD);
  this->game.Seconds(0.5);
  EXPECT_NEAR(this->At().z, 1.25f, 0.01f);
}

TYPED_TEST(OnFoot, JumpsTwoMetresAndStandsStillUntilItLiftsOff) {
  auto& hero = this->hero;
  this->legs->applyJumpForceMode = ApplyJumpForceMode::ApplyAfterFixedDuration;
  this->legs->applyJumpForceFixedDuration = 0.4f;
  this->legs->landedPauseMovementDuration = 0.3f;
  auto& springs = hero.gameObject->template AddComponent<Springs>();
  hero.model = &springs;
  this->game.Frames(3);
  hero.KeyMovement({0, 0, 1}, FORWARD | MovementState::IsJump);
  this->game.Frames(1);
  hero.KeyMovement({0, 0, 1}, FORWARD);
  const float start = this->At().z;
  this->game.Seconds(0.35);
  EXPECT_EQ(this->At(), Vector3(0, 0, start));
  float highest = 0;
  int frames = 0;
  for (; frames < 120 && (highest < 1 || !Has(hero.MovementState(), GROUNDED)); ++frames) {
    this->game.Frames(1);
    highest = std::max(highest, this->At().y);
  }
  EXPECT_NEAR(highest, 2, 0.1f);
  EXPECT_NEAR(static_cast<float>(frames) / 60, 1.28f + 0.05f, 0.1f);  // time in the air: 2 v / g
  this->game.Frames(1);
  const float landed = this->At().z;
  this->game.Seconds(0.25);
  EXPECT_EQ(this->At().z, landed);
  EXPECT_EQ(hero.MovementState(), GROUNDED);
  this->game.Seconds(0.5);
  EXPECT_GT(this->At().z, landed + 1);
  EXPECT_EQ(springs.jumps, 1);
}

TYPED_TEST(OnFoot, JumpsAsHighHoweverLongFramesTake) {
  for (const double frame : {0.005, 0.08}) {
    this->hero.Teleport({}, {});
    this->game.Frames(3);
    this->hero.KeyMovement({0, 0, 1}, FORWARD | MovementState::IsJump);
    float highest = 0;
    for (double time = 0; time < 1; time += frame) {
      this->game.Frame(frame);
      highest = std::max(highest, this->At().y);
    }
    EXPECT_NEAR(highest, 2, 0.02f) << frame;
  }
}

TYPED_TEST(OnFoot, FallsOffAnEdgeAlsoWhenItFollowsAWay) {
  MakeBox("Ledge", {60, 9, 0}, {20, 2, 20});
  Walker& climber = this->Make({60, 10, 0});
  this->game.Frames(3);
  EXPECT_EQ(climber.MovementState(), GROUNDED);
  this->legs->SetMovePaths({80, 10, 0}, false);
  this->game.Seconds(3);
  EXPECT_LT(climber.transform->Position().y, 8);
  EXPECT_EQ(climber.MovementState(), FORWARD);
  this->game.Seconds(10);
  EXPECT_GT(climber.transform->Position().y, -13 * 40.0f);  // its speed of falling is limited
}

TYPED_TEST(OnFoot, SlidesDownWhatIsTooSteep) {
  constexpr bool JUMPS_ANYWHERE = std::is_same_v<TypeParam, CharacterControllerEntityMovement>;
  MakeBox("Roof", {20, 10, 0}, {40, 1, 20}).transform.SetRotation(Quaternion::Euler(0, 0, 60));
  Walker& climber = this->Make({20, 12.5f, 0});
  this->game.Seconds(0.7);
  const float high = climber.transform->Position().y;
  climber.KeyMovement({}, MovementState::IsJump);
  this->game.Seconds(0.2);
  EXPECT_EQ(climber.transform->Position().y > high, JUMPS_ANYWHERE);
  climber.KeyMovement({}, MovementState::None);
  this->game.Seconds(4);
  EXPECT_LT(climber.transform->Position().y, 1);
}

TYPED_TEST(OnFoot, SwimsUpToTheSurfaceAndDownAgain) {
  this->ground.transform.SetPosition({0, -11, 0});
  GameObject& lake = MakeBox("Lake", {0, -5, 0}, {50, 10, 50});
  lake.layer = engine::Layers::WATER;
  lake.GetComponent<engine::BoxCollider>()->SetTrigger(true);
  Walker& diver = this->Make({10, -9, 0});
  const Vector3& at = diver.transform->Position();
  this->game.Frames(10);
  EXPECT_TRUE(Has(diver.MovementState(), MovementState::IsUnderWater));
  const float deep = at.y;
  this->game.Seconds(1);
  EXPECT_EQ(at.y, deep);
  diver.KeyMovement({0, 1, 0}, FORWARD);
  this->game.Seconds(4);
  EXPECT_NEAR(diver.transform->Position().y, -1.5f, 0.01f);
  diver.KeyMovement({}, MovementState::None);
  this->game.Seconds(1);
  EXPECT_NEAR(diver.transform->Position().y, -1.5f, 0.01f);
  EXPECT_TRUE(Has(diver.MovementState(), MovementState::IsUnderWater));
  diver.KeyMovement({0, -1, 0}, FORWARD);
  this->game.Seconds(1);
  EXPECT_NEAR(diver.transform->Position().y, -6.5f, 0.1f);
}

namespace {
// Notes how deep it falls.
class Faller : public Described<Faller, Walker> {
 public:
  std::vector<int> falls;

 protected:
  void Landed(const Vector3& from) override { falls.push_back(engine::RoundToInt(from.y - transform->Position().y)); }
};
}  // namespace

TEST(Falling, IsBrokenByWater) {
  TestGame game;
  MakeBox("Cliff", {-50, 0, 0}, {100, 20, 100});  // its top is at height 10
  MakeBox("Bottom", {50, -7, 0}, {100, 2, 100});
  MakeBox("Beach", {50, -5.95f, 0}, {60, 9, 100});  // shallow water from x = 20 on
  GameObject& lake = MakeBox("Lake", {50, -3, 0}, {100, 6, 100});
  lake.layer = engine::Layers::WATER;
  lake.GetComponent<engine::BoxCollider>()->SetTrigger(true);
  const auto dive = [&] {
    GameObject& object = engine::CreateObject("Hero");
    object.SetActive(false);
    object.transform.SetPosition({-1, 10, 0});
    object.AddComponent<engine::CapsuleCollider>().SetCenter({0, 1, 0});
    object.AddComponent<RigidBodyEntityMovement>();
    auto& hero = object.AddComponent<Faller>();
    hero.movementSecure = MovementSecure::ServerAuthoritative;
    object.SetActive(true);
    Host().Spawn(hero.Identity());
    hero.KeyMovement({1, 0, 0}, FORWARD);
    game.Seconds(8);
    EXPECT_TRUE(Has(hero.MovementState(), GROUNDED));
    return hero.falls;
  };
  EXPECT_THAT(dive(), testing::IsEmpty());
  engine::Destroy(lake);
  EXPECT_THAT(dive(), testing::ElementsAre(16));
}

TYPED_TEST(OnFoot, FindsItsWayRoundAWallAndForgetsItWhenToldToStop) {
  MakeBox("Wall", {0, 1, 5}, {10, 4, 1});
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
  this->game.Frames(3);
  for (const float stoppingDistance : {0.0f, 0.1f}) {
    this->legs->stoppingDistance = stoppingDistance;
    this->hero.Teleport({}, {});
    this->hero.PointClickMovement({0, 0, 10});
    EXPECT_TRUE(this->legs->HasNavPaths());
    this->hero.PointClickMovement({0, 0, 500});  // no way leads there
    EXPECT_TRUE(this->legs->HasNavPaths());
    this->game.Seconds(5);
    EXPECT_NEAR(Distance(this->At(), {0, 0, 10}), 0, 0.3f);
    EXPECT_FALSE(this->legs->HasNavPaths());
  }
  this->hero.PointClickMovement({0, 0, 0});
  this->game.Seconds(0.5);
  this->hero.StopMove();
  const Vector3 stopped = this->At();
  this->game.Seconds(0.5);
  EXPECT_EQ(this->At(), stopped);
  // Long frames must not make it run past its goal and back.
  this->legs->SetMovePaths(stopped + Vector3{0, 0, 3}, false);
  this->game.Frames(10, 0.25);
  EXPECT_NEAR(this->At().z, stopped.z + 3, 0.11f);
  EXPECT_FALSE(this->legs->HasNavPaths());
}

TYPED_TEST(OnFoot, GetsThereAlsoWhereFramesTakeLong) {
  MakeBox("Wall", {0, 1, 5}, {8, 4, 0.2f});
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
  this->ground.transform.SetRotation(engine::Quaternion::Euler(7, 0, 0));  // the mesh lies a little above it
  const Vector3 goal{0, -1.2f, 10};
  this->game.Frames(3);
  this->hero.PointClickMovement(goal);
  this->game.Frames(60, 0.07);
  EXPECT_LT((this->At() - goal).Horizontal().Magnitude(), 0.3f);
}

TYPED_TEST(OnFoot, HopsOntoAFloorHoweverLongFramesTake) {
  MakeBox("Floor", {0, 0.35f, 5}, {4, 0.7f, 4}).AddComponent<engine::NavMeshGround>();
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
  this->game.Frames(10);
  for (const double frame : {0.02, 0.1, 0.25}) {
    this->hero.Teleport({}, {});
    this->game.Frames(3);
    this->hero.PointClickMovement({0, 0.7f, 5});
    this->game.Frames(static_cast<int>(4 / frame), frame);
    EXPECT_GT(this->At().y, 0.6f) << frame;
  }
}

TYPED_TEST(OnFoot, IsCarriedByWhatMovesBelowIt) {
  constexpr bool RIDES_UP = std::is_same_v<TypeParam, CharacterControllerEntityMovement>;
  GameObject& raft = MakeBox("Raft", {20, 0.5f, 0}, {4, 1, 4});
  Walker& rider = this->Make({20, 1, 0});
  this->game.Frames(3);
  for (int i = 0; i < 120; ++i) {
    raft.transform.Translate({2.0f / 60, (RIDES_UP ? 1.0f : 0.0f) / 60, 0});
    this->game.Frames(1);
    ASSERT_TRUE(Has(rider.MovementState(), GROUNDED)) << i;
  }
  EXPECT_NEAR(rider.transform->Position().x, raft.transform.Position().x, 0.15f);
  EXPECT_NEAR(rider.transform->Position().y, raft.transform.Position().y + 0.5f, 0.05f);
  // A raft that is teleported doesn't take it along.
  raft.transform.SetPosition({-2e6f, 0, 0});
  this->game.Frames(3);
  EXPECT_NEAR(rider.transform->Position().x, 24, 0.2f);
}

TYPED_TEST(OnFoot, GoesAsFastAsItsAnimationWhereThatCarriesIt) {
  MakeBox("Wall", {0, 1, 3.5f}, {10, 4, 1});
  engine::AnimationClip& steps = MakeClip("steps", 1, {{"hips", 0, 0}});
  steps.speed = 2;
  auto& controller = this->game.template Make<engine::AnimatorController>("Legs");
  controller.clips = {{"steps", &steps}};
  controller.layers = {{.states = {{.name = "Walk", .clip = "steps"}}}};
  GameObject& figure = engine::CreateObject("Figure", this->hero.gameObject);
  engine::CreateObject("hips", &figure);
  figure.AddComponent<engine::Animator>().SetController(&controller);
  this->legs->useRootMotionForMovement = true;
  this->game.Frames(3);
  const float start = this->At().z;
  this->hero.KeyMovement({0, 0, 1}, FORWARD);
  this->game.Seconds(1);
  EXPECT_NEAR(this->At().z, start + 2, 0.05f);
  this->game.Seconds(2);
  EXPECT_NEAR(this->At().z, 3 - 0.35f, 0.05f);  // stops at the wall
}

TYPED_TEST(OnFoot, IsSmallerWhenItCrouchesAndItsEyesAreLower) {
  GameObject& object = engine::CreateObject("Small");
  object.SetActive(false);
  GameObject& eyes = engine::CreateObject("Eyes", &object);
  object.AddComponent<TypeParam>();
  auto& size = object.AddComponent<MovementColliderAdjustment>();
  size.standSettings = {.center = {0, 1, 0}, .radius = 0.5f, .height = 2};
  size.crouchSettings = {.center = {0, 0.6f, 0}, .radius = 0.5f, .height = 1.2f};
  auto& height = object.AddComponent<MovementTransformAdjustment>();
  height.targetTransform = &eyes;
  height.standSettings.localPosition = {0, 1.8f, 0};
  height.crouchSettings.localPosition = {0, 0.8f, 0};
  auto& hero = object.AddComponent<Walker>();
  hero.movementSecure = MovementSecure::ServerAuthoritative;
  object.SetActive(true);
  Host().Spawn(hero.Identity());
  this->game.Seconds(1);
  EXPECT_NEAR(eyes.transform.LocalPosition().y, 1.8f, 1e-4f);
  hero.SetExtraMovementState(ExtraMovementState::IsCrouching);
  this->game.Seconds(0.1);
  EXPECT_GT(eyes.transform.LocalPosition().y, 1);
  this->game.Seconds(0.15);
  EXPECT_NEAR(eyes.transform.LocalPosition().y, 0.8f, 1e-4f);
  const auto& capsule = *object.GetComponent<engine::CapsuleCollider>();
  EXPECT_FLOAT_EQ(capsule.Height(), 1.2f);
  hero.SetExtraMovementState(ExtraMovementState::IsCrawling);  // has no size of its own
  this->game.Frames(2);
  EXPECT_FLOAT_EQ(capsule.Height(), 1.2f);
  hero.SetExtraMovementState(ExtraMovementState::None);
  this->game.Frames(2);
  EXPECT_FLOAT_EQ(capsule.Height(), 2);
}

TEST(RigidBodyEntityMovement2D, GoesStraightThereAndFacesThatWay) {
  TestGame game;
  game.instance.dimensionType = DimensionType::Dimension2D;
  GameObject& object = engine::CreateObject("Hero");
  object.SetActive(false);
  object.AddComponent<engine::CircleCollider2D>();
  object.AddComponent<DamageableHitBox>();  // on itself: its body isn't only carried
  object.AddComponent<RigidBodyEntityMovement2D>();
  auto& hero = object.AddComponent<Walker>();
  hero.movementSecure = MovementSecure::ServerAuthoritative;
  object.SetActive(true);
  Host().Spawn(hero.Identity());
  const auto at = [&] { return hero.transform->Position(); };

  hero.KeyMovement({0.5f, 0, 0}, FORWARD);
  game.Seconds(0.5);
  EXPECT_EQ(at(), Vector3());
  auto& legs = *object.GetComponent<RigidBodyEntityMovement2D>();
  legs.stoppingDistance = 2;
  hero.KeyMovement({0, -1, 0}, FORWARD);
  game.Seconds(1);
  EXPECT_LT(at().y, -0.2f);
  legs.stoppingDistance = 0.1f;
  hero.Teleport({}, {});
  hero.PointClickMovement({0, 2, 7});
  game.Seconds(0.2);
  EXPECT_EQ(hero.MovementState(), GROUNDED | FORWARD);
  EXPECT_EQ(hero.Direction2D(), Vector2(0, 1));
  game.Seconds(0.5);
  EXPECT_NEAR(at().y, 2, 0.1f);
  EXPECT_EQ(at().z, 0);
  EXPECT_EQ(hero.MovementState(), GROUNDED);
  // A character that can't move any more stops at once.
  hero.PointClickMovement({50, 2, 0});
  game.Seconds(0.2);
  hero.canMove = false;
  game.Frames(2);
  const Vector3 stunned = at();
  game.Seconds(0.5);
  EXPECT_EQ(at(), stunned);
  // As a passenger it would push its vehicle aside.
  legs.SetEnabled(false);
  EXPECT_TRUE(object.GetComponent<engine::Collider>()->IsTrigger());
}

namespace {
class Hiker : public Described<Hiker, BaseGameEntity> {
 public:
  bool CanMove() const override { return true; }
  float GetMoveSpeed() const override { return 5; }
};
}  // namespace

// Wherever the navigation mesh leads, no step, bridge or tree may stop a walking character.
TEST(Willowmere, IsWalkedWhereverAWayLeads) {
  TestApp game({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  MakeGameInstance().gameObject->SurviveSceneLoads();
  ASSERT_TRUE(game.scenes.LoadNow("Willowmere"));
  if (!game.scenes.Find<engine::NavMeshSurface>())
    engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>().settings.cellSize = 0.3f;
  GameObject& object = engine::CreateObject("Hiker");
  object.SetActive(false);
  object.transform.SetPosition({0, 1, 8});
  auto& body = object.AddComponent<engine::CapsuleCollider>();
  body.SetCenter({0, 0.9f, 0}), body.SetRadius(0.35f), body.SetHeight(1.8f);
  auto& legs = object.AddComponent<RigidBodyEntityMovement>();
  auto& hiker = object.AddComponent<Hiker>();
  hiker.movementSecure = MovementSecure::ServerAuthoritative;
  object.SetActive(true);
  Host().Spawn(hiker.Identity());
  game.Frames(10);

  int ways = 0;
  for (const Vector3& sight : {Vector3{40, 0, -3},
                               {-6, 0, 52},
                               {64, 0, 2},
                               {-54, 0, 12},
                               {26, 0, 62},
                               {-36, 0, -45},
                               {0, 0, 110},
                               {0, 0, 8}}) {
    hiker.PointClickMovement(sight);
    ways += legs.HasNavPaths();
    for (int seconds = 0; seconds < 60 && legs.HasNavPaths(); ++seconds) game.Seconds(1);
    const Vector3& at = hiker.transform->Position();
    EXPECT_FALSE(legs.HasNavPaths()) << "stuck at " << at.x << " " << at.z << " on the way to " << sight.x << " "
                                     << sight.z;
    hiker.StopMove();
  }
  EXPECT_GE(ways, 7);
}
