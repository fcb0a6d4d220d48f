#include "core/GameInstance.h"

#include "core/Unbuilt.h"

namespace Kalvora {

void GameInstance::Awake() { Unbuilt(); }
void GameInstance::Start() { Unbuilt(); }
void GameInstance::OnDestroy() { Unbuilt(); }
void GameInstance::LoadedGameData() { Unbuilt(); }
void GameInstance::OnGameDataLoaded() { Unbuilt(); }
void GameInstance::LoadHomeScene() { Unbuilt(); }
engine::Task<> GameInstance::LoadHomeSceneRoutine() { return Unbuilt(); }

}  // namespace Kalvora
