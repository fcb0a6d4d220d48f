#include "ui/framework/TwoLooks.h"

namespace Kalvora {

// ---------------------------------------------------------------- colours

void TwoColors::Describe(ClassBuilder<TwoColors>& looks) {
  looks.Fields<&TwoColors::settings>()
      .Methods<&TwoColors::SetDefaultColorByGraphic, &TwoColors::SwapDefaultColorAndSelectedColor>();
}
void TwoColors::Setting::Describe(ClassBuilder<Setting>& setting) {
  setting.Fields<&Setting::graphic, &Setting::defaultColor, &Setting::selectedColor>();
}
void TwoColors::Show(bool on) {
  for (const Setting& setting : settings)
    if (setting.graphic) setting.graphic->SetColor(on ? setting.selectedColor : setting.defaultColor);
}
void TwoColors::SetDefaultColorByGraphic() {
  for (Setting& setting : settings)
    if (setting.graphic) setting.defaultColor = setting.graphic->GetColor();
}
void TwoColors::SwapDefaultColorAndSelectedColor() {
  for (Setting& setting : settings) std::swap(setting.defaultColor, setting.selectedColor);
}

// ---------------------------------------------------------------- pictures

void TwoSprites::Describe(ClassBuilder<TwoSprites>& looks) {
  looks.Fields<&TwoSprites::settings>()
      .Methods<&TwoSprites::SetDefaultSpriteByImage, &TwoSprites::SetImageByDefaultSprite,
               &TwoSprites::SwapDefaultSpriteAndSelectedSprite>();
}
void TwoSprites::Setting::Describe(ClassBuilder<Setting>& setting) {
  setting.Fields<&Setting::image, &Setting::defaultSprite, &Setting::selectedSprite>();
}
void TwoSprites::Show(bool on) {
  for (const Setting& setting : settings)
    if (setting.image) setting.image->SetSprite(on ? setting.selectedSprite : setting.defaultSprite);
}
void TwoSprites::SetDefaultSpriteByImage() {
  for (Setting& setting : settings)
    if (setting.image) setting.defaultSprite = setting.image->GetSprite();
}
void TwoSprites::SwapDefaultSpriteAndSelectedSprite() {
  for (Setting& setting : settings) std::swap(setting.defaultSprite, setting.selectedSprite);
}

// ---------------------------------------------------------------- objects

void TwoObjects::Describe(ClassBuilder<TwoObjects>& looks) {
  looks.Fields<&TwoObjects::settings>()
      .Methods<&TwoObjects::SetActiveDefaultObject, &TwoObjects::SwapDefaultObjectAndSelectedObject>();
}
void TwoObjects::Setting::Describe(ClassBuilder<Setting>& setting) {
  setting.Fields<&Setting::defaultObject, &Setting::selectedObject>();
}
void TwoObjects::Show(bool on) {
  for (const Setting& setting : settings) {
    if (setting.defaultObject) setting.defaultObject->SetActive(!on);
    if (setting.selectedObject) setting.selectedObject->SetActive(on);
  }
}
void TwoObjects::SwapDefaultObjectAndSelectedObject() {
  for (Setting& setting : settings) std::swap(setting.defaultObject, setting.selectedObject);
}

}  // namespace Kalvora
