// A network inside one process, for a host and its clients side by side in a test or a benchmark. Its clock stands
// still until the caller moves it on, and the same seed loses, delays and doubles the same messages.
//
//   LoopbackNetwork network;
//   network.SetLine({.delayMs = 100, .loss = 0.05f});
//   auto server = network.MakeTransport(), client = network.MakeTransport();
//   server->StartServer(7770, 100);
//   client->StartClient("", 7770);                      any address leads here, and is seen as the client's
//   network.Advance(0.1);
//   server->Step();
#pragma once

#include <cstdint>
#include <memory>

#include "engine/net/transports/Transport.h"

namespace engine {

struct LoopbackLine {
  int delayMs = 0;      // one way
  int jitterMs = 0;     // up to so much more, drawn for each message
  float loss = 0;       // share that is lost; reliable ones then come later, or end the connection after its timeout
  float duplicate = 0;  // share of the unreliable ones that arrives twice
  float reorder = 0;    // share of the unreliable ones that is overtaken by what is sent within the next 50 ms
};

class LoopbackNetwork {
 public:
  explicit LoopbackNetwork(uint64_t seed = 1);
  ~LoopbackNetwork();

  std::unique_ptr<Transport> MakeTransport(const TransportOptions& options = {});  // may outlive the network
  void SetLine(const LoopbackLine& line);  // holds for every message sent from now on
  void Advance(double seconds);

  struct State;

 private:
  std::shared_ptr<State> state_;
};

}  // namespace engine
