// The screens of the lobby: first the list of games, then, once connected, the login. After a game the player is still
// logged in, and sees the characters.
#pragma once

#include "engine/net/NetworkLink.h"
#include "online/lobby/LobbyRecords.h"
#include "ui/framework/UIHistory.h"

namespace Kalvora::MMO {

class UIMmoLogin;

class UIMmoSceneHome : public Described<UIMmoSceneHome, UIHistory> {
 public:
  static void Describe(ClassBuilder<UIMmoSceneHome>& home);
  Ref<UIMmoLogin> uiLogin;
  Ref<UIBase> uiConnecting;  // shown while a server hasn't answered yet
  Event<> onValidateAccessTokenSuccess;

  void OnClickLogout();
  void OnClickDisconnect();
  void OnClickStopConnecting();
  void OnClickExit();
  void OnClickBack();  // to the game's first screen

  void OnEnable() override;
  void OnDisable() override;
  void Update() override;

 private:
  void HandleConnected();
  void HandlePacketVersion(const engine::ResponseHandlerData& data, engine::AckCode code,
                           const ResponsePacketVersionMessage& response);
  void HandleDisconnected(const engine::DisconnectInfo& info);
  void TrustNewKey();
  void HandleValidated(const engine::ResponseHandlerData& data, engine::AckCode code,
                       const ResponseValidateAccessTokenMessage& response);
  void OpenLogin();
};

}  // namespace Kalvora::MMO
