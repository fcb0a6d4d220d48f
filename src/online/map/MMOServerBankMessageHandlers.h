#pragma once

#include "server/DadEzuServerBankMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerBankMessageHandlers : public Described<MMOServerBankMessageHandlers, DadEzuServerBankMessageHandlers> {};

}  // namespace Kalvora::MMO
