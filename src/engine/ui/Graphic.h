// Anything of a window that is drawn: texts and pictures. Each has a colour and may be in the pointer's way.
#pragma once

#include <optional>

#include "engine/ui/Painter.h"
#include "engine/ui/Rectangle.h"

namespace engine {

class Graphic : public Described<Graphic, Component> {
 public:
  Graphic();
  ~Graphic() override;
  static void Describe(ClassBuilder<Graphic>& graphic);

  std::optional<Color> color;  // not set: its style's
  bool takesPointer = true;    // else clicks go to what lies behind it

  Color GetColor() const { return color ? *color : DefaultColor(); }
  void SetColor(const Color& value) {
    if (color == value) return;
    color = value;
    Changed();
  }

  class Rectangle& Rectangle() const;
  // How wide it wants to be, and how high when it is so wide. 0: it doesn't mind.
  virtual float NaturalWidth() { return 0; }
  virtual float NaturalHeight(float /*width*/) { return 0; }

 protected:
  friend class Interface;
  virtual Color DefaultColor() const { return Color::White(); }
  virtual void Paint(Painter& painter, const Rect& area) = 0;
  void Changed() const;      // it looks different
  void SizeChanged() const;  // and wants another size
  void Awake() override { Rectangle(); }
  void OnEnable() override { Changed(); }
  void OnDisable() override { Changed(); }

 private:
  mutable Ref<class Rectangle> rectangle_;
};

// Fades its object and all below it. Never keeps the pointer from them.
class GroupAlpha : public Described<GroupAlpha, Component> {
 public:
  static void Describe(ClassBuilder<GroupAlpha>& group);
  float alpha = 1;
  void SetAlpha(float value);

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

// Hides what lies outside its rectangle, of everything below it.
class Mask : public Described<Mask, Component> {
 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace engine
