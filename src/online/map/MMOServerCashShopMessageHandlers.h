#pragma once

#include "server/DadEzuServerCashShopMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerCashShopMessageHandlers
    : public Described<MMOServerCashShopMessageHandlers, DadEzuServerCashShopMessageHandlers> {};

}  // namespace Kalvora::MMO
