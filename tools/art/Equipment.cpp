// What hands can hold. A weapon stands upright: its grip at the origin, +y towards its end, +z where it strikes.
#include "Studio.h"

namespace art {
namespace {
const Color STEEL = Rgb(0xC9D3DE), DARK_STEEL = Rgb(0x8793A3), GOLD = Rgb(0xE2B04A), LEATHER = Rgb(0x7A4A2E),
            WOOD = Rgb(0x9A6A3F), DARK_WOOD = Rgb(0x6E4728);

// A blade is a flat outline in z and y, with a bright edge.
Mesh Blade(const std::vector<vec2>& outline, float thickness, Color color, float inset, float edge = 0) {
  Mesh blade = Plate(outline, thickness, color, edge, inset);
  return blade.Turn(-90, {0, 1, 0});
}

Mesh Sword() {
  Mesh m =
      Blade({{-0.034f, 0.12f}, {0.034f, 0.12f}, {0.030f, 0.78f}, {0, 0.90f}, {-0.030f, 0.78f}}, 0.018f, STEEL, 0.016f);
  m.Paint([](vec3 p, Color c) { return Mix(c, Rgb(0xF2F7FC), glm::clamp((p.y - 0.1f) / 0.8f, 0.f, 1.f)); });
  m.Join(Chunk({0, 0.105f, 0}, {0.044f, 0.036f, 0.21f}, GOLD, 0.012f));
  m.Join(Lathe({{-0.075f, 0.017f, LEATHER}, {0.09f, 0.015f, Bright(LEATHER, 1.2f)}}, 6, OPEN));
  m.Join(Ball({0, -0.092f, 0}, vec3(0.027f), 5, 3, GOLD, Bright(GOLD, 1.15f)));
  return m;
}
}  // namespace

void MakeEquipment(Studio& studio) {
  const Shade held{0.6f, 0.15f, false};
  studio.Keep("sword", Sword(), held);
  studio.Sheet("equipment", {"sword"}, 300, {1, 0.2f, 0.4f});
}
}  // namespace art
