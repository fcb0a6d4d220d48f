// Stands beside GameInstance for the tools that write its experience table: how many levels there are, and along which
// curve. The game itself reads only the finished table.
#pragma once

#include "core/GraphCalculator.h"
#include "engine/object/Component.h"

namespace Kalvora {

class GameInstanceTools : public Described<GameInstanceTools, Component> {
 public:
  static void Describe(ClassBuilder<GameInstanceTools>& tools);
  int16_t maxLevel = 0;
  Int32GraphCalculator expCalculator;
  bool calculateExp = false;

  GameInstance* CacheGameInstance();

 private:
  Ref<GameInstance> gameInstance_;
};

}  // namespace Kalvora
