// Loot on the ground: its place, and the characters that it is reserved for.
#pragma once

#include <set>

#include "entities/BaseGameEntity.h"

namespace Kalvora {

// Reserves loot for a while for the characters that have earned it. Without any it is free for all.
struct LootLock {
  std::set<std::string> looters;  // characters
  double dropTime = 0;            // on the unscaled clock
  LootLock() = default;
  explicit LootLock(std::set<std::string> looters);  // from now on
  bool IsOpenTo(const BaseCharacterEntity& character) const;
};

struct LootPlace {
  Vector3 position;
  Quaternion rotation;
  static LootPlace Beside(const BaseGameEntity& dropper, bool randomPosition = true, bool randomRotation = true);
};

// Makes one on the ground there, to be filled and spawned.
engine::NetworkObject* MakeLoot(const BaseGameEntity& prefab, const LootPlace& place);

}  // namespace Kalvora
