#include "apps/client/QuickStart.h"

#include "character/CharacterData.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static std::shared_ptr<PlayerCharacterData> FindOrMakeCharacter(const QuickStart& start) {
  for (const auto& saved : GameInstance::Singleton()->saveSystem->LoadCharacters())
    if (saved->CharacterName() == start.name && GameInstance::PlayerCharacterEntities().Has(saved->EntityId()))
      return saved;  // others are of a game with another first scene
  for (const auto& [id, kind] : GameInstance::PlayerCharacters()) {
    if (kind->Id() != start.characterClass) continue;
    for (const auto& [entityId, body] : GameInstance::PlayerCharacterEntities()) {
      if (body->IndexOfCharacterDatabase(id) < 0) continue;
      auto made = std::make_shared<PlayerCharacterData>();
      made->SetId(PlayerCharacterDataExtension::NewCharacterId());
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(*made, start.name, id, entityId);
      return made;
    }
  }
  return nullptr;
}

static void Play(DadEzuNetworkManager& manager, const QuickStart& start) {
  using Type = DadEzuNetworkManager::GameStartType;
  manager.selectedCharacter = FindOrMakeCharacter(start);
  if (!manager.selectedCharacter) {
    std::string classes;
    for (const auto& [id, kind] : GameInstance::PlayerCharacters()) classes += ' ' + kind->Id();
    engine::LogError("QuickStart", engine::Str("There is no class ", start.characterClass, ", only:", classes));
    return engine::App::Current().Quit(1);
  }
  manager.startType = start.kind == QuickStart::Kind::Alone  ? Type::SinglePlayer
                      : start.kind == QuickStart::Kind::Host ? Type::Host
                                                             : Type::Client;
  if (start.kind != QuickStart::Kind::Join || start.address != "lan") {
    if (!start.address.empty()) manager.networkAddress = start.address;
    return manager.StartGame();
  }
  engine::LogInfo("QuickStart", "Looking for a game on the local network ...");
  manager.discovery.onHeard = [&manager](const engine::EndPoint& from, const std::string& text) {
    const std::string hostId = DiscoveryData::Read(text).id;
    if (manager.IsClient() || hostId.empty()) return;
    manager.hostId = hostId;
    manager.networkAddress = from.address;
    manager.StartGame();
  };
  manager.discovery.StartClient();
}

bool QuickStart::Begin(std::string& error) const {
  if (kind == Kind::None) return true;
  auto* manager = DadEzuNetworkManager::Singleton();
  GameInstance* game = GameInstance::Singleton();
  if (!manager || !game) {
    error = "This scene has no game to start.";
    return false;
  }
  game->loadHomeScenePreventions["quick start"] = true;
  game->onGameDataLoaded.Add(manager, [manager, start = *this] { Play(*manager, start); });
  return true;
}

}  // namespace Kalvora
