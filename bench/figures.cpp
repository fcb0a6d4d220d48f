// 200 equipped heroes who run, strike and are hit, with their models and effects, against a plain loop that samples and
// blends the same clips.
#include "bench/Bench.h"
#include "bench/PlainClips.h"
#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/models/AnimatorCharacterModel.h"
#include "presentation/models/GameEffect.h"

using namespace Kalvora;

namespace {

constexpr int FIGURES = 200;
constexpr float FRAME = 1.0f / 60, RATE = 30;

AnimatorCharacterModel& MakeHero(const GameObject& figure, const GameObject& body) {
  GameObject& place = engine::CreateObject("Place");
  place.SetActive(false);  // inactive until it is complete
  GameObject& hero = engine::Instantiate(figure, {.parent = &place, .worldPose = false});
  engine::Instantiate(body, {.parent = &hero, .worldPose = false});
  place.SetActive(true);
  return *hero.GetComponent<AnimatorCharacterModel>();
}

const Benchmark figures("figures", [] {
  engine::App app;
  app.scenes.LoadNow("init");
  GameInstance::Singleton()->loadHomeScenePreventions["bench"] = true;
  for (int i = 0; i < 5; ++i) app.Step(static_cast<double>(FRAME));

  auto weapons = std::make_shared<EquipWeapons>();
  weapons->rightHand = CharacterItem::Create(*app.assets.Load<BaseItem>("data/items/Dawnbringer"));
  CharacterItemList clothes;
  for (const char* part : {"Head", "Torso", "Hands", "Legs", "Feet"})
    clothes.Add(CharacterItem::Create(*app.assets.Load<BaseItem>(engine::Str("data/items/Oakguard", part))));
  const int32_t sword = weapons->rightHand->GetWeaponItem()->WeaponType()->DataId();

  app.assets.Load<GameObject>("figures/Hero")->GetComponent<AnimatorCharacterModel>()->AssignId();  // as for players
  std::vector<AnimatorCharacterModel*> heroes;
  for (int i = 0; i < FIGURES; ++i) {
    AnimatorCharacterModel& hero =
        MakeHero(*app.assets.Load<GameObject>("figures/Hero"), *app.assets.Load<GameObject>("art/models/human_male"));
    hero.SetEquipWeapons(weapons);
    hero.SetEquipItems(clothes);
    heroes.push_back(&hero);
  }
  const std::vector<Ref<GameEffect>> hit{app.assets.Load<GameObject>("effects/hits/Blow")->GetComponent<GameEffect>()};
  int frame = 0;
  bool areHit = false;
  const auto step = [&] {
    ++frame;
    for (int i = 0; i < FIGURES; ++i) {
      AnimatorCharacterModel& hero = *heroes[static_cast<size_t>(i)];
      hero.SetMovementState(MovementState::IsGrounded | MovementState::Forward, {}, {}, false);
      if ((frame + i) % 50 == 0) hero.PlayActionAnimation(AnimActionType::AttackRightHand, sword, i % 3, 1);
      if (areHit && (frame + i) % 50 == 20) hero.InstantiateEffect(hit);
    }
    app.Step(static_cast<double>(FRAME));
  };

  // The plain way, with the same clips and bones. Each figure runs with its own timing and strikes in one of three
  // ways. Its pose is stored as a renderer would need it.
  const engine::ModelFile& clips = *engine::LoadModelFile("art/models/humanoid_animations.glb");
  const engine::ModelClip& run = *clips.FindClip("run");
  const engine::ModelClip* strikes[] = {clips.FindClip("attack_sword_1"), clips.FindClip("attack_sword_2"),
                                        clips.FindClip("attack_stab")};
  const int32_t spine = clips.FindNode("spine"), legs = clips.FindNode("upper_leg_l");
  struct PlainBone {
    Quaternion rotation;
    Vector3 position;
  };
  std::vector<std::vector<PlainBone>> poses(FIGURES, std::vector<PlainBone>(clips.nodes.size()));
  float time = 0;
  const auto stepPlain = [&] {
    time += FRAME;
    for (size_t i = 0; i < FIGURES; ++i) {
      const engine::ModelClip& strike = *strikes[i % 3];
      const float start = time + static_cast<float>(i) * 0.01f;
      const float runAt = std::fmod(start, run.length), strikeAt = std::fmod(start, strike.length);
      for (size_t track = 0; track < run.tracks.size(); ++track) {
        const int32_t node = run.tracks[track].node;
        PlainBone& bone = poses[i][static_cast<size_t>(node)];
        if (run.tracks[track].target == engine::ModelTrack::Target::Position) {
          bone.position = SamplePosition(run.tracks[track], runAt, RATE);
          continue;
        }
        bone.rotation = Sample(run.tracks[track], runAt, RATE);
        if (node >= spine && node < legs)
          bone.rotation = Mix(bone.rotation, Sample(strike.tracks[track], strikeAt, RATE), 0.9f);
      }
    }
    Keep(poses[0]);
  };
  for (int i = 0; i < 100; ++i) step();
  Report("figures", Measure(step, stepPlain, 2), "µs a frame");
  areHit = true;
  Report("figures that are hit, too", Measure(step, stepPlain, 2), "µs a frame");
});

}  // namespace
