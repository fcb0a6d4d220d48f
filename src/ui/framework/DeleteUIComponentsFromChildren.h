// A tool for designers: leaves only the widgets of a copied layout, to make another window of them.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class DeleteUIComponentsFromChildren : public Described<DeleteUIComponentsFromChildren, Component> {
 public:
  static void Describe(ClassBuilder<DeleteUIComponentsFromChildren>& tool);
  void DeleteUIComponents();  // panels, and what takes fingers, on its object and below
};

}  // namespace Kalvora
