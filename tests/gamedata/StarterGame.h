// The starter game in assets/, started as players start it, but stopped before its home scene.
#pragma once

#include <stdexcept>

#include "core/GameInstance.h"
#include "core/Placements.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "tests/kit/TestApp.h"

class StarterGame : public TestApp {
 public:
  StarterGame() : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets"}) {
    scenes.LoadNow("init");
    Kalvora::GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
    Frames(3);
  }

  // The asset of this name. Fails the test if there is none.
  template <class T>
  T& Find(const std::string& path) {
    T* found = assets.Load<T>(path);
    if (!found) throw std::runtime_error("no " + path);
    return *found;
  }

  // All places on a map where players can appear.
  std::vector<engine::Vector3> Arrivals(const Kalvora::BaseMapInfo& map) {
    std::vector<engine::Vector3> places{map.StartPosition()};
    for (const Kalvora::WarpPortals& portals : Find<Kalvora::WarpPortalDatabase>("data/Portals").maps)
      for (const Kalvora::WarpPortal& portal : portals.warpPortals) {
        if (portals.mapInfo == &map) places.push_back(portal.position);
        if (portal.warpToMapInfo == &map) places.push_back(portal.warpToPosition);
      }
    for (const auto* dialog : assets.LoadAll<Kalvora::NpcDialog>("data"))
      if (dialog->warpMap == &map) places.push_back(dialog->warpPosition);
    return places;
  }
};
