#include "engine/net/transports/UdpHandshake.h"

#include <linux/sockios.h>
#include <sodium.h>
#include <sys/ioctl.h>

#include <cstring>
#include <span>

#include "engine/net/transports/EnetInsides.h"
#include "engine/net/transports/UdpConnection.h"

namespace engine {
namespace {

constexpr uint8_t VERSION = 3;  // the protocol version, raised when older and newer programs can't play together
constexpr size_t KNOCK_BYTES = 32, COOKIE_BYTES = 4;
constexpr size_t ANSWER_BYTES = 3 + 4;    // without the cookie
constexpr double COOKIE_SECONDS = 10;     // a cookie is valid for one to two of these
constexpr double ROOM_FOR_ANSWERS = 0.5;  // of the send buffer; the rest is for connections

bool SendTo(const ENetHost& host, const ENetAddress& address, std::span<uint8_t> bytes) {
  ENetBuffer buffer{.data = bytes.data(), .dataLength = bytes.size()};
  return enet_socket_send(host.socket, &address, &buffer, 1) >= 0;
}

uint64_t PeriodAt(double seconds) { return static_cast<uint64_t>(seconds / COOKIE_SECONDS); }

}  // namespace

double ShareThatWaits(ENetSocket socket) {
  int waiting = 0, room = 1;
  socklen_t size = sizeof room;
  ioctl(socket, SIOCOUTQ, &waiting);
  getsockopt(socket, SOL_SOCKET, SO_SNDBUF, &room, &size);
  return static_cast<double>(waiting) / room;
}

uint32_t UdpHandshake::CookieFor(const ENetAddress& address, uint64_t period) const {
  static_assert(sizeof secret_ == crypto_shorthash_KEYBYTES);
  const uint64_t input[] = {address.host, address.port, period};
  uint8_t hash[crypto_shorthash_BYTES];
  crypto_shorthash(hash, reinterpret_cast<const uint8_t*>(input), sizeof input,
                   reinterpret_cast<const uint8_t*>(secret_.data()));
  uint32_t cookie;
  std::memcpy(&cookie, hash, sizeof cookie);
  return cookie;
}

bool UdpHandshake::IsCookieOf(const ENetAddress& address, uint32_t cookie, double seconds) const {
  const uint64_t period = PeriodAt(seconds);
  return cookie == CookieFor(address, period) || (period > 0 && cookie == CookieFor(address, period - 1));
}

// An attacker could fill the send buffer with replies to machines that aren't there. So knocks get no reply while it is
// half full.
void UdpHandshake::AnswerKnock(const ENetHost& host, double seconds) {
  const uint8_t* knock = host.receivedData;
  if (host.receivedDataLength != KNOCK_BYTES || std::memcmp(knock, "\xFF\xFFK", 3) != 0) return;
  if (!answers_.TakeOne(seconds) || ShareThatWaits(host.socket) > ROOM_FOR_ANSWERS) return;
  uint8_t answer[ANSWER_BYTES + COOKIE_BYTES] = {0xFF, 0xFF, static_cast<uint8_t>(knock[3] == VERSION ? 'C' : 'V')};
  const uint32_t cookie = CookieFor(host.receivedAddress, PeriodAt(seconds));
  std::memcpy(answer + 3, knock + 4, sizeof nonce_);
  std::memcpy(answer + ANSWER_BYTES, &cookie, sizeof cookie);
  SendTo(host, host.receivedAddress, answer);
}

bool UdpHandshake::MayConnect(const ENetHost& host, double seconds) {
  AnswerKnock(host, seconds);
  const ENetAddress& address = host.receivedAddress;
  const auto connect = enet::ConnectIn(host);
  if (!connect || ENET_NET_TO_HOST_32(connect->channelCount) != UdpConnection::LANES) return false;
  if (!IsCookieOf(address, ENET_NET_TO_HOST_32(connect->data), seconds) ||
      !asked_.Of(address.host, seconds).TakeOne(seconds))
    return false;
  const auto isAskedAgain = [&](const ENetPeer& peer) {  // the reply is in flight
    return peer.state != ENET_PEER_STATE_DISCONNECTED && peer.connectID == connect->connectID &&
           peer.address.host == address.host && peer.address.port == address.port;
  };
  return std::ranges::none_of(std::span(host.peers, host.peerCount), isAskedAgain);
}

void UdpHandshake::RefuseConnection(const ENetHost& host) {
  uint8_t refusal[ANSWER_BYTES] = {0xFF, 0xFF, 'R'};
  const enet_uint32 name = enet::ConnectIn(host).value().connectID;
  std::memcpy(refusal + 3, &name, sizeof name);
  SendTo(host, host.receivedAddress, refusal);
}

bool UdpHandshake::Knock(const ENetHost& host, const ENetAddress& server) const {
  uint8_t knock[KNOCK_BYTES] = {0xFF, 0xFF, 'K', VERSION};
  std::memcpy(knock + 4, &nonce_, sizeof nonce_);
  return SendTo(host, server, knock);
}

void UdpHandshake::ReadAnswer(const ENetHost& host, ENetAddress& server) {
  const uint8_t* data = host.receivedData;
  uint32_t to;
  if (host.receivedDataLength < ANSWER_BYTES || std::memcmp(data, "\xFF\xFF", 2) != 0) return;
  if (host.receivedAddress.port != server.port) return;
  std::memcpy(&to, data + 3, sizeof to);
  if (data[2] == 'R' && to == host.peers[0].connectID && to != 0) answer_ = 'R';
  if (to != nonce_ || answer_ != 0) return;
  if (data[2] == 'V') answer_ = 'V';
  if (data[2] != 'C' || host.receivedDataLength != ANSWER_BYTES + COOKIE_BYTES) return;
  std::memcpy(&cookie_, data + ANSWER_BYTES, sizeof cookie_);
  answer_ = 'C';
  server = host.receivedAddress;
}

}  // namespace engine
