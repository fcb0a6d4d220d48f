#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"

namespace engine {

static const Register<InputField, AdvancedInputField, InputCaret> registered;
static const ObjectKeys<BaseInputField, InputField> keys({"hint", "content", "characterLimit", "lines"}, KeysOf::Below);

static constexpr std::string_view DOT = "\u2022";  // for each character of a password
static constexpr double BLINK_SECONDS = 0.55;

void BaseInputField::Describe(ClassBuilder<BaseInputField>& field) {
  field.Fields<&BaseInputField::text, &BaseInputField::hint, &BaseInputField::content, &BaseInputField::kind, &BaseInputField::lines,
               &BaseInputField::characterLimit, &BaseInputField::readOnly, &BaseInputField::label, &BaseInputField::hintLabel,
               &BaseInputField::onValueChanged, &BaseInputField::onSubmit, &BaseInputField::onEndEdit>()
      .Methods<&BaseInputField::SetText, &BaseInputField::Focus, &BaseInputField::Unfocus>();
}

void BaseInputField::Awake() {
  const InputLines wanted = lines;
  if (content != InputContent::Custom) SetContent(std::exchange(content, InputContent::Custom));
  if (content == InputContent::Standard || content == InputContent::Autocorrected) lines = wanted;
  if (label) {
    label->tags = false;  // what players write is never read as tags
    if (GameObject* copied = label->gameObject->FindChild("Caret")) DestroyNow(*copied);
    GameObject& object = CreateObject("Caret", label->gameObject);
    object.AddComponent<Rectangle>().SetAnchor({{0, 0}, {1, 1}});
    mark_ = &object.AddComponent<InputCaret>();
    mark_->field = this;
  }
  if (hintLabel && !hint.empty()) hintLabel->SetText(hint);
  Show();
}
void BaseInputField::OnDisable() {
  Unfocus();
  Control::OnDisable();
}

// ---------------------------------------------------------------------------------------------- kinds of content

void BaseInputField::SetContent(InputContent value) {
  if (std::exchange(content, value) == value || value == InputContent::Custom) return;
  kind = value == InputContent::Password || value == InputContent::Pin ? InputKind::Password
         : value == InputContent::Autocorrected                        ? InputKind::AutoCorrect
                                                                       : InputKind::Standard;
  if (value != InputContent::Standard && value != InputContent::Autocorrected) lines = InputLines::SingleLine;
  Show();
}
void BaseInputField::SetKind(InputKind value) {
  if (std::exchange(kind, value) == value) return;
  content = InputContent::Custom;
  Show();
}
void BaseInputField::SetLines(InputLines value) {
  if (std::exchange(lines, value) == value) return;
  if (content != InputContent::Standard && content != InputContent::Autocorrected) content = InputContent::Custom;
  Show();
}
void BaseInputField::SetCharacterLimit(int32_t value) {
  characterLimit = std::max(0, value);
  if (characterLimit > 0) SetText(TruncateUtf16(text, static_cast<size_t>(characterLimit)));
}

static bool IsDigit(char c) { return c >= '0' && c <= '9'; }
static bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// What of this may stand between the two parts of the text. Only ASCII decides: the rest is either welcome or not.
static std::string Filter(InputContent content, std::string_view before, std::string_view typed, std::string_view after) {
  std::string kept(before);
  const size_t begin = kept.size();
  const auto has = [&](char c) { return kept.find(c) != std::string::npos || after.find(c) != std::string_view::npos; };
  for (char c : typed) {
    const char last = kept.empty() ? ' ' : kept.back();
    bool fits = true;
    switch (content) {
      case InputContent::DecimalNumber:
        if (c == ',') c = '.';
        if (c == '.') {
          fits = !has('.');
          break;
        }
        [[fallthrough]];
      case InputContent::IntegerNumber:
        fits = (IsDigit(c) && !after.starts_with('-')) || (c == '-' && kept.empty() && !has('-'));
        break;
      case InputContent::Pin: fits = IsDigit(c); break;
      case InputContent::Alphanumeric: fits = IsDigit(c) || IsLetter(c); break;
      case InputContent::Name:  // one space or apostrophe between words, which begin with a capital
        if (c == ' ' || c == '\'') fits = !kept.empty() && last != ' ' && last != '\'' && !after.starts_with(' ');
        else if (static_cast<uint8_t>(c) < 0x80) fits = IsLetter(c);
        if (last == ' ' && c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
        break;
      case InputContent::EmailAddress:
        if (c == '@') fits = !has('@');
        else if (c == '.') fits = last != '.' && !after.starts_with('.');
        else fits = IsDigit(c) || IsLetter(c) || std::string_view("!#$%&'*+-/=?^_`{|}~").find(c) != std::string_view::npos;
        break;
      default: break;
    }
    if (fits) kept += c;
  }
  return kept.substr(begin);
}

std::string BaseInputField::Accepted(std::string_view typed) const {
  std::string clean;
  for (const char c : typed) {
    if (c == '\n' || c == '\r') {
      if (IsMultiLine() && c == '\n') clean += c;
    } else if (static_cast<uint8_t>(c) >= 0x20 && c != 0x7f) {
      clean += c;
    }
  }
  const uint32_t low = std::min(caret_, anchor_), high = std::max(caret_, anchor_);
  const std::string_view before = std::string_view(text).substr(0, low), after = std::string_view(text).substr(high);
  clean = Filter(content, before, clean, after);
  if (characterLimit <= 0) return clean;
  const size_t taken = Utf16Length(before) + Utf16Length(after), limit = static_cast<size_t>(characterLimit);
  return taken >= limit ? std::string() : TruncateUtf16(clean, limit - taken);
}

// ---------------------------------------------------------------------------------------------- the text

void BaseInputField::Change(std::string_view value, bool tell) {
  std::string next = characterLimit > 0 ? TruncateUtf16(value, static_cast<size_t>(characterLimit)) : std::string(value);
  if (!IsMultiLine()) std::erase_if(next, [](char c) { return c == '\n' || c == '\r'; });
  if (text == next) return;
  text = std::move(next);
  caret_ = anchor_ = std::min(caret_, static_cast<uint32_t>(text.size()));
  while (caret_ > 0 && caret_ < text.size() && (static_cast<uint8_t>(text[caret_]) & 0xc0) == 0x80) anchor_ = --caret_;
  Show();
  if (tell) onValueChanged.Raise(std::string(text));
}

void BaseInputField::Replace(std::string_view typed) {
  if (readOnly || !IsInteractable()) return;
  const std::string by = Accepted(typed);
  const uint32_t low = std::min(caret_, anchor_), high = std::max(caret_, anchor_);
  if (by.empty() && (low == high || !typed.empty())) return;
  text.replace(low, high - low, by);
  caret_ = anchor_ = low + static_cast<uint32_t>(by.size());
  Show();
  onValueChanged.Raise(std::string(text));
}

// A password shows one dot for each character, so bytes differ.
static size_t CountCharacters(std::string_view text) {
  return static_cast<size_t>(std::ranges::count_if(text, [](char c) { return (static_cast<uint8_t>(c) & 0xc0) != 0x80; }));
}
size_t BaseInputField::ShownByte(uint32_t byte) const {
  const size_t shown = kind == InputKind::Password ? CountCharacters(std::string_view(text).substr(0, byte)) * DOT.size() : byte;
  return byte > caret_ ? shown + composed_.size() : shown;
}
uint32_t BaseInputField::TextByte(size_t shown) const {
  if (kind != InputKind::Password) return static_cast<uint32_t>(std::min(shown, text.size()));
  uint32_t byte = 0;
  for (size_t left = shown / DOT.size(); left > 0 && byte < text.size(); --left)
    do ++byte;
    while (byte < text.size() && (static_cast<uint8_t>(text[byte]) & 0xc0) == 0x80);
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
  Interface::Current().Changed();
}

std::string_view BaseInputField::Selection() const {
  return std::string_view(text).substr(std::min(caret_, anchor_), std::max(caret_, anchor_) - std::min(caret_, anchor_));
}
void BaseInputField::SelectAll() {
  anchor_ = 0;
  caret_ = static_cast<uint32_t>(text.size());
  Show();
}
void BaseInputField::MoveCaret(uint32_t byte, bool select) {
  caret_ = std::min(byte, static_cast<uint32_t>(text.size()));
  if (!select) anchor_ = caret_;
  Show();
}

// ---------------------------------------------------------------------------------------------- the focus

void BaseInputField::Focus() {
  if (!IsInteractable() || focused_) return;
  focused_ = true;
  before_ = text;
  Select();
  Input& input = Input::Current();
  input.wantsText = true;
  ShowState();
  Show();
}

void BaseInputField::Unfocus() {
  if (!focused_) return;
  focused_ = false;
  composed_.clear();
  anchor_ = caret_;
  Input::Current().wantsText = false;
  ShowState();
  Show();
  onEndEdit.Raise(std::string(text));
}

void BaseInputField::OnSelect() {
  Control::OnSelect();
  Focus();
}
void BaseInputField::OnDeselect() {
  Unfocus();
  Control::OnDeselect();
}

uint32_t BaseInputField::ByteUnder(Vector2 point) {
  if (!label) return 0;
  const TextLayout& layout = label->Layout();
  const Rect area = label->Rectangle().Area();
  const Vector2 at = label->transform->InverseTransformPoint(point).XY();
  const float size = label->FontSize(), height = layout.LineHeight() * size;
  const float top = label->Painter().LineStart(0, area, size, label->align).y + height;
  const size_t line = static_cast<size_t>(std::clamp(FloorToInt((top - at.y) / height), 0, static_cast<int>(layout.Lines().size()) - 1));
  return TextByte(layout.ByteAt(line, (at.x - label->Painter().LineStart(line, area, size, label->align).x) / size));
}

void BaseInputField::OnPointerDown(const PointerEvent& event) {
  Control::OnPointerDown(event);
  if (event.button != 0 || !IsInteractable()) return;
  Focus();
  const Input& input = Input::Current();
  MoveCaret(ByteUnder(event.position), input.IsHeld(KeyCode::LeftShift) || input.IsHeld(KeyCode::RightShift));
}
void BaseInputField::OnDrag(const PointerEvent& event) {
  if (event.button == 0 && focused_) MoveCaret(ByteUnder(event.position), true);
}

// ---------------------------------------------------------------------------------------------- keys

static bool IsPartOfWord(char c) { return IsDigit(c) || IsLetter(c) || static_cast<uint8_t>(c) >= 0x80; }

uint32_t BaseInputField::Beside(int way, bool word) const {
  const auto size = static_cast<uint32_t>(text.size());
  uint32_t at = caret_;
  const auto step = [&] {
    if (way < 0) {
      if (at > 0) --at;
      while (at > 0 && (static_cast<uint8_t>(text[at]) & 0xc0) == 0x80) --at;
    } else {
      if (at < size) ++at;
      while (at < size && (static_cast<uint8_t>(text[at]) & 0xc0) == 0x80) ++at;
    }
  };
  if (!word) {
    step();
    // Marks above and below a letter belong to it.
    if (label && kind != InputKind::Password && composed_.empty()) {
      const auto& glyphs = label->Layout().Glyphs();
      const auto begins = [&](uint32_t byte) { return byte == 0 || byte >= size || text[byte - 1] == '\n' || text[byte] == '\n' || std::ranges::any_of(glyphs, [&](const Glyph& g) { return g.at == byte; }); };
      while (!begins(at)) step();
    }
    return at;
  }
  const auto next = [&] { return way < 0 ? text[at - 1] : text[at]; };
  const auto atEnd = [&] { return way < 0 ? at == 0 : at >= size; };
  while (!atEnd() && !IsPartOfWord(next())) step();
  while (!atEnd() && IsPartOfWord(next())) step();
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

bool BaseInputField::OnKey(const KeyPressed& pressed) {
  if (!focused_) {
    if (pressed.key != KeyCode::Return || !IsSelected()) return false;
    Focus();
    return true;
  }
  const Input& input = Input::Current();
  const auto held = [&](KeyCode left, KeyCode right) { return input.IsHeld(left) || input.IsHeld(right); };
  const bool shift = held(KeyCode::LeftShift, KeyCode::RightShift);
  const bool control = held(KeyCode::LeftControl, KeyCode::RightControl) || held(KeyCode::LeftMeta, KeyCode::RightMeta);
  const bool selected = caret_ != anchor_;
  const auto copy = [&] {
    if (selected && kind != InputKind::Password && input.writeClipboard) input.writeClipboard(std::string(Selection()));
  };
  switch (pressed.key) {
    case KeyCode::LeftArrow:
    case KeyCode::RightArrow: {
      const int way = pressed.key == KeyCode::LeftArrow ? -1 : 1;
      if (selected && !shift && !control) MoveCaret(way < 0 ? std::min(caret_, anchor_) : std::max(caret_, anchor_), false);
      else MoveCaret(Beside(way, control), shift);
      break;
    }
    case KeyCode::UpArrow: MoveLine(-1, shift); break;
    case KeyCode::DownArrow: MoveLine(1, shift); break;
    case KeyCode::Home: MoveToStart(shift); break;
    case KeyCode::End: MoveToEnd(shift); break;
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
      onSubmit.Raise(std::string(text));
      if (focused_) Unfocus();
      break;
    case KeyCode::Escape:
      SetText(std::string(before_));
      Pointers::Current().Select(nullptr);
      break;
    case KeyCode::Tab: return false;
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
    default: break;
  }
  return true;  // while somebody writes, keys mean letters
}

void BaseInputField::OnTextTyped(const std::string& typed) {
  if (!focused_) return;
  composed_.clear();
  Replace(typed);
}
void BaseInputField::OnTextComposed(const TextComposed& composed) {
  if (!focused_ || readOnly || kind == InputKind::Password) return;
  composed_ = composed.text;
  Show();
}

// ---------------------------------------------------------------------------------------------- what is seen

void BaseInputField::LateUpdate() {
  if (!focused_) return;
  KeepCaretInView();
  if (mark_ && mark_->IsLit() != std::exchange(lit_, mark_->IsLit())) Interface::Current().Changed();
}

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
  const auto seen = [&](Vector2 p) { return view->transform->InverseTransformPoint(label->transform->TransformPoint(p)).XY(); };
  const Vector2 low = seen(at), high = seen(at + Vector2{0, height});
  const Rect room = view->Area();
  Vector2 move;
  if (low.x > room.x + room.width - 2) move.x = room.x + room.width - 2 - low.x;
  if (low.x + move.x < room.x) move.x = room.x - low.x;
  if (low.y < room.y) move.y = room.y - low.y;
  if (high.y + move.y > room.y + room.height && IsMultiLine()) move.y = room.y + room.height - high.y;
  Vector2 offset = label->Rectangle().AnchoredPosition() + (IsMultiLine() ? move : Vector2{move.x, 0});
  if (layout.NaturalWidth() * size <= room.width && !IsMultiLine()) offset.x = 0;
  label->Rectangle().SetAnchoredPosition(offset);

  const Vector3 corner = label->transform->TransformPoint(at), top = label->transform->TransformPoint(at + Vector2{0, height});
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
    const auto [firstLine, first] = place(field->ShownByte(low));
    const auto [lastLine, last] = place(field->ShownByte(high));
    for (size_t line = firstLine; line <= lastLine; ++line) {
      const Vector2 start = label.Painter().LineStart(line, area, size, label.align);
      const float from = line == firstLine ? first.x : start.x;
      const float to = line == lastLine ? last.x : start.x + std::max(layout.Lines()[line].width * size, 6.0f);
      painter.Plain({from, start.y, to - from, height}, {0.45f, 0.65f, 1, 0.4f});
    }
  }
  if (!IsLit()) return;
  const Vector2 at = place(field->ShownByte(field->caret_) + field->composed_.size()).second;
  painter.Plain({at.x, at.y + height * 0.05f, std::max(1.0f, size / 14), height * 0.9f}, GetColor());
}

}  // namespace engine
