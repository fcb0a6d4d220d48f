// Graphics settings: shown, changed, saved, and loaded at the next start.
#include "presentation/control/settings/GraphicSettings.h"

#include "engine/view/Display.h"
#include "presentation/control/settings/ScreenResolutionSetting.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora::GraphicSettings;
using engine::Display, engine::Quality, engine::Resolution, engine::ScreenMode, engine::ShadowQuality;

namespace {

const TestFiles LEVELS = {{"Quality", R"({ "class": "QualityLevels", "first": 1, "levels": [
  { "name": "Low", "shadows": "Hard", "textureLimit": 2 }, { "name": "Middle" }, { "name": "High", "shadowDistance": 90 },
  { "name": "Best", "shadowDistance": 120, "reflectionProbes": true } ] })"}};

// One run of the program, with the settings that earlier ones saved in this folder.
struct Evening : TestApp {
  explicit Evening(const ::TestFolder& folder) : TestApp(LEVELS, {.data = folder.path}) {
    hasGraphicsDevice = true;
    GraphicSettingInitializer::Initialize();
  }
  template <class Option>
  void Pick(decltype(Option::setting) value) {
    auto& option = engine::CreateObject("Option").AddComponent<Option>();
    option.setting = value;
    Frame();
    option.OnClick();
  }
};

struct Distance : ShadowDistanceSetting {  // as by its slider
  using ShadowDistanceSetting::Choose;
};

TEST(GraphicSettings, DetailsGoBeforeTheLevelUntilAnotherIsPicked) {
  TestFolder folder;
  {
    Evening first(folder);
    EXPECT_EQ(Quality::Level(), 1) << "nothing is kept yet";
    first.Pick<QualityLevelSetting>(2);
    first.Pick<ShadowsSetting>(ShadowQuality::Off);
  }
  {
    Evening second(folder);
    EXPECT_EQ(Quality::Level(), 2);
    EXPECT_EQ(Quality::Current().shadows, ShadowQuality::Off);
    EXPECT_EQ(Quality::Current().shadowDistance, 90);
    second.Pick<QualityLevelSetting>(3);
  }
  {
    Evening third(folder);
    EXPECT_EQ(Quality::Level(), 3);
    EXPECT_EQ(Quality::Current().shadows, ShadowQuality::Soft);
    Distance::Choose(42);
  }
  Evening fourth(folder);
  EXPECT_EQ(Quality::Level(), 3);
  EXPECT_EQ(Quality::Current().shadows, ShadowQuality::Off) << "the choice of the first evening is in force again";
  EXPECT_EQ(Quality::Current().shadowDistance, 42);
}

TEST(GraphicSettings, EveryOptionIsKept) {
  TestFolder folder;
  {
    Evening first(folder);
    first.Pick<FullScreenSetting>(ScreenMode::FullScreenWindow);
    first.Pick<AnisotropicFilteringSetting>(engine::Anisotropy::ForcedOn);
    first.Pick<AntiAliasingSetting>(AntiAliasing::x8);
    first.Pick<SoftParticlesSetting>(false);
    first.Pick<RealtimeReflectionProbesSetting>(true);
    first.Pick<TargetFramerateSetting>(144);
    first.Pick<DpiScalSetting>(0.75f);
    first.Pick<TextureQualitySetting>(TextureQuality::HalfRes);
    Display::Current().resolutions = {{1280, 720, 60}, {1920, 1080, 75}};
    auto& screen = engine::CreateObject("Screen").AddComponent<ScreenResolutionSetting>();
    first.Frame();
    screen.OnClickNext();
  }
  const Evening second(folder);
  const Quality& quality = Quality::Current();
  EXPECT_EQ(Display::Current().mode, ScreenMode::FullScreenWindow);
  EXPECT_EQ(quality.anisotropy, engine::Anisotropy::ForcedOn);
  EXPECT_EQ(quality.multisampling, 8);
  EXPECT_FALSE(quality.softParticles);
  EXPECT_TRUE(quality.reflectionProbes);
  EXPECT_EQ(second.targetFrameRate, 144);
  EXPECT_EQ(quality.resolutionFactor, 0.75f);
  EXPECT_EQ(quality.textureLimit, 1);
  EXPECT_EQ(Display::Current().resolution, (Resolution{1920, 1080, 75}));
}

TEST(GraphicSettings, NonsenseInThePreferencesChangesNothing) {
  TestFolder folder;
  {
    Evening first(folder);
    for (const char* key : {"FULL_SCREEN_MODE", "SCREEN_WIDTH", "SCREEN_HEIGHT", "REFRESH_RATE", "QUALITY_LEVEL_CUSTOM",
                            "ANISOTROPIC_FILTERING", "ANTI_ALIASING", "TEXTURE_QUALITY", "SHADOWS"})
      first.preferences.SetInt(engine::Str("GRAPHIC_SETTING_", key), 77);
    first.preferences.SetInt("GRAPHIC_SETTING_TARGET_FRAME_RATE", 1);
    first.preferences.SetText("GRAPHIC_SETTING_QUALITY_LEVEL", "best");
    first.preferences.SetFloat("GRAPHIC_SETTING_SHADOW_DISTANCE", -1e30f);
    first.preferences.SetFloat("GRAPHIC_SETTING_RESOLUTION_SCALING", NAN);
  }
  Evening second(folder);
  EXPECT_EQ(Display::Current().mode, ScreenMode::Windowed);
  EXPECT_EQ(Display::Current().resolution, (Resolution{1280, 720}));
  EXPECT_EQ(second.targetFrameRate, 60);
  EXPECT_EQ(Quality::Level(), 1);
  const Quality &quality = Quality::Current(), &middle = Quality::Levels()[1];
  EXPECT_EQ(quality.anisotropy, middle.anisotropy);
  EXPECT_EQ(quality.multisampling, middle.multisampling);
  EXPECT_EQ(quality.textureLimit, middle.textureLimit);
  EXPECT_EQ(quality.shadows, middle.shadows);
  EXPECT_EQ(quality.shadowDistance, middle.shadowDistance);
  EXPECT_EQ(quality.resolutionFactor, middle.resolutionFactor);
}

TEST(GraphicSettings, TheGameStartsAtThePlayersFrameRateButServersAtTheirOwn) {
  for (const bool draws : {true, false}) {
    TestApp app({{"scenes/init", R"({ "objects": [ { "GameInstance": { "serverTargetFrameRate": 25 } } ] })"}});
    app.preferences.SetInt("GRAPHIC_SETTING_TARGET_FRAME_RATE", 144);
    app.preferences.SetInt("GRAPHIC_SETTING_FULL_SCREEN_MODE", 0);
    app.hasGraphicsDevice = draws;
    GraphicSettingInitializer::Initialize();
    app.scenes.LoadNow("init");
    EXPECT_EQ(app.targetFrameRate, draws ? 144 : 25);
    EXPECT_EQ(Display::Current().mode, draws ? ScreenMode::ExclusiveFullScreen : ScreenMode::Windowed);
  }
}

// ---------------------------------------------------------------- panels with "apply"

const std::string PANEL = R"({ "name": "Panel", "GraphicSettingManager": {}, "column": [
  { "template": "ui/Tabs", "name": "Tabs", "children": [
    { "name": "Off", "template": "ui/Tab", "group": "#Tabs", "ShadowsSetting": { "setting": "Off", "applyImmediately": false } },
    { "name": "Hard", "template": "ui/Tab", "group": "#Tabs", "ShadowsSetting": { "setting": "Hard", "applyImmediately": false } },
    { "name": "Soft", "template": "ui/Tab", "group": "#Tabs", "ShadowsSetting": { "setting": "Soft", "applyImmediately": false } } ] },
  { "name": "Distance", "template": "ui/Slider", "size": [200, 32], "ShadowDistanceSetting": { "applyImmediately": false } },
  { "name": "Screen", "template": "ui/Dropdown", "ScreenResolutionSetting": { "applyImmediately": false, "dropdown": "#Screen" } },
  { "name": "Sharp", "template": "ui/Button", "DpiScalSetting": { "setting": 1, "applyImmediately": false } },
  { "name": "Blurred", "template": "ui/Button", "DpiScalSetting": { "setting": 0.5, "applyImmediately": false } },
  { "name": "Apply", "template": "ui/Button", "onClick": "#Panel.Apply" } ] })";

TEST(GraphicsPanel, AppliesOnlyWhatThePlayerHasChanged) {
  TestWindow window(PANEL);
  const Quality before = Quality::Current();
  Display::Current().resolutions = {{640, 480, 60}, {1920, 1080, 60}};
  window.Frame();
  EXPECT_TRUE(window.Get<engine::Toggle>("Soft").IsOn());
  EXPECT_EQ(window.Get<engine::Slider>("Distance").Value(), before.shadowDistance);
  window.hand.Click("Apply");
  EXPECT_FALSE(QualityLevelSetting::IsCustomQualityLevel());
  EXPECT_EQ(Display::Current().resolution, (Resolution{1280, 720}));

  window.hand.Click("Off");
  window.hand.Click("Distance");
  window.hand.Click("Blurred");
  window.hand.Click("Sharp");  // only the last choice counts
  window.Frame();
  EXPECT_EQ(Quality::Current().shadows, before.shadows);
  window.hand.Click("Apply");
  EXPECT_EQ(Quality::Current().shadows, ShadowQuality::Off);
  EXPECT_NEAR(Quality::Current().shadowDistance, 80, 1);
  EXPECT_EQ(Quality::Current().resolutionFactor, 1);
  EXPECT_TRUE(QualityLevelSetting::IsCustomQualityLevel());

  // Choices that were applied once must not be applied again after another level was chosen.
  Quality::SetLevel(0);
  window.Frame();
  EXPECT_TRUE(window.Get<engine::Toggle>(Quality::Current().shadows == ShadowQuality::Soft ? "Soft" : "Hard").IsOn());
  window.hand.Click("Apply");
  EXPECT_NE(Quality::Current().shadows, ShadowQuality::Off);
}

TEST(GraphicsPage, ShowsWhatAQualityLevelChangesAndFitsIntoItsWindow) {
  TestWindow page(R"({ "name": "Page", "template": "ui/settings/Graphics", "size": [640, 0] })");
  const auto isOn = [&](const std::string& line, const std::string& choice) {
    for (engine::Toggle* toggle :
         page.Get<engine::Rectangle>(line).gameObject->GetComponentsInChildren<engine::Toggle>())
      if (toggle->gameObject->GetComponentInChildren<engine::BaseText>()->GetText() == choice) return toggle->IsOn();
    throw std::runtime_error("there is no choice " + choice);
  };
  const auto click = [&](const std::string& line, const std::string& choice) {
    for (engine::BaseText* text :
         page.Get<engine::Rectangle>(line).gameObject->GetComponentsInChildren<engine::BaseText>())
      if (text->GetText() == choice) page.hand.Click(Hand::MiddleOf(*text->gameObject));
    page.Frame();
  };
  EXPECT_LE(page.Get<engine::Rectangle>("Page").Size().y, 440);
  EXPECT_TRUE(isOn("Shadows", "Soft"));  // this project has no quality levels, so the engine's defaults hold
  Quality::Current().shadows = ShadowQuality::Hard;
  Quality::Current().shadowDistance = 30;
  page.Frame();
  EXPECT_TRUE(isOn("Shadows", "Hard"));
  EXPECT_FALSE(isOn("Shadows", "Soft"));
  EXPECT_EQ(page.Get<engine::Slider>("ShadowDistance").Value(), 30);
  EXPECT_FALSE(QualityLevelSetting::IsCustomQualityLevel());

  click("Shadows", "Off");
  click("SoftParticles", "Off");
  click("FrameRate", "120");
  EXPECT_EQ(Quality::Current().shadows, ShadowQuality::Off);
  EXPECT_FALSE(Quality::Current().softParticles);
  EXPECT_EQ(page.targetFrameRate, 120);
  EXPECT_TRUE(QualityLevelSetting::IsCustomQualityLevel());
}

// ---------------------------------------------------------------- the screen's resolutions

struct Screens : TestWindow {
  Screens()
      : TestWindow(R"({ "name": "Size", "template": "ui/Dropdown" }, { "name": "Label", "template": "ui/Label" })") {
    Display::Current().resolutions = {{640, 480, 60}, {1280, 720, 50}, {1280, 720, 60}, {1920, 1080, 60}};
    setting.dropdown = &Get<engine::BaseDropdown>("Size");
    setting.text = &Get<engine::BaseText>("Label");
    Frame();
  }
  ScreenResolutionSetting& setting = canvas->AddComponent<ScreenResolutionSetting>();
  const std::string& Shown() const { return setting.text->GetText(); }
};

TEST(ScreenResolution, ShowsTheOneInUseAndChangesIt) {
  Screens screens;
  EXPECT_EQ(screens.Shown(), "1280x720 @ 60Hz") << "the rate isn't chosen yet";
  screens.setting.OnClickPrevious();
  EXPECT_EQ(Display::Current().resolution, (Resolution{1280, 720, 50}));
  EXPECT_EQ(screens.Shown(), "1280x720 @ 50Hz");
  screens.setting.dropdown->SetValue(3);
  EXPECT_EQ(Display::Current().resolution, (Resolution{1920, 1080, 60}));
  screens.setting.OnClickNext();
  EXPECT_EQ(screens.Shown(), "1920x1080 @ 60Hz");

  // The player draws the window to another size.
  Display::Current().resolution = {1111, 666, 0};
  screens.Frame();
  EXPECT_EQ(screens.Shown(), "1111x666");
  screens.setting.OnClickNext();
  EXPECT_EQ(Display::Current().resolution, (Resolution{640, 480, 60}));
  screens.Frame();
  EXPECT_EQ(screens.setting.dropdown->options->size(), 4u);

  // The list is made again when the screen changes.
  Display::Current().resolutions = {{800, 600, 0}, {1280, 720, 50}};
  Display::Current().resolution = {1280, 720, 50};
  screens.Frame();
  EXPECT_EQ(screens.setting.dropdown->options->size(), 2u);
  EXPECT_EQ(screens.setting.dropdown->options->at(0).text, "800x600") << "its rate isn't known";
  EXPECT_EQ(screens.setting.dropdown->Value(), 1);
  Display::Current().resolutions.clear();
  screens.Frame();
  screens.setting.OnClickNext();
  screens.setting.Apply();
  EXPECT_EQ(Display::Current().resolution, (Resolution{1280, 720, 50}));
}

TEST(ScreenResolution, IsPutBackWhenAllOfItIsKept) {
  TestApp app;
  app.preferences.SetInt("GRAPHIC_SETTING_SCREEN_WIDTH", 800);
  app.preferences.SetInt("GRAPHIC_SETTING_SCREEN_HEIGHT", 600);
  ScreenResolutionSetting::Load();
  EXPECT_EQ(Display::Current().resolution, (Resolution{1280, 720}));
  app.preferences.SetInt("GRAPHIC_SETTING_REFRESH_RATE", 75);
  ScreenResolutionSetting::Load();
  EXPECT_EQ(Display::Current().resolution, (Resolution{800, 600, 75}));
}

}  // namespace
