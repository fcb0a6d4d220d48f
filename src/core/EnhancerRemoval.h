// What taking an enhancer out of a socket costs, and whether the player gets it back.
#pragma once

#include "core/Names.h"

namespace Kalvora {

struct EnhancerRemoval {
  bool returnEnhancerItem = false;
  int32_t requireGold = 0;
  static void Describe(ClassBuilder<EnhancerRemoval>& removal);

  bool CanRemove(const IPlayerCharacterData& character, UITextKeys& gameMessage) const;
};

}  // namespace Kalvora
