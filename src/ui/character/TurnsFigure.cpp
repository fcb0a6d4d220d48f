/*
 * Turns a figure about its upright axis by sideways drags.
 */
#include "ui/character/TurnsFigure.h"

#include "core/Names.h"
#include "engine/input/Input.h"

namespace Kalvora {

static const engine::Register<TurnsFigure> registered;

void TurnsFigure::Describe(ClassBuilder<TurnsFigure>& component) { component.Fields<&TurnsFigure::figure>(); }

void TurnsFigure::OnDrag(const engine::PointerEvent& event) {
  constexpr float DEGREES_A_SCREEN = 540;  // across its height, so that it feels alike in every window
  if (!figure) return;
  // At least 1, so that a height of 0 can't divide by zero.
  const float way = event.movement.x / static_cast<float>(std::max(1, engine::Input::Current().screenHeight));
  // Half a screen height of movement gives 0.5 * 540, a turn of -270 degrees.
  figure->transform.SetLocalRotation(Quaternion::Euler({0, -way * DEGREES_A_SCREEN, 0}) *
                                     figure->transform.LocalRotation());
}

}  // namespace Kalvora
