#include "presentation/control/settings/GraphicSetting.h"

#include "presentation/control/settings/GraphicSettings.h"

namespace Kalvora::GraphicSettings {

void BaseGraphicSetting::Describe(ClassBuilder<BaseGraphicSetting>& setting) {
  setting.Fields<&BaseGraphicSetting::applyImmediately>().Methods<&BaseGraphicSetting::Apply>();
}

void BaseGraphicSetting::Apply() {
  if (std::exchange(isOn, false)) ApplyPicked();
}
void BaseGraphicSetting::Pick() {
  isOn = true;
  if (applyImmediately) Apply();
}

bool HasChoice(std::string_view key, OptionKind kind) {
  return engine::App::Current().preferences.Has(key) &&
         (kind != OptionKind::Detail || QualityLevelSetting::IsCustomQualityLevel());
}

static void MarkLevel(OptionKind kind) {
  if (kind == OptionKind::Detail) QualityLevelSetting::MarkAsCustomLevel();
  if (kind == OptionKind::Level)
    engine::App::Current().preferences.SetInt(QualityLevelSetting::SAVE_KEY_CUSTOM_LEVEL, 0);
}
void StoreChoice(std::string_view key, OptionKind kind, int32_t value) {
  engine::App::Current().preferences.SetInt(key, value);
  MarkLevel(kind);
}
void StoreChoice(std::string_view key, OptionKind kind, float value) {
  engine::App::Current().preferences.SetFloat(key, value);
  MarkLevel(kind);
}

}  // namespace Kalvora::GraphicSettings
