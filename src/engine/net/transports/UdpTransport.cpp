// UDP over ENet: its hosts and peers, and how a client gets in. UdpDoor keeps strangers out, UdpLine carries the
// messages.
#include <enet/enet.h>

#include <cassert>
#include <cerrno>
#include <chrono>
#include <optional>
#include <unordered_map>

#include "engine/net/transports/EventQueue.h"
#include "engine/net/transports/HostLookup.h"
#include "engine/net/transports/UdpDoor.h"
#include "engine/net/transports/UdpLine.h"

namespace engine {
namespace {

constexpr enet_uint32 MTU_BYTES = 1300;  // any line carries these; ENet puts several packets into one datagram
constexpr int SERVER_SOCKET_BYTES = 4 << 20, CLIENT_SOCKET_BYTES = 512 << 10;
constexpr int KNOCK_EVERY_MS = 250;
constexpr int LEAVING_PEERS = 64;              // places for those who have gone here but don't know it yet
constexpr double LONGEST_STEP_SECONDS = 0.01;  // under a flood the rest waits in the socket

double Seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

struct DestroyHost {
  void operator()(ENetHost* host) const { enet_host_destroy(host); }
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
    UdpLine& line = *found->second;
    const size_t waiting = IsReliable(delivery) ? line.WaitingBytes() : 0;  // unreliable messages never wait
    const auto answer = line.budget.Ask(options_, delivery, bytes.size(), waiting, now_);
    if (answer != SendBudget::Answer::Send) {
      ++counters_.refused;
      if (answer == SendBudget::Answer::GiveUp) GiveUp(line, DisconnectReason::Timeout);
      return false;
    }
    ++counters_.sentPackets;
    counters_.sentBytes += bytes.size();
    line.Send(channel, delivery, bytes);
    return true;
  }

  void Flush() override {
    if (!host_) return;
    for (auto& [id, line] : lines_) line->Feed();
    enet_host_flush(host_.get());
  }

  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) override {
    const auto found = lines_.find(connection);
    if (found == lines_.end()) {
      if (connection == SERVER_CONNECTION && stage_ > Stage::Stopped && stage_ < Stage::Connected) Fail(reason);
      return;
    }
    UdpLine& line = *found->second;
    line.SayFarewell(reason, data);
    line.FeedAll();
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
    host_.reset(enet_host_create(address, static_cast<size_t>(peers), UdpLine::LANES, 0, 0));
    if (!host_) return false;
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_RCVBUF, socketBytes);
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_SNDBUF, socketBytes);
    host_->mtu = MTU_BYTES;
    host_->maximumPacketSize = PIECE_BYTES + 16;
    host_->maximumWaitingData = options_.maxWaitingBytes;
    host_->duplicatePeers = static_cast<size_t>(options_.connectionsPerAddress);
    host_->intercept = &Intercept;
    // ENet gives its callbacks no pointer of ours. This one it leaves alone while no compressing functions stand beside
    // it.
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

  // ---------------------------------------------------------------- the client's way in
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
    SetTimeout(enet_host_connect(host_.get(), &server_, UdpLine::LANES, door_->Cookie()));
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

  // ---------------------------------------------------------------- receiving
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
    auto* line = static_cast<UdpLine*>(event.peer->data);
    switch (event.type) {
      case ENET_EVENT_TYPE_CONNECT:
        return Open(event.peer);
      case ENET_EVENT_TYPE_DISCONNECT:
        if (line) return Close(*line, event.data);
        attemptEnded_ = stage_ == Stage::Connecting;
        return;
      case ENET_EVENT_TYPE_RECEIVE: {
        UdpPacket packet(event.packet);
        if (line) Read(*line, event.channelID, std::move(packet));
        return;
      }
      case ENET_EVENT_TYPE_NONE:
        return;
    }
  }

  void Open(ENetPeer* peer) {
    const ConnectionId id = stage_ == Stage::Serving ? nextId_++ : SERVER_CONNECTION;
    if (stage_ == Stage::Connecting) stage_ = Stage::Connected;
    auto& line = lines_[id] = std::make_unique<UdpLine>(id, peer);
    peer->data = line.get();
    SetTimeout(peer);
    // ENet drops unreliable packets when the round trip varies; our own budget judges by bytes.
    enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
    events_.Push({.kind = TransportEvent::Kind::Connected, .connection = id});
  }

  void Close(UdpLine& line, enet_uint32 code) {
    UdpMessage::Memory memory{.bytes = std::move(line.lastWords)};
    const TransportEvent event{.kind = TransportEvent::Kind::Disconnected,
                               .reason = line.farewell ? line.reason : ReasonOf(code),
                               .connection = line.id,
                               .bytes = memory.bytes};
    events_.Push(event, std::move(memory));
    line.peer->data = nullptr;
    lines_.erase(line.id);
  }

  void Read(UdpLine& line, uint8_t lane, UdpPacket packet) {
    UdpMessage message;
    const UdpLine::Heard heard = line.Read(lane, std::move(packet), options_.maxMessageBytes, message);
    if (heard == UdpLine::Heard::Message)
      events_.Push({.kind = TransportEvent::Kind::Data,
                    .channel = message.channel,
                    .connection = line.id,
                    .bytes = message.bytes},
                   std::move(message.memory));
    if (heard >= UdpLine::Heard::Nonsense) ++counters_.refused;
    if (heard == UdpLine::Heard::TooMuch) GiveUp(line, DisconnectReason::InvalidProtocol);
  }

  // ---------------------------------------------------------------- ending
  void GiveUp(UdpLine& line, DisconnectReason reason) {
    enet_peer_disconnect(line.peer, CodeOf(reason));  // without waiting for what it can't take
    End(line, reason);
  }

  void End(UdpLine& line, DisconnectReason reason) {
    line.peer->data = nullptr;
    events_.Forget(line.id);
    endedHere_.push_back({.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = line.id});
    lines_.erase(line.id);
  }

  TransportOptions options_;
  std::unique_ptr<ENetHost, DestroyHost> host_;
  std::optional<UdpDoor> door_;
  std::unordered_map<ConnectionId, std::unique_ptr<UdpLine>> lines_;
  ConnectionId nextId_ = 1;
  EventQueue<UdpMessage::Memory> events_;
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
