#include "ui/framework/TwoLooks.h"

namespace Kalvora {

void TwoColors::Describe(ClassBuilder<TwoColors>& setting) {
  setting.Fields<&TwoColors::graphic, &TwoColors::defaultColor, &TwoColors::selectedColor>();
}
void TwoSprites::Describe(ClassBuilder<TwoSprites>& setting) {
  setting.Fields<&TwoSprites::image, &TwoSprites::defaultSprite, &TwoSprites::selectedSprite>();
}
void TwoObjects::Describe(ClassBuilder<TwoObjects>& setting) {
  setting.Fields<&TwoObjects::defaultObject, &TwoObjects::selectedObject>();
}

void TwoColors::Show(bool selected) const {
  if (graphic) graphic->SetColor(selected ? selectedColor : defaultColor);
}
void TwoSprites::Show(bool selected) const {
  if (image) image->SetSprite(selected ? selectedSprite : defaultSprite);
}
void TwoObjects::Show(bool selected) const {
  if (defaultObject) defaultObject->SetActive(!selected);
  if (selectedObject) selectedObject->SetActive(selected);
}

}  // namespace Kalvora
