// What a host reads while his servers run, each line with the time and the server that speaks:
//
//   18:30:05 Willowmere: answers on port 8000
//   18:42:11 Willowmere: Warning: the central server is away
//
// That is what servers tell of themselves, and what goes wrong. The rest is in their log files.
#pragma once

#include <string>

#include "engine/base/Log.h"

namespace Kalvora {

class ServerConsole {
 public:
  static constexpr std::string_view TELLS = "Host";  // the tag of what a host should know though nothing is wrong
  explicit ServerConsole(std::string speaker);       // the server's name; empty: lines begin without one
  ~ServerConsole();
  ServerConsole(const ServerConsole&) = delete;

  static std::string LineOf(std::string_view speaker, const engine::LogLine& line);  // empty: not for the terminal

 private:
  engine::LogListener listener_;
};

}  // namespace Kalvora
