#include "ui/framework/UIGageValue.h"

#include "tests/kit/TestWindow.h"

using namespace Kalvora;

TEST(UIGageValue, ShowsItsRateInEveryWay) {
  TestWindow window(
      R"({ "name": "Hp", "template": "ui/Label" }, { "template": "ui/Bar" }, { "template": "ui/Slider" })");
  UIGageValue gage{.textValue = &window.Get<TextWrapper>("Hp"),
                   .imageGage = &window.Get<engine::Image>("Fill"),
                   .sliderGage = &window.Get<engine::Slider>("Slider")};
  const struct {
    float current, max, rate;
    const char *amounts, *percentage;
  } cases[] = {
      {1500, 2000, 0.75f, "1,500/2,000", "75%"}, {150, 100, 1.5f, "150/100", "150%"}, {0, 0, 1, "0/0", "100%"}};
  for (const auto& [current, max, rate, amounts, percentage] : cases) {
    gage.displayType = UIGageValue::DisplayType::CurrentByMax;
    gage.Update(engine::ToInt(current), engine::ToInt(max));
    EXPECT_EQ(gage.rate, rate);
    EXPECT_EQ(gage.textValue->GetText(), amounts);
    EXPECT_EQ(gage.imageGage->fill, rate);
    EXPECT_EQ(gage.sliderGage->Value(), std::min(current, max));
    gage.displayType = UIGageValue::DisplayType::Percentage;
    gage.Update(current, max);
    EXPECT_EQ(gage.textValue->GetText(), percentage);
  }
  gage.displayType = UIGageValue::DisplayType::CurrentByMax;
  gage.Update(123456789, 200000001);
  EXPECT_EQ(gage.textValue->GetText(), "123,456,789/200,000,001");
  gage.SetVisible(false);
  EXPECT_FALSE(gage.textValue->gameObject->IsActive() || gage.imageGage->gameObject->IsActive() ||
               gage.sliderGage->gameObject->IsActive());

  UIGageValue bare;
  bare.Update(1, 4);
  bare.SetVisible(true);
  EXPECT_EQ(bare.rate, 0.25f);
}
