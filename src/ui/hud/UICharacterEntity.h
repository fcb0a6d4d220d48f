// The name plate over a character.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class UICharacterEntity : public Described<UICharacterEntity, Component> {};

}  // namespace Kalvora
