// For the flat world seen from above: figures drawn from the same models, pixel by pixel, and a set of tiles.
#include <algorithm>
#include <cmath>

#include "Armor.h"
#include "Studio.h"

namespace art {
namespace {
constexpr int FRAME = 48, TILE = 32;
const vec4 INK = Rgb(0x2A1C26);

// Few, clear tones and a dark outline: what a hand would set pixel by pixel.
Picture Pixels(const Surface& s, View view, int size) {
  Picture large = Draw(s, size, size, view), out(size, size);
  const auto solid = [&](int x, int y) { return x >= 0 && y >= 0 && x < size && y < size && large.At(x, y).w > 0.45f; };
  for (int y = 0; y < size; y++)
    for (int x = 0; x < size; x++) {
      if (solid(x, y)) {
        const vec3 c = glm::clamp((vec3(large.At(x, y)) - 0.5f) * 1.15f + 0.58f, vec3(0), vec3(1));
        out.At(x, y) = vec4(glm::round(c * 13.f) / 13.f, 1);
      } else if (solid(x - 1, y) || solid(x + 1, y) || solid(x, y - 1) || solid(x, y + 1)) {
        out.At(x, y) = INK;
      }
    }
  return out;
}

// The beginning of a .sheet file: the picture, the size of its frames, and `more` on how they are shown.
std::string SheetHead(const std::string& picture, int size, const std::string& more = "") {
  const std::string side = std::to_string(size);
  return "{\n  \"picture\": \"art/textures/" + picture + "\", \"frameWidth\": " + side + ", \"frameHeight\": " + side +
         ", \"pixelsPerUnit\": 32,\n" + more + "  \"frames\": {";
}

// A row for each direction that the figure faces. Columns: idle 2, walk 6, attack 4, hurt 1, dead 1; figures without an
// attack have only the idle ones.
void Sheet(Studio& studio, const std::string& name, const Model& model, const std::vector<Clip>& clips, float height,
           float stout, const std::string& attack) {
  const std::pair<const char*, float> ways[] = {{"down", 0}, {"left", -90}, {"right", 90}, {"up", 180}};
  std::vector<std::tuple<const char*, std::string, std::vector<float>>> acts = {
      {"idle", "idle", {0, 0.5f}},
      {"walk", "walk", {0, 0.167f, 0.333f, 0.5f, 0.667f, 0.833f}},
      {"attack", attack, {0.05f, 0.28f, 0.45f, 0.62f}},
      {"hurt", "hurt", {0.25f}},
      {"dead", "dead", {1}}};
  if (attack.empty()) acts.resize(1);
  Picture sheet(FRAME * (attack.empty() ? 2 : 14), FRAME * 4);
  std::string text = SheetHead("sprite_" + name, FRAME,
                               "  \"pivot\": [0.5, 0.125],\n  \"clips\": { \"idle\": { \"framesPerSec\": 2.5 }, "
                               "\"walk\": { \"framesPerSec\": 10 }, "
                               "\"attack\": { \"framesPerSec\": 9, \"loop\": false } },\n");
  for (int row = 0; row < 4; row++) {
    int column = 0;
    for (const auto& [act, clipName, times] : acts) {
      const Clip& clip = *std::find_if(clips.begin(), clips.end(), [&](const Clip& c) { return c.name == clipName; });
      for (size_t i = 0; i < times.size(); i++, column++) {
        Surface s = Posed(model, clip.frames[size_t(std::lround(float(clip.frames.size() - 1) * times[i]))]);
        if (clipName == "dead") {  // lies in the middle of its frame
          vec3 low(1e9f), high(-1e9f);
          for (const Corner& c : s.corners) low = glm::min(low, c.at), high = glm::max(high, c.at);
          for (Corner& c : s.corners) c.at -= vec3(low.x + high.x, 0, low.z + high.z) / 2.f;
        }
        const quat turn = glm::angleAxis(glm::radians(ways[row].second), vec3(0, 1, 0));
        // Stouter than life, or too little of them would be seen.
        for (Corner& c : s.corners) c.at = turn * c.at * vec3(stout, 1, 1), c.normal = turn * c.normal;
        // From ahead and above; the feet stand an eighth of the frame over its lower edge.
        View view{.from = {0, 0.42f, 1}, .height = height, .sun = {-0.4f, 1.1f, 0.8f}, .ambient = 0.7f, .samples = 4};
        view.middle = vec3(0, 0.375f * height / std::cos(std::atan(0.42f)), 0);
        sheet.Lay(Pixels(s, view, FRAME), column * FRAME, row * FRAME);
        text += std::string(row + column ? "," : "") + "\n    \"" + act + "_" + ways[row].first + "_" +
                std::to_string(i + 1) + "\": [" + std::to_string(column * FRAME) + ", " + std::to_string(row * FRAME) +
                "]";
      }
    }
  }
  studio.Keep("textures", "sprite_" + name, sheet);
  studio.Write("textures/" + name + ".sheet", text + "\n  }\n}\n");
}

// Trees, houses and other things, at the same scale as the figures, each on a shadow.
void Props(Studio& studio, const std::string& name, int size, const std::vector<std::string>& models) {
  constexpr float PIXELS_A_METRE = 20, SLANT = 0.6f;
  Picture sheet(size * int(models.size()), size);
  std::string text = SheetHead("sprite_" + name, size, "  \"pivot\": [0.5, 0.25],\n");
  for (size_t i = 0; i < models.size(); i++) {
    const Model& model = studio.Get(models[i]);
    const Surface s = Posed(model, Rest(model.skeleton));
    View view{.from = {0, SLANT, 1},
              .height = float(size) / PIXELS_A_METRE,
              .sun = {-0.4f, 1.1f, 0.8f},
              .ambient = 0.7f,
              .samples = 4};
    view.middle = vec3(0, 0.25f * view.height / std::cos(std::atan(SLANT)), 0);
    vec2 wide(0);  // of its shadow
    for (const Corner& c : s.corners)
      if (c.at.y < 0.5f) wide = glm::max(wide, glm::abs(vec2(c.at.x, c.at.z)) * PIXELS_A_METRE + 3.f);
    wide.y = std::min(wide.y, wide.x * 0.5f);
    Picture frame(size, size);
    const vec2 foot(float(size) / 2, float(size) * 0.75f);
    Paint(frame, [&](vec2 p) { return (glm::length((p - foot) / wide) - 1) * 4; }, vec4(0.1f, 0.1f, 0.15f, 0.3f));
    frame.Lay(Pixels(s, view, size), 0, 0);
    sheet.Lay(frame, int(i) * size, 0);
    text += std::string(i ? "," : "") + "\n    \"" + models[i] + "\": [" + std::to_string(int(i) * size) + ", 0]";
  }
  studio.Keep("textures", "sprite_" + name, sheet);
  studio.Write("textures/" + name + ".sheet", text + "\n  }\n}\n");
}

// ---------------------------------------------------------------- tiles
using Tone = std::vector<unsigned>;
const Tone GRASS{0x5E9C46, 0x6BAA4D, 0x78B655, 0x8CC463}, EARTH{0x9C7048, 0xAB7D52, 0xB98A5C, 0xC79A6B},
    SAND{0xDDBF82, 0xE6CB8F, 0xEED69C, 0xF5E2B0}, WATER{0x3A7DB8, 0x4489C4, 0x5097D0, 0x7FBDE6},
    ROCK{0x77727C, 0x86818A, 0x959099, 0xA9A4AA}, SNOW{0xD5E2EE, 0xE2ECF5, 0xEEF5FA, 0xFFFFFF},
    DEEP{0x2C5F96, 0x336AA4, 0x3B76B0, 0x5592C8};

// Speckled ground that fits to itself on every side.
vec4 Ground(const Tone& tone, int x, int y, unsigned seed) {
  float n = 0;
  for (int period : {8, 16}) {  // smooth noise that repeats with the tile
    const float u = float(x) * float(period) / TILE, v = float(y) * float(period) / TILE;
    const int i = int(u), j = int(v);
    const float a = u - float(i), b = v - float(j);
    const auto at = [&](int p, int q) {
      return Noise(seed + unsigned(period), unsigned((p % period) + (q % period) * period));
    };
    n += glm::mix(glm::mix(at(i, j), at(i + 1, j), a), glm::mix(at(i, j + 1), at(i + 1, j + 1), a), b) * 0.5f;
  }
  const float grain = Noise(seed + 99, unsigned(x + y * TILE));
  return Rgb(tone[grain > 0.975f ? 3 : n + grain * 0.16f > 0.66f ? 2 : n + grain * 0.16f > 0.46f ? 1 : 0]);
}
Picture Plain2D(const Tone& tone, unsigned seed) {
  Picture p(TILE, TILE);
  for (int y = 0; y < TILE; y++)
    for (int x = 0; x < TILE; x++) p.At(x, y) = Ground(tone, x, y, seed);
  return p;
}
// One ground with a border to another: `inside` is below 0 where the upper one lies.
Picture Border(const Tone& low, const Tone& high, unsigned a, unsigned b, const Shape& inside) {
  Picture p(TILE, TILE);
  for (int y = 0; y < TILE; y++)
    for (int x = 0; x < TILE; x++) {
      const float d = inside({float(x) + 0.5f, float(y) + 0.5f}) + 1.6f * std::sin(float(x + y) * PI / 4) * 0.5f +
                      0.9f * std::sin(float(x - y) * PI / 8);
      const vec4 c = d < 0 ? Ground(high, x, y, b) : Ground(low, x, y, a);
      p.At(x, y) = d < 0 && d > -1.6f ? Bright(Rgb(high[3]), 1.05f) : d >= 0 && d < 2 ? vec4(vec3(c) * 0.76f, 1) : c;
    }
  return p;
}
Picture With(Picture ground, const Model& model, vec3 from, float margin) {
  const Surface s = Posed(model, Rest(model.skeleton));
  View view{.from = from, .sun = {-0.4f, 1.1f, 0.8f}, .ambient = 0.7f, .samples = 4};
  view = Fit(s, view, 1, margin);
  const auto disc = [&](vec2 p) { return (glm::length((p - vec2(16, 27)) / vec2(11, 4)) - 1) * 4; };
  Paint(ground, disc, vec4(0.1f, 0.1f, 0.15f, 0.3f));
  const Picture p = Pixels(s, view, TILE);
  int low = TILE - 1;  // stands on its shadow
  while (low > 0 && std::none_of(p.pixels.begin() + low * TILE, p.pixels.begin() + (low + 1) * TILE,
                                 [](vec4 c) { return c.w > 0; }))
    low--;
  ground.Lay(p, 0, 28 - low);
  return ground;
}

void Tiles(Studio& studio) {
  std::vector<std::pair<std::string, Picture>> all;
  const auto add = [&](const std::string& name, Picture p) { all.push_back({name, std::move(p)}); };
  const Picture grass = Plain2D(GRASS, 1);
  add("grass", grass), add("grass_2", Plain2D(GRASS, 4));
  {
    Picture p = grass;
    for (vec2 at : {vec2(8, 10), vec2(22, 7), vec2(16, 22), vec2(27, 26)}) {
      const vec4 color = at.x > 20 ? Rgb(0xF6E27A) : Rgb(0xF5F0F0);
      for (vec2 o : {vec2(0, -1), vec2(0, 1), vec2(-1, 0), vec2(1, 0)}) p.Lay(int(at.x + o.x), int(at.y + o.y), color);
      p.Lay(int(at.x), int(at.y), Rgb(0xE8A030)), p.Lay(int(at.x) + 1, int(at.y) + 2, Rgb(GRASS[0]));
    }
    add("grass_flowers", p);
  }
  add("earth", Plain2D(EARTH, 2)), add("sand", Plain2D(SAND, 3)), add("stone", Plain2D(ROCK, 5)),
      add("snow", Plain2D(SNOW, 6));
  for (int i = 0; i < 2; i++) {  // two pictures of water, to be shown in turn
    Picture p = Plain2D(WATER, 7);
    for (int k = 0; k < 5; k++) {
      const int x = int(Noise(20, unsigned(k)) * 26) + i * 2, y = (k * 7 + 3 + i) % TILE;
      for (int j = 0; j < 5; j++) p.At((x + j) % TILE, (y + (j == 0 || j == 4)) % TILE) = Rgb(WATER[3]);
    }
    add("water_" + std::to_string(i + 1), p);
  }
  add("deep_water", Plain2D(DEEP, 8));
  // Paths through grass. The name of each tile says to which sides its path leads.
  const auto lane = [](bool n, bool e, bool s, bool w) {
    Shape path = Disc({16, 16}, 8.5f);
    if (n) path = Either(path, Oblong({7.5f, -9}, {24.5f, 16}, 0));
    if (e) path = Either(path, Oblong({16, 7.5f}, {41, 24.5f}, 0));
    if (s) path = Either(path, Oblong({7.5f, 16}, {24.5f, 41}, 0));
    if (w) path = Either(path, Oblong({-9, 7.5f}, {16, 24.5f}, 0));
    return Shape([=](vec2 p) { return -path(p); });
  };
  add("path_ns", Border(EARTH, GRASS, 2, 1, lane(true, false, true, false))),
      add("path_ew", Border(EARTH, GRASS, 2, 1, lane(false, true, false, true)));
  add("path_ne", Border(EARTH, GRASS, 2, 1, lane(true, true, false, false))),
      add("path_es", Border(EARTH, GRASS, 2, 1, lane(false, true, true, false)));
  add("path_sw", Border(EARTH, GRASS, 2, 1, lane(false, false, true, true))),
      add("path_nw", Border(EARTH, GRASS, 2, 1, lane(true, false, false, true)));
  add("path_cross", Border(EARTH, GRASS, 2, 1, lane(true, true, true, true)));
  // Shores: the land lies on the named side.
  add("shore_n", Border(WATER, GRASS, 7, 1, [](vec2 p) { return p.y - 14; })),
      add("shore_s", Border(WATER, GRASS, 7, 1, [](vec2 p) { return 18 - p.y; }));
  add("shore_w", Border(WATER, GRASS, 7, 1, [](vec2 p) { return p.x - 14; })),
      add("shore_e", Border(WATER, GRASS, 7, 1, [](vec2 p) { return 18 - p.x; }));
  {
    Picture p(TILE, TILE);  // boards, bricks
    Picture wall(TILE, TILE), roof(TILE, TILE);
    for (int y = 0; y < TILE; y++)
      for (int x = 0; x < TILE; x++) {
        const int board = y / 8;
        const float tone = 0.9f + 0.18f * Noise(3, unsigned(board)) + 0.05f * Noise(4, unsigned(x / 5 + y * 7));
        p.At(x, y) = y % 8 == 7 || (x + board * 13) % TILE == 0 ? Rgb(0x6E4728) : Bright(Rgb(0xB07A48), tone);
        const int row = y / 8, brick = (x + row % 2 * 8) / 16 + row * 2;
        wall.At(x, y) = y % 8 == 7 || (x + row % 2 * 8) % 16 == 15
                            ? Rgb(0x5F5A64)
                            : Bright(Rgb(y % 8 == 0 ? 0xB4AEB2 : 0x989299), 0.9f + 0.2f * Noise(5, unsigned(brick)));
        const int tile = (x + row % 2 * 4) / 8;
        roof.At(x, y) =
            y % 8 == 7 || ((x + row % 2 * 4) % 8 == 7 && y % 8 > 2)
                ? Rgb(0x7A2F2A)
                : Bright(Rgb(y % 8 < 2 ? 0xD9705A : 0xB5523C), 0.92f + 0.16f * Noise(6, unsigned(tile + row * 5)));
      }
    add("floor_wood", p), add("wall_stone", wall), add("roof", roof);
  }
  const vec3 slant{0, 0.6f, 1};
  add("tree", With(grass, studio.Get("tree_oak_small"), slant, 1.02f)),
      add("pine", With(grass, studio.Get("tree_pine_small"), slant, 1.02f)),
      add("bush", With(grass, studio.Get("bush"), slant, 1.25f));
  add("rock", With(grass, studio.Get("rock_1"), slant, 1.3f)),
      add("chest", With(grass, studio.Get("chest"), slant, 1.35f)),
      add("barrel", With(grass, studio.Get("barrel"), slant, 1.4f)),
      add("fence", With(grass, studio.Get("fence"), slant, 1.0f)),
      add("signpost", With(grass, studio.Get("signpost"), slant, 1.1f)),
      add("cabbage", With(Plain2D(EARTH, 2), studio.Get("bush"), slant, 1.7f)),
      add("path_new", Border(EARTH, GRASS, 2, 1, lane(true, true, false, true)));

  const int columns = 8, rows = (int(all.size()) + columns - 1) / columns;
  Picture sheet(columns * TILE, rows * TILE);
  std::string text = SheetHead("tiles", TILE);
  for (size_t i = 0; i < all.size(); i++) {
    const int x = int(i) % columns * TILE, y = int(i) / columns * TILE;
    sheet.Lay(all[i].second, x, y);
    text += std::string(i ? "," : "") + "\n    \"" + all[i].first + "\": [" + std::to_string(x) + ", " +
            std::to_string(y) + "]";
  }
  studio.Keep("textures", "tiles", sheet);
  studio.Write("textures/tile.sheet", text + "\n  }\n}\n");
}
}  // namespace

void MakeSprites(Studio& studio) {
  std::vector<std::pair<std::string, Picture>> all;
  const auto show = [&](const std::string& name) { all.push_back({name, studio.GetPicture("textures", name)}); };
  // Heroes wear leather and carry a sword; at this size heads must be large.
  const auto person = [&](const std::string& name, const std::string& figure, bool isHero) {
    Model model = studio.Get(figure);
    if (isHero) {
      model = Dressed(model, ArmorSets()[1].second);
      model.parts[1] = studio.Get(figure).parts[1];
      model.parts.push_back({"sword", Mesh(studio.Get("sword").parts[0].mesh).Scale({2, 0.95f, 1.8f}), HAND_R_SOCKET});
    }
    for (Part& part : model.parts)
      if (part.name == "head" || part.name == "hair")
        part.mesh.Bend([](vec3 p) { return RestAt(HEAD) + (p - RestAt(HEAD)) * 1.55f; });
    Sheet(studio, name, model, HumanoidClips(), isHero ? 2.4f : 2.55f, 1.28f, isHero ? "attack_sword_1" : "");
    show("sprite_" + name);
  };
  person("hero", "human_male", true), person("heroine", "human_female", true);
  person("hill_hero", "hillfolk_male", true), person("hill_heroine", "hillfolk_female", true);
  person("villager", "villager", false), person("merchant", "merchant", false), person("goblin", "goblin", false);
  for (const auto& [name, height] : {std::pair{"slime", 1.8f}, {"bat", 1.75f}, {"boar", 1.75f}, {"wolf", 2}}) {
    const Model& beast = studio.Get(name);
    Sheet(studio, name, beast, beast.clips, height, 1, "attack");
    show(std::string("sprite_") + name);
  }
  Props(studio, "trees", 80, {"tree_oak_small", "tree_pine_small", "tree_birch_small", "bush_berries", "rock_2"});
  Props(studio, "places", 160, {"house", "market_stall", "tent", "well"});
  Props(studio, "things", 80,
        {"fence", "chest", "workbench", "campfire", "cart", "signpost", "item_bag", "crate", "gravestone"});
  show("sprite_trees"), show("sprite_places"), show("sprite_things");
  Tiles(studio);
  show("tiles");
  studio.Board("sprites", all, 2);
}
}  // namespace art
