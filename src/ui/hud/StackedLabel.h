// Keeps name plates readable: where heads are close together on the screen, their names are stacked. The lowest one
// keeps its place. A whole crowd overlaps: a name never goes far from its head.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class Rectangle;
}

namespace Kalvora {

class StackedLabel : public Described<StackedLabel, Component> {
 public:
  static void Describe(ClassBuilder<StackedLabel>& label);
  Ref<engine::Rectangle> lines;  // what is written: it goes up within the label
  bool keepsPlace = false;       // the others make room for it

  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class StackedLabels;
  float lift_ = 0;  // in units of its canvas
};

}  // namespace Kalvora
