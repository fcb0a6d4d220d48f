// A character model that plays its clips by name, one fading into the next: the simplest way, for figures that need no
// more. There are no layers: an action takes the whole body.
#pragma once

#include "engine/animation/ClipPlayer.h"
#include "presentation/models/BaseRemakeCharacterModel.h"

namespace Kalvora {

class AnimationCharacterModel : public Described<AnimationCharacterModel, BaseRemakeCharacterModel> {
 public:
  static void Describe(ClassBuilder<AnimationCharacterModel>& model);

  // ---- set by the designer; seconds until a clip is seen alone
  float actionClipFadeLength = 0.1f;
  float idleClipFadeLength = 0.1f;
  float moveClipFadeLength = 0.1f;
  float jumpClipFadeLength = 0.1f;
  float fallClipFadeLength = 0.1f;
  float landClipFadeLength = 0.1f;
  float hurtClipFadeLength = 0.1f;
  float deadClipFadeLength = 0.1f;
  float pickupClipFadeLength = 0.1f;
  Ref<engine::ClipPlayer> legacyAnimation;

  void SetDefaultAnimations() override;
  void PlayMoveAnimation() override;
  void PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index, float playSpeedMultiplier) override;
  void PlaySkillCastClip(int32_t dataId, float duration) override;
  void PlayWeaponChargeClip(int32_t dataId, bool isLeftHand) override;
  void StopActionAnimation() override;
  void StopSkillCastAnimation() override { StopActionAnimation(); }
  void StopWeaponChargeAnimation() override { StopActionAnimation(); }
  void PlayHitAnimation() override;
  void PlayJumpAnimation() override;
  void PlayPickupAnimation() override;
  float GetJumpAnimationDuration() const override;

 protected:
  engine::BaseAnimator* Player() const override;
  void SetupClips(const Remake::MovementAnimations& animations) override;

 private:
  bool IsPlaying(std::initializer_list<std::string_view> names) const;
  bool Install(std::string_view name, Remake::Clip clip, float speed = 1);
  void CrossFadeLegacyAnimation(std::string_view name, float fadeLength, engine::ClipWrap wrapMode);
  void FadeToIdle();
  void CrossFadeMoveAnimaton(std::string_view idle, Remake::MoveFamily family);
  Task ActionRoutine(AnimActionType type, int32_t dataId, int32_t index, float speed);
  Task CastRoutine(int32_t dataId, float duration);

  std::string lastFadedLegacyClipName_;
  bool isLanded_ = true;
  bool isCharging_ = false;  // until it is stopped, however long its clip is
};

}  // namespace Kalvora
