// The player's volume settings, and the sounds that follow them.
#include "engine/sound/AudioSource.h"
#include "gamedata/MapInfo.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/control/settings/AudioSourceSetter.h"
#include "presentation/models/GameEffect.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora;
using engine::SoundWorld;

namespace {

AudioManager& MakeManager(engine::App& app, std::vector<AudioSetting> others = {}) {
  app.hasGraphicsDevice = true;
  engine::GameObject& object = engine::CreateObject("Audio");
  object.SetActive(false);
  auto& manager = object.AddComponent<AudioManager>();
  manager.otherVolumeSettings = std::move(others);
  object.SetActive(true);
  return manager;
}

const engine::AppOptions GAME{.assets = std::filesystem::path(KALVORA_SOURCE_DIR) / "assets"};

TEST(Volumes, ACategoryThatIsOffKeepsItsLevel) {
  TestApp app;
  AudioManager& manager = MakeManager(app);
  manager.sfxVolumeSetting.volumeScale = 0.5f;
  EXPECT_TRUE(manager.GetVolumeIsOn("SFX"));
  EXPECT_EQ(manager.GetVolumeLevel("SFX"), 0.5f);
  manager.SetVolumeLevelSetting("SFX", 0.8f);
  manager.SetVolumeIsOn("SFX", false);
  EXPECT_EQ(manager.GetVolumeLevel("SFX"), 0);
  EXPECT_EQ(manager.GetVolumeLevelSetting("SFX"), 0.8f);
  manager.SetVolumeIsOn("SFX", true);
  EXPECT_FLOAT_EQ(manager.GetVolumeLevel("SFX"), 0.4f);
  EXPECT_EQ(manager.GetVolumeLevel("BGM"), 1) << "each on its own";

  manager.SetVolumeIsOn("WEATHER", true);
  EXPECT_FALSE(manager.GetVolumeIsOn("WEATHER"));
  EXPECT_EQ(manager.GetVolumeLevelSetting("WEATHER"), 0);
}

TEST(Volumes, AreKeptOverARestart) {
  TestFolder folder;
  {
    TestApp app({}, {.data = folder.path});
    AudioManager& manager = MakeManager(app);
    manager.SetVolumeIsOn("AMBIENT", false);
    manager.SetVolumeLevelSetting("BGM", 0.25f);
    app.preferences.SetFloat("SETTING_VOLUME_LEVEL_SFX", 500);  // an invalid value
  }
  TestApp app({}, {.data = folder.path});
  AudioManager& manager = MakeManager(app);
  EXPECT_FALSE(manager.GetVolumeIsOn("AMBIENT"));
  EXPECT_EQ(manager.GetVolumeLevel("BGM"), 0.25f);
  EXPECT_EQ(manager.GetVolumeLevel("SFX"), 1);
}

TEST(Volumes, AnExtraCategoryMayStandInForOneOfTheFour) {
  TestApp app;
  AudioManager& manager = MakeManager(app, {{.id = "VOICES"}, {.id = "SFX", .volumeScale = 0.5f}});
  EXPECT_EQ(manager.GetVolumeLevel("VOICES"), 1);
  EXPECT_EQ(manager.GetVolumeLevel("SFX"), 0.5f);
  EXPECT_EQ(manager.sfxVolumeSetting.Level(), 1);
}

TEST(Volumes, AServerIsSilent) {
  TestApp app({}, GAME);
  AudioManager& manager = engine::CreateObject("Audio").AddComponent<AudioManager>();
  EXPECT_EQ(manager.GetVolumeLevel("SFX"), 0);
  EXPECT_TRUE(SoundWorld::Current().isPaused);
  EXPECT_EQ(manager.sfxVolumeSetting.Level(), 1);
}

TEST(Volumes, TheFirstManagerStays) {
  TestApp app({{"scenes/Next", "{}"}});
  AudioManager& first = MakeManager(app);
  engine::Ref<AudioManager> second = &MakeManager(app);
  EXPECT_FALSE(second);
  app.scenes.LoadNow("Next");
  app.Frame();
  EXPECT_EQ(AudioManager::Singleton(), &first);
}

// ---------------------------------------------------------------- what sounds

struct Music {
  TestApp app{{}, GAME};
  AudioManager& manager = MakeManager(app);
  engine::AudioClip* clip = app.assets.Load<engine::AudioClip>("art/music/home");
  engine::GameObject& object = engine::CreateObject("Music");

  AudioSourceSetter& Make(const std::function<void(AudioSourceSetter&)>& fill = nullptr) {
    object.SetActive(false);
    auto& source = object.AddComponent<engine::AudioSource>();
    source.clip = clip;
    auto& setter = object.AddComponent<AudioSourceSetter>();
    setter.type = AudioComponentSettingType::Bgm;
    if (fill) fill(setter);
    object.SetActive(true);
    return setter;
  }
  size_t Voices() const { return SoundWorld::Current().Voices().size(); }
};

TEST(AudioSourceSetter, FollowsThePlayersLevelInHundredths) {
  Music music;
  music.manager.SetVolumeLevelSetting("BGM", 0.505f);
  music.Make();
  auto& source = *music.object.GetComponent<engine::AudioSource>();
  music.app.Frame();
  ASSERT_EQ(music.Voices(), 1u);
  for (const auto& [level, heard] : {std::pair{0.505f, 0.505f}, {0.509f, 0.505f}, {0.51f, 0.51f}, {0.0f, 0.0f}}) {
    music.manager.SetVolumeLevelSetting("BGM", level);
    music.app.Frame();
    EXPECT_EQ(source.volume, heard) << level;
  }
}

TEST(AudioSourceSetter, IsHeardWhenItsDesignerWantsIt) {
  for (const bool onAwake : {true, false})
    for (const bool onEnable : {true, false}) {
      Music music;
      music.Make([&](AudioSourceSetter& setter) {
        setter.playOnAwake = onAwake;
        setter.playOnEnable = onEnable;
      });
      EXPECT_EQ(music.Voices(), onAwake || onEnable ? 1u : 0u) << onAwake << onEnable;
      music.object.SetActive(false);
      music.object.SetActive(true);
      EXPECT_EQ(music.Voices(), onEnable ? 1u : 0u) << onAwake << onEnable;
    }
}

TEST(AudioSourceSetter, PlaysASoundOfItsOwnWhereItIs) {
  Music music;
  music.manager.SetVolumeLevelSetting("BGM", 0.5f);
  music.object.transform.SetPosition({1, 2, 3});
  auto& setter = music.Make([](AudioSourceSetter& it) {
    it.playMode = AudioSourceSetter::PlayMode::PlayClipAtPoint;
    it.playOnAwake = false;
  });
  engine::AudioSource& source = *music.object.GetComponent<engine::AudioSource>();
  source.Stop();
  setter.Play();
  ASSERT_EQ(music.Voices(), 1u);
  EXPECT_EQ(SoundWorld::Current().Voices()[0].position, engine::Vector3(1, 2, 3));
  EXPECT_EQ(SoundWorld::Current().Voices()[0].volume, 0.5f);
  source.clip = nullptr;
  setter.Play();
  EXPECT_EQ(music.Voices(), 1u);
}

TEST(Effects, SoundAtTheirLevelAndInFullWithoutAManager) {
  TestApp app({}, GAME);
  auto* hit = app.assets.Load<engine::AudioClip>("art/sounds/hit_1");
  auto& source = engine::CreateObject("Source").AddComponent<engine::AudioSource>();
  auto& bang = app.assets.CreateTemplate("Bang").AddComponent<GameEffect>();
  bang.gameObject->AddComponent<engine::AudioSource>().clip = hit;
  bang.randomSoundEffects = {hit};
  const auto play = [&] {
    PoolSystem::GetInstance(bang);
    AudioManager::PlaySfxClipAtPoint(hit, {});
    AudioManager::PlaySfxClipAtAudioSource(hit, &source);
    AudioManager::PlaySfxClipAtPoint(nullptr, {});
    AudioManager::PlaySfxClipAtAudioSource(nullptr, &source);
    AudioManager::PlaySfxClipAtAudioSource(hit, nullptr);
  };
  play();
  MakeManager(app).SetVolumeLevelSetting("SFX", 0.5f);
  play();
  std::vector<float> heard;
  for (const engine::Voice& voice : SoundWorld::Current().Voices()) heard.push_back(voice.volume);
  EXPECT_THAT(heard, testing::ElementsAre(1, 1, 1, 1, 0.5f, 0.5f, 0.5f, 0.5f));
}

TEST(Places, HaveMusicAndMoreThatFollowThePlayersSettings) {
  StarterGame game;
  game.hasGraphicsDevice = true;
  SoundWorld::Current().isPaused = false;
  AudioManager& manager = *AudioManager::Singleton();
  std::vector<std::string> scenes{"Home"};
  for (const MapInfo* map : game.assets.LoadAll<MapInfo>("data/maps")) scenes.push_back(map->Scene());
  for (const std::string& scene : scenes) {
    game.scenes.LoadNow(scene);
    const auto heard = [&](bool music, bool ambience) {
      manager.SetVolumeIsOn("BGM", music), manager.SetVolumeIsOn("AMBIENT", ambience);
      game.Frame();
      return std::ranges::count_if(SoundWorld::Current().Voices(),
                                   [](const engine::Voice& voice) { return voice.loops && voice.volume > 0; });
    };
    EXPECT_EQ(heard(true, false), 1) << scene;
    EXPECT_GE(heard(false, true), 1) << scene;
    EXPECT_EQ(heard(false, false), 0) << scene;
  }
}

// ---------------------------------------------------------------- the sound page

TEST(SoundPage, ItsSwitchesAndSlidersSetTheVolumes) {
  TestWindow window(R"({ "name": "Page", "template": "ui/settings/Sound", "active": false, "size": [640, 0] })");
  AudioManager& manager = MakeManager(window);
  manager.SetVolumeLevelSetting("BGM", 0.3f);
  manager.SetVolumeIsOn("SFX", false);
  window.Get<engine::Rectangle>("Page").gameObject->SetActive(true);
  window.Frame();
  EXPECT_EQ(window.Get<engine::Slider>("MusicLevel").Value(), 0.3f);
  EXPECT_FALSE(window.Get<engine::Toggle>("EffectsOn").IsOn());

  window.hand.Click("MusicOn");
  EXPECT_FALSE(manager.GetVolumeIsOn("BGM"));
  EXPECT_TRUE(manager.GetVolumeIsOn("AMBIENT"));
  window.hand.Click("AmbienceLevel");
  EXPECT_NEAR(manager.GetVolumeLevelSetting("AMBIENT"), 0.5f, 0.01f);
}

TEST(SoundPage, TheSoundsOfWindowsHaveTheirOwnLevel) {
  TestWindow window(R"({ "name": "Okay", "template": "ui/Button" })");
  AudioManager& manager = MakeManager(window);
  std::vector<float> heard;
  for (const float level : {1.0f, 0.5f}) {
    manager.masterVolumeSetting.SetLevelSetting(level);
    window.Frame();
    window.hand.Click("Okay");
    ASSERT_FALSE(SoundWorld::Current().Voices().empty());
    heard.push_back(SoundWorld::Current().Voices().back().volume);
  }
  EXPECT_GT(heard[0], 0);
  EXPECT_EQ(heard[1], heard[0] / 2);
}

}  // namespace
