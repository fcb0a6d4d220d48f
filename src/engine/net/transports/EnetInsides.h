// All that we read and change of ENet that its documentation doesn't offer, and why. Versions 1.3.17 and 1.3.18 can
// both be built with.
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstdint>
#include <optional>

namespace engine::enet {

// ---------------------------------------------------------------- datagrams
// Writes into each datagram the name of its connection, a number that the client has drawn and only the two ends know:
// an attacker who forges an address can't speak for a player. It stands where ENet would put a checksum, which is left
// to UDP.
void NameConnections(ENetHost& host);

// Each of these asks about the datagram that the host has just received. A server has to know before ENet reads it how
// much its sender may still say.
ENetPeer* SenderOf(const ENetHost& host);  // null: it belongs to no connection
std::optional<ENetProtocolConnect> ConnectIn(const ENetHost& host);

// The datagram's commands; none when one of them is none that our side sends. ENet would reserve memory for fragments
// that never come, and keep without limit what is empty, or far ahead of a message that is missing. `reach`: so far
// ahead may a lane's messages be; `stateLane`: the one that has unsequenced ones.
struct Commands {
  int all = 0;
  int searches = 0;  // ENet looks through all that is under way, or waits, for what these name
};
Commands CommandsIn(const ENetHost& host, const ENetPeer& sender, uint16_t reach, uint8_t stateLane);

// ---------------------------------------------------------------- what is under way
// How many more bytes of reliable messages ENet would send at once. Others it would keep, and walk through at every
// step.
size_t RoomToSend(const ENetPeer& peer);

// Whatever datagrams the other side wishes for: in smaller ones ENet would cut state into reliable pieces, and keep
// them.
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

// Has ENet send again sooner what may be lost. It would wait twice as long each time: on a bad line, players would soon
// stand frozen, and lose a connection that still carries most of what is said. Answers how many messages were lost
// twice.
int AskAgainInTime(ENetPeer& peer);

}  // namespace engine::enet
