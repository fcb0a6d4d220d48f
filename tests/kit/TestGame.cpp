#include "tests/kit/TestGame.h"

using namespace Kalvora;

GameInstance& MakeGameInstance() {
  engine::GameObject& object = engine::CreateObject("GameInstance");
  object.SetActive(false);  // inactive until its settings are filled
  auto& game = object.AddComponent<GameInstance>();
  GameInstance::SetSingleton(&game);
  game.CreateMissingSettings();
  return game;
}

BaseGameNetworkManager& Host() {
  auto* manager = BaseGameNetworkManager::Singleton();
  if (!manager) manager = &engine::CreateObject("Network").AddComponent<BaseGameNetworkManager>();
  if (!manager->IsServer()) manager->StartHost(true);
  return *manager;
}
