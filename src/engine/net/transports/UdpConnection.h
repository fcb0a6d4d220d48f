// Reliable UDP: one connection over ENet, and how messages become packets, and packets messages. It works around ENet's
// weak spots. Fragmentation is our own, so that ENet never fragments; unreliable messages have a lane of their own,
// where no reliable one can make ENet discard (and miscount) them; a backlog waits in our own queue, because ENet walks
// its whole one at every step.
//
// Each packet begins with one byte of ours:
//
//   reliable     channel:3 more:1         pieces follow each other on one lane, the last without "more"
//   unreliable   channel:3 sequenced:1 piece:1   [number:2, when sequenced or a piece]   [index:1 count:1, when a piece]
//   farewell     on a lane of its own, as a reliable message: reason:1, extra data
#pragma once

#include <enet/enet.h>

#include <array>
#include <deque>
#include <memory>
#include <utility>
#include <vector>

#include "engine/net/ThroughputLimiter.h"
#include "engine/net/transports/FragmentReassembler.h"
#include "engine/net/transports/SendBudget.h"

namespace engine {

struct DestroyPacket {
  void operator()(ENetPacket* packet) const { enet_packet_destroy(packet); }
};
using UdpPacket = std::unique_ptr<ENetPacket, DestroyPacket>;

// A message that has arrived, with the memory behind its bytes: the packet it came in, or what was put together from
// several.
struct UdpMessage {
  struct Memory {
    UdpPacket packet;
    std::vector<uint8_t> bytes;
  };
  int channel = 0;
  std::span<const uint8_t> bytes;
  Memory memory;
};

class UdpConnection {
 public:
  enum Lane : uint8_t { UNORDERED = CHANNELS, FAREWELL, STATE, LANES };  // the first are the ordered channels'
  // So far may a lane's reliable packets be ahead of one that is missing: ENet walks through all that wait for it.
  static constexpr uint16_t REACH = 128;

  UdpConnection(ConnectionId id, ENetPeer* peer, double seconds)
      : id(id), peer(peer), heardAt(seconds), connectId_(peer->connectID) {}

  // ---- sending. Reliable messages wait until Feed gives ENet as many as may be in flight.
  void Send(int channel, Delivery delivery, std::span<const uint8_t> bytes);
  void SendFarewell(DisconnectReason reason, std::span<const uint8_t> data);
  void Feed();
  void AskAgainInTime();
  bool HasRoomForState(size_t bytes, double seconds);  // at a server
  size_t WaitingBytes() const { return waitingBytes_; }
  bool IsUnderWay() const;  // something reliable that hasn't arrived
  bool IsOpen() const {  // or else ENet is about to say that it has ended, or has given the peer to another connection
    return peer->state == ENET_PEER_STATE_CONNECTED && peer->connectID == connectId_;
  }

  // ---- receiving
  // Nothing: a piece, a farewell, or outdated state.
  enum class Heard : uint8_t { Message, Nothing, Nonsense, TooMuch };
  Heard Read(uint8_t lane, UdpPacket packet, const TransportOptions& options, UdpMessage& message);

  const ConnectionId id;
  ENetPeer* const peer;
  double heardAt;
  bool isAdmitted = true;
  SendBudget budget;
  // The peer's disconnect message: reason and extra data. It takes effect when ENet reports the disconnect.
  bool farewell = false;
  DisconnectReason reason = DisconnectReason::RemoteConnectionClose;
  std::vector<uint8_t> lastWords;

 private:
  void SendReliable(uint8_t lane, uint8_t header, std::span<const uint8_t> bytes);
  void SendState(uint8_t header, bool sequenced, std::span<const uint8_t> bytes);
  void Hand(uint8_t lane, UdpPacket packet);
  Heard ReadState(uint8_t header, UdpMessage& message);
  Heard ReadFarewell(std::span<const uint8_t> bytes);

  std::deque<std::pair<UdpPacket, uint8_t>> waiting_;  // reliable packets and their lanes
  size_t waitingBytes_ = 0;
  bool isFull_ = false;
  ThroughputLimiter stateWhileFull_{8 << 10, 8 << 10};  // bytes: what some people around take
  uint16_t pieceNumber_ = 0;
  std::array<uint16_t, CHANNELS> sentNumber_{}, receivedNumber_{};
  std::array<std::vector<uint8_t>, LANES> unfinished_;  // reliable messages of which pieces are missing
  size_t unfinishedBytes_ = 0;
  FragmentReassembler pieces_;
  const enet_uint32 connectId_;
};

}  // namespace engine
