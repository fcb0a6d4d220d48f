// A finished model with its skeleton, meshes and clips. It can be written as a .glb file or drawn by Draw.h.
#pragma once
#include <filesystem>
#include <string>

#include "Mesh.h"

namespace art {
// A bone, or a socket: a place on a bone where something can be fastened.
struct Bone {
  std::string name;
  int parent = -1;
  vec3 at{0};  // from its parent
  quat turn{1, 0, 0, 0};
  float scale = 1;
  bool socket = false;
  bool idle = false;  // most clips leave it where it rests
};
using Skeleton = std::vector<Bone>;
int Find(const Skeleton& skeleton, const std::string& name);

struct Local {
  vec3 at{0};
  quat turn{1, 0, 0, 0};
  vec3 scale{1};
};
using Pose = std::vector<Local>;  // one for each bone
Pose Rest(const Skeleton& skeleton);
std::vector<mat4> Matrices(const Skeleton& skeleton, const Pose& pose);  // of the bones, in the model

constexpr float FRAMES_PER_SECOND = 30;

struct Clip {
  std::string name;
  std::vector<Pose> frames;  // the last one of a loop equals its first
  bool loop = false;
  float speed = 0;     // metres a second that the feet walk; 0 where they don't
  float hitTime = -1;  // when a blow lands or a thing leaves the hand, as a part (0..1) of the length; below 0: never
  float Length() const { return float(frames.size() - 1) / FRAMES_PER_SECOND; }
};

// Frames from a function of time (0..1); the last frame of a loop is its first.
Clip Film(const std::string& name, float length, bool loop, const std::function<Pose(float)>& at, float hit = -1,
          float speed = 0);
inline float Eased(float t) { return t * t * (3 - 2 * t); }
float Along(std::initializer_list<vec2> marks, float t);  // eased numbers along a line of marks {time, value}

struct Part {
  std::string name;
  Mesh mesh;
  int bone = -1;  // a stiff part that hangs on this bone; −1 for one that the skeleton bends, or that has none
};

struct Model {
  Skeleton skeleton;
  std::vector<Part> parts;
  std::vector<Clip> clips;
  float sway = 0;  // how far the wind bends it, for each metre of height
  int Triangles() const;
};

void WriteGlb(const Model& model, const std::filesystem::path& file);
Surface Posed(const Model& model, const Pose& pose);  // everything in one surface, as it stands in that pose
}  // namespace art
