/*
 * Builds meshes from simple shapes: boxes joined into rows of boards and rings of stones, and
 * cross-sections lofted into beams and flames. Where a function takes a seed, Noise turns it and a
 * small offset or index into tones, heights or leanings, so the variation follows from the
 * arguments. No state is kept between calls.
 */
#include "Wood.h"

#include <cmath>

namespace art {
Mesh Boards(vec3 low, vec3 high, int count, Color color, unsigned seed, float gap) {
  Mesh m;
  const vec3 size = high - low;
  const int along = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
  // The boards share the second longest side of the box.
  int across = (along + 1) % 3, thin = (along + 2) % 3;
  // For a box of 4 by 0.1 by 2, across starts as y; 0.1 < 2 swaps it, so the boards share z and
  // are thin in y.
  if (size[across] < size[thin]) std::swap(across, thin);
  for (int i = 0; i < count; i++) {
    vec3 a = low, b = high;
    a[across] = low[across] + size[across] * float(i) / float(count) + gap / 2,
    b[across] = low[across] + size[across] * float(i + 1) / float(count) - gap / 2;
    const float shift = (Noise(seed, unsigned(i) + 50) - 0.5f) * 0.3f;
    b[thin] += shift * size[thin];
    m.Join(Box((a + b) / 2.f, b - a, Bright(color, 0.88f + 0.24f * Noise(seed, unsigned(i)))));
  }
  return m;
}
Mesh Beam(vec3 from, vec3 to, float thick, Color color, float wide) {
  const vec3 along = glm::normalize(to - from);
  // For a nearly upright beam the cross product with up is close to zero and has no usable
  // direction, so the x axis stands in.
  const vec3 side = std::abs(along.y) > 0.99f ? vec3(1, 0, 0) : glm::normalize(glm::cross(vec3(0, 1, 0), along)),
             front = glm::cross(side, along);
  const float w = (wide > 0 ? wide : thick) * 0.7071f, t = thick * 0.7071f;
  const vec3 s = side * w, f = front * t;
  return Loft({{Oval(from, s, f, 4, 0.5f, 0), color}, {Oval(to, s, f, 4, 0.5f, 0), color}}, BOTH, 20);
}
Mesh StoneRing(float radius, float y, float height, float thick, int stones, unsigned seed) {
  Mesh m;
  for (int i = 0; i < stones; i++) {
    const float wide = 2 * PI * radius / float(stones) * 0.94f;
    m.Join(Box({0, y + height / 2, radius}, {wide, height * (0.94f + 0.1f * Noise(seed, unsigned(i))), thick},
               Mix(DARK_STONE, STONE, 0.35f + 0.65f * Noise(seed, unsigned(i) + 9)), {0.90f, 0.84f})
               .Turn(float(i) * 360 / float(stones), {0, 1, 0}));
  }
  return m;
}
Mesh Flame(vec3 at, float height, float radius, unsigned seed) {
  const Color low = Rgb(0xFFF3B0, 0), middle = Rgb(0xFFB03A, 0), top = Rgb(0xF2602A, 0);
  const float lean = (Noise(seed, 1) - 0.5f) * 0.5f;
  // Shaped at the origin, turned there and moved last; moving first would swing the flame around
  // the origin.
  return Loft({{Flat({0, 0, 0}, radius * 0.6f, radius * 0.6f, 5), low},
               {Flat({0, height * 0.28f, 0}, radius, radius, 5, 0.3f), middle},
               {Flat({lean * 0.3f * height, height * 0.62f, 0}, radius * 0.5f, radius * 0.5f, 5, 0.6f), middle},
               {{{lean * height, height, 0}}, top}},
              OPEN, 30)
      .Turn(Noise(seed, 2) * 360, {0, 1, 0})
      .Move(at);
}
}  // namespace art
