// The model that mixes its animations in a graph: which state it chooses, and how actions are shown over it.
#include "engine/animation/Animator.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/SoundWorld.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "presentation/models/AnimationPlayableBehaviour.h"
#include "presentation/models/CharacterModelManager.h"
#include "presentation/models/PlayableCharacterModel.h"
#include "tests/engine/animation/AnimationKit.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using engine::AnimationClip;
using testing::ElementsAre;
using testing::FloatNear;
using Extra = ExtraMovementState;

namespace {

constexpr auto GROUNDED = MovementState::IsGrounded;

// A clip that moves the hips to a place of its own, so that a pose tells which clips are shown.
AnimationClip& Clip(const char* name, float hips, float seconds = 1, bool loop = true) {
  return MakeClip(name, seconds, {{"hips", hips, hips}}, loop);
}
Playables::AnimState State(const char* name, float hips, float seconds = 1) {
  return {.clip = &Clip(name, hips, seconds)};
}
Playables::ActionState Action(AnimationClip& clip) {
  Playables::ActionState state;
  state.clip = &clip;
  return state;
}

class PlayableModel : public testing::Test {
 protected:
  void SetUp() override {
    figure.SetActive(false);
    figure.AddComponent<engine::Animator>();
    model = &figure.AddComponent<PlayableCharacterModel>();
    Playables::DefaultAnimations& defaults = model->defaultAnimations;
    defaults.idleState = State("idle", 0);
    defaults.moveStates = {.forwardState = State("run", 10), .forwardLeftState = State("run left", 10)};
    defaults.sprintStates.rightState = State("sprint right", 10);
    defaults.walkStates.forwardState = State("walk", 10);
    defaults.crouchIdleState = State("crouch", 5);
    defaults.swimIdleState = State("float", 5), defaults.swimMoveStates.forwardState = State("swim", 5);
    defaults.jumpState = State("jump", 5, 0.5f), defaults.fallState = State("fall", 5);
    defaults.landedState = State("land", 5, 0.3f), defaults.deadState = State("dead", 5);
    defaults.hurtState = Action(Clip("hurt", 40, 0.3f, false));
    std::vector<Playables::WeaponAnimations> sets(2);
    sets[0].weaponType = &sword;
    sets[0].moveStates.forwardState = State("sword run", 20);
    sets[1].moveStates.forwardState = State("nobody's run", 99);  // has no weapon type: never played
    model->weaponAnimations = sets;
  }
  void Begin() {
    figure.SetActive(true);
    Moves(GROUNDED);
  }

  void Moves(MovementState movement, Extra extra = Extra::None, float multiplier = 1) {
    model->SetMoveAnimationSpeedMultiplier(multiplier);
    model->SetMovementState(movement, extra, {}, false);
  }
  // The chosen state, once it is faded in.
  std::string Chooses() {
    game.Seconds(0.2);
    return model->Behaviour()->PlayingStateId();
  }
  void Hold(WeaponType& type) {
    auto& item = game.Make<WeaponItem>(type.Id() + " thing");
    item.weaponType = &type;
    GameInstance::AddItems({&item});
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(item);
    model->SetEquipWeapons(hands);
  }
  float Hips() { return X(figure, "hips"); }

  TestGame game;
  engine::GameObject& figure = MakeFigure();
  PlayableCharacterModel* model = nullptr;
  WeaponType &sword = game.Make<WeaponType>("Sword"), &axe = game.Make<WeaponType>("Axe");
};

TEST_F(PlayableModel, ChoosesWhatFitsAndOtherwiseWhatIsLikeIt) {
  using enum MovementState;
  Begin();
  struct Case {
    WeaponType* weapon;
    MovementState movement;
    Extra extra;
    float multiplier;
    std::string chosen;
  };
  for (const auto& [weapon, movement, extra, multiplier, chosen] :
       {Case{&axe, Forward, Extra::None, 1, "Forward"},  // has no states of its own
        Case{&axe, Forward | Left, Extra::None, 1, "ForwardLeft"},
        Case{&axe, Forward | Backward, Extra::None, 1, "Forward"}, Case{&axe, Left | Right, Extra::None, 1, "Left"},
        Case{&axe, Right, Extra::IsSprinting, 1, "Right__Sprint"}, Case{&axe, Forward, Extra::None, 0, "__Idle"},
        Case{&axe, None, Extra::IsCrouching, 1, "__CrouchIdle"},
        Case{&axe, Forward | IsUnderWater, Extra::IsCrouching, 1, "Forward__SwimMove"},
        Case{&axe, IsUnderWater, Extra::None, 1, "__SwimIdle"}, Case{&sword, Forward, Extra::None, 1, "SwordForward"},
        Case{&sword, None, Extra::None, 1, "__Idle"}, Case{&sword, Forward, Extra::IsWalking, 1, "Forward__Walk"},
        Case{&sword, Forward, Extra::IsSprinting, 1, "SwordForward"}}) {
    Hold(*weapon);
    Moves(GROUNDED | movement, extra, multiplier);
    EXPECT_EQ(Chooses(), chosen);
  }
}

TEST_F(PlayableModel, JumpsFallsLandsAndGoesOn) {
  Begin();
  EXPECT_EQ(Chooses(), "__Idle");
  model->PlayJumpAnimation();
  EXPECT_EQ(Chooses(), "__Jump");  // although it is still on the ground
  Moves(MovementState::None);
  EXPECT_EQ(Chooses(), "__Jump");  // to its end
  EXPECT_EQ(Chooses(), "__Fall");
  Moves(GROUNDED | MovementState::Forward);
  EXPECT_EQ(Chooses(), "__Landed");
  EXPECT_EQ(Chooses(), "Forward");
  model->SetIsDead(true);
  EXPECT_EQ(Chooses(), "__Dead");
}

TEST_F(PlayableModel, RunsOnThroughAJumpThatHasNoState) {
  model->defaultAnimations.jumpState = {};
  Begin();
  Moves(GROUNDED | MovementState::Forward);
  EXPECT_EQ(Chooses(), "Forward");
  model->PlayJumpAnimation();
  EXPECT_EQ(Chooses(), "Forward");
  Moves(MovementState::Forward);
  EXPECT_EQ(Chooses(), "__Fall");
  Moves(GROUNDED | MovementState::Forward);
  EXPECT_EQ(Chooses(), "__Landed");
  EXPECT_EQ(Chooses(), "Forward");
}

TEST_F(PlayableModel, FadesAsLongAsItIsTold) {
  model->defaultAnimations.moveStates.forwardState.animSpeedRate = 2;  // halves the time of the fade, too: 0.05 s
  Begin();
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 0, 1e-3);
  Moves(GROUNDED | MovementState::Forward);
  game.Frame(0.025);
  EXPECT_NEAR(Hips(), 5, 1e-3);
  Moves(GROUNDED);  // waits until the fade is complete
  game.Frame(0.025);
  EXPECT_NEAR(Hips(), 10, 1e-3);
  game.Frame(0.05);
  EXPECT_NEAR(Hips(), 5, 1e-3);
}

TEST_F(PlayableModel, AFadeWithoutTimeIsOverAtOnce) {
  model->transitionDuration = 0;
  Begin();
  game.Frame(0);
  Moves(GROUNDED | MovementState::Forward);
  game.Frame(0);
  EXPECT_NEAR(Hips(), 10, 1e-3);
}

TEST_F(PlayableModel, WhatBeginsWhileTheClockStandsGoesOnWithIt) {
  model->defaultAnimations.moveStates.forwardState.clip = &MakeClip("runs on", 1, {{"hips", 0, 10}});
  Begin();
  game.Seconds(0.2);
  Moves(GROUNDED | MovementState::Forward);
  game.Frame(0);
  game.Seconds(0.5);
  EXPECT_NEAR(Hips(), 5, 0.1);
  model->Behaviour()->PlayAction(Action(Clip("cast", 30)), 1);
  game.Frame(0);
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 30, 1e-3);
}

TEST_F(PlayableModel, SharesItsBonesWithTheOneThatRides) {
  auto& horse = game.Make<VehicleType>("Horse");
  auto& rider = engine::CreateObject("Rider", &figure).AddComponent<PlayableCharacterModel>();
  rider.animator = model->animator = figure.GetComponent<engine::Animator>();
  rider.defaultAnimations.idleState = State("sit", 7);
  model->vehicleModels = {{&horse, {&rider}}};
  auto& manager = figure.AddComponent<CharacterModelManager>();
  manager.EntityAwake();
  Begin();
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 0, 1e-3);
  manager.UpdatePassengingVehicle(&horse, 0);
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 7, 1e-3);
  manager.UpdatePassengingVehicle(nullptr, 0);
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 0, 1e-3);
}

TEST_F(PlayableModel, AnActionLiesOverItForItsTime) {
  Begin();
  game.Seconds(0.2);
  model->Behaviour()->PlayAction(Action(Clip("cast", 30)), 1, 3);
  game.Seconds(2.9);
  EXPECT_NEAR(Hips(), 30, 1e-3);
  game.Seconds(0.3);
  EXPECT_NEAR(Hips(), 0, 1e-3);
  model->Behaviour()->PlayAction(Action(Clip("cast", 30)), 1, 3);
  game.Seconds(0.5);
  model->SetIsDead(true);
  game.Seconds(0.3);
  EXPECT_NEAR(Hips(), 5, 1e-3);  // dead: no action over it
}

TEST_F(PlayableModel, IsHeardToActAndNotSeenHurtMeanwhile) {
  Playables::ActionAnimation slash{.state = Action(Clip("slash", 30, 1, false)),
                                   .audioClips = {&game.Make<engine::AudioClip>("swish")}};
  model->defaultAnimations.rightHandAttackAnimations = {slash};
  Begin();
  model->PlayActionAnimation(AnimActionType::AttackRightHand, 0, 0, 1);
  EXPECT_EQ(engine::SoundWorld::Current().Voices().size(), 1u);
  game.Seconds(0.2);
  model->PlayHitAnimation();
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 30, 1e-3);
  game.Seconds(1);
  EXPECT_FALSE(model->IsDoingAction());
  model->PlayHitAnimation();
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 40, 1e-3);
}

TEST_F(PlayableModel, StandsWithItsWeaponDrawnUntilItIsLetGo) {
  model->defaultAnimations.skillCastState = Action(Clip("cast", 30));
  model->defaultAnimations.rightHandChargeState = Action(Clip("draw", 50, 0.5f, false));
  Begin();
  model->PlaySkillCastClip(0, 1);
  game.Seconds(0.2);
  EXPECT_NEAR(Hips(), 30, 1e-3);
  model->StopSkillCastAnimation();  // so that it doesn't end while the bow is drawn
  model->PlayWeaponChargeClip(0, false);
  game.Seconds(2);
  EXPECT_TRUE(model->IsDoingAction());
  EXPECT_NEAR(Hips(), 50, 1e-3);
  model->StopWeaponChargeAnimation();
  game.Seconds(0.3);
  EXPECT_NEAR(Hips(), 0, 1e-3);
}

TEST_F(PlayableModel, SaysHowLongActionsAre) {
  AnimationClip& swing = Clip("swing", 0, 2);
  const Playables::ActionAnimation once{.state = Action(swing)},
      twice{.state = Action(swing), .triggerDurationRates = {0.3f, 0.8f}},
      fixed{.state = Action(swing),
            .durationType = Playables::AnimationDurationType::ByFixedDuration,
            .fixedDuration = 1.5f,
            .extendDuration = 0.5f};
  model->defaultAnimations.rightHandAttackAnimations = {once, twice, fixed};
  Begin();
  EXPECT_THAT(model->GetRightHandAttackAnimation(0, 0).triggerDurations, ElementsAre(1));
  EXPECT_THAT(model->GetRightHandAttackAnimation(0, 1).triggerDurations,
              ElementsAre(FloatNear(0.6f, 1e-5f), FloatNear(1, 1e-5f)));
  EXPECT_FLOAT_EQ(model->GetRightHandAttackAnimation(0, 2).totalDuration, 2);
  EXPECT_FLOAT_EQ(model->GetRightHandAttackAnimation(0, 5).totalDuration, 0);  // there is none: it takes no time ...
  EXPECT_TRUE(model->GetActionAnimation(AnimActionType::AttackRightHand, 0, 5)
                  .triggerDurationRates.empty());  // ... but shows the first
  EXPECT_EQ(model->GetActionAnimation(AnimActionType::AttackRightHand, 0, 5).state.clip, &swing);
}

}  // namespace
