// A group of request handlers of a server: a component beside the network manager, which registers all that it finds
// there. A request without a handler is "unimplemented".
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
