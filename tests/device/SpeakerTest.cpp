// Uses OpenAL's silent driver, which ./check chooses. Without any sound driver nothing happens.
#include "device/Speaker.h"

#include <gtest/gtest.h>

#include "engine/sound/AudioSource.h"
#include "tests/kit/TestApp.h"

using namespace engine;

TEST(SpeakerTest, FollowsWhatIsToBeHeardAndEndsInTheMiddleOfIt) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  device::Speaker speaker;
  auto& music = CreateObject("Music").AddComponent<AudioSource>();
  music.clip = app.assets.Load<AudioClip>("art/music/home");
  music.loop = true;
  music.Play();
  for (int i = 0; i < 100; ++i) {  // more than OpenAL plays at once
    PlayClipAtPoint(*app.assets.Load<AudioClip>("art/sounds/hit_1"), {static_cast<float>(i), 0, 0});
    PlayClip(*app.assets.Load<AudioClip>("art/sounds/campfire_loop"), 0.1f);
    app.Frame();
    speaker.Hear(SoundWorld::Current());
  }
  EXPECT_TRUE(music.IsPlaying());
}
