// What carpenters and masons use again and again.
#pragma once
#include "Mesh.h"

namespace art {
const Color WOOD = Rgb(0xB07A48), DARK_WOOD = Rgb(0x754B2C), STONE = Rgb(0xA7A29C), DARK_STONE = Rgb(0x716D74),
            IRON = Rgb(0x5D6470), GOLD = Rgb(0xE2B04A), PLASTER = Rgb(0xF0E2C4), ROOF = Rgb(0xB5523C),
            CANVAS = Rgb(0xEFE0BC), NIGHT = Rgb(0x2A2024);

// Boards side by side from one corner to the other, each of a slightly other tone. They run along the longest side.
Mesh Boards(vec3 low, vec3 high, int count, Color color, unsigned seed = 1, float gap = 0.012f);
Mesh Beam(vec3 from, vec3 to, float thick, Color color = DARK_WOOD, float wide = 0);
Mesh StoneRing(float radius, float y, float height, float thick, int stones,
               unsigned seed);  // a low wall of single stones
Mesh Flame(vec3 at, float height, float radius, unsigned seed);
}  // namespace art
