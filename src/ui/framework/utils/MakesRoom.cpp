/*
 * Changes the right margin of a neighbouring rectangle as the component is enabled or disabled,
 * and keeps its anchor and other margins.
 */
#include "ui/framework/utils/MakesRoom.h"

namespace Kalvora {

static const engine::Register<MakesRoom> registered;

void MakesRoom::Describe(ClassBuilder<MakesRoom>& component) {
  component.Fields<&MakesRoom::neighbour, &MakesRoom::right, &MakesRoom::rightAlone>();
}

void MakesRoom::SetMargin(float margin) {
  if (!neighbour) return;
  engine::Margins margins = neighbour->margins;
  margins.right = margin;
  neighbour->SetAnchor(neighbour->anchor, margins);
}

}  // namespace Kalvora
