// Handlers of server messages: a component beside the network manager, which lets all that it finds there register
// theirs.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class NetworkLink;
}

namespace Kalvora {

class ClientMessageHandlers : public Described<ClientMessageHandlers, Component> {
 public:
  virtual void RegisterMessages(engine::NetworkLink& client) = 0;
};

}  // namespace Kalvora
