// Where a player of the starter game finds things: who lives where, and where each item comes from.
#pragma once

#include <algorithm>
#include <string_view>

#include "engine/base/Math.h"

struct Lair {
  const char* kind;
  int level;
  const char* map;
  engine::Vector3 place;
  bool isBoss = false;
};
constexpr Lair LAIRS[] = {
    {"MeadowSlime", 1, "Willowmere", {38, 0, -2}},      {"FlutterBat", 2, "Willowmere", {26, 0, 62}},
    {"GrumpyBoar", 3, "Willowmere", {62, 0, 2}},        {"GreyWolf", 5, "Willowmere", {-20, 0, 46}},
    {"GoblinScrounger", 7, "Willowmere", {-44, 0, 12}}, {"BogSlime", 8, "Lanternfen", {-27, 0, -27}},
    {"ThicketSpider", 9, "Willowmere", {-20, 0, 84}},   {"LanternBat", 10, "Lanternfen", {38, 0, 34}},
    {"GoblinSparkler", 11, "Willowmere", {-57, 0, 20}}, {"KingNibble", 10, "Willowmere", {-57, 0, 11}, true},
    {"MossGolem", 12, "Lanternfen", {-38, 0, 30}},      {"RattlingGuard", 13, "Willowmere", {-30, 0, -40}},
    {"FrostfangWolf", 15, "Willowmere", {58, 0, -60}},  {"EmberSlime", 17, "Willowmere", {-8, 0, 113}},
    {"PebbleGolem", 19, "Willowmere", {10, 0, 113}},    {"OldGrumblestone", 20, "Willowmere", {1, 0, 122}, true},
};
inline const Lair* LairOf(std::string_view kind) {
  const auto* lair = std::ranges::find(LAIRS, kind, [](const Lair& each) { return std::string_view(each.kind); });
  return lair == std::end(LAIRS) ? nullptr : lair;
}
inline bool IsBoss(std::string_view kind) {
  const Lair* lair = LairOf(kind);
  return !lair || lair->isBoss;
}

constexpr engine::Vector3 QUARRY{7, 0, 110};  // beside the veins of gold

struct Source {
  enum Way { Hunted, Picked, Bought };
  const char* item;
  Way way;
  const char* what;  // the monster, the thing on the ground, or the merchant
  const char* map = "Willowmere";
  engine::Vector3 place = {};
};
constexpr Source SOURCES[] = {
    {"Herb", Source::Picked, "Kingsleaf", "Willowmere", {36, 0, -3}},
    {"Glowcap", Source::Picked, "Glowcaps", "Lanternfen", {-22, 0, -20}},
    {"RawMeat", Source::Hunted, "GrumpyBoar"},
    {"GoblinTrinket", Source::Hunted, "GoblinScrounger"},
    {"Cloth", Source::Hunted, "ThicketSpider"},
    {"OldBone", Source::Hunted, "RattlingGuard"},
    {"FrozenFang", Source::Hunted, "FrostfangWolf"},
    {"IronIngot", Source::Bought, "Bram the Smith"},
    {"RoastMeat", Source::Bought, "Pip"},
};
inline const Source* SourceOf(std::string_view item) {
  const auto* source = std::ranges::find(SOURCES, item, [](const Source& each) { return std::string_view(each.item); });
  return source == std::end(SOURCES) ? nullptr : source;
}
