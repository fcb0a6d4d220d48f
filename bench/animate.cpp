// 1,000 figures with 20 bones, a state machine and a masked layer, against a loop that samples and blends the same
// clips in plain arrays.
#include <memory>
#include <vector>

#include "bench/Bench.h"
#include "bench/PlainClips.h"
#include "engine/animation/Animator.h"
#include "engine/object/App.h"

using namespace engine;

namespace {

constexpr int FIGURES = 1000, BONES = 20, KEYS = 28;
constexpr float RATE = 30;

ModelClip MakeClip(Random& random) {
  ModelClip clip;
  clip.length = static_cast<float>(KEYS - 1) / RATE;
  for (int bone = 0; bone < BONES; ++bone) {
    ModelTrack& track = clip.tracks.emplace_back();
    track.node = bone;
    track.target = ModelTrack::Target::Rotation;
    Quaternion turn;
    for (int key = 0; key < KEYS; ++key) {
      turn = turn * Quaternion::Euler(random.Range(-5.0f, 5.0f), random.Range(-5.0f, 5.0f), random.Range(-5.0f, 5.0f));
      track.times.push_back(static_cast<float>(key) / RATE);
      track.values.push_back({turn.x, turn.y, turn.z, turn.w});
    }
  }
  return clip;
}

// ---- the plain way: keys by bone, and a time for each figure and clip

struct PlainFigure {
  float walkTime, waveTime;
  Quaternion pose[BONES];
};

void StepPlain(std::vector<PlainFigure>& figures, const ModelClip& walk, const ModelClip& wave, float seconds) {
  for (PlainFigure& figure : figures) {
    figure.walkTime = std::fmod(figure.walkTime + seconds, walk.length);
    figure.waveTime = std::fmod(figure.waveTime + seconds, wave.length);
    for (size_t bone = 0; bone < BONES; ++bone) {
      figure.pose[bone] = Sample(walk.tracks[bone], figure.walkTime, RATE);
      if (bone >= BONES / 2)
        figure.pose[bone] = Mix(figure.pose[bone], Sample(wave.tracks[bone], figure.waveTime, RATE), 0.5f);
    }
  }
}

const Benchmark animate("animate", [] {
  App app;
  Random random(7);
  ModelFile model;
  for (int bone = 0; bone < BONES; ++bone) model.nodes.push_back({.name = Str("bone", bone)});
  const ModelClip walk = MakeClip(random), wave = MakeClip(random);

  AvatarMask& mask = app.assets.Create<AvatarMask>("upper half");
  for (int bone = BONES / 2; bone < BONES; ++bone) mask.bones.push_back(Str("bone", bone));
  auto& controller = app.assets.Create<AnimatorController>("figure");
  controller.parameters = {
      {"Speed"}, {"IsDead", AnimatorParameterKind::Bool}, {"Rate", AnimatorParameterKind::Float, 1}};
  controller.layers.resize(2);
  for (const auto& [name, clip] : {std::pair{"walk", &walk}, {"wave", &wave}}) {
    AnimationClip& made = app.assets.Create<AnimationClip>(name);
    made.Read(model, *clip);
    made.loop = true;
    controller.clips.push_back({name, &made});
  }
  controller.layers[0].states = {{.name = "Walk", .clip = "walk", .speedFrom = "Rate"},
                                 {.name = "Dead", .clip = "walk"}};
  controller.layers[0].transitions = {
      {.to = "Dead", .when = {{.parameter = "IsDead"}}},
      {.from = "Walk", .to = "Dead", .when = {{"Speed", AnimatorCondition::Compare::Above, 3}}}};
  controller.layers[1].states = {{.name = "Wave", .clip = "wave"}};
  controller.layers[1].mask = &mask;
  controller.layers[1].weight = 0.5f;

  std::vector<PlainFigure> plain;
  for (int i = 0; i < FIGURES; ++i) {
    GameObject& figure = CreateObject("figure");
    GameObject* above = &figure;
    for (int bone = 0; bone < BONES; ++bone)  // five limbs of four bones
      above = &CreateObject(Str("bone", bone), bone % 4 == 0 ? &figure : above);
    Animator& animator = figure.AddComponent<Animator>();
    animator.SetController(&controller);
    const float start = random.Range(0.0f, 0.9f);
    animator.Play(AnimatorId("Walk"), 0, start / walk.length);
    plain.push_back({start, 0, {}});
  }
  app.Step(0);
  Report("animate",
         Measure([&] { app.Step(1.0 / 60); },
                 [&] {
                   StepPlain(plain, walk, wave, 1.0f / 60);
                   Keep(plain[0]);
                 }),
         "µs a frame");
});

}  // namespace
