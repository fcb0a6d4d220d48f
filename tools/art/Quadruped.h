// Beasts on four legs: one skeleton whose measures differ, and the way they all move.
#pragma once
#include "Joints.h"

namespace art {
enum BeastBone {
  B_ROOT,
  B_HIPS,
  B_CHEST,
  B_NECK,
  B_HEAD,
  B_JAW,
  B_TAIL,
  B_TAIL_END,
  B_HIND_L,
  B_HIND_R = B_HIND_L + 3,
  B_FRONT_L = B_HIND_R + 3,
  B_FRONT_R = B_FRONT_L + 3,
  B_SOCKET = B_FRONT_R + 3  // each leg: upper, lower, foot
};

struct Plan {
  float hips = 0.6f, shoulders = 0.6f;  // heights of the leg joints
  float rear = -0.32f, front = 0.28f;   // where they are
  float apart = 0.10f;                  // of the legs, from the middle
  float ankle = 0.12f;                  // height of the last joint
  vec3 neck, head, jaw, tail, tailEnd;

  // How it moves
  float walkSpeed = 1.1f, walkPeriod = 0.95f, runSpeed = 5, runPeriod = 0.46f;
  float lift = 0.09f, bounce = 0.02f, arch = 9;  // arch: how much the back bends in a run
  float headSwing = 4;
  bool rears = false;  // strikes with its front hooves instead of biting
  float tusks = 0;     // 1: rams and tosses its head up
};
Skeleton BeastSkeleton(const Plan& plan);
std::vector<Clip> BeastClips(const Plan& plan);

// A cross-section of a body that lies along z.
Ring Girth(float z, float y, float wide, float high, Color color, Skin skin, int corners = 8);
Mesh BeastLeg(const Plan& plan, bool hind, float thigh, float shin, float paw, Color high, Color low,
              Color foot);  // the left one
int BeastOtherSide(int bone);
}  // namespace art
