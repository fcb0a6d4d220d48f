// Slows down whoever guesses passwords, and keeps nobody out of his own account by it:
//
//   - Each address has a few tries at an account, and then waits longer and longer: for hours at last, or for
//     minutes where somebody has logged in before. A program that has counts as an address of its own: neighbours who
//     guess don't keep its player waiting.
//   - All those together who have never logged in from where they are have some more, and then one every ten seconds.
//     Whoever has tried least comes first: so its owner gets in from a new place too, however many guess.
//
// Names that nobody has are treated alike.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <unordered_map>

#include "engine/base/Sweeper.h"
#include "engine/net/Allowance.h"
#include "engine/object/Object.h"
#include "engine/task/Task.h"

namespace Kalvora::MMO {

class LoginGuesses : public engine::Object {
 public:
  // Done when this try may be looked at. False: its turn would come so late that whoever asks has given up.
  engine::Task<bool> Turn(std::string account, std::string address, bool isKnownThere);
  void WasRight(const std::string& account, const std::string& address);

 private:
  struct Tries {      // from one address, at one account
    int count = 0;    // since the last that was right
    double next = 0;  // when another one is looked at
  };
  struct Strangers {  // at one account
    engine::Allowance tries{0.1, 50};
    std::multiset<int> waiting;  // with how many tries each
    double last = 0;
  };
  static std::string KeyOf(const std::string& account, const std::string& address);
  void ForgetOld(double now);
  static constexpr size_t FEW = 10'000;

  // By digests of the names, however long those are: nobody finds two names that have the same.
  std::unordered_map<std::string, Tries> tries_;
  std::unordered_map<std::string, std::shared_ptr<Strangers>> strangers_;
  engine::Sweeper triesSweeper_{FEW}, strangersSweeper_{FEW};
};

}  // namespace Kalvora::MMO
