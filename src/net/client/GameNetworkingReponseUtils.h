// Error handling for responses, in windows.
#pragma once

#include "core/Names.h"
#include "engine/net/Messages.h"

namespace Kalvora {

class GameNetworkingReponseUtils {
 public:
  // Shows the reason of a refusal; false when the request has succeeded.
  static bool ShowUnhandledResponseMessageDialog(engine::AckCode responseCode, UITextKeys error);
};

}  // namespace Kalvora
