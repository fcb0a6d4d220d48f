// The light that comes from everywhere, the sky, and the haze before it. A scene brings its own:
//
//   { "name": "Sky", "SceneAtmosphere": { "ambient": "#8090b0", "fogDistance": 200 } }
//
// The sky's colours are those of a clear day; it darkens with the sun and the ambient light.
#pragma once

#include "engine/object/Component.h"

namespace engine {

struct Atmosphere {
  static Atmosphere& Current();

  Color ambient{0.45f, 0.5f, 0.6f};  // from above; the ground gives back a warmer part of it
  Color zenith{0.25f, 0.5f, 0.85f};
  Color horizon{0.75f, 0.87f, 0.95f};
  Color moonlight{0.25f, 0.31f, 0.46f};  // while the sun is down
  float fogDistance = 300;               // where only a third of a thing's own colour is left; 0: no haze
};

class SceneAtmosphere : public Described<SceneAtmosphere, Component>, public Atmosphere {
 public:
  static void Describe(ClassBuilder<SceneAtmosphere>& atmosphere);

 protected:
  void OnEnable() override { Atmosphere::Current() = *this; }
  void OnDisable() override { Atmosphere::Current() = {}; }
};

}  // namespace engine
