// People and those who look a little like them.
#include "Studio.h"

namespace art {
void MakeFigures(Studio& studio) {
  const Shade shade{0.7f, 0.35f, true};
  const Model& man = studio.Keep("human_male", HumanModel(Man()), shade);
  studio.Keep("human_female", HumanModel(Woman()), shade);
  Model moves{HumanoidSkeleton(), {}, HumanoidClips()};
  WriteGlb(moves, studio.Path("models/humanoid_animations.glb"));
  studio.Sheet("figures", {"human_male", "human_female"}, 400, {0.4f, 0.2f, 1});
  studio.Strip("moves", man, moves.clips, "sword");
}
}  // namespace art
