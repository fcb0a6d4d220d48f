// A reader of bytes from strangers. tests/fuzz/run lets libFuzzer search for input that breaks it. Found cases are kept
// in tests/fuzz/cases/NAME/, and every ./check reads them.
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

// Splits the input into packets: two bytes of length, then the packet, or what is left.
template <class Use>
void ForEachPacket(std::span<const uint8_t> bytes, const Use& use) {
  engine::ByteReader reader(bytes);
  while (reader.Left() > 2) {
    const size_t size = reader.Read<uint16_t>();
    use(reader.ReadBytes(std::min(size, reader.Left())));
  }
}
