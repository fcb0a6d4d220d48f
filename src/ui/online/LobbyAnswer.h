// How the lobby's windows ask, and take an answer.
#pragma once

#include "core/localisation/UITextKeys.h"
#include "net/client/GameNetworkingReponseUtils.h"
#include "online/lobby/MMOClientInstance.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora::MMO {

// The lobby that requests go to. Without one, tells the player so.
inline MMOClientInstance* Lobby() {
  MMOClientInstance* online = MMOClientInstance::Singleton();
  if (!online) UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  return online;
}

// Whether a request has failed. Tells the player why, except for a lost connection, which has been told already.
inline bool HasFailed(engine::AckCode code, const ResponseMessage& response) {
  const MMOClientInstance* online = MMOClientInstance::Singleton();
  if (code != engine::AckCode::Success && online && !online->IsConnectedToCentralServer()) return true;
  return GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, response.message);
}

}  // namespace Kalvora::MMO
