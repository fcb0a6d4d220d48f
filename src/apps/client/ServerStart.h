// The online game's servers, started from the command line: "--server" makes this program one or more of them (which,
// MMOServerInstance.h tells), "--serve" starts all that one machine needs, each as a program of its own, and starts
// again what dies.
#pragma once

#include <csignal>
#include <filesystem>
#include <string>
#include <vector>

namespace Kalvora {

struct ServerStart {
  std::string configFile;              // none: data/server.json, made when it is missing
  std::vector<std::string> arguments;  // the servers' own: "-mapId" "Willowmere"
  int parent = 0;                      // the program that it is a part of, and ends with; 0: a host has started it

  // Adds an argument of the command line. A password is overwritten there: other users of this machine can read that
  // line.
  void Add(char* argument);

  // For an App whose scene "Servers" is about to load.
  void Prepare(const std::filesystem::path& data) const;
  // Everything is saved and ended in order; then the App quits.
  static void Stop();

  int Serve(const std::filesystem::path& data, const volatile std::sig_atomic_t& isAskedToEnd) const;  // exit code

 private:
  std::filesystem::path ConfigIn(const std::filesystem::path& data) const;
};

}  // namespace Kalvora
