// The pieces windows are built from. Most are stretched: corners keep their size, edges and middle grow.
#include "Studio.h"

namespace art {
namespace {
const vec4 INK = Rgb(0x15101A), NIGHT = Rgb(0x2D2634), GOLD = Rgb(0xD9A451), LIGHT_GOLD = Rgb(0xFFE2A0),
           DARK_GOLD = Rgb(0x8A5A2B), CREAM = Rgb(0xFFF1D6);
// Replaces the alpha instead of scaling it, so the two ends of a fade can share one colour and
// differ only in how solid they are.
vec4 Clear(vec4 color, float solid) { return {vec3(color), solid}; }

// Add hands each picture to the studio and appends its entry to the text, so the entries in the
// JSON follow the order of the calls. The studio is held by reference and must outlive this
// object.
class Pieces {
 public:
  explicit Pieces(Studio& studio) : studio(studio) {}
  void Add(const std::string& name, const Picture& p, int border) { Add(name, p, border, border, border, border); }
  void Add(const std::string& name, const Picture& p, int left, int top, int right, int bottom) {
    studio.Keep("textures", name, p);
    // A comma goes before every entry but the first. The name is inserted unescaped, so it must
    // not hold quotes or backslashes.
    text += (text.empty() ? "" : ",\n") + std::string("  { \"name\": \"") + name + "\", \"border\": [" +
            std::to_string(left) + ", " + std::to_string(top) + ", " + std::to_string(right) + ", " +
            std::to_string(bottom) + "] }";
  }
  // The list is written only when the object leaves scope. In MakeInterface that is after the
  // Board call, once every Add has run.
  ~Pieces() {
    studio.Write("textures/interface.json", "{ \"class\": \"SpriteBorders\", \"pictures\": [\n" + text + "\n] }\n");
  }

 private:
  Studio& studio;
  std::string text;
};

// A soft shadow, a dark line, a metal rim that catches light from above, and what is inside.
Picture Framed(int size, float corner, vec4 top, vec4 bottom, vec4 rimTop, vec4 rimBottom, float rim,
               float shadow = 3) {
  Picture p(size, size);
  const float s = float(size), m = shadow;
  // The body sits one pixel above the middle, leaving more room for the shadow below. With size 48
  // and shadow 2 it spans (2, 1) to (46, 45).
  const Shape body = Oblong({m, m - 1}, {s - m, s - m - 1}, corner);
  // A shadow of 1 paints none, but still serves as the margin.
  if (shadow > 1) Paint(p, Shifted(body, {0, 1.5f}), Clear(INK, 0.45f), shadow * 2);
  Paint(p, body, INK);
  // Each smaller shape covers the one before, and what stays visible is a band. With a rim of 1.5
  // the insets are 1, 2.5 and 3.5: a dark line, the metal, a thinner dark line, then the filling.
  // The order must stay from outside to inside.
  Paint(p, Grown(body, -1), Fade(rimTop, rimBottom, m, s - m));
  Paint(p, Grown(body, -1 - rim), Clear(INK, 0.85f));
  Paint(p, Grown(body, -2 - rim), Fade(top, bottom, m, s - m));
  return p;
}
Picture Button(vec4 top, vec4 bottom, vec4 rim, bool pressed = false) {
  Picture p = Framed(48, 9, top, bottom, Mix(rim, CREAM, pressed ? 0 : 0.35f), Bright(rim, 0.6f), 1.5f, 2);
  // The second shape keeps only what lies above y = 8, so the shade follows the rounded top
  // corners but ends in a straight edge. Its fade runs out at 9, just past that cut.
  if (pressed)
    Paint(p, Both(Oblong({5, 4}, {43, 12}, 5), [](vec2 q) { return q.y - 8; }),
          Fade(Clear(INK, 0.5f), Clear(INK, 0), 4, 9));
  else Paint(p, Oblong({7, 5}, {41, 7}, 1), Clear(CREAM, 0.28f));
  return p;
}
}  // namespace

void MakeInterface(Studio& studio) {
  Pieces all(studio);
  Picture panel = Framed(64, 11, Clear(Rgb(0x352D3E), 0.95f), Clear(Rgb(0x241E2B), 0.95f), LIGHT_GOLD, DARK_GOLD, 2, 4);
  for (vec2 c : {vec2(10, 9), vec2(54, 9), vec2(10, 53), vec2(54, 53)}) {  // a stud in each corner
    Paint(panel, Disc(c, 3.6f), INK);
    Paint(panel, Disc(c, 2.6f), Fade(LIGHT_GOLD, DARK_GOLD, c.y - 2, c.y + 3));
  }
  // The border must cover the studs, or they would stretch with the panel. The lower ones reach
  // furthest in, 53 - 3.6 = 49.4, which is 14.6 from the bottom and well within 20.
  all.Add("panel", panel, 20);
  all.Add("panel_plain",
          Framed(32, 7, Clear(Rgb(0x1D1823), 0.72f), Clear(Rgb(0x1D1823), 0.72f), Clear(GOLD, 0.35f), Clear(GOLD, 0.2f),
                 1, 1),
          12);
  all.Add("title", Framed(48, 8, Rgb(0x9C4A33), Rgb(0x6E2E28), LIGHT_GOLD, DARK_GOLD, 1.5f, 2), 14);
  // All four states share size, corner and border, so swapping them leaves the layout alone. The
  // pressed one is darker at the top than at the bottom, the reverse of the others, and so looks
  // sunken.
  all.Add("button", Button(Rgb(0xB0733C), Rgb(0x7E4A26), GOLD), 14);
  all.Add("button_hover", Button(Rgb(0xD08E4C), Rgb(0x98602F), LIGHT_GOLD), 14);
  all.Add("button_pressed", Button(Rgb(0x7A4A26), Rgb(0x8E5A2E), GOLD, true), 14);
  all.Add("button_disabled", Button(Rgb(0x5F5862), Rgb(0x4A444E), Rgb(0x857D88)), 14);
  all.Add("input", Framed(32, 6, Rgb(0x17121C), Rgb(0x221C29), DARK_GOLD, GOLD, 1, 1), 10);
  all.Add("input_focused", Framed(32, 6, Rgb(0x1B1622), Rgb(0x2A2233), LIGHT_GOLD, LIGHT_GOLD, 1.5f, 1), 10);
  all.Add("slot", Framed(64, 8, Rgb(0x1A151F), Rgb(0x2B2433), DARK_GOLD, GOLD, 1.5f, 1), 16);
  all.Add("slot_selected", Framed(64, 8, Rgb(0x3A2E2A), Rgb(0x4C3A2C), CREAM, LIGHT_GOLD, 3, 1), 16);
  // How rare an item is: its slot shines from below.
  const auto rarity = [&](const char* name, vec4 color, float strength) {
    Picture p(64, 64);
    // The same outline Framed makes for "slot" (size 64, corner 8, shadow 1), shrunk by 2 plus its
    // rim of 1.5. The shine therefore fills just the inside of the slot; change both together, and
    // the border of 16 too.
    const Shape inside = Grown(Oblong({1, 0}, {63, 62}, 8), -3.5f);
    Paint(p, inside, Fade(Clear(color, 0), Clear(color, strength), 10, 60));
    Paint(p, Rim(inside, 2), Fade(Clear(color, 0.15f), color, 4, 56));
    all.Add(name, p, 16);
  };
  rarity("rarity_common", Rgb(0xB9AB97), 0.25f);
  rarity("rarity_fine", Rgb(0x8FCF4C), 0.6f);
  rarity("rarity_heroic", Rgb(0xFFBE46), 0.8f);
  all.Add("check_box", Framed(32, 6, Rgb(0x17121C), Rgb(0x221C29), DARK_GOLD, GOLD, 1.5f, 1), 10);
  {
    Picture p(32, 32);
    const Shape mark = Stroke({{8, 16.5f}, {13.5f, 22.5f}, {24.5f, 9.5f}}, 4.6f);
    // The wider ink goes first, so 1.5 pixels of it remain as an outline.
    Paint(p, Grown(mark, 1.5f), INK), Paint(p, mark, Fade(Rgb(0xD6F28A), Rgb(0x7FC04A), 8, 24));
    all.Add("check_mark", p, 0);
  }
  {
    Picture track(32, 16), fill(32, 16), knob(32, 32);
    Paint(track, Oblong({1, 3}, {31, 13}, 5), INK),
        Paint(track, Oblong({2, 4}, {30, 12}, 4), Fade(Rgb(0x120E17), Rgb(0x3A3142), 4, 12));
    // The same oblong as the groove inside the track, with equal picture size and borders, so the
    // two line up when drawn over the same rectangle.
    Paint(fill, Oblong({2, 4}, {30, 12}, 4), Fade(LIGHT_GOLD, Rgb(0xC07A30), 4, 12));
    Paint(knob, Disc({16, 17}, 13), Clear(INK, 0.5f), 4), Paint(knob, Disc({16, 16}, 12), INK);
    Paint(knob, Disc({16, 16}, 11), Fade(LIGHT_GOLD, DARK_GOLD, 5, 27)),
        Paint(knob, Disc({16, 16}, 8), Fade(Rgb(0xB97A3C), Rgb(0xE8B769), 8, 24));
    all.Add("slider_track", track, 8, 4, 8, 4), all.Add("slider_fill", fill, 8, 4, 8, 4),
        all.Add("slider_knob", knob, 0);
  }
  {
    Picture track(16, 32), knob(16, 32);
    Paint(track, Oblong({3, 1}, {13, 31}, 5), Clear(INK, 0.75f));
    Paint(knob, Oblong({3, 1}, {13, 31}, 5), INK),
        Paint(knob, Oblong({4, 2}, {12, 30}, 4), Fade(Rgb(0xC08A4A), Rgb(0x94622F), 2, 30));
    // The borders of 8 at top and bottom hold the rounded ends, which reach 1 + 5 = 6 pixels in,
    // so only the straight part grows with the length.
    all.Add("scroll_track", track, 4, 8, 4, 8), all.Add("scroll_knob", knob, 4, 8, 4, 8);
  }
  {
    // Bars are white inside: the game tints them red, blue or green.
    Picture frame(48, 24), fill(32, 16);
    const Shape body = Oblong({1, 1}, {47, 23}, 6);
    // The opening, 3 pixels in, runs from (4, 4) to (44, 20). It is 16 high, as is the fill.
    Paint(frame, body, INK), Paint(frame, Grown(body, -1), Fade(LIGHT_GOLD, DARK_GOLD, 1, 23)),
        Paint(frame, Grown(body, -3), Fade(Rgb(0x0E0A12), Rgb(0x2A2330), 3, 21));
    Paint(fill, Oblong({0, 0}, {32, 16}, 3), Fade(Rgb(0xFFFFFF), Rgb(0x9A9AA2), 0, 16));
    // The highlight ends at y = 5, inside the top border of 6, so it keeps its thickness when the
    // bar is stretched.
    Paint(fill, Oblong({2, 2}, {30, 5}, 1.5f), Rgb(0xFFFFFF));
    all.Add("bar_frame", frame, 10, 8, 10, 8), all.Add("bar_fill", fill, 6, 6, 6, 6);
  }
  {
    Picture ring(160, 160), knob(80, 80);
    const vec2 c(80, 80);
    Paint(ring, Disc(c, 76), Clear(INK, 0.35f)), Paint(ring, Rim(Disc(c, 76), 5), Clear(CREAM, 0.55f)),
        Paint(ring, Rim(Disc(c, 50), 1.5f), Clear(CREAM, 0.2f));
    // One arrowhead pointing up, turned about the centre in quarter steps. It lies 59 to 68 from
    // the centre, between the circles of 50 and 76.
    for (int i = 0; i < 4; i++)
      Paint(ring, Turned2D(Polygon({{80, 12}, {87, 21}, {73, 21}}, 1), c, float(i) * 90), Clear(CREAM, 0.7f));
    Paint(knob, Disc({40, 42}, 35), Clear(INK, 0.4f), 5), Paint(knob, Disc({40, 40}, 34), Clear(INK, 0.8f));
    Paint(knob, Disc({40, 40}, 32), Fade(Clear(LIGHT_GOLD, 0.95f), Clear(DARK_GOLD, 0.95f), 8, 72)),
        Paint(knob, Disc({40, 40}, 27), Fade(Rgb(0xA56A38), Rgb(0xD29A56), 12, 68));
    all.Add("joystick_ring", ring, 0), all.Add("joystick_knob", knob, 0);
    Picture round(96, 96), lit(96, 96);  // buttons for fingers: dark glass, and the ring of one that is switched on
    const vec2 m(48, 47);
    Paint(round, Disc({48, 50}, 43), Clear(INK, 0.35f), 5), Paint(round, Disc(m, 44), Clear(INK, 0.75f));
    Paint(round, Rim(Disc(m, 43), 2.5f), Fade(LIGHT_GOLD, DARK_GOLD, 6, 88));
    Paint(round, Disc(m, 40), Fade(Clear(Rgb(0x52465E), 0.7f), Clear(Rgb(0x2A2233), 0.7f), 8, 86));
    // Holds only the glow and the ring, around the same centre as the dark button, so it fits when
    // laid over it.
    Paint(lit, Disc(m, 40), Clear(GOLD, 0.35f)), Paint(lit, Rim(Disc(m, 44), 5), Fade(CREAM, LIGHT_GOLD, 6, 88));
    all.Add("round_button", round, 0), all.Add("round_button_on", lit, 0);
  }
  all.Add("name", GameName(), 0);
  // ---- the soft shadow below a figure
  Picture shadow(64, 64);
  // Pixel centres are mapped to -1..1 around the middle. The smoothstep edges are reversed, so
  // alpha is 0.6 up to distance 0.25 and falls to 0 at 1; at 0.625, halfway, it is 0.3. The
  // corners lie beyond 1 and stay empty, yet every pixel keeps the same dark colour.
  for (int y = 0; y < 64; y++)
    for (int x = 0; x < 64; x++)
      shadow.At(x, y) =
          vec4(0.08f, 0.05f, 0.12f, 0.6f * glm::smoothstep(1.f, 0.25f, glm::length((vec2(x, y) + 0.5f) / 32.f - 1.f)));
  all.Add("shadow_round", shadow, 0);
  studio.Board("interface", "textures");
}
}  // namespace art
