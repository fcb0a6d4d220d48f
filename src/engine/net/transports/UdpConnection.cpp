#include "engine/net/transports/UdpConnection.h"

#include <algorithm>
#include <cstring>

#include "engine/net/transports/EnetInsides.h"

namespace engine {
namespace {

constexpr uint8_t CHANNEL_BITS = 0x07, MORE = 0x08, SEQUENCED = 0x08, PIECE = 0x10;
constexpr size_t PACKET_COST = 64;          // of a waiting one, beside its bytes
constexpr size_t WINDOW_BYTES = 64 * 1024;  // ENet's: of other messages, so much may come before one is finished
constexpr uint8_t MAX_UNAUTHENTICATED_FRAGMENTS = 8;

UdpPacket MakePacket(std::span<const uint8_t> header, std::span<const uint8_t> bytes, enet_uint32 flags) {
  UdpPacket packet(enet_packet_create(nullptr, header.size() + bytes.size(), flags));
  std::memcpy(packet->data, header.data(), header.size());
  if (!bytes.empty()) std::memcpy(packet->data + header.size(), bytes.data(), bytes.size());
  return packet;
}

std::span<const uint8_t> TakePiece(std::span<const uint8_t>& bytes) {
  const auto piece = bytes.first(std::min(bytes.size(), FRAGMENT_BYTES));
  bytes = bytes.subspan(piece.size());
  return piece;
}

}  // namespace

// ---------------------------------------------------------------- sending

void UdpConnection::Send(int channel, Delivery delivery, std::span<const uint8_t> bytes) {
  const auto header = static_cast<uint8_t>(channel);
  if (!IsReliable(delivery)) SendState(header, delivery == Delivery::Sequenced, bytes);
  else SendReliable(delivery == Delivery::ReliableOrdered ? header : UNORDERED, header, bytes);
}

void UdpConnection::SendFarewell(DisconnectReason why, std::span<const uint8_t> data) {
  std::vector<uint8_t> bytes{static_cast<uint8_t>(why)};
  bytes.insert(bytes.end(), data.begin(), data.end());
  SendReliable(FAREWELL, 0, bytes);
}

void UdpConnection::SendReliable(uint8_t lane, uint8_t header, std::span<const uint8_t> bytes) {
  do {
    const auto piece = TakePiece(bytes);
    const uint8_t first[] = {static_cast<uint8_t>(header | (bytes.empty() ? 0 : MORE))};
    waiting_.emplace_back(MakePacket(first, piece, ENET_PACKET_FLAG_RELIABLE), lane);
    waitingBytes_ += waiting_.back().first->dataLength + PACKET_COST;
  } while (!bytes.empty());
}

void UdpConnection::SendState(uint8_t header, bool sequenced, std::span<const uint8_t> bytes) {
  const size_t count = (bytes.size() + FRAGMENT_BYTES - 1) / FRAGMENT_BYTES;
  const uint16_t number = sequenced ? ++sentNumber_[header] : count > 1 ? ++pieceNumber_ : 0;
  if (sequenced) header |= SEQUENCED;
  if (count > 1) header |= PIECE;
  uint8_t first[] = {header, static_cast<uint8_t>(number), static_cast<uint8_t>(number >> 8), 0,
                     static_cast<uint8_t>(count)};
  const size_t firstBytes = count > 1 ? 5 : sequenced ? 3 : 1;
  do {
    Hand(STATE, MakePacket(std::span(first, firstBytes), TakePiece(bytes), ENET_PACKET_FLAG_UNSEQUENCED));
    ++first[3];
  } while (!bytes.empty());
}

void UdpConnection::Feed() {
  if (waiting_.empty() || !IsOpen()) return;
  size_t room = enet::RoomToSend(*peer);
  while (!waiting_.empty()) {
    auto& [packet, lane] = waiting_.front();
    const size_t size = packet->dataLength;
    if (size > room || enet::NextIsAhead(*peer, lane) >= REACH) return;
    room -= size;
    waitingBytes_ -= size + PACKET_COST;
    Hand(lane, std::move(packet));
    waiting_.pop_front();
  }
}

bool UdpConnection::IsUnderWay() const {
  const auto isEmpty = [](const ENetList* list) { return enet_list_empty(list); };
  return IsOpen() && isAdmitted && (waitingBytes_ > 0 || !std::ranges::all_of(enet::UnderWay(*peer), isEmpty));
}

void UdpConnection::AskAgainInTime() {
  constexpr int LOST_BY_CHANCE = 2;  // resent twice each, of those in flight on a lossy connection with free capacity
  isFull_ = enet::AskAgainInTime(*peer) > LOST_BY_CHANCE;
}

// Congestion control: the state of a crowd can be more than a slow connection carries. Reliable messages would be lost
// among it again and again, and the player would freeze: so state is dropped then.
bool UdpConnection::HasRoomForState(size_t bytes, double seconds) {
  if (!isFull_) return true;
  if (!stateWhileFull_.HasLeft(seconds)) return false;
  stateWhileFull_.Take(static_cast<double>(bytes));
  return true;
}

void UdpConnection::Hand(uint8_t lane, UdpPacket packet) {
  if (enet_peer_send(peer, lane, packet.get()) == 0) packet.release();
}

// ---------------------------------------------------------------- receiving

UdpConnection::Heard UdpConnection::Read(uint8_t lane, UdpPacket packet, const TransportOptions& options,
                                         UdpMessage& message) {
  std::span<const uint8_t> bytes(packet->data, packet->dataLength);
  if (bytes.empty() || lane >= LANES) return Heard::Nonsense;
  const uint8_t header = bytes[0];
  bytes = bytes.subspan(1);
  message.channel = header & CHANNEL_BITS;
  if (message.channel >= CHANNELS) return Heard::Nonsense;

  std::vector<uint8_t>& unfinished = unfinished_[lane];
  if (lane != STATE && (header & MORE || !unfinished.empty())) {
    const size_t longest =
        isAdmitted ? options.maxMessageBytes : std::min(UNAUTHENTICATED_MESSAGE_BYTES, options.maxMessageBytes);
    unfinishedBytes_ += bytes.size();
    if (unfinished.size() + bytes.size() > longest || unfinishedBytes_ > longest + WINDOW_BYTES) return Heard::TooMuch;
    unfinished.insert(unfinished.end(), bytes.begin(), bytes.end());
    if (header & MORE) return Heard::Nothing;
    unfinishedBytes_ -= unfinished.size();
    message.memory.bytes = std::exchange(unfinished, {});
    message.bytes = message.memory.bytes;
  } else {
    message.memory.packet = std::move(packet);
    message.bytes = bytes;
  }
  if (lane == STATE) return ReadState(header, message);
  if (lane == FAREWELL) return ReadFarewell(message.bytes);
  return Heard::Message;
}

UdpConnection::Heard UdpConnection::ReadState(uint8_t header, UdpMessage& message) {
  if (!(header & (SEQUENCED | PIECE))) return Heard::Message;
  std::span<const uint8_t>& bytes = message.bytes;
  uint16_t number;
  if (bytes.size() < sizeof number) return Heard::Nonsense;
  std::memcpy(&number, bytes.data(), sizeof number);
  bytes = bytes.subspan(sizeof number);
  uint16_t& newest = receivedNumber_[static_cast<size_t>(message.channel)];
  if (header & SEQUENCED && static_cast<int16_t>(number - newest) <= 0) return Heard::Nothing;
  if (header & PIECE) {
    if (bytes.size() < 2 || (!isAdmitted && bytes[1] > MAX_UNAUTHENTICATED_FRAGMENTS)) return Heard::Nonsense;
    const auto whole = pieces_.Add(header, number, bytes[0], bytes[1], bytes.subspan(2));
    if (whole.empty()) return Heard::Nothing;
    message.memory.bytes.assign(whole.begin(), whole.end());
    bytes = message.memory.bytes;
  }
  if (header & SEQUENCED) newest = number;
  return Heard::Message;
}

UdpConnection::Heard UdpConnection::ReadFarewell(std::span<const uint8_t> bytes) {
  if (bytes.empty() || bytes[0] > static_cast<uint8_t>(DisconnectReason::PeerToPeerConnection)) return Heard::Nonsense;
  farewell = true;
  reason = static_cast<DisconnectReason>(bytes[0]);
  lastWords.assign(bytes.begin() + 1, bytes.end());
  return Heard::Nothing;
}

}  // namespace engine
