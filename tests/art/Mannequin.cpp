#include "tests/art/Mannequin.h"

#include <stb_image_write.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "engine/data/Json.h"

using namespace engine;

namespace {
const std::string ASSETS = std::string(KALVORA_SOURCE_DIR) + "/assets/";

std::string Read(const std::string& file) {
  std::ifstream in(ASSETS + file, std::ios::binary);
  if (!in) throw std::runtime_error("no " + file);
  return {std::istreambuf_iterator<char>(in), {}};
}

const ModelFile& Model(const std::string& name) {
  static std::map<std::string, ModelFile> read;
  if (const auto found = read.find(name); found != read.end()) return found->second;
  const std::string bytes = Read("art/models/" + name + ".glb");
  auto model = ReadModelFile({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
  if (!model) throw std::runtime_error(name + ": " + model.error());
  return read.emplace(name, std::move(*model)).first->second;
}

// Finds a bone or socket. Meshes can have the same name.
int32_t Bone(const ModelFile& model, const std::string& name) {
  for (size_t i = 0; i < model.nodes.size(); ++i)
    if (model.nodes[i].mesh < 0 && model.nodes[i].name == name) return static_cast<int32_t>(i);
  return -1;
}

// The value of a track at this time, between its two keys.
Vector4 Value(const ModelTrack& track, float seconds) {
  const auto next = std::ranges::upper_bound(track.times, seconds);
  if (next == track.times.begin()) return track.values.front();
  if (next == track.times.end()) return track.values.back();
  const auto i = static_cast<size_t>(next - track.times.begin());
  const Vector4 &a = track.values[i - 1], &b = track.values[i];
  const float t = track.stepped ? 0 : (seconds - track.times[i - 1]) / (track.times[i] - track.times[i - 1]);
  return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t, a.z + (b.z - a.z) * t, a.w + (b.w - a.w) * t};
}
}  // namespace

// ---------------------------------------------------------------- what is seen
Sight::Sight(const Vector3& from, const Vector3& middle) : back(from.Normalized()), middle(middle) {
  right = Cross(back, Vector3::Up()).Normalized();
  up = Cross(right, back);
}
Vector3 Sight::Place(const Vector3& point) const {
  const Vector3 p = point - middle;
  return {SIZE / 2.f + Dot(p, right) * SCALE, SIZE / 2.f - Dot(p, up) * SCALE, Dot(p, back)};
}
void Sight::Draw(const Vector3& a, const Vector3& b, const Vector3& c, uint32_t rgba) {
  const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
  if (area == 0) return;
  float* depth = area > 0 ? nearest.data() : inside.data();
  const int top = std::max(0, static_cast<int>(std::ceil(std::min({a.y, b.y, c.y}) - 0.5f))),
            low = std::min(SIZE - 1, static_cast<int>(std::floor(std::max({a.y, b.y, c.y}) - 0.5f)));
  const float step[3] = {(b.y - c.y) / area, (c.y - a.y) / area, (a.y - b.y) / area};
  for (int y = top; y <= low; ++y) {
    const float py = static_cast<float>(y) + 0.5f;
    // From where to where this row of pixels is inside the triangle.
    float from = 0, to = SIZE;
    const float u0 = ((b.x) * (c.y - py) - (b.y - py) * (c.x)) / area,
                v0 = ((c.x) * (a.y - py) - (c.y - py) * (a.x)) / area;
    const float start[3] = {u0, v0, 1 - u0 - v0};
    for (int i = 0; i < 3; ++i)
      if (step[i] > 0) from = std::max(from, -start[i] / step[i]);
      else if (step[i] < 0) to = std::min(to, -start[i] / step[i]);
      else if (start[i] < 0) to = -1;
    const float z = start[0] * a.z + start[1] * b.z + start[2] * c.z,
                slope = step[0] * a.z + step[1] * b.z + step[2] * c.z;
    const int first = static_cast<int>(std::ceil(from - 0.5f)),
              last = std::min(SIZE - 1, static_cast<int>(std::floor(to - 0.5f)));
    float here = z + slope * (static_cast<float>(first) + 0.5f);
    for (int pixel = y * SIZE + first; pixel <= y * SIZE + last; ++pixel, here += slope) {
      if (here <= depth[pixel]) continue;
      depth[pixel] = here;
      if (area > 0) color[static_cast<size_t>(pixel)] = rgba;
    }
  }
}
float Sight::Hollow() {
  constexpr float DEEP = 0.06f;  // closer surfaces count as solid
  float area = 0;
  for (size_t i = 0; i < nearest.size(); ++i)
    if (inside[i] > nearest[i] + DEEP) color[i] = LOUD, area += 1 / (SCALE * SCALE);
  return area;
}
bool Sight::Sees(const Vector3& point) const {
  constexpr float TOLERANCE = 0.006f;
  const Vector3 p = Place(point);
  const int x = static_cast<int>(p.x), y = static_cast<int>(p.y);
  if (x < 1 || y < 1 || x >= SIZE - 1 || y >= SIZE - 1) return false;
  for (const int pixel : {0, -1, 1, -SIZE, SIZE})  // a point seen only through a seam doesn't count
    if (nearest[static_cast<size_t>(y * SIZE + x + pixel)] > p.z + TOLERANCE) return false;
  return true;
}
void Sight::Mark(const Vector3& point) {
  const Vector3 p = Place(point);
  color[static_cast<size_t>(static_cast<int>(p.y) * SIZE + static_cast<int>(p.x))] = LOUD;
}
void Sight::Save(const std::string& file) const { stbi_write_png(file.c_str(), SIZE, SIZE, 4, color.data(), SIZE * 4); }

// ---------------------------------------------------------------- the figure
Mannequin::Mannequin(const std::string& figure) : figure_(Model(figure)) {
  for (const ModelNode& node : figure_.nodes)
    if (node.skin >= 0) Add(figure_, node.name, node.name);
  Stand(*Clip("idle"), 0);
}

void Mannequin::Add(const ModelFile& model, const std::string& part, const std::string& name) {
  const ModelNode& node =
      *std::ranges::find_if(model.nodes, [&](const ModelNode& n) { return n.skin >= 0 && n.name == part; });
  const ModelSkin& skin = model.skins.at(static_cast<size_t>(node.skin));
  Part added{name, &model.meshes[static_cast<size_t>(node.mesh)], {}, skin.inverseBind};
  for (const int32_t joint : skin.joints)
    added.bones.push_back(Bone(figure_, model.nodes[static_cast<size_t>(joint)].name));
  parts_.push_back(std::move(added));
}

void Mannequin::Wear(const std::string& equipment) {
  std::string error;
  const Json piece = Json::Parse(Read("equipment/" + equipment + ".json"), error);
  for (const Json& hidden : *piece.Find("Garment")->Find("hides")->AsArray())
    std::erase_if(parts_, [&](const Part& part) { return part.name == *hidden.AsText(); });
  const std::string mesh = *piece.Find("SkinnedMeshRenderer")->Find("mesh")->AsText();  // art/models/FILE#PART
  const size_t file = mesh.rfind('/') + 1, part = mesh.find('#');
  Add(Model(mesh.substr(file, part - file)), mesh.substr(part + 1), equipment);
}

void Mannequin::Hold(const std::string& model, const std::string& socket) {
  const ModelFile& held = Model(model);
  if (!held.skins.empty()) Add(held, held.meshes[0].name, model);
  else parts_.push_back({model, &held.meshes[0], {}, {}, Bone(figure_, socket)});
}

void Mannequin::Stand(const ModelClip& clip, float seconds) {
  std::vector<ModelNode> pose = figure_.nodes;
  const ModelFile& clips = Model("humanoid_animations");
  for (const ModelTrack& track : clip.tracks) {
    const int32_t bone = Bone(figure_, clips.nodes[static_cast<size_t>(track.node)].name);
    if (bone < 0) continue;
    ModelNode& node = pose[static_cast<size_t>(bone)];
    const Vector4 v = Value(track, seconds);
    if (track.target == ModelTrack::Target::Rotation) node.rotation = Quaternion{v.x, v.y, v.z, v.w}.Normalized();
    else (track.target == ModelTrack::Target::Position ? node.position : node.scale) = {v.x, v.y, v.z};
  }
  bones_.clear();
  for (const ModelNode& node : pose) {
    const Matrix4x4 local = Matrix4x4::TRS(node.position, node.rotation, node.scale);
    bones_.push_back(node.parent < 0 ? local : bones_[static_cast<size_t>(node.parent)] * local);
  }
  for (Part& part : parts_) {
    part.points.resize(part.mesh->positions.size());
    std::vector<Matrix4x4> joints;
    for (size_t i = 0; i < part.bones.size(); ++i)
      joints.push_back(bones_[static_cast<size_t>(part.bones[i])] * part.bindings[i]);
    for (size_t i = 0; i < part.points.size(); ++i) {
      const Vector3& at = part.mesh->positions[i];
      if (joints.empty()) {
        part.points[i] = bones_[static_cast<size_t>(part.socket)].MultiplyPoint3x4(at);
        continue;
      }
      const auto& bones = part.mesh->joints[i];
      const auto& shares = part.mesh->weights[i];
      part.points[i] = joints[bones[0]].MultiplyPoint3x4(at) * shares[0];
      if (shares[1] > 0) part.points[i] += joints[bones[1]].MultiplyPoint3x4(at) * shares[1];
    }
  }
}

Sight Mannequin::LookFrom(const Vector3& direction) const {
  Sight sight(direction, At("hips"));
  std::vector<Vector3> seen;
  for (const Part& part : parts_) {
    seen.clear();
    for (const Vector3& point : part.points) seen.push_back(sight.Place(point));
    const uint32_t* corner = part.mesh->indices.data();
    for (size_t i = 0; i < part.mesh->indices.size(); i += 3, corner += 3) {
      const Color& c = part.mesh->colors[*corner];
      const uint32_t rgba = 0xFF000000 | static_cast<uint32_t>(c.b * 255) << 16 |
                            static_cast<uint32_t>(c.g * 255) << 8 | static_cast<uint32_t>(c.r * 255);
      sight.Draw(seen[corner[0]], seen[corner[1]], seen[corner[2]], rgba);
    }
  }
  return sight;
}

Vector3 Mannequin::At(const std::string& bone) const {
  return bones_.at(static_cast<size_t>(Bone(figure_, bone))).MultiplyPoint3x4({});
}
const std::vector<ModelClip>& Mannequin::Clips() { return Model("humanoid_animations").clips; }
const ModelClip* Mannequin::Clip(const std::string& name) { return Model("humanoid_animations").FindClip(name); }
