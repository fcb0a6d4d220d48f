#include "ui/hud/UICharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterEntity> registered;

}  // namespace Kalvora
