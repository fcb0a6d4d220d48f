// How people stand, walk, run, creep, swim, jump and fall.
#include <cmath>

#include "Gait.h"

namespace art {
std::vector<Clip> Movement() {
  std::vector<Clip> clips;
  Stance idle;
  idle.hips = {0, -0.018f, 0};
  idle.left = Hang(4, 13, 20), idle.right = Hang(4, 13, 22);
  idle.leftFoot = {{0.035f, 0, 0.03f}, 0, 14, 4}, idle.rightFoot = {{0.03f, 0, -0.03f}, 0, 16, 4};
  {
    Stance in = idle;  // breathing
    in.hips.y -= 0.006f, in.hips.x += 0.008f;
    in.spine = {-2.5f, 1.5f, 0};
    in.head = {1.5f, -3, 0};
    in.left = Hang(5, 16, 24), in.right = Hang(6, 16, 27);
    clips.push_back(Play("idle", {{0, idle}, {1.15f, in}, {2.4f, idle}}, true, -1, 0.12f));
  }
  clips.push_back(Walk({.name = "walk"}));
  clips.push_back(Walk({.name = "run",
                        .speed = 4.2f,
                        .period = 0.6f,
                        .stand = 0.3f,
                        .ahead = -0.04f,
                        .lift = 0.10f,
                        .tuck = 0.30f,
                        .strikeRoll = -8,
                        .pushRoll = 50,
                        .drop = 0.07f,
                        .bounce = 0.035f,
                        .sway = 0.01f,
                        .lean = 12,
                        .turn = 10,
                        .tilt = 3,
                        .armSwing = 42,
                        .armAhead = -8,
                        .armOut = 12,
                        .elbow = 80,
                        .elbowSwing = 16}));
  return clips;
}
std::vector<Clip> HumanoidClips() { return Movement(); }
}  // namespace art
