// UDP over ENet. What ENet does badly is done here: large messages are split by us, so that no fragment of its own is ever in
// use; unreliable messages keep to a lane where no reliable one can make it discard (and miscount) them; a backlog waits in
// our own queue, because ENet walks its whole one at every step.
//
// Each ENet packet begins with one byte of ours:
//
//   reliable     channel:3 more:1         pieces follow each other on one lane, the last without "more"
//   unreliable   channel:3 sequenced:1 piece:1   [number:2, when sequenced or a piece]   [index:1 count:1, when a piece]
//   farewell     on a lane of its own, as a reliable message: reason:1, extra data
#include <enet/enet.h>

#include <cassert>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <deque>
#include <unordered_map>

#include "engine/net/transports/EventQueue.h"
#include "engine/net/transports/HostLookup.h"
#include "engine/net/transports/Pieces.h"
#include "engine/net/transports/SendBudget.h"
#include "engine/net/transports/UdpDoor.h"

namespace engine {
namespace {

enum Lane : uint8_t { FIRST_ORDERED, UNORDERED = CHANNELS, FAREWELL, STATE, LANES };

constexpr uint8_t CHANNEL_BITS = 0x07, MORE = 0x08, SEQUENCED = 0x08, PIECE = 0x10;
constexpr enet_uint32 MTU_BYTES = 1300;  // any line carries these; ENet puts several packets into one datagram
constexpr int SERVER_SOCKET_BYTES = 4 << 20, CLIENT_SOCKET_BYTES = 512 << 10;
constexpr int KNOCK_EVERY_MS = 250;
constexpr int LEAVING_PEERS = 64;              // places for those who have gone here but don't know it yet
constexpr double LONGEST_STEP_SECONDS = 0.01;  // under a flood the rest waits in the socket

double Seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

struct DestroyPacket {
  void operator()(ENetPacket* packet) const { enet_packet_destroy(packet); }
};
using Packet = std::unique_ptr<ENetPacket, DestroyPacket>;

struct DestroyHost {
  void operator()(ENetHost* host) const { enet_host_destroy(host); }
};

// Behind the bytes of an event: the packet they came in, or what was put together from several.
struct Held {
  Packet packet;
  std::vector<uint8_t> bytes;
};

struct Line {
  ConnectionId id;
  ENetPeer* peer;
  SendBudget budget;
  std::deque<std::pair<Packet, Lane>> backlog;  // reliable packets that ENet has no room for yet
  size_t backlogBytes = 0;
  uint16_t pieceNumber = 0;
  std::array<uint16_t, CHANNELS> sentNumber{}, receivedNumber{};
  std::array<std::vector<uint8_t>, LANES> unfinished;  // reliable messages of which pieces are missing
  Pieces pieces;
  bool farewell = false;
  DisconnectReason reason = DisconnectReason::Timeout;
  std::vector<uint8_t> lastWords;
};

class UdpTransport final : public Transport {
 public:
  explicit UdpTransport(const TransportOptions& options) : options_(options) {
    [[maybe_unused]] static const int once = enet_initialize();
  }
  ~UdpTransport() override { Stop(); }

  bool StartServer(uint16_t port, int connectionLimit) override {
    Stop();
    const int places = std::clamp(connectionLimit, 1, static_cast<int>(ENET_PROTOCOL_MAXIMUM_PEER_ID) - LEAVING_PEERS);
    const ENetAddress address{.host = ENET_HOST_ANY, .port = port};
    if (!MakeHost(&address, places + LEAVING_PEERS, SERVER_SOCKET_BYTES)) return false;
    connectionLimit_ = std::min(connectionLimit, places);
    stage_ = Stage::Serving;
    return true;
  }

  bool StartClient(const std::string& address, uint16_t port) override {
    Stop();
    if (!MakeHost(nullptr, 1, CLIENT_SOCKET_BYTES)) return false;
    lookup_.Start(address);
    server_ = {.host = ENET_HOST_ANY, .port = port};
    startedAt_ = Seconds();
    stage_ = Stage::LookingUp;
    return true;
  }

  void Stop() override {
    if (host_) {
      Flush();
      for (ENetPeer& peer : std::span(host_->peers, host_->peerCount))
        enet_peer_disconnect_now(&peer, CodeOf(DisconnectReason::RemoteConnectionClose));
    }
    lines_.clear();
    events_.Clear();
    endedHere_.clear();
    host_.reset();
    attemptEnded_ = false;
    stage_ = Stage::Stopped;
  }

  uint16_t Port() const override { return stage_ == Stage::Serving ? host_->address.port : 0; }

  void Step() override {
    for (const TransportEvent& event : endedHere_) events_.Push(event);
    endedHere_.clear();
    if (host_ && stage_ < Stage::Connected) GoOnConnecting();
    if (host_) Receive();
  }

  bool Next(TransportEvent& event) override { return events_.Next(event, counters_); }

  bool Send(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    assert(channel >= 0 && channel < CHANNELS);
    const auto found = lines_.find(connection);
    if (found == lines_.end()) return false;
    Line& line = *found->second;
    const auto answer =
        line.budget.Ask(options_, delivery, bytes.size(), IsReliable(delivery) ? line.backlogBytes : 0, now_);
    if (answer != SendBudget::Answer::Send) {
      ++counters_.refused;
      if (answer == SendBudget::Answer::GiveUp) GiveUp(line, DisconnectReason::Timeout);
      return false;
    }
    ++counters_.sentPackets;
    counters_.sentBytes += bytes.size();
    const auto header = static_cast<uint8_t>(channel);
    if (!IsReliable(delivery)) SendState(line, header, delivery == Delivery::Sequenced, bytes);
    else
      SendReliable(line, delivery == Delivery::ReliableOrdered ? static_cast<Lane>(channel) : UNORDERED, header, bytes);
    return true;
  }

  void Flush() override {
    if (!host_) return;
    for (auto& [id, line] : lines_)
      if (!line->backlog.empty()) Feed(*line);
    enet_host_flush(host_.get());
  }

  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) override {
    const auto found = lines_.find(connection);
    if (found == lines_.end()) {
      if (connection == SERVER_CONNECTION && stage_ > Stage::Stopped && stage_ < Stage::Connected) Fail(reason);
      return;
    }
    Line& line = *found->second;
    std::vector<uint8_t> farewell{static_cast<uint8_t>(reason)};
    farewell.insert(farewell.end(), data.begin(), data.end());
    SendReliable(line, FAREWELL, 0, farewell);
    for (auto& [packet, lane] : line.backlog) Hand(line.peer, lane, std::move(packet));
    enet_peer_disconnect_later(line.peer, CodeOf(reason));
    End(line, reason);
  }

  int RoundTripMs(ConnectionId connection) const override {
    const auto found = lines_.find(connection);
    return found == lines_.end() ? 0 : static_cast<int>(found->second->peer->roundTripTime);
  }

 private:
  enum class Stage : uint8_t { Stopped, LookingUp, Knocking, Connecting, Connected, Serving };

  // How a reason travels in ENet's own disconnect, beside the farewell. 0 is ENet's word for a timeout.
  static enet_uint32 CodeOf(DisconnectReason reason) { return static_cast<enet_uint32>(reason) + 1; }
  static DisconnectReason ReasonOf(enet_uint32 code) {
    if (code == 0) return DisconnectReason::Timeout;
    return code <= CodeOf(DisconnectReason::PeerToPeerConnection) ? static_cast<DisconnectReason>(code - 1)
                                                                  : DisconnectReason::RemoteConnectionClose;
  }

  bool MakeHost(const ENetAddress* address, int peers, int socketBytes) {
    host_.reset(enet_host_create(address, static_cast<size_t>(peers), LANES, 0, 0));
    if (!host_) return false;
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_RCVBUF, socketBytes);
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_SNDBUF, socketBytes);
    host_->mtu = MTU_BYTES;
    host_->maximumPacketSize = PIECE_BYTES + 16;
    host_->maximumWaitingData = options_.maxWaitingBytes;
    host_->duplicatePeers = static_cast<size_t>(options_.connectionsPerAddress);
    host_->intercept = &Intercept;
    // ENet gives its callbacks no pointer of ours. This one it leaves alone while no compressing functions stand beside it.
    host_->compressor.context = this;
    door_.emplace(options_.connectionsPerAddress);
    now_ = Seconds();
    return true;
  }

  // 0: ENet goes on with the datagram. 1: it is dealt with.
  static int Intercept(ENetHost* host, ENetEvent*) {
    auto& self = *static_cast<UdpTransport*>(host->compressor.context);
    const bool admitted =
        self.stage_ == Stage::Serving
            ? self.door_->AdmitsAtServer(*host, static_cast<int>(self.lines_.size()), self.connectionLimit_, self.now_)
            : self.door_->AdmitsAtClient(*host, self.server_);
    self.counters_.refused += !admitted;
    return admitted ? 0 : 1;
  }

  // ------------------------------------------------------------------------------------------------ the client's way in
  void GoOnConnecting() {
    now_ = Seconds();
    if (stage_ == Stage::LookingUp && lookup_.Done()) {
      bool known = false;  // ENet speaks IPv4 alone
      for (const std::string& address : lookup_.Addresses())
        if ((known = enet_address_set_host_ip(&server_, address.c_str()) == 0)) break;
      if (!known) return Fail(DisconnectReason::UnknownHost);
      stage_ = Stage::Knocking;
      knockedAt_ = 0;
    }
    if (stage_ == Stage::Knocking && door_->Answer() == 0 && now_ - knockedAt_ >= KNOCK_EVERY_MS / 1000.0) {
      knockedAt_ = now_;
      if (!UdpDoor::Knock(*host_, server_))
        return Fail(errno == ENETUNREACH    ? DisconnectReason::NetworkUnreachable
                    : errno == EHOSTUNREACH ? DisconnectReason::HostUnreachable
                                            : DisconnectReason::ConnectionFailed);
    }
    if (now_ - startedAt_ >= options_.timeoutMs / 1000.0) Fail(DisconnectReason::ConnectionFailed);
  }

  void ReadAnswer() {
    if (door_->Answer() == 'V') return Fail(DisconnectReason::InvalidProtocol);
    if (door_->Answer() == 'R') return Fail(DisconnectReason::ConnectionRejected);
    if (door_->Answer() != 'C' || stage_ != Stage::Knocking) return;
    stage_ = Stage::Connecting;
    SetTimeout(enet_host_connect(host_.get(), &server_, LANES, door_->Cookie()));
    enet_host_flush(host_.get());
  }

  void Fail(DisconnectReason reason) {
    endedHere_.push_back(
        {.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = SERVER_CONNECTION});
    host_.reset();
    stage_ = Stage::Stopped;
  }

  void SetTimeout(ENetPeer* peer) {
    const auto timeout = static_cast<enet_uint32>(options_.timeoutMs);
    enet_peer_timeout(peer, ENET_PEER_TIMEOUT_LIMIT, timeout, timeout);
  }

  // ------------------------------------------------------------------------------------------------ receiving
  void Receive() {
    now_ = Seconds();
    const double until = now_ + LONGEST_STEP_SECONDS;
    enet_uint32 readable;
    do {
      ENetEvent event;
      while (Seconds() < until && enet_host_service(host_.get(), &event, 0) > 0) {
        do Take(event);
        while (enet_host_check_events(host_.get(), &event) > 0);
      }
      if (attemptEnded_) Fail(DisconnectReason::ConnectionFailed);
      else if (stage_ < Stage::Connected) ReadAnswer();
      if (!host_) return;
      // ENet stops at 256 datagrams without an event, and at each that is empty or too large. All of it may be junk.
      readable = ENET_SOCKET_WAIT_RECEIVE;
    } while (enet_socket_wait(host_->socket, &readable, 0) == 0 && readable && Seconds() < until);
  }

  void Take(ENetEvent& event) {
    auto* line = static_cast<Line*>(event.peer->data);
    switch (event.type) {
      case ENET_EVENT_TYPE_CONNECT:
        return Open(event.peer);
      case ENET_EVENT_TYPE_DISCONNECT:
        if (line) return Close(*line, event.data);
        attemptEnded_ = stage_ == Stage::Connecting;
        return;
      case ENET_EVENT_TYPE_RECEIVE: {
        Packet packet(event.packet);
        if (line && !Read(*line, event.channelID, std::move(packet))) ++counters_.refused;
        return;
      }
      case ENET_EVENT_TYPE_NONE:
        return;
    }
  }

  void Open(ENetPeer* peer) {
    const ConnectionId id = stage_ == Stage::Serving ? nextId_++ : SERVER_CONNECTION;
    if (stage_ == Stage::Connecting) stage_ = Stage::Connected;
    auto& line = lines_[id] = std::make_unique<Line>();
    line->id = id;
    line->peer = peer;
    peer->data = line.get();
    SetTimeout(peer);
    // ENet drops unreliable packets when the round trip varies; our own budget judges by bytes.
    enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
    events_.Push({.kind = TransportEvent::Kind::Connected, .connection = id});
  }

  void Close(Line& line, enet_uint32 code) {
    Held held{.bytes = std::move(line.lastWords)};
    const TransportEvent event{.kind = TransportEvent::Kind::Disconnected,
                               .reason = line.farewell ? line.reason : ReasonOf(code),
                               .connection = line.id,
                               .bytes = held.bytes};
    events_.Push(event, std::move(held));
    line.peer->data = nullptr;
    lines_.erase(line.id);
  }

  // False: it is not from one of ours.
  bool Read(Line& line, uint8_t lane, Packet packet) {
    std::span<const uint8_t> bytes(packet->data, packet->dataLength);
    if (bytes.empty() || lane >= LANES) return false;
    const uint8_t header = bytes[0];
    const int channel = header & CHANNEL_BITS;
    if (channel >= CHANNELS) return false;
    bytes = bytes.subspan(1);
    if (lane == STATE) return ReadState(line, header, bytes, std::move(packet));

    std::vector<uint8_t>& unfinished = line.unfinished[lane];
    if (header & MORE || !unfinished.empty()) {
      if (unfinished.size() + bytes.size() > options_.maxMessageBytes) {
        GiveUp(line, DisconnectReason::InvalidProtocol);
        return false;
      }
      unfinished.insert(unfinished.end(), bytes.begin(), bytes.end());
      if (header & MORE) return true;
      packet.reset();
    }
    Held held{std::move(packet), std::exchange(unfinished, {})};
    if (!held.packet) bytes = held.bytes;
    if (lane == FAREWELL) return ReadFarewell(line, bytes);
    PushData(line, channel, bytes, std::move(held));
    return true;
  }

  bool ReadState(Line& line, uint8_t header, std::span<const uint8_t> bytes, Packet packet) {
    const size_t channel = header & CHANNEL_BITS;
    Held held{std::move(packet), {}};
    if (header & (SEQUENCED | PIECE)) {
      uint16_t number;
      if (bytes.size() < sizeof number) return false;
      std::memcpy(&number, bytes.data(), sizeof number);
      bytes = bytes.subspan(sizeof number);
      const bool late = header & SEQUENCED && static_cast<int16_t>(number - line.receivedNumber[channel]) <= 0;
      if (late) return true;
      if (header & PIECE) {
        if (bytes.size() < 2) return false;
        bytes = line.pieces.Add(header, number, bytes[0], bytes[1], bytes.subspan(2));
        if (bytes.empty()) return true;
        held.bytes.assign(bytes.begin(), bytes.end());
        bytes = held.bytes;
      }
      if (header & SEQUENCED) line.receivedNumber[channel] = number;
    }
    PushData(line, static_cast<int>(channel), bytes, std::move(held));
    return true;
  }

  static bool ReadFarewell(Line& line, std::span<const uint8_t> bytes) {
    if (bytes.empty()) return false;
    line.farewell = true;
    line.reason = ReasonOf(bytes[0] + 1u);
    line.lastWords.assign(bytes.begin() + 1, bytes.end());
    return true;
  }

  void PushData(const Line& line, int channel, std::span<const uint8_t> bytes, Held held) {
    events_.Push({.kind = TransportEvent::Kind::Data, .channel = channel, .connection = line.id, .bytes = bytes},
                 std::move(held));
  }

  // ------------------------------------------------------------------------------------------------ sending
  static void Hand(ENetPeer* peer, Lane lane, Packet packet) {
    if (enet_peer_send(peer, lane, packet.get()) == 0) packet.release();
  }

  static Packet MakePacket(std::span<const uint8_t> header, std::span<const uint8_t> bytes, enet_uint32 flags) {
    Packet packet(enet_packet_create(nullptr, header.size() + bytes.size(), flags));
    std::memcpy(packet->data, header.data(), header.size());
    if (!bytes.empty()) std::memcpy(packet->data + header.size(), bytes.data(), bytes.size());
    return packet;
  }

  static void SendReliable(Line& line, Lane lane, uint8_t header, std::span<const uint8_t> bytes) {
    do {
      const auto piece = bytes.first(std::min(bytes.size(), PIECE_BYTES));
      bytes = bytes.subspan(piece.size());
      const uint8_t first[] = {static_cast<uint8_t>(header | (bytes.empty() ? 0 : MORE))};
      line.backlog.emplace_back(MakePacket(first, piece, ENET_PACKET_FLAG_RELIABLE), lane);
      line.backlogBytes += piece.size() + 1;
    } while (!bytes.empty());
  }

  static void SendState(Line& line, uint8_t header, bool sequenced, std::span<const uint8_t> bytes) {
    const bool pieces = bytes.size() > PIECE_BYTES;
    if (sequenced) header |= SEQUENCED;
    if (pieces) header |= PIECE;
    const uint16_t number = sequenced ? ++line.sentNumber[header & CHANNEL_BITS] : pieces ? ++line.pieceNumber : 0;
    uint8_t first[] = {header, static_cast<uint8_t>(number), static_cast<uint8_t>(number >> 8), 0, 0};
    if (!pieces)
      return Hand(line.peer, STATE,
                  MakePacket(std::span(first, sequenced ? 3 : 1), bytes, ENET_PACKET_FLAG_UNSEQUENCED));
    first[4] = static_cast<uint8_t>((bytes.size() + PIECE_BYTES - 1) / PIECE_BYTES);
    for (; !bytes.empty(); ++first[3]) {
      const auto piece = bytes.first(std::min(bytes.size(), PIECE_BYTES));
      bytes = bytes.subspan(piece.size());
      Hand(line.peer, STATE, MakePacket(first, piece, ENET_PACKET_FLAG_UNSEQUENCED));
    }
  }

  // Gives ENet as many reliable packets as it may have under way.
  static void Feed(Line& line) {
    const ENetPeer& peer = *line.peer;
    const size_t window = peer.packetThrottle * peer.windowSize / ENET_PEER_PACKET_THROTTLE_SCALE;
    size_t underWay = peer.reliableDataInTransit;
    while (!line.backlog.empty()) {
      auto& [packet, lane] = line.backlog.front();
      const size_t size = packet->dataLength;
      if (underWay + size > window) return;
      underWay += size;
      line.backlogBytes -= size;
      Hand(line.peer, lane, std::move(packet));
      line.backlog.pop_front();
    }
  }

  // ------------------------------------------------------------------------------------------------ ending
  void GiveUp(Line& line, DisconnectReason reason) {
    enet_peer_disconnect(line.peer, CodeOf(reason));  // without waiting for what it can't take
    End(line, reason);
  }

  void End(Line& line, DisconnectReason reason) {
    line.peer->data = nullptr;
    events_.Forget(line.id);
    endedHere_.push_back({.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = line.id});
    lines_.erase(line.id);
  }

  TransportOptions options_;
  std::unique_ptr<ENetHost, DestroyHost> host_;
  std::optional<UdpDoor> door_;
  std::unordered_map<ConnectionId, std::unique_ptr<Line>> lines_;
  ConnectionId nextId_ = 1;
  EventQueue<Held> events_;
  std::vector<TransportEvent> endedHere_;  // told at the next Step
  double now_ = 0;                         // of the last Step
  Stage stage_ = Stage::Stopped;
  int connectionLimit_ = 0;

  // a client's way to its server
  HostLookup lookup_;
  ENetAddress server_{};
  double startedAt_ = 0, knockedAt_ = 0;
  bool attemptEnded_ = false;
};

}  // namespace

std::unique_ptr<Transport> MakeUdpTransport(const TransportOptions& options) {
  return std::make_unique<UdpTransport>(options);
}

}  // namespace engine
