// Who has dealt with whom since they were kept last. Whoever has dealt with somebody is kept together with him, and
// with all whom that one has dealt with.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Kalvora::MMO {

class Deals {
 public:
  void Add(const std::string& one, const std::string& other) { with_[one][other] = with_[other][one] = ++moment_; }
  bool Has(const std::string& one) const { return with_.contains(one); }
  uint64_t Moment() const { return moment_; }  // of the last one

  std::set<std::string> AllWith(const std::string& one) const {  // himself too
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

  // All of his up to that moment are kept. Only his are looked through: on a full map hundreds are kept in a frame.
  void Forget(const std::string& one, uint64_t upTo) {
    const auto his = with_.find(one);
    if (his == with_.end()) return;
    std::erase_if(his->second, [&](const auto& deal) {
      const auto& [other, moment] = deal;
      if (moment > upTo) return false;
      const auto others = with_.find(other);
      others->second.erase(one);
      if (others->second.empty()) with_.erase(others);
      return true;
    });
    if (his->second.empty()) with_.erase(his);
  }
  // `all` have dealt with nobody else.
  void Forget(const std::set<std::string>& all) {
    for (const std::string& one : all) with_.erase(one);
  }
  void Clear() { with_.clear(); }

 private:
  std::map<std::string, std::map<std::string, uint64_t>> with_;  // and when last; each deal stands with both
  uint64_t moment_ = 0;
};

}  // namespace Kalvora::MMO
