#include "engine/sound/AudioSource.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/view/Camera.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

struct Sounds {
  TestApp app{{}, {.assets = KALVORA_SOURCE_DIR "/assets"}};
  AudioClip* hit = app.assets.Load<AudioClip>("art/sounds/hit_1");
  SoundWorld& world = SoundWorld::Current();
  AudioSource& source = CreateObject("Source").AddComponent<AudioSource>();
};

}  // namespace

TEST(SoundTest, AClipEndsByItselfAndALoopOnlyWhenStopped) {
  Sounds sounds;
  ASSERT_GT(sounds.hit->Length(), 0.1f);
  sounds.source.clip = sounds.hit;
  sounds.source.Play();
  EXPECT_TRUE(sounds.source.IsPlaying());
  sounds.app.time.timeScale = 0;  // the game's time doesn't matter
  sounds.app.Seconds(sounds.hit->Length() + 0.1);
  EXPECT_FALSE(sounds.source.IsPlaying());
  sounds.source.pitch = 0.5f;
  sounds.source.Play();
  sounds.app.Seconds(sounds.hit->Length() * 1.5);
  EXPECT_TRUE(sounds.source.IsPlaying()) << "deeper is slower";
  sounds.source.loop = true;
  sounds.source.Play();
  sounds.source.Play();
  EXPECT_EQ(sounds.world.Voices().size(), 1u) << "it begins anew, not twice";
  sounds.app.Seconds(sounds.hit->Length() * 3);
  EXPECT_TRUE(sounds.source.IsPlaying());
  sounds.source.gameObject->SetActive(false);
  EXPECT_FALSE(sounds.source.IsPlaying());
  EXPECT_TRUE(sounds.world.Voices().empty());
  sounds.source.gameObject->SetActive(true);
  EXPECT_TRUE(sounds.source.IsPlaying()) << "it plays on awake";
  Destroy(*sounds.source.gameObject);
  sounds.app.Frame();
  EXPECT_TRUE(sounds.world.Voices().empty()) << "nobody could stop it any more";
}

TEST(SoundTest, IsHeardWholeHoweverLongItsFrameTook) {
  Sounds sounds;
  for (const double longFrame : {0.1, 3.0}) {  // seconds
    PlayClip(*sounds.app.assets.Load<AudioClip>("art/sounds/footstep_stone_1"));
    sounds.app.Frame(longFrame);
    sounds.app.Frame(longFrame);  // the time of the frame at whose end it was first heard
    EXPECT_EQ(sounds.world.Voices().size(), 1u) << longFrame;
    sounds.app.Frame(longFrame);
    EXPECT_TRUE(sounds.world.Voices().empty()) << longFrame;
  }
}

TEST(SoundTest, AVoiceFollowsItsSource) {
  Sounds sounds;
  sounds.source.clip = sounds.hit;
  sounds.source.loop = true;
  sounds.source.Play();
  sounds.source.PlayOneShot(sounds.hit, 0.5f);
  ASSERT_EQ(sounds.world.Voices().size(), 2u) << "a one-shot sounds beside the clip";
  sounds.source.volume = 0.6f;
  sounds.source.spatialBlend = 1;
  sounds.source.fullWithin = 7;
  sounds.source.transform->SetPosition({1, 2, 3});
  sounds.app.Frame();
  EXPECT_FLOAT_EQ(sounds.world.Voices()[0].volume, 0.6f);
  EXPECT_FLOAT_EQ(sounds.world.Voices()[1].volume, 0.3f);
  EXPECT_EQ(sounds.world.Voices()[1].position, Vector3(1, 2, 3));
  EXPECT_EQ(sounds.world.Voices()[1].spatialBlend, 1) << "or it is as loud from far away";
  EXPECT_EQ(sounds.world.Voices()[1].fullWithin, 7);
  sounds.source.mute = true;
  sounds.app.Frame();
  EXPECT_EQ(sounds.world.Voices()[0].volume, 0);
  sounds.app.Seconds(sounds.hit->Length());
  EXPECT_EQ(sounds.world.Voices().size(), 1u) << "one-shots don't loop";
  PlayClip(*sounds.hit);
  sounds.source.Stop();
  EXPECT_EQ(sounds.world.Voices().size(), 1u) << "others sound on";
}

TEST(SoundTest, PausedNothingGoesOn) {
  Sounds sounds;
  PlayClipAtPoint(*sounds.hit, {0, 0, 5});
  sounds.world.isPaused = true;
  sounds.app.Seconds(10);
  EXPECT_EQ(sounds.world.Voices().size(), 1u);
  sounds.world.isPaused = false;
  sounds.app.Seconds(10);
  EXPECT_TRUE(sounds.world.Voices().empty());
}

TEST(SoundTest, APauseWithoutEndGathersNothing) {
  Sounds sounds;
  sounds.world.isPaused = true;
  sounds.source.loop = true;
  sounds.source.clip = sounds.hit;
  sounds.source.Play();
  for (int i = 0; i < 10000; ++i) PlayClipAtPoint(*sounds.hit, {});
  EXPECT_LE(sounds.world.Voices().size(), 256u);
  EXPECT_TRUE(sounds.world.Voices()[0].loops);
}

TEST(SoundTest, IsHeardWhereTheMainCameraIs) {
  Sounds sounds;
  CreateObject("Camera").AddComponent<Camera>().transform->SetPosition({1, 0, 0});
  EXPECT_EQ(sounds.world.Listener().position, Vector3(1, 0, 0));
}

TEST(SoundTest, AFileThatIsNoSoundIsSilent) {
  const LogCapture log;
  TestApp app({{"Thing", "{}"}});
  ReplaceFile(app.assets.Folder() / "noise.ogg", "OggS and then nothing that makes sense");
  auto* noise = app.assets.Load<AudioClip>("noise");
  ASSERT_TRUE(noise);
  PlayClip(*noise);
  app.Frames(2);
  EXPECT_TRUE(SoundWorld::Current().Voices().empty());
  EXPECT_TRUE(log.Has("noise.ogg is no sound"));
  EXPECT_TRUE(DecodeSound("OggS").samples.empty());
}
