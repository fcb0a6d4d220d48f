#include "engine/ui/Button.h"

namespace engine {

static const Register<Button> registered;
static const ObjectKeys<Button> keys({"onClick"}, KeysOf::Below);

void Button::Describe(ClassBuilder<Button>& button) { button.Fields<&Button::onClick>().Methods<&Button::Click>(); }

void Button::Click() {
  if (!IsInteractable()) return;
  PlaySound();
  onClick.Raise();
}
void Button::OnPointerClick(const PointerEvent& event) {
  if (event.button == 0) Click();
}
bool Button::OnKey(const KeyPressed& key) {
  if (!Confirms(key)) return false;
  Click();
  return true;
}

}  // namespace engine
