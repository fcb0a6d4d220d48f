/*
 * Raises onEscape on the first press of Escape; repeats while it is held return true too but raise
 * nothing.
 */
#include "ui/framework/UIEscape.h"

namespace Kalvora {

static const engine::Register<UIEscape> registered;

void UIEscape::Describe(ClassBuilder<UIEscape>& escape) { escape.Fields<&UIEscape::onEscape>(); }

bool UIEscape::OnKey(const engine::KeyPressed& key) {
  if (key.key != engine::KeyCode::Escape) return false;
  if (!key.repeated) onEscape.Raise();
  return true;
}

}  // namespace Kalvora
