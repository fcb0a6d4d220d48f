// The sounds of characters that walk or die.

#include "engine/base/Log.h"
#include "engine/physics/Colliders3D.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/SoundWorld.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/models/CharacterDeathSoundComponent.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;
using engine::SoundWorld;

namespace {

class Walker : public engine::Described<Walker, BaseGameEntity> {
 public:
  float MoveAnimationSpeedMultiplier() const override { return 2; }
  bool MuteFootstepSound() const override { return isMuted; }
  bool isMuted = false;

 protected:
  void InitialRequiredComponents() override {
    gameObject->AddComponent<Leaper>();
    gameObject->AddComponent<CharacterFootstepSoundComponent>();
    BaseGameEntity::InitialRequiredComponents();
  }
};

class Mortal : public engine::Described<Mortal, Fighter> {
 protected:
  void InitialRequiredComponents() override {
    gameObject->AddComponent<CharacterDeathSoundComponent>();
    Fighter::InitialRequiredComponents();
  }
};

class CharacterSounds : public testing::Test {
 protected:
  CharacterSounds() { SoundWorld::Current().isPaused = true; }  // keeps all sounds, to count them
  engine::AudioClip* Clip(const char* name) { return &game.Make<engine::AudioClip>(name); }
  // The number of sounds so far, and the last one.
  static std::string Heard() {
    const auto& voices = SoundWorld::Current().Voices();
    return voices.empty() ? "" : engine::Str(voices.size(), " ", voices.back().clip->Name());
  }

  TestGame game;
};

TEST_F(CharacterSounds, StepsKeepTimeWithTheLegs) {
  auto& walker = game.Spawn<Walker>("Walker");
  auto& legs = *walker.gameObject->GetComponent<Leaper>();
  auto& steps = *walker.gameObject->GetComponent<CharacterFootstepSoundComponent>();
  steps.moveFootstepSettings.soundData = {{Clip("Move")}};
  steps.sprintFootstepSettings.soundData = {{Clip("Sprint")}};
  steps.crouchFootstepSettings.soundData = {{Clip("Crouch")}};
  steps.crawlFootstepSettings.soundData = {{Clip("Crawl")}};
  steps.swimFootstepSettings.soundData = {{Clip("Swim")}};
  game.Frame(0.3);
  EXPECT_EQ(Heard(), "") << "it stands";

  legs.state = MovementState::IsGrounded | MovementState::Forward;
  game.Frame(0.17);
  EXPECT_EQ(Heard(), "");
  game.Frame(0.01);
  EXPECT_EQ(Heard(), "1 Move") << "every 0.175 seconds";
  const engine::Voice& step = SoundWorld::Current().Voices()[0];
  EXPECT_TRUE(step.ownVolume >= 0.75f && step.ownVolume <= 1 && step.pitch >= 0.75f && step.pitch <= 1);

  using Extra = ExtraMovementState;
  const MovementState inWater = MovementState::Forward | MovementState::IsUnderWater;
  for (const auto& [state, extra, heard] : std::vector<std::tuple<MovementState, Extra, const char*>>{
           {legs.state, Extra::IsSprinting, "2 Sprint"},
           {legs.state, Extra::IsCrouching, "3 Crouch"},
           {legs.state, Extra::IsCrawling, "4 Crawl"},
           {legs.state, Extra::IsWalking, "5 Move"},
           {inWater, Extra::IsSprinting, "6 Swim"},
           {MovementState::Forward, Extra::None, "6 Swim"}}) {  // in the air
    legs.state = state, legs.extraState = extra;
    game.Frame(0.2);
    EXPECT_EQ(Heard(), heard);
  }
  legs.state = MovementState::IsGrounded | MovementState::Forward;
  game.Frame(0.1);
  EXPECT_EQ(Heard(), "6 Swim") << "whoever lands begins anew";
  walker.isMuted = true;
  game.Frame(0.2);
  EXPECT_EQ(Heard(), "6 Swim");
}

TEST_F(CharacterSounds, TheGroundAnswers) {
  auto& walker = game.Spawn<Walker>("Walker");
  auto& steps = *walker.gameObject->GetComponent<CharacterFootstepSoundComponent>();
  steps.moveFootstepSettings.soundData = {{Clip("Grass")}};
  steps.grounds = {{{"Wood"}, {{Clip("Wood")}}}};
  GameObject& bridge = engine::CreateObject("Bridge");
  bridge.tag = "Wood";
  bridge.AddComponent<engine::BoxCollider>().SetSize({4, 0.2f, 4});
  game.Frame();
  steps.PlaySound();
  EXPECT_EQ(Heard(), "1 Wood");
  bridge.tag = "Sand";  // which has no sound of its own
  steps.PlaySound();
  EXPECT_EQ(Heard(), "2 Grass");
  walker.transform->SetPosition({9, 0, 0});
  steps.PlaySound();
  EXPECT_EQ(Heard(), "3 Grass");
  engine::CreateObject("Audio").AddComponent<AudioManager>().SetVolumeLevelSetting("SFX", 0.1f);
  steps.PlaySound();
  EXPECT_LE(SoundWorld::Current().Voices().back().ownVolume, 0.1f) << "as the player wants it";
}

TEST_F(CharacterSounds, OlderFilesAreUnderstood) {
  const engine::LogCapture log;
  auto& walker = game.Spawn<Walker>("Walker");
  auto& steps = *walker.gameObject->GetComponent<CharacterFootstepSoundComponent>();
  steps.soundData = {{Clip("Step")}};
  steps.stepDelay = 0.5f;
  game.Frame();
  EXPECT_EQ(steps.moveFootstepSettings.stepDelay, 0.5f);
  EXPECT_TRUE(log.Has("Migration run to setup old footstep settings"));
  EXPECT_FALSE(steps.MigrateSettings());
}

TEST_F(CharacterSounds, EachDeathIsHeardOnce) {
  auto& hero = game.Spawn<Mortal>("Hero");
  hero.gameObject->GetComponent<CharacterDeathSoundComponent>()->soundData = {{Clip("Aargh")}};
  const auto live = [&](int32_t hp) {
    hero.SetCurrentHp(hp);
    game.Frames(3);
    return Heard();
  };
  EXPECT_EQ(live(0), "1 Aargh") << "found dead";
  EXPECT_EQ(live(5), "1 Aargh");
  EXPECT_EQ(live(0), "2 Aargh");
}

}  // namespace
