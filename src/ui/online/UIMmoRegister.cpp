#include "ui/online/UIMmoRegister.h"

#include "online/lobby/MMOClientInstance.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/OlderLayouts.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/online/LobbyAnswer.h"

namespace Kalvora::MMO {

static const engine::Register<UIMmoRegister> registered;

void UIMmoRegister::Describe(ClassBuilder<UIMmoRegister>& panel) {
  panel
      .Fields<&UIMmoRegister::uiTextUsername, &UIMmoRegister::uiTextPassword, &UIMmoRegister::uiTextConfirmPassword,
              &UIMmoRegister::uiTextEmail, &UIMmoRegister::textUsername, &UIMmoRegister::textPassword,
              &UIMmoRegister::textConfirmPassword, &UIMmoRegister::emailRequiredObjects,
              &UIMmoRegister::emailOptionalObjects, &UIMmoRegister::uiLogin, &UIMmoRegister::onRegisterSuccess,
              &UIMmoRegister::onRegisterFail>()
      .Methods<&UIMmoRegister::OnClickRegister, &UIMmoRegister::TakeOver>();
}

void UIMmoRegister::Awake() {
  OlderLayouts::Migrate(textUsername, uiTextUsername);
  OlderLayouts::Migrate(textPassword, uiTextPassword);
  OlderLayouts::Migrate(textConfirmPassword, uiTextConfirmPassword);
  UIBase::Awake();
}

void UIMmoRegister::TakeOver() {
  if (!uiLogin || uiLogin->Password().empty()) return;  // a name alone is remembered, and has its account
  SetUsername(uiLogin->Username());
  SetPassword(uiLogin->Password());
}
void UIMmoRegister::OnHide() {  // what is seen next may be another game
  SetRegistering(false);
  SetPassword("");
  SetConfirmPassword("");
}

void UIMmoRegister::OnShow() {
  if (!Password().empty() && uiTextConfirmPassword) uiTextConfirmPassword->ActivateInputField();
  if (MMOClientInstance* online = MMOClientInstance::Singleton())
    online->RequestRegisterRules({this, &UIMmoRegister::HandleRules});
}
void UIMmoRegister::HandleRules(const engine::ResponseHandlerData&, engine::AckCode,
                                const ResponseRegisterRulesMessage& rules) {
  ShowWhen(rules.requireEmail, emailRequiredObjects);
  ShowWhen(!rules.requireEmail, emailOptionalObjects);
}

void UIMmoRegister::SetRegistering(bool value) {
  registering = value;
  for (const auto& field : {uiTextUsername, uiTextPassword, uiTextConfirmPassword, uiTextEmail})
    if (field) field->SetInteractable(!value);
}

bool UIMmoRegister::ValidatePassword() const {
  return !Password().empty() && (!uiTextConfirmPassword || Password() == ConfirmPassword());
}

void UIMmoRegister::OnClickRegister() {
  if (registering) return;
  if (Username().empty()) return UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_USERNAME_IS_EMPTY);
  if (Password().empty()) return UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_PASSWORD_IS_EMPTY);
  if (!ValidatePassword()) return UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_INVALID_CONFIRM_PASSWORD);
  MMOClientInstance* lobby = Lobby();
  if (!lobby) return;
  SetRegistering(true);
  lobby->RequestUserRegister(Username(), Password(), Email(), {this, &UIMmoRegister::HandleRegister});
}

void UIMmoRegister::HandleRegister(const engine::ResponseHandlerData&, engine::AckCode code,
                                   const ResponseUserRegisterMessage& response) {
  if (!registering) return;  // the player has left the window
  SetRegistering(false);
  if (HasFailed(code, response)) return onRegisterFail.Raise();
  const std::string password = Password();
  onRegisterSuccess.Raise();
  OnHide();
  if (uiLogin) uiLogin->LogInAs(Username(), password);
}

}  // namespace Kalvora::MMO
