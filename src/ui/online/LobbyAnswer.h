// How the lobby's windows take an answer.
#pragma once

#include "net/client/GameNetworkingReponseUtils.h"
#include "online/lobby/MMOClientInstance.h"

namespace Kalvora::MMO {

// Tells the player why something has failed. That the line was lost, he has been told already.
inline bool HasFailed(engine::AckCode code, const ResponseMessage& response) {
  const MMOClientInstance* online = MMOClientInstance::Singleton();
  if (code != engine::AckCode::Success && online && !online->IsConnectedToCentralServer()) return true;
  return GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, response.message);
}

}  // namespace Kalvora::MMO
