// The host's terminal: one line for each important event, with the time and the server's name:
//
//   18:30:05 Willowmere: answers on port 8000
//   18:42:11 Willowmere: Warning: the central server is away
//
// Shows status messages, warnings and errors. The rest is in the log files.
#pragma once

#include <string>

#include "engine/base/Log.h"

namespace Kalvora {

class ServerConsole {
 public:
  static constexpr std::string_view TELLS = "Host";  // the log tag of status messages for the host
  explicit ServerConsole(std::string speaker);       // the server's name; empty: lines begin without one
  ~ServerConsole();
  ServerConsole(const ServerConsole&) = delete;

  static std::string LineOf(std::string_view speaker, const engine::LogLine& line);  // empty: log file only

 private:
  engine::LogListener listener_;
};

}  // namespace Kalvora
