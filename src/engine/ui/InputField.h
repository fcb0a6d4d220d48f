// A field the player writes in: with keyboard, mouse, fingers and input methods. What doesn't fit its kind of content
// can't be typed.
//
// There are two kinds, the standard and the advanced one, as of texts; they do the same.
#pragma once

#include <string>

#include "engine/ui/Control.h"
#include "engine/ui/Text.h"

namespace engine {

enum class InputContent : uint8_t {
  Standard,
  Autocorrected,
  IntegerNumber,
  DecimalNumber,
  Alphanumeric,
  Name,
  EmailAddress,
  Password,
  Pin,
  Custom
};
enum class InputKind : uint8_t { Standard, AutoCorrect, Password };
enum class InputLines : uint8_t {
  SingleLine,
  MultiLineSubmit,
  MultiLineNewline
};  // what the return key does in several lines

class BaseInputField : public Described<BaseInputField, Control>,
                       public virtual IPointerClick,
                       public virtual IDrag,
                       public virtual IKeys {
 public:
  static void Describe(ClassBuilder<BaseInputField>& field);
  BaseInputField();
  ~BaseInputField() override;

  std::string text;
  std::string hint;  // stands there while it is empty
  InputContent content = InputContent::Standard;
  InputKind kind = InputKind::Standard;
  InputLines lines = InputLines::SingleLine;
  int32_t characterLimit = 0;  // in UTF-16 units; 0: none
  bool readOnly = false;
  Ref<BaseText> label;  // shows what is written; below an object with a Mask
  Ref<BaseText> hintLabel;
  Event<const std::string&> onValueChanged;
  Event<const std::string&> onSubmit;   // return was pressed
  Event<const std::string&> onEndEdit;  // the focus has gone

  const std::string& GetText() const { return text; }
  void SetText(std::string_view value) {
    if (text != value) Change(value, true);
  }
  void SetTextSilently(std::string_view value) {
    if (text != value) Change(value, false);
  }
  void SetContent(InputContent value);  // sets kind and lines as that content needs them
  void SetKind(InputKind value);
  void SetLines(InputLines value);
  void SetCharacterLimit(int32_t value);
  bool IsMultiLine() const { return lines != InputLines::SingleLine; }

  // ---- writing in it
  bool IsFocused() const { return focused_; }
  void Focus();  // selects it and begins
  void Unfocus();
  // The caret, in bytes of the text; what lies between it and the anchor is selected.
  uint32_t Caret() const { return caret_; }
  std::string_view Selection() const;
  void MoveToStart(bool select = false) { MoveCaret(0, select); }
  void MoveToEnd(bool select = false) { MoveCaret(static_cast<uint32_t>(text.size()), select); }
  void SelectAll();

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent&) override {}
  void OnDrag(const PointerEvent& event) override;
  void OnSelect() override;
  void OnDeselect() override;
  bool OnKey(const KeyPressed& key) override;
  void OnTextTyped(const std::string& typed) override;
  void OnTextComposed(const TextComposed& composed) override;

 protected:
  void Awake() override;
  void OnDisable() override;
  void LateUpdate() override;
  bool IsLit() const override { return focused_ || Control::IsLit(); }

 private:
  friend class InputCaret;
  void Change(std::string_view value, bool tell);
  void Replace(std::string_view by);  // what is selected, as if typed
  void TakeComposed();                // writes what an input method is still at work on
  std::string Accepted(std::string_view typed) const;
  void MoveCaret(uint32_t byte, bool select);
  uint32_t Beside(int way, bool word) const;  // the next place for the caret
  void MoveLine(int way, bool select);
  uint32_t ByteUnder(Vector2 screenPoint);
  void Show();
  void KeepCaretInView();
  size_t ShownByte(uint32_t byte) const;  // the same place in what the label shows
  uint32_t TextByte(size_t shown) const;

  uint32_t caret_ = 0, anchor_ = 0;
  std::string composed_, before_;  // text of an input method; what stood there when the focus came
  bool focused_ = false;
  double blinkSince_ = 0;
  bool lit_ = false;
  Ref<class InputCaret> mark_;
};

class InputField : public Described<InputField, BaseInputField> {};
class AdvancedInputField : public Described<AdvancedInputField, BaseInputField> {};

// The caret and what is selected, drawn over the label. The field makes it.
class InputCaret : public Described<InputCaret, Graphic> {
 public:
  InputCaret();
  ~InputCaret() override;
  Ref<BaseInputField> field;
  bool IsLit() const;  // it blinks

 protected:
  void Paint(Painter& painter, const Rect& area) override;
};

}  // namespace engine
