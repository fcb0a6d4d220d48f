// The windows of a game in progress.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class BaseUISceneGameplay : public Described<BaseUISceneGameplay, Component> {};

}  // namespace Kalvora
