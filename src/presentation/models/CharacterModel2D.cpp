#include "presentation/models/CharacterModel2D.h"

#include "engine/object/App.h"
#include "engine/view/SpriteRenderer.h"

namespace Kalvora {

static const engine::Register<CharacterModel2D> registered;

void CharacterModel2D::Describe(ClassBuilder<CharacterModel2D>& model) {
  model.Fields<&CharacterModel2D::spriteRenderer, &CharacterModel2D::sprintAnimation2D>();
}

static const engine::Time& Clock() { return engine::App::Current().time; }

void CharacterModel2D::Awake() {
  BaseCharacterModel::Awake();
  if (!IsSeen()) SetIsResting(true);
  if (IsMainModel()) SetDefaultAnimations();
}

// ---------------------------------------------------------------- pictures

void CharacterModel2D::Play(const AnimationClip2D* anim) {
  constexpr double UNTIL_FIRST = 0.025;
  if (!anim || anim == playingAnim_) return;
  playingAnim_ = anim;
  if (spriteRenderer) spriteRenderer->flipX = anim->flipX, spriteRenderer->flipY = anim->flipY;
  currentFrame_ = -1;
  playing_ = true;
  nextFrameTime_ = Clock().unscaledTime + UNTIL_FIRST;
}

void CharacterModel2D::Update() {
  if (!spriteRenderer || !playingAnim_) return;
  if (!playing_) {
    nextFrameTime_ += double{Clock().deltaTime};  // the wait goes on afterwards
    return;
  }
  const double now = Clock().unscaledTime;
  if (now < nextFrameTime_) return;
  const AnimationClip2D& clip = *playingAnim_;
  if (++currentFrame_ >= static_cast<int32_t>(clip.frames.size())) {
    playing_ = clip.loop && clip.Length() > 0;
    if (!playing_) return;  // the last one stays
    currentFrame_ = 0;
  }
  spriteRenderer->SetSprite(clip.frames[static_cast<size_t>(currentFrame_)]);
  if (clip.framesPerSec > 0) nextFrameTime_ = now + 1 / double{clip.framesPerSec};
  else playing_ = false;
}

// ---------------------------------------------------------------- moving

void CharacterModel2D::PlayMoveAnimation() {
  if (isDead_) {
    Play(deadAnimation2D, DirectionType2D());
    isDoingAction_ = false;
    transitionToMoveAnim_ = 0;
    return;
  }
  if (isDoingAction_) return;
  if (transitionToMoveAnim_ > 0) {
    transitionToMoveAnim_ -= Clock().deltaTime;
    return;
  }
  Play(!IsMoving()                                              ? idleAnimation2D
       : extraMovementState_ == ExtraMovementState::IsSprinting ? sprintAnimation2D
                                                                : moveAnimation2D,
       DirectionType2D());
}

// ---------------------------------------------------------------- actions

// One that has begun before goes on beside it, and ends what is seen at its own time.
void CharacterModel2D::PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t /*index*/,
                                           float playSpeedMultiplier) {
  ActionRoutine(type, dataId, playSpeedMultiplier).Forget();
}
void CharacterModel2D::PlaySkillCastClip(int32_t dataId, float duration) { CastRoutine(dataId, duration).Forget(); }

engine::Task<> CharacterModel2D::ActionRoutine(AnimActionType type, int32_t dataId, float speed) {
  const ActionAnimation2D& animation = GetActionAnimation(type, dataId);
  const AnimationClip2D* clip = animation.GetClipByDirection(DirectionType2D());
  isDoingAction_ = clip != nullptr;
  if (!clip) co_return;
  const float extraDuration = animation.GetExtraDuration();
  PlaySound(animation.GetRandomAudioClip());
  Play(clip);
  co_await Wait(clip->Length() / speed);
  StandStill();
  co_await Wait(extraDuration / speed);
  EndAction();
}
engine::Task<> CharacterModel2D::CastRoutine(int32_t dataId, float duration) {
  const SkillAnimations2D* animations = TryGetSkillAnimations(dataId);
  const AnimationClip2D* clip =
      (animations ? animations->castAnimation : defaultSkillCastAnimation2D).GetClipByDirection(DirectionType2D());
  isDoingAction_ = clip != nullptr;
  if (!clip) co_return;
  Play(clip);
  co_await Wait(duration);
  StandStill();
  EndAction();
}
void CharacterModel2D::StandStill() {
  if (!isDead_) Play(idleAnimation2D, DirectionType2D());  // or it would fall once more
}
void CharacterModel2D::EndAction() {
  constexpr float STANDS_STILL = 0.25f;
  transitionToMoveAnim_ = STANDS_STILL;
  isDoingAction_ = false;
}

}  // namespace Kalvora
