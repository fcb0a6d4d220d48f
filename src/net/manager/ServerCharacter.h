// Watches the world where a server has a screen.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class ServerCharacter : public Described<ServerCharacter, Component> {};

}  // namespace Kalvora
