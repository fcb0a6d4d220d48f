// A single picture with many models together, to see whether they fit into one world.
#include "Armor.h"
#include "Studio.h"

namespace art {
// Bakes every model, turned and moved to its place, into one Surface, which is drawn once at the
// end. Returns at once when Sheets() is false.
void MakeScene(Studio& studio) {
  if (!studio.Sheets()) return;
  Surface all;
  const auto place = [&](Surface s, vec3 at, float turn = 0) {
    const quat q = glm::angleAxis(glm::radians(turn), vec3(0, 1, 0));
    // Taken before the new corners are added, as a model's indices count from 0 and have to be
    // moved up by it. They are cast to unsigned short, so the whole scene has room for 65536
    // corners.
    const auto first = all.corners.size();
    for (Corner& c : s.corners) c.at = q * c.at + at, c.normal = q * c.normal, all.corners.push_back(c);
    for (auto i : s.indices) all.indices.push_back(static_cast<unsigned short>(first + i));
  };
  const auto thing = [&](const char* name, vec3 at, float turn = 0) {
    const Model& m = studio.Get(name);
    place(Posed(m, Rest(m.skeleton)), at, turn);
  };
  const auto clips = HumanoidClips();
  // The model is taken by value because held things are added to this copy as parts. The time is a
  // share of the clip from 0 to 1, not seconds: 0.42 of a clip with 25 frames is 0.42 * 24 =
  // 10.08, so frame 10. A clip name that isn't found places nothing.
  const auto person = [&](Model m, const char* clip, float time, vec3 at, float turn, const char* right = "",
                          const char* left = "", const char* shield = "") {
    const std::pair<const char*, int> held[] = {{right, HAND_R_SOCKET}, {left, HAND_L_SOCKET}, {shield, SHIELD_SOCKET}};
    for (auto [name, socket] : held)
      if (*name) m.parts.push_back({name, studio.Get(name).parts[0].mesh, socket});
    // Models without clips of their own use the shared human ones.
    for (const Clip& c : m.clips.empty() ? clips : m.clips)
      if (c.name == clip) return place(Posed(m, c.frames[size_t(time * float(c.frames.size() - 1))]), at, turn);
  };
  Mesh ground;
  // The corners go along +x and then -z, so that the face looks up.
  ground.Quad(ground.Add({-40, 0, 40}), ground.Add({40, 0, 40}), ground.Add({40, 0, -40}), ground.Add({-40, 0, -40}),
              Rgb(0x86B858));
  place(Finish(ground), {0, 0, 0});
  thing("house", {-5, 0, -5}, 20), thing("market_stall", {2.2f, 0, -4.2f}, -8), thing("well", {-0.8f, 0, -1.6f}),
      thing("portal", {7.5f, 0, -4.5f}, -30), thing("tent", {6.2f, 0, 1.2f}, -50);
  thing("campfire", {2.6f, 0, 2.2f}), thing("chest", {4.6f, 0, 3.6f}, -35), thing("barrel", {-1.6f, 0, -3.6f}),
      thing("crate", {0, 0, -4.6f}, 15), thing("signpost", {-3.6f, 0, 2.8f}, 10);
  // The turn comes from the place, so the copies stand differently, yet the same in each run: -9.5
  // * 40 = -380 degrees looks like -20.
  for (vec3 p : {vec3(-9.5f, 0, -1), vec3(-8.5f, 0, -8), vec3(4.5f, 0, -9)}) thing("tree_oak_large", p, p.x * 40);
  for (vec3 p : {vec3(9.5f, 0, -8), vec3(0, 0, -9.5f), vec3(-6.8f, 0, 3.2f)}) thing("tree_pine_large", p, p.x * 70);
  for (vec3 p : {vec3(9.8f, 0, -1.5f), vec3(-2, 0, -8.5f)}) thing("tree_birch_large", p, p.x * 30);
  thing("bush_berries", {-6.2f, 0, 0.6f}), thing("rock_2", {-8, 0, 1.6f}), thing("rock_1", {8.4f, 0, 3.2f}),
      thing("ore_crystal", {-8.2f, 0, 4.6f}), thing("mushroom", {-5.4f, 0, 2.6f}),
      thing("flowers_red", {-2.2f, 0, 4.4f}), thing("flowers_blue", {0.4f, 0, 4.9f});
  // Every fifth tuft is a tall one. The first argument of Noise differs, to give x and z their own
  // numbers; 0.5 for both lands at x 0, z -0.5.
  for (int i = 0; i < 60; i++)
    thing(i % 5 ? "grass" : "grass_tall", {Noise(1, unsigned(i)) * 22 - 11, 0, Noise(2, unsigned(i)) * 13 - 7},
          float(i) * 50);
  const auto sets = ArmorSets();
  const Model &man = studio.Get("human_male"), &woman = studio.Get("human_female");
  // These two face each other: a turn of -115 degrees takes +z to about (-0.91, -0.42) in x and z,
  // which is the way from the goblin to the man.
  person(Dressed(man, sets[2].second), "attack_sword_1", 0.42f, {-2.4f, 0, 1.4f}, 60, "sword", "", "shield"),
      person(studio.Get("goblin"), "attack_sword_1", 0.27f, {-0.9f, 0, 2.1f}, -115, "axe");
  person(Dressed(woman, sets[0].second), "cast_1", 0.55f, {-4.4f, 0, 0.4f}, 70, "staff"),
      person(Dressed(woman, sets[1].second), "attack_bow", 0.55f, {-3.8f, 0, 4.3f}, 85, "arrow", "bow");
  person(studio.Get("skeleton"), "walk", 0.1f, {0.6f, 0, 0.9f}, -100, "mace"),
      person(studio.Get("merchant"), "idle", 0, {2.2f, 0, -5}, 0),
      person(studio.Get("villager"), "walk", 0.2f, {0.9f, 0, -2.6f}, 60), person(man, "sit", 0, {3.6f, 0, 1.5f}, -60),
      person(woman, "idle", 0.5f, {1.8f, 0, 3.5f}, 160);
  person(studio.Get("golem"), "attack", 0.33f, {5.2f, 0, -1.6f}, -60),
      person(studio.Get("wolf"), "run", 0.3f, {0.9f, 0, 3.1f}, -95),
      person(studio.Get("boar"), "walk", 0.2f, {-7.2f, 0, 5.6f}, 60),
      person(studio.Get("slime"), "idle", 0, {-5.4f, 0, 5.2f}, 40);
  person(studio.Get("spider"), "walk", 0, {6.8f, 0, 5}, -60),
      person(studio.Get("bat"), "idle", 0.1f, {-0.4f, 1.2f, 0.6f}, -60),
      person(studio.Get("horse"), "idle", 0, {-8.2f, 0, -2.6f}, 60);
  View view{
      .from = {0.15f, 0.62f, 1}, .middle = {-0.4f, 1.1f, 0}, .height = 12, .sun = {0.6f, 1.1f, 0.5f}, .samples = 3};
  studio.Board("scene", {{"", Draw(all, 1380, 860, view)}});
}
}  // namespace art
