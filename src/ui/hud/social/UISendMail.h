// The window to write a letter, optionally with gold.
#pragma once

#include "engine/net/Messages.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

struct ResponseSendMailMessage;

class UISendMail : public Described<UISendMail, UIBase> {
 public:
  static void Describe(ClassBuilder<UISendMail>& dialog);
  Ref<InputFieldWrapper> inputReceiverName, inputTitle, inputContent, inputGold;

  std::string ReceiverName() const;
  std::string Title() const;
  std::string Content() const;
  int32_t Gold() const;  // 0 for what is no whole number

  void OnClickSend();
  void OnEnable() override;

 private:
  void MailSendCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                        const ResponseSendMailMessage& answer);
  void SetInteractable(bool interactable);
  bool isAsking_ = false;
};

}  // namespace Kalvora
