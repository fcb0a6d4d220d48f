// Turns a host name into addresses without making anyone wait: the system's look-up may take many seconds.
#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class DnsLookup {
 public:
  void Start(const std::string& host);  // replaces one that is under way
  bool Done() const { return answer_ && answer_->done; }
  // Numeric, the system's first choice first; none when the host is unknown. Only when done.
  const std::vector<std::string>& Addresses() const { return answer_->addresses; }

 private:
  struct Answer {
    std::atomic<bool> done = false;
    std::vector<std::string> addresses;
  };
  std::shared_ptr<Answer> answer_;  // shared with the thread that asks, which may outlive us
};

}  // namespace engine
