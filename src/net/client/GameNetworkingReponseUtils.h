// What windows do with an answer that did not succeed.
#pragma once

#include "core/Names.h"
#include "engine/net/Messages.h"

namespace Kalvora {

class GameNetworkingReponseUtils {
 public:
  // Shows why something has not been done; false when it has.
  static bool ShowUnhandledResponseMessageDialog(engine::AckCode responseCode, UITextKeys error);
};

}  // namespace Kalvora
