/*
 * Registers the setting controls and, through Initialize, restores the saved choices in one pass
 * before the first scene. Without a graphics device it returns at once, leaving the preferences
 * unread.
 */
#include "presentation/control/settings/GraphicSettings.h"

#include "presentation/control/settings/ScreenResolutionSetting.h"

namespace Kalvora::GraphicSettings {

static const engine::Register<FullScreenSetting, QualityLevelSetting, AnisotropicFilteringSetting, AntiAliasingSetting,
                              TextureQualitySetting, ShadowsSetting, ShadowDistanceSetting, SoftParticlesSetting,
                              RealtimeReflectionProbesSetting, TargetFramerateSetting, ResolutionScalingSetting,
                              DpiScalSetting>
    registered;

void GraphicSettingInitializer::Initialize() {
  if (!engine::App::Current().hasGraphicsDevice) return;
  FullScreenSetting::Load();
  ScreenResolutionSetting::Load();
  // A level sets its details all at once, so loaded later it would overwrite the single choices
  // restored below.
  QualityLevelSetting::Load();  // before its details
  AnisotropicFilteringSetting::Load();
  AntiAliasingSetting::Load();
  TextureQualitySetting::Load();
  ShadowsSetting::Load();
  ShadowDistanceSetting::Load();
  SoftParticlesSetting::Load();
  RealtimeReflectionProbesSetting::Load();
  TargetFramerateSetting::Load();
  // Serves DpiScalSetting too: both share one key and one engine value.
  ResolutionScalingSetting::Load();
}

}  // namespace Kalvora::GraphicSettings
