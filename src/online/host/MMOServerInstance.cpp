/*
 * Runs the servers that the settings ask for in one process: database service, central server,
 * map-spawn server and map server. Awake makes the object the single instance and waits for the
 * game data; StartConfigured then checks the configuration file and the arguments, reads the
 * settings and lets StartServers start what is wanted, in a fixed order. A mistake or a failed
 * start quits the program with code 1. StopAndQuit goes the other way: it saves first, then stops
 * the servers, the database service last.
 */
#include "online/host/MMOServerInstance.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "core/LogGUI.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/net/transports/SecureTcp.h"
#include "engine/object/App.h"
#include "engine/object/GameObject.h"
#include "gamedata/MapInfo.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/host/ServerConsole.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapSpawnNetworkManager.h"

namespace Kalvora::MMO {

using engine::Json;
using engine::Str;

static const engine::Register<MMOServerInstance> registered;

void MMOServerInstance::Describe(ClassBuilder<MMOServerInstance>& instance) {
  instance.Fields<&MMOServerInstance::centralNetworkManager, &MMOServerInstance::mapSpawnNetworkManager,
                  &MMOServerInstance::mapNetworkManager, &MMOServerInstance::databaseNetworkManager,
                  &MMOServerInstance::useWebSocket, &MMOServerInstance::webSocketSecure,
                  &MMOServerInstance::webSocketSslProtocols, &MMOServerInstance::webSocketCertPath,
                  &MMOServerInstance::webSocketCertPassword, &MMOServerInstance::startCentralOnAwake,
                  &MMOServerInstance::startMapSpawnOnAwake, &MMOServerInstance::startDatabaseOnAwake,
                  &MMOServerInstance::startMapOnAwake, &MMOServerInstance::startingMap,
                  &MMOServerInstance::databaseOptionIndex>();
}

MMOServerInstance* MMOServerInstance::Singleton() { return engine::Live<MMOServerInstance>(); }
// Shared by the whole program rather than kept in this object. It has to be filled before the game
// data is loaded, as StartConfigured reads it then.
MMOServerInstance::CommandLine& MMOServerInstance::StartedWith() {
  return engine::App::Current().Shared<CommandLine>();
}

LogGUI* MMOServerInstance::CacheLogGUI() {
  if (!cacheLogGUI) cacheLogGUI = gameObject->GetComponent<LogGUI>();
  return cacheLogGUI;
}

MMOServerInstance::MMOServerInstance() = default;
// Defaulted here, where ServerConsole is a complete type: the std::unique_ptr in terminal_ needs
// that to delete it.
MMOServerInstance::~MMOServerInstance() = default;

void MMOServerInstance::Awake() {
  // A second instance, as from loading its scene again, removes its whole game object and leaves
  // the first one registered.
  if (Singleton()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<MMOServerInstance>() = this;
  if (CacheLogGUI()) CacheLogGUI()->SetEnabled(false);
  GameInstance* game = GameInstance::Singleton();
  if (!game) return;
  game->loadHomeScenePreventions["a server"] = true;
  // Starting waits for the game data. Without a GameInstance the method has returned above, and no
  // server starts.
  game->onGameDataLoaded.Add(this, &MMOServerInstance::StartConfigured);
}

// ---------------------------------------------------------------- starting

static void Say(const std::string& text) { engine::LogInfo(ServerConsole::TELLS, text); }
static void Complain(const std::string& text) { engine::LogError(ServerConsole::TELLS, text); }

void MMOServerInstance::StartConfigured() {
  const CommandLine& started = StartedWith();
  Json config;
  if (!started.configFile.empty()) {
    const auto text = engine::ReadFile(started.configFile);
    std::string error;
    if (text) config = Json::Parse(*text, error);
    // FindMistakes sees only a configuration that was read and parsed. The first text begins with
    // a space because the loop below puts just a colon before it: "server.json: can't be read".
    std::vector<std::string> mistakes = !text           ? std::vector<std::string>{" can't be read"}
                                        : error.empty() ? FindMistakes(config)
                                                        : std::vector{error};
    for (const std::string& mistake : mistakes) Complain(Str(started.configFile, ":", mistake));
    if (!mistakes.empty()) return engine::App::Current().Quit(1);
  }
  // Both checks run before the loop begins, but only the first error is reported, as the loop
  // returns there.
  for (const std::string& error : {ArgumentError(started.arguments), CertificateError(config, started.arguments)}) {
    if (error.empty()) continue;
    Complain(error);
    return engine::App::Current().Quit(1);
  }
  mapSpawnNetworkManager->exePath = started.program;
  // Filled in before StartServers, since StartMapSpawn begins spawning at once. The child programs
  // get this program's id, configuration file and data folder, and its own arguments as settings.
  mapSpawnNetworkManager->arguments = {"--server",
                                       "--parent",
                                       Str(engine::OwnId()),
                                       "--config",
                                       started.configFile,
                                       "--data",
                                       engine::App::Current().options.data.string()};
  mapSpawnNetworkManager->settings = started.arguments;
  // Has to come before StartServers, which goes by the wanted flags, the ports and the starting
  // map.
  ReadSettings(&config, started.arguments);
  if (!StartServers()) engine::App::Current().Quit(1);
}

void MMOServerInstance::WriteLog(const std::string& file, const std::string& speaker) {
  // Without a LogGUI there is neither a log file nor a console.
  LogGUI* log = CacheLogGUI();
  if (!log) return;
  const std::filesystem::path& data = engine::App::Current().options.data;
  // The folder is set before SetupLogger; without a data folder, logFolder keeps the value it has.
  if (!data.empty()) log->logFolder = (data / "log").string();
  log->SetupLogger(file);
  terminal_ = std::make_unique<ServerConsole>(speaker);
}

static bool Started(bool isRunning, int32_t port) {
  if (isRunning) Say(Str("answers on port ", port));
  else Complain(Str("can't start on port ", port, ": unless a line above says why, another program uses it"));
  return isRunning;
}

bool MMOServerInstance::StartDatabase() {
  DatabaseNetworkManager& service = *databaseNetworkManager;
  const auto& options = service.databaseOptions;
  // With two options, 0 and 1 pass; 2 or -1 is reported and nothing starts.
  if (databaseOptionIndex < 0 || static_cast<size_t>(databaseOptionIndex) >= options.size()) {
    Complain(Str("There is no database ", databaseOptionIndex, ": databaseOptionIndex"));
    return false;
  }
  service.database = options[static_cast<size_t>(databaseOptionIndex)];
  return Started(service.StartServer(), service.networkPort);
}

bool MMOServerInstance::StartCentral() {
  CentralNetworkManager& central = *centralNetworkManager;
  central.database = databaseNetworkManager;
  // Taken from the map manager even when this process runs no map server, so that central and map
  // servers go by the same version.
  central.packetVersion = mapNetworkManager->PacketVersion();
  std::string certificate = webSocketCertPath;
  if (certificate.empty()) {  // a key of the server's own, which players' programs remember
    certificate = engine::App::Current().options.data / "server-key.pem";
    std::error_code none;
    // Made only when there is none: a new key at each start wouldn't match the one that players'
    // programs remember. With the error code, exists returns false on failure instead of throwing.
    if (!std::filesystem::exists(certificate, none) && !engine::MakeCertificate(certificate)) return false;
  }
  central.transportOptions.tls = {.certificateFile = certificate, .password = webSocketCertPassword};
  if (!Started(central.StartServer(), central.networkPort)) return false;
  if (useWebSocket && !webSocketSecure)
    engine::LogWarning(ServerConsole::TELLS,
                       "useWebSocket without webSocketSecure: players' passwords can be read on the way "
                       "(docs/hosting.md)");
  return true;
}

bool MMOServerInstance::StartMap() {
  MapNetworkManager& map = *mapNetworkManager;
  // Checked first, because the scene and the map info below are read through this pointer.
  if (!startingMap) {
    Complain("A map server needs a map: mapId");
    return false;
  }
  map.database = databaseNetworkManager;
  map.SetMapInfo(startingMap);
  map.onlineScene = startingMap->Scene().sceneName;
  return Started(map.StartServer(), map.networkPort);
}

bool MMOServerInstance::StartMapSpawn() {
  mapSpawnNetworkManager->StartSpawning();
  // StartSpawning reports no result here, so this step never makes StartServers fail.
  return true;
}

bool MMOServerInstance::StartServers() {
  // Both managers get the same web socket settings, before either of them starts.
  for (engine::NetworkManager* forPlayers : {static_cast<engine::NetworkManager*>(centralNetworkManager.Get()),
                                             static_cast<engine::NetworkManager*>(mapNetworkManager.Get())}) {
    forPlayers->useWebSocket = useWebSocket;
    forPlayers->webSocketSecure = webSocketSecure;
    forPlayers->webSocketSslProtocols = static_cast<uint32_t>(webSocketSslProtocols);
    forPlayers->webSocketCertificateFilePath = webSocketCertPath;
    forPlayers->webSocketCertificatePassword = webSocketCertPassword;
  }
  struct Server {
    bool isWanted;
    std::string logFile, name;
    bool (MMOServerInstance::*start)();
  };
  const MapNetworkManager& map = *mapNetworkManager;
  // The table below is built whole even when no map server is wanted, so a missing map has to be
  // allowed for here.
  const std::string mapId = startingMap ? startingMap->Id() : "";
  // The order of the rows is the order of starting: the database service comes before those that
  // use it. A map "Forest" on port 7777 logs to "Map_Forest_7777".
  const Server servers[] = {
      {startDatabaseOnAwake, "Database", "The database service", &MMOServerInstance::StartDatabase},
      {startCentralOnAwake, "Central", "The central server", &MMOServerInstance::StartCentral},
      {startMapSpawnOnAwake, "MapSpawn", "The map-spawn server", &MMOServerInstance::StartMapSpawn},
      {startMapOnAwake, Str("Map_", mapId, "_", map.networkPort), map.IsInstanceMap() ? map.MapInstanceId : mapId,
       &MMOServerInstance::StartMap}};
  // One process writes one log, named after its first wanted server: with database and central
  // both wanted, it is "Database".
  const auto first = std::ranges::find(servers, true, &Server::isWanted);
  if (first == std::end(servers)) {
    Complain("No server is to be started: startCentralServer, startMapServer ...");
    return false;
  }
  WriteLog(first->logFile, first->name);
  if (startCentralOnAwake || startMapOnAwake)
    databaseNetworkManager->KeepConnected(databaseNetworkManager->networkAddress, databaseNetworkManager->networkPort);
  // Stops at the first server that fails, and later ones aren't tried. Unwanted ones count as
  // started.
  return std::ranges::all_of(servers,
                             [this](const Server& server) { return !server.isWanted || (this->*server.start)(); });
}

engine::Task<> MMOServerInstance::StopAndQuit() {
  // A second call, while the first still waits for saving, returns at once.
  if (std::exchange(isStopping_, true)) co_return;
  bool isSaved = true;
  if (startMapSpawnOnAwake) isSaved = co_await mapSpawnNetworkManager->EndMaps();
  // &= awaits SaveAll even when EndMaps has failed; && would skip the saving then.
  if (startMapOnAwake) isSaved &= co_await mapNetworkManager->SaveAll();
  // Only after SaveAll has finished. Both managers are stopped whether or not this process started
  // them.
  mapNetworkManager->StopServer();
  centralNetworkManager->StopServer();
  // Keeps the database service running until the other servers have saved: the operating system may be ending all
  // programs at once.
  const engine::Time& time = engine::App::Current().time;
  constexpr double MAX_WAIT = 10;  // seconds
  // False when a central or map server runs in this process: its own connection to the database
  // could otherwise keep the loop below waiting for the full 10 seconds.
  const bool servesOthers = startDatabaseOnAwake && !startCentralOnAwake && !startMapOnAwake;
  // Ends as soon as the last connection is gone, or after 10 seconds. time is a reference, so
  // realTime moves on between frames; a copy would stand still.
  for (const double until = time.realTime + MAX_WAIT;
       servesOthers && !databaseNetworkManager->server.Connections().empty() && time.realTime < until;)
    co_await engine::NextFrame();
  databaseNetworkManager->StopServer();
  // Code 1 tells whoever started the program that something wasn't saved.
  engine::App::Current().Quit(isSaved ? 0 : 1);
}

}  // namespace Kalvora::MMO
