// Sets the bones of any skeleton one after the other, parents first, in the model's own directions.
#pragma once
#include "Model.h"

namespace art {
constexpr vec3 UP{0, 1, 0}, FRONT{0, 0, 1}, SIDE{1, 0, 0};

// The rotation that turns two directions of the rest pose to new ones: the first exactly, the second as far as it can.
quat Aim(vec3 restFirst, vec3 restSecond, vec3 first, vec3 second);
quat Turn(vec3 leanTurnTilt);  // degrees: forward, to the left, over to the left

class Joints {
 public:
  Pose pose;
  std::vector<quat> turn;   // in the model
  std::vector<vec3> place;  // in the model

  explicit Joints(const Skeleton& skeleton);
  vec3 RestAt(int bone) const { return rest[size_t(bone)]; }

  void Set(int bone, quat inModel);
  // Bends two bones so that the third begins at `goal`. The joint between the two points towards `pole`.
  void Reach(int upper, int lower, int end, vec3 goal, vec3 pole, vec3 restPole);

 private:
  const Skeleton& skeleton;
  std::vector<vec3> rest;
};
}  // namespace art
