// The UDP handshake, by a stateless cookie: only clients connect that have proven that their address isn't spoofed.
//
// Before it connects, a client sends a knock. With a spoofed source address the reply never arrives, and no reply is
// larger than its request: servers can't be used for amplification.
//
//   knock    FF FF 'K' version  question:4, zeros up to 32 bytes
//   answer   FF FF 'C' question cookie:4    connect now, with the cookie as connect data; it depends on address and time
//            FF FF 'V' question             no: the server speaks another version
//            FF FF 'R' name:4               no, to a connect: there is no place for the client
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstdint>

#include "engine/base/Random.h"
#include "engine/net/KeyedRateLimiter.h"

namespace engine {

// How full the socket's send buffer is: 1 when nothing can be sent. Datagrams to a machine of the local network that
// isn't there stay in it for three seconds.
double ShareThatWaits(ENetSocket socket);

class UdpHandshake {
 public:
  explicit UdpHandshake(const RateLimiter& connects) : asked_(connects) {}

  // ---- a server's. Each is about the datagram that the host has just received, which belongs to no connection.
  // Answers a knock itself. True: the datagram is a connect request that passes; it still needs a free slot.
  bool MayConnect(const ENetHost& host, double seconds);
  static void RefuseConnection(const ENetHost& host);

  // ---- a client's
  bool Knock(const ENetHost& host, const ENetAddress& server) const;
  // Reads a reply. A machine with two addresses in one network may send it from the other: `server` is set to that one
  // then.
  void ReadAnswer(const ENetHost& host, ENetAddress& server);
  char Answer() const { return answer_; }  // the letter above; 0: no reply yet
  uint32_t Cookie() const { return cookie_; }

 private:
  uint32_t CookieFor(const ENetAddress& address, uint64_t period) const;
  bool IsCookieOf(const ENetAddress& address, uint32_t cookie, double seconds) const;
  void AnswerKnock(const ENetHost& host, double seconds);

  const std::array<uint64_t, 2> secret_{SecureBits(), SecureBits()};
  // Reading a knock is quick, answering it isn't: a flood of them must not keep players' datagrams out of the socket.
  RateLimiter answers_{2500, 10'000};
  KeyedRateLimiter<uint32_t> asked_;                            // connect requests, by address
  const uint32_t nonce_ = static_cast<uint32_t>(SecureBits());  // a nonce: only the server that received it can reply
  char answer_ = 0;
  uint32_t cookie_ = 0;
};

}  // namespace engine
