// Things that stand about: camp, craft and trade.
#include <cmath>

#include "Studio.h"

namespace art {
namespace {
const Color WOOD = Rgb(0xA9733F), DARK_WOOD = Rgb(0x6E4728), STONE = Rgb(0x9E9A96), DARK_STONE = Rgb(0x6D6A70);

Mesh Flame(vec3 at, float height, float radius, unsigned seed) {
  const Color low = Rgb(0xFFF3B0, 0), middle = Rgb(0xFFB03A, 0), top = Rgb(0xF2602A, 0);
  const float lean = (Noise(seed, 1) - 0.5f) * 0.5f;
  return Loft({{Flat({0, 0, 0}, radius * 0.6f, radius * 0.6f, 5), low},
               {Flat({0, height * 0.28f, 0}, radius, radius, 5, 0.3f), middle},
               {Flat({lean * 0.3f * height, height * 0.62f, 0}, radius * 0.5f, radius * 0.5f, 5, 0.6f), middle},
               {{{lean * height, height, 0}}, top}},
              OPEN, 30)
      .Turn(Noise(seed, 2) * 360, {0, 1, 0})
      .Move(at);
}
Mesh Campfire() {
  Mesh m;
  for (int i = 0; i < 9; i++) {
    const float a = float(i) * 2 * PI / 9;
    m.Join(Rock({0.13f, 0.10f, 0.11f}, 0, DARK_STONE, STONE, unsigned(i) + 3, 0.5f)
               .Move({std::sin(a) * 0.52f, 0.05f, std::cos(a) * 0.52f}));
  }
  for (int i = 0; i < 5; i++) {
    const float a = (float(i) + 0.3f) * 2 * PI / 5;
    const vec3 out(std::sin(a), 0, std::cos(a));
    m.Join(Tube({{out * 0.40f + vec3(0, 0.05f, 0), 0.055f, DARK_WOOD},
                 {out * 0.05f + vec3(0, 0.30f, 0), 0.045f, Rgb(0x2E2220)}},
                5, BOTH, 30));
  }
  m.Join(Loft({{Flat({0, 0.03f, 0}, 0.36f, 0.36f, 7), Rgb(0xE2571F, 0.2f)}, {{{0, 0.07f, 0}}, Rgb(0xFFC04A, 0)}}, OPEN,
              30));
  return m;
}
}  // namespace

void MakeThings(Studio& studio) {
  Model fire{{},
             {{"campfire", Campfire()},
              {"flame", Flame({0, 0.08f, 0}, 0.75f, 0.20f, 4)
                            .Join(Flame({0.12f, 0.08f, 0.06f}, 0.45f, 0.12f, 5))
                            .Join(Flame({-0.1f, 0.08f, -0.08f}, 0.5f, 0.12f, 6))}},
             {}};
  studio.Keep("campfire", fire);
  studio.Sheet("things", {"campfire"}, 266);
}
}  // namespace art
