// Draws straight onto the screen, over all windows: listeners of Interface::onImmediate say in every frame what is
// there.
//
//   interface.onImmediate.Add(this, [this](ImmediatePass& pass) {
//     scroll = pass.BeginScroll({0, 0, pass.ScreenWidth(), 100}, scroll);
//     for (const auto& line : lines) pass.Label(line.text, line.color);
//     pass.EndScroll();
//   });
//
// Here y counts downwards from the upper edge, as lines do.
#pragma once

#include <string_view>
#include <vector>

#include "engine/ui/Painter.h"

namespace engine {

class ImmediatePass {
 public:
  // contentHeights: kept by the caller from frame to frame
  ImmediatePass(Painter& painter, Vector2 screen, std::vector<float>& contentHeights)
      : painter_(painter), screen_(screen), contentHeights_(contentHeights) {}

  float ScreenWidth() const { return screen_.x; }
  float ScreenHeight() const { return screen_.y; }

  void Box(const Rect& area, const Color& color);
  void Picture(const Rect& area, const Texture& texture, const Color& color = Color::White());

  // Shows what follows through an area, as far down as the offset says; gives the offset that is possible with as much
  // as was there in the last frame. A huge one shows the end. The wheel turns it while the pointer is inside.
  Vector2 BeginScroll(const Rect& area, Vector2 offset);
  void EndScroll();
  // A line of plain text, below the one before; long ones are broken.
  void Label(std::string_view text, const Color& color = Color::White());

  float fontSize = 14;

 private:
  Rect Up(const Rect& area) const { return {area.x, screen_.y - area.y - area.height, area.width, area.height}; }

  Painter& painter_;
  Vector2 screen_;
  std::vector<float>& contentHeights_;
  size_t scrolls_ = 0;  // begun in this pass
  Rect inside_;         // where labels go
  Clip clip_;
  float y_ = 0;  // of the next label, from the upper edge of what is scrolled
  float offset_ = 0;
};

}  // namespace engine
