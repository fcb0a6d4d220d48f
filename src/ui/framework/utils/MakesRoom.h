// Takes room from its neighbour while it is shown: a list is wider without its scrollbar.
//
//   { "name": "Bar", "template": "ui/Scrollbar", "MakesRoom": { "neighbour": "#View", "right": 26, "rightAlone": 8 } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Rectangle.h"

namespace Kalvora {

class MakesRoom : public Described<MakesRoom, Component> {
 public:
  static void Describe(ClassBuilder<MakesRoom>& component);
  Ref<engine::Rectangle> neighbour;
  float right = 0, rightAlone = 0;  // its right margin

 protected:
  void OnEnable() override { SetMargin(right); }
  void OnDisable() override { SetMargin(rightAlone); }

 private:
  void SetMargin(float margin);
};

}  // namespace Kalvora
