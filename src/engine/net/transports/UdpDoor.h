// Stands before ENet and lets through only what may do no harm: connections of addresses that have shown that they are
// real, and datagrams whose commands cost their sender as much as us.
//
// Before it connects, a client knocks. Whoever forges a sender's address never sees the answer, so nobody can be made
// to answer a third party, and no answer is larger than its question:
//
//   knock    FF FF 'K' version, zeros up to 32 bytes
//   answer   FF FF 'C' cookie:4       connect now, with the cookie as connect data; it depends on address and time
//            FF FF 'R'                no: the server is full, or this address asks too often
//            FF FF 'V'                no: the server speaks another version
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstdint>

#include "engine/net/transports/AddressLimit.h"

namespace engine {

class UdpDoor {
 public:
  explicit UdpDoor(int connectionsPerAddress);

  // Whether ENet may see the datagram that a host has just received.
  bool AdmitsAtServer(ENetHost& host, int openConnections, int connectionLimit, double seconds);
  bool AdmitsAtClient(const ENetHost& host, const ENetAddress& server);

  // ---- a client's side of the knocking
  static bool Knock(const ENetHost& host, const ENetAddress& server);
  char Answer() const { return answer_; }  // the letter above; 0 while none has come
  uint32_t Cookie() const { return cookie_; }

 private:
  uint32_t CookieFor(const ENetAddress& address, uint64_t period) const;
  bool AdmitsConnect(ENetHost& host, int openConnections, int connectionLimit, double seconds);

  std::array<uint64_t, 2> secret_;
  AddressLimit addresses_;
  char answer_ = 0;
  uint32_t cookie_ = 0;
};

}  // namespace engine
