// Adds the default components beside a network manager: a designer's own ones stay.
#pragma once

#include "core/Names.h"

namespace Kalvora {

template <class... Parts>
void AddMissing(GameObject& object) {
  (object.GetOrAddComponent<Parts>(), ...);
}

// The client's requests and handlers, in every kind of game.
void AddClientHandlers(GameObject& object);

}  // namespace Kalvora
