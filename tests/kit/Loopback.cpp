#include "tests/kit/Loopback.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <unordered_map>
#include <vector>

#include "engine/base/Random.h"
#include "engine/net/transports/SendBudget.h"

namespace engine {

class LoopbackTransport;

struct LoopbackNetwork::State {
  explicit State(uint64_t seed) : random(seed) {}
  bool Draw(float share) { return share > 0 && random.Value() < share; }

  double now = 0;
  LoopbackLine line;
  Random random;
  std::unordered_map<uint16_t, LoopbackTransport*> servers;  // by port
};

namespace {

constexpr double REORDER_SECONDS = 0.05;
constexpr double FIRST_RESEND_SECONDS = 0.05;  // beyond the round trip, for the first resends;
constexpr int FIRST_TIMES = 3;
constexpr double MAX_RESEND_SECONDS = 1;  // then it doubles with each loss, up to this, as over UDP
constexpr size_t KEPT_BUFFER_BYTES = 64 * 1024;
constexpr uint16_t FIRST_FREE_PORT = 49152;

// What one transport has on its way to it.
struct Parcel {
  enum class Kind : uint8_t {
    Connect,  // a client asks a server
    Accept,   // the server's yes
    Data,
    Close,      // the connection ends, with reason and extra data
    GiveUp,     // the client's attempt to connect has timed out
    EndedHere,  // Disconnect was called on this side
  };
  Kind kind = Kind::Data;
  Delivery delivery = Delivery::ReliableOrdered;
  DisconnectReason reason = DisconnectReason::ConnectionFailed;
  uint8_t channel = 0;
  ConnectionId to = NO_CONNECTION;  // the receiver's id of the connection
  uint64_t sequence = 0;            // of sequenced messages
  std::vector<uint8_t> bytes;
};

// Parcels in the order of their arrival. Their memory is used again, so sending costs no allocation.
class Inbox {
 public:
  Parcel& Push(double due) {
    uint32_t slot;
    if (free_.empty()) {
      slot = static_cast<uint32_t>(slots_.size());
      slots_.push_back(std::make_unique<Parcel>());
    } else {
      slot = free_.back();
      free_.pop_back();
    }
    order_.push_back({due, pushed_++, slot});
    std::push_heap(order_.begin(), order_.end());
    return *slots_[slot];
  }
  // The next one that is due; it stays valid until the next call. None: nullptr.
  Parcel* Pop(double now) {
    Release();
    if (order_.empty() || order_.front().due > now) return nullptr;
    std::pop_heap(order_.begin(), order_.end());
    taken_ = static_cast<int64_t>(order_.back().slot);
    order_.pop_back();
    return slots_[static_cast<size_t>(taken_)].get();
  }
  void Clear() {  // the one taken stays valid
    for (const Entry& entry : order_) free_.push_back(entry.slot);
    order_.clear();
  }

 private:
  struct Entry {
    double due;
    uint64_t order;
    uint32_t slot;
    bool operator<(const Entry& other) const { return due != other.due ? due > other.due : order > other.order; }
  };
  void Release() {
    if (taken_ < 0) return;
    auto& bytes = slots_[static_cast<size_t>(taken_)]->bytes;
    if (bytes.capacity() > KEPT_BUFFER_BYTES) bytes = {};
    free_.push_back(static_cast<uint32_t>(taken_));
    taken_ = -1;
  }

  std::vector<Entry> order_;
  std::vector<std::unique_ptr<Parcel>> slots_;
  std::vector<uint32_t> free_;
  uint64_t pushed_ = 0;
  int64_t taken_ = -1;
};

// One end of a connection. Both ends exist from the client's start on, and know each other until one is gone.
struct End {
  LoopbackTransport* owner = nullptr;
  ConnectionId id = NO_CONNECTION;
  End* other = nullptr;
  bool open = false;
  bool failing = false;     // a reliable message timed out: the connection is about to end
  size_t waitingBytes = 0;  // in the owner's inbox
  SendBudget budget;
  // When things sent from here arrive: the last ordered message of each channel, the latest of all, and the Accept,
  // which nothing reliable overtakes.
  std::array<double, CHANNELS> orderedUntil{};
  double allUntil = 0, openedAt = 0;
  std::array<uint64_t, CHANNELS> sent{}, received{};  // sequenced messages
};

}  // namespace

class LoopbackTransport final : public Transport {
 public:
  LoopbackTransport(std::shared_ptr<LoopbackNetwork::State> network, const TransportOptions& options)
      : network_(std::move(network)), options_(options) {}
  ~LoopbackTransport() override { Stop(); }

  bool StartServer(uint16_t port, int connectionLimit) override {
    Stop();
    if (port == 0)
      for (port = FIRST_FREE_PORT; network_->servers.contains(port);) ++port;
    if (!network_->servers.emplace(port, this).second) return false;
    port_ = port;
    connectionLimit_ = connectionLimit;
    return true;
  }

  bool StartClient(const std::string& address, uint16_t port) override {
    Stop();
    End& end = AddEnd(SERVER_CONNECTION);
    const auto found = network_->servers.find(port);
    if (found == network_->servers.end()) {
      PushClose(end, WayThere() + WayThere(), DisconnectReason::ConnectionFailed, {});
      return true;
    }
    LoopbackTransport& server = *found->second;
    End& there = server.AddEnd(server.nextId_++);
    end.other = &there;
    there.other = &end;
    if (Parcel* connect = PushReliable(end, Parcel::Kind::Connect, WayThere())) {
      connect->to = there.id;
      connect->bytes.assign(address.begin(), address.end());  // the called address is seen as the client's
    }
    Parcel& alarm = inbox_.Push(network_->now + options_.timeoutMs / 1000.0);
    alarm.kind = Parcel::Kind::GiveUp;
    alarm.to = end.id;
    alarm.reason = DisconnectReason::ConnectionFailed;
    return true;
  }

  void Stop() override {
    for (auto& [id, end] : ends_) Leave(end, DisconnectReason::RemoteConnectionClose, {});
    ends_.clear();
    openCount_ = 0;
    inbox_.Clear();
    endedHere_.clear();
    if (port_ != 0) network_->servers.erase(port_);
    port_ = 0;
    until_ = -1;
  }

  uint16_t Port() const override { return port_; }

  void Step() override {
    until_ = network_->now;
    for (Parcel& ended : endedHere_) inbox_.Push(until_) = std::move(ended);
    endedHere_.clear();
  }

  bool Next(TransportEvent& event) override {
    while (Parcel* parcel = inbox_.Pop(until_))
      if (Open(*parcel, event)) return true;
    return false;
  }

  bool Send(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    assert(channel >= 0 && channel < CHANNELS);
    const auto found = ends_.find(connection);
    if (found == ends_.end() || !found->second.open) return false;
    End& end = found->second;
    End* there = end.other;
    if (!there || end.failing) return true;  // the other end is gone; this one learns it soon
    const auto answer = end.budget.Ask(options_, delivery, bytes.size(), there->waitingBytes, network_->now);
    if (answer != SendBudget::Answer::Send) {
      ++counters_.refused;
      if (answer == SendBudget::Answer::GiveUp) Disconnect(connection, {}, DisconnectReason::Timeout);
      return false;
    }
    ++counters_.sentPackets;
    counters_.sentBytes += bytes.size();

    const size_t lane = static_cast<size_t>(channel);
    double way = WayThere();
    if (IsReliable(delivery)) {
      Parcel* parcel = PushReliable(end, Parcel::Kind::Data, way,
                                    delivery == Delivery::ReliableOrdered ? &end.orderedUntil[lane] : nullptr);
      if (parcel) Fill(*parcel, *there, lane, delivery, bytes, 0);
      return true;
    }
    const uint64_t sequence = ++end.sent[lane];
    if (network_->Draw(network_->line.loss)) return true;
    if (network_->Draw(network_->line.reorder)) way += REORDER_SECONDS;
    Fill(there->owner->inbox_.Push(network_->now + way), *there, lane, delivery, bytes, sequence);
    if (network_->Draw(network_->line.duplicate))
      Fill(there->owner->inbox_.Push(network_->now + WayThere()), *there, lane, delivery, bytes, sequence);
    return true;
  }

  void Flush() override {}

  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) override {
    const auto found = ends_.find(connection);
    if (found == ends_.end()) return;
    Leave(found->second, reason, data);
    Erase(found->second);
    Parcel& ended = endedHere_.emplace_back();
    ended.kind = Parcel::Kind::EndedHere;
    ended.to = connection;
    ended.reason = reason;
  }

  int RoundTripMs(ConnectionId connection) const override {
    const LoopbackLine& line = network_->line;
    return ends_.contains(connection) ? 2 * line.delayMs + line.jitterMs : 0;
  }
  size_t WaitingBytes(ConnectionId connection) const override {
    const auto found = ends_.find(connection);
    return found == ends_.end() || !found->second.other ? 0 : found->second.other->waitingBytes;
  }

 private:
  End& AddEnd(ConnectionId id) {
    End& end = ends_[id];
    end.owner = this;
    end.id = id;
    return end;
  }

  void Erase(End& end) {
    if (end.other) end.other->other = nullptr;
    openCount_ -= end.open;
    ends_.erase(end.id);
  }

  double WayThere() {
    const LoopbackLine& line = network_->line;
    return (line.delayMs + (line.jitterMs > 0 ? line.jitterMs * network_->random.Value() : 0)) / 1000.0;
  }

  // Puts a parcel into the other end's inbox that must arrive: each loss delays it by a resend. If that takes longer
  // than the timeout, both ends learn that the connection is gone, and the result is nullptr.
  Parcel* PushReliable(End& end, Parcel::Kind kind, double way, double* orderedUntil = nullptr) {
    const double timeout = options_.timeoutMs / 1000.0;
    double resend = way + way + FIRST_RESEND_SECONDS;
    const double longest = std::max(MAX_RESEND_SECONDS, resend);
    for (int lost = 1; way <= timeout && network_->Draw(network_->line.loss); ++lost) {
      way += resend;
      if (lost >= FIRST_TIMES) resend = std::min(resend * 2, longest);
    }
    if (way > timeout) {
      end.failing = end.other->failing = true;
      PushClose(end, timeout, DisconnectReason::Timeout, {});
      PushClose(*end.other, timeout, DisconnectReason::Timeout, {});
      return nullptr;
    }
    double due = std::max(network_->now + way, end.openedAt);
    if (orderedUntil) due = *orderedUntil = std::max(due, *orderedUntil);
    end.allUntil = std::max(end.allUntil, due);
    Parcel& parcel = end.other->owner->inbox_.Push(due);
    parcel.kind = kind;
    parcel.to = end.other->id;
    return &parcel;
  }

  static void PushClose(End& end, double way, DisconnectReason reason, std::span<const uint8_t> data) {
    Parcel& parcel = end.owner->inbox_.Push(end.owner->network_->now + way);
    parcel.kind = Parcel::Kind::Close;
    parcel.to = end.id;
    parcel.reason = reason;
    parcel.bytes.assign(data.begin(), data.end());
  }

  // Tells the other end that this one is gone, after all that was sent reliably before.
  void Leave(End& end, DisconnectReason reason, std::span<const uint8_t> data) {
    if (!end.other) return;
    const double way = std::max(WayThere(), end.allUntil - network_->now);
    PushClose(*end.other, way, reason, data);
    end.other->other = nullptr;
    end.other = nullptr;
  }

  static void Fill(Parcel& parcel, End& there, size_t lane, Delivery delivery, std::span<const uint8_t> bytes,
                   uint64_t sequence) {
    parcel.kind = Parcel::Kind::Data;
    parcel.to = there.id;
    parcel.channel = static_cast<uint8_t>(lane);
    parcel.delivery = delivery;
    parcel.sequence = sequence;
    parcel.bytes.assign(bytes.begin(), bytes.end());
    there.waitingBytes += bytes.size();
  }

  // Handles a parcel that is due. True: `event` tells the caller about it.
  bool Open(Parcel& parcel, TransportEvent& event) {
    event = {.kind = TransportEvent::Kind::Disconnected, .reason = parcel.reason, .connection = parcel.to};
    const auto found = ends_.find(parcel.to);
    if (found == ends_.end()) return parcel.kind == Parcel::Kind::EndedHere;
    End& end = found->second;
    switch (parcel.kind) {
      case Parcel::Kind::Connect:
        event.bytes = parcel.bytes;
        return LetIn(end, event);
      case Parcel::Kind::Accept:
        end.open = true;
        ++openCount_;
        event.kind = TransportEvent::Kind::Connected;
        return true;
      case Parcel::Kind::Data:
        return Receive(end, parcel, event);
      case Parcel::Kind::GiveUp:
        if (end.open) return false;
        Leave(end, DisconnectReason::RemoteConnectionClose, {});
        break;
      case Parcel::Kind::Close:
      case Parcel::Kind::EndedHere:
        event.bytes = parcel.bytes;
        break;
    }
    const bool told = end.open || end.id == SERVER_CONNECTION;  // a server never hears of clients that failed to join
    if (!end.open && parcel.reason != DisconnectReason::ConnectionRejected)
      event.reason = DisconnectReason::ConnectionFailed;
    Erase(end);
    return told;
  }

  bool LetIn(End& end, TransportEvent& event) {
    if (openCount_ >= connectionLimit_) {
      ++counters_.refused;
      Leave(end, DisconnectReason::ConnectionRejected, {});
      Erase(end);
      return false;
    }
    if (end.other && PushReliable(end, Parcel::Kind::Accept, WayThere())) end.openedAt = end.allUntil;
    end.open = true;
    ++openCount_;
    event.kind = TransportEvent::Kind::Connected;
    return true;
  }

  bool Receive(End& end, const Parcel& parcel, TransportEvent& event) {
    end.waitingBytes -= parcel.bytes.size();
    if (!end.open) return false;
    if (parcel.delivery == Delivery::Sequenced) {
      if (parcel.sequence <= end.received[parcel.channel]) return false;
      end.received[parcel.channel] = parcel.sequence;
    }
    event.kind = TransportEvent::Kind::Data;
    event.channel = parcel.channel;
    event.bytes = parcel.bytes;
    ++counters_.receivedPackets;
    counters_.receivedBytes += parcel.bytes.size();
    return true;
  }

  std::shared_ptr<LoopbackNetwork::State> network_;
  TransportOptions options_;
  std::unordered_map<ConnectionId, End> ends_;
  ConnectionId nextId_ = 1;
  Inbox inbox_;
  std::vector<Parcel> endedHere_;  // connections closed on this side; the next Step reports them
  double until_ = 0;
  int connectionLimit_ = 0, openCount_ = 0;
  uint16_t port_ = 0;
};

LoopbackNetwork::LoopbackNetwork(uint64_t seed) : state_(std::make_shared<State>(seed)) {}
LoopbackNetwork::~LoopbackNetwork() = default;

std::unique_ptr<Transport> LoopbackNetwork::MakeTransport(const TransportOptions& options) {
  return std::make_unique<LoopbackTransport>(state_, options);
}

void LoopbackNetwork::SetLine(const LoopbackLine& line) { state_->line = line; }
void LoopbackNetwork::Advance(double seconds) { state_->now += seconds; }

}  // namespace engine
