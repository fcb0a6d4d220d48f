// The storages of a game without servers: the host saves them with the world.
#pragma once

#include "server/BaseServerStorageHandlers.h"

namespace Kalvora {

class DadEzuServerStorageHandlers : public Described<DadEzuServerStorageHandlers, BaseServerStorageHandlers> {};

}  // namespace Kalvora
