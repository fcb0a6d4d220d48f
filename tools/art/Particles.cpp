// What effects are made of, all on one sheet, so that a whole fight is drawn in a few calls. White where the game gives
// the colour.
#include "Studio.h"

namespace art {
namespace {
// Pictures take whole cells, 2 × 2 for the big ones and 1 × 4 for the columns, so that the rows in
// MakeParticles line up.
constexpr int CELL = 64, SHEET = 512;

// Each point from -1 to 1, y down.
Picture Soft(int width, int height, const Fill& fill) {
  Picture p(width, height);
  const vec2 size(width, height);
  // Sampled at the middle of each pixel, so that both halves mirror each other: at width 64, x
  // runs from -0.984 to 0.984. A tall picture has the same range on both axes, which stretches a
  // circle.
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) p.At(x, y) = fill((vec2(x, y) + 0.5f) / size * 2.f - 1.f);
  return p;
}
vec4 White(float solid) { return {1, 1, 1, glm::clamp(solid, 0.f, 1.f)}; }
// 1 at d = 0 and nothing from d = 1 on; Fall(0.5, 2.2) is 0.22. The clamp also keeps negative
// numbers from pow, which would give NaN.
float Fall(float d, float power) { return std::pow(glm::clamp(1 - d, 0.f, 1.f), power); }
float Line(float d, float width) { return std::exp(-d * d / (width * width)); }
// With low above high the ramp runs backwards: Between(1, 0.2, x) is 1 up to x = 0.2 and 0 from x
// = 1. The two must differ, since their distance is divided by.
float Between(float low, float high, float x) { return glm::smoothstep(low, high, x); }

// Gives clear pixels the picture's average colour. If they were black, particles drawn small would get dark edges.
Picture WithClearEdges(Picture p) {
  // Weighed by alpha, so that clear pixels, which Smaller leaves black, do not darken the average.
  // A wholly clear picture stays as it is.
  vec4 sum{0};
  for (const vec4& pixel : p.pixels) sum += vec4(vec3(pixel) * pixel.w, pixel.w);
  for (vec4& pixel : p.pixels)
    if (pixel.w <= 0 && sum.w > 0) pixel = vec4(vec3(sum) / sum.w, 0);
  return p;
}
// Drawn four times as large, so that its edges are smooth.
Picture Drawn(int size, const std::function<void(Picture&, float)>& draw) {
  // draw gets the size of the enlarged canvas, 256 for a cell of 64, and must place everything as
  // a share of it. The edges are cleared after shrinking, because Smaller writes black into clear
  // blocks.
  Picture large(size * 4, size * 4);
  draw(large, float(size * 4));
  return WithClearEdges(large.Smaller(4));
}
std::vector<vec2> Star(vec2 center, int points, float outer, float inner, float turn = 0) {
  std::vector<vec2> corners;
  for (int i = 0; i < points * 2; i++) {
    // Clockwise from the top, outer and inner corners in turn, 36 degrees apart for five points.
    // turn counts half turns, so 0.2 is also 36 degrees.
    const float angle = (float(i) / float(points) + turn) * 3.1415927f, r = i % 2 ? inner : outer;
    corners.push_back(center + vec2(std::sin(angle), -std::cos(angle)) * r);
  }
  return corners;
}

Picture Smoke() {
  return Soft(CELL, CELL, [](vec2 p) {
    float d = 1;
    for (int i = 0; i < 7; i++) {  // a few round puffs that melt into each other
      // The first puff sits in the middle, the others 0.36 away from it. Distances count in radii
      // of the puff; the widest reaches 0.36 + 0.59 = 0.95, so that the border cuts nothing off.
      const float a = float(i) * 2.4f, r = i ? 0.36f : 0;
      d = std::min(d, glm::length(p - vec2(std::cos(a), std::sin(a)) * r) / (0.62f - 0.03f * float(i)));
    }
    return vec4(vec3(0.86f + 0.14f * glm::clamp(-p.y - p.x, -1.f, 1.f)), 0.85f * glm::smoothstep(1.f, 0.35f, d));
  });
}
Picture Flame() {
  return Soft(CELL, CELL, [](vec2 p) {
    // y is 0 at the foot and 1 at the tip. The half width w shrinks to 0 at both and is greatest,
    // about 0.48, near y = 0.42.
    const float y = (1 - p.y) / 2,
                w = 0.62f * std::sqrt(std::max(y, 0.f)) * std::pow(std::max(1 - y, 0.f), 0.7f) * 1.75f;
    const float d = std::abs(p.x + 0.10f * std::sin(y * 6)) / std::max(w, 1e-3f);
    const vec4 c = glm::mix(Rgb(0xFFF6C0), Rgb(0xFF8A2A), glm::clamp(d * 0.75f + y * 0.45f, 0.f, 1.f));
    return vec4(vec3(c), glm::smoothstep(1.f, 0.55f, d) * glm::smoothstep(0.f, 0.08f, y));
  });
}
// The print of a blow: a star with uneven points.
Picture Impact() {
  return Soft(CELL * 2, CELL * 2, [](vec2 p) {
    const float angle = std::atan2(p.y, p.x), r = glm::length(p);
    // Without its sign, the cosine of four times the angle peaks eight times a turn, and the power
    // thins the peaks. Both factors of the angle are whole numbers, so the outline closes where
    // atan2 jumps.
    const float spikes =
        std::pow(std::abs(std::cos(angle * 4 + 0.4f)), 5.f) * (0.72f + 0.28f * std::cos(angle * 3 + 1));
    const float edge = 0.26f + 0.68f * spikes;
    return White(Between(edge, edge * 0.72f, r) + 0.5f * Fall(r, 2.5f));
  });
}
// The way of a blade: sharp ahead, fading behind, thin at both ends.
Picture Slash() {
  return Soft(CELL * 2, CELL * 2, [](vec2 p) {
    const float r = glm::length(p), along = std::atan2(p.x, -p.y) / 1.75f;  // 0 in the middle, 1 at the ends
    const float thick = 0.42f * std::pow(glm::clamp(1 - along * along, 0.f, 1.f), 0.8f);
    // Beyond the ends of the stroke the band has no thickness, and the division below would be by
    // 0.
    if (thick <= 0) return White(0);
    // 0 at the outer edge and 1 at the inner one: in the middle of the stroke, radii 0.94 and
    // 0.52.
    const float inside = (0.94f - r) / thick;
    return White(Between(0.f, 0.12f, inside) * Fall(inside, 0.9f) * Between(1.f, 0.7f, std::abs(along)));
  });
}
Picture Wave() {
  return Soft(CELL * 2, CELL * 2, [](vec2 p) {
    // A bright crest at 0.86, and a faint swell within it from 0.35 on. The last factor takes the
    // crest's tail, still 0.14 at 0.93, down to 0 at the border.
    const float r = glm::length(p);
    return White((Line(r - 0.86f, 0.05f) + 0.38f * Between(0.35f, 0.86f, r) * Between(0.9f, 0.86f, r)) *
                 Between(1.f, 0.93f, r));
  });
}
// What a spell draws on the ground: rings, and a flower.
Picture Circle() {
  Picture drawn = Drawn(CELL * 2, [](Picture& p, float size) {
    const vec2 c(size / 2);
    const float r = size / 2;
    Paint(p, Rim(Disc(c, r * 0.95f), r * 0.045f), White(1));
    Paint(p, Rim(Disc(c, r * 0.76f), r * 0.025f), White(0.8f));
    for (int i = 0; i < 5; i++) {  // petals
      // Steps of 72 degrees. Each petal's centre is as far out as its radius, so all five meet in
      // the middle and touch the inner ring: 0.38 + 0.38 = 0.76.
      const float a = float(i) / 2.5f * 3.1415927f;
      Paint(p, Rim(Disc(c + vec2(std::sin(a), -std::cos(a)) * r * 0.38f, r * 0.38f), r * 0.028f), White(0.85f));
    }
    for (int i = 0; i < 5; i++) {
      const float a = float(i) / 2.5f * 3.1415927f;
      Paint(p, Disc(c + vec2(std::sin(a), -std::cos(a)) * r * 0.855f, r * 0.045f), White(1));
    }
  });
  const Picture glow = drawn.Blurred(3);
  // Only the alphas are added. White sets the colour anew and cuts off sums above 1.
  for (size_t i = 0; i < drawn.pixels.size(); i++) drawn.pixels[i] = White(drawn.pixels[i].w + glow.pixels[i].w * 0.6f);
  return drawn;
}
// A column of light, brightest at its foot.
Picture Beam() {
  return Soft(CELL, CELL * 4, [](vec2 p) {
    const float height = (1 - p.y) / 2;
    return White((0.65f * Line(p.x, 0.42f) + 0.5f * Line(p.x, 0.13f)) * Between(1.f, 0.1f, height) *
                 Between(0.f, 0.03f, height) * Between(1.f, 0.75f, std::abs(p.x)));
  });
}
Picture Bolt() {
  const std::vector<vec2> way{{0.1f, -1},    {-0.35f, -0.62f}, {0.3f, -0.42f}, {-0.25f, -0.05f},
                              {0.35f, 0.2f}, {-0.15f, 0.55f},  {0, 1}};
  return Soft(CELL, CELL * 4, [&](vec2 p) {
    float d = 9;
    const vec2 scale(1, 4);  // the picture is four times as high as wide
    for (size_t i = 0; i + 1 < way.size(); i++) {
      // Scaled, both axes have the same unit, 32 pixels, so that the bolt is equally thick on
      // steep and flat stretches.
      const vec2 a = way[i] * scale, b = way[i + 1] * scale, q = p * scale;
      d = std::min(
          d, glm::length(q - a - (b - a) * glm::clamp(glm::dot(q - a, b - a) / glm::dot(b - a, b - a), 0.f, 1.f)));
    }
    // The way begins and ends on the border itself, so the last factor fades it there instead of
    // letting it be cut.
    return White((Between(0.17f, 0.08f, d) + 0.55f * Line(d, 0.3f)) * Between(1.f, 0.8f, std::abs(p.x)) *
                 Between(1.f, 0.96f, std::abs(p.y)));
  });
}

std::vector<std::pair<std::string, Picture>> Small() {
  std::vector<std::pair<std::string, Picture>> all;
  all.push_back({"dot", Soft(CELL, CELL, [](vec2 p) { return White(Between(1.f, 0.2f, glm::length(p))); })});
  all.push_back({"glow", Soft(CELL, CELL, [](vec2 p) { return White(Fall(glm::length(p), 2.2f)); })});
  // Two crossed diamonds and a round core. |x| * 3.2 + |y| reaches 1 at x = 0.31 but not before y
  // = 1, which makes a long thin ray.
  all.push_back({"spark", Soft(CELL, CELL, [](vec2 p) {
                   return White(Fall(std::abs(p.x) * 3.2f + std::abs(p.y), 1.3f) +
                                Fall(std::abs(p.y) * 3.2f + std::abs(p.x), 1.3f) + Fall(glm::length(p) * 1.8f, 2));
                 })});
  all.push_back({"smoke", Smoke()});
  all.push_back({"flame", Flame()});
  const auto add = [&](const char* name, const std::function<void(Picture&, float)>& draw) {
    all.push_back({name, Drawn(CELL, draw)});
  };
  add("star", [](Picture& p, float s) {
    // The lower points reach down only 0.81 of the radius, so the centre lies below the middle to
    // leave nearly equal margins above and below.
    const vec2 c(s / 2, s * 0.53f);
    Paint(p, Polygon(Star(c, 5, s * 0.40f, s * 0.19f), s * 0.06f), Rgb(0x7A4A10));
    Paint(p, Polygon(Star(c, 5, s * 0.35f, s * 0.165f), s * 0.05f),
          Fade(Rgb(0xFFF8C8), Rgb(0xFFC428), s * 0.2f, s * 0.8f));
  });
  add("flake", [](Picture& p, float s) {
    const vec2 c(s / 2);
    for (int i = 0; i < 6; i++) {
      const auto arm = [&](std::vector<vec2> way) {
        for (vec2& at : way) at = c + at * s;
        Paint(p, Turned2D(Stroke(way, s * 0.075f), c, float(i) * 60), White(1));
      };
      arm({{0, 0}, {0, -0.43f}}), arm({{-0.1f, -0.38f}, {0, -0.27f}, {0.1f, -0.38f}});
    }
  });
  add("leaf", [](Picture& p, float s) {
    const Shape leaf = Both(Disc({s * 0.22f, s / 2}, s * 0.46f), Disc({s * 0.78f, s / 2}, s * 0.46f));
    Paint(p, leaf, Fade(White(1), vec4(0.72f, 0.72f, 0.72f, 1), s * 0.1f, s * 0.9f));
    Paint(p, Stroke({{s / 2, s * 0.2f}, {s / 2, s * 0.86f}}, s * 0.03f), vec4(0.55f, 0.55f, 0.55f, 1));
  });
  add("chip", [](Picture& p, float s) {
    Paint(p,
          Polygon({{s * 0.2f, s * 0.3f}, {s * 0.62f, s * 0.14f}, {s * 0.86f, s * 0.55f}, {s * 0.42f, s * 0.86f}},
                  s * 0.03f),
          vec4(0.62f, 0.62f, 0.62f, 1));
    Paint(p,
          Polygon({{s * 0.22f, s * 0.3f}, {s * 0.62f, s * 0.15f}, {s * 0.7f, s * 0.5f}, {s * 0.36f, s * 0.6f}},
                  s * 0.02f),
          White(1));
  });
  add("drop", [](Picture& p, float s) {
    // At y = 0.5 the disc is 0.23 wide to each side and the rounded triangle 0.24, so the flanks
    // join almost without a step.
    const Shape drop =
        Either(Disc({s / 2, s * 0.62f}, s * 0.26f),
               Polygon({{s * 0.5f, s * 0.08f}, {s * 0.72f, s * 0.5f}, {s * 0.28f, s * 0.5f}}, s * 0.02f));
    Paint(p, drop, vec4(0.85f, 0.85f, 0.85f, 1));
    Paint(p, Disc({s * 0.42f, s * 0.6f}, s * 0.08f), White(1));
  });
  add("cross", [](Picture& p, float s) {
    const Shape cross = Either(Oblong({s * 0.38f, s * 0.12f}, {s * 0.62f, s * 0.88f}, s * 0.06f),
                               Oblong({s * 0.12f, s * 0.38f}, {s * 0.88f, s * 0.62f}, s * 0.06f));
    Paint(p, cross, vec4(0.8f, 0.8f, 0.8f, 1)), Paint(p, Grown(cross, -s * 0.04f), White(1));
  });
  add("note", [](Picture& p, float s) {
    const Shape note = Either(
        Either(Turned2D(Oblong({s * 0.16f, s * 0.62f}, {s * 0.46f, s * 0.84f}, s * 0.11f), {s * 0.3f, s * 0.73f}, -20),
               Stroke({{s * 0.43f, s * 0.7f}, {s * 0.43f, s * 0.14f}}, s * 0.07f)),
        Stroke({{s * 0.43f, s * 0.16f}, {s * 0.66f, s * 0.28f}, {s * 0.74f, s * 0.46f}}, s * 0.09f));
    Paint(p, note, White(1));
  });
  add("bubble", [](Picture& p, float s) {
    Paint(p, Disc(vec2(s / 2), s * 0.4f), White(0.3f)),
        Paint(p, Rim(Disc(vec2(s / 2), s * 0.42f), s * 0.07f), White(0.95f));
    Paint(p, Disc({s * 0.38f, s * 0.36f}, s * 0.08f), White(1));
  });
  add("hush", [](Picture& p, float s) {  // words that nobody hears
    // Bubble and tail are joined before they are shrunk, so that the dark border runs round both
    // and not between them.
    const Shape bubble =
        Either(Oblong({s * 0.08f, s * 0.14f}, {s * 0.92f, s * 0.7f}, s * 0.2f),
               Polygon({{s * 0.28f, s * 0.64f}, {s * 0.5f, s * 0.64f}, {s * 0.26f, s * 0.9f}}, s * 0.02f));
    Paint(p, bubble, Rgb(0x2A2233)), Paint(p, Grown(bubble, -s * 0.045f), Rgb(0xF4EEFF));
    const Shape cross = Either(Stroke({{s * 0.36f, s * 0.28f}, {s * 0.64f, s * 0.56f}}, s * 0.1f),
                               Stroke({{s * 0.64f, s * 0.28f}, {s * 0.36f, s * 0.56f}}, s * 0.1f));
    Paint(p, cross, Rgb(0xC03A4A));
  });
  add("coin", [](Picture& p, float s) {
    Paint(p, Disc(vec2(s / 2), s * 0.42f), Rgb(0x8A5A1A)), Paint(p, Disc(vec2(s / 2), s * 0.37f), Rgb(0xFFD040));
    Paint(p, Rim(Disc(vec2(s / 2), s * 0.3f), s * 0.04f), Rgb(0xC88A20));
    Paint(p, Disc({s * 0.4f, s * 0.36f}, s * 0.09f), Rgb(0xFFF8D0));
  });
  return all;
}
}  // namespace

void MakeParticles(Studio& studio) {
  Picture sheet(SHEET, SHEET);
  // The order is the layout. Four squares fill the first row, beam wraps to (0, 128), bolt stands
  // at (64, 128), and the small ones follow from x = 128, six to a row; the fifteenth, coin, lands
  // at (256, 256).
  std::vector<std::pair<std::string, Picture>> all{{"impact", Impact()}, {"slash", Slash()}, {"ring", Wave()},
                                                   {"circle", Circle()}, {"beam", Beam()},   {"bolt", Bolt()}};
  for (auto& each : Small()) all.push_back(std::move(each));
  int x = 0, y = 0, row = 0, right = 0;  // small ones fill the space beside the columns
  for (const auto& [name, picture] : all) {
    if (x + picture.width > SHEET) x = right, y += row;
    for (int i = 0; i < picture.width * picture.height; i++)
      sheet.At(x + i % picture.width, y + i / picture.width) = picture.pixels[size_t(i)];
    studio.Write("textures/particle_" + name + ".json",
                 "{ \"class\": \"Sprite\", \"sheet\": \"art/textures/particles\", \"area\": [" + std::to_string(x) +
                     ", " + std::to_string(y) + ", " + std::to_string(picture.width) + ", " +
                     std::to_string(picture.height) + "] }\n");
    x += picture.width, row = std::min(picture.height, CELL * 2);
    // From here on rows start at x = 128. The test goes by name and needs bolt to be the last
    // column: without it the second row of small ones would start at x = 0, over the columns.
    if (name == "bolt") right = x, row = CELL;
  }
  studio.Keep("textures", "particles", sheet);
  studio.Board("particles", all);
}
}  // namespace art
