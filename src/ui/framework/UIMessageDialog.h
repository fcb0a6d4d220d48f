// Tells the player something, or asks for a yes or no. Shown through UISceneGlobal. Return presses the selected button,
// escape the one that means no.
#pragma once

#include "ui/framework/UIDialog.h"

namespace Kalvora {

struct MessageRequest {
  bool showButtonOkay = true, showButtonYes = false, showButtonNo = false, showButtonCancel = false;
  DialogAction<> onClickOkay, onClickYes, onClickNo, onClickCancel;
};

class UIMessageDialog : public Described<UIMessageDialog, UIDialog> {
 public:
  static void Describe(ClassBuilder<UIMessageDialog>& dialog);
  Ref<engine::Button> buttonOkay, buttonYes, buttonNo, buttonCancel;

  using UIBase::Show;
  void Show(std::string_view title, std::string_view description, MessageRequest request = {});

  void OnClickOkay() { Answer(request_.onClickOkay); }
  void OnClickYes() { Answer(request_.onClickYes); }
  void OnClickNo() { Answer(request_.onClickNo); }
  void OnClickCancel() { Answer(request_.onClickCancel); }

  bool OnKey(const engine::KeyPressed& key) override;

 protected:
  void OnEnable() override;

 private:
  MessageRequest request_;
};

}  // namespace Kalvora
