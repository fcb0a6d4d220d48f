// The login, by the name and password of an account; if the player likes, without being asked the next time. A password
// is remembered by the system's keyring alone.
#pragma once

#include "engine/net/Messages.h"
#include "engine/ui/Toggle.h"
#include "online/lobby/LobbyRecords.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora::MMO {

class UIMmoLogin : public Described<UIMmoLogin, UIBase> {
 public:
  static void Describe(ClassBuilder<UIMmoLogin>& panel);
  Ref<InputFieldWrapper> uiTextUsername, uiTextPassword;
  Ref<engine::InputField> textUsername, textPassword;  // of older layouts: become the wrappers above
  Ref<engine::Toggle> toggleRememberUsername, toggleAutoLogin;
  std::string keyUsername = "_USERNAME_";  // in the preferences
  std::string keyPassword = "_PASSWORD_";  // in the preferences, of which game it is; with that among the secrets
  Event<> onLoginSuccess, onLoginFail;

  std::string Username() const { return TextOf(uiTextUsername); }
  void SetUsername(std::string_view value) { Write(uiTextUsername, value); }
  std::string Password() const { return TextOf(uiTextPassword); }
  void SetPassword(std::string_view value) { Write(uiTextPassword, value); }
  bool LoggingIn() const { return logginIn; }  // the answer is still to come
  void SetLoggingIn(bool value);

  void OnClickLogin();
  void LogInAs(const std::string& username, const std::string& password);
  void Awake() override;
  void Start() override;
  void OnShow() override;
  void OnHide() override;

  // For panels with such fields.
  static std::string TextOf(const Ref<InputFieldWrapper>& field) { return field ? field->GetText() : ""; }
  static void Write(const Ref<InputFieldWrapper>& field, std::string_view text) {
    if (field) field->SetText(text);
  }

 private:
  bool logginIn = false;
  std::string KeyOfGame() const;  // in the preferences
  void HandleLogin(const engine::ResponseHandlerData& data, engine::AckCode code,
                   const ResponseUserLoginMessage& response);
};

}  // namespace Kalvora::MMO
