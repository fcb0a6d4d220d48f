// Character models that play plain clips: which clip they choose, and how long actions take.
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentItems.h"
#include "presentation/models/AnimationCharacterModel.h"
#include "presentation/models/AnimatorCharacterModel.h"
#include "presentation/models/CharacterAlignOnGround.h"
#include "tests/engine/animation/AnimationKit.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using engine::AnimationClip;
using engine::AnimatorId;
using testing::ElementsAre;
using testing::FloatEq;
using testing::FloatNear;

namespace {

constexpr auto GROUNDED = MovementState::IsGrounded;

// A clip of this length that hardly moves anything.
AnimationClip& Clip(const char* name, float seconds = 1, bool loop = true) {
  return MakeClip(name, seconds, {{"hips", 0, 1}}, loop);
}
Remake::ActionAnimation Action(AnimationClip& clip, float extendDuration = 0) {
  return {.clip = &clip, .extendDuration = extendDuration};
}

class ClipModels : public testing::Test {
 protected:
  template <class T>
  T& MakeModel(const std::function<void(T&)>& fill) {
    engine::GameObject& figure = MakeFigure();
    figure.SetActive(false);
    auto& model = figure.AddComponent<T>();
    fill(model);
    figure.SetActive(true);
    return model;
  }
  static int32_t Number(const BaseGameData& data) { return data.DataId(); }

  TestGame game;
  WeaponType& sword = game.Make<WeaponType>("Sword");
  WeaponType& axe = game.Make<WeaponType>("Axe");
  WeaponType& stone = game.Make<WeaponType>("Stone");
};

// ---------------------------------------------------------------- what is played, and how long it takes

TEST_F(ClipModels, HitsComeWhenTheClipSaysAndTheDesignerHasTheLastWord) {
  AnimationClip& swing = Clip("swing", 2);
  swing.hitTime = 0.25f;
  Remake::ActionAnimation attack = Action(swing);
  EXPECT_THAT(attack.GetTriggerDurations(), ElementsAre(FloatEq(0.5f)));
  attack.triggerDurationRate = 0.4f;
  EXPECT_THAT(attack.GetTriggerDurations(), ElementsAre(FloatEq(0.8f)));
  attack.multiHitTriggerDurationRates = {0.2f, 0.5f, 0.9f};
  EXPECT_THAT(attack.GetTriggerDurations(),
              ElementsAre(FloatNear(0.4f, 1e-5f), FloatNear(0.6f, 1e-5f), FloatNear(0.8f, 1e-5f)));
  attack.durationType = Remake::AnimationDurationType::ByFixedDuration;
  attack.fixedDuration = 3, attack.extendDuration = 0.5f;
  EXPECT_FLOAT_EQ(attack.GetTotalDuration(), 3.5f);
}

TEST_F(ClipModels, AWeaponWithoutASetHasTheDefaults) {
  AnimationClip &fist = Clip("fist", 1), &slash = Clip("slash", 2), &stab = Clip("stab", 3), &load = Clip("load", 4);
  const auto& model = MakeModel<AnimatorCharacterModel>([&](auto& made) {
    made.defaultAnimations.rightHandAttackAnimations = {Action(fist)};
    made.defaultAnimations.rightHandReloadAnimation = Action(load);
    std::vector<Remake::WeaponAnimations> sets(4);
    sets[0].weaponType = &sword;
    sets[0].rightHandAttackAnimations = {Action(fist)};
    sets[1].weaponType = &sword;  // the last one counts
    sets[1].rightHandAttackAnimations = {Action(slash), Action(stab)};
    sets[2].weaponType = &stone;
    sets[2].rightHandAttackAnimations.emplace();  // has no clip for attacks
    made.weaponAnimations = sets;
  });
  const auto seconds = [&](const WeaponType& with, int32_t index) {
    return model.GetRightHandAttackAnimation(Number(with), index).totalDuration;
  };
  EXPECT_FLOAT_EQ(seconds(sword, 0), 2);
  EXPECT_FLOAT_EQ(seconds(sword, 1), 3);
  EXPECT_FLOAT_EQ(seconds(sword, 2), 0);
  EXPECT_FLOAT_EQ(seconds(axe, 0), 1);
  EXPECT_FLOAT_EQ(seconds(stone, 0), 0);
  EXPECT_FLOAT_EQ(model.GetRightHandReloadAnimation(Number(sword)).totalDuration, 4);
  using enum AnimActionType;
  EXPECT_EQ(model.GetActionAnimation(AttackRightHand, Number(sword), 7).clip, &slash);
  EXPECT_EQ(model.GetActionAnimation(AttackRightHand, Number(stone), 0).clip, nullptr);
}

TEST_F(ClipModels, TheSameSeedIsTheSameBlowEverywhere) {
  const auto make = [this] {
    return &MakeModel<AnimatorCharacterModel>([](auto& made) {
      made.defaultAnimations.rightHandAttackAnimations = {Action(Clip("a", 1)), Action(Clip("b", 2)),
                                                          Action(Clip("c", 3))};
    });
  };
  const auto *here = make(), *there = make();
  std::set<int32_t> drawn;
  for (int32_t seed = 0; seed < 255; ++seed) {
    const ActionAnimation one = here->GetRandomRightHandAttackAnimation(0, seed);
    EXPECT_EQ(one.index, there->GetRandomRightHandAttackAnimation(0, seed).index);
    EXPECT_FLOAT_EQ(one.totalDuration, static_cast<float>(one.index + 1));
    drawn.insert(one.index);
  }
  EXPECT_EQ(drawn.size(), 3u);
  EXPECT_EQ(here->GetRandomLeftHandAttackAnimation(0, 5).totalDuration, 0);
}

TEST_F(ClipModels, DirectionsThatAreMissingAreThoseMostLikeThem) {
  AnimationClip &idle = Clip("idle"), &run = Clip("run"), &back = Clip("back"), &creep = Clip("creep");
  Remake::MovementAnimations moves;
  moves.idleClip = &idle, moves.moveClip = &run, moves.moveBackwardClip = &back, moves.crouchMoveClip = &creep;
  moves.CompleteDirections();
  EXPECT_EQ(moves.moveLeftClip, &run);
  EXPECT_EQ(moves.moveBackwardLeftClip, &back);
  EXPECT_EQ(moves.sprintBackwardRightClip, &run);
  EXPECT_EQ(moves.crouchMoveBackwardRightClip, &creep);
  EXPECT_EQ(moves.swimIdleClip, &idle);
  EXPECT_EQ(moves.jumpClip, nullptr);

  Remake::WeaponAnimations set;
  set.weaponType = &sword, set.moveClip = &run;
  const auto& model = MakeModel<AnimatorCharacterModel>([&](auto& made) { made.weaponAnimations = std::vector{set}; });
  EXPECT_EQ(model.TryGetWeaponAnimations(Number(sword))->moveLeftClip, &run);
  EXPECT_EQ(&*engine::Instantiate(model).weaponAnimations, &*model.weaponAnimations) << "copies share long lists";
}

// ---------------------------------------------------------------- by a state machine

class AnimatorModel : public ClipModels {
 protected:
  void Moves(MovementState way, ExtraMovementState extra = ExtraMovementState::None, float multiplier = 1) {
    model.SetMoveAnimationSpeedMultiplier(multiplier);
    model.SetMovementState(way | GROUNDED, extra, {}, false);
  }
  float Value(const char* parameter) const { return model.animator->Float(AnimatorId(parameter)); }
  void Attack(int32_t index, float speed) {
    model.PlayActionAnimation(AnimActionType::AttackRightHand, 0, index, speed);
  }

  engine::AnimatorController& MakeController() {
    auto& made = game.Make<engine::AnimatorController>("Controller");
    for (const char* name : {"MoveSpeed", "SideMoveSpeed", "MoveSpeedMultiplier", "MoveType", "IsUnderWater",
                             "IsGrounded", "DoAction", "IsDead", "IsCastingSkill", "ActionSpeedMultiplier"})
      made.parameters.push_back({.name = name});
    for (const char* name : {"Hurt", "Jump", "Pickup"})
      made.parameters.push_back({.name = name, .kind = engine::AnimatorParameterKind::Trigger});
    made.layers = {{.name = "All",
                    .states = {{.name = "Idle", .clip = "__Idle"},
                               {.name = "Action", .clip = "__Action"},
                               {.name = "CastSkill", .clip = "__CastSkill"}}}};
    return made;
  }

  AnimationClip& slash = Clip("slash", 1.2f, false);
  AnimatorCharacterModel& model = MakeModel<AnimatorCharacterModel>([this](auto& made) {
    made.gameObject->template AddComponent<engine::Animator>();
    made.animatorController = &MakeController();
    made.movementDampingTme = 0;
    made.defaultAnimations.idleClip = &Clip("idle");
    made.defaultAnimations.hurtClip = made.defaultAnimations.jumpClip = made.defaultAnimations.pickupClip =
        &Clip("hurt", 0.5f, false);
    made.defaultAnimations.skillCastClip = &slash;
    made.defaultAnimations.idleAnimSpeedRate = 0.5f;
    made.defaultAnimations.moveAnimSpeedRate = 2;
    made.defaultAnimations.rightHandAttackAnimations = {Action(slash, 0.3f),
                                                        {.durationType = Remake::AnimationDurationType::ByFixedDuration,
                                                         .fixedDuration = 0.2f,
                                                         .extendDuration = 0.2f}};
  });
};

TEST_F(AnimatorModel, SaysHowItsCharacterMoves) {
  using enum MovementState;
  struct Case {
    MovementState way;
    ExtraMovementState extra;
    float multiplier, ahead, aside, speed;
    int type = 0;
  };
  for (const auto& [way, extra, multiplier, ahead, aside, speed, type] :
       {Case{Forward | Right, ExtraMovementState::IsSprinting, 1, 2, 2, 1},
        Case{Forward, ExtraMovementState::IsCrouching, 1, 1, 0, 1, 1},
        Case{Forward, ExtraMovementState::IsCrawling, 1, 1, 0, 1, 2},
        Case{Backward, ExtraMovementState::IsWalking, 1, -0.5f, 0, 1},
        Case{Left, ExtraMovementState::None, 1.5f, 0, -1, 3}, Case{Forward, ExtraMovementState::None, 0, 0, 0, 0.5f}}) {
    Moves(way, extra, multiplier);
    EXPECT_FLOAT_EQ(Value("MoveSpeed"), ahead);
    EXPECT_FLOAT_EQ(Value("SideMoveSpeed"), aside);
    EXPECT_FLOAT_EQ(Value("MoveSpeedMultiplier"), speed);
    EXPECT_EQ(Value("MoveType"), type);
    EXPECT_EQ(Value("IsGrounded"), 1);
  }
  Moves(Forward | IsUnderWater);
  EXPECT_TRUE(Value("IsUnderWater") == 1 && Value("IsGrounded") == 0);
  model.SetIsDead(true);
  Moves(Forward);
  EXPECT_FLOAT_EQ(Value("MoveSpeed"), 0);
  EXPECT_FLOAT_EQ(Value("IsDead"), 1);
}

TEST_F(AnimatorModel, ActsAsLongAsTheClipAndWhatFollowsTake) {
  Attack(0, 2);
  EXPECT_EQ(model.CacheAnimatorController()->Clip("__Action"), &slash);
  EXPECT_EQ(model.animator->CurrentState(), AnimatorId("Action"));
  EXPECT_EQ(Value("ActionSpeedMultiplier"), 2);
  game.Seconds(0.55);
  EXPECT_FLOAT_EQ(Value("DoAction"), 1);
  game.Seconds(0.1);
  EXPECT_FLOAT_EQ(Value("DoAction"), 0);
  EXPECT_TRUE(model.IsDoingAction());
  game.Seconds(0.15);
  EXPECT_FALSE(model.IsDoingAction());
}

TEST_F(AnimatorModel, CastsAsLongAsItIsTold) {
  model.PlaySkillCastClip(0, 0.5f);
  EXPECT_EQ(model.CacheAnimatorController()->Clip("__CastSkill"), &slash);
  for (const bool isCasting : {true, false}) {
    game.Seconds(0.4);
    EXPECT_EQ(Value("IsCastingSkill"), isCasting);
    EXPECT_EQ(model.IsDoingAction(), isCasting);
  }
}

TEST_F(AnimatorModel, JumpsPicksThingsUpAndFreezes) {
  model.PlayJumpAnimation();
  model.PlayPickupAnimation();
  game.Frames(2);
  EXPECT_TRUE(Value("Jump") != 0 && Value("Pickup") != 0);  // no transition uses them here
  model.SetMovementState(GROUNDED, ExtraMovementState::None, {}, true);
  EXPECT_EQ(model.animator->speed, 0);
}

TEST_F(AnimatorModel, TheNextActionBreaksTheLastOneOff) {
  Attack(0, 1);
  game.Seconds(1);
  Attack(0, 1);
  game.Seconds(0.5);  // the first would have ended
  EXPECT_FLOAT_EQ(Value("DoAction"), 1);
  Attack(1, 1);  // has no clip, but still takes its time
  EXPECT_FLOAT_EQ(Value("DoAction"), 0);
  game.Seconds(0.3);
  EXPECT_TRUE(model.IsDoingAction());
  game.Seconds(0.2);
  EXPECT_FALSE(model.IsDoingAction());
}

TEST_F(AnimatorModel, DoesNotStandThereAsItStruckWhenItIsSeenAgain) {
  Attack(0, 1);
  model.SetIsResting(true);
  game.Seconds(2);
  model.SetIsResting(false);
  EXPECT_FLOAT_EQ(Value("DoAction"), 0);
}

TEST_F(AnimatorModel, LeansWithTheGroundOnlyWhereItIsSeen) {
  const auto& leaning = model.gameObject->AddComponent<CharacterAlignOnGround>();
  model.SetIsResting(true);
  EXPECT_FALSE(leaning.IsEnabled());
  model.SetIsResting(false);
  EXPECT_TRUE(leaning.IsEnabled());
}

TEST_F(AnimatorModel, IsNotSeenHurtWhileItActs) {
  const auto isHurt = [this] {
    model.PlayHitAnimation();
    game.Frames(2);
    return Value("Hurt") != 0;  // no transition uses it here
  };
  Attack(0, 1);
  EXPECT_FALSE(isHurt());
  model.StopActionAnimation();
  EXPECT_TRUE(isHurt());
}

// ---------------------------------------------------------------- by name

class LegacyModel : public ClipModels {
 protected:
  // What the model plays after this movement.
  std::string Shows(MovementState state, ExtraMovementState extra = ExtraMovementState::None) {
    model.SetMovementState(state, extra, {}, false);
    for (const auto& slot : Remake::ClipSlots())
      if (model.legacyAnimation->IsPlaying(slot.name)) return slot.name;
    for (const std::string_view name : {Remake::CLIP_ACTION, Remake::CLIP_WEAPON_CHARGE})
      if (model.legacyAnimation->IsPlaying(name)) return std::string(name);
    return "";
  }

  AnimationCharacterModel& model = MakeModel<AnimationCharacterModel>([this](auto& made) {
    made.legacyAnimation = &made.gameObject->template AddComponent<engine::ClipPlayer>();
    Remake::DefaultAnimations& defaults = made.defaultAnimations;
    defaults.idleClip = &Clip("idle"), defaults.moveClip = &Clip("run"), defaults.fallClip = &Clip("fall");
    defaults.jumpClip = &Clip("jump", 0.5f, false), defaults.landedClip = &Clip("land", 0.5f, false);
    defaults.deadClip = &Clip("dead", 0.5f, false), defaults.hurtClip = &Clip("hurt", 0.5f, false);
    defaults.jumpAnimSpeedRate = 2, defaults.sprintAnimSpeedRate = 3;
    defaults.rightHandChargeClip = &Clip("charge", 0.5f, false);
    defaults.rightHandAttackAnimations = {Action(Clip("slash", 1, false))};
    std::vector<Remake::WeaponAnimations> sets(1);
    sets[0].weaponType = &sword;
    made.weaponAnimations = sets;
  });
};

TEST_F(LegacyModel, RunsFallsLandsAndStands) {
  using enum MovementState;
  EXPECT_EQ(Shows(GROUNDED), "__Idle");
  EXPECT_EQ(Shows(GROUNDED | Forward | Left, ExtraMovementState::IsCrouching), "__CrouchMoveForwardLeft");
  EXPECT_EQ(Shows(MovementState::None), "__Fall");
  EXPECT_EQ(Shows(GROUNDED), "__Landed");
  EXPECT_EQ(Shows(GROUNDED), "__Landed");  // plays to its end, unless it runs on
  EXPECT_EQ(Shows(GROUNDED | Backward), "__MoveBackward");
  EXPECT_EQ(Shows(GROUNDED | IsUnderWater), "__SwimIdle");
}

TEST_F(LegacyModel, DiesOnceAndAgainOnlyAfterItHasLived) {
  const auto dies = [this] {
    model.SetIsDead(true);
    const std::string shown = Shows(GROUNDED);
    game.Seconds(0.6);
    return shown;
  };
  EXPECT_EQ(dies(), "__Dead");
  model.PlayHitAnimation();  // the message of the fatal blow may be late
  EXPECT_EQ(dies(), "");     // keeps its last pose
  model.StopActionAnimation();
  EXPECT_EQ(dies(), "");
  model.SetIsDead(false);
  EXPECT_EQ(Shows(GROUNDED), "__Idle");
  EXPECT_EQ(dies(), "__Dead");
}

TEST_F(LegacyModel, MovingInterruptsNoAction) {
  using enum MovementState;
  model.PlayActionAnimation(AnimActionType::AttackRightHand, 0, 0, 1);
  EXPECT_EQ(Shows(GROUNDED | Forward), "__Action");
  game.Seconds(1.1);
  EXPECT_EQ(Shows(GROUNDED | Forward), "__MoveForward");
  model.PlayActionAnimation(AnimActionType::AttackRightHand, 0, 0, 1);
  game.Seconds(0.5);
  model.StopActionAnimation();  // so that it doesn't end while the bow is drawn
  model.PlayWeaponChargeClip(0, false);
  EXPECT_EQ(Shows(GROUNDED | Forward), "__WeaponCharge");
  game.Seconds(1);
  EXPECT_EQ(Shows(GROUNDED | Forward), "");  // the last pose is held
  model.StopWeaponChargeAnimation();
  EXPECT_EQ(Shows(GROUNDED | Forward), "__MoveForward");
}

TEST_F(LegacyModel, SpeedsOfASetAreItsOwn) {
  EXPECT_FLOAT_EQ(model.GetJumpAnimationDuration(), 0.25f);
  auto& blade = game.Make<WeaponItem>("Blade");
  blade.weaponType = &sword;
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(blade);
  GameInstance::AddItems({&blade});
  model.SetEquipWeapons(hands);
  EXPECT_FLOAT_EQ(model.GetJumpAnimationDuration(), 0.5f);
  EXPECT_FLOAT_EQ(model.legacyAnimation->Speed("__SprintForward"), 1);
}

}  // namespace
