// Starts a game from the command line, without the home screen; also for headless runs.
#pragma once

#include <string>

namespace Kalvora {

struct QuickStart {
  enum class Kind { None, Alone, Host, Join } kind = Kind::None;
  std::string address;         // of the host; "lan": the first one that is heard on this network
  std::string name;            // of the character, which is made when there is none; empty: the one played last
  std::string characterClass;  // of a new character; empty: the first one

  // Once the first scene is there: goes on when the game has loaded its data. False, with the reason, when it can't, or
  // when that scene would show nothing.
  bool Begin(std::string& error) const;
};

}  // namespace Kalvora
