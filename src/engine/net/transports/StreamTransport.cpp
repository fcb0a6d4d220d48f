// TCP and what runs over it. All deliveries arrive in order here; state is dropped while the connection is congested,
// since it would only arrive late.
#include <boost/asio/io_context.hpp>
#include <cassert>
#include <cstring>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/base/Text.h"
#include "engine/net/KeyedRateLimiter.h"
#include "engine/net/transports/Addresses.h"
#include "engine/net/transports/ConnectionSlots.h"
#include "engine/net/transports/DnsLookup.h"
#include "engine/net/transports/EventQueue.h"
#include "engine/net/transports/SteppedTransport.h"
#include "engine/net/transports/StreamConnection.h"
#include "engine/net/transports/TcpListener.h"

namespace engine {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using Error = boost::system::error_code;

constexpr size_t FRAME_COST = 128;           // counted in a round's limit, beside the frame's bytes
constexpr size_t UNHEARD_BYTES = 64 * 1024;  // waiting for one client; beyond them its pings get no answers
constexpr size_t KEPT_BUFFER_BYTES = 256 * 1024;
constexpr double MAX_ACCEPTING_SECONDS = 0.003;  // in one step
// TCP's longest retransmission timeout. It doubles each time: after some seconds without a connection it would be
// longer than the timeout of either end. Linux before 6.15 doesn't know the option.
using LongestRepeat = asio::detail::socket_option::integer<IPPROTO_TCP, 44>;
constexpr int MAX_REPEAT_MS = 1000;
// The kernel's send buffer for a client that doesn't read. The rest waits in here, where it is counted: otherwise an
// attacker that sends pings and reads no reply would take up megabytes.
using MostUnsent = asio::detail::socket_option::integer<IPPROTO_TCP, TCP_NOTSENT_LOWAT>;
constexpr int MAX_UNSENT_BYTES = 256 << 10;
// The kernel's receive buffer, which could grow to 32 MB for a client that sends faster than it is read. The kernel
// doubles the number given.
constexpr int MAX_UNREAD_BYTES = 64 << 10;
constexpr double MAX_STOP_SECONDS = 0.1;
constexpr double PING_SECONDS = 1;
constexpr double WAY_IN_SECONDS = 5;  // from a client's connection until its hello
constexpr size_t MAX_ON_WAY = 256;    // connecting or closing, beside the slots
constexpr double AGAIN_AFTER_SECONDS = 0.25;

uint32_t Milliseconds() { return static_cast<uint32_t>(static_cast<uint64_t>(Seconds() * 1000)); }

DisconnectReason ReasonOf(const Error& error, bool connected) {
  const bool hungUp =
      error == asio::error::eof || error == asio::error::connection_reset || error == asio::error::broken_pipe;
  if (!connected && hungUp) return DisconnectReason::ConnectionRejected;  // so a server refuses an address
  if (error == asio::error::host_unreachable || error == asio::error::network_unreachable)
    return DisconnectReason::HostUnreachable;
  return connected ? DisconnectReason::RemoteConnectionClose : DisconnectReason::ConnectionFailed;
}

using Chunk = FrameReader::Chunk;

using Line = StreamConnection;
using LinePtr = std::shared_ptr<Line>;

class StreamTransport final : public SteppedTransport {
 public:
  StreamTransport(StreamKind kind, const TransportOptions& options) : options_(options), kind_(kind) {}
  ~StreamTransport() override { Stop(); }

  bool StartServer(uint16_t port, int connectionLimit) override {
    Stop();
    makeStream_ = kind_(options_.tls, true);
    if (!makeStream_) return false;
    context_ = std::make_unique<asio::io_context>(1);
    listener_ = std::make_unique<TcpListener>(*context_);
    if (!listener_->Open(port, options_.onlyFrom)) {
      Stop();
      return false;
    }
    // Each connection takes one of the process's file descriptors. Enough must be left for saving, and for another
    // server in this process.
    const size_t files = MostOpenFiles();
    slots_ = ConnectionSlots(options_, static_cast<int>(std::min(static_cast<size_t>(connectionLimit), files / 4)));
    openingSlots_ = slots_;
    openingSlots_.count = static_cast<int>(std::min(MAX_ON_WAY, files / 8));
    if (slots_.count < connectionLimit && listener_->IsOpenToAll())
      LogWarning("Network", Str("no more than ", slots_.count, " can be connected at once, not ", connectionLimit,
                                ": the system lets this program open only ", files, " files"));
    addresses_ = KeyedRateLimiter<uint64_t>(slots_.Asking());
    return true;
  }

  bool StartClient(const std::string& address, uint16_t port) override {
    Stop();
    makeStream_ = kind_(options_.tls, false);
    if (!makeStream_) return false;
    context_ = std::make_unique<asio::io_context>(1);
    host_ = address;
    serverPort_ = port;
    lookup_.Start(address);
    lookingUp_ = connecting_ = true;
    tried_ = underWay_ = 0;
    startedAt_ = connectsAt_ = now_ = clock_.Now();
    refusal_ = DisconnectReason::ConnectionFailed;
    return true;
  }

  void Stop() override {
    if (context_) {
      for (const LinePtr& line : lines_)
        if (line->stage == Line::Stage::Open) line->SendFarewell(DisconnectReason::RemoteConnectionClose, {});
      stopping_ = true;
      Flush();
      Work(MAX_STOP_SECONDS);  // the kernel takes what fits its buffer, and sends it after this process has ended
      stopping_ = false;
    }
    lines_.clear();
    open_.clear();
    listener_.reset();
    context_.reset();
    events_.Clear();
    endedHere_.clear();
    lookingUp_ = connecting_ = false;
  }

  uint16_t Port() const override { return listener_ ? listener_->Port() : 0; }

  void Gather(bool newRound) override {
    for (const TransportEvent& event : endedHere_) events_.Push(event);
    endedHere_.clear();
    if (!context_) return;
    now_ = clock_.Now();
    if (connecting_) GoOnConnecting();
    if (listener_) Accept();
    HearNewcomers();
    for (size_t i = 0; newRound && i < lines_.size(); ++i)
      if (!IsInHandshake(*lines_[i]))
        lines_[i]->stream->Tcp().BeginRound(lines_[i]->isAdmitted ? ROUND_BYTES : UNAUTHENTICATED_ROUND_BYTES);
    isBehind_ = !Work(MAX_STEP_SECONDS);
    for (size_t i = 0; i < lines_.size(); ++i) LookAtClock(*lines_[i]);
    std::erase_if(lines_, [](const LinePtr& line) { return line->closed; });
  }

  bool Next(TransportEvent& event) override { return events_.Next(event, counters_); }

  bool Send(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    assert(channel >= 0 && channel < CHANNELS);
    const auto found = open_.find(connection);
    if (found == open_.end()) return false;
    Line& line = *found->second;
    const auto answer = line.budget.Ask(options_, delivery, bytes.size(), line.WaitingBytes(), now_);
    if (answer == SendBudget::Answer::GiveUp) End(line, DisconnectReason::Timeout);
    if (answer != SendBudget::Answer::Send || !Carry(connection, channel, delivery, bytes)) {
      ++counters_.refused;
      return false;
    }
    ++counters_.sentPackets;
    counters_.sentBytes += bytes.size();
    return true;
  }

  bool Carry(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    const auto found = open_.find(connection);
    if (found == open_.end() || (!IsReliable(delivery) && found->second->IsBehind())) return false;
    found->second->Write(static_cast<uint8_t>(channel), bytes);
    return true;
  }

  size_t WaitingBytes(ConnectionId connection) const override {
    const auto found = open_.find(connection);
    return found == open_.end() ? 0 : found->second->WaitingBytes();
  }

  void GiveUp(ConnectionId connection, DisconnectReason reason) override {
    if (const auto found = open_.find(connection); found != open_.end()) End(*found->second, reason);
  }

  void Admit(ConnectionId connection) override {
    const auto found = open_.find(connection);
    if (found != open_.end()) found->second->isAdmitted = found->second->budget.isAdmitted = true;
  }

  void Flush() override {
    for (const LinePtr& line : lines_)
      if (!line->writing && !line->waiting.empty() && line->stage != Line::Stage::Handshake) SendWaiting(line);
  }

  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) override {
    const auto found = open_.find(connection);
    if (found == open_.end()) {
      if (connection == SERVER_CONNECTION && connecting_) FailConnecting(reason);
      return;
    }
    Line& line = *found->second;
    line.SendFarewell(reason, data);
    line.stage = Line::Stage::Leaving;
    line.heardAt = now_;
    Forget(line, reason);
  }

  int RoundTripMs(ConnectionId connection) const override {
    const auto found = open_.find(connection);
    return found == open_.end() ? 0 : found->second->roundTripMs;
  }

 private:
  // Handles all connections in short turns. False: there is more to do.
  bool Work(double seconds) {
    const double until = Seconds() + seconds;
    context_->restart();
    while (context_->poll_one() > 0)
      if (Seconds() >= until) return false;
    return true;
  }

  // ---------------------------------------------------------------- accepting connections
  // Accepts all waiting connections. The kernel's backlog is short, and an attacker that connects and disconnects all
  // the time would fill it.
  void Accept() {
    for (const double until = WorkedSeconds() + MAX_ACCEPTING_SECONDS; WorkedSeconds() < until;) {
      Error error;
      tcp::socket socket = listener_->acceptor.accept(error);
      if (error) return;  // none waits, or no file descriptor is free: again at the next Step
      Receive(std::move(socket));
    }
  }

  void Receive(tcp::socket socket) {
    Error gone;
    const asio::ip::address address = socket.remote_endpoint(gone).address();
    const uint64_t network = NetworkOf(address);
    if (gone || !listener_->MayConnect(address) || !addresses_.Of(network, now_).TakeOne(now_)) {
      ++counters_.refused;
      return;
    }
    if (Line* toClose = FindSlot(openingSlots_, network, false).toClose) toClose->Close();
    AddLine(std::move(socket), network, {});
  }

  bool IsInHandshake(const Line& line) const { return listener_ && line.stage == Line::Stage::Handshake; }
  // Serves the handshakes of new connections, a few at a time. A TLS key exchange takes milliseconds, and hundreds at
  // once would stall players. Addresses take turns, or a few attackers that connect all the time would make other
  // clients time out.
  void HearNewcomers() {
    const size_t atATime = isBehind_ ? 1 : 4;
    std::vector<Line*> speaking;
    for (const LinePtr& line : lines_)
      if (IsInHandshake(*line) && line->stream->Tcp().HasToWait()) speaking.push_back(line.get());
    turnsSweeper_.Sweep(turns_, [&](const auto& each) { return now_ - each.second > WAY_IN_SECONDS; });
    std::ranges::sort(speaking, {}, [&](const Line* line) { return std::pair(turns_[line->network], line->heardAt); });
    speaking.resize(std::min(speaking.size(), atATime));
    for (Line* line : speaking) {
      line->heardAt = turns_[line->network] = now_;
      line->stream->Tcp().BeginRound(0);  // for what has come; then it waits again
    }
  }

  // A slot among the open connections, or among those that are connecting or closing.
  SlotSearch<Line> FindSlot(const ConnectionSlots& slots, uint64_t network, bool isOpen) {
    std::vector<UsedSlot<Line>> taken;
    for (const LinePtr& line : lines_)
      if (!line->closed && (line->stage == Line::Stage::Open) == isOpen)
        taken.push_back({line.get(), line->network, line->since, isOpen && line->isAdmitted});
    return slots.Find(taken, network);
  }

  // ---------------------------------------------------------------- connecting, at a client
  void GoOnConnecting() {
    if (now_ - startedAt_ >= options_.timeoutMs / 1000.0) return FailConnecting(refusal_);
    if (!lookingUp_ || !lookup_.Done() || now_ < connectsAt_) return;
    const std::vector<std::string>& addresses = lookup_.Addresses();
    if (addresses.empty()) return FailConnecting(DisconnectReason::HostUnreachable);  // unknown host name
    // One may be unreachable without an error, as IPv6 often is: the next is tried meanwhile.
    const auto socket = std::make_shared<tcp::socket>(*context_);
    const tcp::endpoint endpoint(asio::ip::make_address(addresses[tried_++]), serverPort_);
    lookingUp_ = tried_ < addresses.size();
    connectsAt_ = now_ + AGAIN_AFTER_SECONDS;
    ++underWay_;
    socket->async_connect(endpoint, [this, socket](const Error& error) {
      --underWay_;
      if (stopping_ || !connecting_ || !lines_.empty()) return;
      if (!error) lookingUp_ = false, AddLine(std::move(*socket), 0, host_);
      else if (ReasonOf(error, false) == DisconnectReason::ConnectionRejected) AskAgain();
      else if (lookingUp_ || underWay_ > 0) return;
      else if (refusal_ == DisconnectReason::ConnectionRejected) AskAgain();  // at an address where a server was
      else FailConnecting(ReasonOf(error, false));
    });
  }

  // The server has closed the connection without a reason: too many connect at once, perhaps from our own network.
  void AskAgain() {
    refusal_ = DisconnectReason::ConnectionRejected;
    connectsAt_ = now_ + AGAIN_AFTER_SECONDS;
    lookingUp_ = true;                     // which is done already
    tried_ %= lookup_.Addresses().size();  // the next one, if there is one
  }

  void FailConnecting(DisconnectReason reason) {
    connecting_ = lookingUp_ = false;
    for (const LinePtr& line : lines_) line->Close();
    endedHere_.push_back(
        {.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = SERVER_CONNECTION});
  }

  // ---------------------------------------------------------------- opening and closing
  void AddLine(tcp::socket socket, uint64_t network, const std::string& host) {
    Error ignored;
    socket.set_option(tcp::no_delay(true), ignored);
    socket.set_option(LongestRepeat(MAX_REPEAT_MS), ignored);
    if (listener_ && listener_->IsOpenToAll()) {
      socket.set_option(MostUnsent(MAX_UNSENT_BYTES), ignored);
      socket.set_option(tcp::socket::receive_buffer_size(MAX_UNREAD_BYTES), ignored);
    }
    // When the socket is closed, the kernel drops what the peer hasn't acknowledged. It would keep that for minutes.
    if (listener_) socket.set_option(tcp::socket::linger(true, 0), ignored);
    const auto line = std::make_shared<Line>();
    line->network = network;
    line->isAdmitted = line->budget.isAdmitted = listener_ == nullptr;
    line->stream = makeStream_(std::move(socket));
    line->since = line->heardAt = now_;
    lines_.push_back(line);
    if (listener_) line->stream->Tcp().Spend(UNAUTHENTICATED_ROUND_BYTES);  // it waits for its turn in the handshakes
    line->stream->Handshake(listener_ != nullptr, host, [this, line](const Error& error, size_t) {
      if (stopping_ || line->closed) return;
      if (error) return Lose(*line, error);
      line->stage = Line::Stage::Hello;
      line->stream->Tcp().BeginRound(UNAUTHENTICATED_ROUND_BYTES);
      if (!listener_) {
        line->Write(HELLO, HELLO_BYTES);
        SendWaiting(line);
      }
      Read(line);
    });
  }

  void Open(Line& line) {
    line.stage = Line::Stage::Open;
    line.since = now_;
    line.id = listener_ ? nextId_++ : SERVER_CONNECTION;
    line.pingedAt = 0;
    connecting_ = false;
    open_[line.id] = &line;
    const Chunk address = listener_ ? std::make_shared<std::vector<uint8_t>>(AddressBytes(line.network)) : nullptr;
    events_.Push({.kind = TransportEvent::Kind::Connected,
                  .connection = line.id,
                  .bytes = address ? std::span(*address) : std::span<const uint8_t>()},
                 address);
  }

  void LookAtClock(Line& line) {
    if (line.closed) return;
    const bool isLate = listener_ && line.stage < Line::Stage::Open && now_ - line.since > WAY_IN_SECONDS;
    if (isLate || now_ - line.heardAt > options_.timeoutMs / 1000.0) {
      if (line.stage == Line::Stage::Open) End(line, DisconnectReason::Timeout);
      else line.Close();
    } else if (line.stage == Line::Stage::Open &&
               now_ - line.pingedAt >= std::min(PING_SECONDS, options_.timeoutMs / 4000.0)) {
      line.pingedAt = now_;
      const uint32_t time = Milliseconds();
      uint8_t bytes[sizeof time];
      std::memcpy(bytes, &time, sizeof time);
      line.Write(PING, bytes);
    }
  }

  // The peer is gone, or breaks the protocol.
  void Lose(Line& line, const Error& error) {
    const DisconnectReason reason = ReasonOf(error, line.stage == Line::Stage::Open);
    if (!connecting_ || reason != DisconnectReason::ConnectionRejected) return Lose(line, reason, {}, nullptr);
    line.Close();
    AskAgain();
  }
  void Lose(Line& line, DisconnectReason reason, std::span<const uint8_t> data, Chunk chunk) {
    const bool told = line.stage == Line::Stage::Open;
    if (!told && connecting_) FailConnecting(reason);
    if (told) {
      events_.Push({.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = line.id, .bytes = data},
                   std::move(chunk));
      open_.erase(line.id);
    }
    line.Close();
  }

  // Closes an open connection at once.
  void End(Line& line, DisconnectReason reason) {
    line.Close();
    Forget(line, reason);
  }

  void Forget(Line& line, DisconnectReason reason) {
    events_.Forget(line.id);
    endedHere_.push_back({.kind = TransportEvent::Kind::Disconnected, .reason = reason, .connection = line.id});
    open_.erase(line.id);
  }

  // ---------------------------------------------------------------- reading
  void Read(const LinePtr& line) {
    if (line->closed) return;
    line->stream->ReadSome(asio::buffer(line->buffer), [this, line](const Error& error, size_t size) {
      if (stopping_ || line->closed) return;
      if (error) return Lose(*line, error);
      line->heardAt = line->stage == Line::Stage::Leaving ? line->heardAt : now_;
      line->stream->Tcp().Spend(size);
      if (line->stage != Line::Stage::Leaving) {
        line->frames.Add(std::span(line->buffer).first(size));
        TakeFrames(*line);
      }
      Read(line);
    });
  }

  void TakeFrames(Line& line) {
    const size_t longestMessage =
        line.isAdmitted ? options_.maxMessageBytes : std::min(UNAUTHENTICATED_MESSAGE_BYTES, options_.maxMessageBytes);
    const size_t longest = 1 + (listener_ && line.stage != Line::Stage::Open ? sizeof HELLO_BYTES : longestMessage);
    bool sense = true;
    const bool framed =
        line.frames.Take(longest, [&](uint8_t kind, std::span<const uint8_t> bytes, const Chunk& chunk) {
          line.stream->Tcp().Spend(FRAME_COST);
          sense = TakeFrame(line, kind, bytes, chunk);
          return sense && !line.closed && line.stage != Line::Stage::Leaving;
        });
    if (!framed || !sense) Lose(line, DisconnectReason::InvalidProtocol, {}, nullptr);
  }

  // False: the peer speaks another protocol.
  bool TakeFrame(Line& line, uint8_t kind, std::span<const uint8_t> bytes, const Chunk& chunk) {
    if (line.stage == Line::Stage::Hello)
      return listener_ ? TakeHello(line, kind, bytes) : TakeWelcome(line, kind, bytes);
    if (kind < CHANNELS) {
      events_.Push({.kind = TransportEvent::Kind::Data, .channel = kind, .connection = line.id, .bytes = bytes}, chunk);
      return true;
    }
    if (kind == FAREWELL && IsReason(bytes)) {
      Lose(line, static_cast<DisconnectReason>(bytes[0]), bytes.subspan(1), chunk);
      return true;
    }
    uint32_t sentAt;
    if (bytes.size() != sizeof sentAt) return false;
    if (kind == PING) {
      if (line.WaitingBytes() < UNHEARD_BYTES) line.Write(PONG, bytes);
      return true;
    }
    std::memcpy(&sentAt, bytes.data(), sizeof sentAt);
    line.roundTripMs = static_cast<int>(std::min(Milliseconds() - sentAt, static_cast<uint32_t>(options_.timeoutMs)));
    return kind == PONG;
  }

  bool TakeHello(Line& line, uint8_t kind, std::span<const uint8_t> bytes) {
    if (kind != HELLO || bytes.size() != sizeof HELLO_BYTES) return false;
    if (!std::ranges::equal(bytes, HELLO_BYTES)) return Refuse(line, DisconnectReason::InvalidProtocol);
    const auto [isFree, toClose] = FindSlot(slots_, line.network, true);
    if (!isFree) return Refuse(line, DisconnectReason::ConnectionRejected);
    if (toClose) End(*toClose, DisconnectReason::ConnectionRejected);
    line.Write(WELCOME, {});
    Open(line);
    return true;
  }

  bool Refuse(Line& line, DisconnectReason reason) {
    ++counters_.refused;
    line.SendFarewell(reason, {});
    line.stage = Line::Stage::Leaving;
    return true;
  }

  bool TakeWelcome(Line& line, uint8_t kind, std::span<const uint8_t> bytes) {
    if (kind == WELCOME) Open(line);
    else if (kind == FAREWELL && IsReason(bytes)) Lose(line, static_cast<DisconnectReason>(bytes[0]), {}, nullptr);
    else return false;
    return true;
  }

  static bool IsReason(std::span<const uint8_t> bytes) {
    return !bytes.empty() && bytes[0] <= static_cast<uint8_t>(DisconnectReason::PeerToPeerConnection);
  }

  // ---------------------------------------------------------------- writing
  void SendWaiting(const LinePtr& line) {
    if (line->closed) return;
    line->writing = true;
    line->leaving.swap(line->waiting);
    line->stream->WriteAll(asio::buffer(line->leaving), [this, line](const Error& error, size_t) {
      // A failed write doesn't close the connection yet: the peer's disconnect message may still wait to be read.
      if (error) return;
      line->writing = false;
      line->leaving.clear();
      if (line->leaving.capacity() > KEPT_BUFFER_BYTES) line->leaving.shrink_to_fit();
      if (line->closed) return;
      if (!line->waiting.empty()) return SendWaiting(line);
      if (line->stage != Line::Stage::Leaving) return;
      Error ignored;  // the peer closes once it has read our disconnect message
      line->stream->Tcp().shutdown(tcp::socket::shutdown_send, ignored);
    });
  }

  TransportOptions options_;
  StreamKind kind_;
  KeyedRateLimiter<uint64_t> addresses_{{0, 0}};  // connection attempts by address
  StreamMaker makeStream_;
  std::unique_ptr<asio::io_context> context_;
  std::unique_ptr<TcpListener> listener_;  // a server's
  std::vector<LinePtr> lines_;             // all, also those that are connecting or closing
  std::unordered_map<ConnectionId, Line*> open_;
  ConnectionId nextId_ = 1;
  EventQueue<Chunk> events_;
  std::vector<TransportEvent> endedHere_;  // reported at the next Step
  ListeningClock clock_;
  double now_ = 0;
  ConnectionSlots slots_, openingSlots_;
  std::unordered_map<uint64_t, double> turns_;  // when a handshake of each address was served last
  Sweeper turnsSweeper_{1000};
  bool stopping_ = false, isBehind_ = false;

  // a client's connection attempt
  DnsLookup lookup_;
  std::string host_;
  uint16_t serverPort_ = 0;
  double startedAt_ = 0, connectsAt_ = 0;
  size_t tried_ = 0, underWay_ = 0;                                // of its addresses
  DisconnectReason refusal_ = DisconnectReason::ConnectionFailed;  // the reason reported after the timeout
  bool lookingUp_ = false, connecting_ = false;
};

}  // namespace

std::unique_ptr<Transport> MakeStreamTransport(StreamKind kind, const TransportOptions& options) {
  return Driven(std::make_unique<StreamTransport>(kind, options), options);
}

}  // namespace engine
