/*
 * Lets views handle a standard and an advanced widget as one. Each accessor asks for both widgets
 * through Widgets(), then either reads from the first that exists or writes to all that exist.
 * Texts are also remembered in the wrapper, so that one set before a widget is there can be
 * written when the wrapper awakes. Dropdowns remember nothing of the kind.
 */
#include "ui/framework/Wrappers.h"

#include <algorithm>

namespace Kalvora {

static const engine::Register<TextWrapper, InputFieldWrapper, DropdownWrapper> registered;

void TextWrapper::Describe(ClassBuilder<TextWrapper>& wrapper) {
  wrapper.Fields<&TextWrapper::legacyText, &TextWrapper::advancedText>();
}
void InputFieldWrapper::Describe(ClassBuilder<InputFieldWrapper>& wrapper) {
  wrapper.Fields<&InputFieldWrapper::legacyInputField, &InputFieldWrapper::advancedInputField>()
      .Methods<&InputFieldWrapper::ActivateInputField, &InputFieldWrapper::DeactivateInputField>();
}
void DropdownWrapper::Describe(ClassBuilder<DropdownWrapper>& wrapper) {
  wrapper.Fields<&DropdownWrapper::legacyDropdown, &DropdownWrapper::advancedDropdown>();
}

namespace {

// What the first widget answers; `without`, when there is none.
template <class Widget, class Answer, class Ask>
Answer Read(const std::array<Widget*, 2>& widgets, Answer without, Ask ask) {
  // The order comes from Widgets(): the legacy widget stands first, so the advanced one answers
  // only when there is no legacy one.
  Widget* widget = widgets[0] ? widgets[0] : widgets[1];
  return widget ? ask(*widget) : without;
}
template <class Widget, class Write>
void Each(const std::array<Widget*, 2>& widgets, Write write) {
  // The pointers were gathered before the first write, so a listener that changes the wrapper's
  // fields doesn't alter which widgets this round reaches.
  for (Widget* widget : widgets)
    if (widget) write(*widget);
}
template <class Widget>
void SetObjectsActive(const Component& wrapper, const std::array<Widget*, 2>& widgets, bool isActive) {
  // The widgets may sit on other objects than the wrapper, so both are switched.
  Each(widgets, [&](auto& widget) { widget.gameObject->SetActive(isActive); });
  wrapper.gameObject->SetActive(isActive);
}

const std::string& TextOrEmpty(const std::optional<std::string>& text) {
  // Static, because callers return this reference further and it must outlive the call.
  static const std::string empty;
  return text ? *text : empty;
}

}  // namespace

// ---------------------------------------------------------------- TextWrapper

void TextWrapper::Awake() {
  // Must come before WidgetWrapper::Awake(): once that has set isAwake_, Find no longer searches
  // the object, and an unset field would stay null.
  Keep(legacyText);
  Keep(advancedText);
  WidgetWrapper::Awake();
  // Writes out what was set before awaking; without such a text, the widget keeps the one it was
  // built with. The copy keeps the view from pointing into textValue_, which SetText may assign.
  if (textValue_) SetText(std::string(*textValue_));
}

const std::string& TextWrapper::GetText() const {
  const std::string& written = TextOrEmpty(textValue_);
  // Passes addresses through Read, since a string returned by value would leave the caller with a
  // reference to a temporary.
  return *Read(Widgets(), &written, [](auto& widget) { return &widget.GetText(); });
}
void TextWrapper::SetText(std::string_view text) {
  // An equal text spares only the assignment; the widgets are written to each time, as their own
  // text may have changed meanwhile.
  if (!textValue_ || *textValue_ != text) textValue_ = text;
  Each(Widgets(), [&](auto& widget) { widget.SetText(*textValue_); });
}
Color TextWrapper::GetColor() const {
  return Read(Widgets(), Color::Clear(), [](auto& widget) { return widget.GetColor(); });
}
void TextWrapper::SetColor(const Color& color) {
  Each(Widgets(), [&](auto& widget) { widget.SetColor(color); });
}
void TextWrapper::SetGameObjectActive(bool isActive) { SetObjectsActive(*this, Widgets(), isActive); }

// ---------------------------------------------------------------- InputFieldWrapper

void InputFieldWrapper::Awake() {
  // As in TextWrapper, the fields are settled first, then the base awakes, then the remembered
  // text is written.
  Keep(legacyInputField);
  Keep(advancedInputField);
  WidgetWrapper::Awake();
  if (textValue_) SetText(std::string(*textValue_));
}

const std::string& InputFieldWrapper::GetText() const {
  // The remembered text counts only without a widget; otherwise the widget's own is returned,
  // which includes what the player typed.
  const std::string& written = TextOrEmpty(textValue_);
  return *Read(Widgets(), &written, [](auto& widget) { return &widget.GetText(); });
}
void InputFieldWrapper::SetText(std::string_view text) {
  textValue_ = text;
  // With both widgets present, a listener to the first may call SetText again and change
  // textValue_; the local copy keeps the text for the second intact.
  const std::string written = *textValue_;  // listeners may write another one
  Each(Widgets(), [&](auto& widget) { widget.SetText(written); });
}
void InputFieldWrapper::SetTextWithoutNotify(std::string_view text) {
  // Leaves textValue_ alone, so without a widget GetText() doesn't return this text.
  Each(Widgets(), [&](auto& widget) { widget.SetTextSilently(text); });
}
bool InputFieldWrapper::IsInteractable() const {
  // Without a widget the field counts as not interactable. The getters below likewise fall back to
  // a fixed value: single line, no limit, standard content and kind.
  return Read(Widgets(), false, [](auto& widget) { return widget.interactable; });
}
void InputFieldWrapper::SetInteractable(bool interactable) {
  Each(Widgets(), [&](auto& widget) { widget.SetInteractable(interactable); });
}
bool InputFieldWrapper::IsMultiLine() const {
  return Read(Widgets(), false, [](auto& widget) { return widget.IsMultiLine(); });
}
int32_t InputFieldWrapper::CharacterLimit() const {
  return Read(Widgets(), 0, [](auto& widget) { return widget.characterLimit; });
}
void InputFieldWrapper::SetCharacterLimit(int32_t limit) {
  Each(Widgets(), [&](auto& widget) { widget.SetCharacterLimit(limit); });
}
engine::InputContent InputFieldWrapper::ContentType() const {
  return Read(Widgets(), engine::InputContent::Standard, [](auto& widget) { return widget.content; });
}
void InputFieldWrapper::SetContentType(engine::InputContent type) {
  Each(Widgets(), [&](auto& widget) { widget.SetContent(type); });
}
engine::InputKind InputFieldWrapper::InputType() const {
  return Read(Widgets(), engine::InputKind::Standard, [](auto& widget) { return widget.kind; });
}
void InputFieldWrapper::SetInputType(engine::InputKind type) {
  Each(Widgets(), [&](auto& widget) { widget.SetKind(type); });
}
engine::InputLines InputFieldWrapper::LineType() const {
  return Read(Widgets(), engine::InputLines::SingleLine, [](auto& widget) { return widget.lines; });
}
void InputFieldWrapper::SetLineType(engine::InputLines type) {
  Each(Widgets(), [&](auto& widget) { widget.SetLines(type); });
}
Event<const std::string&>& InputFieldWrapper::OnValueChanged() {
  // Without a widget the caller gets never_, a member, so that it can subscribe without a check.
  // Listeners added there aren't moved to a widget that turns up later.
  return *Read(Widgets(), &never_, [](auto& widget) { return &widget.onValueChanged; });
}
bool InputFieldWrapper::IsFocused() const {
  // Asks both widgets, unlike the other getters: the player may be typing in the advanced one
  // while the legacy one is what gets read.
  return std::ranges::any_of(Widgets(), [](const auto* widget) { return widget && widget->IsFocused(); });
}
void InputFieldWrapper::Select() {
  Each(Widgets(), [](auto& widget) { widget.Select(); });
}
void InputFieldWrapper::ActivateInputField() {
  Each(Widgets(), [](auto& widget) { widget.Focus(); });
}
void InputFieldWrapper::DeactivateInputField() {
  Each(Widgets(), [](auto& widget) { widget.Unfocus(); });
}
void InputFieldWrapper::MoveTextStart(bool shift) {
  Each(Widgets(), [&](auto& widget) { widget.MoveToStart(shift); });
}
void InputFieldWrapper::MoveTextEnd(bool shift) {
  Each(Widgets(), [&](auto& widget) { widget.MoveToEnd(shift); });
}
void InputFieldWrapper::SetGameObjectActive(bool isActive) { SetObjectsActive(*this, Widgets(), isActive); }

// ---------------------------------------------------------------- DropdownWrapper

void DropdownWrapper::Awake() {
  // Fixes the widgets before the search ends. Options and value set earlier went straight to the
  // widgets found at that time, so nothing has to be written again here.
  Keep(legacyDropdown);
  Keep(advancedDropdown);
  WidgetWrapper::Awake();
}

std::optional<std::vector<DropdownWrapper::OptionData>> DropdownWrapper::Options() const {
  // An empty optional means that there is no widget, or that the widget itself holds no options.
  return Read(Widgets(), std::optional<std::vector<OptionData>>(), [](auto& widget) { return widget.options; });
}
void DropdownWrapper::SetOptions(const std::optional<std::vector<OptionData>>& options) {
  Each(Widgets(), [&](auto& widget) { widget.SetOptions(options); });
}
Event<int32_t>& DropdownWrapper::OnValueChanged() {
  return *Read(Widgets(), &never_, [](auto& widget) { return &widget.onValueChanged; });
}
int32_t DropdownWrapper::Value() const {
  // 0 is also the answer without a widget, so it doesn't prove that an option is chosen.
  return Read(Widgets(), 0, [](auto& widget) { return widget.Value(); });
}
void DropdownWrapper::SetValue(int32_t value) {
  Each(Widgets(), [&](auto& widget) { widget.SetValue(value); });
}
bool DropdownWrapper::IsInteractable() const {
  return Read(Widgets(), false, [](auto& widget) { return widget.interactable; });
}
void DropdownWrapper::SetGameObjectActive(bool isActive) { SetObjectsActive(*this, Widgets(), isActive); }

}  // namespace Kalvora
