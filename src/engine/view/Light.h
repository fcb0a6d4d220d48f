// The sun: light that comes from one direction, everywhere the same. Its object looks where the light goes.
#pragma once

#include "engine/object/GameObject.h"

namespace engine {

class Light : public Described<Light, Component> {
 public:
  static void Describe(ClassBuilder<Light>& light);
  static Light* Sun();  // the first active one; null at none

  Color color = Color::White();
  float intensity = 1;
  bool castsShadows = true;

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace engine
