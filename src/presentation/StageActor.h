// Plays a small scene over and over, for places that are only looked at: goes from point to point and plays a clip at
// each.
//
//   "StageActor": { "clips": "art/models/humanoid_animations", "steps": [
//       { "clip": "walk", "to": [4, 2] }, { "clip": "idle", "seconds": 3, "facing": 90 }, { "clip": "attack_sword_1" } ] }
#pragma once

#include <optional>

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

struct StageStep {
  std::string clip;
  std::optional<Vector2> to;    // x and z in the world; as fast as the clip's feet go
  float seconds = 0;            // 0: as long as the clip, or the way
  std::optional<float> facing;  // in degrees
  static void Describe(ClassBuilder<StageStep>& step);
};

class StageActor : public Described<StageActor, Component> {
 public:
  static void Describe(ClassBuilder<StageActor>& actor);

 protected:
  void Start() override;
  void Update() override;

 private:
  void Begin(size_t step);
  void StandOnGround();

  std::string clips;  // the model file that has them
  std::vector<StageStep> steps;
  float fade = 0.2f;

  size_t step_ = 0;
  float left_ = 0, speed_ = 0;  // of the step: seconds, and metres a second
};

}  // namespace Kalvora
