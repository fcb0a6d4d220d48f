#include "presentation/models/AnimatorCharacterModel.h"

#include "engine/animation/Animator.h"
#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<AnimatorCharacterModel> registered;

namespace {
using engine::AnimatorId;
constexpr int32_t ANIM_IS_DEAD = AnimatorId("IsDead"), ANIM_IS_GROUNDED = AnimatorId("IsGrounded"),
                  ANIM_IS_UNDER_WATER = AnimatorId("IsUnderWater"), ANIM_MOVE_SPEED = AnimatorId("MoveSpeed"),
                  ANIM_SIDE_MOVE_SPEED = AnimatorId("SideMoveSpeed"), ANIM_MOVE_TYPE = AnimatorId("MoveType"),
                  ANIM_DO_ACTION = AnimatorId("DoAction"), ANIM_DO_ACTION_ALL_LAYERS = AnimatorId("DoActionAllLayers"),
                  ANIM_IS_CASTING_SKILL = AnimatorId("IsCastingSkill"),
                  ANIM_IS_CASTING_SKILL_ALL_LAYERS = AnimatorId("IsCastingSkillAllLayers"),
                  ANIM_IS_WEAPON_CHARGE = AnimatorId("IsWeaponCharge"), ANIM_HURT = AnimatorId("Hurt"),
                  ANIM_JUMP = AnimatorId("Jump"), ANIM_PICKUP = AnimatorId("Pickup"),
                  ANIM_MOVE_CLIP_MULTIPLIER = AnimatorId("MoveSpeedMultiplier"),
                  ANIM_ACTION_CLIP_MULTIPLIER = AnimatorId("ActionSpeedMultiplier");

struct RateParameter {
  int32_t id;
  float Remake::MovementAnimations::* rate;
};
constexpr RateParameter RATE_PARAMETERS[] = {
    {AnimatorId("HurtSpeedMultiplier"), &Remake::MovementAnimations::hurtAnimSpeedRate},
    {AnimatorId("DeadSpeedMultiplier"), &Remake::MovementAnimations::deadAnimSpeedRate},
    {AnimatorId("JumpSpeedMultiplier"), &Remake::MovementAnimations::jumpAnimSpeedRate},
    {AnimatorId("FallSpeedMultiplier"), &Remake::MovementAnimations::fallAnimSpeedRate},
    {AnimatorId("LandedSpeedMultiplier"), &Remake::MovementAnimations::landedAnimSpeedRate},
    {AnimatorId("PickupSpeedMultiplier"), &Remake::MovementAnimations::pickupAnimSpeedRate}};
}  // namespace

struct AnimatorCharacterModel::ActionStates {
  std::string_view clipName;
  int32_t isPlaying, isOnAllLayers;  // parameters
  int32_t AnimatorCharacterModel::* layer;
  std::vector<std::string> AnimatorCharacterModel::* names;
  static const ActionStates ACTION, CAST;
};
const AnimatorCharacterModel::ActionStates AnimatorCharacterModel::ActionStates::ACTION{
    Remake::CLIP_ACTION, ANIM_DO_ACTION, ANIM_DO_ACTION_ALL_LAYERS, &AnimatorCharacterModel::actionStateLayer,
    &AnimatorCharacterModel::actionStateNames};
const AnimatorCharacterModel::ActionStates AnimatorCharacterModel::ActionStates::CAST{
    Remake::CLIP_CAST_SKILL, ANIM_IS_CASTING_SKILL, ANIM_IS_CASTING_SKILL_ALL_LAYERS,
    &AnimatorCharacterModel::castSkillStateLayer, &AnimatorCharacterModel::castSkillStateNames};

AnimatorCharacterModel::AnimatorCharacterModel() = default;
AnimatorCharacterModel::~AnimatorCharacterModel() = default;

void AnimatorCharacterModel::Describe(ClassBuilder<AnimatorCharacterModel>& model) {
  using Self = AnimatorCharacterModel;
  model.Fields<&Self::movementDampingTme, &Self::controllerType, &Self::animator, &Self::animatorController,
               &Self::actionStateLayer, &Self::actionStateNames, &Self::castSkillStateLayer,
               &Self::castSkillStateNames>();
}

// ---------------------------------------------------------------- its clips

engine::BaseAnimator* AnimatorCharacterModel::Player() const { return animator; }

void AnimatorCharacterModel::SetupComponent() {
  cacheAnimatorController_ = std::make_unique<engine::AnimatorOverrideController>(animatorController);
  if (!animator) animator = gameObject->GetComponentInChildren<engine::Animator>(true);
  if (!animator) animator = gameObject->GetComponentInParent<engine::Animator>(true);
}

void AnimatorCharacterModel::SetDefaultAnimations() {
  SetupClips(defaultAnimations);
  if (animator && animator->IsEnabled()) TakeAnimator();
  BaseRemakeCharacterModel::SetDefaultAnimations();
}

void AnimatorCharacterModel::SetupClips(const Remake::MovementAnimations& animations) {
  if (!cacheAnimatorController_) return;
  knowsRates_ = false;
  for (const auto& [name, clip, rate] : Remake::ClipSlots()) {
    shown_.*clip = animations.*clip ? animations.*clip : defaultAnimations.*clip;
    if (shown_.*clip) cacheAnimatorController_->SetClip(name, shown_.*clip);
    shown_.*rate = animations.*rate > 0 ? animations.*rate : defaultAnimations.*rate > 0 ? defaultAnimations.*rate : 1;
  }
}

// Models for several seats share one animator.
void AnimatorCharacterModel::TakeAnimator() {
  if (!cacheAnimatorController_ || animator->Controller() == cacheAnimatorController_.get()) return;
  animator->SetController(cacheAnimatorController_.get());
  knowsRates_ = false;
  const double place = gameObject->InstanceId() * 0.618034;  // neighbours don't breathe in step
  animator->Play(animator->CurrentState(), 0, static_cast<float>(place - std::floor(place)));
}

// ---------------------------------------------------------------- moving

bool AnimatorCharacterModel::IsShown() const { return animator && animator->IsActiveAndEnabled(); }

// A character's movement, in the controller's own units.
struct Gait {
  float ahead = 0, aside = 0, clipSpeed = 1;
  int32_t moveType = 0;
};
static Gait GaitOf(MovementState state, ExtraMovementState extra, float speed,
                   const Remake::MovementAnimations& rates) {
  const auto has = [state](MovementState part) { return Has(state, part); };
  float ahead = has(MovementState::Forward) ? 1 : has(MovementState::Backward) ? -1 : 0;
  float aside = has(MovementState::Right) ? 1 : has(MovementState::Left) ? -1 : 0;
  float moveRate = rates.moveAnimSpeedRate, idleRate = rates.idleAnimSpeedRate;
  int32_t moveType = 0;
  switch (extra) {
    case ExtraMovementState::IsSprinting:
      ahead *= 2, aside *= 2, moveRate = rates.sprintAnimSpeedRate;
      break;
    case ExtraMovementState::IsWalking:
      ahead /= 2, aside /= 2, moveRate = rates.walkAnimSpeedRate;
      break;
    case ExtraMovementState::IsCrouching:
      moveType = 1, moveRate = rates.crouchMoveAnimSpeedRate, idleRate = rates.crouchIdleAnimSpeedRate;
      break;
    case ExtraMovementState::IsCrawling:
      moveType = 2, moveRate = rates.crawlMoveAnimSpeedRate, idleRate = rates.crawlIdleAnimSpeedRate;
      break;
    default:
      break;
  }
  speed *= moveRate;
  if (has(MovementState::IsUnderWater)) speed *= rates.swimMoveAnimSpeedRate, idleRate = rates.swimIdleAnimSpeedRate;
  if ((ahead == 0 && aside == 0) || !(speed > 0)) return {.clipSpeed = idleRate, .moveType = moveType};
  return {ahead, aside, speed, moveType};
}

void AnimatorCharacterModel::PlayMoveAnimation() {
  if (!IsShown() || !cacheAnimatorController_) return;
  TakeAnimator();
  if (isDead_) Stop({ANIM_DO_ACTION, ANIM_IS_CASTING_SKILL});
  const Moves moves{movementState_, extraMovementState_, moveAnimationSpeedMultiplier_, isDead_, isFreezeAnimation_};
  if (knowsRates_ && moves == told_) return;

  Gait gait = GaitOf(movementState_, extraMovementState_, moveAnimationSpeedMultiplier_, shown_);
  if (isDead_) gait.ahead = gait.aside = 0;
  const bool isUnderWater = Has(movementState_, MovementState::IsUnderWater);
  const engine::Time& time = engine::App::Current().time;
  const float seconds = animator->clock == engine::AnimatorClock::Physics ? time.fixedDeltaTime : time.deltaTime;
  animator->SetFloat(ANIM_MOVE_SPEED, gait.ahead, movementDampingTme, seconds);
  animator->SetFloat(ANIM_SIDE_MOVE_SPEED, gait.aside, movementDampingTme, seconds);
  animator->SetFloat(ANIM_MOVE_CLIP_MULTIPLIER, gait.clipSpeed);
  if (!std::exchange(knowsRates_, true))
    for (const auto& [id, rate] : RATE_PARAMETERS) animator->SetFloat(id, shown_.*rate);
  animator->SetBool(ANIM_IS_DEAD, isDead_);
  animator->SetBool(ANIM_IS_GROUNDED, Has(movementState_, MovementState::IsGrounded) && !isUnderWater);
  animator->SetBool(ANIM_IS_UNDER_WATER, isUnderWater);
  animator->SetInteger(ANIM_MOVE_TYPE, gait.moveType);
  animator->speed = isFreezeAnimation_ ? 0 : 1;
  const bool isSettled =
      animator->Float(ANIM_MOVE_SPEED) == gait.ahead && animator->Float(ANIM_SIDE_MOVE_SPEED) == gait.aside;
  told_ = isSettled ? std::optional(moves) : std::nullopt;
}

// ---------------------------------------------------------------- actions

void AnimatorCharacterModel::PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index,
                                                 float playSpeedMultiplier) {
  StopAll();
  StartedActionCoroutine(ActionRoutine(type, dataId, index, playSpeedMultiplier));
}
void AnimatorCharacterModel::PlaySkillCastClip(int32_t dataId, float duration) {
  StopAll();
  StartedActionCoroutine(CastRoutine(dataId, duration));
}

engine::Task<> AnimatorCharacterModel::ActionRoutine(AnimActionType type, int32_t dataId, int32_t index, float speed) {
  isDoingAction_ = true;
  const Remake::ActionAnimation& animation = GetActionAnimation(type, dataId, index);
  const float length = animation.GetClipLength(), extendDuration = animation.GetExtendDuration();
  PlaySound(animation.GetRandomAudioClip());
  const bool isStarted = StartState(ActionStates::ACTION, animation.clip, speed, animation.playClipAllLayers);
  if (length > 0) co_await Wait(length / speed);
  if (isStarted) Stop({ANIM_DO_ACTION, ANIM_DO_ACTION_ALL_LAYERS});
  if (extendDuration > 0) co_await Wait(extendDuration / speed);
  isDoingAction_ = false;
}
engine::Task<> AnimatorCharacterModel::CastRoutine(int32_t dataId, float duration) {
  isDoingAction_ = true;
  const bool isStarted =
      StartState(ActionStates::CAST, GetSkillCastClip(dataId), 1, IsSkillCastClipPlayingAllLayers(dataId));
  if (duration > 0) co_await Wait(duration);
  if (isStarted) Stop({ANIM_IS_CASTING_SKILL, ANIM_IS_CASTING_SKILL_ALL_LAYERS});
  isDoingAction_ = false;
}

bool AnimatorCharacterModel::StartState(const ActionStates& states, Remake::Clip clip, float speed,
                                        bool isOnAllLayers) {
  if (!clip || !IsShown() || !cacheAnimatorController_) return false;
  cacheAnimatorController_->SetClip(states.clipName, clip);
  animator->SetFloat(ANIM_ACTION_CLIP_MULTIPLIER, speed);
  animator->SetBool(states.isPlaying, true);
  animator->SetBool(states.isOnAllLayers, isOnAllLayers);
  const std::vector<std::string>& names = this->*states.names;
  for (int layer = 0; layer < static_cast<int>(names.size()); ++layer)
    if (isOnAllLayers || layer == this->*states.layer)
      animator->Play(AnimatorId(names[static_cast<size_t>(layer)]), layer);
  return true;
}

void AnimatorCharacterModel::PlayWeaponChargeClip(int32_t dataId, bool isLeftHand) {
  StopAll();
  StartedActionCoroutine({});  // its end would be the end of this
  isDoingAction_ = true;
  const Remake::Clip clip = GetWeaponChargeClip(dataId, isLeftHand);
  if (!clip || !IsShown() || !cacheAnimatorController_) return;
  cacheAnimatorController_->SetClip(Remake::CLIP_WEAPON_CHARGE, clip);
  animator->SetBool(ANIM_IS_WEAPON_CHARGE, true);
}

// Stops also while the figure is out of sight, or it would still strike when it is seen again. Leaves alone an animator
// that serves another seat's model by now.
void AnimatorCharacterModel::Stop(std::initializer_list<int32_t> parameters) {
  if (!animator || animator->Controller() != cacheAnimatorController_.get()) return;
  for (const int32_t parameter : parameters) animator->SetBool(parameter, false);
}
void AnimatorCharacterModel::StopActionAnimation() {
  Stop({ANIM_DO_ACTION, ANIM_DO_ACTION_ALL_LAYERS});
  isDoingAction_ = false;
}
void AnimatorCharacterModel::StopSkillCastAnimation() {
  Stop({ANIM_IS_CASTING_SKILL, ANIM_IS_CASTING_SKILL_ALL_LAYERS});
  isDoingAction_ = false;
}
void AnimatorCharacterModel::StopWeaponChargeAnimation() {
  Stop({ANIM_IS_WEAPON_CHARGE});
  isDoingAction_ = false;
}
void AnimatorCharacterModel::StopAll() {
  StopActionAnimation();
  StopSkillCastAnimation();
  StopWeaponChargeAnimation();
}

// ---------------------------------------------------------------- moments

void AnimatorCharacterModel::PlayHitAnimation() {
  if (!isDoingAction_ && shown_.hurtClip) Fire(ANIM_HURT).Forget();
}
void AnimatorCharacterModel::PlayJumpAnimation() {
  if (shown_.jumpClip) Fire(ANIM_JUMP).Forget();
}
void AnimatorCharacterModel::PlayPickupAnimation() {
  if (!isDoingAction_ && shown_.pickupClip) Fire(ANIM_PICKUP).Forget();
}
float AnimatorCharacterModel::GetJumpAnimationDuration() const {
  return shown_.jumpClip ? shown_.jumpClip->Length() / shown_.jumpAnimSpeedRate : 0;
}

engine::Task<> AnimatorCharacterModel::Fire(int32_t trigger) {
  co_await engine::NextFrame();
  if (IsShown()) animator->SetTrigger(trigger);
}

}  // namespace Kalvora
