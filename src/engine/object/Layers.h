// The 32 layers that game objects lie on, by name. Some are the engine's; the game names others in assets/layers.json:
// { "Character": 8, "Building": 9 }.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

class Layers {
 public:
  static constexpr int DEFAULT = 0, TRANSPARENT_EFFECTS = 1, IGNORE_RAYCAST = 2, WATER = 4;

  int IndexOf(std::string_view name) const {  // -1 when there is none
    for (int i = 0; i < 32; ++i)
      if (!names_[i].empty() && names_[i] == name) return i;
    return -1;
  }
  void SetName(int layer, std::string name) { names_[layer & 31] = std::move(name); }

 private:
  std::string names_[32] = {"Default", "TransparentFX", "Ignore Raycast", "", "Water"};
};

// A set of layers, one bit each.
struct LayerMask {
  int32_t value = 0;
  static constexpr int32_t ALL = -1;
  constexpr bool Has(int layer) const { return value >> layer & 1; }
  constexpr bool operator==(const LayerMask&) const = default;
};

}  // namespace engine
