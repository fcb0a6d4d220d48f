// Finishes a mesh for drawing: smooth normals where the shape is round, and soft shade in its corners.
#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "Mesh.h"

namespace art {
namespace {
using Place = std::tuple<int, int, int>;  // points within half a millimetre are one
Place PlaceOf(vec3 p) {
  const vec3 q = glm::round(p * 2000.f);
  return {int(q.x), int(q.y), int(q.z)};
}

// The normal of each corner of each face.
std::vector<std::array<vec3, 3>> Normals(const Mesh& mesh) {
  std::vector<vec3> flat(mesh.faces.size());
  std::map<Place, std::vector<int>> around;
  for (size_t i = 0; i < mesh.faces.size(); i++) {
    const auto& p = mesh.faces[i].point;
    const vec3 a = mesh.points[p[0]].at, b = mesh.points[p[1]].at, c = mesh.points[p[2]].at;
    flat[i] = glm::cross(b - a, c - a);
    for (int k : p) around[PlaceOf(mesh.points[k].at)].push_back(int(i));
  }
  const auto unit = [](vec3 v) { return glm::length(v) > 1e-12f ? glm::normalize(v) : vec3(0, 1, 0); };
  std::vector<std::array<vec3, 3>> normals(mesh.faces.size());
  for (size_t i = 0; i < mesh.faces.size(); i++)
    for (int k = 0; k < 3; k++) {
      if (mesh.faces[i].crease == AS_GROUND) {
        normals[i][k] = {0, 1, 0};
        continue;
      }
      vec3 sum{0};
      for (int n : around[PlaceOf(mesh.points[mesh.faces[i].point[k]].at)]) {
        const float crease = std::min(mesh.faces[i].crease, mesh.faces[n].crease);
        if (n == int(i) || glm::dot(unit(flat[i]), unit(flat[n])) > std::cos(glm::radians(crease))) sum += flat[n];
      }
      normals[i][k] = unit(sum);
    }
  return normals;
}
}  // namespace

Surface Finish(const Mesh& mesh) {
  Surface surface;
  const auto normals = Normals(mesh);
  std::map<std::array<int, 13>, int> known;
  for (size_t i = 0; i < mesh.faces.size(); i++)
    for (int k = 0; k < 3; k++) {
      const auto& point = mesh.points[mesh.faces[i].point[k]];
      const Corner corner{point.at, normals[i][k], glm::clamp(mesh.faces[i].color[k], Color(0), Color(1)), point.skin};
      const auto [x, y, z] = PlaceOf(corner.at);
      const vec3 n = glm::round(corner.normal * 60.f);
      const vec4 c = glm::round(corner.color * 255.f);
      const auto [it, fresh] =
          known.try_emplace({x, y, z, int(n.x), int(n.y), int(n.z), int(c.x), int(c.y), int(c.z), int(c.w),
                             point.skin.bone, point.skin.other, int(point.skin.share * 255)},
                            int(surface.corners.size()));
      if (fresh) surface.corners.push_back(corner);
      surface.indices.push_back(static_cast<unsigned short>(it->second));
    }
  return surface;
}

namespace {
// Finds out whether something stands in front of a point.
class Walls {
 public:
  Walls(const std::vector<Mesh*>& meshes, bool ground) : ground(ground) {
    for (const Mesh* mesh : meshes)
      for (const auto& f : mesh->faces) {
        const vec3 a = mesh->points[f.point[0]].at;
        walls.push_back({a, mesh->points[f.point[1]].at - a, mesh->points[f.point[2]].at - a});
      }
  }
  bool Hit(vec3 from, vec3 to, float reach) const {
    if (ground && to.y < 0 && from.y / -to.y < reach) return true;
    for (const Wall& w : walls) {
      const vec3 p = glm::cross(to, w.ac);
      const float d = glm::dot(w.ab, p);
      if (std::abs(d) < 1e-9f) continue;
      const vec3 s = from - w.a;
      const float u = glm::dot(s, p) / d;
      if (u < 0 || u > 1) continue;
      const vec3 q = glm::cross(s, w.ab);
      const float v = glm::dot(to, q) / d;
      if (v < 0 || u + v > 1) continue;
      const float t = glm::dot(w.ac, q) / d;
      if (t > 1e-4f && t < reach) return true;
    }
    return false;
  }

 private:
  struct Wall {
    vec3 a, ab, ac;
  };
  std::vector<Wall> walls;
  bool ground;
};

// Directions that are spread evenly over the half of the sky that a surface faces.
template <class Use>
void Sky(vec3 normal, int rays, Use use) {
  const vec3 side =
      glm::normalize(std::abs(normal.y) < 0.9f ? glm::cross(normal, vec3(0, 1, 0)) : glm::cross(normal, vec3(1, 0, 0)));
  const vec3 front = glm::cross(side, normal);
  for (int r = 0; r < rays; r++) {
    const float up = std::sqrt((r + 0.5f) / rays), out = std::sqrt(1 - up * up), a = r * 2.3999632f;
    if (!use(normal * up + (side * std::cos(a) + front * std::sin(a)) * out)) return;
  }
}
}  // namespace

void DropHidden(Mesh& mesh, bool ground) {
  const Walls walls({&mesh}, ground);
  std::erase_if(mesh.faces, [&](const Mesh::Face& f) {
    const vec3 a = mesh.points[f.point[0]].at, b = mesh.points[f.point[1]].at, c = mesh.points[f.point[2]].at;
    const vec3 n = glm::cross(b - a, c - a);
    if (glm::length(n) < 1e-9f) return true;
    const vec3 normal = glm::normalize(n), middle = (a + b + c) / 3.f;
    constexpr int GRID = 7;  // fine enough for narrow gaps
    for (int u = 0; u <= GRID; u++)
      for (int v = 0; u + v <= GRID; v++) {
        const vec3 p = (a * float(u) + b * float(v) + c * float(GRID - u - v)) / float(GRID);
        bool seen = false;
        Sky(normal, 80,
            [&](vec3 to) { return !(seen = !walls.Hit(glm::mix(p, middle, 0.04f) + normal * 0.001f, to, 1e9f)); });
        if (seen) return false;
      }
    return true;
  });
}

void Occlude(std::vector<Mesh*> meshes, Shade shade) {
  const Walls walls(meshes, shade.ground);
  constexpr int RAYS = 48;
  for (Mesh* mesh : meshes) {
    const auto normals = Normals(*mesh);
    std::map<std::array<int, 6>, float> known;
    for (size_t i = 0; i < mesh->faces.size(); i++)
      for (int k = 0; k < 3; k++) {
        const vec3 n = normals[i][k];
        vec3 middle{0};
        for (int p : mesh->faces[i].point) middle += mesh->points[p].at / 3.f;
        const vec3 corner = mesh->points[mesh->faces[i].point[k]].at;
        const auto [x, y, z] = PlaceOf(corner);
        const vec3 nk = glm::round(n * 20.f);
        const auto [it, fresh] = known.try_emplace({x, y, z, int(nk.x), int(nk.y), int(nk.z)}, 0.f);
        if (fresh) {
          // A little off the corner, towards the face: the corner itself may touch a neighbour.
          const vec3 from = glm::mix(corner, middle, 0.12f) + n * 0.006f;
          int dark = 0;
          Sky(n, RAYS, [&](vec3 to) { return dark += walls.Hit(from, to, shade.reach), true; });
          it->second = float(dark) / RAYS;
        }
        Color& c = mesh->faces[i].color[k];
        // Shade is warm and a little violet, never grey.
        const vec3 tone = glm::mix(vec3(1), vec3(0.50f, 0.40f, 0.52f), it->second * shade.strength * c.w);
        c = {vec3(c) * tone, c.w};
      }
  }
}
}  // namespace art
