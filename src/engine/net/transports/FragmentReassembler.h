// Reassembles unreliable messages from their fragments, which may arrive in any order. Incomplete ones make room for
// newer ones.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace engine {

inline constexpr size_t FRAGMENT_BYTES = 1150;      // fits into one datagram with all headers
inline constexpr size_t MAX_FRAGMENT_BYTES = 1200;  // earlier versions sent longer ones
inline constexpr size_t MAX_FRAGMENTS = 64;

class FragmentReassembler {
 public:
  // The whole message once its last fragment is there, until then nothing. Stays valid until the next call.
  std::span<const uint8_t> Add(uint8_t lane, uint16_t number, size_t index, size_t count,
                               std::span<const uint8_t> bytes) {
    if (count < 2 || count > MAX_FRAGMENTS || index >= count || bytes.empty() || bytes.size() > MAX_FRAGMENT_BYTES)
      return {};
    Partial& partial = Find(lane, number, count);
    if (!partial.pieces[index].empty()) return {};
    partial.pieces[index].assign(bytes.begin(), bytes.end());
    if (--partial.missing > 0) return {};
    whole_.clear();
    for (const auto& piece : partial.pieces) whole_.insert(whole_.end(), piece.begin(), piece.end());
    partial = {};
    return whole_;
  }

 private:
  struct Partial {
    uint8_t lane = 0;
    uint16_t number = 0;
    size_t missing = 0;  // 0: this entry is free
    std::vector<std::vector<uint8_t>> pieces;
  };
  Partial& Find(uint8_t lane, uint16_t number, size_t count) {
    for (Partial& partial : partials_)
      if (partial.missing > 0 && partial.lane == lane && partial.number == number && partial.pieces.size() == count)
        return partial;
    Partial& oldest = partials_[next_++ % partials_.size()];
    oldest = {lane, number, count, std::vector<std::vector<uint8_t>>(count)};
    return oldest;
  }

  std::array<Partial, 8> partials_;
  size_t next_ = 0;
  std::vector<uint8_t> whole_;
};

}  // namespace engine
