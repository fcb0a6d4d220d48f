#pragma once

#include "server/DadEzuServerStorageMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerStorageMessageHandlers
    : public Described<MMOServerStorageMessageHandlers, DadEzuServerStorageMessageHandlers> {};

}  // namespace Kalvora::MMO
