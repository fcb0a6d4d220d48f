// A group of requests that a server answers: a component beside the network manager, which registers all it finds
// there. A request that no component answers is "unimplemented".
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class NetworkLink;
}

namespace Kalvora {

class ServerMessageHandlers : public Described<ServerMessageHandlers, Component> {
 public:
  virtual void RegisterRequests(engine::NetworkLink& server) = 0;
};

}  // namespace Kalvora
