// Makes an account, and logs in with it.
#pragma once

#include "ui/online/UIMmoLogin.h"

namespace Kalvora::MMO {

class UIMmoRegister : public Described<UIMmoRegister, UIBase> {
 public:
  static void Describe(ClassBuilder<UIMmoRegister>& panel);
  Ref<InputFieldWrapper> uiTextUsername, uiTextPassword, uiTextConfirmPassword, uiTextEmail;
  Ref<engine::InputField> textUsername, textPassword, textConfirmPassword;  // of older layouts
  std::vector<Ref<GameObject>> emailRequiredObjects, emailOptionalObjects;  // shown as the server wants it
  Ref<UIMmoLogin> uiLogin;                                                  // goes on with the new account
  Event<> onRegisterSuccess, onRegisterFail;

  std::string Username() const { return UIMmoLogin::TextOf(uiTextUsername); }
  void SetUsername(std::string_view value) { UIMmoLogin::Write(uiTextUsername, value); }
  std::string Password() const { return UIMmoLogin::TextOf(uiTextPassword); }
  void SetPassword(std::string_view value) { UIMmoLogin::Write(uiTextPassword, value); }
  std::string ConfirmPassword() const { return UIMmoLogin::TextOf(uiTextConfirmPassword); }
  void SetConfirmPassword(std::string_view value) { UIMmoLogin::Write(uiTextConfirmPassword, value); }
  std::string Email() const { return UIMmoLogin::TextOf(uiTextEmail); }
  void SetEmail(std::string_view value) { UIMmoLogin::Write(uiTextEmail, value); }
  bool Registering() const { return registering; }  // the answer is still to come

  bool ValidatePassword() const;  // there is one, and it was typed alike twice
  void OnClickRegister();
  void TakeOver();  // what was typed for a login that failed, or would
  void Awake() override;
  void OnShow() override;
  void OnHide() override;

 private:
  bool registering = false;
  void SetRegistering(bool value);
  void HandleRules(const engine::ResponseHandlerData& data, engine::AckCode code,
                   const ResponseRegisterRulesMessage& rules);
  void HandleRegister(const engine::ResponseHandlerData& data, engine::AckCode code,
                      const ResponseUserRegisterMessage& response);
};

}  // namespace Kalvora::MMO
