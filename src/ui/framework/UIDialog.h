// What the message and the input dialog have in common: a title, a description, and one request at a time. The next
// request takes the place of the one that is shown, whose actions then never run.
#pragma once

#include "engine/ui/Button.h"
#include "ui/framework/DialogAction.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UIDialog : public Described<UIDialog, UIBase>, public virtual engine::IKeys {
 public:
  static void Describe(ClassBuilder<UIDialog>& dialog);
  Ref<TextWrapper> uiTextTitle, uiTextDescription;

  std::string Title() const { return uiTextTitle ? uiTextTitle->GetText() : ""; }
  void SetTitle(std::string_view title);
  std::string Description() const { return uiTextDescription ? uiTextDescription->GetText() : ""; }
  void SetDescription(std::string_view description);

 protected:
  void Begin(std::string_view title, std::string_view description);  // a new request; Open shows it
  void Open();                                                       // and gives it the keyboard
  // Does what the caller wants and closes. The action may have something else to say, an error for example: then the
  // dialog stays for that.
  template <class... Args>
  void Answer(DialogAction<Args...> action, std::type_identity_t<Args>... args) {
    const int32_t answered = requestCount_;
    action(args...);
    if (requestCount_ == answered) Hide();
  }

 private:
  int32_t requestCount_ = 0;
};

}  // namespace Kalvora
