#include <algorithm>
#include <cctype>

#include "engine/base/Utf8.h"
#include "engine/input/Input.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointers.h"

namespace engine {

static bool IsPartOfWord(char c) { return static_cast<uint8_t>(c) >= 0x80 || std::isalnum(static_cast<uint8_t>(c)); }

// ---------------------------------------------------------------- the caret

// One character on, or back.
static uint32_t Step(std::string_view text, uint32_t at, int way) {
  if (way < 0 ? at == 0 : at >= text.size()) return at;
  do at = way < 0 ? at - 1 : at + 1;
  while (at > 0 && at < text.size() && IsInsideCharacter(text[at]));
  return at;
}

static uint32_t StepWord(std::string_view text, uint32_t at, int way) {
  const auto isBeside = [&](bool partOfWord) {
    if (way < 0 ? at == 0 : at >= text.size()) return false;
    return IsPartOfWord(text[way < 0 ? at - 1 : at]) == partOfWord;
  };
  while (isBeside(false)) at = Step(text, at, way);
  while (isBeside(true)) at = Step(text, at, way);
  return at;
}

// Whether the text begins on the right: then even the numbers in it have a level above 0.
static bool IsFromRight(const TextLayout& layout) {
  const auto& glyphs = layout.Glyphs();
  return !glyphs.empty() && std::ranges::all_of(glyphs, [](const Glyph& glyph) { return glyph.level > 0; });
}

uint32_t BaseInputField::Beside(int way, bool word) const {
  if (word) return StepWord(text, caret_, way);
  uint32_t at = Step(text, caret_, way);
  if (!label || kind == InputKind::Password || !composed_.empty()) return at;
  // Marks above and below a letter belong to it.
  const auto& glyphs = label->Layout().Glyphs();
  const auto begins = [&](uint32_t byte) {
    return byte == 0 || byte >= text.size() || text[byte - 1] == '\n' || text[byte] == '\n' ||
           std::ranges::any_of(glyphs, [&](const Glyph& g) { return g.at == byte; });
  };
  while (!begins(at)) at = Step(text, at, way);
  return at;
}

void BaseInputField::MoveLine(int way, bool select) {
  if (!label) return;
  const TextLayout& layout = label->Layout();
  const auto place = layout.PlaceOf(static_cast<uint32_t>(ShownByte(caret_)));
  if (way < 0 && place.line == 0) return MoveCaret(0, select);
  if (way > 0 && place.line + 1 >= layout.Lines().size()) return MoveCaret(static_cast<uint32_t>(text.size()), select);
  MoveCaret(TextByte(layout.ByteAt(way < 0 ? place.line - 1 : place.line + 1, place.x)), select);
}

// ---------------------------------------------------------------- writing

bool BaseInputField::OnKey(const KeyPressed& pressed) {
  if (!focused_) {
    if (pressed.key != KeyCode::Return || pressed.repeated || !IsSelected()) return false;
    Focus();
    return true;
  }
  const Input& input = Input::Current();
  const bool shift = pressed.shift, control = pressed.control;
  const bool selected = caret_ != anchor_;
  const auto copy = [&] {
    if (selected && kind != InputKind::Password && input.writeClipboard) input.writeClipboard(std::string(Selection()));
  };
  switch (pressed.letter) {
    case KeyCode::LeftArrow:
    case KeyCode::RightArrow: {
      // By the whole text, not by the letter beside the caret: that would turn it back at every number.
      const bool fromRight = label && IsFromRight(label->Layout());
      const int way = (pressed.key == KeyCode::LeftArrow) != fromRight ? -1 : 1;
      if (selected && !shift && !control)
        MoveCaret(way < 0 ? std::min(caret_, anchor_) : std::max(caret_, anchor_), false);
      else MoveCaret(Beside(way, control), shift);
      break;
    }
    case KeyCode::UpArrow:
      MoveLine(-1, shift);
      break;
    case KeyCode::DownArrow:
      MoveLine(1, shift);
      break;
    case KeyCode::Home:
      MoveToStart(shift);
      break;
    case KeyCode::End:
      MoveToEnd(shift);
      break;
    case KeyCode::Backspace:
    case KeyCode::Delete:
      if (readOnly) break;
      if (!selected) anchor_ = Beside(pressed.key == KeyCode::Backspace ? -1 : 1, control);
      Replace({});
      break;
    case KeyCode::Return:
    case KeyCode::KeypadEnter:
      if (lines == InputLines::MultiLineNewline) {
        Replace("\n");
        break;
      }
      if (pressed.repeated) return false;  // it may still be held from opening the field
      TakeComposed();
      onSubmit.Raise(std::string(text));
      if (focused_) Unfocus();
      return false;  // a dialog around it may be waiting for this key, too
    case KeyCode::Escape:
      composed_.clear();
      SetText(std::string(before_));
      Pointers::Current().Select(nullptr);
      return false;
    case KeyCode::Tab:
      return false;
    case KeyCode::A:
      if (control) SelectAll();
      break;
    case KeyCode::C:
      if (control) copy();
      break;
    case KeyCode::X:
      if (!control) break;
      copy();
      if (selected) Replace({});
      break;
    case KeyCode::V:
      if (control && input.readClipboard) Replace(input.readClipboard());
      break;
    default:
      break;
  }
  return true;  // while a player writes, keys mean letters
}

void BaseInputField::OnTextTyped(const std::string& typed) {
  if (!focused_) return;
  composed_.clear();
  Replace(typed);
  Show();  // also when it is refused
}
void BaseInputField::TakeComposed() {
  if (composed_.empty()) return;
  Input::Current().takenText = composed_;
  Input::Current().endsComposition = true;
  OnTextTyped(std::exchange(composed_, {}));
}
void BaseInputField::OnTextComposed(const TextComposed& composed) {
  if (!focused_ || readOnly || kind == InputKind::Password) return;
  composed_ = composed.text;
  Show();
}

}  // namespace engine
