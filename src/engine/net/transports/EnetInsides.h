// Everything we read and change of ENet's internals, and why. Versions 1.3.17 and 1.3.18 can both be built with.
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstdint>
#include <optional>

namespace engine::enet {

// ---------------------------------------------------------------- datagrams
// Anti-spoofing: writes a random connection id, known only to both ends, into each datagram, so that a spoofed source
// address isn't enough to inject packets. It stands where ENet would put a checksum, which is left to UDP.
void NameConnections(ENetHost& host);

// Each of these is about the datagram that the host has just received. A server checks the sender's limits before ENet
// parses it.
ENetPeer* SenderOf(const ENetHost& host);  // null: it belongs to no connection
std::optional<ENetProtocolConnect> ConnectIn(const ENetHost& host);

// The datagram's commands; none when one of them is of a kind that our side never sends. ENet would reserve memory for
// fragments that never come, and keep without limit what is empty, or far ahead of a message that is missing. `reach`:
// so far ahead may a lane's messages be; `stateLane`: the one that has unsequenced ones.
struct Commands {
  int all = 0;
  int searches = 0;  // those for which ENet searches all that is in flight or waits
};
Commands CommandsIn(const ENetHost& host, const ENetPeer& sender, uint16_t reach, uint8_t stateLane);

// ---------------------------------------------------------------- what is in flight
// How many more bytes of reliable messages ENet would send at once. Others it would keep, and walk through at every
// step.
size_t RoomToSend(const ENetPeer& peer);

// Overrides the peer's MTU: with a smaller one ENet would split state into reliable fragments, and keep them.
inline void SetDatagramBytes(ENetPeer& peer, enet_uint32 bytes) { peer.mtu = bytes; }

// The lists of reliable messages that haven't arrived yet: sent, and waiting to be sent. Since 1.3.18 the latter have
// one of their own.
std::array<const ENetList*, 2> UnderWay(const auto& peer) {
  if constexpr (requires { peer.outgoingSendReliableCommands; })
    return {&peer.sentReliableCommands, &peer.outgoingSendReliableCommands};
  else return {&peer.sentReliableCommands, &peer.outgoingCommands};
}

// How far a lane's next message is ahead of the oldest one that hasn't arrived. The other side takes none beyond its
// reach.
uint16_t NextIsAhead(const ENetPeer& peer, uint8_t lane);

// Resends sooner what may be lost. ENet's own exponential backoff would soon freeze players on a lossy connection, and
// end one that still delivers most packets. Returns how many messages were lost twice.
int AskAgainInTime(ENetPeer& peer);

}  // namespace engine::enet
