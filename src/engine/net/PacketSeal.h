// What a client says after it has proved who it is. Every packet ends with a seal that only its secret makes, so nobody
// who carries it on the way can add a word, or say one again.
//
//   packet = what is said  number (4 bytes)  seal (8 bytes)
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

class PacketSeal {
 public:
  explicit PacketSeal(std::string_view secret);  // the same at both ends, as SharedSecret gives it

  std::span<const uint8_t> Close(std::span<const uint8_t> said);  // valid until the next one
  // What was said: empty when it was heard before, as lines may say things twice. None: it isn't sealed so.
  std::optional<std::span<const uint8_t>> Open(std::span<const uint8_t> packet);

 private:
  static constexpr size_t SEAL_BYTES = 8, BYTES = sizeof(uint32_t) + SEAL_BYTES;
  static constexpr uint32_t OVERTAKING =
      4096;  // packets that may overtake another one: more than a lost line lets pass
  using Seal = std::array<uint8_t, SEAL_BYTES>;
  Seal SealOf(std::span<const uint8_t> numbered) const;
  bool IsNew(uint32_t number);

  std::array<uint8_t, 16> key_{};
  std::vector<uint8_t> closed_;
  uint32_t last_ = 0;  // number sent or heard
  std::bitset<OVERTAKING> heard_;
};

}  // namespace engine
