// The name plate over an NPC.
#pragma once

#include "ui/hud/UIBaseGameEntity.h"

namespace Kalvora {

class UINpcEntity : public Described<UINpcEntity, UIBaseGameEntity> {};

}  // namespace Kalvora
