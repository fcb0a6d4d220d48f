#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Utf8.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"

namespace engine {

static const Register<InputField, AdvancedInputField, InputCaret> registered;
static const ObjectKeys<BaseInputField, InputField> keys({"hint", "content", "characterLimit", "lines"}, KeysOf::Below);

BaseInputField::BaseInputField() { sound.clear(); }
BaseInputField::~BaseInputField() = default;

void BaseInputField::Describe(ClassBuilder<BaseInputField>& field) {
  field
      .Fields<&BaseInputField::text, &BaseInputField::hint, &BaseInputField::content, &BaseInputField::kind,
              &BaseInputField::lines, &BaseInputField::characterLimit, &BaseInputField::readOnly,
              &BaseInputField::label, &BaseInputField::hintLabel, &BaseInputField::onValueChanged,
              &BaseInputField::onSubmit, &BaseInputField::onEndEdit>()
      .Methods<&BaseInputField::SetText, &BaseInputField::Focus, &BaseInputField::Unfocus>();
}

void BaseInputField::Awake() {
  const InputLines wanted = lines;
  if (content == InputContent::Standard && kind != InputKind::Standard) content = InputContent::Custom;  // kind decides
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

// ---------------------------------------------------------------- kinds of content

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

// Whether a character may stand between the two parts of the text; it may change on the way. Only ASCII decides: the
// rest is either welcome or not.
static bool Fits(InputContent content, std::string_view before, char& c, std::string_view after) {
  const auto has = [&](char one) { return before.contains(one) || after.contains(one); };
  const char last = before.empty() ? ' ' : before.back();
  switch (content) {
    case InputContent::DecimalNumber:
      if (c == ',') c = '.';
      if (c == '.') return !has('.');
      [[fallthrough]];
    case InputContent::IntegerNumber:
      return (IsDigit(c) && !after.starts_with('-')) || (c == '-' && before.empty() && !has('-'));
    case InputContent::Pin:
      return IsDigit(c);
    case InputContent::Alphanumeric:
      return IsDigit(c) || IsLetter(c);
    case InputContent::Name:  // one space or apostrophe between words, which begin with a capital
      if (c == ' ' || c == '\'') return !before.empty() && last != ' ' && last != '\'' && !after.starts_with(' ');
      if (last == ' ' && c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
      return IsLetter(c) || static_cast<uint8_t>(c) >= 0x80;
    case InputContent::EmailAddress:
      if (c == '@') return !has('@');
      if (c == '.') return last != '.' && !after.starts_with('.');
      return IsDigit(c) || IsLetter(c) || std::string_view("!#$%&'*+-/=?^_`{|}~").contains(c);
    default:
      return true;
  }
}
static std::string Filter(InputContent content, std::string_view before, std::string_view typed,
                          std::string_view after) {
  std::string all(before);
  for (char c : typed)
    if (Fits(content, all, c, after)) all += c;
  return all.substr(before.size());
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

// ---------------------------------------------------------------- the text

void BaseInputField::Change(std::string_view value, bool tell) {
  std::string next =
      characterLimit > 0 ? TruncateUtf16(value, static_cast<size_t>(characterLimit)) : std::string(value);
  if (!IsMultiLine()) std::erase_if(next, [](char c) { return c == '\n' || c == '\r'; });
  if (text == next) return;
  text = std::move(next);
  caret_ = anchor_ = std::min(caret_, static_cast<uint32_t>(text.size()));
  while (caret_ > 0 && caret_ < text.size() && IsInsideCharacter(text[caret_])) anchor_ = --caret_;
  if (label) label->Rectangle().SetAnchoredPosition({});  // a longer text may have slid out of view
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

std::string_view BaseInputField::Selection() const {
  return std::string_view(text).substr(std::min(caret_, anchor_),
                                       std::max(caret_, anchor_) - std::min(caret_, anchor_));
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

// ---------------------------------------------------------------- the focus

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
  TakeComposed();
  if (!std::exchange(focused_, false)) return;
  anchor_ = caret_;
  Input::Current().wantsText = Pointers::Current().FocusedField() != nullptr;
  ShowState();
  Show();
  onEndEdit.Raise(std::string(text));
}

// Reached by the Tab key: what is typed now takes the place of what stands there, as "50" does of "0".
void BaseInputField::OnSelect() {
  Control::OnSelect();
  if (focused_) return;
  Focus();
  if (!IsMultiLine()) SelectAll();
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
  const size_t line = static_cast<size_t>(
      std::clamp(FloorToInt((top - at.y) / height), 0, static_cast<int>(layout.Lines().size()) - 1));
  return TextByte(layout.ByteAt(line, (at.x - label->Painter().LineStart(line, area, size, label->align).x) / size));
}

void BaseInputField::OnPointerDown(const PointerEvent& event) {
  Control::OnPointerDown(event);
  if (event.button != 0 || !IsInteractable()) return;
  Focus();
  // The press has just selected all of it, or a dialog has: another number is meant, not more digits.
  const bool isNumber = content == InputContent::IntegerNumber || content == InputContent::DecimalNumber;
  if (isNumber && Selection() == text) return;
  const Input& input = Input::Current();
  MoveCaret(ByteUnder(event.position), input.IsHeld(KeyCode::LeftShift) || input.IsHeld(KeyCode::RightShift));
}
void BaseInputField::OnDrag(const PointerEvent& event) {
  if (event.button == 0 && focused_) MoveCaret(ByteUnder(event.position), true);
}

}  // namespace engine
