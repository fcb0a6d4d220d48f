// The clothes of each class. They are easy to tell apart from behind, from afar, and for colour-blind players.
#include <algorithm>

#include "Armor.h"
#include "Tailor.h"

namespace art {
namespace {
// Red over a pale shirt, with pads on the shoulders.
std::vector<Part> Tunic() {
  Body b = Man();
  const Color linen = Rgb(0xF0E4C8);
  b.top = RED, b.forearm = linen, b.trim = DARK_LEATHER;
  Mesh torso = TorsoOf(b);
  for (auto& face : torso.faces)
    for (int p : face.point)
      if (const int bone = torso.points[p].skin.bone; bone >= UPPER_ARM_L && bone <= HAND_R)
        face.color = {linen, linen, linen};
  torso.Join(BothSides(ShoulderCap(0.085f, 1.18f, DARK_LEATHER, DARK_LEATHER, LEATHER)));
  return {{"torso", torso}};
}

// Green, with a long cloak.
std::vector<Part> Cloak() {
  Body b = Man();
  const Color green = Rgb(0x4E8A3C), dark = Rgb(0x35602F), shirt = Rgb(0x8FAE5C);
  b.top = shirt, b.forearm = shirt, b.trim = DARK_LEATHER;
  const auto hem = [&](float y, float wide, float back, float front, Color color, Skin skin) {
    return Ring{{{wide, y, front},
                 {wide * 0.95f, y, back * 0.7f},
                 {wide * 0.4f, y, back},
                 {-wide * 0.4f, y, back},
                 {-wide * 0.95f, y, back * 0.7f},
                 {-wide, y, front}},
                color,
                skin};
  };
  Mesh cloak = Loft({hem(0.58f, 0.285f, -0.290f, -0.10f, dark, {HIPS}),
                     hem(1.00f, 0.235f, -0.205f, -0.06f, green, {HIPS, SPINE, 0.5f}),
                     hem(1.30f, 0.225f, -0.150f, 0.02f, green, {UPPER_CHEST}),
                     hem(1.42f, 0.115f, -0.100f, 0.06f, Bright(green, 1.15f), {UPPER_CHEST})},
                    OPEN, 50);
  std::erase_if(cloak.faces, [](const Mesh::Face& f) {  // open in front
    return std::all_of(f.point.begin(), f.point.end(), [](int p) { return p % 6 == 0 || p % 6 == 5; });
  });
  cloak.Join(Lining(cloak, dark));
  return {{"torso", TorsoOf(b).Join(cloak)}};
}

// A robe down to the ankles.
std::vector<Part> Robe() {
  Body b = Man();
  const Dye violet{Rgb(0x6657B8), Rgb(0x463C86), Rgb(0x2E2750)};
  b.top = violet.color, b.forearm = violet.deep, b.trim = violet.trim;
  Mesh shirt = TorsoOf(b).Join(WideSleeves(violet));
  std::erase_if(shirt.faces, [&](const Mesh::Face& f) {  // below the belt only the faces that close it are kept
    const auto low = std::ranges::count_if(
        f.point, [&](int p) { return shirt.points[p].skin.bone == HIPS && shirt.points[p].at.y < 0.9f; });
    return low == 1 || low == 2;
  });
  shirt.Bend([](vec3 p) { return p.y < 0.81f && std::abs(p.x) < 0.22f ? p * vec3(0.88f, 1, 0.88f) : p; });
  return {{"torso", shirt.Join(Skirt(violet))}};
}
}  // namespace

std::vector<std::pair<std::string, std::vector<Part>>> ClassClothes() {
  return {{"tunic", Tunic()}, {"cloak", Cloak()}, {"robe", Robe()}};
}
}  // namespace art
