/*
 * Both Update overloads go through Show, which works out the fill rate and brings whichever of the
 * text, picture and slider are set up to date.
 */
#include "ui/framework/UIGageValue.h"

#include "ui/framework/localisation/FormatText.h"

namespace Kalvora {

void UIGageValue::Describe(ClassBuilder<UIGageValue>& gage) {
  gage.Fields<&UIGageValue::displayType, &UIGageValue::textValue, &UIGageValue::imageGage, &UIGageValue::sliderGage,
              &UIGageValue::formatCurrentByMax, &UIGageValue::formatCurrentAmount, &UIGageValue::formatMaxAmount,
              &UIGageValue::formatPercentage, &UIGageValue::formatPercentageAmount>();
}

// Whole numbers are written as such: a float can't tell millions of experience apart.
template <class Number>
void UIGageValue::Show(Number current, Number max) {
  using engine::Format;
  // 30 of 120 gives 0.25, written as 25 in Percentage mode. A max of 0 counts as full, which also
  // avoids the division. The rate isn't clamped: 150 of 100 gives 1.5.
  rate = max == 0 ? 1 : static_cast<float>(current) / static_cast<float>(max);
  if (textValue && displayType == DisplayType::CurrentByMax)
    textValue->SetText(Format(formatCurrentByMax.ToFormat(), FormatNumber(current, formatCurrentAmount),
                              FormatNumber(max, formatMaxAmount)));
  if (textValue && displayType == DisplayType::Percentage)
    textValue->SetText(Format(formatPercentage.ToFormat(), FormatNumber(rate * 100, formatPercentageAmount)));
  if (imageGage) imageGage->SetFill(rate);
  if (sliderGage) {
    // The slider gets the raw amounts, not the rate, and its maximum first, so that the new value
    // is not set against the old maximum.
    sliderGage->SetMaximum(static_cast<float>(max));
    sliderGage->SetValue(static_cast<float>(current));
  }
}
void UIGageValue::Update(int32_t current, int32_t max) { Show(current, max); }
void UIGageValue::Update(float current, float max) { Show(current, max); }

void UIGageValue::SetVisible(bool isVisible) {
  if (textValue) textValue->SetGameObjectActive(isVisible);
  if (imageGage) imageGage->gameObject->SetActive(isVisible);
  if (sliderGage) sliderGage->gameObject->SetActive(isVisible);
}

}  // namespace Kalvora
