// Colours by name: "red", "#ff8000", "#ff800080", and those the game names in assets/colors.json: { "gold": "#e2b04a"
// }. Every colour in a file and every colour tag in a text may be written so.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/base/Math.h"

namespace engine {

class Colors {
 public:
  std::optional<Color> Find(std::string_view text) const;
  void SetName(std::string name, Color color);

 private:
  std::unordered_map<std::string, Color> names_;
};

}  // namespace engine
