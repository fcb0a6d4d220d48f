#include "ui/framework/UIMessageDialog.h"

namespace Kalvora {

static const engine::Register<UIMessageDialog> registered;

void UIMessageDialog::Describe(ClassBuilder<UIMessageDialog>& dialog) {
  dialog.Fields<&UIMessageDialog::buttonOkay, &UIMessageDialog::buttonYes, &UIMessageDialog::buttonNo,
                &UIMessageDialog::buttonCancel>();
}

void UIMessageDialog::OnEnable() {
  if (buttonOkay) buttonOkay->onClick.Add(this, &UIMessageDialog::OnClickOkay);
  if (buttonYes) buttonYes->onClick.Add(this, &UIMessageDialog::OnClickYes);
  if (buttonNo) buttonNo->onClick.Add(this, &UIMessageDialog::OnClickNo);
  if (buttonCancel) buttonCancel->onClick.Add(this, &UIMessageDialog::OnClickCancel);
}

void UIMessageDialog::Show(std::string_view title, std::string_view description, MessageRequest request) {
  const auto show = [](const Ref<engine::Button>& button, bool isShown) {
    if (button) button->gameObject->SetActive(isShown);
  };
  Begin(title, description);
  show(buttonOkay, request.showButtonOkay);
  show(buttonYes, request.showButtonYes);
  show(buttonNo, request.showButtonNo);
  show(buttonCancel, request.showButtonCancel);
  request_ = std::move(request);
  Open();
}

bool UIMessageDialog::OnKey(const engine::KeyPressed& key) {
  const auto press = [](std::initializer_list<engine::Button*> buttons) {
    for (engine::Button* button : buttons)
      if (button && button->IsInteractable()) return button->Click(), true;
    return false;
  };
  if (key.repeated) return false;
  switch (key.key) {
    case engine::KeyCode::Return:
    case engine::KeyCode::KeypadEnter:
      return press({buttonOkay, buttonYes});
    case engine::KeyCode::Escape:
      return press({buttonCancel, buttonNo, buttonOkay});
    default:
      return false;
  }
}

}  // namespace Kalvora
