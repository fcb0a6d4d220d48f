#include "ui/framework/UIToggler.h"

#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/ui/Modal.h"
#include "presentation/control/input/InputManager.h"

namespace Kalvora {

static const engine::Register<UIToggler> registered;

void UIToggler::Describe(ClassBuilder<UIToggler>& toggler) {
  toggler.Fields<&UIToggler::ui, &UIToggler::keyCode, &UIToggler::buttonName>();
}

void UIToggler::Update() {
  if (!ui || GenericUtils::IsFocusInputField()) return;
  if (const engine::Modal* modal = engine::Modal::Front(); modal && !modal->gameObject->IsChildOf(ui->CacheRoot()))
    return;
  const bool isNamePressed = !buttonName.empty() && InputManager::GetButtonDown(buttonName);
  if (isNamePressed || engine::Input::Current().IsPressed(keyCode)) ui->Toggle();
}

}  // namespace Kalvora
