// Asks the player for a text, a whole number or a decimal one. Shown through UISceneGlobal. Each request sets all anew,
// also while the dialog is open. Numbers are kept within their bounds while the player types. Return confirms, escape
// closes it without an answer.
#pragma once

#include <variant>

#include "ui/framework/UIDialog.h"

namespace Kalvora {

struct TextRequest {
  DialogAction<const std::string&> onConfirmText;
  std::string defaultText;
  engine::InputContent contentType = engine::InputContent::Standard;  // Password and Pin hide what is typed
  int32_t characterLimit = 0;                                         // 0: none
};
struct IntegerRequest {
  DialogAction<int32_t> onConfirmInteger;
  std::optional<int32_t> minAmount, maxAmount;
  int32_t defaultAmount = 0;
};
struct DecimalRequest {
  DialogAction<float> onConfirmDecimal;
  std::optional<float> minAmount, maxAmount;
  float defaultAmount = 0;
};

class UIInputDialog : public Described<UIInputDialog, UIDialog> {
 public:
  static void Describe(ClassBuilder<UIInputDialog>& dialog);
  Ref<InputFieldWrapper> uiInputField;  // without it no number can be confirmed
  Ref<engine::Button> buttonConfirm;

  using UIBase::Show;
  void Show(std::string_view title, std::string_view description, TextRequest request);
  void Show(std::string_view title, std::string_view description, IntegerRequest request);
  void Show(std::string_view title, std::string_view description, DecimalRequest request);

  std::string InputFieldText() const { return uiInputField ? uiInputField->GetText() : ""; }
  void SetInputFieldText(std::string_view text);

  void OnClickConfirm();  // a number that can't be read stays, to be corrected
  bool OnKey(const engine::KeyPressed& key) override;

 protected:
  void OnEnable() override;

 private:
  template <class Number, class Request>
  void ShowAmount(std::string_view title, std::string_view description, engine::InputContent content, Request request);
  template <class Number>
  void ConfirmAmount(const DialogAction<Number>& action);
  void PrepareField(engine::InputContent content, int32_t characterLimit, std::string_view text);
  void EditField();

  std::variant<TextRequest, IntegerRequest, DecimalRequest> request_;
};

}  // namespace Kalvora
