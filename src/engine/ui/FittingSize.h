// How large a line is written: as its style says or, where its place is too narrow for that, smaller, as long as it can
// still be read. A line that would have to be smaller yet keeps its size; its container clips the rest.
#pragma once

#include <cmath>

#include "engine/ui/TextLayout.h"

namespace engine {

inline float FittingSize(const TextLayout& line, float fontSize, float room) {
  constexpr float MIN_SHARE = 0.6f;  // of its own size
  const float width = line.NaturalWidth();
  if (room <= 0 || width * fontSize <= room) return fontSize;
  const float fitting = std::floor(room / width);  // whole sizes: each one's letters are drawn once for all texts
  return fitting >= fontSize * MIN_SHARE ? fitting : fontSize;
}

}  // namespace engine
