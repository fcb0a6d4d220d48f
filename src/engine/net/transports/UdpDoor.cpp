#include "engine/net/transports/UdpDoor.h"

#include <sodium.h>

#include <algorithm>
#include <bitset>
#include <cstring>
#include <initializer_list>
#include <span>

#include "engine/base/Random.h"
#include "engine/net/transports/Neighbours.h"
#include "engine/net/transports/UdpLine.h"

namespace engine {
namespace {

constexpr uint8_t VERSION = 2;
constexpr size_t KNOCK_BYTES = 32, COOKIE_BYTES = 4, NAME_BYTES = 4;
constexpr size_t ANSWER_BYTES = 3 + NAME_BYTES;                   // without the cookie
constexpr double COOKIE_SECONDS = 10;                             // it is good for one to two of these
constexpr Quota MOST_ANSWERS(500, 5000), OF_AN_ADDRESS(50, 500);  // to knocks
constexpr size_t PLACES_OF_ADDRESSES = 251;
constexpr uint16_t NO_PEER = ENET_PROTOCOL_MAXIMUM_PEER_ID;

uint16_t BigEndian(const uint8_t* at) { return static_cast<uint16_t>(at[0] << 8 | at[1]); }

bool SentByUs(const uint8_t* data, size_t size) { return size >= 3 && data[0] == 0xFF && data[1] == 0xFF; }

// Before the commands; the connection's name ends it.
size_t HeaderBytes(const uint8_t* data) {
  return (BigEndian(data) & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : 2) + NAME_BYTES;
}
uint32_t NameIn(const uint8_t* data) {
  uint32_t name;
  std::memcpy(&name, data + HeaderBytes(data) - NAME_BYTES, sizeof name);
  return name;
}
bool IsFrom(const ENetPeer& peer, const uint8_t* data, size_t size) {
  return size > HeaderBytes(data) && NameIn(data) == peer.connectID;
}

bool SendTo(const ENetHost& host, const ENetAddress& address, std::span<uint8_t> bytes) {
  ENetBuffer buffer{.data = bytes.data(), .dataLength = bytes.size()};
  return enet_socket_send(host.socket, &address, &buffer, 1) >= 0;
}

bool SameAddress(const ENetAddress& a, const ENetAddress& b) { return a.host == b.host && a.port == b.port; }

// ENet walks all that wait for a missing packet to find the place of the next. Our side never goes far ahead.
bool IsInReach(const ENetPeer& peer, const uint8_t* command, uint16_t reach) {
  const size_t lane = command[1];
  if (lane >= UdpLine::STATE || lane >= peer.channelCount) return false;
  const auto ahead = static_cast<uint16_t>(BigEndian(command + 2) - peer.channels[lane].incomingReliableSequenceNumber);
  return ahead <= reach || ahead >= 0x8000;  // those far behind came twice
}

// ENet would keep what no longer fits under way, and walk all of it with each datagram that leaves to anybody.
bool MakesLineNarrow(const uint8_t* command) {
  if ((*command & ENET_PROTOCOL_COMMAND_MASK) == ENET_PROTOCOL_COMMAND_BANDWIDTH_LIMIT)
    return reinterpret_cast<const ENetProtocolBandwidthLimit*>(command)->incomingBandwidth != 0;
  const auto* throttle = reinterpret_cast<const ENetProtocolThrottleConfigure*>(command);
  return throttle->packetThrottleAcceleration != ENET_HOST_TO_NET_32(ENET_PEER_PACKET_THROTTLE_SCALE) ||
         throttle->packetThrottleDeceleration != 0;
}

// How many others ENet passes by to find the place of a reliable message among those that wait for a missing one.
size_t PassedBy(const ENetPeer& peer, const uint8_t* command) {
  const ENetChannel& lane = peer.channels[command[1]];
  const auto isLater = [](uint16_t a, uint16_t b) { return static_cast<int16_t>(a - b) > 0; };
  const uint16_t number = BigEndian(command + 2);
  const ENetList& waiting = lane.incomingReliableCommands;
  if (enet_list_empty(&waiting) || !isLater(number, lane.incomingReliableSequenceNumber)) return 0;  // or it came twice
  const auto* last = reinterpret_cast<const ENetIncomingCommand*>(enet_list_previous(enet_list_end(&waiting)));
  return isLater(last->reliableSequenceNumber, number) ? static_cast<uint16_t>(last->reliableSequenceNumber - number)
                                                       : 0;
}

// Cuts acknowledgements out of a datagram that name nothing under way. ENet would look through everything for each of
// them: lines say things twice, and some people say them all the time. Answers how much there was to look through for
// that.
static_assert(ENET_VERSION < ENET_VERSION_CREATE(1, 3, 18), "later versions keep what is under way in a third list");
size_t LeaveOutVainOnes(std::span<uint8_t*> acknowledgements, ENetPeer& peer, ENetHost& host) {
  std::bitset<256> lowBytes;
  for (const uint8_t* command : acknowledgements) lowBytes.set(command[5]);
  uint32_t useful = 0;
  size_t passed = 0;
  for (ENetList* list : {&peer.sentReliableCommands, &peer.outgoingCommands})
    for (ENetListNode* at = enet_list_begin(list); at != enet_list_end(list); at = enet_list_next(at), ++passed) {
      const auto* sent = reinterpret_cast<const ENetOutgoingCommand*>(at);
      if (!lowBytes[sent->reliableSequenceNumber & 0xFF]) continue;
      const auto found = std::ranges::find_if(acknowledgements, [&](const uint8_t* command) {
        return BigEndian(command + 4) == sent->reliableSequenceNumber && command[1] == sent->command.header.channelID;
      });
      if (found != acknowledgements.end()) useful |= 1u << (found - acknowledgements.begin());
    }
  bool isAnyVain = false;
  for (size_t i = acknowledgements.size(); i-- > 0;) {
    if (useful >> i & 1) continue;
    isAnyVain = true;
    uint8_t* rest = acknowledgements[i] + sizeof(ENetProtocolAcknowledge);
    std::copy(rest, host.receivedData + host.receivedDataLength, acknowledgements[i]);
    host.receivedDataLength -= sizeof(ENetProtocolAcknowledge);
  }
  return isAnyVain ? passed : 0;
}

// Whoever forges addresses could have the socket filled with answers to machines that aren't there. So when much waits
// to leave, addresses that the system is still looking for get none; and when it is nearly full, nobody does.
bool HasRoomForAnswer(const ENetHost& host, const ENetAddress& address) {
  const double waiting = ShareThatWaits(host.socket);
  return waiting < 0.25 || (waiting < 0.75 && !IsLookedFor(host.socket, address));
}

uint64_t PeriodAt(double seconds) { return static_cast<uint64_t>(seconds / COOKIE_SECONDS); }

// False when the datagram is no connect, or none such as our side sends.
bool ReadConnect(const ENetHost& host, ENetProtocolConnect& connect) {
  constexpr size_t HEADER_BYTES = sizeof(ENetProtocolHeader) + NAME_BYTES;
  const uint8_t* data = host.receivedData;
  if (host.receivedDataLength != HEADER_BYTES + sizeof connect || (BigEndian(data) & NO_PEER) != NO_PEER) return false;
  std::memcpy(&connect, data + HEADER_BYTES, sizeof connect);
  return (connect.header.command & ENET_PROTOCOL_COMMAND_MASK) == ENET_PROTOCOL_COMMAND_CONNECT &&
         ENET_NET_TO_HOST_32(connect.channelCount) == UdpLine::LANES && connect.incomingBandwidth == 0;
}

}  // namespace

// ENet puts the name there itself and has it replaced by a checksum, which is left to UDP.
void UdpDoor::NameConnections(ENetHost& host) {
  host.randomSeed = static_cast<enet_uint32>(SecureBits());
  host.checksum = [](const ENetBuffer* buffers, size_t) { return NameIn(static_cast<const uint8_t*>(buffers->data)); };
}

UdpDoor::UdpDoor(int connectsAnAddress)
    : secret_{SecureBits(), SecureBits()},
      asked_(connectsAnAddress),
      answers_(MOST_ANSWERS),
      moreAnswers_(MOST_ANSWERS),
      answersTo_(PLACES_OF_ADDRESSES, OF_AN_ADDRESS),
      question_(static_cast<uint32_t>(SecureBits())) {}

// Walks the commands as ENet will. Its fragments reserve memory for what may never come; its unreliable messages wait
// for reliable ones, and so do empty ones, without being counted.
UdpDoor::Work UdpDoor::WorkFrom(ENetPeer& peer, ENetHost& host, uint16_t reach) {
  uint8_t* data = host.receivedData;
  const size_t size = host.receivedDataLength;
  Work work;
  size_t at = HeaderBytes(data), acknowledged = 0;
  std::array<uint8_t*, ENET_PROTOCOL_MAXIMUM_PACKET_COMMANDS> acknowledgements;
  while (at < size) {
    uint8_t* command = data + at;
    const uint8_t kind = *command & ENET_PROTOCOL_COMMAND_MASK;
    const size_t length = enet_protocol_command_size(kind);
    if (length == 0 || at + length > size || ++work.commands > ENET_PROTOCOL_MAXIMUM_PACKET_COMMANDS) return {};
    at += length;
    switch (kind) {
      case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
        return {};
      case ENET_PROTOCOL_COMMAND_BANDWIDTH_LIMIT:
      case ENET_PROTOCOL_COMMAND_THROTTLE_CONFIGURE:
        if (MakesLineNarrow(command)) return {};
        break;
      case ENET_PROTOCOL_COMMAND_ACKNOWLEDGE:
        acknowledgements[acknowledged++] = command;
        break;
      case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
      case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED: {
        if (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE ? !IsInReach(peer, command, reach)
                                                        : command[1] != UdpLine::STATE)
          return {};
        const uint16_t messageBytes = BigEndian(data + at - 2);  // the last field of each
        if (messageBytes == 0 || at + messageBytes > size) return {};
        at += messageBytes;
        if (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE) work.passed += PassedBy(peer, command);
      }
    }
  }
  if (acknowledged > 0) work.passed += LeaveOutVainOnes(std::span(acknowledgements).first(acknowledged), peer, host);
  return work;
}

uint32_t UdpDoor::CookieFor(const ENetAddress& address, uint64_t period) const {
  static_assert(sizeof secret_ == crypto_shorthash_KEYBYTES);
  const uint64_t input[] = {address.host, address.port, period};
  uint8_t hash[crypto_shorthash_BYTES];
  crypto_shorthash(hash, reinterpret_cast<const uint8_t*>(input), sizeof input,
                   reinterpret_cast<const uint8_t*>(secret_.data()));
  uint32_t cookie;
  std::memcpy(&cookie, hash, sizeof cookie);
  return cookie;
}

bool UdpDoor::IsCookieOf(const ENetAddress& address, uint32_t cookie, double seconds) const {
  const uint64_t period = PeriodAt(seconds);
  return cookie == CookieFor(address, period) || (period > 0 && cookie == CookieFor(address, period - 1));
}

ENetPeer* UdpDoor::SenderOf(const ENetHost& host) {
  if (host.receivedDataLength <= 2) return nullptr;
  const size_t number = BigEndian(host.receivedData) & NO_PEER;
  if (number >= host.peerCount) return nullptr;
  ENetPeer& peer = host.peers[number];
  const bool isThere = peer.state != ENET_PEER_STATE_DISCONNECTED && peer.state != ENET_PEER_STATE_ZOMBIE;
  const bool isHis =
      SameAddress(peer.address, host.receivedAddress) && IsFrom(peer, host.receivedData, host.receivedDataLength);
  return isThere && isHis ? &peer : nullptr;
}

// Whether a knock from there is answered. Reading is quick and answering is not: a flood must not cost those who play
// their place in the socket, nor may one machine take all answers. But anybody can write somebody's address on his
// knocks, so an address from which too many come gets some of what is left.
bool UdpDoor::MayAnswer(const ENetAddress& address, double seconds) {
  Quota& his = answersTo_[address.host % answersTo_.size()];
  return (his.TakeOne(seconds) && answers_.TakeOne(seconds)) || moreAnswers_.TakeOne(seconds);
}

void UdpDoor::AnswerKnock(const ENetHost& host, double seconds) {
  const uint8_t* knock = host.receivedData;
  const ENetAddress& address = host.receivedAddress;
  if (host.receivedDataLength != KNOCK_BYTES || knock[2] != 'K') return;
  if (!MayAnswer(address, seconds) || !HasRoomForAnswer(host, address)) return;
  uint8_t answer[ANSWER_BYTES + COOKIE_BYTES] = {0xFF, 0xFF, static_cast<uint8_t>(knock[3] == VERSION ? 'C' : 'V')};
  const uint32_t cookie = CookieFor(address, PeriodAt(seconds));
  std::memcpy(answer + 3, knock + 4, sizeof question_);
  std::memcpy(answer + ANSWER_BYTES, &cookie, sizeof cookie);
  SendTo(host, address, answer);
}

bool UdpDoor::AdmitsStranger(const ENetHost& host, double seconds,
                             const std::function<Room(const ENetAddress&)>& roomFor) {
  const ENetAddress& address = host.receivedAddress;
  if (SentByUs(host.receivedData, host.receivedDataLength)) {
    AnswerKnock(host, seconds);
    return false;
  }
  ENetProtocolConnect connect;
  if (!ReadConnect(host, connect) || !IsCookieOf(address, ENET_NET_TO_HOST_32(connect.data), seconds)) return false;
  if (!asked_.Admit(address.host, seconds)) return false;
  for (const ENetPeer& peer : std::span(host.peers, host.peerCount))
    if (peer.state != ENET_PEER_STATE_DISCONNECTED && SameAddress(peer.address, address) &&
        peer.connectID == connect.connectID)
      return false;  // asked again; the answer is under way
  const Room room = roomFor(address);
  if (room != Room::None) return room == Room::Now;
  uint8_t refusal[ANSWER_BYTES] = {0xFF, 0xFF, 'R'};
  std::memcpy(refusal + 3, &connect.connectID, sizeof connect.connectID);
  SendTo(host, address, refusal);
  return false;
}

bool UdpDoor::AdmitsAtClient(ENetHost& host, ENetAddress& server) {
  const uint8_t* data = host.receivedData;
  const size_t size = host.receivedDataLength;
  const ENetAddress& from = host.receivedAddress;
  const bool mayBeAnswer = answer_ == 0 && from.port == server.port && SentByUs(data, size);
  if (size < 2 || (!SameAddress(from, server) && !mayBeAnswer)) return false;
  if (!SentByUs(data, size))
    return (BigEndian(data) & NO_PEER) != NO_PEER && IsFrom(host.peers[0], data, size) &&
           WorkFrom(host.peers[0], host, UdpLine::REACH).commands > 0;
  uint32_t to;
  if (size < 3 + sizeof to) return false;
  std::memcpy(&to, data + 3, sizeof to);
  if (data[2] == 'R' && to == host.peers[0].connectID && to != 0) answer_ = 'R';
  if (to != question_ || answer_ != 0) return false;
  if (data[2] == 'V') answer_ = 'V';
  if (data[2] != 'C' || size != ANSWER_BYTES + COOKIE_BYTES) return false;
  std::memcpy(&cookie_, data + ANSWER_BYTES, sizeof cookie_);
  answer_ = 'C';
  server = from;
  return false;
}

bool UdpDoor::Knock(const ENetHost& host, const ENetAddress& server) const {
  uint8_t knock[KNOCK_BYTES] = {0xFF, 0xFF, 'K', VERSION};
  std::memcpy(knock + 4, &question_, sizeof question_);
  return SendTo(host, server, knock);
}

}  // namespace engine
