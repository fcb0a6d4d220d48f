#include "ui/framework/utils/Toggles.h"

namespace Kalvora {

static const engine::Register<ToggleActiveObject, ToggleGraphicColor, ToggleImageSprite, ToggleActivator> registered;

void ToggleActivator::Describe(ClassBuilder<ToggleActivator>& activator) {
  activator.Fields<&ToggleActivator::toggle, &ToggleActivator::turnOnObjects, &ToggleActivator::turnOffObjects>()
      .Methods<&ToggleActivator::OnToggle>();
}
void ToggleActivator::OnEnable() {
  if (toggle) toggle->onValueChanged.Add(this, &ToggleActivator::OnToggle);
}
void ToggleActivator::OnDisable() {
  if (toggle) toggle->onValueChanged.Remove(this, &ToggleActivator::OnToggle);
}
void ToggleActivator::OnToggle(bool isOn) {
  for (const auto& object : turnOnObjects)
    if (object) object->SetActive(isOn);
  for (const auto& object : turnOffObjects)
    if (object) object->SetActive(!isOn);
}

}  // namespace Kalvora
