#include "ui/online/UIMmoLogin.h"

#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "engine/data/Keyring.h"
#include "engine/input/Input.h"
#include "engine/ui/Modal.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"
#include "ui/framework/OlderLayouts.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/online/LobbyAnswer.h"

namespace Kalvora::MMO {

static const engine::Register<UIMmoLogin> registered;

void UIMmoLogin::Describe(ClassBuilder<UIMmoLogin>& panel) {
  panel
      .Fields<&UIMmoLogin::uiTextUsername, &UIMmoLogin::uiTextPassword, &UIMmoLogin::textUsername,
              &UIMmoLogin::textPassword, &UIMmoLogin::toggleRememberUsername, &UIMmoLogin::toggleAutoLogin,
              &UIMmoLogin::keyUsername, &UIMmoLogin::keyPassword, &UIMmoLogin::onLoginSuccess,
              &UIMmoLogin::onLoginFail>()
      .Methods<&UIMmoLogin::OnClickLogin>();
}

void UIMmoLogin::Awake() {
  OlderLayouts::Migrate(textUsername, uiTextUsername);
  OlderLayouts::Migrate(textPassword, uiTextPassword);
  UIBase::Awake();
}

static engine::Preferences& Preferences() { return engine::App::Current().preferences; }
static engine::Keyring& Secrets() { return engine::Keyring::Current(); }
static void Remember(const std::string& key, const std::string& text) {
  Preferences().SetText(key, text);
  Preferences().Flush();
}
static bool IsOn(const Ref<engine::Toggle>& toggle) { return toggle && toggle->IsOn(); }

// The password is stored under a name with this game's address: copied preferences must not send it to another game's
// server.
static std::string ThisGame() {
  const MMOClientInstance* online = MMOClientInstance::Singleton();
  if (!online) return {};
  return engine::Str(online->centralNetworkManager->networkAddress, ':', online->centralNetworkManager->networkPort);
}

// The name and the password may have one key: the name stands under it.
std::string UIMmoLogin::KeyOfGame() const { return keyPassword + (keyPassword == keyUsername ? "GAME" : ""); }

void UIMmoLogin::Start() {
  const std::string username = Preferences().GetText(keyUsername);
  const std::string game = Preferences().GetText(KeyOfGame());
  const std::string password = game == ThisGame() ? Secrets().load(keyPassword + game) : "";
  if (!username.empty()) SetUsername(username);
  if (!password.empty()) SetPassword(password);
  OnShow();
  if (!password.empty() && toggleAutoLogin) toggleAutoLogin->SetOn(true);  // every login asks it anew
  // After a game the player is still logged in.
  if (!username.empty() && !password.empty() && GameInstance::UserToken().empty()) OnClickLogin();
}

// Gives the keys to the field that is still to be filled. Not on phones: the keyboard would cover the way to a new
// account.
void UIMmoLogin::OnShow() {
  if (engine::Input::Current().IsMobile()) return;
  if (const auto& missing = Username().empty() ? uiTextUsername : uiTextPassword)
    engine::Modal::GiveKeysTo(*missing->gameObject);
}
void UIMmoLogin::OnHide() { SetPassword(""); }  // what is seen next may be another game

void UIMmoLogin::SetLoggingIn(bool value) {
  logginIn = value;
  for (const auto& field : {uiTextUsername, uiTextPassword})
    if (field) field->SetInteractable(!value);
}

void UIMmoLogin::OnClickLogin() {
  if (logginIn) return;
  Remember(keyUsername, "");
  Secrets().forget(keyPassword + Preferences().GetText(KeyOfGame()));
  if (Username().empty()) return UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_USERNAME_IS_EMPTY);
  if (Password().empty()) return UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_PASSWORD_IS_EMPTY);
  if (IsOn(toggleRememberUsername) || IsOn(toggleAutoLogin)) Remember(keyUsername, Username());
  MMOClientInstance* lobby = Lobby();
  if (!lobby) return;
  SetLoggingIn(true);
  lobby->RequestUserLogin(Username(), Password(), {this, &UIMmoLogin::HandleLogin});
}

void UIMmoLogin::LogInAs(const std::string& username, const std::string& password) {
  SetUsername(username);
  SetPassword(password);
  OnClickLogin();
}

void UIMmoLogin::HandleLogin(const engine::ResponseHandlerData&, engine::AckCode code,
                             const ResponseUserLoginMessage& response) {
  if (!logginIn) return;  // the player has logged out since
  SetLoggingIn(false);
  if (HasFailed(code, response)) {  // the player has been told why; of a ban, also tells the end
    if (response.message == UITextKeys::UI_ERROR_USER_BANNED && response.unbanTime > 0)
      UISceneGlobal::ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_ERROR),
                                       UISceneGlobal::BannedUntil(response.unbanTime));
    return onLoginFail.Raise();
  }
  if (IsOn(toggleAutoLogin)) {
    Remember(keyUsername, Username());
    Remember(KeyOfGame(), ThisGame());
    Secrets().store(keyPassword + ThisGame(), Password());
  }
  SetPassword("");  // so that it isn't there after logging out
  onLoginSuccess.Raise();
}

}  // namespace Kalvora::MMO
