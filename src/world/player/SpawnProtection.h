// Stands beside a player's character that has just come into the map: nothing hurts it until it moves or acts, since
// its player may not see yet what is around it. Or beside one whose line is silent, as long as it is. On the server.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class BasePlayerCharacterEntity;

class SpawnProtection : public Described<SpawnProtection, Component> {
 public:
  bool isForSilence = false;

  void Awake() override;
  void Update() override;

 private:
  BasePlayerCharacterEntity* character_ = nullptr;
  Vector3 place_;
  uint32_t begun_ = 0;  // of its actions
};

}  // namespace Kalvora
