#pragma once

#include <sodium.h>

#include "engine/base/Random.h"

// While it lives, ids and secrets come from a seed, so that a run that is stepped by hand can be repeated exactly.
class SeededIds {
 public:
  explicit SeededIds(uint64_t seed) {
    Source() = engine::Random(seed);
    static randombytes_implementation seeded{.implementation_name = [] { return "seeded"; },
                                             .random = [] { return static_cast<uint32_t>(Source().NextBits()); },
                                             .buf =
                                                 [](void* to, size_t size) {
                                                   for (auto* byte = static_cast<uint8_t*>(to); size > 0; --size)
                                                     *byte++ = static_cast<uint8_t>(Source().NextBits());
                                                 }};
    randombytes_set_implementation(&seeded);
  }
  ~SeededIds() { randombytes_set_implementation(&randombytes_sysrandom_implementation); }
  SeededIds(const SeededIds&) = delete;

 private:
  static engine::Random& Source() {
    static engine::Random source(0);
    return source;
  }
};
