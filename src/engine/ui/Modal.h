// On a dialog that has to be answered first: while it is shown, keys reach no widget behind it. What covers the screen
// below it keeps the pointer away. When it goes, the keys are back where they were; and so they are when it is shown
// again.
//
// Return, escape and whatever else the selected control has no use for go to the components beside it that have an ear
// for keys (IKeys).
#pragma once

#include "engine/object/GameObject.h"

namespace engine {

class Modal : public Described<Modal, Component> {
 public:
  static Modal* Front();                        // of those on the topmost canvas, the one that was shown last
  static void GiveKeysTo(GameObject& control);  // at once, or when the question before it is answered
  void SelectFirst();                           // its first text field or, when it has none, its first button

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  Ref<GameObject> selectedBefore_;  // outside
  Ref<GameObject> selectedHere_;    // when it was last shown
};

}  // namespace engine
