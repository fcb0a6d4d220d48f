// A model of a flat figure that shows the pictures of its clips by itself, on one sprite.
#pragma once

#include "presentation/models/BaseCharacterModel2D.h"

namespace engine {
class SpriteRenderer;
}

namespace Kalvora {

class CharacterModel2D : public Described<CharacterModel2D, BaseCharacterModel2D<AnimationClip2D, SkillAnimations2D>> {
 public:
  static void Describe(ClassBuilder<CharacterModel2D>& model);

  // ---- set by the designer
  Ref<engine::SpriteRenderer> spriteRenderer;
  CharacterAnimation2D sprintAnimation2D;

  // A clip that is shown already goes on.
  void Play(const CharacterAnimation2D& animation, enum DirectionType2D directionType) {
    Play(animation.GetClipByDirection(directionType));
  }
  void Play(const AnimationClip2D* anim);
  void Stop() { playing_ = false; }
  void Resume() { playing_ = true; }

  void SetIsResting(bool isResting) override { SetEnabled(!isResting && IsSeen()); }
  void PlayMoveAnimation() override;
  void PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index, float playSpeedMultiplier) override;
  void PlaySkillCastClip(int32_t dataId, float duration) override;
  void StopActionAnimation() override { isDoingAction_ = false; }
  void StopSkillCastAnimation() override { isDoingAction_ = false; }

 protected:
  void Awake() override;
  void Update() override;  // shows the next picture when it is due

 private:
  Task ActionRoutine(AnimActionType type, int32_t dataId, float speed);
  Task CastRoutine(int32_t dataId, float duration);
  void StandStill();
  void EndAction();

  const AnimationClip2D* playingAnim_ = nullptr;
  int32_t currentFrame_ = 0;
  bool playing_ = false;
  float transitionToMoveAnim_ = 0;  // seconds that it stands still yet, after an action
  double nextFrameTime_ = 0;        // on the unscaled clock
};

}  // namespace Kalvora
