// One connection over TCP and what runs over it: its receive and send buffers.
#pragma once

#include <linux/sockios.h>
#include <sys/ioctl.h>

#include <array>
#include <memory>
#include <vector>

#include "engine/net/transports/ByteStream.h"
#include "engine/net/transports/SendBudget.h"
#include "engine/net/transports/StreamFrames.h"

namespace engine {

struct StreamConnection {
  enum class Stage : uint8_t { Handshake, Hello, Open, Leaving };
  Stage stage = Stage::Handshake;
  ConnectionId id = NO_CONNECTION;
  std::unique_ptr<ByteStream> stream;
  uint64_t network = 0;  // the client's network, at a server
  bool isAdmitted = true;
  SendBudget budget;
  double since = 0, heardAt = 0, pingedAt = 0;
  int roundTripMs = 0;

  static constexpr size_t READ_BYTES = 8 * 1024;
  std::array<uint8_t, READ_BYTES> buffer;
  FrameReader frames;
  std::vector<uint8_t> waiting, leaving;  // to be sent; being sent
  bool writing = false, closed = false;

  void Write(uint8_t kind, std::span<const uint8_t> bytes) { AppendFrame(waiting, kind, bytes); }
  void SendFarewell(DisconnectReason reason, std::span<const uint8_t> data) {
    std::vector<uint8_t> bytes{static_cast<uint8_t>(reason)};
    bytes.insert(bytes.end(), data.begin(), data.end());
    Write(FAREWELL, bytes);
  }
  void Close() {
    boost::system::error_code ignored;
    stream->Tcp().close(ignored);
    stream->Tcp().BeginRound(0);  // ends what waits for one
    closed = true;
  }

  size_t WaitingBytes() const { return waiting.size() + leaving.size(); }
  // Whether data from before this frame hasn't left yet. The kernel's send buffer would take megabytes, and state in
  // there arrives seconds late.
  bool IsBehind() const {
    constexpr size_t STALE_BYTES = 4 * 1024;  // a slow connection takes a fifth of a second for these
    int inSystem = 0;
    ioctl(stream->Tcp().native_handle(), SIOCOUTQNSD, &inSystem);
    return (writing ? WaitingBytes() : 0) + static_cast<size_t>(inSystem) > STALE_BYTES;
  }
};

}  // namespace engine
