#include "engine/net/PacketAuthenticator.h"

#include <sodium.h>

#include <cstring>
#include <vector>

namespace engine {

static_assert(crypto_shorthash_KEYBYTES == 16 && crypto_shorthash_BYTES == 8);

PacketAuthenticator::Direction::Direction(std::string_view secret) {
  crypto_generichash(key.data(), key.size(), reinterpret_cast<const uint8_t*>(secret.data()), secret.size(), nullptr,
                     0);
}

std::array<uint8_t, PacketAuthenticator::MAC_BYTES> PacketAuthenticator::Direction::MacOf(
    std::span<const uint8_t> numbered) const {
  std::array<uint8_t, MAC_BYTES> mac;
  crypto_shorthash(mac.data(), numbered.data(), numbered.size(), key.data());
  return mac;
}

PacketAuthenticator::PacketAuthenticator(std::string_view sendSecret, std::string_view receiveSecret)
    : sent_(sendSecret), received_(receiveSecret) {}

std::span<const uint8_t> PacketAuthenticator::Sign(std::span<const uint8_t> payload) {
  thread_local std::vector<uint8_t> signedPacket;
  signedPacket.assign(payload.begin(), payload.end());
  signedPacket.resize(payload.size() + BYTES);
  ++sent_.last;
  std::memcpy(signedPacket.data() + payload.size(), &sent_.last, sizeof sent_.last);
  const auto mac = sent_.MacOf(std::span(signedPacket).first(signedPacket.size() - MAC_BYTES));
  std::memcpy(signedPacket.data() + signedPacket.size() - MAC_BYTES, mac.data(), MAC_BYTES);
  return signedPacket;
}

bool PacketAuthenticator::Verify(std::span<const uint8_t>& packet) {
  if (packet.size() < BYTES) return false;
  const auto numbered = packet.first(packet.size() - MAC_BYTES), payload = packet.first(packet.size() - BYTES);
  uint64_t number;
  std::memcpy(&number, numbered.data() + payload.size(), sizeof number);
  if (sodium_memcmp(received_.MacOf(numbered).data(), numbered.data() + numbered.size(), MAC_BYTES) != 0) return false;
  if (number <= received_.last) return false;
  received_.last = number;
  packet = payload;
  return true;
}

}  // namespace engine
