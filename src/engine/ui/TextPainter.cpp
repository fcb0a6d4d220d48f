#include "engine/ui/TextPainter.h"

#include <cmath>
#include <span>

namespace engine {

static Rect Around(const Rect& a, const Rect& b) {
  const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
  return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

void TextPainter::Prepare(Atlas& atlas, float pixels, Lines seen) {
  const bool hasAll = seen.first >= seen_.first && seen.end <= seen_.end;
  if (pixels == pixels_ && atlas.Generation() == generation_ && hasAll) return;
  pixels_ = pixels;
  seen_ = seen;
  generation_ = atlas.Generation();
  stamps_.clear();
  runs_.clear();
  const auto& colors = layout.ColorChanges();
  size_t nextChange = 0;
  std::optional<Color> color;
  for (size_t index = 0; index < layout.Lines().size(); ++index) {
    const TextLine& line = layout.Lines()[index];
    const auto beginRun = [&] {
      const auto at = static_cast<uint32_t>(stamps_.size());
      runs_.push_back({static_cast<uint32_t>(index), at, at, {}, color});
    };
    beginRun();
    for (uint32_t i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
      const Glyph& glyph = layout.Glyphs()[i];
      for (; nextChange < colors.size() && colors[nextChange].at <= glyph.at; ++nextChange) {
        color = colors[nextChange].color;
        beginRun();
      }
      if (index < seen.first || index >= seen.end) continue;
      // A glyph begins on a quarter of a pixel: enough for even gaps, few enough to be drawn once.
      const float x = (layout.Pens()[i] + glyph.x) * pixels + 0.125f, whole = std::floor(x);
      const Atlas::Place& place =
          atlas.Glyph(glyph.face, glyph.index, pixels, std::clamp(static_cast<int>((x - whole) * 4), 0, 3));
      if (place.width == 0) continue;
      const float left = whole + static_cast<float>(place.left),
                  top = std::round(glyph.y * pixels) + static_cast<float>(place.top);
      const auto u = static_cast<float>(place.x), v = static_cast<float>(place.y);
      const auto width = static_cast<float>(place.width), height = static_cast<float>(place.height);
      stamps_.push_back({left, top - height, left + width, top, u, v, u + width, v + height});
      Run& run = runs_.back();
      const Rect box{left, top - height, width, height};
      run.around = run.begin == run.end ? box : Around(run.around, box);
      run.end = static_cast<uint32_t>(stamps_.size());
    }
  }
  if (atlas.IsLate()) Forget();
}

Vector2 TextPainter::LineStart(size_t index, const Rect& area, float fontSize, Align align) const {
  const auto& lines = layout.Lines();
  const float width = index < lines.size() ? lines[index].width * fontSize : 0;
  const float top = area.y + area.height - (area.height - layout.Height() * fontSize) * Before(align, 1);
  return {area.x + (area.width - width) * Before(align, 0),
          top - static_cast<float>(index + 1) * layout.LineHeight() * fontSize};
}

// A long letter can have more glyphs than the atlas holds: only lines that the page shows need any.
TextPainter::Lines TextPainter::SeenOf(const Painter& painter, const Rect& area, float fontSize, Align align) const {
  Lines seen{0, layout.Lines().size()};
  const auto isHidden = [&](size_t line) {
    constexpr float FAR = 1e5f;  // a line may be wider than its area, and its letters reach into the next ones
    const float y = LineStart(line, area, fontSize, align).y;
    return painter.clip && painter.clip->Hides(painter.placement, {-FAR, y - fontSize, 2 * FAR, 3 * fontSize});
  };
  while (seen.first < seen.end && isHidden(seen.first)) ++seen.first;
  while (seen.first < seen.end && isHidden(seen.end - 1)) --seen.end;
  return seen;
}

void TextPainter::Paint(Painter& painter, const Rect& area, float fontSize, Align align, const Color& color,
                        const Color& shadow, bool outlined) {
  if (layout.Glyphs().empty() || fontSize <= 0 || painter.IsFull()) return;
  const float pixels = fontSize * painter.pixelsPerUnit;
  Prepare(painter.atlas, pixels, SeenOf(painter, area, fontSize, align));
  painter.UseAtlas();
  const float baseLine = (layout.LineHeight() - layout.Ascent()) * fontSize;
  const auto paint = [&](Vector2 offset, const Color& plain, bool tagged) {
    const uint32_t packed = painter.Pack(plain);
    for (const Run& run : runs_) {
      Vector2 start = LineStart(run.line, area, fontSize, align);
      start = painter.placement.Apply({start.x, start.y + baseLine});
      if (painter.wholePixels) start = {WholePixel(start.x), WholePixel(start.y)};
      const auto& own = run.color;
      painter.Stamps({stamps_.data() + run.begin, run.end - run.begin}, run.around, start + offset,
                     tagged && own ? painter.Pack({own->r, own->g, own->b, own->a * plain.a}) : packed);
    }
  };
  if (shadow.a > 0) {
    static constexpr Vector2 BELOW{1, -1},
        AROUND[] = {{1, 1}, {1, -1}, {-1, 1}, {-1, -1}, {1.4f, 0}, {-1.4f, 0}, {0, 1.4f}, {0, -1.4f}};
    const float away = std::max(1.0f, std::round(pixels / 16));
    const auto& [x, y, origin] = painter.placement;
    for (const Vector2 way : outlined ? std::span(AROUND) : std::span(&BELOW, 1)) {
      const Vector2 offset =
          painter.wholePixels ? way * away : (x * way.x + y * way.y) * (away / painter.pixelsPerUnit);
      paint(offset, {shadow.r, shadow.g, shadow.b, shadow.a * color.a}, false);
    }
  }
  paint({}, color, true);
}

}  // namespace engine
