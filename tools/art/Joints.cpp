/*
 * Poses a skeleton in directions of the model and writes each turn back relative to the parent.
 * Set derives a bone's place from its parent's place and turn, so parents must go first. Reach
 * works out two bones and ends in two calls of Set.
 */
#include "Joints.h"

#include <algorithm>
#include <cmath>

namespace art {
quat Turn(vec3 leanTurnTilt) {
  const vec3 r = glm::radians(leanTurnTilt);
  return glm::angleAxis(r.y, UP) * glm::angleAxis(r.x, SIDE) * glm::angleAxis(-r.z, FRONT);
}

quat Aim(vec3 restFirst, vec3 restSecond, vec3 first, vec3 second) {
  const auto basis = [](vec3 a, vec3 b) {
    a = glm::normalize(a);
    b = b - a * glm::dot(a, b);
    // Parallel directions leave nothing of b, so a fixed direction supplies the second axis.
    b = glm::length(b) > 1e-5f ? glm::normalize(b) : glm::normalize(glm::cross(a, vec3(0.3f, 0.5f, 0.8f)));
    return glm::mat3(a, b, glm::cross(a, b));
  };
  return glm::normalize(glm::quat_cast(basis(first, second) * glm::transpose(basis(restFirst, restSecond))));
}

Joints::Joints(const Skeleton& skeleton)
    : pose(Rest(skeleton)), turn(pose.size(), quat(1, 0, 0, 0)), skeleton(skeleton) {
  for (const Bone& b : skeleton) rest.push_back(b.parent < 0 ? b.at : rest[size_t(b.parent)] + b.at);
  place = rest;
}

void Joints::Set(int bone, quat inModel) {
  const int parent = skeleton[bone].parent;
  turn[bone] = inModel;
  // The bone must have a parent, as -1 is no index.
  place[bone] = place[parent] + turn[parent] * pose[bone].at;
  pose[bone].turn = glm::normalize(glm::inverse(turn[parent]) * inModel);
}

void Joints::Reach(int upper, int lower, int end, vec3 goal, vec3 pole, vec3 restPole) {
  const vec3 u = rest[lower] - rest[upper], l = rest[end] - rest[lower];
  const float a = glm::length(u), b = glm::length(l);
  const int parent = skeleton[upper].parent;
  const vec3 from = place[parent] + turn[parent] * pose[upper].at;
  vec3 to = goal - from;
  const float far = std::clamp(glm::length(to), std::abs(a - b) + 0.02f, (a + b) * 0.999f);
  to = glm::normalize(to);
  // Law of cosines: with both bones 0.5 long and the goal 0.8 away the cosine is 0.8, so the upper
  // bone leaves the straight line by about 37 degrees.
  const float bend = std::acos(glm::clamp((a * a + far * far - b * b) / (2 * a * far), -1.f, 1.f));
  const vec3 out = glm::normalize(pole - to * glm::dot(pole, to));
  const vec3 first = to * std::cos(bend) + out * std::sin(bend), second = glm::normalize(to * far - first * a);
  const vec3 hinge = glm::cross(out, to);
  Set(upper, Aim(u, glm::cross(restPole, u), first, hinge));
  Set(lower, Aim(l, glm::cross(restPole, l), second, hinge));
}
}  // namespace art
