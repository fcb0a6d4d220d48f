#include "engine/ui/TextPainter.h"

#include <cmath>

namespace engine {

void TextPainter::Prepare(Atlas& atlas, float pixels) {
  if (pixels == pixels_ && atlas.Generation() == generation_) return;
  pixels_ = pixels;
  generation_ = atlas.Generation();
  glyphs_.clear();
  for (const TextLine& line : layout.Lines()) {
    float pen = 0;
    for (uint32_t i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
      const Glyph& glyph = layout.Glyphs()[i];
      // A glyph begins on a quarter of a pixel: enough for even gaps, few enough to be drawn once.
      const float x = (pen + glyph.x) * pixels, whole = std::floor(x + 0.125f);
      const int quarter = std::clamp(static_cast<int>((x + 0.125f - whole) * 4), 0, 3);
      const Atlas::Place& place = atlas.Glyph(glyph.face, glyph.index, pixels, quarter);
      const float y = std::round(glyph.y * pixels);
      glyphs_.push_back({&place, static_cast<int16_t>(whole + static_cast<float>(place.left)), static_cast<int16_t>(y + static_cast<float>(place.top))});
      pen += glyph.advance;
    }
  }
}

Vector2 TextPainter::LineStart(size_t index, const Rect& area, float fontSize, Align align) const {
  const auto& lines = layout.Lines();
  const float width = index < lines.size() ? lines[index].width * fontSize : 0;
  const float top = area.y + area.height - (area.height - layout.Height() * fontSize) * Before(align, 1);
  return {area.x + (area.width - width) * Before(align, 0), top - static_cast<float>(index + 1) * layout.LineHeight() * fontSize};
}

void TextPainter::Paint(Painter& painter, const Rect& area, float fontSize, Align align, const Color& color, const Color& shadow) {
  if (layout.Glyphs().empty() || fontSize <= 0) return;
  const float pixels = fontSize * painter.pixelsPerUnit;
  Prepare(painter.atlas, pixels);
  painter.UseAtlas();
  const float baseLine = (layout.LineHeight() - layout.Ascent()) * fontSize;
  const auto& colors = layout.ColorChanges();

  const auto paint = [&](Vector2 offset, const Color& plain, bool tagged) {
    uint32_t packed = painter.Pack(plain);
    size_t nextChange = 0, next = 0;
    for (size_t i = 0; i < layout.Lines().size(); ++i) {
      const TextLine& line = layout.Lines()[i];
      Vector2 start = LineStart(i, area, fontSize, align);
      start.y += baseLine;
      start = painter.placement.Apply(start);
      if (painter.wholePixels) start = {std::round(start.x), std::round(start.y)};
      for (uint32_t g = 0; g < line.glyphCount; ++g, ++next) {
        while (tagged && nextChange < colors.size() && colors[nextChange].at <= layout.Glyphs()[line.firstGlyph + g].at) {
          const auto& own = colors[nextChange++].color;
          packed = painter.Pack(own ? Color{own->r, own->g, own->b, own->a * plain.a} : plain);
        }
        const Prepared& glyph = glyphs_[next];
        if (glyph.place->width > 0)
          painter.Glyph(*glyph.place, start, offset + Vector2{static_cast<float>(glyph.x), static_cast<float>(glyph.y)}, packed);
      }
    }
  };
  if (shadow.a > 0) {
    const float away = std::max(1.0f, std::round(pixels / 16));
    paint({away, -away}, {shadow.r, shadow.g, shadow.b, shadow.a * color.a}, false);
  }
  paint({}, color, !colors.empty());
}

}  // namespace engine
