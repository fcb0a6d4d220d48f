// On the server: something has passed from one owner to another. A trade, a thing thrown on the ground or picked up,
// something put into a chest or built. Code that saves one of the owners has to save the other too, or the thing is
// there twice or not at all.
#pragma once

#include "engine/object/Event.h"

namespace Kalvora {

class BaseGameEntity;

engine::Event<const BaseGameEntity&, const BaseGameEntity&>& OnOwnershipTransfer();  // the old owner, the new owner

// Whether a player will keep an item received now. A LAN game's guest saves the character itself: after its connection
// is lost, the character stays for a while, and items received then would be lost.
bool WillKeep(const BaseGameEntity& player);
// The same for what can wait until it is certain: the player's program has spoken in this very moment.
bool WillSurelyKeep(const BaseGameEntity& player);

}  // namespace Kalvora
