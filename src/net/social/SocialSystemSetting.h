// How large parties and guilds may grow, and what it takes.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class SocialSystemSetting : public Described<SocialSystemSetting, Asset> {
 public:
  static void Describe(ClassBuilder<SocialSystemSetting>& setting);
  int32_t createGuildRequiredGold = 0;
};

}  // namespace Kalvora
