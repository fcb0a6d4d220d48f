/*
 * Asks for one value at a time and hands it to the callback of the request. Each Show with a
 * request goes through the same steps: Begin, PrepareField, storing the request, Open and
 * EditField, with a listener that enforces the bounds added for numbers. The stored request then
 * decides how OnClickConfirm reads the field: as text, integer or decimal. The button and both
 * Return keys end there, while Escape hides the dialog without calling it.
 */
#include "ui/framework/UIInputDialog.h"

#include <limits>

#include "engine/base/Log.h"

namespace Kalvora {

using engine::InputContent;

static const engine::Register<UIInputDialog> registered;

void UIInputDialog::Describe(ClassBuilder<UIInputDialog>& dialog) {
  dialog.Fields<&UIInputDialog::uiInputField, &UIInputDialog::buttonConfirm>();
}

void UIInputDialog::SetInputFieldText(std::string_view text) {
  if (uiInputField) uiInputField->SetText(text);
}
void UIInputDialog::OnEnable() {
  if (buttonConfirm) buttonConfirm->onClick.Add(this, &UIInputDialog::OnClickConfirm);
}

// ---------------------------------------------------------------- asking

void UIInputDialog::PrepareField(InputContent content, int32_t characterLimit, std::string_view text) {
  if (!uiInputField) return;
  uiInputField->OnValueChanged().RemoveAll();  // first: the bounds of the last request mean nothing to this one
  uiInputField->SetCharacterLimit(characterLimit);
  uiInputField->SetContentType(content);
  uiInputField->SetText(text);
}

// What stands in it is selected: typing replaces it.
void UIInputDialog::EditField() {
  if (!uiInputField) return;
  uiInputField->ActivateInputField();
  uiInputField->MoveTextStart(false);
  uiInputField->MoveTextEnd(true);
}

void UIInputDialog::Show(std::string_view title, std::string_view description, TextRequest request) {
  Begin(title, description);
  // Reads the request, so it has to come before the move in the next line, which may leave its
  // text empty.
  PrepareField(request.contentType, request.characterLimit, request.defaultText);
  request_ = std::move(request);
  Open();
  EditField();
}

template <class Number, class Request>
void UIInputDialog::ShowAmount(std::string_view title, std::string_view description, InputContent content,
                               Request request) {
  // lowest(), not min(): for float, min() is the smallest positive normal number and would shut
  // out zero and negatives.
  Number min = request.minAmount.value_or(std::numeric_limits<Number>::lowest());
  const Number max = request.maxAmount.value_or(std::numeric_limits<Number>::max());
  if (min > max) {
    engine::LogWarning("UIInputDialog", "min amount is more than max amount");
    // Only the lower bound is given up: 10 to 5 becomes anything up to 5.
    min = std::numeric_limits<Number>::lowest();
  }
  Begin(title, description);
  PrepareField(content, 0, engine::FormatNumber(request.defaultAmount));
  if (uiInputField)
    uiInputField->OnValueChanged().Add(this, [this, min, max](const std::string& typed) {
      // Text that doesn't parse, such as a lone minus sign, is left alone so that typing can go
      // on. With bounds 1 to 99, typing 150 turns into 99 and 0 into 1.
      const auto amount = engine::ParseNumber<Number>(typed);
      if (amount && (*amount < min || *amount > max))
        SetInputFieldText(engine::FormatNumber(*amount < min ? min : max));
    });
  request_ = std::move(request);
  Open();
  EditField();
}
void UIInputDialog::Show(std::string_view title, std::string_view description, IntegerRequest request) {
  ShowAmount<int32_t>(title, description, InputContent::IntegerNumber, std::move(request));
}
void UIInputDialog::Show(std::string_view title, std::string_view description, DecimalRequest request) {
  ShowAmount<float>(title, description, InputContent::DecimalNumber, std::move(request));
}

// ---------------------------------------------------------------- answering

template <class Number>
void UIInputDialog::ConfirmAmount(const DialogAction<Number>& action) {
  if (const auto amount = engine::ParseNumber<Number>(InputFieldText())) return Answer(action, *amount);
  engine::LogError("UIInputDialog", engine::Str("\"", InputFieldText(), "\" is not a number that fits"));
  EditField();
}

void UIInputDialog::OnClickConfirm() {
  // request_ holds one of three types, so after these two checks only TextRequest remains and
  // std::get can't pick the wrong one.
  if (const auto* integer = std::get_if<IntegerRequest>(&request_)) ConfirmAmount(integer->onConfirmInteger);
  else if (const auto* decimal = std::get_if<DecimalRequest>(&request_)) ConfirmAmount(decimal->onConfirmDecimal);
  else Answer(std::get<TextRequest>(request_).onConfirmText, InputFieldText());
}

bool UIInputDialog::OnKey(const engine::KeyPressed& key) {
  // A Return still held down from opening the dialog must not confirm it at once.
  if (key.repeated) return false;
  switch (key.key) {
    case engine::KeyCode::Return:
    case engine::KeyCode::KeypadEnter:
      return OnClickConfirm(), true;
    case engine::KeyCode::Escape:
      return Hide(), true;
    default:
      return false;
  }
}

}  // namespace Kalvora
