// Characters on their way to somewhere: each is expected for a while.
#pragma once

#include <map>
#include <string>

#include "engine/object/App.h"

namespace Kalvora::MMO {

class ExpectedCharacters {
 public:
  static constexpr double TO_COME_SECONDS = 60;

  void Expect(const std::string& characterId, double seconds = TO_COME_SECONDS) {
    std::erase_if(until_, [](const auto& each) { return Now() >= each.second; });
    until_[characterId] = Now() + seconds;
  }
  void Forget(const std::string& characterId) { until_.erase(characterId); }
  void Clear() { until_.clear(); }
  bool Has(const std::string& characterId) const {
    const auto found = until_.find(characterId);
    return found != until_.end() && Now() < found->second;
  }

 private:
  static double Now() { return engine::App::Current().time.unscaledTime; }
  std::map<std::string, double> until_;
};

}  // namespace Kalvora::MMO
