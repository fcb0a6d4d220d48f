#include "core/GameInstanceTools.h"

#include "core/GameInstance.h"

namespace Kalvora {

static const engine::Register<GameInstanceTools> registered;

void GameInstanceTools::Describe(ClassBuilder<GameInstanceTools>& tools) {
  tools.Fields<&GameInstanceTools::maxLevel, &GameInstanceTools::expCalculator, &GameInstanceTools::calculateExp>();
}

GameInstance* GameInstanceTools::CacheGameInstance() {
  if (!gameInstance_) gameInstance_ = gameObject->GetComponent<GameInstance>();
  return gameInstance_;
}

}  // namespace Kalvora
