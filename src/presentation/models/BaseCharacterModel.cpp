#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static const engine::Register<BaseCharacterModel> registered;

}  // namespace Kalvora
