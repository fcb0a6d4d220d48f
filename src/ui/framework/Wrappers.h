// How views hold their texts, input fields and dropdowns. A template may be built with the standard widget, the
// advanced one, or both on one object: what is read comes from the standard one first, what is written goes to each.
// Without any widget the last text written is kept, so that views never have to ask.
//
// The stock parts Label, Title, InputField, TextArea and Dropdown carry theirs.
#pragma once

#include <array>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"

namespace Kalvora {

class WidgetWrapper : public Described<WidgetWrapper, Component> {
 protected:
  // Views fill their widgets before these are shown for the first time: until the wrapper awakes, it looks anew each
  // time.
  template <class T>
  T* Find(const Ref<T>& widget) const {
    return widget || isAwake_ ? widget.Get() : gameObject->GetComponent<T>();
  }
  template <class T>
  void Keep(Ref<T>& widget) {
    widget = Find(widget);
  }
  void Awake() override { isAwake_ = true; }

 private:
  bool isAwake_ = false;
};

class TextWrapper : public Described<TextWrapper, WidgetWrapper> {
 public:
  static void Describe(ClassBuilder<TextWrapper>& wrapper);
  Ref<engine::Text> legacyText;  // not set: the one on its own object
  Ref<engine::AdvancedText> advancedText;

  virtual const std::string& GetText() const;
  virtual void SetText(std::string_view text);
  virtual Color GetColor() const;  // clear without a widget
  virtual void SetColor(const Color& color);
  void SetGameObjectActive(bool isActive);  // the widgets' objects, and its own

  // For code that builds windows: the widgets it has now stay its own.
  void SetAttachedTextComponentToField() { legacyText = gameObject->GetComponent<engine::Text>(); }
  void SetAttachedAdvancedTextComponentToField() { advancedText = gameObject->GetComponent<engine::AdvancedText>(); }

  void Awake() override;

 private:
  std::array<engine::BaseText*, 2> Widgets() const { return {Find(legacyText), Find(advancedText)}; }
  std::optional<std::string> textValue_;
};

class InputFieldWrapper : public Described<InputFieldWrapper, WidgetWrapper> {
 public:
  static void Describe(ClassBuilder<InputFieldWrapper>& wrapper);
  Ref<engine::InputField> legacyInputField;
  Ref<engine::AdvancedInputField> advancedInputField;

  virtual const std::string& GetText() const;
  virtual void SetText(std::string_view text);
  void SetTextWithoutNotify(std::string_view text);  // of the widgets alone
  virtual bool IsInteractable() const;
  virtual void SetInteractable(bool interactable);
  virtual bool IsMultiLine() const;
  virtual int32_t CharacterLimit() const;  // 0: none
  virtual void SetCharacterLimit(int32_t limit);
  virtual engine::InputContent ContentType() const;
  virtual void SetContentType(engine::InputContent type);
  virtual engine::InputKind InputType() const;
  virtual void SetInputType(engine::InputKind type);
  virtual engine::InputLines LineType() const;
  virtual void SetLineType(engine::InputLines type);
  virtual Event<const std::string&>& OnValueChanged();  // of the widget that is read; without one it is never raised

  bool IsFocused() const;
  void Select();
  void ActivateInputField();
  void DeactivateInputField();
  void MoveTextStart(bool shift);  // shift: selects what lies between
  void MoveTextEnd(bool shift);
  void SetGameObjectActive(bool isActive);

  void SetAttachedInputFieldComponentToField() { legacyInputField = gameObject->GetComponent<engine::InputField>(); }
  void SetAttachedAdvancedInputFieldComponentToField() {
    advancedInputField = gameObject->GetComponent<engine::AdvancedInputField>();
  }

  void Awake() override;

 private:
  std::array<engine::BaseInputField*, 2> Widgets() const { return {Find(legacyInputField), Find(advancedInputField)}; }
  std::optional<std::string> textValue_;
  Event<const std::string&> never_;
};

class DropdownWrapper : public Described<DropdownWrapper, WidgetWrapper> {
 public:
  using OptionData = engine::DropdownOption;
  static void Describe(ClassBuilder<DropdownWrapper>& wrapper);
  Ref<engine::Dropdown> legacyDropdown;
  Ref<engine::AdvancedDropdown> advancedDropdown;

  virtual std::optional<std::vector<OptionData>> Options() const;  // a copy; none without a widget
  virtual void SetOptions(const std::optional<std::vector<OptionData>>& options);
  virtual Event<int32_t>& OnValueChanged();
  int32_t Value() const;
  void SetValue(int32_t value);  // kept within the options
  bool IsInteractable() const;
  void SetGameObjectActive(bool isActive);

  void SetAttachedDropdownComponentToField() { legacyDropdown = gameObject->GetComponent<engine::Dropdown>(); }
  void SetAttachedAdvancedDropdownComponentToField() {
    advancedDropdown = gameObject->GetComponent<engine::AdvancedDropdown>();
  }

  void Awake() override;

 private:
  std::array<engine::BaseDropdown*, 2> Widgets() const { return {Find(legacyDropdown), Find(advancedDropdown)}; }
  Event<int32_t> never_;
};

}  // namespace Kalvora
