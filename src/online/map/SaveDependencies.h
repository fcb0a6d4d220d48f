// The graph of players and buildings that have exchanged items since they were last saved. A connected group is saved
// in one transaction.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Kalvora::MMO {

class SaveDependencies {
 public:
  void Add(const std::string& one, const std::string& other) { with_[one][other] = with_[other][one] = ++moment_; }
  bool Has(const std::string& one) const { return with_.contains(one); }
  uint64_t Moment() const { return moment_; }  // of the last exchange

  std::set<std::string> AllWith(const std::string& one) const {  // itself too
    std::set<std::string> all{one};
    for (std::vector<std::string> left{one}; !left.empty();) {
      const auto found = with_.find(left.back());
      left.pop_back();
      if (found == with_.end()) continue;
      for (const auto& [other, moment] : found->second)
        if (all.insert(other).second) left.push_back(other);
    }
    return all;
  }

  // Removes the exchanges of `one` up to that moment: they are saved. It searches no others, since hundreds are saved
  // in a frame on a full map.
  void Forget(const std::string& one, uint64_t upTo) {
    const auto deals = with_.find(one);
    if (deals == with_.end()) return;
    std::erase_if(deals->second, [&](const auto& deal) {
      const auto& [other, moment] = deal;
      if (moment > upTo) return false;
      const auto others = with_.find(other);
      others->second.erase(one);
      if (others->second.empty()) with_.erase(others);
      return true;
    });
    if (deals->second.empty()) with_.erase(deals);
  }
  // Removes all exchanges of a connected group.
  void Forget(const std::set<std::string>& all) {
    for (const std::string& one : all) with_.erase(one);
  }
  void Clear() { with_.clear(); }

 private:
  std::map<std::string, std::map<std::string, uint64_t>>
      with_;  // with whom, and when last; each exchange is stored for both
  uint64_t moment_ = 0;
};

}  // namespace Kalvora::MMO
