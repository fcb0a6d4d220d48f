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

// As the window in which characters are made asks, too.
static bool MayNewOneBeCalled(const std::string& name) {
  const GameInstance& game = *GameInstance::Singleton();
  const auto length = static_cast<int64_t>(engine::Utf16Length(name));
  return length >= game.minCharacterNameLength && length <= game.maxCharacterNameLength &&
         GenericUtils::MayBeCalled(name);
}

// Friends who give no name would all have the same, and no host lets in two of one name. Who hosts without a window
// may play along in another one.
static std::string MadeUpName(const QuickStart& start,
                              const std::vector<std::shared_ptr<PlayerCharacterData>>& characters) {
  const bool isSeen = engine::App::Current().hasGraphicsDevice || start.kind != QuickStart::Kind::Host;
  const std::string_view word = isSeen ? "Traveller" : "Host";
  for (const auto& saved : characters)
    if (const std::string& name = saved->CharacterName();
        name.starts_with(word) && engine::ParseNumber<int32_t>(name.substr(word.size())))
      return name;
  return engine::Str(word, engine::App::Current().random.Range(1000, 10'000));
}

// None, with the reason, when there is none and none can be made.
static std::shared_ptr<PlayerCharacterData> FindOrMakeCharacter(const QuickStart& start, std::string& error) {
  const GameInstance& game = *GameInstance::Singleton();
  const auto characters = game.saveSystem->LoadCharacters();
  const std::string name = start.name.empty() ? MadeUpName(start, characters) : start.name;
  for (const auto& saved : characters)
    if (saved->CharacterName() == name && GameInstance::PlayerCharacterEntities().Has(saved->EntityId()))
      return saved;  // others are of a game with another first scene
  if (!MayNewOneBeCalled(name)) {
    error = engine::Str("No host would let in a new character called \"", name, "\". A name has ",
                        game.minCharacterNameLength, " to ", game.maxCharacterNameLength,
                        " letters, which can all be seen, and no colon before a space.");
    return nullptr;
  }
  for (const auto& [id, kind] : GameInstance::PlayerCharacters()) {
    if (kind->Id() != start.characterClass) continue;
    for (const auto& [entityId, body] : GameInstance::PlayerCharacterEntities()) {
      if (body->IndexOfCharacterDatabase(id) < 0) continue;
      auto made = std::make_shared<PlayerCharacterData>();
      made->SetId(PlayerCharacterDataExtension::NewCharacterId());
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(*made, name, id, entityId);
      return made;
    }
  }
  error = engine::Str("There is no class ", start.characterClass, ", only:");
  for (const auto& [id, kind] : GameInstance::PlayerCharacters()) error += ' ' + kind->Id();
  return nullptr;
}

static void Play(DadEzuNetworkManager& manager, const QuickStart& start) {
  using Type = DadEzuNetworkManager::GameStartType;
  std::string error;
  manager.selectedCharacter = FindOrMakeCharacter(start, error);
  if (!manager.selectedCharacter) {
    engine::LogError("QuickStart", error);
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
