// Plays an AnimatorController on the bones or the sprite below its object. The game sets parameters and now and then
// starts a state itself; the controller does the rest.
//
//   static const int32_t IS_DEAD = AnimatorId("IsDead");
//   animator->SetBool(IS_DEAD, true);
//   animator->Play(AnimatorId("Action"), 1);
//
// A parameter that the controller lacks is ignored when set and reads as 0. A graph (AnimationGraph.h) may take the
// place of the controller.
#pragma once

#include <vector>

#include "engine/animation/AnimatorController.h"
#include "engine/animation/BaseAnimator.h"

namespace engine {

class AnimationGraph;
class RunningLayer;

class Animator : public Described<Animator, BaseAnimator> {
 public:
  Animator();
  ~Animator() override;
  static void Describe(ClassBuilder<Animator>& animator);

  // Replacing the controller begins anew, with its first states and values.
  AnimatorController* Controller() const { return controller.Get(); }
  void SetController(AnimatorController* replacement);
  int LayerCount() const;

  void SetBool(int32_t parameter, bool value) { Set(parameter, value ? 1 : 0); }
  void SetInteger(int32_t parameter, int32_t value) { Set(parameter, value); }
  void SetFloat(int32_t parameter, float value) { Set(parameter, static_cast<double>(value)); }
  // Comes near the value within some seconds: after dampSeconds, two thirds of the way are done.
  void SetFloat(int32_t parameter, float value, float dampSeconds, float deltaTime);
  void SetTrigger(int32_t parameter) { Set(parameter, 1); }  // on until a transition has used it
  bool Bool(int32_t parameter) const { return Get(parameter) != 0; }
  int32_t Integer(int32_t parameter) const { return ToInt(Get(parameter)); }
  float Float(int32_t parameter) const { return static_cast<float>(Get(parameter)); }

  // Begins a state of a layer, whatever its transitions say; at: 0..1 of it. False when there is no such state.
  bool Play(int32_t state, int layer = 0, float at = 0);
  // The state it is in, or fading into; 0 when there is no such layer.
  int32_t CurrentState(int layer = 0) const;
  float CurrentTime(int layer = 0) const;  // 0..1, and beyond 1 for further rounds

 protected:
  bool Advance(float seconds) override;
  void MakePose(Pose& pose) override;
  void BeforeFrame() override;
  void BonesFound() override { fitted_ = false; }
  AnimationClip::Step MotionSinceFrameBegan() const override;
  void Fetch(int stepsAhead) const override;

 private:
  friend class AnimationGraph;
  void Set(int32_t parameter, double value);
  double Get(int32_t parameter) const;
  bool Prepare();                            // false when there is no controller to play
  bool IsPlayedBelow(size_t layer) const;    // the same clip, at the same moment
  void AddLayers(size_t count, Pose& pose);  // the lowest ones

  Ref<AnimatorController> controller;

  const CompiledController* compiled_ = nullptr;
  int32_t prepared_ = 0;  // the controller's instance id
  uint32_t version_ = 0;
  bool fitted_ = false;  // what follows belongs to the present bones
  AnimatorValues parameters_;
  std::vector<const FittedClip*> clips_;  // by the controller's slots
  std::vector<const uint8_t*> masks_;     // by layer
  std::vector<RunningLayer> layers_;
  Ref<AnimationGraph> graph_;
};

}  // namespace engine
