// A button: pressed by mouse, finger or key, it raises onClick.
#pragma once

#include "engine/ui/Control.h"

namespace engine {

class Button : public Described<Button, Control>, public virtual IPointerClick, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<Button>& button);
  Event<> onClick;

  void Click();
  void OnPointerClick(const PointerEvent& event) override;
  bool OnKey(const KeyPressed& key) override;
};

}  // namespace engine
