#include "engine/net/transports/EnetInsides.h"

#include <algorithm>
#include <cstring>

#include "engine/base/Random.h"

namespace engine::enet {
namespace {

constexpr size_t NAME_BYTES = 4;
constexpr uint16_t NO_PEER = ENET_PROTOCOL_MAXIMUM_PEER_ID;

uint16_t BigEndian(const uint8_t* at) { return static_cast<uint16_t>(at[0] << 8 | at[1]); }

// Before the commands; the connection id ends it.
size_t HeaderBytes(const uint8_t* data) {
  return (BigEndian(data) & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : 2) + NAME_BYTES;
}
uint32_t NameIn(const uint8_t* data) {
  uint32_t name;
  std::memcpy(&name, data + HeaderBytes(data) - NAME_BYTES, sizeof name);
  return name;
}

const ENetOutgoingCommand& CommandAt(const ENetListNode* at) {
  return *reinterpret_cast<const ENetOutgoingCommand*>(at);
}

}  // namespace

void NameConnections(ENetHost& host) {
  host.randomSeed = static_cast<enet_uint32>(SecureBits());  // ENet makes the connection ids from it
  host.checksum = [](const ENetBuffer* buffers, size_t) { return NameIn(static_cast<const uint8_t*>(buffers->data)); };
}

ENetPeer* SenderOf(const ENetHost& host) {
  const uint8_t* data = host.receivedData;
  const size_t number = host.receivedDataLength > 2 ? BigEndian(data) & NO_PEER : NO_PEER;
  if (number >= host.peerCount || host.receivedDataLength <= HeaderBytes(data)) return nullptr;
  ENetPeer& peer = host.peers[number];
  const bool isThere = peer.state != ENET_PEER_STATE_DISCONNECTED && peer.state != ENET_PEER_STATE_ZOMBIE;
  const bool isFromThere =
      peer.address.host == host.receivedAddress.host && peer.address.port == host.receivedAddress.port;
  return isThere && isFromThere && NameIn(data) == peer.connectID ? &peer : nullptr;
}

std::optional<ENetProtocolConnect> ConnectIn(const ENetHost& host) {
  constexpr size_t HEADER_BYTES = sizeof(ENetProtocolHeader) + NAME_BYTES;
  ENetProtocolConnect connect;
  if (host.receivedDataLength != HEADER_BYTES + sizeof connect) return {};
  if ((BigEndian(host.receivedData) & NO_PEER) != NO_PEER) return {};
  std::memcpy(&connect, host.receivedData + HEADER_BYTES, sizeof connect);
  const int kind = connect.header.command & ENET_PROTOCOL_COMMAND_MASK;
  return kind == ENET_PROTOCOL_COMMAND_CONNECT ? std::optional(connect) : std::nullopt;
}

Commands CommandsIn(const ENetHost& host, const ENetPeer& sender, uint16_t reach, uint8_t stateLane) {
  const uint8_t* data = host.receivedData;
  const size_t size = host.receivedDataLength;
  Commands commands;
  for (size_t at = HeaderBytes(data); at < size; ++commands.all) {
    const uint8_t* command = data + at;
    const uint8_t kind = *command & ENET_PROTOCOL_COMMAND_MASK;
    const size_t length = enet_protocol_command_size(kind);
    if (length == 0 || at + length > size) return {};
    at += length;
    const uint8_t lane = command[1];
    commands.searches += kind == ENET_PROTOCOL_COMMAND_ACKNOWLEDGE || kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE;
    switch (kind) {
      case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
        return {};
      case ENET_PROTOCOL_COMMAND_SEND_RELIABLE: {
        if (lane >= stateLane || lane >= sender.channelCount) return {};
        const uint16_t before = sender.channels[lane].incomingReliableSequenceNumber;
        const auto ahead = static_cast<uint16_t>(BigEndian(command + 2) - before);
        if (ahead > reach && ahead < 0x8000) return {};  // an old one that arrived twice
        break;
      }
      case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED:
        if (lane != stateLane) return {};
        break;
      default:
        continue;
    }
    const uint16_t messageBytes = BigEndian(data + at - 2);  // the last field of both
    if (messageBytes == 0 || at + messageBytes > size) return {};
    at += messageBytes;
  }
  return commands;
}

size_t RoomToSend(const ENetPeer& peer) {
  const size_t window = peer.packetThrottle * peer.windowSize / ENET_PEER_PACKET_THROTTLE_SCALE;
  return window - std::min<size_t>(window, peer.reliableDataInTransit);
}

uint16_t NextIsAhead(const ENetPeer& peer, uint8_t lane) {
  const auto next = static_cast<uint16_t>(peer.channels[lane].outgoingReliableSequenceNumber + 1);
  uint16_t farthest = 0;
  for (const ENetList* list : UnderWay(peer))
    for (const ENetListNode* at = enet_list_begin(list); at != enet_list_end(list); at = enet_list_next(at)) {
      const ENetOutgoingCommand& sent = CommandAt(at);
      const int kind = sent.command.header.command & ENET_PROTOCOL_COMMAND_MASK;
      if (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE && sent.command.header.channelID == lane)
        farthest = std::max(farthest, static_cast<uint16_t>(next - sent.reliableSequenceNumber));
    }
  return farthest;
}

int AskAgainInTime(ENetPeer& peer) {
  constexpr enet_uint32 MAX_MS = 1000, LITTLE_BYTES = 4096;
  constexpr int FIRST_TIMES = 3;
  const enet_uint32 shortest = peer.roundTripTime + 4 * peer.roundTripTimeVariance;
  const enet_uint32 longest = std::max(MAX_MS, shortest);
  // With little in flight, a loss is random and no sign of congestion. Then the first resends need no backoff, and
  // others see a player's jump that much sooner.
  const int atOnce = peer.reliableDataInTransit <= LITTLE_BYTES ? FIRST_TIMES : 0;
  ENetList& sent = peer.sentReliableCommands;
  if (enet_list_empty(&sent)) return 0;
  int lostTwice = 0;
  for (ENetListNode* at = enet_list_begin(&sent); at != enet_list_end(&sent); at = enet_list_next(at)) {
    auto* command = reinterpret_cast<ENetOutgoingCommand*>(at);
    command->roundTripTimeout =
        std::min(command->roundTripTimeout, command->sendAttempts <= atOnce ? shortest : longest);
    lostTwice += command->sendAttempts > 2;
  }
  const ENetOutgoingCommand& first = CommandAt(enet_list_begin(&sent));
  peer.nextTimeout = first.sentTime + first.roundTripTimeout;  // ENet looks at all of them then
  return lostTwice;
}

}  // namespace engine::enet
