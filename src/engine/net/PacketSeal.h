// What two say to each other after they have made up a secret. Every packet ends with a seal that only this makes, so
// nobody who carries it on the way can add a word, or say one again. Each direction has a secret of its own.
//
//   packet = what is said  number (8 bytes)  seal (8 bytes)
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

class PacketSeal {
 public:
  // overtaking: so many packets may overtake another one: more than a line lets pass while that waits, or is lost.
  explicit PacketSeal(std::string_view secret, uint32_t overtaking = 4096);  // the same at both ends

  std::span<const uint8_t> Close(std::span<const uint8_t> said);  // valid until anybody's next one
  // What was said: empty when it was heard before, as lines may say things twice. None: it isn't sealed so.
  std::optional<std::span<const uint8_t>> Open(std::span<const uint8_t> packet);

 private:
  static constexpr size_t SEAL_BYTES = 8, BYTES = sizeof(uint64_t) + SEAL_BYTES;
  using Seal = std::array<uint8_t, SEAL_BYTES>;
  Seal SealOf(std::span<const uint8_t> numbered) const;
  bool IsNew(uint64_t number);

  std::array<uint8_t, 16> key_{};
  uint32_t overtaking_;
  uint64_t last_ = 0;        // number sent or heard: busy servers would come to the end of a smaller one
  std::vector<bool> heard_;  // of the latest numbers; only where it is opened
};

}  // namespace engine
