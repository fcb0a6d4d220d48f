#include "ui/online/UIMmoSceneHome.h"

#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"
#include "online/map/MapNetworkManager.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/online/LobbyAnswer.h"
#include "ui/online/UIMmoLogin.h"

namespace Kalvora::MMO {

static const engine::Register<UIMmoSceneHome> registered;

void UIMmoSceneHome::Describe(ClassBuilder<UIMmoSceneHome>& home) {
  home.Fields<&UIMmoSceneHome::uiLogin, &UIMmoSceneHome::uiConnecting, &UIMmoSceneHome::onValidateAccessTokenSuccess>()
      .Methods<&UIMmoSceneHome::OnClickLogout, &UIMmoSceneHome::OnClickDisconnect,
               &UIMmoSceneHome::OnClickStopConnecting, &UIMmoSceneHome::OnClickExit, &UIMmoSceneHome::OnClickBack>();
}

void UIMmoSceneHome::OnEnable() {
  MMOClientInstance* online = MMOClientInstance::Singleton();
  if (!online) return;
  online->onCentralClientConnected.Add(this, &UIMmoSceneHome::HandleConnected);
  online->onCentralClientDisconnected.Add(this, &UIMmoSceneHome::HandleDisconnected);
  if (online->IsConnectedToCentralServer()) HandleConnected();
  else if (!MMOClientInstance::SelectedCentralAddress().empty())
    online->StartCentralClient(MMOClientInstance::SelectedCentralAddress(), MMOClientInstance::SelectedCentralPort());
}
void UIMmoSceneHome::OnDisable() {
  MMOClientInstance* online = MMOClientInstance::Singleton();
  if (!online) return;
  online->onCentralClientConnected.Remove(this, &UIMmoSceneHome::HandleConnected);
  online->onCentralClientDisconnected.Remove(this, &UIMmoSceneHome::HandleDisconnected);
}

void UIMmoSceneHome::OpenLogin() {
  ClearHistory();
  Next(uiLogin.Get());
}

void UIMmoSceneHome::HandleConnected() {
  OpenLogin();
  MMOClientInstance::Singleton()->RequestPacketVersion({this, &UIMmoSceneHome::HandlePacketVersion});
  const std::string &userId = GameInstance::UserId(), &token = GameInstance::UserToken();
  if (!userId.empty() && !token.empty())
    MMOClientInstance::Singleton()->RequestValidateAccessToken(userId, token, {this, &UIMmoSceneHome::HandleValidated});
}
// The map servers would refuse another version, but only once the player has logged in and made a hero.
void UIMmoSceneHome::HandlePacketVersion(const engine::ResponseHandlerData&, engine::AckCode code,
                                         const ResponsePacketVersionMessage& response) {
  const int32_t own = MMOClientInstance::Singleton()->mapNetworkManager->PacketVersion();
  if (code != engine::AckCode::Success || response.packetVersion == own) return;
  OnClickDisconnect();
  UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason::InvalidProtocol);
}
void UIMmoSceneHome::HandleValidated(const engine::ResponseHandlerData&, engine::AckCode code,
                                     const ResponseValidateAccessTokenMessage&) {
  if (code == engine::AckCode::Success) onValidateAccessTokenSuccess.Raise();
}
void UIMmoSceneHome::HandleDisconnected(const engine::DisconnectInfo& info) {
  ClearHistory();
  if (!MMOClientInstance::Singleton()->centralNetworkManager->HasNewKey())
    return UISceneGlobal::ShowDisconnectDialog(info);
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText("UI_LABEL_ANOTHER_KEY", "Is this still the same server?"),
                                   LanguageManager::GetText("UI_LABEL_ANOTHER_KEY_DESCRIPTION",
                                                            "It shows another key than last time. Do you trust it?"),
                                   {.showButtonOkay = false,
                                    .showButtonYes = true,
                                    .showButtonNo = true,
                                    .onClickYes = {this, &UIMmoSceneHome::TrustNewKey}});
}
void UIMmoSceneHome::TrustNewKey() {
  MMOClientInstance* online = MMOClientInstance::Singleton();
  online->centralNetworkManager->TrustNewKey();
  online->StartCentralClient();
}

// ---------------------------------------------------------------- until a server answers

// The lobby, or the game that is about to begin. None when all have answered.
static engine::NetworkManager* Connecting() {
  const MMOClientInstance* online = MMOClientInstance::Singleton();
  if (!online) return nullptr;
  if (online->mapNetworkManager->IsClient()) return online->mapNetworkManager.Get();
  CentralNetworkManager* lobby = online->centralNetworkManager;
  return lobby->IsClient() && !lobby->IsClientConnected() ? lobby : nullptr;
}
void UIMmoSceneHome::Update() {
  if (uiConnecting) uiConnecting->SetVisible(Connecting() != nullptr);
}
void UIMmoSceneHome::OnClickStopConnecting() {
  if (engine::NetworkManager* server = Connecting()) server->StopClient();
}

// ---------------------------------------------------------------- away

// Doesn't wait for the lobby, which answers earlier requests first: one of them may start a game.
void UIMmoSceneHome::OnClickLogout() {
  MMOClientInstance* lobby = Lobby();
  if (!lobby) return;
  lobby->RequestUserLogout({});
  if (uiLogin) uiLogin->SetLoggingIn(false);  // a login that isn't answered yet comes before the logout
  if (lobby->IsConnectedToCentralServer()) OpenLogin();
  else ClearHistory();
}

void UIMmoSceneHome::OnClickDisconnect() {
  if (MMOClientInstance* lobby = Lobby()) lobby->StopCentralClient();
  ClearHistory();
}
void UIMmoSceneHome::OnClickExit() { engine::App::Current().Quit(); }
void UIMmoSceneHome::OnClickBack() {
  if (MMOClientInstance* online = MMOClientInstance::Singleton()) online->StopCentralClient();
  GameInstance::Singleton()->LoadHomeScene();
}

}  // namespace Kalvora::MMO
