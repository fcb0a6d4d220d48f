// The name plate over somebody to talk to.
#pragma once

#include "ui/hud/UIBaseGameEntity.h"

namespace Kalvora {

class UINpcEntity : public Described<UINpcEntity, UIBaseGameEntity> {};

}  // namespace Kalvora
