#include "engine/ui/Atlas.h"

#include <algorithm>

#include "engine/view/Sprite.h"

namespace engine {

static constexpr int WIDTH = 1024, FIRST_HEIGHT = 256, MAX_HEIGHT = 4096;
static constexpr int MAX_PICTURE = 320;  // larger ones keep a texture of their own
static constexpr int GAP = 1;            // so that smooth sampling never sees a neighbour

Atlas::Atlas(InterfaceAtlas& pixels) : pixels_(pixels) { StartAnew(); }

void Atlas::StartAnew() {
  ++generation_;
  full_ = false;
  glyphs_.clear();
  pictures_.clear();
  shelves_.clear();
  nextShelf_ = 0;
  pixels_.width = WIDTH;
  pixels_.height = std::max(pixels_.height, FIRST_HEIGHT);
  pixels_.pixels.assign(static_cast<size_t>(WIDTH) * static_cast<size_t>(pixels_.height) * 4, 0);
  Place white;
  Reserve(4, 4, white);  // the first place: the upper left corner
  for (int y = 0; y < 4; ++y)
    std::fill_n(pixels_.pixels.begin() + static_cast<ptrdiff_t>(y) * WIDTH * 4, 16, uint8_t{255});
  pixels_.changedX = pixels_.changedY = 0;
  pixels_.changedWidth = WIDTH;
  pixels_.changedHeight = pixels_.height;
}

bool Atlas::Reserve(int width, int height, Place& place) {
  if (width > WIDTH) return false;
  Shelf* best = nullptr;
  for (Shelf& shelf : shelves_)
    if (shelf.height >= height && shelf.height <= height + height / 4 + 2 && shelf.used + width <= WIDTH &&
        (!best || shelf.height < best->height))
      best = &shelf;
  if (!best) {
    if (nextShelf_ + height > MAX_HEIGHT) {
      full_ = true;
      return false;
    }
    while (nextShelf_ + height > pixels_.height) {
      pixels_.height *= 2;
      pixels_.pixels.resize(static_cast<size_t>(WIDTH) * static_cast<size_t>(pixels_.height) * 4, 0);
    }
    shelves_.push_back({nextShelf_, height, 0});
    nextShelf_ += height + GAP;
    best = &shelves_.back();
  }
  place.x = static_cast<int16_t>(best->used);
  place.y = static_cast<int16_t>(best->y);
  place.width = static_cast<int16_t>(width);
  place.height = static_cast<int16_t>(height);
  best->used += width + GAP;
  return true;
}

void Atlas::MarkChanged(const Place& place) {
  InterfaceAtlas& p = pixels_;
  if (!p.HasChanged()) {
    p.changedX = place.x;
    p.changedY = place.y;
    p.changedWidth = place.width;
    p.changedHeight = place.height;
    return;
  }
  const int right = std::max(p.changedX + p.changedWidth, place.x + place.width);
  const int bottom = std::max(p.changedY + p.changedHeight, place.y + place.height);
  p.changedX = std::min<int32_t>(p.changedX, place.x);
  p.changedY = std::min<int32_t>(p.changedY, place.y);
  p.changedWidth = right - p.changedX;
  p.changedHeight = bottom - p.changedY;
}

const Atlas::Place& Atlas::Glyph(uint16_t face, uint32_t glyph, float pixels, int quarter) {
  // Sizes in quarters of a pixel: 12 bits; faces 12, glyphs 32, shifts 2.
  const auto size = static_cast<uint64_t>(std::clamp(pixels * 4, 4.0f, 4000.0f));
  const uint64_t key = static_cast<uint64_t>(face) << 48 | size << 36 | static_cast<uint64_t>(quarter) << 32 | glyph;
  if (const auto known = glyphs_.find(key); known != glyphs_.end()) return known->second;
  static constexpr Place NOT_YET;
  if (++newGlyphs_ > MAX_NEW_GLYPHS) return NOT_YET;
  Place& place = glyphs_[key];
  const GlyphPicture picture =
      Fonts::Current().Draw(face, glyph, static_cast<float>(size) / 4, static_cast<float>(quarter) / 4);
  if (picture.width == 0 || !Reserve(picture.width, picture.height, place)) return place;
  place.left = static_cast<int16_t>(picture.left);
  place.top = static_cast<int16_t>(picture.top);
  for (int y = 0; y < picture.height; ++y) {
    uint8_t* row = &pixels_.pixels[(static_cast<size_t>(place.y + y) * WIDTH + static_cast<size_t>(place.x)) * 4];
    for (int x = 0; x < picture.width; ++x)
      std::fill_n(row + x * 4, 4, picture.coverage[static_cast<size_t>(y * picture.width + x)]);
  }
  MarkChanged(place);
  return place;
}

namespace {
// Alpha multiplied in, as the atlas keeps its colours: only so can neighbouring pixels be mixed.
struct Pixels {
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;

  Pixels(const Texture& texture, const Rect& area) : width(ToInt(area.width)), height(ToInt(area.height)) {
    const int left = ToInt(area.x), top = ToInt(area.y);
    if (left < 0 || top < 0 || width <= 0 || height <= 0 || left + width > texture.Width() ||
        top + height > texture.Height()) {
      width = height = 0;
      return;
    }
    rgba.reserve(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    for (int y = 0; y < height; ++y) {
      const uint8_t* from = &texture.Pixels()[(static_cast<size_t>(top + y) * static_cast<size_t>(texture.Width()) +
                                               static_cast<size_t>(left)) *
                                              4];
      for (int x = 0; x < width; ++x, from += 4) {
        for (int part = 0; part < 3; ++part) rgba.push_back(static_cast<uint8_t>((from[part] * from[3] + 127) / 255));
        rgba.push_back(from[3]);
      }
    }
  }

  void Halve() {
    const int w = std::max(1, width / 2), h = std::max(1, height / 2);
    std::vector<uint8_t> half(static_cast<size_t>(w) * static_cast<size_t>(h) * 4);
    const auto at = [&](int x, int y, int part) {
      return rgba[static_cast<size_t>((std::min(y, height - 1) * width + std::min(x, width - 1)) * 4 + part)];
    };
    for (int y = 0; y < h; ++y)
      for (int x = 0; x < w; ++x)
        for (int part = 0; part < 4; ++part)
          half[static_cast<size_t>((y * w + x) * 4 + part)] =
              static_cast<uint8_t>((at(2 * x, 2 * y, part) + at(2 * x + 1, 2 * y, part) + at(2 * x, 2 * y + 1, part) +
                                    at(2 * x + 1, 2 * y + 1, part) + 2) /
                                   4);
    rgba = std::move(half);
    width = w;
    height = h;
  }
};
}  // namespace

const Atlas::Place* Atlas::Picture(const Sprite& sprite, int halvings) {
  const Texture& source = sprite.Source();
  const auto [found, isNew] = pictures_.try_emplace({&sprite, source.Version(), halvings});
  Place& place = found->second;
  if (!isNew) return place.width > 0 ? &place : nullptr;
  const Vector2 size = sprite.Size();
  if (source.IsTarget() || size.x > MAX_PICTURE || size.y > MAX_PICTURE || source.Pixels().empty()) return nullptr;
  Pixels pixels(source, sprite.Area());
  if (pixels.width == 0) return nullptr;
  for (int i = 0; i < halvings; ++i) pixels.Halve();
  if (!Reserve(pixels.width, pixels.height, place)) return nullptr;
  for (int y = 0; y < pixels.height; ++y)
    std::copy_n(pixels.rgba.begin() + static_cast<ptrdiff_t>(y) * pixels.width * 4, pixels.width * 4,
                pixels_.pixels.begin() + (static_cast<ptrdiff_t>(place.y + y) * WIDTH + place.x) * 4);
  MarkChanged(place);
  return &place;
}

}  // namespace engine
