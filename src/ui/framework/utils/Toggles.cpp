#include "ui/framework/utils/Toggles.h"

namespace Kalvora {

static const engine::Register<ToggleActiveObject, ToggleGraphicColor, ToggleImageSprite, ToggleActivator> registered;

void BaseToggleLook::Awake() { toggle_ = gameObject->GetComponent<engine::Toggle>(); }
void BaseToggleLook::OnEnable() { Apply(dirtyIsOn_ = false); }
void BaseToggleLook::Update() {
  if (toggle_ && toggle_->IsOn() != dirtyIsOn_) Apply(dirtyIsOn_ = toggle_->IsOn());
}

// ---------------------------------------------------------------------------------------------- objects

void ToggleActiveObject::Describe(ClassBuilder<ToggleActiveObject>& look) {
  look.Fields<&ToggleActiveObject::settings>()
      .Methods<&ToggleActiveObject::SetActiveDefaultObject, &ToggleActiveObject::SwapDefaultObjectAndSelectedObject>();
}
void ToggleActiveObject::Setting::Describe(ClassBuilder<Setting>& setting) {
  setting.Fields<&Setting::defaultObject, &Setting::selectedObject>();
}
void ToggleActiveObject::Apply(bool isOn) {
  for (const Setting& setting : settings) {
    if (setting.defaultObject) setting.defaultObject->SetActive(!isOn);
    if (setting.selectedObject) setting.selectedObject->SetActive(isOn);
  }
}
void ToggleActiveObject::SwapDefaultObjectAndSelectedObject() {
  for (Setting& setting : settings) std::swap(setting.defaultObject, setting.selectedObject);
}

// ---------------------------------------------------------------------------------------------- colours

void ToggleGraphicColor::Describe(ClassBuilder<ToggleGraphicColor>& look) {
  look.Fields<&ToggleGraphicColor::settings>()
      .Methods<&ToggleGraphicColor::SetDefaultColorByGraphic, &ToggleGraphicColor::SwapDefaultColorAndSelectedColor>();
}
void ToggleGraphicColor::Setting::Describe(ClassBuilder<Setting>& setting) {
  setting.Fields<&Setting::graphic, &Setting::defaultColor, &Setting::selectedColor>();
}
void ToggleGraphicColor::Apply(bool isOn) {
  for (const Setting& setting : settings)
    if (setting.graphic) setting.graphic->SetColor(isOn ? setting.selectedColor : setting.defaultColor);
}
void ToggleGraphicColor::SetDefaultColorByGraphic() {
  for (Setting& setting : settings)
    if (setting.graphic) setting.defaultColor = setting.graphic->GetColor();
}
void ToggleGraphicColor::SwapDefaultColorAndSelectedColor() {
  for (Setting& setting : settings) std::swap(setting.defaultColor, setting.selectedColor);
}

// ---------------------------------------------------------------------------------------------- pictures

void ToggleImageSprite::Describe(ClassBuilder<ToggleImageSprite>& look) {
  look.Fields<&ToggleImageSprite::settings>()
      .Methods<&ToggleImageSprite::SetDefaultSpriteByImage, &ToggleImageSprite::SetImageByDefaultSprite,
               &ToggleImageSprite::SwapDefaultSpriteAndSelectedSprite>();
}
void ToggleImageSprite::Setting::Describe(ClassBuilder<Setting>& setting) {
  setting.Fields<&Setting::image, &Setting::defaultSprite, &Setting::selectedSprite>();
}
void ToggleImageSprite::Apply(bool isOn) {
  for (const Setting& setting : settings)
    if (setting.image) setting.image->SetSprite(isOn ? setting.selectedSprite : setting.defaultSprite);
}
void ToggleImageSprite::SetDefaultSpriteByImage() {
  for (Setting& setting : settings)
    if (setting.image) setting.defaultSprite = setting.image->GetSprite();
}
void ToggleImageSprite::SwapDefaultSpriteAndSelectedSprite() {
  for (Setting& setting : settings) std::swap(setting.defaultSprite, setting.selectedSprite);
}

// ---------------------------------------------------------------------------------------------- any toggle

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
