// What is sent to a machine of the local network that isn't there waits in the system for three seconds, in the room
// for all that this socket sends to anybody. Whoever speaks from addresses where nobody answers could take up all of
// it.
#pragma once

#include <enet/enet.h>

namespace engine {

double ShareThatWaits(ENetSocket socket);                         // of that room: 1 when nobody can be sent anything
bool IsLookedFor(ENetSocket socket, const ENetAddress& address);  // nobody has said yet that this machine is there

}  // namespace engine
