#include "Rig.h"

#include "Joints.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>

namespace art {
namespace {
vec3 Sided(vec3 v, float side) { return {v.x * side, v.y, v.z}; }

void SolveArm(Joints& s, const Hand& hand, float side, int shoulder, vec3* goalInModel = nullptr,
              quat* turnInModel = nullptr) {
  const int upper = shoulder + 1, lower = shoulder + 2, end = shoulder + 3;
  const vec3 arm = Sided(ArmDirection(), side);
  const quat chest = s.turn[UPPER_CHEST];
  const vec3 joint = s.place[UPPER_CHEST] + chest * (RestAt(upper) - RestAt(UPPER_CHEST));
  const vec3 goal = goalInModel ? *goalInModel : joint + chest * Sided(hand.at, side);
  // The collar bone goes a little with the arm: up when it reaches up, ahead when it reaches ahead.
  const vec3 reach = glm::inverse(chest) * (goal - joint) / 0.5f;
  const float lift = glm::clamp(reach.y + 0.35f, 0.f, 1.3f) * 22, ahead = glm::clamp(reach.z, -0.6f, 1.f) * 14;
  s.Set(shoulder,
        chest * glm::angleAxis(glm::radians(-ahead * side), UP) * glm::angleAxis(glm::radians(lift * side), FRONT));
  s.Reach(upper, lower, end, goal, chest * Sided(hand.elbow, side), -FRONT);
  const quat held =
      turnInModel ? *turnInModel : chest * Aim(FRONT, arm, Sided(hand.along, side), Sided(hand.strike, side));
  // Half of the hand's turning happens in the forearm, as in real arms.
  const quat wrist = glm::inverse(s.turn[lower]) * held;
  const float twist = 2 * std::atan2(glm::dot(vec3(wrist.x, wrist.y, wrist.z), arm), wrist.w);
  const float half = std::remainder(twist, 2 * PI) * 0.5f;
  s.Set(lower, s.turn[lower] * glm::angleAxis(half, arm));
  s.Set(end, held);
}

void SolveLeg(Joints& s, const Foot& foot, float side, int upper) {
  const int end = upper + 2;
  const vec3 ankle = RestAt(end);
  const quat yaw = glm::angleAxis(glm::radians(foot.yaw * side), UP);
  const quat turn = yaw * glm::angleAxis(glm::radians(foot.roll), SIDE);
  // The foot rolls over its ball or its heel, which stays where it is.
  const vec3 pivot = vec3(ankle.x, 0, ankle.z + (foot.roll > 0 ? 0.115f : -0.07f));
  const vec3 sole = vec3(ankle.x, 0, ankle.z) + Sided(foot.at, side);
  const vec3 goal = sole + yaw * (pivot - vec3(ankle.x, 0, ankle.z)) + turn * (ankle - pivot);
  const vec3 knee = glm::angleAxis(glm::radians((foot.yaw * 0.7f + foot.knee) * side), UP) * FRONT;
  // A bent foot keeps the knee over it; lying figures need the hips' view of what is ahead.
  s.Reach(upper, upper + 1, end, goal, glm::mix(knee, s.turn[HIPS] * knee, 0.4f), FRONT);
  s.Set(end, turn);
}

using Numbers = std::array<float, sizeof(Stance) / sizeof(float)>;
}  // namespace

Pose Solve(const Stance& st) {
  Joints s(HumanoidSkeleton());
  s.pose[HIPS].at += st.hips;
  s.Set(HIPS, Turn(st.hipsTurn));
  // The spine leans with the body, but always faces ahead, and no clip turns the chest: the game bends people up and
  // down there, and the arms must work ahead whatever the hips do.
  const quat half = Turn(st.spine * 0.5f), back = s.turn[HIPS] * half;
  s.Set(SPINE, back * glm::inverse(glm::normalize(quat(back.w, 0, back.y, 0))));
  s.Set(CHEST, s.turn[SPINE]);
  s.Set(UPPER_CHEST, back * half);
  const quat head = glm::slerp(s.turn[UPPER_CHEST], quat(1, 0, 0, 0), st.gaze) * Turn(st.head);
  s.Set(NECK, glm::slerp(s.turn[UPPER_CHEST], head, 0.5f));
  s.Set(HEAD, head);
  SolveArm(s, st.right, -1, SHOULDER_R);
  SolveArm(s, st.left, 1, SHOULDER_L);
  if (st.hold > 0) {
    // Both hands on one thing: the left wrist goes where its fist would close around it.
    const vec3 armL = ArmDirection(), armR = Sided(armL, -1);
    const vec3 along = s.turn[HAND_R] * FRONT, fist = s.place[HAND_R] + s.turn[HAND_R] * (armR * 0.07f);
    const vec3 free = s.place[HAND_L];
    const vec3 to =
        glm::normalize(fist + along * st.grip -
                       (s.place[UPPER_CHEST] + s.turn[UPPER_CHEST] * (RestAt(UPPER_ARM_L) - RestAt(UPPER_CHEST))));
    const quat turn = glm::slerp(s.turn[HAND_L], Aim(FRONT, armL, along, to), st.hold);
    const vec3 goal = glm::mix(free, fist + along * st.grip - Aim(FRONT, armL, along, to) * armL * 0.07f, st.hold);
    vec3 g = goal;
    quat t = turn;
    SolveArm(s, st.left, 1, SHOULDER_L, &g, &t);
  }
  SolveLeg(s, st.leftFoot, 1, UPPER_LEG_L);
  SolveLeg(s, st.rightFoot, -1, UPPER_LEG_R);
  return s.pose;
}

Stance Between(const Stance& a, const Stance& b, float t) {
  Numbers x = std::bit_cast<Numbers>(a);
  const Numbers y = std::bit_cast<Numbers>(b);
  for (size_t i = 0; i < x.size(); i++) x[i] += (y[i] - x[i]) * t;
  return std::bit_cast<Stance>(x);
}

Hand Hang(float forward, float out, float bend, float dip) {
  const float f = glm::radians(forward), b = glm::radians(bend), o = glm::radians(out);
  const auto to = [&](float angle) {  // down, then swung ahead, then lifted sideways
    const vec3 v(0, -std::cos(angle), std::sin(angle));
    return vec3(-v.y * std::sin(o), v.y * std::cos(o), v.z);
  };
  const vec3 upper = to(f), lower = to(f + b);
  Hand hand;
  hand.at = upper * 0.26f + lower * 0.24f;
  hand.elbow = vec3(0.35f, 0, 0) - to(f + b / 2 + PI / 2);
  const float d = glm::radians(dip);
  const vec3 ahead = to(f + b + PI / 2);
  // A blade also points outwards, so that it can be seen from behind the figure.
  hand.along = ahead * std::cos(d) + lower * std::sin(d) + vec3(0.75f, 0, 0);
  hand.strike = lower * std::cos(d) - ahead * std::sin(d);
  return hand;
}

Stance At(const std::vector<Key>& keys, float time, bool loop) {
  const float length = keys.back().time;
  if (loop) time = time - std::floor(time / length) * length;
  time = std::clamp(time, 0.f, length);
  size_t i = 0;
  while (i + 2 < keys.size() && keys[i + 1].time < time) i++;
  const int n = int(keys.size());
  const auto value = [&](int k) { return std::bit_cast<Numbers>(keys[k].stance); };
  const auto [t0, t1] = std::pair(keys[i].time, keys[i + 1].time);
  const Numbers a = value(int(i)), b = value(int(i) + 1);
  // The neighbours; a loop's last key is its first one.
  const bool first = i == 0, last = int(i) + 2 == n;
  const Numbers before = first ? (loop ? value(n - 2) : a) : value(int(i) - 1),
                after = last ? (loop ? value(1) : b) : value(int(i) + 2);
  const float tb = first ? (loop ? keys[n - 2].time - length : t0 - 0.1f) : keys[i - 1].time;
  const float ta = last ? (loop ? keys[1].time + length : t1 + 0.1f) : keys[i + 2].time;
  const float h = t1 - t0, t = (time - t0) / h;
  Numbers out;
  // Numbers never go beyond their keys: where they turn back, they slow down.
  const auto slope = [](float left, float right) {
    return left * right <= 0
               ? 0.f
               : 3 * left * right /
                     (std::max(std::abs(left), std::abs(right)) + 2 * std::min(std::abs(left), std::abs(right))) *
                     (left < 0 ? -1.f : 1.f);
  };
  for (size_t k = 0; k < out.size(); k++) {
    const float d = (b[k] - a[k]) / h;
    float m0 = slope((a[k] - before[k]) / (t0 - tb), d), m1 = slope(d, (after[k] - b[k]) / (ta - t1));
    if (!loop && first) m0 = 0;
    if (!loop && last) m1 = 0;
    const float t2 = t * t, t3 = t2 * t;
    out[k] = (2 * t3 - 3 * t2 + 1) * a[k] + (t3 - 2 * t2 + t) * h * m0 + (3 * t2 - 2 * t3) * b[k] + (t3 - t2) * h * m1;
  }
  return std::bit_cast<Stance>(out);
}

Clip Record(const std::string& name, float length, bool loop, const std::function<Stance(float)>& at) {
  Clip clip{name, {}, loop};
  const int count = int(std::lround(length * FRAMES_PER_SECOND));
  for (int i = 0; i <= count; i++) {
    Pose pose = Solve(at(loop && i == count ? 0 : length * float(i) / float(count)));
    // Each quaternion gets the sign nearer to the one before, so that the game may interpolate its four numbers.
    if (i)
      for (size_t b = 0; b < pose.size(); b++)
        if (glm::dot(pose[b].turn, clip.frames.back()[b].turn) < 0) pose[b].turn = -pose[b].turn;
    clip.frames.push_back(pose);
  }
  return clip;
}

Clip Play(const std::string& name, const std::vector<Key>& keys, bool loop, float hit, float drag) {
  const float length = keys.back().time;
  Clip clip = Record(name, length, loop, [&](float t) {
    Stance s = At(keys, t, loop);
    const Stance late =
        At(keys, loop ? t - drag : std::max(0.f, t - drag * (t < length - drag ? 1.f : (length - t) / drag)), loop);
    s.left = late.left, s.right = late.right, s.head = late.head;
    return s;
  });
  if (hit >= 0) clip.hitTime = hit / length;
  return clip;
}
}  // namespace art
