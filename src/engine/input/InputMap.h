// Which keys, buttons and movements stand behind each name the game asks for. The project's own is assets/Input.json:
//
//   { "class": "InputMap", "entries": [
//       { "name": "Horizontal", "positive": ["D", "RightArrow"], "negative": ["A", "LeftArrow"] },
//       { "name": "Jump", "positive": ["Space"] },
//       { "name": "Mouse X", "source": "PointerX", "scale": 0.1 } ] }
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/input/KeyCode.h"
#include "engine/object/Assets.h"

namespace engine {

enum class InputSource : uint8_t { Keys, PointerX, PointerY, Wheel };

struct InputEntry {
  std::string name;  // several entries may share one: any of them answers
  InputSource source = InputSource::Keys;
  std::vector<KeyCode> positive;  // as a button, these press it
  std::vector<KeyCode> negative;
  float scale = 1;      // of pointer and wheel
  float speed = 3;      // how fast the smoothed value follows, in units a second
  bool snap = true;     // turning round begins at 0
  float perSecond = 0;  // keys move the axis as a pointer does: by so much a second
  static void Describe(ClassBuilder<InputEntry>& entry);
};

class InputMap : public Described<InputMap, Asset> {
 public:
  static void Describe(ClassBuilder<InputMap>& map);
  std::vector<InputEntry> entries;
};

}  // namespace engine
