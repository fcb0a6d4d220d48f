// People and those who look a little like them.
#include <algorithm>

#include "Armor.h"
#include "Folk.h"
#include "Studio.h"

namespace art {
void MakeFigures(Studio& studio) {
  const Shade shade{0.7f, 0.35f, true};
  const Model& man = studio.Keep("human_male", HumanModel(Man()), shade);
  studio.Keep("human_female", HumanModel(Woman()), shade);
  Model moves{HumanoidSkeleton(), {}, HumanoidClips()};
  WriteGlb(moves, studio.Path("models/humanoid_animations.glb"));
  studio.Sheet("figures", {"human_male", "human_female"}, 400, {0.4f, 0.2f, 1});
  std::vector<std::string> folk;
  for (const auto& [name, model] : Folk()) studio.Keep(name, model, shade), folk.push_back(name);
  studio.Sheet("folk", folk, 390, {0.4f, 0.2f, 1});
  std::vector<std::string> dressed;
  for (const auto& [name, parts] : ArmorSets()) {
    const Model& set = studio.Keep("armor_" + name, Model{HumanoidSkeleton(), parts, {}}, shade);
    for (const char* who : {"human_male", "human_female"}) {
      dressed.push_back(name + "_on_" + who);
      studio.Show(dressed.back(), Dressed(studio.Get(who), set.parts));
    }
  }
  studio.Sheet("armor", dressed, 390, {0.4f, 0.2f, 1});
  studio.Sheet("armor_from_behind", dressed, 390, {0.4f, 0.3f, -1});
  const auto clip = [&](const char* name) {
    return *std::find_if(moves.clips.begin(), moves.clips.end(), [&](const Clip& c) { return c.name == name; });
  };
  Model archer = man;
  archer.parts.push_back(studio.Get("bow_in_hand").parts[0]);
  studio.Strip("held_1", archer, {clip("idle_bow"), clip("attack_bow")}, "", 12);
  studio.Strip("held_2", man, {clip("idle_gun"), clip("shoot"), clip("reload")}, "musket", 8);
  studio.Strip("held_3", man, {clip("block"), clip("attack_sword_1")}, "axe", 8, "shield");
  studio.Strip("held_4", man, {clip("idle_staff"), clip("attack_staff"), clip("walk_staff"), clip("run_staff")},
               "staff", 8);
  studio.Strip("held_5", man, {clip("idle_two_hand"), clip("attack_two_hand"), clip("attack_sweep")}, "sword_two_hand",
               8);
  for (const char* suit : {"armor_robe", "armor_cloth"})
    studio.Strip(std::string("worn_") + suit, Dressed(man, studio.Get(suit).parts),
                 {clip("sit"), clip("ride"), clip("run"), clip("crouch_idle")}, "", 6);
  for (size_t i = 0; i < moves.clips.size(); i += 4) {
    const std::vector<Clip> some(moves.clips.begin() + long(i),
                                 moves.clips.begin() + long(std::min(i + 4, moves.clips.size())));
    studio.Strip("moves_" + std::to_string(i / 4 + 1), man, some, "sword");
  }
}
}  // namespace art
