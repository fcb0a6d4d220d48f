// The bones that every figure shaped like a person has, whatever its model calls them.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace engine {

enum class HumanBone : uint8_t {
  Hips,
  Spine,
  Chest,
  UpperChest,
  Neck,
  Head,
  LeftShoulder,
  LeftUpperArm,
  LeftLowerArm,
  LeftHand,
  RightShoulder,
  RightUpperArm,
  RightLowerArm,
  RightHand,
  LeftUpperLeg,
  LeftLowerLeg,
  LeftFoot,
  RightUpperLeg,
  RightLowerLeg,
  RightFoot
};

// The names it goes by in models, the best first. A figure with a single chest bone bends there as well.
std::span<const std::string_view> NamesOf(HumanBone bone);

}  // namespace engine
