// UDP over ENet: its hosts and peers, and how clients connect. UdpHandshake rejects spoofed addresses, UdpConnection
// carries the messages.
#include <enet/enet.h>

#include <cassert>
#include <cerrno>
#include <optional>
#include <span>
#include <unordered_map>

#include "engine/net/ThroughputLimiter.h"
#include "engine/net/transports/Addresses.h"
#include "engine/net/transports/DnsLookup.h"
#include "engine/net/transports/EnetInsides.h"
#include "engine/net/transports/EventQueue.h"
#include "engine/net/transports/SteppedTransport.h"
#include "engine/net/transports/UdpConnection.h"
#include "engine/net/transports/UdpHandshake.h"

namespace engine {
namespace {

// Below any path's MTU, also through tunnels and to phones. Some paths drop larger datagrams silently, and ENet would
// resend the same ones for ever: it puts several packets into each. 4 bytes for the connection's id come on top.
constexpr enet_uint32 MTU_BYTES = 1196;
constexpr int SERVER_SOCKET_BYTES = 4 << 20, CLIENT_SOCKET_BYTES = 512 << 10;
// Of one peer. All that our side sends while a packet is missing must fit, or ENet would never let that one in.
constexpr size_t SERVER_WAITING_BYTES = 2 * UdpConnection::REACH * MAX_FRAGMENT_BYTES;
constexpr int KNOCK_EVERY_MS = 250;
constexpr double LOOK_EVERY_SECONDS = 0.1;
constexpr double MUCH_WAITING =
    0.6;  // of the send buffer; players whose connections stall for a moment take half at most
constexpr size_t COMMAND_COST =
    256;  // counted in a round's limit, beside its bytes: about what a waiting message takes
// ENet searches all that is in flight for what a command acknowledges, and all that waits for the position of a new
// message. A client sends some 100 such commands a second, and many more while it receives a whole map.
constexpr double SEARCHES_A_SECOND = 5000, SEARCHES_AT_ONCE = 10'000;

// Sets ENet's clock to the time that has passed. ENet reads the wall clock: when that is adjusted, everything in flight
// would seem lost, and every connection with it, or nothing would be resent for an hour. Only when it differs, since
// ENet drops an acknowledgement that comes a millisecond before its message.
void TellTime() {
  constexpr int MAX_OFF_MS = 100;
  const auto passed = std::chrono::steady_clock::now().time_since_epoch();
  const auto now = static_cast<enet_uint32>(std::chrono::duration_cast<std::chrono::milliseconds>(passed).count());
  if (std::abs(static_cast<int32_t>(enet_time_get() - now)) > MAX_OFF_MS) enet_time_set(now);
}

struct DestroyHost {
  void operator()(ENetHost* host) const { enet_host_destroy(host); }
};

class UdpTransport final : public SteppedTransport {
 public:
  explicit UdpTransport(const TransportOptions& options) : options_(options) {
    [[maybe_unused]] static const int once = enet_initialize();
  }
  ~UdpTransport() override { Stop(); }

  bool StartServer(uint16_t port, int connectionLimit) override {
    Stop();
    const ENetAddress address{.host = ENET_HOST_ANY, .port = port};
    slots_ = ConnectionSlots(options_, std::clamp(connectionLimit, 1, static_cast<int>(ENET_PROTOCOL_MAXIMUM_PEER_ID)));
    if (!MakeHost(&address, slots_.count, SERVER_SOCKET_BYTES)) return false;
    host_->maximumWaitingData = SERVER_WAITING_BYTES;
    notes_.assign(host_->peerCount, {});
    stage_ = Stage::Serving;
    return true;
  }

  bool StartClient(const std::string& address, uint16_t port) override {
    Stop();
    if (!MakeHost(nullptr, 1, CLIENT_SOCKET_BYTES)) return false;
    lookup_.Start(address);
    server_ = {.host = ENET_HOST_ANY, .port = port};
    startedAt_ = now_;
    stage_ = Stage::LookingUp;
    return true;
  }

  void Stop() override {
    if (host_) {
      DeliverLastMessages();
      for (ENetPeer& peer : std::span(host_->peers, host_->peerCount))
        enet_peer_disconnect_now(&peer, CodeOf(DisconnectReason::RemoteConnectionClose));
    }
    lines_.clear();
    leaving_.clear();
    events_.Clear();
    endedHere_.clear();
    host_.reset();
    attemptEnded_ = false;
    stage_ = Stage::Stopped;
  }

  uint16_t Port() const override { return stage_ == Stage::Serving ? host_->address.port : 0; }

  void Gather(bool newRound) override {
    for (const TransportEvent& event : endedHere_) events_.Push(event);
    endedHere_.clear();
    round_ += newRound;
    now_ = clock_.Now();
    TellTime();
    if (host_ && stage_ < Stage::Connected) GoOnConnecting();
    isCrowded_ = stage_ == Stage::Serving && ShareThatWaits(host_->socket) > MUCH_WAITING;
    if (host_) Receive();
    if (host_ && now_ - lookedAt_ >= LOOK_EVERY_SECONDS) LookAtClock();
  }

  bool Next(TransportEvent& event) override { return events_.Next(event, counters_); }

  bool Send(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    assert(channel >= 0 && channel < CHANNELS);
    const auto found = lines_.find(connection);
    if (found == lines_.end()) return false;
    UdpConnection& line = *found->second;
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

  bool Carry(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    const auto found = lines_.find(connection);
    if (found == lines_.end() || (!IsReliable(delivery) && !found->second->HasRoomForState(bytes.size(), now_)))
      return false;
    found->second->Send(channel, delivery, bytes);
    return true;
  }

  size_t WaitingBytes(ConnectionId connection) const override {
    const auto found = lines_.find(connection);
    return found == lines_.end() ? 0 : found->second->WaitingBytes();
  }

  void GiveUp(ConnectionId connection, DisconnectReason reason) override {
    if (const auto found = lines_.find(connection); found != lines_.end()) GiveUp(*found->second, reason);
  }

  void Admit(ConnectionId connection) override {
    const auto found = lines_.find(connection);
    if (found == lines_.end()) return;
    found->second->isAdmitted = found->second->budget.isAdmitted = true;
  }

  void Flush() override {
    if (!host_) return;
    TellTime();
    for (auto& [id, line] : lines_) line->Feed();
    std::erase_if(leaving_, [](const Leaving& each) { return !each.line->IsOpen() || each.SaysLast(); });
    enet_host_flush(host_.get());
  }

  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) override {
    const auto found = lines_.find(connection);
    if (found == lines_.end()) {
      if (connection == SERVER_CONNECTION && stage_ > Stage::Stopped && stage_ < Stage::Connected) Fail(reason);
      return;
    }
    found->second->SendFarewell(reason, data);
    leaving_.push_back({End(*found->second, reason), CodeOf(reason)});
  }

  int RoundTripMs(ConnectionId connection) const override {
    const auto found = lines_.find(connection);
    return found == lines_.end() ? 0 : static_cast<int>(found->second->peer->roundTripTime);
  }

 private:
  enum class Stage : uint8_t { Stopped, LookingUp, Knocking, Connecting, Connected, Serving };

  struct Leaving {  // closed on this side, but messages sent before still go out
    std::unique_ptr<UdpConnection> line;
    enet_uint32 code;
    bool SaysLast() const {
      line->Feed();
      if (line->WaitingBytes() > 0) return false;
      enet_peer_disconnect_later(line->peer, code);
      return true;
    }
  };

  struct PeerNotes {  // of the connection that has one of ENet's peers, at a server
    enet_uint32 connectId = 0;
    double since = 0;
    uint32_t round = 0;
    size_t bytes = 0;  // received in that round
    ThroughputLimiter searches{SEARCHES_A_SECOND, SEARCHES_AT_ONCE};
  };

  // How a reason travels in ENet's own disconnect, beside the farewell. 0 is ENet's word for a timeout.
  static enet_uint32 CodeOf(DisconnectReason reason) { return static_cast<enet_uint32>(reason) + 1; }
  static DisconnectReason ReasonOf(enet_uint32 code) {
    if (code == 0) return DisconnectReason::Timeout;
    return code <= CodeOf(DisconnectReason::PeerToPeerConnection) ? static_cast<DisconnectReason>(code - 1)
                                                                  : DisconnectReason::RemoteConnectionClose;
  }

  bool MakeHost(const ENetAddress* address, int peers, int socketBytes) {
    TellTime();
    host_.reset(enet_host_create(address, static_cast<size_t>(peers), UdpConnection::LANES, 0, 0));
    if (!host_) return false;
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_RCVBUF, socketBytes);
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_SNDBUF, socketBytes);
    host_->mtu = MTU_BYTES;
    host_->maximumPacketSize = MAX_FRAGMENT_BYTES + 16;
    host_->maximumWaitingData = options_.maxWaitingBytes;
    enet::NameConnections(*host_);
    host_->intercept = &Intercept;
    // ENet gives its callbacks no pointer but that of a compressor. This one compresses nothing.
    ENetCompressor compressor{};
    compressor.context = this;
    enet_host_compress(host_.get(), &compressor);
    handshake_.emplace(slots_.Asking());
    now_ = lookedAt_ = clock_.Now();
    return true;
  }

  // 0: ENet handles the datagram. 1: it is done.
  static int Intercept(ENetHost* host, ENetEvent*) {
    auto& self = *static_cast<UdpTransport*>(host->compressor.context);
    const bool admitted = self.stage_ == Stage::Serving ? self.AdmitsAtServer(*host) : self.AdmitsAtClient(*host);
    self.counters_.refused += !admitted;
    return admitted ? 0 : 1;
  }

  bool AdmitsAtClient(const ENetHost& host) {
    const ENetPeer* sender = enet::SenderOf(host);
    if (!sender) handshake_->ReadAnswer(host, server_);
    if (!sender || enet::CommandsIn(host, *sender, UdpConnection::REACH, UdpConnection::STATE).all == 0) return false;
    if (auto* line = static_cast<UdpConnection*>(sender->data)) line->heardAt = now_;
    return true;
  }

  bool AdmitsAtServer(const ENetHost& host) {
    ENetPeer* sender = enet::SenderOf(host);
    if (!sender) return handshake_->MayConnect(host, now_) && FindSlot(host);
    auto* line = static_cast<UdpConnection*>(sender->data);
    const bool isAdmitted = line && line->isAdmitted;
    // Replies to unreachable addresses fill the socket's send buffer. While it is nearly full, only admitted clients
    // are answered.
    if (!isAdmitted && isCrowded_) return false;
    PeerNotes& notes = NotesOf(*sender);
    if (std::exchange(notes.round, round_) != round_) notes.bytes = 0;
    const enet::Commands commands = enet::CommandsIn(host, *sender, UdpConnection::REACH, UdpConnection::STATE);
    if (commands.all == 0) return false;
    if (line) line->heardAt = now_;
    notes.bytes += host.receivedDataLength + static_cast<size_t>(commands.all) * COMMAND_COST;
    if (notes.bytes > (isAdmitted ? ROUND_BYTES : UNAUTHENTICATED_ROUND_BYTES) || !notes.searches.HasLeft(now_))
      return false;
    notes.searches.Take(commands.searches);
    return true;
  }

  // ---------------------------------------------------------------- a server's slots
  // Whether the client that has just asked gets one of ENet's peers. Connections that are still opening or closing
  // count as not admitted.
  bool FindSlot(const ENetHost& host) {
    std::vector<UsedSlot<ENetPeer>> taken;
    for (ENetPeer& peer : std::span(host.peers, host.peerCount)) {
      if (peer.state == ENET_PEER_STATE_DISCONNECTED) continue;
      const auto* line = static_cast<UdpConnection*>(peer.data);
      taken.push_back({&peer, peer.address.host, NotesOf(peer).since, line && line->isAdmitted});
    }
    const auto [isFree, toClose] = slots_.Find(taken, host.receivedAddress.host);
    if (!isFree) UdpHandshake::RefuseConnection(host);
    if (toClose) {
      if (auto* line = static_cast<UdpConnection*>(toClose->data)) End(*line, DisconnectReason::ConnectionRejected);
      enet_peer_disconnect_now(toClose, CodeOf(DisconnectReason::ConnectionRejected));
    }
    return isFree;
  }

  // Notes are reset for each connection, since ENet reuses a free peer at once.
  PeerNotes& NotesOf(const ENetPeer& peer) {
    PeerNotes& notes = notes_[peer.incomingPeerID];
    if (notes.connectId != peer.connectID) notes = {.connectId = peer.connectID, .since = now_};
    return notes;
  }

  // ENet notices a silent peer only when it sends something again, which it does ever less often.
  void LookAtClock() {
    lookedAt_ = now_;
    std::vector<UdpConnection*> silent;
    for (const auto& [id, line] : lines_) {
      if (now_ - line->heardAt > options_.timeoutMs / 1000.0) silent.push_back(line.get());
      line->AskAgainInTime();
    }
    for (UdpConnection* line : silent) GiveUp(*line, DisconnectReason::Timeout);
  }

  // ---------------------------------------------------------------- connecting, at a client
  void GoOnConnecting() {
    if (stage_ == Stage::LookingUp && lookup_.Done()) {
      bool known = false;  // ENet supports IPv4 only
      for (const std::string& address : lookup_.Addresses())
        if ((known = enet_address_set_host_ip(&server_, address.c_str()) == 0)) break;
      if (!known) return Fail(DisconnectReason::HostUnreachable);  // unknown host name
      stage_ = Stage::Knocking;
      knockedAt_ = 0;
    }
    if (stage_ == Stage::Knocking && handshake_->Answer() == 0 && now_ - knockedAt_ >= KNOCK_EVERY_MS / 1000.0) {
      knockedAt_ = now_;
      if (!handshake_->Knock(*host_, server_))
        return Fail(errno == ENETUNREACH || errno == EHOSTUNREACH ? DisconnectReason::HostUnreachable
                                                                  : DisconnectReason::ConnectionFailed);
    }
    if (now_ - startedAt_ >= options_.timeoutMs / 1000.0) Fail(DisconnectReason::ConnectionFailed);
  }

  void ReadAnswer() {
    if (handshake_->Answer() == 'V') return Fail(DisconnectReason::InvalidProtocol);
    if (handshake_->Answer() == 'R') return Fail(DisconnectReason::ConnectionRejected);
    if (handshake_->Answer() != 'C' || stage_ != Stage::Knocking) return;
    stage_ = Stage::Connecting;
    SetTimeout(enet_host_connect(host_.get(), &server_, UdpConnection::LANES, handshake_->Cookie()));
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
    const double until = Seconds() + MAX_STEP_SECONDS;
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
    auto* line = static_cast<UdpConnection*>(event.peer->data);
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
    auto& line = lines_[id] = std::make_unique<UdpConnection>(id, peer, now_);
    line->isAdmitted = line->budget.isAdmitted = stage_ != Stage::Serving;
    peer->data = line.get();
    SetTimeout(peer);
    enet::SetDatagramBytes(*peer, MTU_BYTES);
    // ENet drops unreliable packets when the round trip varies; our own budget judges by bytes.
    enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
    UdpMessage::Memory memory;
    const boost::asio::ip::address_v4 address(ENET_NET_TO_HOST_32(peer->address.host));
    const std::string text = address.to_string();
    memory.bytes =
        stage_ == Stage::Serving ? AddressBytes(NetworkOf(address)) : std::vector<uint8_t>(text.begin(), text.end());
    const TransportEvent event{.kind = TransportEvent::Kind::Connected, .connection = id, .bytes = memory.bytes};
    events_.Push(event, std::move(memory));
  }

  void Close(UdpConnection& line, enet_uint32 code) {
    UdpMessage::Memory memory{.bytes = std::move(line.lastWords)};
    const TransportEvent event{.kind = TransportEvent::Kind::Disconnected,
                               .reason = line.farewell ? line.reason : ReasonOf(code),
                               .connection = line.id,
                               .bytes = memory.bytes};
    events_.Push(event, std::move(memory));
    line.peer->data = nullptr;
    lines_.erase(line.id);
  }

  void Read(UdpConnection& line, uint8_t lane, UdpPacket packet) {
    UdpMessage message;
    const UdpConnection::Heard heard = line.Read(lane, std::move(packet), options_, message);
    if (heard == UdpConnection::Heard::Message)
      events_.Push({.kind = TransportEvent::Kind::Data,
                    .channel = message.channel,
                    .connection = line.id,
                    .bytes = message.bytes},
                   std::move(message.memory));
    if (heard >= UdpConnection::Heard::Nonsense) ++counters_.refused;
    if (heard == UdpConnection::Heard::TooMuch) GiveUp(line, DisconnectReason::InvalidProtocol);
  }

  // ---------------------------------------------------------------- ending
  // Waits a moment until the last reliable messages have arrived: the peer drops what it hasn't read when it is
  // disconnected, and nothing is resent. A guest could keep an item just given away.
  void DeliverLastMessages() {
    constexpr int MAX_MS = 100;
    const auto isUnderWay = [](const auto& each) { return each.second->IsUnderWay(); };
    Flush();
    for (int ms = 0; ms < MAX_MS && std::ranges::any_of(lines_, isUnderWay); ++ms, Flush()) {
      ENetEvent event;
      if (enet_host_service(host_.get(), &event, 1) > 0 && event.type == ENET_EVENT_TYPE_RECEIVE)
        enet_packet_destroy(event.packet);
    }
  }

  void GiveUp(UdpConnection& line, DisconnectReason reason) {
    enet_peer_disconnect(line.peer, CodeOf(reason));  // without waiting for what it can't take
    End(line, reason);
  }

  std::unique_ptr<UdpConnection> End(UdpConnection& line, DisconnectReason reason) {
    line.peer->data = nullptr;
    events_.Forget(line.id);
    endedHere_.push_back({.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = line.id});
    return std::move(lines_.extract(line.id).mapped());
  }

  TransportOptions options_;
  std::unique_ptr<ENetHost, DestroyHost> host_;
  std::optional<UdpHandshake> handshake_;
  std::unordered_map<ConnectionId, std::unique_ptr<UdpConnection>> lines_;
  ConnectionId nextId_ = 1;
  EventQueue<UdpMessage::Memory> events_;
  std::vector<TransportEvent> endedHere_;  // reported at the next Step
  ListeningClock clock_;
  double now_ = 0, lookedAt_ = 0;
  Stage stage_ = Stage::Stopped;

  // a server's
  std::vector<Leaving> leaving_;
  std::vector<PeerNotes> notes_;  // beside ENet's peers
  ConnectionSlots slots_;
  uint32_t round_ = 0;
  bool isCrowded_ = false;  // its send buffer is nearly full

  // a client's connection attempt
  DnsLookup lookup_;
  ENetAddress server_{};
  double startedAt_ = 0, knockedAt_ = 0;
  bool attemptEnded_ = false;
};

}  // namespace

std::unique_ptr<Transport> MakeUdpTransport(const TransportOptions& options) {
  return Driven(std::make_unique<UdpTransport>(options), options);
}

}  // namespace engine
