// The UDP handshake, by a stateless cookie: only clients connect that have shown that their address is real.
//
// Before it connects, a client knocks. An attacker who forges a sender's address never sees the answer, and none is
// larger than its question: so servers are of no use for a flood against a third party.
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

// How much of a socket's room for what leaves is taken: 1 when nobody can be sent anything. What is sent to a machine
// of the local network that isn't there stays in it for three seconds.
double ShareThatWaits(ENetSocket socket);

class UdpHandshake {
 public:
  explicit UdpHandshake(const RateLimiter& connects) : asked_(connects) {}

  // ---- a server's. Each asks about a datagram that the host has just received and that belongs to no connection.
  // Answers a knock itself. Whether the datagram asks for a connection and may have one, if there is a place.
  bool MayConnect(const ENetHost& host, double seconds);
  static void SayThereIsNoPlace(const ENetHost& host);

  // ---- a client's
  bool Knock(const ENetHost& host, const ENetAddress& server) const;
  // Reads an answer. A machine with two addresses in one network may give it from the other: `server` is that one then.
  void ReadAnswer(const ENetHost& host, ENetAddress& server);
  char Answer() const { return answer_; }  // the letter above; 0 while none has come
  uint32_t Cookie() const { return cookie_; }

 private:
  uint32_t CookieFor(const ENetAddress& address, uint64_t period) const;
  bool IsCookieOf(const ENetAddress& address, uint32_t cookie, double seconds) const;
  void AnswerKnock(const ENetHost& host, double seconds);

  const std::array<uint64_t, 2> secret_{SecureBits(), SecureBits()};
  // Reading a knock is quick and answering it is not: a flood of them must not cost players their place in the socket.
  RateLimiter answers_{2500, 10'000};
  KeyedRateLimiter<uint32_t> asked_;                               // connects, by address
  const uint32_t question_ = static_cast<uint32_t>(SecureBits());  // only the server that has heard it can answer
  char answer_ = 0;
  uint32_t cookie_ = 0;
};

}  // namespace engine
