// What clips can show at their moments: an event of a clip calls one of these by its name. The object that comes sticks
// to the start position until the next event takes its place.
//
//   { "class": "AnimationClip", "motion": "art/models/humanoid_animations#attack_sword_1",
//     "events": [{ "at": 0.45, "call": "SwordEffect" }] }
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

class AnimatorEvents : public Described<AnimatorEvents, Component> {
 public:
  static void Describe(ClassBuilder<AnimatorEvents>& events);
  Ref<GameObject> SalorusWrathPrefab, BlessingSwordPrefab, DamnedsOfferingPrefab;
  Ref<GameObject> SwordPrefab, MacePrefab, DaggerPrefab, AxePrefab;
  Ref<GameObject> MonsterSwingAudio, MonsterAttackAudio, MonsterHitAudio, MonsterIdleAudio, MonsterDieAudio,
      MonsterStepMoveAudio, MonsterSkillAudio;
  Ref<GameObject> StartPosition;
  Ref<GameObject> StartInstance;  // the one that came last

  void SalorusWrathEffect() { Show(SalorusWrathPrefab); }
  void BlessingSwordEffect() { Show(BlessingSwordPrefab); }
  void DamnedsOfferingEffect() { Show(DamnedsOfferingPrefab); }
  void SwordEffect() { Show(SwordPrefab); }
  void MaceEffect() { Show(MacePrefab); }
  void DaggerEffect() { Show(DaggerPrefab); }
  void AxeEffect() { Show(AxePrefab); }
  void MonsterSwingAudioClip() { Show(MonsterSwingAudio); }
  void MonsterAttackAudioClip() { Show(MonsterAttackAudio); }
  void MonsterHitAudioClip() { Show(MonsterHitAudio); }
  void MonsterIdleAudioClip() { Show(MonsterIdleAudio); }
  void MonsterDieAudioClip() { Show(MonsterDieAudio); }
  void MonsterStepMoveAudioClip() { Show(MonsterStepMoveAudio); }
  void MonsterSkillAudioClip() { Show(MonsterSkillAudio); }

 private:
  void Show(const Ref<GameObject>& prefab);
};

}  // namespace Kalvora
