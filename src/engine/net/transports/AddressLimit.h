// How many new connections one address may make: so many at once, and as many again within ten seconds. What a flood
// asks beyond that costs a look into this table.
#pragma once

#include <algorithm>
#include <string>
#include <unordered_map>

namespace engine {

class AddressLimit {
 public:
  explicit AddressLimit(int atOnce) : atOnce_(atOnce) {}

  bool Admit(const std::string& address, double seconds) {
    if (made_.size() >= FORGET_ABOVE)
      std::erase_if(made_, [&](const auto& entry) { return Left(entry.second, seconds) <= 0; });
    Made& made = made_[address];
    made = {Left(made, seconds), seconds};
    if (made.count + 1 > atOnce_) return false;
    ++made.count;
    return true;
  }

 private:
  static constexpr size_t FORGET_ABOVE = 10'000;
  static constexpr double WINDOW_SECONDS = 10;
  struct Made {
    double count = 0, at = 0;
  };
  double Left(const Made& made, double seconds) const {
    return std::max(0.0, made.count - (seconds - made.at) * atOnce_ / WINDOW_SECONDS);
  }

  double atOnce_;
  std::unordered_map<std::string, Made> made_;
};

}  // namespace engine
