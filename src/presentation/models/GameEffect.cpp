#include "presentation/models/GameEffect.h"

#include "engine/object/App.h"
#include "engine/sound/AudioClip.h"
#include "presentation/control/settings/AudioManager.h"

namespace Kalvora {

static const engine::Register<GameEffect> registered;

void GameEffect::Describe(ClassBuilder<GameEffect>& effect) {
  effect
      .Fields<&GameEffect::effectSocket, &GameEffect::isLoop, &GameEffect::lifeTime, &GameEffect::randomSoundEffects>();
}

void GameEffect::SetFollowingTarget(GameObject* target) {
  if (!target) return;
  followingTarget_ = target;
  intendToFollowingTarget_ = true;
}

void GameEffect::Play() {
  gameObject->SetActive(true);
  destroyTime_ = isLoop ? -1 : engine::App::Current().time.time + static_cast<double>(lifeTime);
  AudioManager::PlaySfxClipAtPoint(AudioManager::OneOf(randomSoundEffects), transform->Position());
  Fx().Play();
  hasLetGo_ = false;
}

void GameEffect::DestroyEffect() {
  Fx().SetLoop(false);
  destroyTime_ = engine::App::Current().time.time + static_cast<double>(lifeTime);
}

// One that stands under a weapon or a model from the beginning has no pool to go to.
void GameEffect::PushBack() {
  followingTarget_ = {};
  intendToFollowingTarget_ = false;
  if (ObjectPrefab()) return PooledFx::PushBack();
  gameObject->SetActive(false);
}

void GameEffect::Update() {
  if (destroyTime_ >= 0 && destroyTime_ <= engine::App::Current().time.time) return PushBack();
  if (followingTarget_) {
    if (hasLetGo_ || (hasLetGo_ = Fx().HasLetGo())) return;
    transform->SetPose(followingTarget_->transform.Position(), followingTarget_->transform.Rotation());
  } else if (intendToFollowingTarget_) {
    intendToFollowingTarget_ = false;
    DestroyEffect();
  }
}

}  // namespace Kalvora
