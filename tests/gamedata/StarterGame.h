// The game that designers have written in assets/, started as players start it, but held before its home scene.
#pragma once

#include <stdexcept>

#include "core/GameInstance.h"
#include "tests/kit/TestApp.h"

class StarterGame : public TestApp {
 public:
  StarterGame() : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets"}) {
    scenes.LoadNow("init");
    Kalvora::GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
    Frames(3);
  }

  // The one with this name; the test ends when there is none.
  template <class T>
  T& Find(const std::string& path) {
    T* found = assets.Load<T>(path);
    if (!found) throw std::runtime_error("no " + path);
    return *found;
  }
};
