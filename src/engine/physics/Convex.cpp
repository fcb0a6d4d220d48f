#include "engine/physics/Convex.h"

namespace engine {

namespace {

// A corner of "A minus B", with the corners it comes from. The origin lies in that shape exactly when A and B overlap.
struct Corner {
  Vector3 w, onA, onB;
};

// Up to four corners and the point of their hull that is closest to the origin, as weights.
struct Simplex {
  Corner corners[4];
  float weights[4];
  int count = 0;

  Vector3 Closest() const {
    Vector3 point;
    for (int i = 0; i < count; ++i) point += corners[i].w * weights[i];
    return point;
  }
  void Keep(std::initializer_list<std::pair<int, float>> kept) {
    Corner copies[3];
    int n = 0;
    for (const auto& [index, weight] : kept) {
      copies[n] = corners[index];
      weights[n++] = weight;
    }
    std::copy_n(copies, n, corners);
    count = n;
  }
};

void ReduceSegment(Simplex& s, int a, int b) {
  const Vector3 along = s.corners[b].w - s.corners[a].w;
  const float t = -Dot(s.corners[a].w, along), whole = along.SqrMagnitude();
  if (t <= 0 || whole == 0) s.Keep({{a, 1}});
  else if (t >= whole) s.Keep({{b, 1}});
  else s.Keep({{a, 1 - t / whole}, {b, t / whole}});
}

// By the regions around a triangle: behind a corner, beside an edge, or above the face.
void ReduceTriangle(Simplex& s, int ia, int ib, int ic) {
  const Vector3 &a = s.corners[ia].w, &b = s.corners[ib].w, &c = s.corners[ic].w;
  const Vector3 ab = b - a, ac = c - a;
  const float d1 = -Dot(ab, a), d2 = -Dot(ac, a);
  if (d1 <= 0 && d2 <= 0) return s.Keep({{ia, 1}});
  const float d3 = -Dot(ab, b), d4 = -Dot(ac, b);
  if (d3 >= 0 && d4 <= d3) return s.Keep({{ib, 1}});
  const float d5 = -Dot(ab, c), d6 = -Dot(ac, c);
  if (d6 >= 0 && d5 <= d6) return s.Keep({{ic, 1}});
  const float vc = d1 * d4 - d3 * d2;
  if (vc <= 0 && d1 >= 0 && d3 <= 0) return ReduceSegment(s, ia, ib);
  const float vb = d5 * d2 - d1 * d6;
  if (vb <= 0 && d2 >= 0 && d6 <= 0) return ReduceSegment(s, ia, ic);
  const float va = d3 * d6 - d5 * d4;
  if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) return ReduceSegment(s, ib, ic);
  const float sum = va + vb + vc;
  if (!(sum > 0)) return ReduceSegment(s, ia, ib);  // no area
  s.Keep({{ia, va / sum}, {ib, vb / sum}, {ic, vc / sum}});
}

// False when the origin is inside.
bool ReduceTetrahedron(Simplex& s) {
  static constexpr int FACES[4][4] = {{0, 1, 2, 3}, {0, 1, 3, 2}, {0, 2, 3, 1}, {1, 2, 3, 0}};
  Simplex best;
  float bestDistance = std::numeric_limits<float>::max();
  for (const auto& [a, b, c, opposite] : FACES) {
    const Vector3& from = s.corners[a].w;
    const Vector3 normal = Cross(s.corners[b].w - from, s.corners[c].w - from);
    const float inner = Dot(normal, s.corners[opposite].w - from), origin = -Dot(normal, from);
    const bool flat = std::abs(inner) <= 1e-6f * normal.Magnitude();
    if (!flat && inner * origin > 0) continue;  // the origin is on the inner side of this face
    Simplex face = s;
    ReduceTriangle(face, a, b, c);
    const float distance = face.Closest().SqrMagnitude();
    if (distance < bestDistance) bestDistance = distance, best = face;
  }
  if (best.count == 0) return false;
  s = best;
  return true;
}

size_t Furthest(std::span<const Vector3> points, const Vector3& way) {
  size_t best = 0;
  float most = Dot(points[0], way);
  for (size_t i = 1; i < points.size(); ++i)
    if (const float reach = Dot(points[i], way); reach > most) most = reach, best = i;
  return best;
}

}  // namespace

Gap GapBetween(std::span<const Vector3> a, const Vector3& offset, std::span<const Vector3> b) {
  Simplex s;
  const Vector3 start = a[0] + offset;
  s.corners[0] = {start - b[0], start, b[0]};
  s.weights[0] = 1;
  s.count = 1;
  Vector3 closest = s.corners[0].w;
  float scale = closest.SqrMagnitude();
  // Each round adds the corner that reaches furthest towards the origin, until none comes closer.
  for (int round = 0; round < 24; ++round) {
    const float distance = closest.SqrMagnitude();
    if (distance <= 1e-12f * scale) return {};
    const Vector3 onA = a[Furthest(a, -closest)] + offset, onB = b[Furthest(b, closest)];
    const Vector3 w = onA - onB;
    if (distance - Dot(closest, w) <= 1e-6f * distance) break;
    const Simplex before = s;
    scale = std::max(scale, w.SqrMagnitude());
    s.corners[s.count++] = {w, onA, onB};
    if (s.count == 2) ReduceSegment(s, 0, 1);
    else if (s.count == 3) ReduceTriangle(s, 0, 1, 2);
    else if (!ReduceTetrahedron(s)) return {};
    const Vector3 next = s.Closest();
    if (next.SqrMagnitude() >= distance) {  // as close as the number format allows
      s = before;
      break;
    }
    closest = next;
  }
  Gap gap;
  for (int i = 0; i < s.count; ++i) {
    gap.onA += s.corners[i].onA * s.weights[i];
    gap.onB += s.corners[i].onB * s.weights[i];
  }
  gap.distance = closest.Magnitude();
  return gap;
}

Vector3 ClosestOnSegment(const Vector3& a, const Vector3& b, const Vector3& point) {
  const Vector3 along = b - a;
  const float whole = along.SqrMagnitude();
  return whole == 0 ? a : a + along * Clamp01(Dot(point - a, along) / whole);
}

Vector3 ClosestOnTriangle(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& point) {
  Simplex s;
  s.corners[0].w = a - point;
  s.corners[1].w = b - point;
  s.corners[2].w = c - point;
  s.count = 3;
  ReduceTriangle(s, 0, 1, 2);
  return point + s.Closest();
}

}  // namespace engine
