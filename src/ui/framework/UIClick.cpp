#include "ui/framework/UIClick.h"

namespace Kalvora {

static const engine::Register<UIClick> registered;

void UIClick::Describe(ClassBuilder<UIClick>& click) {
  click.Fields<&UIClick::onLeftClick, &UIClick::onMiddleClick, &UIClick::onRightClick>();
}

void UIClick::OnPointerClick(const engine::PointerEvent& event) {
  switch (event.button) {
    case 0:
      return onLeftClick.Raise();
    case 1:
      return onRightClick.Raise();
    case 2:
      return onMiddleClick.Raise();
    default:
      return;
  }
}

}  // namespace Kalvora
