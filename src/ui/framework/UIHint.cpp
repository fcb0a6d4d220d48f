/*
 * Shows the note when the left pointer enters, and hides it when another one enters, a pointer
 * leaves or the component is disabled.
 */
#include "ui/framework/UIHint.h"

#include "ui/framework/FillWidgets.h"

namespace Kalvora {

static const engine::Register<UIHint> registered;

void UIHint::Describe(ClassBuilder<UIHint>& hint) { hint.Fields<&UIHint::note>(); }

void UIHint::OnPointerEnter(const engine::PointerEvent& event) {
  ShowWhen(event.pointer == engine::PointerEvent::LEFT, note);
}
void UIHint::OnPointerLeave(const engine::PointerEvent& /*event*/) { ShowWhen(false, note); }
void UIHint::OnDisable() { ShowWhen(false, note); }

}  // namespace Kalvora
