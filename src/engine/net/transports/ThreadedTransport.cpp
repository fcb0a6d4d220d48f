// Drives a transport in a network thread. The game and that thread swap lists: received events for what is to be sent.
#include <cassert>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/net/transports/SendBudget.h"
#include "engine/net/transports/SteppedTransport.h"

namespace engine {
namespace {

constexpr auto MAX_REST = std::chrono::milliseconds(2);  // until the sockets are polled again
constexpr size_t KEPT_BYTES = 1 << 20;                   // of a list's memory, whatever it is used for

template <class Item>  // has a size, and so many bytes in the same order
struct List {
  std::vector<Item> items;
  std::vector<uint8_t> bytes;

  void Add(const Item& item, std::span<const uint8_t> its) {
    items.push_back(item);
    bytes.insert(bytes.end(), its.begin(), its.end());
  }
  // Keeps its memory for the next round, but not for long after a peak.
  void Clear() {
    if (bytes.capacity() > KEPT_BYTES && !items.empty() && bytes.size() < bytes.capacity() / 4) *this = {};
    items.clear();
    bytes.clear();
  }
  void MoveTo(List& other) {
    if (other.items.empty()) return std::swap(*this, other);
    other.items.insert(other.items.end(), items.begin(), items.end());
    other.bytes.insert(other.bytes.end(), bytes.begin(), bytes.end());
    Clear();
  }
};

struct Order {  // from the game
  enum class Kind : uint8_t { Send, Admit, Disconnect, GiveUp } kind;
  Delivery delivery = {};
  DisconnectReason reason = {};
  int channel = 0;
  ConnectionId connection = NO_CONNECTION;
  size_t size = 0;
};

struct Arrival {  // for the game
  TransportEvent event;
  size_t size;
};

struct Report {  // the state of a connection, once a round
  ConnectionId connection;
  int roundTripMs;
  uint64_t carried;  // bytes of reliable messages from the first on
  size_t waiting;    // of these
};

class ThreadedTransport final : public Transport {
 public:
  ThreadedTransport(std::unique_ptr<SteppedTransport> inner, const TransportOptions& options)
      : options_(options), inner_(std::move(inner)) {}
  ~ThreadedTransport() override { Stop(); }

  bool StartServer(uint16_t port, int connectionLimit) override {
    Stop();
    return Begin(inner_->StartServer(port, connectionLimit), true);
  }
  bool StartClient(const std::string& address, uint16_t port) override {
    Stop();
    return Begin(inner_->StartClient(address, port), false);
  }

  void Stop() override {
    if (!thread_.joinable()) return;
    Flush();
    {
      const std::lock_guard lock(mutex_);
      stopping_ = true;
    }
    wake_.notify_one();
    thread_.join();
    inner_->Stop();
    lines_.clear();
    orders_.Clear();
    given_.Clear();
    arriving_.Clear();
    newReports_.clear();
    newRound_ = false;
    arrived_.items.clear();  // the bytes of the event taken last stay until the next Step
    taken_ = 0;
    port_ = 0;
  }

  uint16_t Port() const override { return port_; }

  void Step() override {
    now_ = Seconds();
    if (taken_ == arrived_.items.size()) {
      arrived_.Clear();
      taken_ = takenBytes_ = 0;
    }
    {
      const std::lock_guard lock(mutex_);
      arriving_.MoveTo(arrived_);
      std::swap(reports_, newReports_);
      newReports_.clear();
      counters_.refused = refusedHere_ + refusedThere_;
      newRound_ = true;
    }
    for (const Report& report : reports_)
      if (const auto found = lines_.find(report.connection); found != lines_.end()) found->second.report = report;
  }

  bool Next(TransportEvent& event) override {
    while (taken_ < arrived_.items.size()) {
      const Arrival& arrival = arrived_.items[taken_++];
      event = arrival.event;
      event.bytes = std::span(arrived_.bytes).subspan(takenBytes_, arrival.size);
      takenBytes_ += arrival.size;
      if (event.kind == TransportEvent::Kind::Connected) {
        lines_[event.connection].budget.isAdmitted = !isServer_;
      } else if (event.kind == TransportEvent::Kind::Disconnected) {
        lines_.erase(event.connection);
      } else {
        if (!lines_.contains(event.connection)) continue;  // closed on this side: its events are dropped
        ++counters_.receivedPackets;
        counters_.receivedBytes += event.bytes.size();
      }
      return true;
    }
    return false;
  }

  bool Send(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) override {
    assert(channel >= 0 && channel < CHANNELS);
    const auto found = lines_.find(connection);
    if (found == lines_.end()) return false;
    Line& line = found->second;
    const size_t waiting = IsReliable(delivery) ? line.WaitingBytes() : 0;
    const auto answer = line.budget.Ask(options_, delivery, bytes.size(), waiting, now_);
    if (answer != SendBudget::Answer::Send) {
      ++refusedHere_;
      if (answer == SendBudget::Answer::GiveUp)
        End({.kind = Order::Kind::GiveUp, .reason = DisconnectReason::Timeout, .connection = connection}, {});
      return false;
    }
    if (IsReliable(delivery)) line.sent += bytes.size();
    ++counters_.sentPackets;
    counters_.sentBytes += bytes.size();
    orders_.Add({.kind = Order::Kind::Send,
                 .delivery = delivery,
                 .channel = channel,
                 .connection = connection,
                 .size = bytes.size()},
                bytes);
    return true;
  }

  void Flush() override {
    if (orders_.items.empty()) return;
    {
      const std::lock_guard lock(mutex_);
      orders_.MoveTo(given_);
    }
    wake_.notify_one();
  }

  void Admit(ConnectionId connection) override {
    const auto found = lines_.find(connection);
    if (found == lines_.end()) return;
    found->second.budget.isAdmitted = true;
    orders_.Add({.kind = Order::Kind::Admit, .connection = connection}, {});
  }

  void Disconnect(ConnectionId connection, std::span<const uint8_t> data, DisconnectReason reason) override {
    const bool isOnWay = thread_.joinable() && !isServer_;  // or was: then the thread knows better
    if (lines_.contains(connection) || isOnWay)
      End({.kind = Order::Kind::Disconnect, .reason = reason, .connection = connection, .size = data.size()}, data);
  }

  int RoundTripMs(ConnectionId connection) const override {
    const auto found = lines_.find(connection);
    return found == lines_.end() ? 0 : found->second.report.roundTripMs;
  }
  size_t WaitingBytes(ConnectionId connection) const override {
    const auto found = lines_.find(connection);
    return found == lines_.end() ? 0 : found->second.WaitingBytes();
  }

 private:
  struct Line {
    SendBudget budget;
    uint64_t sent = 0;  // bytes of reliable messages
    Report report{};    // the last
    size_t WaitingBytes() const { return sent - report.carried + report.waiting; }
  };

  bool Begin(bool started, bool isServer) {
    if (!started) return false;
    isServer_ = isServer;
    port_ = inner_->Port();
    now_ = Seconds();
    stopping_ = false;
    thread_ = std::thread([this] { Run(); });
    return true;
  }

  void End(const Order& order, std::span<const uint8_t> data) {  // Disconnected follows from the thread
    orders_.Add(order, data);
    lines_.erase(order.connection);
  }

  // ---------------------------------------------------------------- in the network thread
  void Run() {
    List<Order> orders;
    List<Arrival> arrivals;
    std::unordered_map<ConnectionId, uint64_t> carried;  // of each open connection
    for (bool newRound = true, goesOn = true; goesOn;) {
      inner_->Gather(newRound);
      for (TransportEvent event; inner_->Next(event);) {
        if (event.kind == TransportEvent::Kind::Connected) carried[event.connection] = 0;
        if (event.kind == TransportEvent::Kind::Disconnected) carried.erase(event.connection);
        arrivals.Add({event, event.bytes.size()}, event.bytes);
      }
      std::vector<Report> reports;
      if (newRound)
        for (const auto& [id, bytes] : carried)
          reports.push_back({id, inner_->RoundTripMs(id), bytes, inner_->WaitingBytes(id)});
      {
        std::unique_lock lock(mutex_);
        arrivals.MoveTo(arriving_);
        if (newRound) newReports_ = std::move(reports);
        refusedThere_ = inner_->Counters().refused;
        wake_.wait_for(lock, MAX_REST, [&] { return stopping_ || !given_.items.empty(); });
        std::swap(orders, given_);
        newRound = std::exchange(newRound_, false);
        goesOn = !stopping_;
      }
      size_t at = 0;
      for (const Order& order : orders.items) {
        Carry(order, std::span(orders.bytes).subspan(at, order.size), carried);
        at += order.size;
      }
      orders.Clear();
      inner_->Flush();
    }
  }

  void Carry(const Order& order, std::span<const uint8_t> bytes, std::unordered_map<ConnectionId, uint64_t>& carried) {
    switch (order.kind) {
      case Order::Kind::Send:
        if (!inner_->Carry(order.connection, order.channel, order.delivery, bytes)) return;
        if (IsReliable(order.delivery)) carried[order.connection] += bytes.size();
        return;
      case Order::Kind::Admit:
        return inner_->Admit(order.connection);
      case Order::Kind::Disconnect:
        return inner_->Disconnect(order.connection, bytes, order.reason);
      case Order::Kind::GiveUp:
        return inner_->GiveUp(order.connection, order.reason);
    }
  }

  const TransportOptions options_;
  const std::unique_ptr<SteppedTransport> inner_;  // the thread's while it runs
  std::thread thread_;

  // the game's
  std::unordered_map<ConnectionId, Line> lines_;
  List<Order> orders_;
  List<Arrival> arrived_;
  size_t taken_ = 0, takenBytes_ = 0;
  std::vector<Report> reports_;
  uint64_t refusedHere_ = 0;
  double now_ = 0;
  uint16_t port_ = 0;
  bool isServer_ = false;

  // under the lock
  std::mutex mutex_;
  std::condition_variable wake_;
  List<Order> given_;
  List<Arrival> arriving_;
  std::vector<Report> newReports_;
  uint64_t refusedThere_ = 0;
  bool newRound_ = false, stopping_ = false;
};

}  // namespace

std::unique_ptr<Transport> Driven(std::unique_ptr<SteppedTransport> transport, const TransportOptions& options) {
  if (!options.ownThread) return transport;
  return std::make_unique<ThreadedTransport>(std::move(transport), options);
}

}  // namespace engine
