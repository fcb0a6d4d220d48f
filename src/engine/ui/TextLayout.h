// A text set in lines: its colour tags read, its glyphs found, its lines broken. All lengths are in ems.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/Fonts.h"

namespace engine {

class Colors;

// Makes tags harmless. Another player's words pass through this before they are put into a text with tags.
std::string PlainText(std::string_view writtenByPlayers);

struct TextLine {
  uint32_t begin = 0, end = 0;  // bytes of the text, without the line feed or the spaces where it was broken
  uint32_t firstGlyph = 0, glyphCount = 0;
  float width = 0;
};

class TextLayout {
 public:
  // Tags are <color=name>, <color=#rrggbb> or <color=#rrggbbaa>, and </color>, which brings the colour before it back.
  void SetMarked(int family, std::string_view text, const Colors& colors);
  void SetPlain(int family, std::string_view text);

  // Breaks lines that are longer than this; nothing is done when the lines are so already. No width: only at line
  // feeds.
  bool Break(std::optional<float> width);  // whether the lines are others now

  const std::string& Text() const { return text_; }             // without tags
  const std::vector<Glyph>& Glyphs() const { return glyphs_; }  // in the order in which they are read
  const std::vector<float>& Pens() const { return pens_; }      // where each of them stands, from its line's beginning
  const std::vector<TextLine>& Lines() const { return lines_; }
  float NaturalWidth() const { return naturalWidth_; }  // of the longest line when none is broken
  float LineHeight() const { return metrics_.lineHeight; }
  float Ascent() const { return metrics_.ascent; }
  float Height() const { return metrics_.lineHeight * static_cast<float>(lines_.size()); }

  struct ColorChange {
    uint32_t at;  // byte of the text
    std::optional<Color> color;
  };
  const std::vector<ColorChange>& ColorChanges() const { return colors_; }

  // Where the caret stands before this byte, and the byte nearest to a point; x from the line's beginning.
  struct Place {
    size_t line = 0;
    float x = 0;
  };
  Place PlaceOf(uint32_t byte) const;
  uint32_t ByteAt(size_t line, float x) const;

 private:
  void ShapeText(int family);
  void PlaceGlyphs();

  std::string text_;
  std::vector<ColorChange> colors_;
  std::vector<Glyph> glyphs_;
  std::vector<float> pens_;
  std::vector<TextLine> lines_, paragraphs_;  // as broken now; as the line feeds alone divide it
  FontMetrics metrics_;
  float naturalWidth_ = 0;
  std::optional<float> width_;
};

}  // namespace engine
