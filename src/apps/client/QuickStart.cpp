#include "apps/client/QuickStart.h"

#include <algorithm>

#include "character/CharacterData.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/NewNames.h"
#include "core/localisation/LanguageManager.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/task/Task.h"
#include "engine/view/Camera.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// The same rules as in the window where characters are made.
static bool MayNewOneBeCalled(const std::string& name) {
  const GameInstance& game = *GameInstance::Singleton();
  const auto length = static_cast<int64_t>(engine::Utf16Length(name));
  return length >= game.minCharacterNameLength && length <= game.maxCharacterNameLength && NameError(name).empty();
}

static bool HasWindow() { return engine::App::Current().hasGraphicsDevice; }

// A host without a window has a character of its own, "Host1234": its player may join it from another window with the
// usual one.
static constexpr std::string_view HOST = "Host";
static bool IsOwnOfHost(const std::string& name) {
  return name.starts_with(HOST) && engine::ParseNumber<int32_t>(name.substr(HOST.size()));
}

// Without a name, the one that was played last. None, with the reason, when there is none and none can be made.
static std::shared_ptr<PlayerCharacterData> FindOrMakeCharacter(const QuickStart& start, std::string& error) {
  const GameInstance& game = *GameInstance::Singleton();
  const bool isForHost = start.kind == QuickStart::Kind::Host && !HasWindow();
  auto characters = game.saveSystem->LoadCharacters();
  std::erase_if(characters, [](const auto& saved) {  // of a game with another first scene
    return !GameInstance::PlayerCharacterEntities().Has(saved->EntityId());
  });
  std::ranges::sort(characters, PlayerCharacterDataLastUpdateComparer().Desc());
  for (const auto& saved : characters) {
    const std::string& name = saved->CharacterName();
    if (start.name.empty() ? IsOwnOfHost(name) == isForHost : name == start.name) return saved;
  }
  // The number tells friends without a name apart.
  const std::string name =
      !start.name.empty() ? start.name
                          : engine::Str(isForHost ? HOST : "Hero", engine::App::Current().random.Range(1000, 10'000));
  if (!MayNewOneBeCalled(name)) {
    error = engine::Str(
        "No host would let in a new character called \"", name, "\". A name has ", game.minCharacterNameLength, " to ",
        game.maxCharacterNameLength,
        " letters and digits, all of one alphabet, with nothing but spaces, \"-\", \"_\" and \"'\" between them.");
    return nullptr;
  }
  for (const auto& [entityId, body] : GameInstance::PlayerCharacterEntities()) {
    for (const PlayerCharacter* kind : body->characterDatabases) {
      if (!kind || (!start.characterClass.empty() && kind->Id() != start.characterClass)) continue;
      auto made = std::make_shared<PlayerCharacterData>();
      made->SetId(PlayerCharacterDataExtension::NewCharacterId());
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(*made, name, kind->DataId(), entityId);
      return made;
    }
  }
  if (start.characterClass.empty()) {
    error = "No PlayerCharacterEntity has a class in its characterDatabases, so there is nobody to play.";
    return nullptr;
  }
  error = engine::Str("There is no class ", start.characterClass, ", only:");
  for (const auto& [id, kind] : GameInstance::PlayerCharacters()) error += ' ' + kind->Id();
  return nullptr;
}

static void StartGame(DadEzuNetworkManager& manager, const QuickStart& start) {
  manager.StartGame();
  if (!manager.IsServer() && !manager.IsClient())  // the reason has been told
    return HasWindow() ? GameInstance::Singleton()->LoadHomeScene() : engine::App::Current().Quit(1);
  if (start.kind != QuickStart::Kind::Host || HasWindow()) return;
  engine::LogInfo("QuickStart",
                  engine::Str("Friends can join now: this game is called ", manager.selectedCharacter->CharacterName(),
                              " in their lists. Ctrl-C saves it and ends."));
}

// Gives up waiting for a host: the window would stay black until there is one. The home screen lists games that begin
// later.
static engine::Task<> GoHomeUnlessFound(Ref<DadEzuNetworkManager> manager) {
  constexpr int PATIENCE_MS = 5000;  // hosts say every second that they are there
  co_await engine::Delay(PATIENCE_MS, engine::Clock::Real);
  if (!manager || manager->IsClient() || !HasWindow()) co_return;
  manager->discovery.onHeard = nullptr;
  manager->discovery.StopClient();
  GameInstance::Singleton()->LoadHomeScene();
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText("UI_LABEL_JOIN_A_FRIEND"),
                                   LanguageManager::GetText("UI_LABEL_NOBODY_HOSTS_A_GAME"));
}

static void Play(DadEzuNetworkManager& manager, const QuickStart& start) {
  using Type = DadEzuNetworkManager::GameStartType;
  std::string error;
  manager.selectedCharacter = FindOrMakeCharacter(start, error);
  if (!manager.selectedCharacter) {
    engine::LogError("QuickStart", error);
    return engine::App::Current().Quit(1);
  }
  PlayerCharacterDataExtension::PutOnKnownMap(*manager.selectedCharacter);
  manager.startType = start.kind == QuickStart::Kind::Alone  ? Type::SinglePlayer
                      : start.kind == QuickStart::Kind::Host ? Type::Host
                                                             : Type::Client;
  manager.guestsLead = start.kind == QuickStart::Kind::Host && !HasWindow();
  if (start.kind != QuickStart::Kind::Join || start.address != "lan") {
    if (!start.address.empty()) manager.networkAddress = start.address;
    return StartGame(manager, start);
  }
  engine::LogInfo("QuickStart", "Looking for a game on the local network ...");
  manager.discovery.onHeard = [=, &manager](const engine::EndPoint& from, const std::string& text) {
    const DiscoveryData host = DiscoveryData::Read(text);
    if (manager.IsClient() || host.id.empty()) return;
    manager.networkAddress = from.address;
    StartGame(manager, start);
  };
  manager.discovery.StartClient();
  GoHomeUnlessFound(&manager).Forget();
}

bool QuickStart::Begin(std::string& error) const {
  auto* manager = DadEzuNetworkManager::Singleton();
  GameInstance* game = GameInstance::Singleton();
  if (kind == Kind::None && (game || engine::Camera::Main())) return true;
  if (!manager || !game) {
    error = "This scene can't begin a game: it is a part of one. Leave out --scene to get there.";
    return false;
  }
  game->loadHomeScenePreventions["quick start"] = true;
  game->onGameDataLoaded.Add(manager, [manager, start = *this] { Play(*manager, start); });
  return true;
}

}  // namespace Kalvora
