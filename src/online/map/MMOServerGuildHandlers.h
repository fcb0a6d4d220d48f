#pragma once

#include "net/server/DefaultServerGroupHandlers.h"

namespace Kalvora::MMO {

class MMOServerGuildHandlers : public Described<MMOServerGuildHandlers, DefaultServerGuildHandlers> {};

}  // namespace Kalvora::MMO
