// Figures and clips for animation tests. Bones only move along x, so that a single number tells the pose.
#pragma once

#include "engine/animation/AnimationClip.h"
#include "tests/kit/TestApp.h"

// An object "Hero" with the bones hips, spine and leg; the last two are below the hips.
inline engine::GameObject& MakeFigure() {
  engine::GameObject& hero = engine::CreateObject("Hero");
  engine::GameObject& hips = engine::CreateObject("hips", &hero);
  engine::CreateObject("spine", &hips);
  engine::CreateObject("leg", &hips);
  return hero;
}

inline float X(engine::GameObject& figure, std::string_view bone) {
  return figure.FindChild(bone == "hips" ? "hips" : "hips/" + std::string(bone))->transform.LocalPosition().x;
}

struct Slide {
  const char* bone;
  float from, to;
};
// Moves bones from one place to another within some seconds.
inline engine::AnimationClip& MakeClip(const char* name, float seconds, const std::vector<Slide>& slides,
                                       bool loop = true) {
  engine::ModelFile model;
  engine::ModelClip clip;
  clip.length = seconds;
  for (const auto& [bone, from, to] : slides) {
    clip.tracks.push_back({static_cast<int32_t>(model.nodes.size()),
                           engine::ModelTrack::Target::Position,
                           false,
                           {0, seconds},
                           {{from, 0, 0, 0}, {to, 0, 0, 0}}});
    model.nodes.push_back({.name = bone});
  }
  auto& made = engine::App::Current().assets.Create<engine::AnimationClip>(name);
  made.Read(model, clip);
  made.loop = loop;
  return made;
}
