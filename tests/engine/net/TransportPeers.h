// Several transports in one test. Each peer notes its events; World lets time pass until a condition holds.
//
//   World world(UDP);
//   Peer& server = world.Server(), & client = world.Client(server);
//   world.Until([&] { return server.Heard("hello"); });
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "engine/base/Text.h"
#include "tests/kit/IdleClock.h"
#include "tests/kit/Loopback.h"

namespace transport_test {

struct Kind {
  const char* name;
  std::function<std::unique_ptr<engine::Transport>(const engine::TransportOptions&)> make;  // null: loop-back
  engine::LoopbackLine line = {};
};
inline void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

inline std::span<const uint8_t> Bytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

struct Happening {
  engine::TransportEvent::Kind kind;
  engine::ConnectionId connection;
  int channel;
  engine::DisconnectReason reason;
  std::string bytes;
};

class Peer {
 public:
  explicit Peer(std::unique_ptr<engine::Transport> made) : transport(std::move(made)) {}

  void Step() {
    transport->Step();
    for (engine::TransportEvent event; transport->Next(event);) {
      events.push_back({event.kind,
                        event.connection,
                        event.channel,
                        event.reason,
                        {reinterpret_cast<const char*>(event.bytes.data()), event.bytes.size()}});
      if (onEvent) onEvent(events.back());
    }
    transport->Flush();
  }
  bool Send(std::string_view text, int channel = 0, engine::Delivery delivery = engine::Delivery::ReliableOrdered,
            engine::ConnectionId to = engine::SERVER_CONNECTION) {
    return transport->Send(to, channel, delivery, Bytes(text));
  }
  int Count(engine::TransportEvent::Kind kind) const {
    return static_cast<int>(std::ranges::count(events, kind, &Happening::kind));
  }
  bool Connected() const {
    return Count(engine::TransportEvent::Kind::Connected) > Count(engine::TransportEvent::Kind::Disconnected);
  }
  const Happening* Ended() const {  // its last disconnection
    const Happening* found = nullptr;
    for (const Happening& event : events)
      if (event.kind == engine::TransportEvent::Kind::Disconnected) found = &event;
    return found;
  }
  std::vector<std::string> Data() const {
    std::vector<std::string> all;
    for (const Happening& event : events)
      if (event.kind == engine::TransportEvent::Kind::Data) all.push_back(event.bytes);
    return all;
  }

  std::unique_ptr<engine::Transport> transport;
  std::deque<Happening> events;
  std::function<void(const Happening&)> onEvent;
};

class World {
 public:
  explicit World(const Kind& kind, engine::TransportOptions asked = {}) : options(std::move(asked)), kind_(kind) {
    constexpr int NEVER_MS = 600'000;  // connections time out only where a test asks for it: the machine may be busy
    if (kind.make && options.timeoutMs == engine::TransportOptions().timeoutMs) options.timeoutMs = NEVER_MS;
    network.SetLine(kind.line);
  }
  Peer& Add() { return peers_.emplace_back(kind_.make ? kind_.make(options) : network.MakeTransport(options)); }
  Peer& Server(int connectionLimit = 100) {
    Peer& peer = Add();
    EXPECT_TRUE(peer.transport->StartServer(0, connectionLimit));
    port = peer.transport->Port();
    server_ = &peer;
    EXPECT_NE(port, 0);
    return peer;
  }
  Peer& Client() {
    Peer& peer = Add();
    EXPECT_TRUE(peer.transport->StartClient("localhost", port));
    return peer;
  }
  Peer& ConnectedClient() {  // connected on both sides and admitted
    const int before = server_->Count(engine::TransportEvent::Kind::Connected);
    Peer& peer = Client();
    EXPECT_TRUE(
        Until([&] { return peer.Connected() && server_->Count(engine::TransportEvent::Kind::Connected) > before; }));
    for (const Happening& event : server_->events) server_->transport->Admit(event.connection);
    return peer;
  }
  void Step() {
    for (Peer& peer : peers_) peer.Step();
    if (kind_.make) clock.Sleep(0.001);
    else network.Advance(0.01);
  }
  // False: it didn't hold within the time, as an idle machine would have measured it.
  bool Until(const std::function<bool()>& holds, double seconds = 10) {
    const double end = clock.Seconds() + seconds;
    for (int steps = 0; !holds(); ++steps) {
      if (kind_.make ? clock.Seconds() > end : steps > seconds * 100) return false;
      Step();
    }
    return true;
  }

  engine::LoopbackNetwork network;
  IdleClock clock;                   // for real transports
  engine::TransportOptions options;  // for peers that are added later
  uint16_t port = 0;

 private:
  Kind kind_;
  std::deque<Peer> peers_;
  Peer* server_ = nullptr;  // the last one added
};

}  // namespace transport_test
