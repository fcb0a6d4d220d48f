/*
 * Builds triangle meshes from simple shapes and changes them in place. Most shapes become a list
 * of rings for Loft, which stores the points ring by ring and then spans triangles between
 * neighbours; Rock splits a twenty-sided solid instead, and Plate fills its two flat faces itself.
 * Faces hold indices into the points and a colour for each corner, so triangles can share a point
 * and still differ in colour. Functions that move points go through Bend, which leaves the faces
 * alone. The order of a face's corners tells its outer side, so mirroring has to swap two of them.
 */
#include "Mesh.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace art {
Color Rgb(unsigned hex, float lit) {
  return {(hex >> 16 & 255) / 255.f, (hex >> 8 & 255) / 255.f, (hex & 255) / 255.f, lit};
}
Color Mix(Color a, Color b, float t) { return a + (b - a) * t; }

float Noise(unsigned seed, unsigned n) {
  // Unsigned arithmetic wraps, so the result is the same everywhere.
  unsigned h = seed * 0x9E3779B1u ^ (n + 1) * 0x85EBCA6Bu;
  h ^= h >> 15, h *= 0x2C1B3C6Du, h ^= h >> 12, h *= 0x297A2D39u, h ^= h >> 15;
  // Keeps 24 bits, which a float holds exactly, so the result can come close to 1 but never reach
  // it.
  return (h >> 8) / 16777216.f;
}

float Noise(vec3 at, unsigned seed) {
  const vec3 cell = glm::floor(at);
  vec3 t = at - cell;
  // Flattens the blend at both ends of a cell, so no edge shows where cells meet: 0.25 becomes
  // about 0.16, while 0.5 stays.
  t = t * t * (3.f - 2.f * t);
  float sum = 0;
  for (int i = 0; i < 8; i++) {
    const int x = i & 1, y = i >> 1 & 1, z = i >> 2;
    // Each corner of the cell gets its key from whole coordinates, so neighbouring cells agree on
    // the corners they share. The factors are unsigned, which lets negative coordinates wrap.
    const unsigned key = (int(cell.x) + x) * 73856093u ^ (int(cell.y) + y) * 19349663u ^ (int(cell.z) + z) * 83492791u;
    sum += (x ? t.x : 1 - t.x) * (y ? t.y : 1 - t.y) * (z ? t.z : 1 - t.z) * (Noise(seed, key) * 2 - 1);
  }
  return sum;
}

// ---------------------------------------------------------------- building
int Mesh::Add(vec3 at, Skin skin) {
  points.push_back({at, skin});
  return int(points.size()) - 1;
}
void Mesh::Triangle(int a, int b, int c, Color color, float crease) {
  faces.push_back({{a, b, c}, {color, color, color}, crease});
}
void Mesh::Quad(int a, int b, int c, int d, Color color, float crease) {
  Triangle(a, b, c, color, crease);
  Triangle(a, c, d, color, crease);
}
// The new faces still count from 0, so their indices are shifted by the number of points that were
// here before. A mesh can't be joined to itself, because the insert would read from the vector it
// is growing.
Mesh& Mesh::Join(const Mesh& other) {
  const int first = int(points.size());
  points.insert(points.end(), other.points.begin(), other.points.end());
  for (Face face : other.faces) {
    for (int& p : face.point) p += first;
    faces.push_back(face);
  }
  return *this;
}
Mesh& Mesh::Bend(const std::function<vec3(vec3)>& change) {
  for (Point& p : points) p.at = change(p.at);
  return *this;
}
Mesh& Mesh::Move(vec3 by) {
  return Bend([=](vec3 p) { return p + by; });
}
Mesh& Mesh::Scale(vec3 by) {
  Bend([=](vec3 p) { return p * by; });
  // An odd number of negative factors mirrors the mesh and turns it inside out. {-1, 1, 1} needs
  // the flip; {-1, 1, -1} is only a half turn.
  return by.x * by.y * by.z < 0 ? Flip() : *this;
}
Mesh& Mesh::Turn(float degrees, vec3 axis) {
  const quat turn = glm::angleAxis(glm::radians(degrees), glm::normalize(axis));
  return Bend([=](vec3 p) { return turn * p; });
}
Mesh& Mesh::Place(const mat4& m) {
  return Bend([&](vec3 p) { return vec3(m * vec4(p, 1)); });
}
Mesh& Mesh::Paint(const std::function<Color(vec3, Color)>& change) {
  // Runs once for each corner of each face, so a shared point is asked about several times and may
  // get a different colour each time.
  for (Face& f : faces)
    for (int i = 0; i < 3; i++) f.color[i] = change(points[f.point[i]].at, f.color[i]);
  return *this;
}
Mesh& Mesh::Flip() {
  for (Face& f : faces) std::swap(f.point[1], f.point[2]), std::swap(f.color[1], f.color[2]);
  return *this;
}
Mesh& Mesh::Tint(Color color) {
  return Paint([=](vec3, Color c) { return c * color; });
}
Mesh& Mesh::Crease(float degrees) {
  for (Face& f : faces) f.crease = degrees;
  return *this;
}
Mesh& Mesh::Bones(Skin skin) {
  for (Point& p : points) p.skin = skin;
  return *this;
}
Mesh& Mesh::Jitter(float amount, unsigned seed) {
  // Points at one place move together, or the surface would tear.
  return Bend([=](vec3 p) {
    // Rounding to steps of 2 mm gives points that differ only by float error the same noise. One
    // noise cell is 31.7 / 500, about 6 cm wide, so close neighbours move alike.
    const vec3 q = glm::round(p * 500.f) / 31.7f + 0.5f;
    return p + amount * vec3(Noise(q, seed), Noise(q, seed + 1), Noise(q, seed + 2)) * 1.6f;
  });
}

// ---------------------------------------------------------------- shapes
std::vector<vec3> Oval(vec3 center, vec3 side, vec3 front, int corners, float turn, float square) {
  std::vector<vec3> ring;
  for (int i = 0; i < corners; i++) {
    // The first point lies towards `front` and the next ones go on towards `side`. `turn` counts
    // in corners: 0.5 is half a step.
    const float a = (i + turn) * 2 * PI / corners;
    const float s = std::sin(a), c = std::cos(a);
    // Towards a square: push each point out to the box around the oval.
    const float out = 1 + square * (1 / std::max(std::abs(s), std::abs(c)) - 1);
    ring.push_back(center + (side * s + front * c) * out);
  }
  return ring;
}
std::vector<vec3> Flat(vec3 center, float width, float depth, int corners, float turn, float square) {
  return Oval(center, {width, 0, 0}, {0, 0, depth}, corners, turn, square);
}

// Neighbouring rings need equally many points, unless one of them is a single point. A cap can
// only be asked for if there is at least one ring.
Mesh Loft(const std::vector<Ring>& rings, Caps caps, float crease) {
  Mesh mesh;
  std::vector<int> first;
  for (const Ring& ring : rings) {
    // Remembers where each ring starts, so faces can be written as ring start plus corner.
    first.push_back(int(mesh.points.size()));
    for (vec3 p : ring.at) mesh.Add(p, ring.skin);
  }
  // A fan from the first corner, which suits rings without hollows. The lower cap runs the other
  // way round, because it faces against the growth.
  const auto end = [&](size_t i, bool upper) {
    const Ring& ring = rings[i];
    const int n = int(ring.at.size());
    for (int k = 1; k + 1 < n; k++)
      upper ? mesh.Triangle(first[i], first[i] + k, first[i] + k + 1, ring.color, crease)
            : mesh.Triangle(first[i], first[i] + k + 1, first[i] + k, ring.color, crease);
  };
  if (caps & START && rings[0].at.size() > 2) end(0, false);
  for (size_t i = 0; i + 1 < rings.size(); i++) {
    const int n = int(rings[i].at.size()), m = int(rings[i + 1].at.size());
    // A negative `above` means that it was not set, and the ring's own colour goes on.
    const Color low = rings[i].above.x < 0 ? rings[i].color : rings[i].above, high = rings[i + 1].color;
    for (int k = 0; k < std::max(n, m); k++) {
      // The remainder leads the last corner back to the first; for a tip it makes every index the
      // tip itself.
      const int a = first[i] + k % n, b = first[i] + (k + 1) % n;
      const int c = first[i + 1] + (k + 1) % m, d = first[i + 1] + k % m;
      // A ring of one point is a tip.
      if (n == 1) {
        mesh.faces.push_back({{a, c, d}, {low, high, high}, crease});
      } else if (m == 1) {
        mesh.faces.push_back({{a, b, c}, {low, low, high}, crease});
      } else if (k * 2 < std::max(n, m) - 2) {
        mesh.faces.push_back({{a, b, c}, {low, low, high}, crease});
        mesh.faces.push_back({{a, c, d}, {low, high, high}, crease});
      } else {  // the diagonals of both sides mirror each other
        mesh.faces.push_back({{a, b, d}, {low, low, high}, crease});
        mesh.faces.push_back({{b, c, d}, {low, high, high}, crease});
      }
    }
  }
  if (caps & END && rings.back().at.size() > 2) end(rings.size() - 1, true);
  return mesh;
}

Mesh Lathe(const std::vector<Turned>& rings, int corners, Caps caps, float crease, float turn) {
  std::vector<Ring> loft;
  for (const Turned& r : rings) {
    const vec3 at{0, r.y, 0};
    // Radius 0 becomes a single point, which Loft closes with a cone of triangles, so such an end
    // needs no cap.
    loft.push_back({r.radius > 0 ? Flat(at, r.radius, r.radius, corners, turn) : std::vector{at}, r.color});
  }
  return Loft(loft, caps, crease);
}

Mesh Tube(const std::vector<Joint>& joints, int corners, Caps caps, float crease) {
  std::vector<Ring> loft;
  vec3 side{0};
  for (size_t i = 0; i < joints.size(); i++) {
    // The direction at a joint runs from its predecessor to its successor, so a bend is split
    // evenly; at the ends the joint stands in for the missing one. These two points must differ,
    // so a single joint is not enough.
    const vec3 before = joints[i ? i - 1 : 0].at, after = joints[std::min(i + 1, joints.size() - 1)].at;
    const vec3 along = glm::normalize(after - before);
    // Only the first joint picks a side, and not one nearly parallel to the bar. Later joints
    // straighten the previous side against their own direction, which keeps the tube from
    // twisting.
    if (!i) side = std::abs(along.x) < 0.9f ? vec3(1, 0, 0) : vec3(0, 0, -1);
    const vec3 front = glm::normalize(glm::cross(side, along));
    side = glm::cross(along, front);
    const Joint& j = joints[i];
    loft.push_back(
        {j.radius > 0 ? Oval(j.at, side * j.radius, front * j.radius, corners) : std::vector{j.at}, j.color});
  }
  return Loft(loft, caps, crease);
}

Mesh Box(vec3 center, vec3 size, Color color, vec2 top) {
  const vec3 h = size / 2.f;
  const auto ring = [&](float y, vec2 s) {
    return std::vector<vec3>{center + vec3(-h.x * s.x, y, h.z * s.y), center + vec3(h.x * s.x, y, h.z * s.y),
                             center + vec3(h.x * s.x, y, -h.z * s.y), center + vec3(-h.x * s.x, y, -h.z * s.y)};
  };
  // A crease of 20 degrees keeps the right angles of the box sharp in the shading.
  return Loft({{ring(-h.y, {1, 1}), color}, {ring(h.y, top), color}}, BOTH, 20);
}

Mesh Chunk(vec3 center, vec3 size, Color color, float edge) {
  const vec3 h = size / 2.f;
  const auto ring = [&](float y, float in) {
    // `in` narrows the top and bottom rings, and `e` cuts the four upright edges, so each ring has
    // eight points.
    const float x = h.x - in, z = h.z - in, e = edge * 0.8f;
    std::vector<vec3> r;
    for (vec2 p : {vec2(-x + e, z), vec2(x - e, z), vec2(x, z - e), vec2(x, -z + e), vec2(x - e, -z), vec2(-x + e, -z),
                   vec2(-x, -z + e), vec2(-x, z - e)})
      r.push_back(center + vec3(p.x, y, p.y));
    return r;
  };
  // With height 0.60 and edge 0.012 the rings lie at -0.30, -0.288, 0.288 and 0.30. The edge must
  // stay below half of each size, or the rings cross.
  return Loft({{ring(-h.y, edge), color},
               {ring(-h.y + edge, 0), color},
               {ring(h.y - edge, 0), color},
               {ring(h.y, edge), color}},
              BOTH, 20);
}

Mesh Ball(vec3 center, vec3 radius, int corners, int rings, Color low, Color high) {
  std::vector<Ring> loft;
  for (int i = 0; i <= rings; i++) {
    const float a = PI * i / rings, y = -std::cos(a), r = std::sin(a);
    const vec3 at = center + vec3(0, y * radius.y, 0);
    const Color color = Mix(low, high, y * 0.5f + 0.5f);
    // The poles are single points, so no caps are needed. Every second ring between them is turned
    // by half a corner, which staggers the triangles.
    if (i == 0 || i == rings) loft.push_back({{at}, color});
    else loft.push_back({Flat(at, radius.x * r, radius.z * r, corners, i % 2 * 0.5f), color});
  }
  return Loft(loft, OPEN, 60);
}

// A twenty-sided solid, each side split `detail` times, pushed in and out by noise and cut flat below.
Mesh Rock(vec3 radius, int detail, Color low, Color high, unsigned seed, float rough) {
  const float g = 1.618034f;
  Mesh mesh;
  for (vec3 p : {vec3(-1, g, 0), vec3(1, g, 0), vec3(-1, -g, 0), vec3(1, -g, 0), vec3(0, -1, g), vec3(0, 1, g),
                 vec3(0, -1, -g), vec3(0, 1, -g), vec3(g, 0, -1), vec3(g, 0, 1), vec3(-g, 0, -1), vec3(-g, 0, 1)})
    mesh.Add(glm::normalize(p));
  const int sides[20][3] = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                            {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                            {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
  for (auto& s : sides) mesh.Triangle(s[0], s[1], s[2], low, 15);
  // Each round turns a triangle into four: detail 1 gives 80 faces, detail 2 gives 320.
  for (; detail > 0; detail--) {
    std::map<std::pair<int, int>, int> middle;
    const auto between = [&](int a, int b) {
      // The sorted pair makes both triangles at an edge find the same middle point. With two
      // separate ones the noise pass would still match, but the faces would share no points.
      const auto [it, fresh] = middle.try_emplace(std::minmax(a, b), 0);
      if (fresh) it->second = mesh.Add(glm::normalize(mesh.points[a].at + mesh.points[b].at));
      return it->second;
    };
    std::vector<Mesh::Face> old;
    old.swap(mesh.faces);
    for (auto& f : old) {
      const auto [a, b, c] = f.point;
      const int x = between(a, b), y = between(b, c), z = between(c, a);
      for (auto t : {std::array{a, x, z}, {x, b, y}, {z, y, c}, {x, y, z}}) mesh.Triangle(t[0], t[1], t[2], low, 15);
    }
  }
  // Noise is read on the unit ball before the radius is applied, so the bumps don't depend on the
  // size. Each point's distance changes by at most 1.5 times `rough`.
  mesh.Bend([&](vec3 p) {
    return p * radius * (1 + rough * Noise(p * 1.7f + 9.f, seed) + rough * 0.5f * Noise(p * 4.f, seed + 7));
  });
  return mesh.Paint([&](vec3 p, Color) { return Mix(low, high, glm::clamp(p.y / radius.y * 0.5f + 0.5f, 0.f, 1.f)); });
}

Mesh Plate(const std::vector<vec2>& outline, float thickness, Color color, float edge, float inset) {
  // Each corner moves inwards along the middle of its two sides.
  const int n = int(outline.size());
  std::vector<vec2> inner(n);
  for (int i = 0; i < n; i++) {
    const vec2 before = glm::normalize(outline[i] - outline[(i + n - 1) % n]);
    const vec2 after = glm::normalize(outline[(i + 1) % n] - outline[i]);
    // The sum of both sides' left normals, which points inwards only if the outline runs
    // counter-clockwise.
    const vec2 left = vec2(-before.y - after.y, before.x + after.x);
    // At a right angle `left` is (-1, 1) and the divisor 1, so both sides move in by exactly
    // `inset`. The lower limit of 0.35 stops sharp corners from shooting far inwards.
    inner[i] = outline[i] + left / std::max(glm::dot(left, left) / 2, 0.35f) * inset;
  }
  const auto ring = [&](const std::vector<vec2>& line, float z) {
    std::vector<vec3> r;
    for (vec2 p : line) r.push_back({p, z});
    return r;
  };
  const float h = thickness / 2;
  Mesh mesh;
  std::vector<Ring> loft{{ring(inner, -h), color}};
  // Two outline rings leave a rim between them; a single one in the middle makes the slopes meet
  // in an edge.
  if (edge > 0) loft.push_back({ring(outline, -h * edge), color}), loft.push_back({ring(outline, h * edge), color});
  else loft.push_back({ring(outline, 0), color});
  loft.push_back({ring(inner, h), color});
  mesh = Loft(loft, OPEN, 20);
  // The faces may be hollow outlines (an axe head): cut ears instead of a fan.
  const int last = int(mesh.points.size()) - n;
  std::vector<int> left(n);
  for (int i = 0; i < n; i++) left[i] = i;
  const auto cross = [](vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; };
  while (left.size() > 2) {
    size_t best = 0;
    // If no corner passes as an ear, `best` stays 0 and that corner is cut, so every round removes
    // one and the loop ends.
    float bestSize = -1e9f;
    const size_t m = left.size();
    for (size_t i = 0; i < m; i++) {
      const vec2 a = inner[left[(i + m - 1) % m]], b = inner[left[i]], c = inner[left[(i + 1) % m]];
      // An ear is a corner that turns left and whose triangle holds no other corner that is still
      // left.
      bool ear = cross(b - a, c - b) > 1e-9f;
      for (int k : left) {
        const vec2 p = inner[k];
        if (p == a || p == b || p == c) continue;
        if (cross(b - a, p - a) >= 0 && cross(c - b, p - b) >= 0 && cross(a - c, p - c) >= 0) ear = false;
      }
      const float size = -glm::distance(a, c);  // the shortest cut first: no long slivers
      if (ear && size > bestSize) bestSize = size, best = i;
    }
    const int a = left[(best + m - 1) % m], b = left[best], c = left[(best + 1) % m];
    mesh.Triangle(last + a, last + b, last + c, color, 20);
    // The same ear on the back, in reverse order so that it faces the other way.
    mesh.Triangle(a, c, b, color, 20);
    left.erase(left.begin() + long(best));
  }
  return mesh;
}

Mesh Mirrored(const Mesh& mesh, const std::function<int(int)>& bone) {
  Mesh other = mesh;
  other.Scale({-1, 1, 1});
  if (bone)
    for (auto& p : other.points) p.skin.bone = bone(p.skin.bone), p.skin.other = bone(p.skin.other);
  return other;
}
}  // namespace art
