#include "engine/net/PacketSeal.h"

#include <sodium.h>

#include <cstring>

namespace engine {

static_assert(crypto_shorthash_KEYBYTES == 16 && crypto_shorthash_BYTES == 8);

PacketSeal::PacketSeal(std::string_view secret) {
  crypto_generichash(key_.data(), key_.size(), reinterpret_cast<const uint8_t*>(secret.data()), secret.size(), nullptr,
                     0);
}

PacketSeal::Seal PacketSeal::SealOf(std::span<const uint8_t> numbered) const {
  Seal seal;
  crypto_shorthash(seal.data(), numbered.data(), numbered.size(), key_.data());
  return seal;
}

std::span<const uint8_t> PacketSeal::Close(std::span<const uint8_t> said) {
  ++last_;
  closed_.resize(said.size() + BYTES);
  std::memcpy(closed_.data(), said.data(), said.size());
  std::memcpy(closed_.data() + said.size(), &last_, sizeof last_);
  const Seal seal = SealOf(std::span(closed_).first(said.size() + sizeof last_));
  std::memcpy(closed_.data() + closed_.size() - SEAL_BYTES, seal.data(), SEAL_BYTES);
  return closed_;
}

std::optional<std::span<const uint8_t>> PacketSeal::Open(std::span<const uint8_t> packet) {
  if (packet.size() < BYTES) return {};
  const auto numbered = packet.first(packet.size() - SEAL_BYTES), said = packet.first(packet.size() - BYTES);
  uint32_t number;
  std::memcpy(&number, numbered.data() + said.size(), sizeof number);
  if (sodium_memcmp(SealOf(numbered).data(), numbered.data() + numbered.size(), SEAL_BYTES) != 0) return {};
  return IsNew(number) ? said : std::span<const uint8_t>();
}

// Whoever has the secret may number as he likes, up to the last number that there is.
bool PacketSeal::IsNew(uint32_t number) {
  if (number <= last_ && last_ - number >= OVERTAKING) return false;
  for (uint32_t between = number; between > last_ && number - between < OVERTAKING; --between)
    heard_.reset(between % OVERTAKING);
  last_ = std::max(last_, number);
  if (heard_.test(number % OVERTAKING)) return false;
  heard_.set(number % OVERTAKING);
  return true;
}

}  // namespace engine
