#include "presentation/models/AnimatorCharacterModel2D.h"

#include "engine/animation/Animator.h"

namespace Kalvora {

static const engine::Register<AnimatorCharacterModel2D> registered;

namespace {
using engine::AnimatorId;
constexpr int32_t ANIM_DIRECTION_X = AnimatorId("DirectionX"), ANIM_DIRECTION_Y = AnimatorId("DirectionY"),
                  ANIM_IS_DEAD = AnimatorId("IsDead"), ANIM_MOVE_SPEED = AnimatorId("MoveSpeed"),
                  ANIM_DO_ACTION = AnimatorId("DoAction"), ANIM_IS_CASTING_SKILL = AnimatorId("IsCastingSkill"),
                  ANIM_MOVE_CLIP_MULTIPLIER = AnimatorId("MoveSpeedMultiplier"),
                  ANIM_ACTION_CLIP_MULTIPLIER = AnimatorId("ActionSpeedMultiplier");
constexpr std::string_view CLIP_IDLE = "__Idle", CLIP_MOVE = "__Move", CLIP_SPRINT = "__Sprint", CLIP_DEAD = "__Dead",
                           CLIP_ACTION = "__Action", CLIP_CAST_SKILL = "__CastSkill";
}  // namespace

AnimatorCharacterModel2D::AnimatorCharacterModel2D() = default;
AnimatorCharacterModel2D::~AnimatorCharacterModel2D() = default;

void AnimatorCharacterModel2D::Describe(ClassBuilder<AnimatorCharacterModel2D>& model) {
  using Self = AnimatorCharacterModel2D;
  model.Fields<&Self::runAnimation2D, &Self::controllerType, &Self::animator, &Self::animatorController,
               &Self::actionStateName, &Self::castSkillStateName>();
}

// ---------------------------------------------------------------- its clips

void AnimatorCharacterModel2D::Awake() {
  BaseCharacterModel::Awake();
  cacheAnimatorController_ = std::make_unique<engine::AnimatorOverrideController>(animatorController);
  if (!IsSeen()) SetIsResting(true);
  if (animator) animator->SetController(cacheAnimatorController_.get());
  if (IsMainModel()) SetDefaultAnimations();
}
void AnimatorCharacterModel2D::SetIsResting(bool isResting) {
  if (animator) animator->SetEnabled(!isResting && IsSeen());
}

void AnimatorCharacterModel2D::SetDefaultAnimations() {
  if (cacheAnimatorController_) {
    Install(CLIP_IDLE, idleAnimation2D);
    Install(CLIP_MOVE, moveAnimation2D);
    Install(CLIP_SPRINT, runAnimation2D);
    Install(CLIP_DEAD, deadAnimation2D);
  }
  BaseCharacterModel::SetDefaultAnimations();
}

void AnimatorCharacterModel2D::Install(std::string_view group, const AnimatorCharacterAnimation2D& animation) {
  using Clips = AnimatorCharacterAnimation2D;
  static constexpr std::pair<std::string_view, engine::AnimationClip * Clips::*> DIRECTIONS[] = {
      {"Down", &Clips::down},         {"Up", &Clips::up},
      {"Left", &Clips::left},         {"Right", &Clips::right},
      {"DownLeft", &Clips::downLeft}, {"DownRight", &Clips::downRight},
      {"UpLeft", &Clips::upLeft},     {"UpRight", &Clips::upRight}};
  for (const auto& [direction, clip] : DIRECTIONS)
    cacheAnimatorController_->SetClip(engine::Str(group, direction), animation.*clip);
}

// ---------------------------------------------------------------- moving

void AnimatorCharacterModel2D::PlayMoveAnimation() {
  constexpr float ASLANT = 0.01f;
  if (!animator || !animator->gameObject->IsActiveInHierarchy() || !cacheAnimatorController_) return;
  if (animator->Controller() != cacheAnimatorController_.get()) animator->SetController(cacheAnimatorController_.get());
  if (isDead_) StopActionAnimation(), StopSkillCastAnimation();

  const float speed = extraMovementState_ == ExtraMovementState::IsSprinting ? 2 : 1;
  animator->SetFloat(ANIM_MOVE_SPEED, IsMoving() && !isDead_ ? speed : 0);
  animator->SetFloat(ANIM_MOVE_CLIP_MULTIPLIER, moveAnimationSpeedMultiplier_);
  if (controllerType == AnimatorControllerType::FourDirections &&
      std::abs(std::abs(direction2D_.x) - std::abs(direction2D_.y)) < ASLANT)
    direction2D_ = Vector2{0, direction2D_.y}.Normalized();
  animator->SetFloat(ANIM_DIRECTION_X, direction2D_.x);
  animator->SetFloat(ANIM_DIRECTION_Y, direction2D_.y);
  animator->SetBool(ANIM_IS_DEAD, isDead_);
}

// ---------------------------------------------------------------- actions

// What the one before has raised is lowered: it can't do so itself any more.
void AnimatorCharacterModel2D::PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t /*index*/,
                                                   float playSpeedMultiplier) {
  StopActionAnimation(), StopSkillCastAnimation();
  StartedActionCoroutine(ActionRoutine(type, dataId, playSpeedMultiplier));
}
void AnimatorCharacterModel2D::PlaySkillCastClip(int32_t dataId, float duration) {
  StopActionAnimation(), StopSkillCastAnimation();
  StartedActionCoroutine(CastRoutine(dataId, duration));
}
void AnimatorCharacterModel2D::StopActionAnimation() {
  if (animator) animator->SetBool(ANIM_DO_ACTION, false);
}
void AnimatorCharacterModel2D::StopSkillCastAnimation() {
  if (animator) animator->SetBool(ANIM_IS_CASTING_SKILL, false);
}

engine::Task<> AnimatorCharacterModel2D::ActionRoutine(AnimActionType type, int32_t dataId, float speed) {
  const AnimatorActionAnimation2D& animation = GetActionAnimation(type, dataId);
  const engine::AnimationClip* clip = animation.GetClipByDirection(DirectionType2D());
  if (!clip || !animator || !cacheAnimatorController_) co_return;
  const float extraDuration = animation.GetExtraDuration();
  Install(CLIP_ACTION, animation);
  PlaySound(animation.GetRandomAudioClip());
  animator->SetFloat(ANIM_ACTION_CLIP_MULTIPLIER, speed);
  animator->SetBool(ANIM_DO_ACTION, true);
  animator->Play(AnimatorId(actionStateName));
  co_await Wait(clip->Length() / speed);
  StopActionAnimation();
  co_await Wait(extraDuration / speed);
}
engine::Task<> AnimatorCharacterModel2D::CastRoutine(int32_t dataId, float duration) {
  const AnimatorSkillAnimations2D* animations = TryGetSkillAnimations(dataId);
  const AnimatorCharacterAnimation2D& cast = animations ? animations->castClip : defaultSkillCastAnimation2D;
  if (!cast.GetClipByDirection(DirectionType2D()) || !animator || !cacheAnimatorController_) co_return;
  Install(CLIP_CAST_SKILL, cast);
  animator->SetBool(ANIM_IS_CASTING_SKILL, true);
  animator->Play(AnimatorId(castSkillStateName));
  co_await Wait(duration);
  StopSkillCastAnimation();
}

}  // namespace Kalvora
