#pragma once

#include "server/DadEzuServerPartyMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerPartyMessageHandlers
    : public Described<MMOServerPartyMessageHandlers, DadEzuServerPartyMessageHandlers> {};

}  // namespace Kalvora::MMO
