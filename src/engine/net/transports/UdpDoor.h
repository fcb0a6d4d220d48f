// Stands before ENet and lets through only what may do no harm: connections of addresses that have shown that they are
// real, and datagrams such as our own side sends.
//
// Before it connects, a client knocks. Whoever forges a sender's address never sees the answer, so nobody can be made
// to answer a third party, and no answer is larger than its question:
//
//   knock    FF FF 'K' version  question:4, zeros up to 32 bytes
//   answer   FF FF 'C' question cookie:4    connect now, with the cookie as connect data; it depends on address and time
//            FF FF 'V' question             no: the server speaks another version
//            FF FF 'R' name:4               no, to a connect: the server is full of people who play
//
// Whoever only has to wait, for others who are on their way in, gets no answer and asks again by himself.
//
// Each datagram of a connection carries its name, a number that the client has drawn and only the two ends know, where
// ENet puts a checksum. So whoever forges an address can't speak for anybody either.
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/net/Quota.h"
#include "engine/net/transports/Addresses.h"
#include "engine/net/transports/Strangers.h"

namespace engine {

class UdpDoor {
 public:
  explicit UdpDoor(int connectsAnAddress);  // at once, finished or not, and as many again within ten seconds
  static void NameConnections(ENetHost& host);

  // ---- a server's. Each asks about the datagram that the host has just received.
  static ENetPeer* SenderOf(const ENetHost& host);  // null when it comes from nobody who is in, or nearly
  // Answers a knock itself. Whether ENet may see the datagram, which is then a new connection's first.
  bool AdmitsStranger(const ENetHost& host, double seconds, const std::function<Room(const ENetAddress&)>& roomFor);
  struct Work {
    int commands = 0;   // none when some are none that our side sends
    size_t passed = 0;  // how many others had to be looked at to find what they name
  };
  static Work WorkFrom(ENetPeer& peer, ENetHost& host, uint16_t reach);  // and leaves out what is in vain

  // ---- a client's
  // A machine with two addresses in one network may answer from the other: `server` is that one from then on.
  bool AdmitsAtClient(ENetHost& host, ENetAddress& server);
  bool Knock(const ENetHost& host, const ENetAddress& server) const;
  char Answer() const { return answer_; }  // the letter above; 0 while none has come
  uint32_t Cookie() const { return cookie_; }

 private:
  uint32_t CookieFor(const ENetAddress& address, uint64_t period) const;
  bool IsCookieOf(const ENetAddress& address, uint32_t cookie, double seconds) const;
  bool MayAnswer(const ENetAddress& address, double seconds);
  void AnswerKnock(const ENetHost& host, double seconds);

  std::array<uint64_t, 2> secret_;
  AddressLimit asked_;            // connects
  Quota answers_, moreAnswers_;   // to knocks; more: to addresses from which many come
  std::vector<Quota> answersTo_;  // the first, by address; some share a place
  uint32_t question_;             // whoever doesn't know it can't answer
  char answer_ = 0;
  uint32_t cookie_ = 0;
};

}  // namespace engine
