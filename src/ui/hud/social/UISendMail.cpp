#include "ui/hud/social/UISendMail.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/MailMessages.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

static const engine::Register<UISendMail> registered;

void UISendMail::Describe(ClassBuilder<UISendMail>& dialog) {
  using Self = UISendMail;
  dialog.Fields<&Self::inputReceiverName, &Self::inputTitle, &Self::inputContent, &Self::inputGold>()
      .Methods<&Self::OnClickSend>();
}

static std::string TextOf(const Ref<InputFieldWrapper>& field) { return field ? field->GetText() : ""; }
std::string UISendMail::ReceiverName() const { return TextOf(inputReceiverName); }
std::string UISendMail::Title() const { return TextOf(inputTitle); }
std::string UISendMail::Content() const { return TextOf(inputContent); }
int32_t UISendMail::Gold() const { return engine::ParseNumber<int32_t>(TextOf(inputGold)).value_or(0); }

void UISendMail::OnEnable() {
  for (const Ref<InputFieldWrapper>& field : {inputReceiverName, inputTitle, inputContent})
    if (field) field->SetText("");
  if (!inputGold) return;
  inputGold->SetContentType(engine::InputContent::IntegerNumber);
  inputGold->SetText("0");
}

void UISendMail::OnClickSend() {
  if (isAsking_) return;
  SetInteractable(false);
  GameInstance::ClientMailHandlers()->RequestSendMail(
      {.receiverName = ReceiverName(), .title = Title(), .content = Content(), .gold = Gold()},
      {this, &UISendMail::MailSendCallback});
}
void UISendMail::MailSendCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                  const ResponseSendMailMessage& answer) {
  SetInteractable(true);
  if (GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, answer.message)) return;
  TellSuccess(UITextKeys::UI_MAIL_SENT);
  Hide();
}
void UISendMail::SetInteractable(bool interactable) {
  isAsking_ = !interactable;
  for (const Ref<InputFieldWrapper>& field : {inputReceiverName, inputTitle, inputContent, inputGold})
    if (field) field->SetInteractable(interactable);
}

}  // namespace Kalvora
