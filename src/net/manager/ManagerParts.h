// The components that stand beside a network manager, as they are added: a designer's own ones stay.
#pragma once

#include "core/Names.h"

namespace Kalvora {

template <class... Parts>
void AddMissing(GameObject& object) {
  (object.GetOrAddComponent<Parts>(), ...);
}

// What players' programs ask and hear, in every kind of game.
void AddClientHandlers(GameObject& object);

}  // namespace Kalvora
