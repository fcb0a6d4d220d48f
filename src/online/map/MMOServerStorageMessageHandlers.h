// What a player may ask a map server about storages: the same as in a game without servers.
#pragma once

#include "server/DadEzuServerStorageMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerStorageMessageHandlers
    : public Described<MMOServerStorageMessageHandlers, DadEzuServerStorageMessageHandlers> {};

}  // namespace Kalvora::MMO
