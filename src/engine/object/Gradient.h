// Colours along a way from 0 to 1: { "keys": [ { "at": 0, "color": "#203060" }, { "at": 0.5, "color": "#ffe0b0" } ] }.
#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/object/ClassInfo.h"

namespace engine {

struct Gradient {
  struct Key {
    float at = 0;
    Color color;
    static void Describe(ClassBuilder<Key>& key) { key.Fields<&Key::at, &Key::color>(); }
  };
  std::vector<Key> keys;  // in order of their place

  static void Describe(ClassBuilder<Gradient>& gradient) { gradient.Fields<&Gradient::keys>(); }

  // Blended between the two nearest keys, the outermost going on to the ends. White without any.
  Color Evaluate(float at) const {
    if (keys.empty()) return Color::White();
    const Key* before = &keys.front();
    for (const Key& key : keys) {
      if (key.at > at)
        return key.at > before->at ? Lerp(before->color, key.color, (at - before->at) / (key.at - before->at))
                                   : key.color;
      before = &key;
    }
    return before->color;
  }
};

}  // namespace engine
