// A picture in a window. Its borders keep their size when it is stretched, so that one small picture makes panels and
// buttons of every size; without a picture it is a plain box, or nothing when it should keep the picture's aspect.
#pragma once

#include <memory>
#include <string>

#include "engine/ui/Graphic.h"
#include "engine/view/Sprite.h"

namespace engine {

enum class FillFrom : uint8_t {
  Left,
  Right,
  Bottom,
  Top,
  Clockwise,
  Counterclockwise
};  // the last two turn from the top

class Image : public Described<Image, Graphic> {
 public:
  static void Describe(ClassBuilder<Image>& image);

  Sprite* sprite = nullptr;
  bool keepAspect = false;  // is not distorted
  float fill = 1;           // 0..1 of it is shown
  FillFrom fillFrom = FillFrom::Left;

  Sprite* GetSprite() const { return sprite; }
  void SetSprite(Sprite* value) {
    if (sprite == value) return;
    sprite = value;
    SizeChanged();
  }
  void SetFill(float value);
  // For controls: another picture for the moment, which keeps its own colours, or a tint. What is set here stays as it
  // is.
  void ShowInstead(const Sprite* other, const Color& tint);

  float NaturalWidth() override { return sprite ? sprite->Size().x : 0; }
  float NaturalHeight(float width) override;

 protected:
  void Paint(Painter& painter, const Rect& area) override;

 private:
  void PaintNine(Painter& painter, const Rect& area, const Vector4& border, const Rect& texels,
                 float texelsPerPixel) const;
  void PaintPie(Painter& painter, const Rect& area, const Rect& texels) const;

  Color Shown() const { return instead_ ? tint_ : GetColor() * tint_; }

  const Sprite* instead_ = nullptr;
  Color tint_ = Color::White();
};

// A texture in a window: what a camera sees, or a picture fetched from an address.
class RawImage : public Described<RawImage, Graphic> {
 public:
  static void Describe(ClassBuilder<RawImage>& image);

  Texture* texture = nullptr;  // an asset
  Rect part{0, 0, 1, 1};       // of the texture, from its lower left corner
  std::string address;         // http or https: fetched when it is first shown, and shown instead

  void SetTexture(Texture* value);
  void SetAddress(std::string_view value);  // the old picture stays until the new one is there, or can't be had
  const Texture* Shown() const { return own_ ? own_.get() : texture; }

  float NaturalWidth() override { return Shown() ? static_cast<float>(Shown()->Width()) : 0; }
  float NaturalHeight(float) override { return Shown() ? static_cast<float>(Shown()->Height()) : 0; }

 protected:
  void OnEnable() override;
  void Paint(Painter& painter, const Rect& area) override;

 private:
  Task<> Fetch(std::string from);
  void ShowFetched(std::shared_ptr<Texture> picture);
  std::string fetched_;
  std::shared_ptr<Texture> own_;  // what was fetched: it ends with this image, and copies fetch their own
};

}  // namespace engine
