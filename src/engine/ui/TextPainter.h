// Draws a text that is laid out. Remembers where its glyphs lie in the atlas, since most texts look the same in every
// frame.
#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Painter.h"
#include "engine/ui/TextLayout.h"

namespace engine {

class TextPainter {
 public:
  TextLayout layout;

  void Paint(Painter& painter, const Rect& area, float fontSize, Align align, const Color& color, const Color& shadow,
             bool outlined = false);
  void Forget() { pixels_ = 0; }  // the layout has changed

  // The lower left corner of a line's place in the area.
  Vector2 LineStart(size_t line, const Rect& area, float fontSize, Align align) const;

 private:
  // Glyphs that are seen, in a row and of one colour, as pixels from where their line begins on the base line.
  struct Run {
    uint32_t line, begin, end;
    Rect around;
    std::optional<Color> color;
  };
  struct Lines {
    size_t first = 0, end = 0;
  };
  Lines SeenOf(const Painter& painter, const Rect& area, float fontSize, Align align) const;
  void Prepare(Atlas& atlas, float pixels, Lines seen);

  std::vector<Painter::Stamp> stamps_;
  std::vector<Run> runs_;
  Lines seen_;
  float pixels_ = 0;
  uint32_t generation_ = 0;
};

}  // namespace engine
