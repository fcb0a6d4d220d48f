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

#include "engine/data/Bytes.h"

struct FuzzTarget {
  FuzzTarget(std::string name, std::function<void(std::span<const uint8_t>)> read);
  static std::vector<FuzzTarget>& All();

  std::string name;
  std::function<void(std::span<const uint8_t>)> read;
};

// The input as packets: each a length of two bytes and so many bytes, or what is left.
template <class Use>
void ForEachPacket(std::span<const uint8_t> bytes, const Use& use) {
  engine::ByteReader reader(bytes);
  while (reader.Left() > 2) {
    const size_t size = reader.Read<uint16_t>();
    use(reader.ReadBytes(std::min(size, reader.Left())));
  }
}
