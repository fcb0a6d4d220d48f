#include "engine/net/PacketSeal.h"

#include <sodium.h>

#include <algorithm>
#include <cstring>

namespace engine {

static_assert(crypto_shorthash_KEYBYTES == 16 && crypto_shorthash_BYTES == 8);

PacketSeal::PacketSeal(std::string_view secret, uint32_t overtaking) : overtaking_(overtaking) {
  crypto_generichash(key_.data(), key_.size(), reinterpret_cast<const uint8_t*>(secret.data()), secret.size(), nullptr,
                     0);
}

PacketSeal::Seal PacketSeal::SealOf(std::span<const uint8_t> numbered) const {
  Seal seal;
  crypto_shorthash(seal.data(), numbered.data(), numbered.size(), key_.data());
  return seal;
}

std::span<const uint8_t> PacketSeal::Close(std::span<const uint8_t> said) {
  thread_local std::vector<uint8_t> room;  // one for all: a crowd's would take more than what they say
  if (room.size() < said.size() + BYTES) room.resize(said.size() + BYTES);
  const std::span<uint8_t> closed(room.data(), said.size() + BYTES);
  ++last_;
  std::memcpy(closed.data(), said.data(), said.size());
  std::memcpy(closed.data() + said.size(), &last_, sizeof last_);
  const Seal seal = SealOf(closed.first(said.size() + sizeof last_));
  std::memcpy(closed.data() + closed.size() - SEAL_BYTES, seal.data(), SEAL_BYTES);
  return closed;
}

std::optional<std::span<const uint8_t>> PacketSeal::Open(std::span<const uint8_t> packet) {
  if (packet.size() < BYTES) return {};
  const auto numbered = packet.first(packet.size() - SEAL_BYTES), said = packet.first(packet.size() - BYTES);
  uint64_t number;
  std::memcpy(&number, numbered.data() + said.size(), sizeof number);
  if (sodium_memcmp(SealOf(numbered).data(), numbered.data() + numbered.size(), SEAL_BYTES) != 0) return {};
  return IsNew(number) ? said : std::span<const uint8_t>();
}

// Whoever has the secret may number as he likes, up to the last number that there is. A leap takes no longer than a
// step, or who leaps with each packet would hold up the other end.
bool PacketSeal::IsNew(uint64_t number) {
  heard_.resize(overtaking_);
  if (number <= last_ && last_ - number >= overtaking_) return false;
  const auto here = heard_.begin() + static_cast<std::ptrdiff_t>(number % overtaking_);
  if (number > last_) {  // of those between nothing has been heard
    const auto passed = static_cast<std::ptrdiff_t>(std::min(number - last_, uint64_t{overtaking_}));
    const std::ptrdiff_t atEnd = passed - (here + 1 - heard_.begin());
    std::fill(atEnd < 0 ? here + 1 - passed : heard_.begin(), here + 1, false);
    if (atEnd > 0) std::fill(heard_.end() - atEnd, heard_.end(), false);
    last_ = number;
  }
  const bool isNew = !*here;
  *here = true;
  return isNew;
}

}  // namespace engine
