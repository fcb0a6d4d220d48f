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

bool UIToggler::IsCalled(UIBase& ui, engine::KeyCode keyCode, const std::string& buttonName) {
  if (GenericUtils::IsFocusInputField()) return false;
  if (const engine::Modal* modal = engine::Modal::Front(); modal && !modal->gameObject->IsChildOf(ui.CacheRoot()))
    return false;
  return (!buttonName.empty() && InputManager::GetButtonDown(buttonName)) ||
         engine::Input::Current().IsPressed(keyCode);
}

void UIToggler::Update() {
  if (ui && IsCalled(*ui, keyCode, buttonName)) ui->Toggle();
}

}  // namespace Kalvora
