#include "presentation/models/AnimationPlayableBehaviour.h"

#include <algorithm>

#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "presentation/models/PlayableCharacterModel.h"

namespace Kalvora {

using engine::GraphNode;
using engine::Str;
using Playables::AnimState;
using Playables::MoveStates;

// ---------------------------------------------------------------- its states

// The idle state of the defaults is the first: a graph begins with it.
AnimationPlayableBehaviour::AnimationPlayableBehaviour(const PlayableCharacterModel& characterModel)
    : characterModel_(characterModel) {
  SetupStates("", characterModel.defaultAnimations);
  for (const Playables::WeaponAnimations& animations : *characterModel.weaponAnimations) {
    if (!animations.weaponType) continue;
    weaponTypeIds_.insert(animations.weaponType->Id());
    SetupStates(animations.weaponType->Id(), animations);
  }
}

void AnimationPlayableBehaviour::SetupStates(const std::string& weaponTypeId,
                                             const Playables::CharacterAnimations& animations) {
  const auto state = [&](std::string_view name, const AnimState& of) { SetBaseState(Str(weaponTypeId, name), of); };
  state(CLIP_IDLE, animations.idleState);
  SetMoveStates(weaponTypeId, "", animations.moveStates);
  SetMoveStates(weaponTypeId, MOVE_TYPE_SPRINT, animations.sprintStates);
  SetMoveStates(weaponTypeId, MOVE_TYPE_WALK, animations.walkStates);
  state(CLIP_CROUCH_IDLE, animations.crouchIdleState);
  SetMoveStates(weaponTypeId, MOVE_TYPE_CROUCH, animations.crouchMoveStates);
  state(CLIP_CRAWL_IDLE, animations.crawlIdleState);
  SetMoveStates(weaponTypeId, MOVE_TYPE_CRAWL, animations.crawlMoveStates);
  state(CLIP_SWIM_IDLE, animations.swimIdleState);
  SetMoveStates(weaponTypeId, MOVE_TYPE_SWIM, animations.swimMoveStates);
  state(CLIP_JUMP, animations.jumpState);
  state(CLIP_FALL, animations.fallState);
  state(CLIP_LANDED, animations.landedState);
  state(CLIP_DEAD, animations.deadState);
}

void AnimationPlayableBehaviour::SetMoveStates(const std::string& weaponTypeId, std::string_view moveType,
                                               const MoveStates& states) {
  struct Direction {
    std::string_view ahead, aside;
    AnimState MoveStates::* state;
  };
  static constexpr Direction DIRECTIONS[] = {{DIR_FORWARD, "", &MoveStates::forwardState},
                                             {DIR_BACKWARD, "", &MoveStates::backwardState},
                                             {"", DIR_LEFT, &MoveStates::leftState},
                                             {"", DIR_RIGHT, &MoveStates::rightState},
                                             {DIR_FORWARD, DIR_LEFT, &MoveStates::forwardLeftState},
                                             {DIR_FORWARD, DIR_RIGHT, &MoveStates::forwardRightState},
                                             {DIR_BACKWARD, DIR_LEFT, &MoveStates::backwardLeftState},
                                             {DIR_BACKWARD, DIR_RIGHT, &MoveStates::backwardRightState}};
  for (const auto& [ahead, aside, state] : DIRECTIONS)
    SetBaseState(Str(weaponTypeId, ahead, aside, moveType), states.*state);
}

void AnimationPlayableBehaviour::SetBaseState(const std::string& id, const AnimState& state) {
  if (!state.clip && id != CLIP_IDLE) return;
  baseStates_.insert_or_assign(id, BaseStateInfo{baseLayerInputPortCount_++, state});
}
const AnimationPlayableBehaviour::BaseStateInfo* AnimationPlayableBehaviour::Find(const std::string& id) const {
  const auto found = baseStates_.find(id);
  return found == baseStates_.end() ? nullptr : &found->second;
}

void AnimationPlayableBehaviour::SetPlayingWeaponTypeId(const IWeaponItem* weaponItem) {
  const WeaponType* type = weaponItem ? weaponItem->WeaponType() : nullptr;
  currentWeaponTypeId_ = type && weaponTypeIds_.contains(type->Id()) ? type->Id() : "";
  situation_.reset();
}

// ---------------------------------------------------------------- the graph

void AnimationPlayableBehaviour::OnCreated(GraphNode& self) {
  engine::AnimationGraph& graph = self.Graph();
  self.SetInputWeight(0, 1);
  layerMixer_ = &graph.AddLayerMixer(2);
  self.Connect(0, *layerMixer_);
  baseLayerMixer_ = &graph.AddMixer(baseLayerInputPortCount_);
  layerMixer_->Connect(0, *baseLayerMixer_);
  layerMixer_->SetInputWeight(0, 1);
  for (const auto& [id, info] : baseStates_) {
    GraphNode& clip = graph.AddClip(info.state.clip);
    clip.Pause();
    baseLayerMixer_->Connect(info.inputPort, clip);
  }
  baseLayerMixer_->SetInputWeight(0, 1);
}

void AnimationPlayableBehaviour::PrepareFrame(float deltaTime) {
  if (!isFreeze && baseLayerMixer_->InputWeight(baseInputPort_) >= 1) ChooseBaseState();
  StepBaseLayer(deltaTime);
  if (playingActionState_ != PlayingActionState::None) StepActionLayer(deltaTime);
}

float AnimationPlayableBehaviour::TransitionDuration(const AnimState& state, float speed) const {
  const float duration = state.transitionDuration > 0 ? state.transitionDuration : characterModel_.transitionDuration;
  return speed > 0 ? duration / speed : duration;
}

// Nearer to full weight or to none. A fade that takes no time is over at once.
static float Fade(float weight, bool isIn, float seconds, float duration) {
  const float step = duration > 0 ? seconds / duration : 1;
  return isIn ? std::min(1.0f, weight + step) : std::max(0.0f, weight - step);
}

// ---------------------------------------------------------------- standing and moving

void AnimationPlayableBehaviour::ChooseBaseState() {
  const PlayableCharacterModel& model = characterModel_;
  const Situation situation{model.isDead_,         model.moveAnimationSpeedMultiplier_ > 0,
                            isPreviouslyGrounded_, playingLandedState_,
                            model.movementState_,  model.extraMovementState_,
                            playingJumpState_};
  if (situation == situation_) return;
  situation_ = situation;
  std::string id = GetPlayingStateId();
  if (id == playingStateId_) return;
  const BaseStateInfo* info = Find(id);
  playingStateId_ = std::move(id);
  if (!info) info = Find(Str(currentWeaponTypeId_, CLIP_IDLE));
  if (!info) info = Find(std::string(CLIP_IDLE));
  baseInputPort_ = info->inputPort;
  baseLayerClipSpeed_ = info->state.GetSpeed();
  baseTransitionDuration_ = TransitionDuration(info->state, baseLayerClipSpeed_);
  baseLayerMixer_->Input(baseInputPort_)->Play();
  baseClipLength_ = info->GetClipLength();
  layerMixer_->SetAdditive(0, info->state.isAdditive);
  basePlayElapsed_ = 0;
}

void AnimationPlayableBehaviour::StepBaseLayer(float deltaTime) {
  baseLayerMixer_->Input(baseInputPort_)->SetSpeed(isFreeze ? 0 : baseLayerClipSpeed_);
  for (int32_t input = 0; input < baseLayerInputPortCount_; ++input) {
    const bool isCurrent = input == baseInputPort_;
    const float before = baseLayerMixer_->InputWeight(input);
    if (!isCurrent && before <= 0) continue;
    const float weight = Fade(before, isCurrent, deltaTime, baseTransitionDuration_);
    baseLayerMixer_->SetInputWeight(input, weight);
    if (weight > 0 || isCurrent) continue;            // no time may have passed yet
    GraphNode* clip = baseLayerMixer_->Input(input);  // begins anew when it is chosen again
    clip->Pause();
    clip->SetTime(0);
  }
  basePlayElapsed_ += deltaTime;
  if (basePlayElapsed_ < baseClipLength_) return;
  if (playingJumpState_ == PlayingJumpState::Playing) playingJumpState_ = PlayingJumpState::None;
  playingLandedState_ = false;
}

std::string AnimationPlayableBehaviour::Prefer(std::string_view id) const {
  std::string withWeapon = Str(currentWeaponTypeId_, id);
  return baseStates_.contains(withWeapon) ? withWeapon : std::string(id);
}

std::string AnimationPlayableBehaviour::GetPlayingStateId() {
  if (characterModel_.isDead_) {
    playingJumpState_ = PlayingJumpState::None;
    return Prefer(CLIP_DEAD);
  }
  if (playingJumpState_ == PlayingJumpState::Starting) {
    std::string jump = Prefer(CLIP_JUMP);
    const bool isShown = baseStates_.contains(jump);  // otherwise it only falls
    playingJumpState_ = isShown ? PlayingJumpState::Playing : PlayingJumpState::None;
    if (isShown) {
      isPreviouslyGrounded_ = playingLandedState_ = false;
      return jump;
    }
  }
  if (playingJumpState_ == PlayingJumpState::Playing) return playingStateId_;
  const MovementState movement = characterModel_.movementState_;
  const bool isGrounded = Has(movement, MovementState::IsGrounded);
  if (!isGrounded && !Has(movement, MovementState::IsUnderWater)) {
    isPreviouslyGrounded_ = playingLandedState_ = false;
    return Prefer(CLIP_FALL);
  }
  if (playingLandedState_) return playingStateId_;
  if (isGrounded && !std::exchange(isPreviouslyGrounded_, true)) {
    std::string landed = Prefer(CLIP_LANDED);
    playingLandedState_ = baseStates_.contains(landed);
    if (playingLandedState_) return landed;
  }
  return GetMovingStateId();
}

// How the ids end.
struct MoveType {
  std::string_view moving, standing;
};
static MoveType MoveTypeOf(MovementState movement, ExtraMovementState extraMovement) {
  using Behaviour = AnimationPlayableBehaviour;
  if (Has(movement, MovementState::IsUnderWater)) return {Behaviour::MOVE_TYPE_SWIM, Behaviour::CLIP_SWIM_IDLE};
  switch (extraMovement) {
    case ExtraMovementState::IsSprinting:
      return {Behaviour::MOVE_TYPE_SPRINT, Behaviour::CLIP_IDLE};
    case ExtraMovementState::IsWalking:
      return {Behaviour::MOVE_TYPE_WALK, Behaviour::CLIP_IDLE};
    case ExtraMovementState::IsCrouching:
      return {Behaviour::MOVE_TYPE_CROUCH, Behaviour::CLIP_CROUCH_IDLE};
    case ExtraMovementState::IsCrawling:
      return {Behaviour::MOVE_TYPE_CRAWL, Behaviour::CLIP_CRAWL_IDLE};
    default:
      return {"", Behaviour::CLIP_IDLE};
  }
}

std::string AnimationPlayableBehaviour::GetMovingStateId() const {
  using enum MovementState;
  const auto has = [this](MovementState state) { return Has(characterModel_.movementState_, state); };
  const bool isMoving =
      (has(Forward) || has(Backward) || has(Left) || has(Right)) && characterModel_.moveAnimationSpeedMultiplier_ > 0;
  const std::string_view ahead = has(Forward) ? DIR_FORWARD : has(Backward) ? DIR_BACKWARD : "";
  const std::string_view aside = has(Left) ? DIR_LEFT : has(Right) ? DIR_RIGHT : "";
  const std::string direction = isMoving ? Str(ahead, aside) : "";
  const MoveType type = MoveTypeOf(characterModel_.movementState_, characterModel_.extraMovementState_);
  std::string id = Prefer(Str(direction, isMoving ? type.moving : type.standing));
  return baseStates_.contains(id) ? id : Prefer(direction);
}

// ---------------------------------------------------------------- actions

void AnimationPlayableBehaviour::PlayAction(const Playables::ActionState& actionState, float speedRate,
                                            float duration) {
  if (isFreeze || characterModel_.isDead_ || !layerMixer_) return;
  if (actionLayerMixer_) actionLayerMixer_->Destroy();
  engine::AnimationGraph& graph = layerMixer_->Graph();
  actionLayerMixer_ = &graph.AddMixer(1);
  layerMixer_->Connect(1, *actionLayerMixer_);
  layerMixer_->SetInputWeight(1, 0);
  layerMixer_->SetMask(1, actionState.avatarMask ? actionState.avatarMask : characterModel_.actionAvatarMask);
  layerMixer_->SetAdditive(1, actionState.isAdditive);
  actionLayerMixer_->Connect(0, graph.AddClip(actionState.clip));
  actionLayerMixer_->SetInputWeight(0, 1);

  actionLayerClipSpeed_ = actionState.GetSpeed() * std::max(0.0f, speedRate);
  actionTransitionDuration_ = TransitionDuration(actionState, actionLayerClipSpeed_);
  const float length = duration > 0 ? duration : actionState.clip ? actionState.clip->Length() : 0;
  actionClipLength_ = actionLayerClipSpeed_ > 0 ? length / actionLayerClipSpeed_ : length;
  actionPlayElapsed_ = 0;
  playingActionState_ = PlayingActionState::Playing;
}

void AnimationPlayableBehaviour::StopAction() {
  if (IsPlayingAction()) playingActionState_ = PlayingActionState::Stopping;
}

void AnimationPlayableBehaviour::StepActionLayer(float deltaTime) {
  if (characterModel_.isDead_) StopAction();
  actionLayerMixer_->Input(0)->SetSpeed(isFreeze ? 0 : actionLayerClipSpeed_);
  const float weight = Fade(layerMixer_->InputWeight(1), IsPlayingAction(), deltaTime, actionTransitionDuration_);
  layerMixer_->SetInputWeight(1, weight);
  actionPlayElapsed_ += deltaTime;
  if (weight <= 0 && !IsPlayingAction()) {
    playingActionState_ = PlayingActionState::None;
    actionLayerMixer_->Destroy();
  } else if (actionPlayElapsed_ >= actionClipLength_) {
    StopAction();
  }
}

}  // namespace Kalvora
