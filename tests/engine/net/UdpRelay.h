// A bad connection between real UDP sockets. It passes on datagrams in both directions, and loses, reorders or damages
// some of them.
#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/net/ThroughputLimiter.h"

class UdpSocket {
 public:
  explicit UdpSocket(in_addr_t address = INADDR_LOOPBACK) : handle_(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
    const int bytes = 4 << 20;
    setsockopt(handle_, SOL_SOCKET, SO_RCVBUF, &bytes, sizeof bytes);
    const int anySender = 1;  // with the right to do so, also addresses of others
    setsockopt(handle_, SOL_IP, IP_TRANSPARENT, &anySender, sizeof anySender);
    sockaddr_in any = Loopback(0);
    any.sin_addr.s_addr = htonl(address);
    bind(handle_, reinterpret_cast<const sockaddr*>(&any), sizeof any);
  }
  ~UdpSocket() { close(handle_); }
  UdpSocket(const UdpSocket&) = delete;

  static sockaddr_in Loopback(uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
  }
  uint16_t Port() const {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(handle_, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
  }
  void Send(const sockaddr_in& to, const void* data, size_t size) {
    sendto(handle_, data, size, 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
  }
  void Send(uint16_t port, std::string_view bytes) { Send(Loopback(port), bytes.data(), bytes.size()); }
  // False: none is waiting.
  bool Receive(std::vector<uint8_t>& datagram, sockaddr_in& from) {
    datagram.resize(65536);
    socklen_t size = sizeof from;
    const ssize_t got =
        recvfrom(handle_, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr*>(&from), &size);
    datagram.resize(got < 0 ? 0 : static_cast<size_t>(got));
    return got >= 0;
  }

 private:
  int handle_;
};

class UdpRelay {  // for one client
 public:
  struct Faults {
    float loss = 0, reorder = 0, change = 0;  // shares of all datagrams
    uint64_t seed = 7;
    size_t largest = 65536;  // bytes; larger datagrams are lost
  };
  UdpRelay(uint16_t serverPort, const Faults& faults)
      : server_(UdpSocket::Loopback(serverPort)), faults_(faults), random_(faults.seed) {}
  uint16_t Port() const { return front_.Port(); }
  void SetLoss(float loss) { faults_.loss = loss; }
  void SetWidth(double toClient) { room_ = {toClient, toClient / 2}; }  // bytes a second; the rest is lost
  int FromClient() const { return fromClient_; }                        // datagrams so far, with the lost ones

  void Step() {
    sockaddr_in from{};
    while (front_.Receive(datagram_, from)) {
      client_ = from;
      ++fromClient_;
      Pass(toServer_, back_, server_);
    }
    while (back_.Receive(datagram_, from)) {
      if (!room_.HasLeft(engine::Seconds())) continue;
      room_.Take(static_cast<double>(datagram_.size()));
      Pass(toClient_, front_, client_);
    }
  }
  // Sends a datagram to each side as if it came from the other one.
  void Forge(std::string_view datagram) {
    back_.Send(server_, datagram.data(), datagram.size());
    front_.Send(client_, datagram.data(), datagram.size());
  }

 private:
  void Pass(std::vector<uint8_t>& held, UdpSocket& through, const sockaddr_in& to) {
    if (random_.Value() < faults_.loss || datagram_.size() > faults_.largest) return;
    if (random_.Value() < faults_.change)
      for (int i = random_.Range(1, 4); i > 0 && !datagram_.empty(); --i)
        datagram_[random_.NextBits() % std::min<size_t>(datagram_.size(), 40)] =
            static_cast<uint8_t>(random_.NextBits());
    if (held.empty() && random_.Value() < faults_.reorder)
      return held.swap(datagram_);  // until the next one has overtaken it
    through.Send(to, datagram_.data(), datagram_.size());
    if (!held.empty()) through.Send(to, held.data(), held.size());
    held.clear();
  }

  UdpSocket front_, back_;
  sockaddr_in server_, client_{};
  Faults faults_;
  engine::ThroughputLimiter room_{1e9, 1e9};
  engine::Random random_;
  int fromClient_ = 0;
  std::vector<uint8_t> datagram_, toServer_, toClient_;
};
