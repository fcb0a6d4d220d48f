// Walking, running and creeping, all from one description: the feet stand still on the ground while they carry.
#pragma once
#include <optional>

#include "Rig.h"

namespace art {
struct Gait {
  std::string name;
  float speed = 1.5f;   // metres a second
  float period = 0.9f;  // seconds for a step of both feet
  float stand = 0.6f;   // the part of it that a foot is on the ground; below 0.5 the figure flies between steps
  vec2 way{0, 1};       // to the left, ahead
  float ahead = 0.02f;  // the middle of a foot's path, from below the hips
  float lift = 0.09f;   // of a foot that swings through
  float tuck = 0;       // more lift behind than ahead: heels fly up in a run
  float strikeRoll = -16, pushRoll = 42;
  float drop = 0.035f, bounce = 0.02f, sway = 0.018f;
  float lean = 3, turn = 7, tilt = 3;
  float armSwing = 26, armAhead = 2, armOut = 10, elbow = 18, elbowSwing = 12;
  Stance base{};                // what the body does besides
  std::optional<Hand> carried;  // the right hand, when it holds something upright and doesn't swing
};
Clip Walk(const Gait& gait);

// Where a foot is, along its way and above the ground, at this part (0..1) of a step that carries the body `stride`
// metres.
vec2 Tread(float phase, float stand, float stride, float lift);
}  // namespace art
