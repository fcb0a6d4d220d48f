// Lets the player choose among the resolutions of the screen, in a dropdown or with two buttons and a text between.
#pragma once

#include "engine/ui/Dropdown.h"
#include "engine/view/Display.h"
#include "presentation/control/settings/GraphicSetting.h"

namespace Kalvora::GraphicSettings {

class ScreenResolutionSetting : public Described<ScreenResolutionSetting, BaseGraphicSetting> {
 public:
  static constexpr std::string_view SAVE_KEY_SCREEN_WIDTH = "GRAPHIC_SETTING_SCREEN_WIDTH";
  static constexpr std::string_view SAVE_KEY_SCREEN_HEIGHT = "GRAPHIC_SETTING_SCREEN_HEIGHT";
  static constexpr std::string_view SAVE_KEY_REFRESH_RATE = "GRAPHIC_SETTING_REFRESH_RATE";

  static void Describe(ClassBuilder<ScreenResolutionSetting>& setting);
  Ref<engine::BaseDropdown> dropdown;
  Ref<engine::BaseText> text;
  std::string format = "{0}x{1} @ {2}Hz", formatWithoutRate = "{0}x{1}";  // for screens that don't tell their rate

  static void Load();  // the player's choice of an earlier day
  void UpdateOptions();
  void OnClickPrevious() { OnValueChanged(currentSetting - 1); }
  void OnClickNext() { OnValueChanged(currentSetting + 1); }
  void OnValueChanged(int32_t index);  // beyond either end: the last one there

  void Start() override;
  void Update() override;

 protected:
  void ApplyPicked() override;

 private:
  static std::vector<engine::Resolution> Choices();
  int32_t CurrentOption() const;

  std::vector<engine::Resolution> resolutions_;  // those the options stand for
  std::vector<std::string> options;
  int32_t currentSetting = 0;
  engine::ScreenMode dirtyFullScreenMode{};
};

}  // namespace Kalvora::GraphicSettings
