// How a character looks and moves.
#pragma once

#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

class BaseCharacterModel : public Described<BaseCharacterModel, GameEntityModel> {};

}  // namespace Kalvora
