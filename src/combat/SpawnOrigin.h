// Where an entity comes from: the spawn area that made it, as what, and where. It tells the entity before it is
// spawned.
#pragma once

#include "core/Names.h"

namespace Kalvora {

template <class T>
class GameSpawnArea;

template <class T>
struct SpawnOrigin {
  Ref<GameSpawnArea<T>> area;  // none: it was placed, called or dropped
  Ref<T> prefab;
  int16_t level = 0;
  Vector3 position;

  // Has the area make another one. False: there is none to do it.
  bool SpawnAnother(float delay) const {
    if (!area) return false;
    area->Spawn(prefab, level, delay).Forget();
    return true;
  }
};

}  // namespace Kalvora
