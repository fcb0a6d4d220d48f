#include "engine/net/transports/UdpDoor.h"

#include <sodium.h>

#include <cstring>
#include <initializer_list>
#include <span>
#include <string>

#include "engine/base/Random.h"

namespace engine {
namespace {

constexpr uint8_t VERSION = 1;
constexpr size_t KNOCK_BYTES = 32, COOKIE_BYTES = 4;
constexpr double COOKIE_SECONDS = 10;  // it is good for one to two of these
constexpr uint16_t NO_PEER = ENET_PROTOCOL_MAXIMUM_PEER_ID;

uint16_t BigEndian(const uint8_t* at) { return static_cast<uint16_t>(at[0] << 8 | at[1]); }

bool SentByUs(const uint8_t* data, size_t size) { return size >= 3 && data[0] == 0xFF && data[1] == 0xFF; }

bool SendTo(const ENetHost& host, const ENetAddress& address, std::span<uint8_t> bytes) {
  ENetBuffer buffer{.data = bytes.data(), .dataLength = bytes.size()};
  return enet_socket_send(host.socket, &address, &buffer, 1) >= 0;
}

bool SameAddress(const ENetAddress& a, const ENetAddress& b) { return a.host == b.host && a.port == b.port; }

// Walks the commands as ENet will. Its fragments reserve memory for what may never come, and empty messages are held
// without being counted; our side sends neither.
bool PaysItsWay(const uint8_t* data, size_t size) {
  size_t at = BigEndian(data) & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : 2;
  while (at < size) {
    const uint8_t command = data[at] & ENET_PROTOCOL_COMMAND_MASK;
    const size_t length = enet_protocol_command_size(command);
    if (length == 0 || at + length > size) return false;
    at += length;
    switch (command) {
      case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
        return false;
      case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
      case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED: {
        const uint16_t messageBytes = BigEndian(data + at - 2);  // the last field of each
        if (messageBytes == 0 || at + messageBytes > size) return false;
        at += messageBytes;
      }
    }
  }
  return true;
}

}  // namespace

UdpDoor::UdpDoor(int connectionsPerAddress) : secret_{SecureBits(), SecureBits()}, addresses_(connectionsPerAddress) {}

uint32_t UdpDoor::CookieFor(const ENetAddress& address, uint64_t period) const {
  static_assert(sizeof secret_ == crypto_shorthash_KEYBYTES);
  const uint64_t input[] = {address.host, address.port, period};
  uint8_t hash[crypto_shorthash_BYTES];
  crypto_shorthash(hash, reinterpret_cast<const uint8_t*>(input), sizeof input,
                   reinterpret_cast<const uint8_t*>(secret_.data()));
  uint32_t cookie;
  std::memcpy(&cookie, hash, sizeof cookie);
  return cookie;
}

bool UdpDoor::AdmitsAtServer(ENetHost& host, int openConnections, int connectionLimit, double seconds) {
  const uint8_t* data = host.receivedData;
  const size_t size = host.receivedDataLength;
  if (size < 2) return false;
  if (SentByUs(data, size)) {
    if (size != KNOCK_BYTES || data[2] != 'K') return false;
    uint8_t answer[3 + COOKIE_BYTES] = {0xFF, 0xFF, static_cast<uint8_t>(data[3] == VERSION ? 'C' : 'V')};
    const uint32_t cookie = CookieFor(host.receivedAddress, static_cast<uint64_t>(seconds / COOKIE_SECONDS));
    std::memcpy(answer + 3, &cookie, sizeof cookie);
    SendTo(host, host.receivedAddress, answer);
    return false;
  }
  if ((BigEndian(data) & NO_PEER) == NO_PEER) return AdmitsConnect(host, openConnections, connectionLimit, seconds);
  return PaysItsWay(data, size);
}

bool UdpDoor::AdmitsConnect(ENetHost& host, int openConnections, int connectionLimit, double seconds) {
  const uint8_t* command = host.receivedData + sizeof(ENetProtocolHeader);
  ENetProtocolConnect connect;
  if (host.receivedDataLength != sizeof(ENetProtocolHeader) + sizeof connect) return false;
  std::memcpy(&connect, command, sizeof connect);
  if ((connect.header.command & ENET_PROTOCOL_COMMAND_MASK) != ENET_PROTOCOL_COMMAND_CONNECT) return false;
  const ENetAddress& address = host.receivedAddress;
  const auto period = static_cast<uint64_t>(seconds / COOKIE_SECONDS);
  const uint32_t cookie = ENET_NET_TO_HOST_32(connect.data);
  if (cookie != CookieFor(address, period) && (period == 0 || cookie != CookieFor(address, period - 1))) return false;

  int underWay = 0;
  for (const ENetPeer& peer : std::span(host.peers, host.peerCount)) {
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) continue;
    if (SameAddress(peer.address, address) && peer.connectID == connect.connectID) return true;  // asked again
    underWay += peer.state < ENET_PEER_STATE_CONNECTED;
  }
  if (openConnections + underWay < connectionLimit && addresses_.Admit(std::to_string(address.host), seconds))
    return true;
  uint8_t refusal[] = {0xFF, 0xFF, 'R'};
  SendTo(host, address, refusal);
  return false;
}

bool UdpDoor::AdmitsAtClient(const ENetHost& host, const ENetAddress& server) {
  const uint8_t* data = host.receivedData;
  const size_t size = host.receivedDataLength;
  if (size < 2 || !SameAddress(host.receivedAddress, server)) return false;
  if (!SentByUs(data, size)) return (BigEndian(data) & NO_PEER) != NO_PEER && PaysItsWay(data, size);
  if (data[2] == 'C' && size == 3 + COOKIE_BYTES && answer_ == 0) {
    std::memcpy(&cookie_, data + 3, sizeof cookie_);
    answer_ = 'C';
  } else if (data[2] == 'R' || data[2] == 'V') {
    answer_ = static_cast<char>(data[2]);
  }
  return false;
}

bool UdpDoor::Knock(const ENetHost& host, const ENetAddress& server) {
  uint8_t knock[KNOCK_BYTES] = {0xFF, 0xFF, 'K', VERSION};
  return SendTo(host, server, knock);
}

}  // namespace engine
