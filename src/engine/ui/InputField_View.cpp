#include <algorithm>
#include <cmath>

#include "engine/base/Utf8.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Interface.h"
#include "engine/ui/LayoutGroup.h"

namespace engine {

static constexpr std::string_view DOT = "\u2022";  // for each character of a password
static constexpr double BLINK_SECONDS = 0.55;

// A password shows one dot for each character, so bytes differ.
static size_t CountCharacters(std::string_view text) {
  return static_cast<size_t>(std::ranges::count_if(text, [](char c) { return !IsInsideCharacter(c); }));
}
size_t BaseInputField::ShownByte(uint32_t byte) const {
  const size_t shown =
      kind == InputKind::Password ? CountCharacters(std::string_view(text).substr(0, byte)) * DOT.size() : byte;
  return byte > caret_ ? shown + composed_.size() : shown;
}
uint32_t BaseInputField::TextByte(size_t shown) const {
  if (const size_t caret = ShownByte(caret_); shown > caret) shown -= std::min(composed_.size(), shown - caret);
  if (kind != InputKind::Password) return static_cast<uint32_t>(std::min(shown, text.size()));
  uint32_t byte = 0;
  for (size_t left = shown / DOT.size(); left > 0 && byte < text.size(); --left) do
      ++byte;
    while (byte < text.size() && IsInsideCharacter(text[byte]));
  return byte;
}

void BaseInputField::Show() {
  blinkSince_ = App::Current().time.unscaledTime;
  if (hintLabel) hintLabel->gameObject->SetActive(text.empty() && composed_.empty());
  if (!label) return;
  label->wrap = IsMultiLine();
  std::string shown;
  if (kind == InputKind::Password)
    for (size_t i = CountCharacters(text); i > 0; --i) shown += DOT;
  else shown = text;
  if (!composed_.empty()) shown.insert(ShownByte(caret_), composed_);
  label->SetText(shown);
  if (mark_) mark_->SetColor(label->GetColor());
  Interface::Current().Changed(*gameObject);
}

void BaseInputField::LateUpdate() {
  if (!focused_) return;
  KeepCaretInView();
  if (mark_ && mark_->IsLit() != std::exchange(lit_, mark_->IsLit())) Interface::Current().Changed(*gameObject);
}

InputCaret::InputCaret() { takesPointer = false; }
InputCaret::~InputCaret() = default;

bool InputCaret::IsLit() const {
  return field && std::fmod(App::Current().time.unscaledTime - field->blinkSince_, 2 * BLINK_SECONDS) <= BLINK_SECONDS;
}

// A text longer than the field slides below it.
void BaseInputField::KeepCaretInView() {
  const Rectangle* view = label ? label->Rectangle().Parent() : nullptr;
  if (!view) return;
  const TextLayout& layout = label->Layout();
  const auto place = layout.PlaceOf(static_cast<uint32_t>(ShownByte(caret_) + composed_.size()));
  const float size = label->FontSize(), height = layout.LineHeight() * size;
  const Rect area = label->Rectangle().Area();
  Vector2 at = label->Painter().LineStart(place.line, area, size, label->align);
  at.x += place.x * size;
  // The corners of the caret as the view sees them.
  const auto seen = [&](Vector2 p) {
    return view->transform->InverseTransformPoint(label->transform->TransformPoint(p)).XY();
  };
  const Vector2 low = seen(at), high = seen(at + Vector2{0, height});
  const Rect room = view->Area();
  Vector2 move;
  if (low.x > room.x + room.width - 2) move.x = room.x + room.width - 2 - low.x;
  if (low.x + move.x < room.x) move.x = room.x - low.x;
  if (low.y < room.y) move.y = room.y - low.y;
  if (high.y + move.y > room.y + room.height && IsMultiLine()) move.y = room.y + room.height - high.y;
  Vector2 offset = label->Rectangle().AnchoredPosition() + (IsMultiLine() ? move : Vector2{move.x, 0});
  // The text's ends come no farther into the field than they must, but for 2 pixels for the caret.
  if (IsMultiLine()) {
    const float over = layout.Height() * size - room.height, above = over * Before(label->align, 1);
    offset.y = std::clamp(offset.y, -std::max(0.0f, above), std::max(0.0f, over - above));
  } else {
    const float over = layout.NaturalWidth() * size - room.width, before = over * Before(label->align, 0);
    offset.x = std::clamp(offset.x, -std::max(0.0f, over - before + 2), std::max(0.0f, before));
  }
  label->Rectangle().SetAnchoredPosition(offset);

  const Vector3 corner = label->transform->TransformPoint(at),
                top = label->transform->TransformPoint(at + Vector2{0, height});
  Input::Current().textArea = {corner.x, corner.y, 2, top.y - corner.y};
}

void InputCaret::Paint(Painter& painter, const Rect& area) {
  if (!field || !field->label || !field->focused_) return;
  BaseText& label = *field->label;
  const TextLayout& layout = label.Layout();
  const float size = label.FontSize(), height = layout.LineHeight() * size;
  const auto place = [&](size_t shown) {
    const auto found = layout.PlaceOf(static_cast<uint32_t>(shown));
    Vector2 at = label.Painter().LineStart(found.line, area, size, label.align);
    at.x += found.x * size;
    return std::pair(found.line, at);
  };
  const auto [low, high] = std::minmax(field->caret_, field->anchor_);
  if (low != high) {
    const size_t begin = field->ShownByte(low), end = field->ShownByte(high), lastLine = place(end).first;
    for (size_t index = place(begin).first; index <= lastLine; ++index) {
      const TextLine& line = layout.Lines()[index];
      const Vector2 start = label.Painter().LineStart(index, area, size, label.align);
      float left = 0, right = line.glyphCount == 0 && line.begin < end ? 6 : 0;
      const auto mark = [&] {
        if (left < right) painter.Plain({start.x + left, start.y, right - left, height}, {0.45f, 0.65f, 1, 0.4f});
      };
      // In the order in which they are read, which leads to the left in Hebrew and Arabic.
      for (uint32_t i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
        const Glyph& glyph = layout.Glyphs()[i];
        if (glyph.at < begin || glyph.at >= end) continue;
        const float from = layout.Pens()[i] * size, to = from + glyph.advance * size;
        if (std::abs(from - right) > 0.1f && std::abs(to - left) > 0.1f) {
          mark();
          left = from, right = to;
        }
        left = std::min(left, from), right = std::max(right, to);
      }
      mark();
    }
  }
  if (!IsLit()) return;
  const Vector2 at = place(field->ShownByte(field->caret_) + field->composed_.size()).second;
  painter.Plain({at.x, at.y + height * 0.05f, std::max(1.0f, size / 14), height * 0.9f}, GetColor());
}

}  // namespace engine
