// Cross-fading: the last one of a list grows to full weight within its fadeSeconds, and the others make room for it. So
// a new fade may begin in the middle of an old one without a jump.
#pragma once

#include <algorithm>
#include <vector>

namespace engine {

template <class Playing>
void StepFade(std::vector<Playing>& playing, float seconds) {
  if (playing.empty()) return;
  Playing& newest = playing.back();
  const float before = newest.weight;
  newest.weight =
      newest.fadeSeconds > 0 && playing.size() > 1 ? std::min(1.0f, before + seconds / newest.fadeSeconds) : 1;
  if (newest.weight >= 1) {
    playing.erase(playing.begin(), playing.end() - 1);
    return;
  }
  const float rest = (1 - newest.weight) / (1 - before);
  for (size_t i = 0; i + 1 < playing.size(); ++i) playing[i].weight *= rest;
}

}  // namespace engine
