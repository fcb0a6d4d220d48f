// Clothes and held things in every move of their wearer. Moving must not show more of the body than standing does,
// nobody may look into a hollow piece of clothing, and hands stay on what they hold.
//
// KALVORA_PICTURES=/tmp ./check 'Suits/Clothes*' saves a picture of each suit's worst moment, with its faults in pink.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "tests/art/Mannequin.h"

using namespace engine;

namespace {

// A point on the surface of the figure or its clothes.
struct Spot {
  size_t part, triangle;
  float second, third;  // weights of the triangle's second and third corner
  float area;

  Vector3 In(const Mannequin& figure) const {
    const Mannequin::Part& on = figure.Parts()[part];
    return on.Corner(triangle) * (1 - second - third) + on.Corner(triangle + 1) * second +
           on.Corner(triangle + 2) * third;
  }
  Vector3 NormalIn(const Mannequin& figure) const {
    const Mannequin::Part& on = figure.Parts()[part];
    return Cross(on.Corner(triangle + 1) - on.Corner(triangle), on.Corner(triangle + 2) - on.Corner(triangle))
        .Normalized();
  }
};

// Whether the inside of another part lies close above this point.
bool IsCovered(const Mannequin& figure, const Spot& spot) {
  const Vector3 from = spot.In(figure), way = spot.NormalIn(figure);
  float nearest = 0.3f;
  bool isInside = false;
  for (const Mannequin::Part& part : figure.Parts()) {
    if (&part == &figure.Parts()[spot.part]) continue;
    for (size_t i = 0; i < part.mesh->indices.size(); i += 3) {
      const Vector3 a = part.Corner(i), ab = part.Corner(i + 1) - a, ac = part.Corner(i + 2) - a;
      const Vector3 across = Cross(way, ac), off = from - a, up = Cross(off, ab);
      const float size = Dot(ab, across);
      if (std::abs(size) < 1e-9f) continue;
      const float u = Dot(off, across) / size, v = Dot(way, up) / size, far = Dot(ac, up) / size;
      if (u < 0 || v < 0 || u + v > 1 || far < 0 || far >= nearest) continue;
      nearest = far;
      isInside = Dot(Cross(ab, ac), way) > 0;
    }
  }
  return isInside;
}

// All points that clothes cover while the figure stands. Heads, hands and gloves are left out, since they move freely.
std::vector<Spot> CoveredSpots(const Mannequin& figure) {
  constexpr float APART = 0.035f;
  std::vector<Spot> covered;
  for (size_t part = 0; part < figure.Parts().size(); ++part) {
    const Mannequin::Part& on = figure.Parts()[part];
    if (on.name == "head" || on.name == "hair" || on.name == "hands" || on.name.ends_with("Hands")) continue;
    for (size_t i = 0; i < on.mesh->indices.size(); i += 3) {
      const Vector3 a = on.Corner(i), b = on.Corner(i + 1), c = on.Corner(i + 2);
      const int rows = 1 + ToInt(std::max({Distance(a, b), Distance(b, c), Distance(c, a)}) / APART);
      const auto count = static_cast<float>(rows);
      const float area = Cross(b - a, c - a).Magnitude() / (count * (count + 1));
      for (int row = 0; row < rows; ++row)
        for (int column = 0; row + column < rows; ++column) {
          const Spot spot{part, i, (static_cast<float>(row) + 0.33f) / count,
                          (static_cast<float>(column) + 0.33f) / count, area};
          const bool isBelow = spot.NormalIn(figure).y < -0.9f;  // soles and the undersides of hems
          if (!isBelow && IsCovered(figure, spot)) covered.push_back(spot);
        }
    }
  }
  return covered;
}

struct Suit {
  const char* name;
  std::vector<const char*> pieces;
  float mayShow = 0.008f;  // the most area that may become visible, in square metres
};
void PrintTo(const Suit& suit, std::ostream* out) { *out << suit.name; }

constexpr float CLOAK = 0.03f;  // it flies up
const Suit SUITS[] = {
    {"Everyday", {}},
    {"Tunic", {"WayfarerTunic"}},
    {"Cloak", {"WayfarerCloak"}, CLOAK},
    {"Robe", {"WayfarerRobe"}},
    {"Wayfarer", {"WayfarerHead", "WayfarerTorso", "WayfarerLegs", "WayfarerHands", "WayfarerFeet"}},
    {"Greenwood_Warrior", {"GreenwoodHelm", "GreenwoodTorso", "GreenwoodLegs", "GreenwoodHands", "GreenwoodFeet"}},
    {"Greenwood_Ranger",
     {"GreenwoodHead", "GreenwoodCloak", "GreenwoodLegs", "GreenwoodHands", "GreenwoodFeet"},
     CLOAK},
    {"Greenwood_Mage", {"GreenwoodHat", "GreenwoodRobe", "GreenwoodLegs", "GreenwoodHands", "GreenwoodFeet"}},
    {"Oakguard_Warrior", {"OakguardHead", "OakguardTorso", "OakguardLegs", "OakguardHands", "OakguardFeet"}},
    {"Oakguard_Ranger", {"OakguardHood", "OakguardCloak", "OakguardLegs", "OakguardHands", "OakguardFeet"}, CLOAK},
    {"Oakguard_Mage", {"OakguardHat", "OakguardRobe", "OakguardLegs", "OakguardHands", "OakguardFeet"}},
};

// One man and one woman: hillfolk differ only in colours and hair.
class Clothes : public testing::TestWithParam<std::tuple<const char*, Suit>> {};

}  // namespace

TEST_P(Clothes, CoverTheSameInEveryMove) {
  constexpr float HOLE = 0.015f;  // square metres; sleeves show as much
  constexpr int MOMENTS = 3;
  const auto& [who, suit] = GetParam();
  Mannequin figure(who);
  for (const char* piece : suit.pieces) figure.Wear(piece);
  figure.Stand(*Mannequin::Clip("idle"), 0);
  const std::vector<Spot> covered = CoveredSpots(figure);

  float worst = 0;
  for (const ModelClip& clip : Mannequin::Clips())
    for (int moment = 0; moment < MOMENTS; ++moment) {
      figure.Stand(clip, clip.length * (static_cast<float>(moment) + 0.5f) / MOMENTS);
      for (const Vector3& from : {Vector3{0, 0.25f, 1}, {0, 0.45f, -1}, {1, 0.25f, 0.3f}, {-1, 0.25f, -0.3f}}) {
        Sight sight = figure.LookFrom(from);
        float shown = 0;
        for (const Spot& spot : covered)
          if (Dot(spot.NormalIn(figure), sight.back) > 0.1f && sight.Sees(spot.In(figure))) {
            shown += spot.area;
            sight.Mark(spot.In(figure));
          }
        const float hole = sight.Hollow();
        EXPECT_LE(shown, suit.mayShow) << clip.name << " at " << moment << " from " << from.x << ", " << from.z;
        EXPECT_LE(hole, HOLE) << clip.name << " at " << moment << " from " << from.x << ", " << from.z;
        const float fault = std::max(shown / suit.mayShow, hole / HOLE);
        if (const char* folder = std::getenv("KALVORA_PICTURES"); folder && fault > worst) {
          worst = fault;
          sight.Save(std::string(folder) + "/" + who + "_" + suit.name + ".png");
        }
      }
    }
}
INSTANTIATE_TEST_SUITE_P(Suits, Clothes,
                         testing::Combine(testing::Values("human_male", "human_female"), testing::ValuesIn(SUITS)),
                         [](const auto& test) {
                           return std::string(std::get<0>(test.param)) + "_" + std::get<1>(test.param).name;
                         });

// Hands that hold something together stay on it until the move is over.
TEST(HeldThings, StayInBothHands) {
  struct Held {
    const char* model;
    std::vector<const char*> moves;
  };
  for (const Held& held :
       {Held{"sword_two_hand",
             {"idle_two_hand", "attack_two_hand", "attack_sweep", "walk_staff", "run_staff", "sprint_staff"}},
        Held{"staff", {"attack_staff", "attack_two_hand", "walk_staff", "run_staff", "run_staff_left"}},
        Held{"musket", {"idle_gun", "shoot"}}, Held{"thunder_musket", {"idle_gun", "shoot"}},
        Held{"emberheart", {"attack_staff", "run_staff"}}}) {
    Mannequin figure("human_male");
    figure.Wear("WayfarerTunic");
    figure.Hold(held.model, "hand_r_socket");
    const Mannequin::Part& thing = figure.Parts().back();
    for (const char* move : held.moves)
      for (int moment = 0; moment <= 10; ++moment) {
        const ModelClip& clip = *Mannequin::Clip(move);
        figure.Stand(clip, clip.length * static_cast<float>(moment) / 10);
        const Vector3 fist = figure.At("hand_l_socket");
        float far = 1;
        for (size_t i = 0; i < thing.mesh->indices.size(); ++i) {
          const Vector3 from = thing.Corner(i), edge = thing.Corner(i % 3 == 2 ? i - 2 : i + 1) - from;
          const float along = Clamp01(Dot(fist - from, edge) / std::max(edge.SqrMagnitude(), 1e-9f));
          far = std::min(far, Distance(fist, from + edge * along));
        }
        EXPECT_LT(far, 0.06f) << held.model << " in " << move << " at " << moment;
      }
  }
}

TEST(HeldThings, StringAndArrowGoWithTheHandThatDrawsThem) {
  Mannequin archer("human_female");
  const auto apart = [&](const char* string, float seconds) {
    archer.Stand(*Mannequin::Clip("attack_bow"), seconds);
    return Distance(archer.At(string), archer.At("hand_r_socket"));
  };
  for (const float drawn : {0.3f, 0.5f, 0.65f})
    for (const char* what : {"bow_string", "bow_arrow"}) EXPECT_LT(apart(what, drawn), 0.02f) << what << " " << drawn;
  EXPECT_GT(apart("bow_string", 0.8f), 0.2f);  // the string goes back to the bow when it is released
}
