#include "engine/ui/ImmediatePass.h"

#include "engine/input/Input.h"
#include "engine/ui/TextPainter.h"
#include "engine/ui/Theme.h"
#include "engine/view/Texture.h"

namespace engine {

void ImmediatePass::Box(const Rect& area, const Color& color) { painter_.Plain(Up(area), color); }

void ImmediatePass::Picture(const Rect& area, const Texture& texture, const Color& color) {
  painter_.UseTexture(&texture);
  painter_.Box(Up(area), {0, 0, static_cast<float>(texture.Width()), static_cast<float>(texture.Height())}, color);
}

Vector2 ImmediatePass::BeginScroll(const Rect& area, Vector2 offset) {
  if (scrolls_ >= contentHeights_.size()) contentHeights_.push_back(0);
  const float most = std::max(0.0f, contentHeights_[scrolls_] - area.height);
  const Input& input = Input::Current();
  if (Up(area).Contains(input.PointerPosition())) offset.y -= input.Wheel().y * fontSize * 3;
  offset_ = std::clamp(offset.y, 0.0f, most);
  inside_ = area;
  y_ = 0;
  clip_ = {};
  clip_.Add({}, Up(area));
  painter_.clip = &clip_;
  return {0, offset_};
}

void ImmediatePass::EndScroll() {
  contentHeights_[scrolls_++] = y_;
  painter_.clip = nullptr;
  inside_ = {};
  y_ = offset_ = 0;
}

void ImmediatePass::Label(std::string_view text, const Color& color) {
  const float width = inside_.width > 0 ? inside_.width : screen_.x;
  TextPainter label;
  label.layout.SetPlain(Theme::Current().Text({}).Family(), text);
  label.layout.Break(width / fontSize);
  const float height = label.layout.Height() * fontSize, top = inside_.y + y_ - offset_;
  y_ += height;
  if (painter_.clip && (top + height <= inside_.y || top >= inside_.y + inside_.height)) return;
  label.Paint(painter_, Up({inside_.x, top, width, height}), fontSize, Align::UpperLeft, color, {0, 0, 0, 0.8f});
}

}  // namespace engine
