// Draws the interface without a graphics card: tests check single pixels, people look at the saved picture.
//
//   Picture shot = Picture::Of(app);        the screen canvases, over a plain ground
//   shot.Save("/tmp/window.png");
#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "engine/object/App.h"
#include "engine/ui/DrawList.h"

struct Picture {
  int width, height;
  std::vector<engine::Color> pixels;  // rows from the top

  Picture(int width, int height, engine::Color ground = {0.30f, 0.38f, 0.33f, 1})
      : width(width), height(height), pixels(static_cast<size_t>(width) * static_cast<size_t>(height), ground) {}

  static Picture Of(engine::App& app);  // at the size of the screen
  void Draw(const engine::DrawList& list, const engine::InterfaceAtlas& atlas);
  const engine::Color& At(int x, int yFromBelow) const {
    return pixels[static_cast<size_t>((height - 1 - yFromBelow) * width + x)];
  }
  bool Save(const std::string& file) const;  // as PNG
};
