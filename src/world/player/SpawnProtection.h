// Stands beside a player's character that has just come into the map, or whose line is silent: nothing hurts it until
// it moves or acts, since its player may not see what is around it. On the server.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class BasePlayerCharacterEntity;

class SpawnProtection : public Described<SpawnProtection, Component> {
 public:
  void Awake() override;
  void Update() override;

 private:
  BasePlayerCharacterEntity* character_ = nullptr;
  Vector3 place_;
  uint32_t begun_ = 0;  // of its actions
};

}  // namespace Kalvora
