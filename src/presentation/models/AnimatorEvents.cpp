#include "presentation/models/AnimatorEvents.h"

#include "engine/object/GameObject.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<AnimatorEvents> registered;

void AnimatorEvents::Describe(ClassBuilder<AnimatorEvents>& events) {
  using E = AnimatorEvents;
  events
      .Fields<&E::SalorusWrathPrefab, &E::BlessingSwordPrefab, &E::DamnedsOfferingPrefab, &E::SwordPrefab,
              &E::MacePrefab, &E::DaggerPrefab, &E::AxePrefab, &E::MonsterSwingAudio, &E::MonsterAttackAudio,
              &E::MonsterHitAudio, &E::MonsterIdleAudio, &E::MonsterDieAudio, &E::MonsterStepMoveAudio,
              &E::MonsterSkillAudio, &E::StartPosition>()
      .Methods<&E::SalorusWrathEffect, &E::BlessingSwordEffect, &E::DamnedsOfferingEffect, &E::SwordEffect,
               &E::MaceEffect, &E::DaggerEffect, &E::AxeEffect, &E::MonsterSwingAudioClip, &E::MonsterAttackAudioClip,
               &E::MonsterHitAudioClip, &E::MonsterIdleAudioClip, &E::MonsterDieAudioClip, &E::MonsterStepMoveAudioClip,
               &E::MonsterSkillAudioClip>();
}

void AnimatorEvents::Show(const Ref<GameObject>& prefab) {
  if (StartInstance) engine::Destroy(*StartInstance);
  if (!prefab || !StartPosition || !GameEntityModel::IsSeen()) return;
  const engine::Transform& place = StartPosition->transform;
  StartInstance = &engine::Instantiate(
      *prefab,
      {.position = place.Position(), .rotation = place.Rotation(), .parent = StartPosition.Get(), .active = true});
}

}  // namespace Kalvora
