// What a window lies on: the screen, or a plane in the world.
//
// On the screen a unit is a pixel while the window is 1280 x 720; in larger and smaller windows everything grows and
// shrinks together, so that a layout fits everywhere. In the world the object's own pose and scale say where its units
// lie.
//
// A disabled one hides all that is on it, also when it lies on another.
#pragma once

#include "engine/ui/Rectangle.h"

namespace engine {

enum class CanvasSpace : uint8_t { Screen, World };

class Canvas : public Described<Canvas, Component> {
 public:
  static void Describe(ClassBuilder<Canvas>& canvas);

  CanvasSpace space = CanvasSpace::Screen;
  int32_t order = 0;              // higher ones lie on top; equal ones on the screen as in the scene
  Vector2 designSize{1280, 720};  // at least so many units fit; 0: a unit is always a pixel
  float largerOnPhones = 1.2f;    // fingers and small screens need larger things
  float pixelsPerUnit = 2;        // in the world: how finely its texts are drawn

  Canvas& RootCanvas();
  float ScaleFactor() const;  // pixels a unit

 protected:
  friend class Interface;
  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  void FitScreen();
};

}  // namespace engine
