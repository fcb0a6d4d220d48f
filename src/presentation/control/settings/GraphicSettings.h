// The options of the graphics page, each as one control or as one control for each choice. GraphicSetting.h tells how
// they work; the names and numbers of what they keep are those of players' preference files.
#pragma once

#include "engine/object/App.h"
#include "engine/view/Display.h"
#include "engine/view/Quality.h"
#include "presentation/control/settings/GraphicSetting.h"

namespace Kalvora::GraphicSettings {

class FullScreenSetting : public Described<FullScreenSetting, OptionSetting<FullScreenSetting, engine::ScreenMode>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_FULL_SCREEN_MODE";
  static constexpr OptionKind KIND = OptionKind::Independent;
  static engine::ScreenMode& EngineValue() { return engine::Display::Current().mode; }
};

class TargetFramerateSetting
    : public Described<TargetFramerateSetting, OptionSetting<TargetFramerateSetting, int32_t>> {
 public:
  TargetFramerateSetting() { setting = 60; }
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_TARGET_FRAME_RATE";
  static constexpr OptionKind KIND = OptionKind::Independent;
  static int32_t& EngineValue() { return engine::App::Current().targetFrameRate; }
  static bool IsChoice(int32_t value) { return value <= 0 || value >= 10; }  // slower, it couldn't be set right again
};

// ---------------------------------------------------------------- the quality level

// Sets all details below at once. Once the player changes one of them the level is a custom one: at the next start the
// details the player has chosen go before the level's own, until a level is picked again.
class QualityLevelSetting : public Described<QualityLevelSetting, OptionSetting<QualityLevelSetting, int32_t>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_QUALITY_LEVEL";
  static constexpr std::string_view SAVE_KEY_CUSTOM_LEVEL = "GRAPHIC_SETTING_QUALITY_LEVEL_CUSTOM";
  static constexpr OptionKind KIND = OptionKind::Level;
  static int32_t Current() { return engine::Quality::Level(); }
  static void SetCurrent(int32_t level) { engine::Quality::SetLevel(level); }

  static void MarkAsCustomLevel() { engine::App::Current().preferences.SetInt(SAVE_KEY_CUSTOM_LEVEL, 1); }
  static bool IsCustomQualityLevel() { return engine::App::Current().preferences.GetInt(SAVE_KEY_CUSTOM_LEVEL) > 0; }
};

class AnisotropicFilteringSetting
    : public Described<AnisotropicFilteringSetting, OptionSetting<AnisotropicFilteringSetting, engine::Anisotropy>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_ANISOTROPIC_FILTERING";
  static engine::Anisotropy& EngineValue() { return engine::Quality::Current().anisotropy; }
};

enum class AntiAliasing : int32_t { Disabled = 0, x2 = 2, x4 = 4, x8 = 8 };

class AntiAliasingSetting : public Described<AntiAliasingSetting, OptionSetting<AntiAliasingSetting, AntiAliasing>> {
 public:
  using Setting = AntiAliasing;
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_ANTI_ALIASING";
  static int32_t& EngineValue() { return engine::Quality::Current().multisampling; }
};

enum class TextureQuality : int32_t { FullRes, HalfRes, QuaterRes, EighthRes };

class TextureQualitySetting
    : public Described<TextureQualitySetting, OptionSetting<TextureQualitySetting, TextureQuality>> {
 public:
  using Setting = TextureQuality;
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_TEXTURE_QUALITY";
  static int32_t& EngineValue() { return engine::Quality::Current().textureLimit; }
};

class ShadowsSetting : public Described<ShadowsSetting, OptionSetting<ShadowsSetting, engine::ShadowQuality>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_SHADOWS";
  static engine::ShadowQuality& EngineValue() { return engine::Quality::Current().shadows; }
};

class ShadowDistanceSetting : public Described<ShadowDistanceSetting, SliderSetting<ShadowDistanceSetting>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_SHADOW_DISTANCE";
  static constexpr float MINIMUM = 10, MAXIMUM = 150;  // metres
  static float& EngineValue() { return engine::Quality::Current().shadowDistance; }
};

class SoftParticlesSetting : public Described<SoftParticlesSetting, OptionSetting<SoftParticlesSetting, bool>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_SOFT_PARTICLES";
  static bool& EngineValue() { return engine::Quality::Current().softParticles; }
};

class RealtimeReflectionProbesSetting
    : public Described<RealtimeReflectionProbesSetting, OptionSetting<RealtimeReflectionProbesSetting, bool>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_REALTIME_REFLECTION_PROBES";
  static bool& EngineValue() { return engine::Quality::Current().reflectionProbes; }
};

// How many pixels the scene is drawn with, as a slider or as single choices; both are one choice.
class ResolutionScalingSetting : public Described<ResolutionScalingSetting, SliderSetting<ResolutionScalingSetting>> {
 public:
  static constexpr std::string_view SAVE_KEY = "GRAPHIC_SETTING_RESOLUTION_SCALING";
  static constexpr float MINIMUM = 0.1f, MAXIMUM = 1;
  static bool IsChoice(float value) { return value >= MINIMUM && value <= 2; }  // single choices may go further
  static float& EngineValue() { return engine::Quality::Current().resolutionFactor; }
};

class DpiScalSetting : public Described<DpiScalSetting, OptionSetting<DpiScalSetting, float>> {
 public:
  DpiScalSetting() { setting = 1; }
  static constexpr std::string_view SAVE_KEY = ResolutionScalingSetting::SAVE_KEY;
  static float& EngineValue() { return ResolutionScalingSetting::EngineValue(); }
};

// ---------------------------------------------------------------- at the start

class GraphicSettingInitializer {
 public:
  // Puts the player's choices back; the program calls it before its first scene. Does nothing where nothing is drawn.
  static void Initialize();
};

}  // namespace Kalvora::GraphicSettings
