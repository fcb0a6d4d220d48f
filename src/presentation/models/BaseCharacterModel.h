// How a character looks and moves.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class BaseCharacterModel : public Described<BaseCharacterModel, Component> {};

}  // namespace Kalvora
