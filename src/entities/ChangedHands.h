// On the server: something has passed from one to another. A trade, a thing thrown on the ground or picked up,
// something put into a chest or built. Whoever saves one of them has to save the other too, or it is there twice or not
// at all.
#pragma once

#include "engine/object/Event.h"

namespace Kalvora {

class BaseGameEntity;

engine::Event<const BaseGameEntity&, const BaseGameEntity&>& OnChangedHands();  // from whom, to whom

// Whether what a player gets now will be his. A guest of a LAN game keeps his things himself: one who has shut his
// laptop is still there for a while, and would lose it with his line.
bool WillKeep(const BaseGameEntity& player);
// The same for what can wait until it is certain: the player's program has spoken in this very moment.
bool WillSurelyKeep(const BaseGameEntity& player);

}  // namespace Kalvora
