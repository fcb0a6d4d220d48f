#include "presentation/models/GameEffect.h"

#include <sanitizer/allocator_interface.h>

#include "engine/sound/AudioSource.h"
#include "engine/view/Lamp.h"
#include "engine/view/ParticleSystem.h"
#include "presentation/models/AnimatorEvents.h"
#include "presentation/models/ImpactEffects.h"
#include "presentation/models/PoolingGameEffectsPlayer.h"
#include "presentation/models/ProjectileEffect.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

GameEffect& MakeEffect(TestGame& game, const char* name, float lifeTime) {
  auto& effect = game.assets.CreateTemplate(name).AddComponent<GameEffect>();
  effect.lifeTime = lifeTime;
  return effect;
}

TEST(GameEffects, FadeWhenWhatTheyStickToIsGone) {
  TestGame game;
  GameEffect& aura = MakeEffect(game, "Aura", 0.5f);
  aura.isLoop = true;
  GameObject& wearer = engine::CreateObject("Wearer");
  GameEffect& worn = PoolSystem::GetInstance(aura);
  worn.SetFollowingTarget(&wearer);
  worn.SetFollowingTarget(nullptr);
  wearer.transform.SetPosition({1, 2, 3});
  game.Seconds(3);
  EXPECT_EQ(worn.transform->Position(), Vector3(1, 2, 3));
  EXPECT_TRUE(worn.gameObject->IsActive());
  engine::Destroy(wearer);
  game.Seconds(0.4);
  EXPECT_TRUE(worn.gameObject->IsActive());
  game.Seconds(0.2);
  EXPECT_FALSE(worn.gameObject->IsActive());

  // An effect from the pool must not follow the target of its last use.
  PoolSystem::Clear();
  aura.poolSize = 1;
  PoolSystem::GetInstance(aura).SetFollowingTarget(&engine::CreateObject("Other"));
  game.Frame();
  game.scenes.FindAll<GameEffect>().front()->PushBack();
  GameEffect& again = PoolSystem::GetInstance(aura, {5, 0, 0});
  game.Seconds(2);
  EXPECT_EQ(again.transform->Position(), Vector3(5, 0, 0));
  EXPECT_TRUE(again.gameObject->IsActive());
}

TEST(GameEffects, FollowForAsLongAsItIsSeen) {
  const struct {
    const char* what;
    float rate;
    bool inWorldSpace, withSound;
    float followsFor;  // seconds
  } cases[] = {{"sparks that have flown off", 0, true, false, 0},
               {"smoke", 10, true, false, 1},
               {"stars round a head", 0, false, false, 9},
               {"sparks with a hiss", 0, true, true, 9}};
  for (const auto& [what, rate, inWorldSpace, withSound, followsFor] : cases) {
    TestGame game;
    GameEffect& effect = MakeEffect(game, "Effect", 9);
    auto& particles = effect.gameObject->AddComponent<engine::ParticleSystem>();
    particles.loop = false, particles.duration = 1, particles.burst = 3;
    particles.rate = rate, particles.inWorldSpace = inWorldSpace;
    if (withSound) effect.gameObject->AddComponent<engine::AudioSource>();
    GameObject& wearer = engine::CreateObject("Wearer");
    GameEffect& shown = PoolSystem::GetInstance(effect);
    shown.SetFollowingTarget(&wearer);
    for (const float seconds : {0.5f, 3.0f}) {
      game.Seconds(seconds);
      wearer.transform.SetPosition({seconds, 0, 0});
      shown.gameObject->GetComponent<engine::ParticleSystem>()->Count();  // as if it was seen
      game.Frame();
      EXPECT_EQ(shown.transform->Position().x == seconds, seconds < followsFor) << what << " " << seconds;
    }
  }
}

TEST(GameEffects, FlashNoMoreThanThreeTimesASecond) {
  TestGame game;
  GameEffect& blow = MakeEffect(game, "Blow", 0.4f);
  blow.gameObject->AddComponent<engine::Lamp>().seconds = 0.35f;
  auto& glow = blow.gameObject->AddComponent<engine::ParticleSystem>();
  glow.rate = 0, glow.burst = 1, glow.loop = glow.playOnAwake = false;
  int lights = 0, glows = 0;
  for (int i = 0; i < 10; ++i) {
    const GameEffect& first = PoolSystem::GetInstance(blow);
    const GameEffect& second = PoolSystem::GetInstance(blow);  // in one moment they are one
    game.Seconds(0.1);
    for (const GameEffect* each : {&first, &second}) {
      lights += each->gameObject->GetComponent<engine::Lamp>()->Brightness() > 0;
      glows += each->gameObject->GetComponent<engine::ParticleSystem>()->Count() > 0;
    }
  }
  EXPECT_EQ(lights, 2 * 3);
  EXPECT_EQ(glows, 2 * 3);
}

TEST(GameEffects, LiveByTheGamesClock) {
  TestGame game;
  GameEffect& flash = PoolSystem::GetInstance(MakeEffect(game, "Flash", 2));
  game.Seconds(1);
  game.time.timeScale = 0;
  game.Seconds(5);
  EXPECT_TRUE(flash.gameObject->IsActive());
  game.time.timeScale = 1;
  game.Seconds(0.9);
  EXPECT_TRUE(flash.gameObject->IsActive());
  game.Seconds(0.2);
  EXPECT_FALSE(flash.gameObject->IsActive());
}

TEST(GameEffects, StopLoopingWhenReleasedAndShowNothingOfTheirLastLife) {
  TestGame game;
  GameEffect& aura = MakeEffect(game, "Aura", 0.5f);
  aura.isLoop = true;
  aura.poolSize = 1;
  aura.gameObject->AddComponent<engine::ParticleSystem>().lifetime = {9, 9};
  GameEffect& shown = PoolSystem::GetInstance(aura);
  auto& smoke = *shown.gameObject->GetComponent<engine::ParticleSystem>();
  game.Seconds(1);
  EXPECT_GT(smoke.Count(), 5);
  shown.DestroyEffect();
  EXPECT_FALSE(smoke.loop);
  game.Seconds(0.6);
  EXPECT_TRUE(shown.isIdle);
  EXPECT_EQ(&PoolSystem::GetInstance(aura), &shown);
  EXPECT_TRUE(smoke.loop);
  EXPECT_LE(smoke.Count(), 1);
}

#if __has_feature(address_sanitizer)  // where allocations are counted
int allocations = 0;

TEST(GameEffects, PlayedFromThePoolTheyCostNoMemory) {
  TestGame game;
  GameEffect& sparks = MakeEffect(game, "Sparks", 0.1f);
  sparks.poolSize = 4;
  sparks.gameObject->AddComponent<engine::ParticleSystem>().burst = 8;
  GameObject& hand = engine::CreateObject("Hand");
  const auto play = [&](int times) {
    while (times-- > 0) {
      PoolSystem::GetInstance(sparks).SetFollowingTarget(&hand);
      game.Frames(8);
    }
  };
  play(10);
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                            [](const volatile void*) {});
  game.Frames(8 * 50);
  const int usual = std::exchange(allocations, 0);
  play(50);
  EXPECT_LT(allocations - usual, 10);
}
#endif

TEST(GameEffects, AShotFliesAsFarAsItWent) {
  TestGame game;
  auto& trace = game.assets.CreateTemplate("Trace").AddComponent<ProjectileEffect>();
  ProjectileEffect& shot = PoolSystem::GetInstance(trace, {0, 1, 0});
  shot.Setup(30, 60);
  game.Seconds(0.45);
  EXPECT_TRUE(shot.gameObject->IsActive());
  game.Seconds(0.1);
  EXPECT_FALSE(shot.gameObject->IsActive());
  EXPECT_NEAR(shot.transform->Position().z, 30, 1.1);

  for (const float speed : {0.0f, -1.0f}) {
    ProjectileEffect& stuck = PoolSystem::GetInstance(trace);
    stuck.Setup(30, speed);
    EXPECT_TRUE(stuck.isIdle) << "one that never arrives would never come back";
  }
}

TEST(GameEffects, WhatIsHitDecidesWhatIsSeen) {
  TestGame game;
  GameEffect &dust = MakeEffect(game, "Dust", 1), &chips = MakeEffect(game, "Chips", 1),
             &bark = MakeEffect(game, "Bark", 1);
  auto& impacts = game.Make<ImpactEffects>("Impacts");
  impacts.defaultEffect = &dust;
  impacts.effects = {{{"Tree"}, &chips}, {{"Rock"}, {}}, {{"Tree"}, &bark}};
  EXPECT_EQ(impacts.TryGetEffect("Tree"), &bark);
  EXPECT_EQ(impacts.TryGetEffect("Rock"), &dust);
  EXPECT_EQ(impacts.TryGetEffect(""), &dust);
}

TEST(GameEffects, EventsShowThemInTheirPlace) {
  TestGame game;
  GameEffect& sparks = MakeEffect(game, "Sparks", 1);
  GameObject& chest = engine::CreateObject("Chest");
  chest.SetActive(false);
  chest.transform.SetPosition({3, 0, 0});
  auto& player = chest.AddComponent<PoolingGameEffectsPlayer>();
  player.PlayRandomEffect();
  player.poolingGameEffects = {{.prefab = &sparks}};
  chest.SetActive(true);
  EXPECT_EQ(player.PoolDescriptors().size(), 1u);
  player.PlayRandomEffect();
  const auto shown = [&] {
    std::vector<GameEffect*> active;
    for (GameEffect* effect : game.scenes.FindAll<GameEffect>())
      if (!effect->isIdle) active.push_back(effect);
    return active;
  };
  ASSERT_EQ(shown().size(), 1u);
  EXPECT_EQ(shown()[0]->transform->Position(), Vector3(3, 0, 0));
  EXPECT_EQ(shown()[0]->FollowingTarget(), &chest);
}

TEST(GameEffects, AClipsNextMomentTakesTheLastOnesPlace) {
  TestGame game;
  GameObject& hand = engine::CreateObject("Hand");
  hand.transform.SetPosition({0, 1, 0});
  auto& events = hand.AddComponent<AnimatorEvents>();
  events.SwordPrefab = &game.assets.CreateTemplate("Gleam");
  events.MonsterHitAudio = &game.assets.CreateTemplate("Ouch");
  events.StartPosition = &hand;
  events.SwordEffect();
  EXPECT_EQ(events.StartInstance->transform.Position(), Vector3(0, 1, 0));
  events.MonsterHitAudioClip();
  game.Frame();
  ASSERT_EQ(hand.Children().size(), 1u);
  EXPECT_EQ(hand.Children()[0].get(), events.StartInstance.Get());
  EXPECT_TRUE(events.StartInstance->IsActive());
}

}  // namespace
