#include "tests/fuzz/Fuzz.h"

#include <cstdio>
#include <cstdlib>

#include "engine/base/Log.h"

FuzzTarget::FuzzTarget(std::string name, std::function<void(std::span<const uint8_t>)> read)
    : name(std::move(name)), read(std::move(read)) {
  All().push_back(*this);
}

std::vector<FuzzTarget>& FuzzTarget::All() {
  static std::vector<FuzzTarget> all;
  return all;
}

// The entry point for libFuzzer. One program holds all targets; FUZZ_TARGET names the one to run.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const FuzzTarget& target = []() -> const FuzzTarget& {
    engine::SetLogLevel(engine::LogLevel::Critical);
    const std::string wanted = std::getenv("FUZZ_TARGET") ? std::getenv("FUZZ_TARGET") : "";
    for (const FuzzTarget& each : FuzzTarget::All())
      if (each.name == wanted) return each;
    std::fprintf(stderr, "FUZZ_TARGET must be one of:");
    for (const FuzzTarget& each : FuzzTarget::All()) std::fprintf(stderr, " %s", each.name.c_str());
    std::fprintf(stderr, "\n");
    std::exit(1);
  }();
  target.read({data, size});
  return 0;
}
