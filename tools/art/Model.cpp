/*
 * Turns a model of bones, meshes and clips into a binary glTF file, or into one surface standing
 * in a given pose. Both ways go through Matrices(), which chains each bone's local placing onto
 * its parent's, so a parent has to come before its children in the skeleton. For a file, a
 * GlbWriter gathers raw bytes and the JSON that describes them. WriteGlb() lays down the bones as
 * the first nodes, then parts, skin and clips, and WriteClip() relies on a bone's number being its
 * node's number. Save() comes last, because it fixes the lengths.
 */
#include "Model.h"

#include <algorithm>
#include <fstream>
#include <glm/gtc/matrix_transform.hpp>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace art {
using json = nlohmann::ordered_json;

// Searches from the front, so the first of two bones with the same name wins. A missing name
// throws instead of giving -1, which elsewhere means no parent or no bone.
int Find(const Skeleton& skeleton, const std::string& name) {
  for (size_t i = 0; i < skeleton.size(); i++)
    if (skeleton[i].name == name) return int(i);
  throw std::runtime_error("no bone named " + name);
}
Pose Rest(const Skeleton& skeleton) {
  Pose pose;
  for (const Bone& b : skeleton) pose.push_back({b.at, b.turn, vec3(b.scale)});
  return pose;
}
std::vector<mat4> Matrices(const Skeleton& skeleton, const Pose& pose) {
  std::vector<mat4> all;
  for (size_t i = 0; i < skeleton.size(); i++) {
    // Read from the right: a point is scaled, then turned, then moved, and the parent's matrix
    // acts after that. With no turns or scales, a bone 1 up from a parent that stands 2 up ends 3
    // up.
    const mat4 m =
        glm::translate(mat4(1), pose[i].at) * glm::mat4_cast(pose[i].turn) * glm::scale(mat4(1), pose[i].scale);
    all.push_back(skeleton[i].parent < 0 ? m : all[skeleton[i].parent] * m);
  }
  return all;
}
int Model::Triangles() const {
  size_t n = 0;
  for (const Part& p : parts) n += p.mesh.faces.size();
  return int(n);
}

Clip Film(const std::string& name, float length, bool loop, const std::function<Pose(float)>& at, float hit,
          float speed) {
  Clip clip{name, {}, loop, speed, hit};
  // This counts steps, so there is one frame more: 0.5 s gives 15 steps and 16 frames. A loop asks
  // at() for 0 again instead of 1, so the seam closes exactly even where at(1) would differ by a
  // rounding.
  const int count = int(std::lround(length * FRAMES_PER_SECOND));
  for (int i = 0; i <= count; i++) clip.frames.push_back(at(loop && i == count ? 0 : float(i) / float(count)));
  return clip;
}
float Along(std::initializer_list<vec2> marks, float t) {
  // Needs at least two marks, in order of time. The walk stops at the last pair, and the clamp
  // holds the end values outside the marks. With {0, 0}, {0.5, 10}, {1, 0} and t = 0.625 it takes
  // the second pair, a quarter of the way, eased to 0.156, and answers about 8.44.
  const vec2* a = marks.begin();
  while (a + 2 < marks.end() && a[1].x < t) a++;
  return glm::mix(a[0].y, a[1].y, Eased(glm::clamp((t - a[0].x) / (a[1].x - a[0].x), 0.f, 1.f)));
}

Surface Posed(const Model& model, const Pose& pose) {
  const auto now = Matrices(model.skeleton, pose), rest = Matrices(model.skeleton, Rest(model.skeleton));
  std::vector<mat4> bend;
  // Takes a point from where it rests in the model into the bone's own space, and from there to
  // where the bone is now. In the rest pose this comes to the identity, so nothing moves.
  for (size_t i = 0; i < now.size(); i++) bend.push_back(now[i] * glm::inverse(rest[i]));
  Surface all;
  for (const Part& part : model.parts) {
    const Surface s = Finish(part.mesh);
    const auto first = all.corners.size();
    for (Corner c : s.corners) {
      mat4 m(1);
      // Corners of a stiff part are given in its bone's space, so they need no inverse. Bent parts
      // are given in the model's space and blend two bones; without a skeleton the identity stays.
      if (part.bone >= 0) m = now[part.bone];
      else if (!bend.empty()) m = bend[c.skin.bone] * (1 - c.skin.share) + bend[c.skin.other] * c.skin.share;
      c.at = vec3(m * vec4(c.at, 1));
      c.normal = glm::normalize(glm::mat3(m) * c.normal);
      all.corners.push_back(c);
    }
    // Each part counts its corners from 0, so they are shifted past those already there. The
    // result is 16 bits wide, which limits all parts together to 65536 corners.
    for (auto i : s.indices) all.indices.push_back(static_cast<unsigned short>(first + i));
  }
  return all;
}

// ---------------------------------------------------------------- glTF binary
namespace {
class GlbWriter {
 public:
  json root{{"asset", {{"version", "2.0"}, {"generator", "kalvora_art"}}}};

  // Stores values and answers the number of their accessor.
  template <class T>
  int Store(const std::vector<T>& values, int component, const char* type, bool normalized = false, int target = 0,
            json limits = nullptr) {
    while (bytes.size() % 4) bytes.push_back(0);
    // The padding before this makes the offset a multiple of four, as glTF wants for floats and
    // vertex data: after 6 bytes of indices the next view starts at 8.
    json view{{"buffer", 0}, {"byteOffset", bytes.size()}, {"byteLength", values.size() * sizeof(T)}};
    if (target) view["target"] = target;
    const auto* data = reinterpret_cast<const char*>(values.data());
    bytes.insert(bytes.end(), data, data + values.size() * sizeof(T));
    // The new view is not in the list yet, so the present size is the number it is about to get.
    // Pushing it first would put this off by one.
    json accessor{{"bufferView", root["bufferViews"].size()},
                  {"componentType", component},
                  {"count", values.size()},
                  {"type", type}};
    if (normalized) accessor["normalized"] = true;
    if (!limits.is_null()) accessor.update(limits);
    root["bufferViews"].push_back(view);
    root["accessors"].push_back(accessor);
    return int(root["accessors"].size()) - 1;
  }

  void Save(const std::filesystem::path& file) {
    while (bytes.size() % 4) bytes.push_back(0);
    // The length can be set only now, after the last Store() and the padding, and it must be in
    // root before the JSON is dumped.
    root["buffers"] = {{{"byteLength", bytes.size()}}};
    std::string text = root.dump();
    while (text.size() % 4) text += ' ';
    std::ofstream out(file, std::ios::binary);
    const auto word = [&](size_t n) {
      const auto v = static_cast<uint32_t>(n);
      out.write(reinterpret_cast<const char*>(&v), 4);
    };
    // The total counts the file header (12), a header for each of the two chunks (8) and both
    // padded chunks: 100 bytes of text and 40 of data give 168.
    word(0x46546C67), word(2), word(12 + 8 + text.size() + 8 + bytes.size());
    word(text.size()), word(0x4E4F534A), out << text;
    word(bytes.size()), word(0x004E4942), out.write(bytes.data(), std::streamsize(bytes.size()));
    if (!out) throw std::runtime_error("cannot write " + file.string());
  }

 private:
  std::vector<char> bytes;
};

constexpr int BYTE = 5121, SHORT = 5123, FLOAT = 5126, VERTICES = 34962, INDICES = 34963;
using Bytes = std::array<uint8_t, 4>;
json List(vec3 v) { return {v.x, v.y, v.z}; }
json List(quat q) { return {q.x, q.y, q.z, q.w}; }

json WriteMesh(GlbWriter& glb, const Part& part, const std::vector<int>& jointOf) {
  const Surface s = Finish(part.mesh);
  std::vector<vec3> at, normal;
  std::vector<Bytes> color, joints, weights;
  vec3 low(1e9f), high(-1e9f);
  for (const Corner& c : s.corners) {
    at.push_back(c.at), normal.push_back(c.normal);
    low = glm::min(low, c.at), high = glm::max(high, c.at);
    const vec4 b = glm::round(c.color * 255.f);
    color.push_back({uint8_t(b.x), uint8_t(b.y), uint8_t(b.z), uint8_t(b.w)});
    // The second weight is the rounded share and the first is what remains of 255, so the two sum
    // to exactly one: a share of 0.25 gives 64 and 191.
    const auto share = uint8_t(std::lround(c.skin.share * 255));
    if (!jointOf.empty()) {
      // A joint without weight is written as 0. Joint numbers must fit a byte, and a corner must
      // not follow a socket, whose entry in jointOf is -1.
      joints.push_back({uint8_t(jointOf[c.skin.bone]), uint8_t(share ? jointOf[c.skin.other] : 0), 0, 0});
      weights.push_back({uint8_t(255 - share), share, 0, 0});
    }
  }
  json attributes{
      {"POSITION", glb.Store(at, FLOAT, "VEC3", false, VERTICES, {{"min", List(low)}, {"max", List(high)}})},
      {"NORMAL", glb.Store(normal, FLOAT, "VEC3", false, VERTICES)},
      {"COLOR_0", glb.Store(color, BYTE, "VEC4", true, VERTICES)}};
  if (!joints.empty()) {
    attributes["JOINTS_0"] = glb.Store(joints, BYTE, "VEC4", false, VERTICES);
    attributes["WEIGHTS_0"] = glb.Store(weights, BYTE, "VEC4", true, VERTICES);
  }
  return {{"name", part.name},
          {"primitives",
           {{{"attributes", attributes},
             {"indices", glb.Store(s.indices, SHORT, "SCALAR", false, INDICES)},
             {"material", 0}}}}};
}

void WriteClip(GlbWriter& glb, const Skeleton& skeleton, const Clip& clip) {
  std::vector<float> times;
  for (size_t i = 0; i < clip.frames.size(); i++) times.push_back(float(i) / FRAMES_PER_SECOND);
  const auto input = [&](const std::vector<float>& t) {
    return glb.Store(t, FLOAT, "SCALAR", false, 0, {{"min", {t.front()}}, {"max", {t.back()}}});
  };
  // All channels of the clip share these two time lists: one entry for each frame, or just the
  // first and last for a channel that holds still.
  const int all = input(times), ends = input({times.front(), times.back()});
  json channels = json::array(), samplers = json::array();
  const auto write = [&](size_t bone, const char* path, const char* type, auto pick, bool always) {
    using T = decltype(pick(Local{}));
    std::vector<T> values;
    float moved = 0;
    for (const Pose& pose : clip.frames) {
      values.push_back(pick(pose[bone]));
      // Movement is measured against the first frame, not the rest pose. A bone held away from
      // rest therefore counts as still, and the caller's always flag decides whether its two keys
      // are written.
      for (int i = 0; i < values[0].length(); i++) moved = std::max(moved, std::abs(values.back()[i] - values[0][i]));
    }
    const bool still = moved < 1e-4f;
    if (still && !always) return;
    if (still) values = {values[0], values[0]};
    samplers.push_back({{"input", still ? ends : all}, {"output", glb.Store(values, FLOAT, type)}});
    channels.push_back({{"sampler", samplers.size() - 1}, {"target", {{"node", bone}, {"path", path}}}});
  };
  const Pose rest = Rest(skeleton);
  for (size_t b = 0; b < skeleton.size(); b++) {
    if (skeleton[b].socket || skeleton[b].parent < 0) continue;  // the root is the game's to move
    // Every clip turns every bone, so that fading between two clips leaves nothing of a third.
    write(
        b, "rotation", "VEC4", [](const Local& l) { return vec4(l.turn.x, l.turn.y, l.turn.z, l.turn.w); },
        !skeleton[b].idle);
    write(b, "translation", "VEC3", [](const Local& l) { return l.at; }, clip.frames[0][b].at != rest[b].at);
    write(b, "scale", "VEC3", [](const Local& l) { return l.scale; }, clip.frames[0][b].scale != rest[b].scale);
  }
  json extras{{"loop", clip.loop}};
  if (clip.speed > 0) extras["speed"] = std::round(clip.speed * 1000) / 1000;
  if (clip.hitTime >= 0) extras["hitTime"] = std::round(clip.hitTime * 1000) / 1000;
  glb.root["animations"].push_back(
      {{"name", clip.name}, {"channels", channels}, {"samplers", samplers}, {"extras", extras}});
}
}  // namespace

void WriteGlb(const Model& model, const std::filesystem::path& file) {
  GlbWriter glb;
  json& root = glb.root;
  root["scene"] = 0;
  json top = json::array(), nodes = json::array();
  std::vector<int> jointOf;
  json joints = json::array();
  std::vector<mat4> inverse;
  const auto rest = Matrices(model.skeleton, Rest(model.skeleton));
  for (size_t i = 0; i < model.skeleton.size(); i++) {
    const Bone& b = model.skeleton[i];
    json node{{"name", b.name}};
    if (b.at != vec3(0)) node["translation"] = List(b.at);
    if (b.turn != quat(1, 0, 0, 0)) node["rotation"] = List(b.turn);
    if (b.scale != 1) node["scale"] = List(vec3(b.scale));
    // Sockets become nodes but not joints, so joint numbers can run behind bone numbers: for a
    // bone, a socket and a bone, jointOf is 0, -1, 1. joints and inverse grow together, as the
    // skin pairs them by position.
    jointOf.push_back(b.socket ? -1 : int(joints.size()));
    if (!b.socket) joints.push_back(i), inverse.push_back(glm::inverse(rest[i]));
    nodes.push_back(node);
    if (b.parent < 0) top.push_back(i);
    else nodes[b.parent]["children"].push_back(i);
  }
  bool skinned = false;
  for (const Part& part : model.parts) {
    const bool bends = !model.skeleton.empty() && part.bone < 0;
    const json mesh = WriteMesh(glb, part, bends ? jointOf : std::vector<int>{});
    root["meshes"].push_back(mesh);
    json node{{"name", part.name}, {"mesh", root["meshes"].size() - 1}};
    if (bends) node["skin"] = 0;
    skinned |= bends;
    // The part's node is pushed just below, so nodes.size() is already its number.
    if (part.bone >= 0) nodes[part.bone]["children"].push_back(nodes.size());
    else top.push_back(nodes.size());
    nodes.push_back(node);
  }
  if (!model.parts.empty()) {
    root["materials"] = {{{"name", "art"}, {"pbrMetallicRoughness", {{"metallicFactor", 0}, {"roughnessFactor", 1}}}}};
    if (model.sway > 0) root["materials"][0]["extras"]["sway"] = std::round(model.sway * 1000) / 1000;
  }
  if (skinned)
    root["skins"] = {{{"joints", joints}, {"skeleton", 0}, {"inverseBindMatrices", glb.Store(inverse, FLOAT, "MAT4")}}};
  for (const Clip& clip : model.clips) WriteClip(glb, model.skeleton, clip);
  root["scenes"] = {{{"nodes", top}}};
  root["nodes"] = nodes;
  glb.Save(file);
}
}  // namespace art
