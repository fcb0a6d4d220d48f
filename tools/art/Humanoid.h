// The skeleton that every two-legged figure shares, and the bodies and clothes made for it.
#pragma once
#include "Model.h"

namespace art {
enum HumanoidBone {
  ROOT,
  HIPS,
  SPINE,
  CHEST,
  UPPER_CHEST,
  NECK,
  HEAD,
  SHOULDER_L,
  UPPER_ARM_L,
  LOWER_ARM_L,
  HAND_L,
  SHOULDER_R,
  UPPER_ARM_R,
  LOWER_ARM_R,
  HAND_R,
  UPPER_LEG_L,
  LOWER_LEG_L,
  FOOT_L,
  UPPER_LEG_R,
  LOWER_LEG_R,
  FOOT_R,
  BOW_STRING,  // its middle, which the right hand draws
  BOW_ARROW,   // as long as a hand until somebody takes one
  HAND_L_SOCKET,
  HAND_R_SOCKET,
  SHIELD_SOCKET,
  BACK_SOCKET,
  HEAD_SOCKET,
  HIP_SOCKET
};
constexpr float BOW_STRING_DEPTH = 0.19f;  // behind the grip
int OtherSide(int bone);                   // the same bone on the other side of the body

// All bones stand upright in the rest pose: arms a little away from the body, palms inwards.
// A socket's +y runs along what the hand holds (out at the thumb), its +z to where a blow or shot goes.
const Skeleton& HumanoidSkeleton();
vec3 RestAt(int bone);                                                       // in the model
inline vec3 ArmDirection() { return glm::normalize(vec3(0.6f, -0.8f, 0)); }  // of the left arm at rest

std::vector<Clip> HumanoidClips();
}  // namespace art
