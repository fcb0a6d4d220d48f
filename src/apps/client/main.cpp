// The game as players start it.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <thread>

#include "engine/object/App.h"

namespace {

constexpr std::string_view HELP =
    "kalvora [options]\n"
    "  --frames N     stop after N frames\n"
    "  --headless     run without a window\n"
    "  --help         this text\n";

double Seconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace

int main(int argc, char** argv) {
  int64_t frames = -1;
  for (int i = 1; i < argc; ++i) {
    const std::string_view option = argv[i];
    if (option == "--frames" && i + 1 < argc) frames = std::atoll(argv[++i]);
    else if (option == "--headless") continue;
    else if (option == "--help") return std::fputs(HELP.data(), stdout), 0;
    else return std::fprintf(stderr, "There is no option %s.\n%s", argv[i], HELP.data()), 2;
  }

  engine::App app;
  double last = Seconds();
  while (!app.IsQuitting() && frames-- != 0) {
    const double now = Seconds();
    app.Step(now - last);
    last = now;
    std::this_thread::sleep_for(std::chrono::duration<double>(last + 1.0 / app.targetFrameRate - Seconds()));
  }
  return app.ExitCode();
}
