#include "tests/kit/TestGame.h"

using namespace Kalvora;

GameInstance& MakeGameInstance() {
  engine::GameObject& object = engine::CreateObject("GameInstance");
  object.SetActive(false);  // its settings are filled before it awakes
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
