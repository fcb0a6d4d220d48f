#pragma once

#include "server/DadEzuServerGuildMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerGuildMessageHandlers
    : public Described<MMOServerGuildMessageHandlers, DadEzuServerGuildMessageHandlers> {};

}  // namespace Kalvora::MMO
