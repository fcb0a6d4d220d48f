#pragma once

#include "server/DadEzuServerStorageHandlers.h"

namespace Kalvora::MMO {

class MMOServerStorageHandlers : public Described<MMOServerStorageHandlers, DadEzuServerStorageHandlers> {};

}  // namespace Kalvora::MMO
