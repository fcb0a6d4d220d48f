// Makes all art of the game: kalvora_art FOLDER [SHEETS] [KIND...]. SHEETS is a folder for contact sheets. Without a
// KIND everything is made. Each run makes exactly the same files.
#include <cstdio>
#include <exception>
#include <set>
#include <string>

#include "Studio.h"

int main(int count, char** words) try {
  if (count < 2) return std::fprintf(stderr, "usage: kalvora_art FOLDER [SHEETS] [KIND...]\n"), 1;
  art::Studio studio(words[1], count > 2 ? words[2] : "");
  const std::set<std::string> wanted(words + std::min(count, 3), words + count);
  const std::pair<const char*, void (*)(art::Studio&)> kinds[] = {
      {"equipment", art::MakeEquipment}, {"figures", art::MakeFigures},     {"beasts", art::MakeBeasts},
      {"nature", art::MakeNature},       {"things", art::MakeThings},       {"buildings", art::MakeBuildings},
      {"castles", art::MakeCastles},     {"interface", art::MakeInterface}, {"icons", art::MakeIcons},
      {"particles", art::MakeParticles}, {"sprites", art::MakeSprites},     {"sounds", art::MakeSounds},
      {"music", art::MakeMusic},         {"scene", art::MakeScene},         {"wilds", art::MakeWilds},
  };
  for (const auto& [name, make] : kinds)
    if (wanted.empty() || wanted.contains(name)) make(studio);
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
