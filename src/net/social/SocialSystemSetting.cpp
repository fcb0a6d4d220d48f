#include "net/social/SocialSystemSetting.h"

namespace Kalvora {

static const engine::Register<SocialSystemSetting> registered;

void SocialSystemSetting::Describe(ClassBuilder<SocialSystemSetting>& setting) {
  setting.Fields<&SocialSystemSetting::createGuildRequiredGold>();
}

}  // namespace Kalvora
