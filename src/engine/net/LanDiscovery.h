// LAN discovery: a host broadcasts its text each second; clients that listen receive it with the sender's address.
// Hosts never reply, so they can't be used to send anything to a third party.
//
//   discovery.text = "...";          what this host says
//   discovery.StartServer();
//   other.onHeard = [](const EndPoint& from, const std::string& text) { ... };
//   other.StartClient();
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace engine {

struct EndPoint {
  std::string address;  // numeric
  uint16_t port = 0;
  bool operator==(const EndPoint&) const = default;
};

class LanDiscovery {
 public:
  static constexpr uint16_t DEFAULT_PORT = 17770;
  static constexpr size_t MAX_TEXT_BYTES = 1200;  // one datagram on any network

  // broadcastAddress: empty for every network that this machine is part of.
  explicit LanDiscovery(uint16_t port = DEFAULT_PORT, std::string broadcastAddress = {});
  static bool IsAnotherMachine(const std::string& address);  // of the local network; names and public ones tell nothing
  ~LanDiscovery();

  // Each returns whether it could start. Starting twice, or stopping what doesn't run, changes nothing.
  bool StartServer();
  void StopServer();
  bool StartClient();
  void StopClient();

  void Step();  // in the network stage; calls onHeard

  std::string text;  // cut to MAX_TEXT_BYTES
  std::function<void(const EndPoint& from, const std::string& text)> onHeard;

 private:
  struct Sockets;
  uint16_t port_;
  std::string broadcastAddress_;
  std::unique_ptr<Sockets> sockets_;
  double saidAt_ = 0;
};

}  // namespace engine
