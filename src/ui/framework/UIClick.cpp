#include "ui/framework/UIClick.h"

namespace Kalvora {

static const engine::Register<UIClick, UIDoubleClick> registered;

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

void UIDoubleClick::Describe(ClassBuilder<UIDoubleClick>& click) { click.Fields<&UIDoubleClick::onDoubleClick>(); }
void UIDoubleClick::OnPointerClick(const engine::PointerEvent& event) {
  if (event.button == 0 && event.clicks == 2) onDoubleClick.Raise();
}

}  // namespace Kalvora
