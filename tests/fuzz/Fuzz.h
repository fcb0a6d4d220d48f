// Something that reads what strangers send. libFuzzer looks for bytes that break it (tests/fuzz/run); what it finds
// goes into tests/fuzz/cases/NAME/ and is read by every ./check from then on.
//
//   static const FuzzTarget frames("frames", [](std::span<const uint8_t> bytes) { ... });
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

struct FuzzTarget {
  FuzzTarget(std::string name, std::function<void(std::span<const uint8_t>)> read);
  static std::vector<FuzzTarget>& All();

  std::string name;
  std::function<void(std::span<const uint8_t>)> read;
};
