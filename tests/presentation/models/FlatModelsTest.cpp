// Models of flat figures: with a state machine, and with plain pictures.
#include "engine/animation/Animator.h"
#include "engine/base/Files.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/SoundWorld.h"
#include "engine/view/SpriteRenderer.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/models/AnimatorCharacterModel2D.h"
#include "presentation/models/CharacterModel2D.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using engine::AnimatorId;
using testing::ElementsAre;
using testing::FloatNear;
using enum AnimActionType;

namespace {

constexpr auto GROUNDED = MovementState::IsGrounded;
constexpr Vector2 UP_RIGHT{0.7071f, 0.7071f}, DOWN_LEFT{-0.7071f, -0.7071f};

class FlatModels : public testing::Test {
 protected:
  FlatModels() { engine::SoundWorld::Current().isPaused = true; }  // keeps all sounds, to count them
  static size_t Sounds() { return engine::SoundWorld::Current().Voices().size(); }

  template <class T>
  T& MakeModel(const std::function<void(T&)>& fill) {
    engine::GameObject& figure = engine::CreateObject("Figure");
    figure.SetActive(false);
    auto& model = figure.AddComponent<T>();
    fill(model);
    figure.SetActive(true);
    return model;
  }
  static void Moves(BaseCharacterModel& model, MovementState movement, const Vector2& direction = {0, -1},
                    ExtraMovementState extra = ExtraMovementState::None) {
    model.SetMovementState(GROUNDED | movement, extra, direction, false);
  }

  TestGame game;
  WeaponType& sword = game.Make<WeaponType>("Sword");
  engine::AudioClip& swish = game.Make<engine::AudioClip>("swish");
};

// ---------------------------------------------------------------- by a state machine

class FlatAnimatorModel : public FlatModels {
 protected:
  engine::AnimationClip& Clip(const char* name, size_t frames) {
    auto& clip = game.Make<engine::AnimationClip>(name);
    clip.frames.resize(frames, &game.Make<engine::Sprite>(name));
    clip.framesPerSecond = 5;
    return clip;
  }
  engine::AnimatorController& MakeController() {
    auto& made = game.Make<engine::AnimatorController>("Controller");
    for (const char* name : {"DirectionX", "DirectionY", "MoveSpeed", "DoAction", "IsCastingSkill", "IsDead"})
      made.parameters.push_back({.name = name});
    made.layers = {{.name = "All",
                    .states = {{.name = "Idle", .clip = "__IdleDown"},
                               {.name = "Move", .clip = "__MoveDown"},
                               {.name = "Sprint", .clip = "__SprintDown"},
                               {.name = "Dead", .clip = "__DeadDown"},
                               {.name = "Action", .clip = "__ActionDown"},
                               {.name = "CastSkill", .clip = "__CastSkillDown"}}}};
    return made;
  }
  float Value(const char* parameter) const { return model.animator->Float(AnimatorId(parameter)); }

  engine::AnimationClip &slash = Clip("slash", 10), &back = Clip("back", 5);
  AnimatorCharacterModel2D& model = MakeModel<AnimatorCharacterModel2D>([this](auto& made) {
    made.animator = &made.gameObject->template AddComponent<engine::Animator>();
    made.animatorController = &MakeController();
    made.idleAnimation2D.down = &Clip("Idle", 1);
    made.moveAnimation2D.down = &Clip("Move", 1);
    made.runAnimation2D.down = &Clip("Sprint", 1);
    made.deadAnimation2D.down = &Clip("Dead", 1);
    made.defaultAttackAnimation2D.down = &slash;
    made.defaultAttackAnimation2D.up = &back;
    made.defaultAttackAnimation2D.audioClips = {&swish};
    made.defaultAttackAnimation2D.triggerDurationRate = 0.5f;
    made.defaultAttackAnimation2D.extraDuration = 0.5f;
    made.defaultSkillCastAnimation2D.down = &slash;
    made.weaponAnimations2D.resize(1);
    made.weaponAnimations2D[0].weaponType = &sword;
    made.weaponAnimations2D[0].rightHandAttackAnimation.down = &slash;
    made.weaponAnimations2D[0].rightHandAttackAnimation.multiHitTriggerDurationRates = {0.3f, 0.8f};
  });
};

TEST_F(FlatAnimatorModel, LooksTheWayItsControllerKnows) {
  using enum AnimatorCharacterModel2D::AnimatorControllerType;
  struct Case {
    AnimatorCharacterModel2D::AnimatorControllerType type;
    Vector2 direction, seen;
    DirectionType2D called;
  };
  for (const auto& [type, direction, seen, called] :
       {Case{FourDirections, UP_RIGHT, {0, 1}, DirectionType2D::Up},
        Case{FourDirections, DOWN_LEFT, {0, -1}, DirectionType2D::Down},
        Case{FourDirections, {0.6f, 0.5f}, {0.6f, 0.5f}, DirectionType2D::UpRight},
        Case{EightDirections, UP_RIGHT, UP_RIGHT, DirectionType2D::UpRight}}) {
    model.controllerType = type;
    Moves(model, MovementState::Forward, direction);
    EXPECT_FLOAT_EQ(Value("DirectionX"), seen.x);
    EXPECT_FLOAT_EQ(Value("DirectionY"), seen.y);
    EXPECT_EQ(model.DirectionType2D(), called);
  }
}

TEST_F(FlatAnimatorModel, HasItsOwnPicturesForEachMove) {
  for (const char* move : {"Idle", "Move", "Sprint", "Dead"}) {
    const engine::AnimationClip* clip = model.CacheAnimatorController()->Clip(engine::Str("__", move, "Down"));
    ASSERT_TRUE(clip) << move;
    EXPECT_EQ(clip->Name(), move);
  }
}

TEST_F(FlatAnimatorModel, SaysHowFastItsCharacterMoves) {
  struct Case {
    MovementState movement;
    ExtraMovementState extra;
    float speed;
  };
  for (const auto& [movement, extra, speed] : {Case{MovementState::None, ExtraMovementState::IsSprinting, 0},
                                               Case{MovementState::Forward, ExtraMovementState::IsWalking, 1},
                                               Case{MovementState::Left, ExtraMovementState::IsSprinting, 2}}) {
    Moves(model, movement, {0, -1}, extra);
    EXPECT_FLOAT_EQ(Value("MoveSpeed"), speed);
  }
  model.PlayActionAnimation(AttackRightHand, 0, 0, 1);
  EXPECT_FLOAT_EQ(Value("DoAction"), 1);
  model.SetIsDead(true);
  Moves(model, MovementState::Forward);
  EXPECT_FLOAT_EQ(Value("MoveSpeed") + Value("DoAction"), 0);
  EXPECT_FLOAT_EQ(Value("IsDead"), 1);
}

TEST_F(FlatAnimatorModel, ActionsAreAsLongAsTheClipOfItsDirection) {
  const int32_t type = sword.DataId();
  Moves(model, MovementState::None);
  EXPECT_THAT(model.GetRandomRightHandAttackAnimation(0, 77).triggerDurations, ElementsAre(1));
  EXPECT_EQ(model.GetRandomRightHandAttackAnimation(0, 77).index, 0);
  EXPECT_FLOAT_EQ(model.GetRightHandAttackAnimation(0, 0).totalDuration, 2.5f);
  EXPECT_THAT(model.GetRightHandAttackAnimation(type, 0).triggerDurations,
              ElementsAre(FloatNear(0.6f, 1e-5f), FloatNear(1, 1e-5f)));
  EXPECT_FLOAT_EQ(model.GetLeftHandAttackAnimation(type, 0).totalDuration, 0);  // its set has none
  Moves(model, MovementState::None, {0, 1});
  EXPECT_FLOAT_EQ(model.GetRightHandAttackAnimation(0, 0).totalDuration, 1.5f);
}

TEST_F(FlatAnimatorModel, TheNextActionLowersWhatTheLastHasRaised) {
  model.PlaySkillCastClip(0, 5);
  EXPECT_FLOAT_EQ(Value("IsCastingSkill"), 1);
  EXPECT_EQ(model.animator->CurrentState(), AnimatorId("CastSkill"));
  EXPECT_EQ(model.CacheAnimatorController()->Clip("__CastSkillDown"), &slash);
  model.PlayActionAnimation(AttackRightHand, 0, 0, 2);
  EXPECT_FLOAT_EQ(Value("IsCastingSkill"), 0);
  EXPECT_EQ(model.animator->CurrentState(), AnimatorId("Action"));
  EXPECT_EQ(model.CacheAnimatorController()->Clip("__ActionDown"), &slash);
  EXPECT_EQ(Sounds(), 1u);
  game.Seconds(0.9);
  EXPECT_FLOAT_EQ(Value("DoAction"), 1);
  game.Seconds(0.2);
  EXPECT_FLOAT_EQ(Value("DoAction"), 0);
}

// ---------------------------------------------------------------- by pictures alone

TEST(AnimationClip2D, IsAsLongAsItsPictures) {
  AnimationClip2D clip;
  clip.frames.resize(10);
  EXPECT_FLOAT_EQ(clip.Length(), 2);
  clip.SetLength(4);
  EXPECT_FLOAT_EQ(clip.framesPerSec, 2.5f);
  clip.framesPerSec = 0;
  EXPECT_FLOAT_EQ(clip.Length(), 0);
}

TEST(SpriteSheets, ArePicturesAndClipsForBothKindsOfModels) {
  TestApp app;
  const auto& picture = app.assets.Create<engine::Texture>("Picture");
  engine::ReplaceFile(app.assets.Folder() / "Knight.sheet", R"({
      "picture": "Picture", "frameWidth": 48, "frameHeight": 32, "pivot": [0.5, 0.25], "pixelsPerUnit": 16,
      "clips": { "fall": { "framesPerSec": 4, "loop": false } },
      "frames": { "walk_1": [0, 0], "fall_left_1": [48, 32], "fall_left_2": [96, 32] } })");
  const auto* clip = app.assets.Load<AnimationClip2D>("Knight#fall_left");
  const auto* forAnimator = app.assets.Load<engine::AnimationClip>("Knight#animator_fall_left");
  ASSERT_TRUE(clip && forAnimator && clip->frames.size() == 2);
  EXPECT_EQ(clip->frames, forAnimator->frames);
  EXPECT_TRUE(clip->framesPerSec == 4 && forAnimator->framesPerSecond == 4);
  EXPECT_FALSE(clip->loop || forAnimator->Loops());
  EXPECT_TRUE(app.assets.Load<engine::AnimationClip>("Knight#animator_walk")->Loops());
  const engine::Sprite& last = *clip->frames[1];
  EXPECT_EQ(last.sheet, &picture);
  EXPECT_EQ(last.area, (engine::Rect{96, 32, 48, 32}));
  EXPECT_EQ(last.pivot, Vector2(0.5f, 0.25f));
  EXPECT_EQ(last.pixelsPerUnit, 16);
}

class SpriteModel : public FlatModels {
 protected:
  AnimationClip2D& Clip(const std::string& name, int frames, bool loop = true) {
    auto& clip = game.Make<AnimationClip2D>(name.c_str());
    for (int i = 0; i < frames; ++i)
      clip.frames.push_back(&game.Make<engine::Sprite>((name + std::to_string(i)).c_str()));
    clip.framesPerSec = 10;
    clip.loop = loop;
    return clip;
  }
  std::string Shown() const {
    const engine::Sprite* sprite = model.spriteRenderer->Sprite();
    return sprite ? sprite->Name() : "";
  }
  // What is shown after it has moved for this time.
  std::string After(double seconds) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) {
      Moves(model, MovementState::Forward);
      game.Frame(1.0 / 60);
    }
    return Shown();
  }

  CharacterModel2D& model = MakeModel<CharacterModel2D>([this](auto& made) {
    made.spriteRenderer = &made.gameObject->template AddComponent<engine::SpriteRenderer>();
    made.idleAnimation2D.down = &Clip("idle", 1);
    made.moveAnimation2D.down = &Clip("walk", 1);
    made.moveAnimation2D.up = &Clip("away", 1);
    made.deadAnimation2D.down = &Clip("dead", 2, false);
    made.defaultAttackAnimation2D.down = &Clip("slash", 4, false);
    made.defaultAttackAnimation2D.audioClips = {&swish};
    made.defaultAttackAnimation2D.extraDuration = 0.2f;
  });
};

TEST_F(SpriteModel, ShowsOnePictureAfterTheOther) {
  AnimationClip2D &round = Clip("round", 2), &once = Clip("once", 2, false), &nothing = Clip("nothing", 0);
  model.Play(&round);
  game.Frame(0.02);
  EXPECT_EQ(Shown(), "");  // the first comes after 0.025 s
  game.Frame(0.01);
  EXPECT_EQ(Shown(), "round0");
  game.Frame(0.07);
  model.Play(&round);  // the same clip goes on
  game.Frame(0.04);
  EXPECT_EQ(Shown(), "round1");
  game.Frame(0.1);
  EXPECT_EQ(Shown(), "round0");
  model.Play(&once);
  for (int i = 0; i < 10; ++i) game.Frame(0.1);
  EXPECT_EQ(Shown(), "once1");
  model.Play(&nothing);
  for (int i = 0; i < 3; ++i) game.Frame(0.1);
  EXPECT_EQ(Shown(), "once1");
}

TEST_F(SpriteModel, StandsStillForAMomentAfterAnAction) {
  EXPECT_EQ(After(0.1), "walk0");
  model.PlayActionAnimation(AttackRightHand, 0, 0, 2);
  EXPECT_EQ(After(0.15), "slash1");
  EXPECT_EQ(Sounds(), 1u);
  EXPECT_EQ(After(0.15), "idle0");  // 0.2 s of the clip, 0.1 s after it ...
  EXPECT_EQ(After(0.2), "idle0");   // ... and 0.25 s more
  EXPECT_EQ(After(0.15), "walk0");
  Moves(model, MovementState::Forward, UP_RIGHT);
  game.Frame(0.05);
  EXPECT_EQ(Shown(), "away0");
}

TEST_F(SpriteModel, DiesInTheMiddleOfAnAction) {
  model.PlayActionAnimation(AttackRightHand, 0, 0, 1);
  EXPECT_EQ(After(0.15), "slash1");
  model.SetIsDead(true);
  EXPECT_EQ(After(0.1), "dead0");
  EXPECT_EQ(After(0.2), "dead1");  // the end of the blow doesn't begin it again
  EXPECT_EQ(After(1), "dead1");
}

}  // namespace
