// Storage requests of players at a map server: the same as in a game without servers.
#pragma once

#include "server/DadEzuServerStorageMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerStorageMessageHandlers
    : public Described<MMOServerStorageMessageHandlers, DadEzuServerStorageMessageHandlers> {};

}  // namespace Kalvora::MMO
