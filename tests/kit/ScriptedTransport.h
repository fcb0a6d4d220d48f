// A transport without a network: the test says what peers send, and counts what is sent to them.
#pragma once

#include <array>
#include <cstring>
#include <deque>
#include <vector>

#include "engine/net/NetworkLink.h"
#include "engine/net/Outbox.h"

// Connect, Say and Disconnect put events in one queue, and Next hands them out in the same order,
// so a test can write its script first and then let the network code run. Send delivers nothing to
// anyone: it copies the bytes and adds to the counters. Stop throws away events not yet taken.
class ScriptedTransport final : public engine::Transport {
 public:
  using ConnectionId = engine::ConnectionId;

  void Connect(ConnectionId from) { arriving_.push_back({engine::TransportEvent::Kind::Connected, from, {}}); }
  void Say(ConnectionId from, std::span<const uint8_t> packet) {
    arriving_.push_back({engine::TransportEvent::Kind::Data, from, {packet.begin(), packet.end()}});
  }
  void Say(ConnectionId from, uint32_t kind, const engine::PayloadWriter& write) {
    Say(from, engine::WriteFrame(kind, write).Bytes());
  }
  // SayEnter is a client's first message to a WorldNetworkManager, SayReady its last before it plays.
  void SayEnter(ConnectionId from) {
    Say(from, engine::frame::REQUEST, [](engine::ByteWriter& writer) {
      writer.WritePackedUInt(1);  // serial number
      writer.WritePackedUInt(engine::NetworkLink::FIRST_ENGINE_REQUEST);
      writer.Write(int32_t{1});  // version
    });
  }
  void SayReady(ConnectionId from) {
    Say(from, engine::frame::READY,
        [](engine::ByteWriter& writer) { writer.WritePackedUInt(1); });  // in the first scene
  }

  bool StartServer(uint16_t, int) override { return true; }
  bool StartClient(const std::string&, uint16_t) override { return true; }
  void Stop() override { arriving_.clear(); }
  uint16_t Port() const override { return 1; }
  void Step() override {}
  bool Next(engine::TransportEvent& event) override {
    if (arriving_.empty()) return false;
    // Moved to a member before the queue entry goes, so the bytes live on until the next call
    // replaces them.
    taken_ = std::move(arriving_.front());
    arriving_.pop_front();
    event = {.kind = taken_.kind, .connection = taken_.from, .bytes = taken_.bytes};
    return true;
  }
  bool Send(ConnectionId, int, engine::Delivery, std::span<const uint8_t> bytes) override {
    // The copy stops at 2048 bytes, but the counter below takes the full size: a packet of 3000
    // adds 3000.
    std::memcpy(copy_.data(), bytes.data(), std::min(bytes.size(), copy_.size()));  // as real transports copy it
    ++counters_.sentPackets;
    counters_.sentBytes += bytes.size();
    return true;
  }
  void Flush() override {}
  void Disconnect(ConnectionId connection, std::span<const uint8_t>, engine::DisconnectReason) override {
    // The side that disconnects gets the event too, after those that are already waiting. The
    // farewell bytes and the reason are dropped.
    arriving_.push_back({engine::TransportEvent::Kind::Disconnected, connection, {}});
  }
  int RoundTripMs(ConnectionId) const override { return 0; }

 private:
  struct Arriving {
    engine::TransportEvent::Kind kind;
    ConnectionId from;
    std::vector<uint8_t> bytes;
  };
  std::deque<Arriving> arriving_;
  Arriving taken_{};
  std::array<uint8_t, 2048> copy_{};
};
