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
  if (const engine::Modal* modal = engine::Modal::Front(); modal && modal->gameObject != &ui.CacheRoot())
    return false;  // also one that the panel asks itself: a letter would be gone that is being written there
  return (!buttonName.empty() && InputManager::GetButtonDown(buttonName)) ||
         engine::Input::Current().IsPressed(keyCode);
}

void UIToggler::Update() {
  if (ui && IsCalled(*ui, keyCode, buttonName)) ui->Toggle();
}

}  // namespace Kalvora
