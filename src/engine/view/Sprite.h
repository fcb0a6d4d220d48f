// A picture to put somewhere: an icon, a part of a window, a frame of a 2D figure. Every .png and .jpg below assets/ is
// one: "icon": "art/icons/sword". A part of a larger sheet says so in a file of its own:
//
//   { "class": "Sprite", "sheet": "art/sprites/wolf", "area": [32, 0, 32, 32], "pivot": [0.5, 0] }
#pragma once

#include "engine/view/Texture.h"

namespace engine {

class Sprite : public Described<Sprite, Texture> {
 public:
  static void Describe(ClassBuilder<Sprite>& sprite);

  Texture* sheet = nullptr;
  Rect area;  // x, y, width, height in pixels of the sheet, from its upper left corner; none: all of it
  Vector2 pivot{0.5f, 0.5f};
  float pixelsPerUnit = 100;  // how large it stands in the world

  const Texture& Source() const { return sheet ? *sheet : static_cast<const Texture&>(*this); }
  Rect Area() const;  // in pixels of the source
  Vector2 Size() const { return {Area().width, Area().height}; }

  // Left, top, right and bottom edges that keep their size when the picture is stretched. When not set here, as
  // "interface", the SpriteBorders beside the picture's file, says.
  mutable std::optional<Vector4> border;
  const Vector4& Border() const;
};

// What shows a sprite and can be given another one: clips of pictures look for it.
class ISpriteTarget {
 public:
  virtual ~ISpriteTarget() = default;
  virtual void SetSprite(Sprite* sprite) = 0;
};

// The borders of many pictures in a folder.
struct SpriteBorder {
  std::string name;
  Vector4 border;
  static void Describe(ClassBuilder<SpriteBorder>& border);
};
class SpriteBorders : public Described<SpriteBorders, Asset> {
 public:
  static void Describe(ClassBuilder<SpriteBorders>& borders);
  std::vector<SpriteBorder> pictures;
};

}  // namespace engine
