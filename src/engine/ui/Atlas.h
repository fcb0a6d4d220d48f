// Puts glyphs and small pictures into the interface's one texture, when they are first drawn.
#pragma once

#include <unordered_map>
#include <vector>

#include "engine/ui/DrawList.h"
#include "engine/ui/Fonts.h"

namespace engine {

class Sprite;

class Atlas {
 public:
  explicit Atlas(InterfaceAtlas& pixels);

  struct Place {
    int16_t x = 0, y = 0, width = 0, height = 0;  // in the texture
    int16_t left = 0, top = 0;                    // of a glyph: from the pen, whole pixels
    bool operator==(const Place&) const = default;
  };
  // The glyph at this size, beginning this part of a pixel further right (0..3 quarters).
  const Place& Glyph(uint16_t face, uint32_t glyph, float pixels, int quarter);
  // The picture, halved so many times; null when it is too large to share a texture.
  const Place* Picture(const Sprite& sprite, int halvings);
  Vector2 WhitePixel() const { return {2, 2}; }

  // Grows when everything was thrown out because the texture was full: what was remembered is void.
  uint32_t Generation() const { return generation_; }
  bool IsFull() const { return full_; }

  // Hundreds of new letters take longer than a frame has, and any player may write them: the rest waits for the next
  // frames.
  void BeginFrame() { newGlyphs_ = 0; }
  bool IsLate() const { return newGlyphs_ > MAX_NEW_GLYPHS; }
  void StartAnew();

 private:
  struct Shelf {
    int y, height, used;
  };
  bool Reserve(int width, int height, Place& place);
  void MarkChanged(const Place& place);

  static constexpr int MAX_NEW_GLYPHS = 500;
  InterfaceAtlas& pixels_;
  std::vector<Shelf> shelves_;
  int nextShelf_ = 0;
  std::unordered_map<uint64_t, Place> glyphs_;
  struct Known {
    const void* sprite;
    uint32_t version;
    int halvings;
    bool operator==(const Known&) const = default;
  };
  struct KnownHash {
    size_t operator()(const Known& k) const {
      return std::hash<const void*>{}(k.sprite) ^ (static_cast<size_t>(k.version) << 4) ^
             static_cast<size_t>(k.halvings);
    }
  };
  std::unordered_map<Known, Place, KnownHash> pictures_;
  uint32_t generation_ = 1;
  bool full_ = false;
  int newGlyphs_ = 0;  // in this frame
};

}  // namespace engine
