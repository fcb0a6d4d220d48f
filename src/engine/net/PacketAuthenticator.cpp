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

std::array<uint8_t, PacketAuthenticator::SEAL_BYTES> PacketAuthenticator::Direction::SealOf(
    std::span<const uint8_t> numbered) const {
  std::array<uint8_t, SEAL_BYTES> seal;
  crypto_shorthash(seal.data(), numbered.data(), numbered.size(), key.data());
  return seal;
}

PacketAuthenticator::PacketAuthenticator(std::string_view says, std::string_view hears) : says_(says), hears_(hears) {}

std::span<const uint8_t> PacketAuthenticator::Close(std::span<const uint8_t> said) {
  thread_local std::vector<uint8_t> closed;
  closed.assign(said.begin(), said.end());
  closed.resize(said.size() + BYTES);
  ++says_.last;
  std::memcpy(closed.data() + said.size(), &says_.last, sizeof says_.last);
  const auto seal = says_.SealOf(std::span(closed).first(closed.size() - SEAL_BYTES));
  std::memcpy(closed.data() + closed.size() - SEAL_BYTES, seal.data(), SEAL_BYTES);
  return closed;
}

bool PacketAuthenticator::Open(std::span<const uint8_t>& packet) {
  if (packet.size() < BYTES) return false;
  const auto numbered = packet.first(packet.size() - SEAL_BYTES), said = packet.first(packet.size() - BYTES);
  uint64_t number;
  std::memcpy(&number, numbered.data() + said.size(), sizeof number);
  if (sodium_memcmp(hears_.SealOf(numbered).data(), numbered.data() + numbered.size(), SEAL_BYTES) != 0) return false;
  if (number <= hears_.last) return false;
  hears_.last = number;
  packet = said;
  return true;
}

}  // namespace engine
