// How much there is of something that has a maximum, as a view shows it: a text, a picture that fills, a slider, or
// some of them.
//
//   "uiGageHp": { "textValue": "#HpLabel", "imageGage": "#HpFill" }        uiGageHp.Update(currentHp, maxHp);
#pragma once

#include "core/localisation/LanguageManager.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

struct UIGageValue {
  enum class DisplayType : uint8_t { CurrentByMax, Percentage };
  static void Describe(ClassBuilder<UIGageValue>& gage);

  DisplayType displayType = DisplayType::CurrentByMax;
  Ref<TextWrapper> textValue;
  Ref<engine::Image> imageGage;
  Ref<engine::Slider> sliderGage;
  UILocaleKeySetting formatCurrentByMax = UIFormatKeys::UI_FORMAT_SIMPLE_MIN_BY_MAX;
  std::string formatCurrentAmount = "N0";
  std::string formatMaxAmount = "N0";
  UILocaleKeySetting formatPercentage = UIFormatKeys::UI_FORMAT_SIMPLE_PERCENTAGE;
  std::string formatPercentageAmount = "N0";

  float rate = 0;  // 1 is full; so is what has no maximum

  void Update(int32_t current, int32_t max);
  void Update(float current, float max);
  void SetVisible(bool isVisible);

 private:
  template <class Number>
  void Show(Number current, Number max);
};

}  // namespace Kalvora
