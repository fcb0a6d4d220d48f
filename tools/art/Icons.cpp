// Icons of 64 × 64 pixels. Things are drawn from their models; skills stand on a coloured field; signs are cream.
#include <algorithm>
#include <cmath>

#include "Armor.h"
#include "Items.h"
#include "Studio.h"

namespace art {
namespace {
// The shapes below are written in pixels of a 64 by 64 picture, so another size would not scale
// them.
constexpr int SIZE = 64;
const vec4 INK = Rgb(0x241820), CREAM = Rgb(0xFFF3D8), SAND = Rgb(0xE6C98F), GOLD = Rgb(0xE2B04A),
           LIGHT_GOLD = Rgb(0xFFE2A0), DARK_GOLD = Rgb(0x8A5A2B);
// Keeps the colour and replaces how solid it is.
vec4 Clear(vec4 color, float solid) { return {vec3(color), solid}; }

// A dark line around whatever is in the picture, and a soft shadow under it.
Picture Outlined(const Picture& p, float width = 2) {
  // Both pictures get the same widened silhouette: one is blurred into the shadow, the other
  // becomes the line.
  Picture out(p.width, p.height), shadow(p.width, p.height);
  // One pixel further than the width, since the soft edge of the line ends half a pixel beyond it.
  // A width of 2 looks 3 pixels far.
  const int reach = int(std::ceil(width)) + 1;
  for (int y = 0; y < p.height; y++)
    for (int x = 0; x < p.width; x++) {
      float most = 0;
      for (int j = -reach; j <= reach; j++)
        for (int i = -reach; i <= reach; i++) {
          // Neighbours outside the picture count as empty.
          if (x + i < 0 || y + j < 0 || x + i >= p.width || y + j >= p.height) continue;
          // The strongest neighbour decides, not the sum, so the line is no darker where many
          // pixels are near. With a width of 2 a neighbour counts fully up to 1.5 pixels away, by
          // half at 2, and not at all from 2.5.
          most = std::max(most,
                          p.At(x + i, y + j).w * glm::clamp(width + 0.5f - std::sqrt(float(i * i + j * j)), 0.f, 1.f));
        }
      shadow.At(x, y) = Clear(INK, most), out.At(x, y) = Clear(INK, most);
    }
  Picture all(p.width, p.height);
  // Laid from back to front: the shadow, two pixels lower, then the line, then the picture itself,
  // which covers the inner part of both.
  all.Lay(shadow.Blurred(1.6f), 0, 2, 0.55f);
  all.Lay(out, 0, 0);
  all.Lay(p, 0, 0);
  return all;
}

// Takes the surface by value because its corners are turned in place.
Picture OfSurface(Surface s, vec3 from, float roll) {
  // Turning about the direction to the viewer turns the thing within the picture.
  const quat turn = glm::angleAxis(glm::radians(roll), glm::normalize(from));
  // The normals turn along with the corners, or the light would fall as if the thing had not been
  // turned. The sun stays where it is, so icons are lit alike whatever their roll.
  for (Corner& c : s.corners) c.at = turn * c.at, c.normal = turn * c.normal;
  View view{.from = from, .sun = {-0.5f, 1.1f, 0.9f}, .ambient = 0.72f, .rim = 0.35f, .samples = 6};
  // Fits the thing into 55 of the 64 pixels, which leaves room around it for the line and the
  // shadow.
  return Outlined(Draw(s, SIZE, SIZE, Fit(s, view, 1, float(SIZE) / (SIZE - 9))));
}
// The shading of corners and hollows is worked out on the mesh, so it has to be done before the
// mesh is finished into a surface. The mesh is a copy, and the caller's keeps its colours.
Picture OfMesh(Mesh mesh, vec3 from, float roll) {
  Occlude({&mesh}, {0.5f, 0.25f, false});
  return OfSurface(Finish(mesh), from, roll);
}

// A bow whose limbs are thick and light enough to be seen on a dark slot.
Mesh Stout(Mesh bow) {
  constexpr float THICKER = 2.2f, LIGHTER = 1.45f, LIMB = 0.03f;
  const auto middle = [](float y) {  // of the limbs, as they are curved
    // Pairs of height from the grip and depth of the limb there. They follow one particular shape
    // of bow and have to change with it.
    constexpr vec2 CURVE[] = {{0.07f, 0}, {0.30f, 0.03f}, {0.56f, -0.085f}, {0.66f, -0.18f}};
    // Keeps the height between the first and last entry, so that the search below stops within the
    // table and the division has a sensible range.
    const float away = std::clamp(std::abs(y), CURVE[0].x, CURVE[3].x);
    int next = 1;
    while (away > CURVE[next].x) next++;
    // Halfway between two entries the depth is halfway too: a height of 0.43 lies between 0.30 and
    // 0.56 and gives -0.0275.
    return glm::mix(CURVE[next - 1].y, CURVE[next].y, (away - CURVE[next - 1].x) / (CURVE[next].x - CURVE[next - 1].x));
  };
  bow.Paint([](vec3, Color color) { return Bright(color, LIGHTER); });
  return bow.Bend([&](vec3 p) {
    const float z = middle(p.y);
    // Points further than LIMB from the middle line, such as those of a string stretched behind
    // it, stay where they are. The others move away from that line, so the limb thickens without
    // shifting: 0.01 from it becomes 0.022.
    return std::abs(p.z - z) > LIMB ? p : vec3(p.x * THICKER, p.y, z + (p.z - z) * THICKER);
  });
}

// ---------------------------------------------------------------- signs
class Sign {
 public:
  // Shapes are painted straight onto this in the order of the calls, so a later one covers an
  // earlier one. The calls return the sign itself and can be chained.
  Picture picture{SIZE, SIZE};
  Sign& Add(const Shape& shape) { return Add(shape, CREAM, SAND); }
  Sign& Add(const Shape& shape, vec4 top, vec4 bottom) {
    // The colour runs from top to bottom of the picture between rows 10 and 54, not of the shape,
    // so shapes at the same height match.
    Paint(picture, shape, Fade(top, bottom, 10, 54));
    return *this;
  }
  Sign& Line(const Shape& shape) {  // a dark line drawn into it
    Paint(picture, shape, INK);
    return *this;
  }
};
// Shapes give a distance that is negative inside and 0 on the edge. This one is exact along the
// shorter radius and grows more slowly along the longer, so a rim made from it is wider at the far
// ends. Neither radius may be 0.
Shape Ellipse(vec2 c, vec2 r) {
  return [=](vec2 p) { return (glm::length((p - c) / r) - 1) * std::min(r.x, r.y); };
}
// Corners alternate between the outer and inner radius, 180 / points degrees apart: 36 for five
// points. The first points straight up, as y grows downwards, and `turn` moves it clockwise in
// degrees.
Shape Star(vec2 c, float outer, float inner, int points, float turn = 0) {
  std::vector<vec2> line;
  for (int i = 0; i < points * 2; i++) {
    const float a = (float(i) / float(points) + turn / 180) * PI, r = i % 2 ? inner : outer;
    line.push_back(c + vec2(std::sin(a), -std::cos(a)) * r);
  }
  return Polygon(line, 0.8f);
}
// Head and shoulders. The body is a long rounded block cut off flat 17 sizes below `at`, so just
// its upper corners are round. The head ends 3 sizes above it, which leaves a gap for the outline.
Shape Person(vec2 at, float size) {
  return Either(Disc(at + vec2(0, -11) * size, 8 * size),
                Both(Oblong(at + vec2(-14, 0) * size, at + vec2(14, 34) * size, 11 * size),
                     [=](vec2 p) { return p.y - at.y - 17 * size; }));
}

std::vector<std::pair<std::string, Picture>> Signs() {
  std::vector<std::pair<std::string, Picture>> all;
  // The outline is added here, after the sign is complete, so it runs around all its shapes
  // together and not around each.
  const auto add = [&](const char* name, Sign sign) { all.push_back({name, Outlined(sign.picture)}); };
  const vec2 c(32, 31);
  {
    Shape gear = Disc(c, 16);
    // Four bars through the middle, 45 degrees apart, make eight teeth. Their middle is (32, 31),
    // the same as c, or the teeth would come out uneven.
    for (int i = 0; i < 4; i++) gear = Either(gear, Turned2D(Oblong({27, 8}, {37, 54}, 2), c, float(i) * 45));
    add("settings", Sign().Add(Without(gear, Disc(c, 7))));
  }
  const Shape speaker = Polygon({{11, 25}, {20, 25}, {31, 14}, {31, 50}, {20, 39}, {11, 39}}, 1.5f);
  // Angles of an arc run clockwise from the top, so 45 to 135 opens to the right. Both waves share
  // a centre and differ in radius.
  add("sound", Sign().Add(Either(speaker, Either(Arc({31, 32}, 10, 4.5f, 45, 135), Arc({31, 32}, 20, 4.5f, 45, 135)))));
  add("sound_off", Sign().Add(speaker).Add(Either(Stroke({{39, 25}, {52, 39}}, 5), Stroke({{52, 25}, {39, 39}}, 5)),
                                           Rgb(0xFF8A70), Rgb(0xD8412F)));
  {
    Sign sign;
    // Keys of 15 by 15 pixels around their middles, 17 apart, which leaves 2 pixels between
    // neighbours in the lower row.
    for (vec2 p : {vec2(32, 21), vec2(15, 40), vec2(32, 40), vec2(49, 40)}) sign.Add(Oblong(p - 7.5f, p + 7.5f, 3));
    const auto tip = [&](vec2 p, float turn) {
      // Drawn pointing up and then turned about its own middle: -90 points left, 90 right and 180
      // down.
      sign.Line(Turned2D(Polygon({p + vec2(0, -3), p + vec2(3.5f, 2), p + vec2(-3.5f, 2)}), p, turn));
    };
    tip({32, 21}, 0), tip({15, 40}, -90), tip({32, 40}, 180), tip({49, 40}, 90);
    add("keys", sign);
  }
  // The two curved lines are pieces of ellipses whose middles lie far above and below. They are
  // cut with a disc one pixel smaller than the globe, so that they end inside its edge. They cross
  // the middle at 21 and 41, ten pixels from the equator at 31.
  add("language", Sign()
                      .Add(Disc(c, 21))
                      .Line(Rim(Ellipse(c, {9.5f, 21}), 2.4f))
                      .Line(Stroke({{11, 31}, {53, 31}}, 2.4f))
                      .Line(Both(Rim(Ellipse({32, 8}, {21, 13}), 2.4f), Disc(c, 20)))
                      .Line(Both(Rim(Ellipse({32, 54}, {21, 13}), 2.4f), Disc(c, 20))));
  // The edge of the flap is the lower part of a circle, cut off where the bag ends.
  add("bag", Sign()
                 .Add(Either(Arc({32, 18}, 7, 4, -90, 90), Oblong({14, 18}, {50, 53}, 9)))
                 .Line(Both(Arc({32, 14}, 21, 2.6f, 120, 240), Oblong({14, 18}, {50, 53}, 9)))
                 .Line(Oblong({28.5f, 30}, {35.5f, 40}, 2))
                 .Line(Oblong({20, 44}, {44, 46.4f}, 1)));
  add("character", Sign().Add(Person({32, 34}, 1.25f)));
  add("skills", Sign().Add(Star({32, 33}, 24, 10.5f, 5), LIGHT_GOLD, GOLD));
  // The two behind come first. Then the figure in front is drawn larger in dark and smaller in
  // light, and what remains of the dark one sets it off from the others.
  add("party", Sign()
                   .Add(Either(Person({17, 34}, 0.8f), Person({47, 34}, 0.8f)), SAND, Rgb(0xB8935A))
                   .Line(Person({32, 37}, 1.12f))
                   .Add(Person({32, 38}, 0.97f)));
  add("guild", Sign()
                   .Add(Polygon({{16, 13}, {48, 13}, {48, 48}, {32, 39}, {16, 48}}, 1.5f), Rgb(0xE0604A), Rgb(0xA83A34))
                   .Add(Oblong({11, 9}, {53, 15}, 3), LIGHT_GOLD, GOLD)
                   .Add(Star({32, 27}, 9, 4, 5)));
  add("chat", Sign()
                  .Add(Either(Oblong({9, 13}, {55, 45}, 10), Polygon({{18, 42}, {32, 42}, {17, 55}})))
                  .Line(Disc({22, 29}, 3))
                  .Line(Disc({32, 29}, 3))
                  .Line(Disc({42, 29}, 3)));
  add("mail", Sign()
                  .Add(Oblong({9, 16}, {55, 48}, 4))
                  .Line(Stroke({{11, 19}, {32, 35}, {53, 19}}, 2.6f))
                  .Line(Stroke({{12, 46}, {25, 32}}, 2))
                  .Line(Stroke({{52, 46}, {39, 32}}, 2)));
  // The folds are drawn at the corners where the upper and lower edge change direction, and the
  // marker goes on top of them.
  add("map", Sign()
                 .Add(Polygon({{9, 18}, {24, 12}, {40, 18}, {55, 12}, {55, 46}, {40, 52}, {24, 46}, {9, 52}}, 1))
                 .Line(Stroke({{24, 13}, {24, 46}}, 2))
                 .Line(Stroke({{40, 18}, {40, 51}}, 2))
                 .Add(Either(Disc({33, 24}, 6.5f), Polygon({{27.5f, 27}, {38.5f, 27}, {33, 38}})), Rgb(0xFF7A60),
                      Rgb(0xD8412F))
                 .Line(Disc({33, 24}, 2.4f)));
  add("close", Sign().Add(Either(Stroke({{18, 18}, {46, 46}}, 9), Stroke({{46, 18}, {18, 46}}, 9)), Rgb(0xFF9A80),
                          Rgb(0xD8412F)));
  add("check", Sign().Add(Stroke({{14, 33}, {27, 46}, {51, 18}}, 9), Rgb(0xD6F28A), Rgb(0x6FB83F)));
  add("plus", Sign().Add(Either(Stroke({{32, 15}, {32, 49}}, 10), Stroke({{15, 32}, {49, 32}}, 10))));
  add("minus", Sign().Add(Stroke({{15, 32}, {49, 32}}, 10)));
  // One arrow serves four directions, turned about the middle of the picture. It therefore has to
  // keep pointing right here.
  const Shape arrow = Either(Stroke({{14, 32}, {44, 32}}, 9), Polygon({{35, 16}, {52, 32}, {35, 48}}, 2));
  add("arrow_right", Sign().Add(arrow)), add("arrow_left", Sign().Add(Turned2D(arrow, {32, 32}, 180)));
  add("arrow_up", Sign().Add(Turned2D(arrow, {32, 32}, -90))),
      add("arrow_down", Sign().Add(Turned2D(arrow, {32, 32}, 90)));
  // Signs for the touch buttons. The heads of the figures are a little away from their bodies.
  add("run",
      Sign().Add(Either(
          Either(Disc({41, 13}, 6.5f), Stroke({{36, 23}, {29, 37}}, 9)),
          Either(Either(Stroke({{30, 37}, {40, 42}, {37, 54}}, 6.5f), Stroke({{28, 37}, {22, 46}, {11, 46}}, 6.5f)),
                 Either(Stroke({{36, 23}, {44, 32}, {52, 28}}, 5), Stroke({{35, 23}, {23, 22}, {17, 30}}, 5))))));
  add("jump",
      Sign()
          .Add(Either(
              Either(Disc({33, 12}, 6.5f), Stroke({{32, 23}, {31, 33}}, 9.5f)),
              Either(Either(Stroke({{33, 34}, {42, 38}, {39, 47}}, 6.5f), Stroke({{29, 34}, {21, 39}, {25, 48}}, 6.5f)),
                     Either(Stroke({{34, 23}, {45, 20}, {50, 11}}, 5), Stroke({{30, 23}, {19, 20}, {14, 11}}, 5)))))
          .Add(Stroke({{20, 56}, {44, 56}}, 3.5f), GOLD, GOLD));
  {
    Shape hand = Oblong({20, 28}, {45, 54}, 9);
    // The lower ends of the fingers lie closer together than their tips: 22.5 and 43 at the top
    // become about 23.9 and 41.4 in the palm, which spreads the hand.
    for (vec2 tip : {vec2(22.5f, 19), vec2(29.5f, 13), vec2(36.5f, 14), vec2(43, 20)})
      hand = Either(hand, Stroke({tip, {tip.x * 0.85f + 4.8f, 38}}, 6));
    add("hand", Sign().Add(Either(hand, Stroke({{11, 33}, {18, 41}, {26, 47}}, 6.5f))));
  }
  {
    const Shape half = Either(Arc(c, 18, 6, -62, 78), Polygon({{42, 34}, {58, 34}, {50, 45}}, 1));
    // The second arrow is the first one turned by half a circle about c, so the two chase each
    // other.
    add("reload", Sign().Add(half).Add(Turned2D(half, c, 180)));
  }
  {
    Shape sight = Either(Arc(c, 17, 5, 0, 360), Disc(c, 4));
    // The four marks cross the ring, from 12 pixels to 24 pixels away from the middle row, and
    // stop short of the dot.
    for (int i = 0; i < 4; i++) sight = Either(sight, Turned2D(Stroke({{32, 8}, {32, 20}}, 4.5f), c, float(i) * 90));
    add("target", Sign().Add(sight, Rgb(0xFF9A80), Rgb(0xD8412F)));
  }
  const Shape body = Oblong({14, 28}, {50, 53}, 5), hole = Either(Disc({32, 38}, 4), Oblong({30, 38}, {34, 47}, 1.5f));
  // The shackle goes first, so that the body covers its lower ends, and the keyhole last.
  add("lock", Sign()
                  .Add(Either(Arc({32, 25}, 11, 6, -90, 90),
                              Either(Oblong({18, 24}, {24, 32}, 0), Oblong({40, 24}, {46, 32}, 0))),
                       Rgb(0xD3DAE3), Rgb(0x9AA5B4))
                  .Add(body, LIGHT_GOLD, GOLD)
                  .Line(hole));
  const Shape up = Either(Polygon({{32, 8}, {52, 29}, {12, 29}}, 2), Oblong({23, 27}, {41, 53}, 3));
  add("buff", Sign().Add(up, Rgb(0xC8F58A), Rgb(0x4FA83F))),
      add("debuff", Sign().Add(Turned2D(up, {32, 31}, 180), Rgb(0xFF9A80), Rgb(0xC8303A)));
  add("quest", Sign().Add(Either(Polygon({{25, 9}, {39, 9}, {36, 38}, {28, 38}}, 2), Disc({32, 49}, 5.5f)), LIGHT_GOLD,
                          Rgb(0xF0A020)));
  // An arc open at the lower left, a short stem below it and a dot.
  add("quest_done", Sign().Add(Either(Either(Arc({32, 22}, 11, 8.5f, -95, 150), Oblong({27.8f, 31}, {36.3f, 41}, 2)),
                                      Disc({32, 50}, 5.2f)),
                               LIGHT_GOLD, Rgb(0xF0A020)));
  return all;
}

// ---------------------------------------------------------------- skills
class Field {
 public:
  Picture picture{SIZE, SIZE};
  // The frame is made by painting ever smaller tiles over each other: 1.5 pixels of dark, 2 of
  // gold, 1 of dark, and then the field, which starts 4.5 pixels in.
  Field(unsigned light, unsigned deep) {
    const Shape tile = Oblong({3, 3}, {61, 61}, 10);
    Paint(picture, tile, INK), Paint(picture, Grown(tile, -1.5f), Fade(LIGHT_GOLD, DARK_GOLD, 3, 61)),
        Paint(picture, Grown(tile, -3.5f), INK);
    Paint(picture, inside, [=](vec2 p) {
      // The light colour fills the middle up to 4 pixels from (32, 30) and has given way to the
      // deep one at 40.
      return glm::mix(Rgb(light), Rgb(deep), glm::smoothstep(4.f, 40.f, glm::distance(p, vec2(32, 30))));
    });
  }
  Field& Glow(vec2 at, float radius, unsigned color, float strength = 0.9f) {
    Paint(picture, inside, [=](vec2 p) {
      // Strongest at `at` and gone at `radius`, which must not be 0. Halfway out the default
      // strength of 0.9 has fallen to about 0.32.
      return Clear(Rgb(color), strength * std::pow(glm::clamp(1 - glm::distance(p, at) / radius, 0.f, 1.f), 1.5f));
    });
    return *this;
  }
  Field& Add(const Shape& shape, unsigned top, unsigned bottom, bool edge = true) {
    // The dark edge is the shape grown by 1.8 pixels and painted under it. Details that lie on an
    // earlier shape pass false to go without. Both layers are cut with `inside`, so nothing
    // reaches the frame.
    if (edge) Paint(picture, Both(inside, Grown(shape, 1.8f)), Clear(INK, 0.8f));
    Paint(picture, Both(inside, shape), Fade(Rgb(top), Rgb(bottom), 12, 52));
    return *this;
  }

 private:
  // Ready before the body of the constructor runs, which already paints with it. Its tile must be
  // the same as the one there.
  Shape inside = Grown(Oblong({3, 3}, {61, 61}, 10), -4.5f);
};

std::vector<std::pair<std::string, Picture>> Skills() {
  std::vector<std::pair<std::string, Picture>> all;
  // Takes the picture as it is, without Outlined, as the frame already sets it off from the
  // background.
  const auto add = [&](const char* name, const Field& field) { all.push_back({name, field.picture}); };
  const vec2 c(32, 32);
  const auto cut = [](vec2 from, vec2 by, vec2 to, float thick) {  // a stroke that swells and thins out
    std::vector<vec2> out, back;
    for (int i = 0; i <= 14; i++) {
      const float t = float(i) / 14;
      // A point on the curve that leaves `from` towards `by` and arrives at `to`; `way` is its
      // direction there. `by` must differ from both ends, or there would be no direction to
      // normalize.
      const vec2 p = glm::mix(glm::mix(from, by, t), glm::mix(by, to, t), t),
                 way = glm::normalize(glm::mix(by - from, to - by, t));
      // The sine is 0 at both ends, so the stroke runs out into points. The power moves the widest
      // place forward, to about 0.4 of the way.
      const vec2 side = vec2(-way.y, way.x) * thick * std::sin(PI * std::pow(t, 0.75f));
      // One side bulges fully and the other by 0.35, so a thickness of 7 gives about 9.5 pixels at
      // the widest. The second side is collected backwards, so that the two together run once
      // around the stroke.
      out.push_back(p + side), back.insert(back.begin(), p - side * 0.35f);
    }
    out.insert(out.end(), back.begin(), back.end());
    return Polygon(out);
  };
  add("skill_slash", Field(0xD8603A, 0x5A1E22)
                         .Glow({34, 32}, 26, 0xFFD08A, 0.7f)
                         .Add(cut({10, 44}, {46, 52}, {54, 12}, 7), 0xFFFFFF, 0xFFC890)
                         .Add(cut({11, 30}, {36, 38}, {42, 10}, 4.5f), 0xFFF0D8, 0xFFA870));
  {
    // Tail and side flames reach to the upper right, so the ball seems to fall to the lower left.
    const Shape tail = Polygon({{52, 10}, {39, 41}, {19, 26}}, 3),
                side = Either(Polygon({{55, 25}, {40, 42}, {30, 32}}, 1), Polygon({{38, 9}, {30, 32}, {18, 28}}, 1));
    // Ever smaller and lighter shapes towards the core, where just the outermost has a dark edge.
    add("skill_fireball",
        Field(0x8A2A2A, 0x2E1020)
            .Glow({27, 37}, 30, 0xFF8A30)
            .Add(Either(Either(tail, side), Disc({27, 37}, 13.5f)), 0xFFB03A, 0xE8481F)
            .Add(Either(Disc({27, 38}, 9), Polygon({{40, 22}, {34, 42}, {22, 32}}, 1)), 0xFFE070, 0xFFC03A, false)
            .Add(Disc({26, 39}, 5), 0xFFFFFF, 0xFFF6C8, false));
  }
  {
    Shape flake = Disc(c, 4);
    // One arm with two side branches, repeated every 60 degrees. The disc in the middle covers the
    // place where the arms meet.
    for (int i = 0; i < 6; i++) {
      const Shape arm = Either(Stroke({{32, 32}, {32, 11}}, 4),
                               Either(Stroke({{32, 19}, {26, 13}}, 3.2f), Stroke({{32, 19}, {38, 13}}, 3.2f)));
      flake = Either(flake, Turned2D(arm, c, float(i) * 60));
    }
    add("skill_frost", Field(0x4FA8E0, 0x1C3C78).Glow(c, 26, 0xBFF0FF, 0.7f).Add(flake, 0xFFFFFF, 0xB8E8FF));
  }
  add("skill_lightning", Field(0x7A5AD0, 0x281C5A)
                             .Glow(c, 27, 0xFFF0A0, 0.65f)
                             .Add(Polygon({{37, 8}, {17, 35}, {30, 35}, {24, 56}, {47, 27}, {34, 27}, {43, 8}}, 0.6f),
                                  0xFFFFFF, 0xFFD23A));
  add("skill_heal", Field(0x5CC26A, 0x1C5A3A)
                        .Glow(c, 28, 0xF0FFB0, 0.7f)
                        .Add(Either(Oblong({25, 13}, {39, 51}, 4), Oblong({13, 25}, {51, 39}, 4)), 0xFFFFFF, 0xC8F5B0)
                        .Add(Star({47, 17}, 6, 1.8f, 4), 0xFFFFFF, 0xFFFFFF, false)
                        .Add(Star({17, 47}, 5, 1.5f, 4), 0xFFFFFF, 0xFFFFFF, false));
  {
    // The same outline is used three times: whole for the golden rim, 4 pixels smaller for the
    // blue face, and that face once more for its lighter half.
    const Shape shield = Polygon({{32, 11}, {49, 17}, {48, 33}, {32, 53}, {16, 33}, {15, 17}}, 1.5f);
    add("skill_shield", Field(0x5A8AC8, 0x1E2E5A)
                            .Glow(c, 28, 0xA0E0FF, 0.6f)
                            .Add(shield, 0xFFE9A8, 0xC98A3A)
                            .Add(Grown(shield, -4), 0x7FC0F5, 0x2F62B0, false)
                            .Add(Both(Grown(shield, -4), [](vec2 p) { return p.x - 32; }), 0xB0DCFF, 0x4F86D0, false));
  }
  {
    const auto chevron = [](float x) { return Stroke({{x, 17}, {x + 13, 32}, {x, 47}}, 7); };
    // The colours grow lighter from left to right, which gives the three their direction.
    add("skill_haste", Field(0xE8A83A, 0x7A3A1A)
                           .Glow({42, 32}, 26, 0xFFF6B0, 0.7f)
                           .Add(chevron(12), 0xFFE0A0, 0xF0A840)
                           .Add(chevron(24), 0xFFF0C8, 0xFFC860)
                           .Add(chevron(36), 0xFFFFFF, 0xFFE8A0));
  }
  {
    const Shape drop = Either(Disc({32, 38}, 14), Polygon({{32, 9}, {44, 31}, {20, 31}}, 1));
    add("skill_poison",
        Field(0x6A8A2A, 0x24341A)
            .Glow(c, 26, 0xC8FF5A, 0.55f)
            .Add(drop, 0xD0F55A, 0x4F9A2A)
            .Add(Either(Disc({27, 38}, 3.6f), Disc({37, 38}, 3.6f)), 0x24341A, 0x24341A, false)
            .Add(Either(Oblong({28, 45}, {30.5f, 49}, 1), Oblong({33.5f, 45}, {36, 49}, 1)), 0x24341A, 0x24341A, false)
            .Add(Disc({49, 21}, 4), 0xD0F55A, 0x8AC83A)
            .Add(Disc({14, 24}, 3), 0xD0F55A, 0x8AC83A));
  }
  // The ring is painted first, so that the stars lie in front of it. The outer two lean away from
  // the middle by 15 degrees.
  add("skill_stun", Field(0x8A5AA8, 0x34204A)
                        .Glow({32, 36}, 26, 0xFFE08A, 0.5f)
                        .Add(Rim(Ellipse({32, 37}, {21, 9}), 3), 0xFFD88A, 0xE8A040)
                        .Add(Star({32, 21}, 11, 4.8f, 5), 0xFFFFFF, 0xFFD23A)
                        .Add(Star({14, 38}, 8, 3.5f, 5, -15), 0xFFF6C8, 0xFFC83A)
                        .Add(Star({50, 38}, 8, 3.5f, 5, 15), 0xFFF6C8, 0xFFC83A));
  add("skill_summon", Field(0x4A4AA0, 0x1A1438)
                          .Glow(c, 27, 0xA88BFF, 0.8f)
                          .Add(Rim(Disc(c, 21), 3), 0xE0D0FF, 0xA080F0)
                          .Add(Rim(Star(c, 18, 8, 5), 2.2f), 0xFFFFFF, 0xC8B0FF)
                          .Add(Either(Either(Disc({32, 36}, 5.5f), Disc({25, 29}, 2.7f)),
                                      Either(Disc({32, 26}, 2.7f), Disc({39, 29}, 2.7f))),
                               0xFFFFFF, 0xFFE8A0, false));
  {
    Shape swirl = Disc(c, 4.5f);
    // One arm of two arcs, repeated every 120 degrees.
    for (int i = 0; i < 3; i++)
      swirl = Either(swirl, Turned2D(Either(Arc({32, 24}, 9, 4.6f, -10, 170), Arc({30, 26}, 18.5f, 3.6f, 10, 92)), c,
                                     float(i) * 120));
    add("skill_teleport", Field(0x3A6AB8, 0x1A1A4A).Glow(c, 28, 0x70F0FF, 0.7f).Add(swirl, 0xFFFFFF, 0x8AE0FF));
  }
  {
    const Shape wing = Either(Either(Polygon({{35, 28}, {53, 13}, {50, 28}, {38, 37}}, 1.5f),
                                     Polygon({{36, 33}, {51, 27}, {46, 38}, {37, 42}}, 1.5f)),
                              Polygon({{36, 39}, {46, 37}, {41, 46}, {36, 47}}, 1.2f));
    // Folds the picture at x = 32, so one wing is enough for both: a point at 20 looks up the wing
    // at 44. The wing must lie entirely to the right of the middle.
    const Shape wings = [=](vec2 p) { return wing({32 + std::abs(p.x - 32), p.y}); };
    add("skill_resurrection",
        Field(0xF0B84A, 0x8A3A2A)
            .Glow({32, 26}, 32, 0xFFFFE0, 0.95f)
            .Add(wings, 0xFFFFFF, 0xFFE8B8)
            .Add(Either(Disc({32, 23}, 5), Polygon({{27.5f, 30}, {36.5f, 30}, {33.5f, 53}, {30.5f, 53}}, 1.5f)),
                 0xFFFFFF, 0xFFD070)
            .Add(Rim(Ellipse({32, 14}, {8, 3}), 2), 0xFFFFC0, 0xFFE070, false));
  }
  {
    // A table upside down, between two arrows that turn it.
    const Shape table =
        Either(Oblong({13, 33}, {51, 39}, 1.5f), Either(Oblong({17, 17}, {22, 34}, 1), Oblong({42, 17}, {47, 34}, 1)));
    // The two arcs and their arrowheads lie opposite each other, half a turn apart. The table is
    // painted after them and tilted by 28 degrees.
    add("skill_table_turner",
        Field(0xD88A3A, 0x5A2420)
            .Glow({32, 30}, 26, 0xFFE0A0, 0.6f)
            .Add(Either(Arc(c, 21, 4.5f, 105, 165), Arc(c, 21, 4.5f, -75, -15)), 0xFFFFFF, 0xFFE0B0)
            .Add(Either(Polygon({{25, 5}, {36, 11}, {26, 17}}, 0.6f), Polygon({{39, 59}, {28, 53}, {38, 47}}, 0.6f)),
                 0xFFFFFF, 0xFFE0B0)
            .Add(Turned2D(Shifted(table, {0, 2}), c, -28), 0xE8A860, 0x8A4E2A));
  }
  {
    // A speech bubble with a dagger and a dot: an exclamation mark.
    const Shape bubble = Either(Oblong({10, 10}, {54, 48}, 9), Polygon({{17, 44}, {31, 46}, {15, 57}}, 1));
    add("skill_last_word",
        Field(0xB83A3A, 0x3A1220)
            .Glow(c, 28, 0xFFB080, 0.6f)
            .Add(bubble, 0xFFF8E8, 0xF0D0A0)
            .Add(Polygon({{28, 17}, {36, 17}, {35, 30}, {32, 37}, {29, 30}}, 0.4f), 0xE0503A, 0xA82A2A, false)
            .Add(Either(Oblong({24, 15}, {40, 18.5f}, 1), Disc({32, 42}, 3)), 0xC8402F, 0xA82A2A, false));
  }
  {
    const Shape cloud = Either(Either(Disc({22, 21}, 9), Disc({34, 17}, 10.5f)),
                               Either(Disc({45, 22}, 7.5f), Oblong({14, 20}, {52, 30}, 5)));
    // Kept in a variable because the arrows are added in a loop.
    Field field(0x6AA05A, 0x1E4034);
    field.Glow({32, 24}, 28, 0xE8FFB0, 0.55f);
    for (vec2 tip : {vec2(18, 50), vec2(31, 55), vec2(44, 50)}) {
      // Shaft first and head second, so the head covers the shaft's lower end. Both are placed
      // from the tip.
      field.Add(Stroke({tip + vec2(5, -22), tip + vec2(1, -5)}, 2.6f), 0xE8C890, 0xC89858);
      field.Add(Polygon({tip, tip + vec2(-3.6f, -8.5f), tip + vec2(5.2f, -6.5f)}, 0.4f), 0xFFFFFF, 0xD0E0E8);
    }
    // The cloud comes last and hides the upper ends of the outer two shafts, which begin at row 28
    // while the cloud reaches down to about 30.
    add("skill_arrow_weather", field.Add(cloud, 0xFFFFFF, 0xB8D0C8));
  }
  {
    // One arrow through three rings.
    Field field(0xC8A03A, 0x4A3A1A);
    field.Glow({40, 24}, 30, 0xFFF6B0, 0.7f);
    // The rings are narrow ellipses, turned by 45 degrees about their own middles, with the
    // middles in a row along the arrow's line.
    for (vec2 at : {vec2(20, 44), vec2(31, 33), vec2(42, 22)})
      field.Add(Turned2D(Rim(Ellipse(at, {5, 12}), 3.4f), at, 45), 0xFF9A70, 0xC83A2F);
    const Shape feathers = Either(Stroke({{14, 50}, {8, 49}}, 3), Stroke({{14, 50}, {15, 56}}, 3));
    // Painted after the rings, so the shaft stays visible along its whole length.
    add("skill_one_for_everybody", field.Add(Either(Stroke({{11, 53}, {47, 17}}, 3.4f), feathers), 0xFFFFFF, 0xFFE8C0)
                                       .Add(Polygon({{56, 8}, {51, 22}, {42, 13}}, 0.6f), 0xFFFFFF, 0xE0ECF4));
  }
  {
    // The sun, wearing sunglasses.
    Shape glasses = Either(Oblong({18, 26}, {31, 35}, 3.5f), Oblong({33, 26}, {46, 35}, 3.5f));
    // A bar along the top closes the gap of 2 pixels between the lenses.
    glasses = Either(glasses, Oblong({17, 26}, {47, 28.5f}, 1));
    add("skill_hot_weather", Field(0xF08A2A, 0x8A2418)
                                 .Glow(c, 30, 0xFFF080, 0.8f)
                                 .Add(Star(c, 25, 17, 10), 0xFFD040, 0xF0701F)
                                 .Add(Disc(c, 15.5f), 0xFFF6A0, 0xFFC83A, false)
                                 .Add(glasses, 0x3A2430, 0x241820, false)
                                 .Add(Either(Stroke({{21, 31}, {24, 28}}, 1.6f), Stroke({{36, 31}, {39, 28}}, 1.6f)),
                                      0xA0D8F0, 0xA0D8F0, false)
                                 .Add(Arc({32, 34}, 7.5f, 2, 125, 235), 0xA83A1F, 0xA83A1F, false));
  }
  {
    // Three bolts at once, and what one throws at parties.
    const Shape bolt = Polygon({{34, 10}, {23, 33}, {30, 33}, {27, 53}, {42, 27}, {34, 27}, {40, 10}}, 0.5f);
    const auto small = [&](float x, float turn) {
      // A smaller copy of the bolt: the point is stretched about (x, 33) before it is looked up.
      // The result is multiplied by 0.72 again so that it stays a distance in pixels, otherwise
      // the dark edge would have the wrong width.
      return Turned2D([=](vec2 p) { return bolt((p - vec2(x, 33)) / 0.72f + vec2(32, 32)) * 0.72f; }, {x, 33}, turn);
    };
    add("skill_thunder_party", Field(0x6A4AC8, 0x201450)
                                   .Glow(c, 28, 0xE0B0FF, 0.7f)
                                   .Add(Either(small(16, 16), small(48, -16)), 0xF0E0FF, 0xB090FF)
                                   .Add(bolt, 0xFFFFFF, 0xFFD23A)
                                   .Add(Either(Disc({13, 14}, 2.4f), Disc({49, 51}, 2.4f)), 0xFF80B0, 0xFF80B0, false)
                                   .Add(Either(Disc({23, 12}, 2), Disc({40, 52}, 2)), 0x80F0D0, 0x80F0D0, false)
                                   .Add(Either(Disc({50, 13}, 2.4f), Disc({15, 51}, 2.4f)), 0xFFE060, 0xFFE060, false));
  }
  return all;
}
}  // namespace

// Gathers all icons under one heading, from models, armour, skills and signs, and lays them out on
// a board at the end. Models are fetched from the studio by name, and those drawn through parts[0]
// need at least one part.
void MakeIcons(Studio& studio) {
  // An item brings its own direction of view and roll along with its mesh.
  for (const Item& item : Items()) studio.Keep("icons", item.name, OfMesh(item.mesh, item.from, item.roll));
  for (const char* name : {"herb", "mushroom", "mushroom_brown", "glowcap", "gold_coins", "arrow", "item_bag"})
    studio.Keep("icons", name,
                OfMesh(studio.Get(name).parts[0].mesh,
                       name == std::string("arrow") ? vec3(-1, 0.15f, 0.2f) : vec3(0.5f, 0.7f, 1),
                       name == std::string("arrow") ? 45.f : 0.f));
  // What players build, and ride.
  for (const char* name :
       {"chest", "workbench", "furnace", "campfire", "build_wall", "build_wall_window", "build_wall_door", "build_door",
        "build_floor", "build_roof", "build_stairs", "bush_berries", "cart", "horse"}) {
    // These may have several parts on moving bones, so the whole model is drawn in its rest pose
    // and not just its first part.
    const Model& model = studio.Get(name);
    studio.Keep("icons", name, OfSurface(Posed(model, Rest(model.skeleton)), {0.7f, 0.55f, 1}, 0));
  }
  // Weapons lie across the picture, their end at the upper right.
  for (const char* name : {"sword", "dagger", "axe", "mace", "sword_two_hand", "bow", "quiver", "staff", "wand",
                           "pickaxe", "hatchet", "dawnbringer", "farsight", "emberheart"}) {
    // A copy, since it is scaled and bent below and the model in the studio must keep its shape.
    Mesh mesh = studio.Get(name).parts[0].mesh;
    // As a string, because comparing the bare pointers would not compare the letters.
    const std::string n = name;
    if (n != "quiver" && n != "bow" && n != "pickaxe")
      mesh.Scale(vec3(1.5f, 1, 1.35f));  // long thin things would be lost at this size
    // The bow is left out of the scaling above and thickened along its curved limbs here, which a
    // plain scale would flatten or stretch.
    if (n == "bow") mesh = Stout(mesh);
    // The roll of -45 degrees is what lays them across. The quiver is seen from the front, the
    // others from the side.
    studio.Keep("icons", name, OfMesh(mesh, n == "quiver" ? vec3(0.3f, 0.3f, 1) : vec3(-1, 0.12f, 0.28f), -45));
  }
  // The other way round from the weapons above: x and y are thickened, z keeps its length, and the
  // roll is +45 instead of -45.
  for (const char* name : {"musket", "thunder_musket"})
    studio.Keep("icons", name,
                OfMesh(Mesh(studio.Get(name).parts[0].mesh).Scale({1.4f, 1.4f, 1}), {-1, 0.15f, 0.2f}, 45));
  for (const char* name : {"shield", "pot_lid", "oak_shield", "silver_tray"})
    studio.Keep("icons", name, OfMesh(studio.Get(name).parts[0].mesh, {0.4f, 0.12f, 1}, 0));
  for (const auto& [set, parts] : ArmorSets())
    for (const Part& part : parts) {
      // Copied for the same reason as the weapons, as the gloves are moved before drawing.
      Mesh mesh = part.mesh;
      // At rest the hands are far apart, which would make them tiny in the picture. Both move 0.42
      // towards the middle, so a wrist at 0.485 comes to 0.065.
      if (part.name == "hands")
        mesh.Bend([](vec3 p) { return vec3(p.x - (p.x > 0 ? 0.42f : -0.42f), p.y, p.z); });  // a pair, side by side
      studio.Keep("icons", "armor_" + set + "_" + part.name, OfMesh(mesh, {0.45f, 0.25f, 1}, 0));
    }
  // Skills and signs are finished pictures and are kept without going through OfMesh.
  for (const auto& [name, picture] : Skills()) studio.Keep("icons", name, picture);
  for (const auto& [name, picture] : Signs()) studio.Keep("icons", name, picture);
  {
    // The pointer's tip is its upper left pixel.
    Picture pointer(32, 32);
    const Shape shape = Polygon({{3, 3}, {23, 16}, {14.5f, 17.5f}, {10.5f, 25.5f}}, 0.5f);
    // Painted from back to front: a faint shadow, shifted to the lower right, a dark edge 1.8
    // pixels wide, and the pointer itself. It skips Outlined, whose centred shadow and wider line
    // are meant for icons.
    Paint(pointer, Shifted(Grown(shape, 1.5f), {1, 2}), Clear(INK, 0.35f), 3), Paint(pointer, Grown(shape, 1.8f), INK),
        Paint(pointer, shape, Fade(Rgb(0xFFFFFF), GOLD, 4, 26));
    studio.Keep("icons", "cursor", pointer);
  }
  // Comes last, so that the icons kept above are there to be laid out.
  studio.Board("icons", "icons");
}
}  // namespace art
