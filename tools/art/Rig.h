// Poses a human figure by the places of its hands and feet and the lean of its body; the joints follow. Values are
// degrees and metres. For hands and feet, x points outwards on both sides, so that the same numbers work for both.
#pragma once
#include "Humanoid.h"

namespace art {
struct Hand {
  vec3 at{0.10f, -0.46f, 0.04f};  // the wrist, from the shoulder, in the chest's directions
  vec3 elbow{0.5f, -0.1f, -1};    // where the elbow points
  vec3 along{0, -0.35f, 1};       // where a held blade points
  vec3 strike{0.1f, -1, -0.3f};   // where the knuckles point
};
struct Foot {
  vec3 at{0};      // of the sole, from where it rests; in the model
  float roll = 0;  // above 0 the heel is up and the ball stays, below 0 the toes are up and the heel stays
  float yaw = 8;   // toes outwards
  float knee = 0;  // knee outwards
};
struct Stance {
  vec3 hips{0};      // from their rest place
  vec3 hipsTurn{0};  // lean forward, turn to the left, tilt to the left; so for all turns
  vec3 spine{0};     // beyond the hips
  vec3 head{0};
  float gaze = 0.8f;  // 1 keeps the head level and ahead whatever the body does
  float hold = 0;     // 1: the left hand is on what the right one holds ...
  float grip = 0;     // ... this far along it
  Hand left, right;
  Foot leftFoot, rightFoot;
};

Pose Solve(const Stance& stance);
Stance Between(const Stance& a, const Stance& b, float t);

// An arm that hangs and swings: degrees forward, outward, bent at the elbow, and how far a held blade dips.
Hand Hang(float forward, float out, float bend, float dip = 30);

struct Key {
  float time;  // seconds
  Stance stance;
};
// Moves smoothly through all keys, without going beyond any. The hands follow the body by `drag` seconds.
Stance At(const std::vector<Key>& keys, float time, bool loop);
Clip Play(const std::string& name, const std::vector<Key>& keys, bool loop = false, float hit = -1, float drag = 0.02f);
Clip Record(const std::string& name, float length, bool loop, const std::function<Stance(float)>& at);  // at(seconds)
}  // namespace art
