#include "tests/online/ServedTrial.h"

#include <csignal>
#include <filesystem>
#include <iostream>

#include "engine/base/Log.h"
#include "online/database/PasswordHashing.h"
#include "online/database/SaltedPasswords.h"
#include "world/objects/ItemDropEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::Str;

namespace {
constexpr int32_t LOBBY_PORT = 21000, CLUSTER_PORT = 21010, SPAWN_PORT = 21020, DATABASE_PORT = 21100, MAP_PORT = 21200;
}

// ---------------------------------------------------------------- from its start to its end

ServedTrial::ServedTrial(const std::string& program, uint64_t seed)
    : DeathTrial(seed), program_(program), clerk_({}, {.assets = GAME}) {
  slowness_ = 5;                                 // the machine may be busy
  engine::SetLogLevel(engine::LogLevel::Error);  // broken connections are normal here
  const std::filesystem::path copy = folder_.path / "kalvora";
  std::filesystem::copy_file(program, copy);
  Prepare();
  Host(copy);
  BeginToPlay();
  std::filesystem::remove(copy);  // as a new build does
}
ServedTrial::~ServedTrial() {
  if (host_) host_->Kill(60);
  if (!HasFailed()) return;
  using std::filesystem::copy_options;
  std::error_code ignored;
  std::filesystem::remove_all("build/kills", ignored);
  std::filesystem::copy(folder_.path, "build/kills", copy_options::recursive, ignored);
  std::cout << "What they have left is in build/kills.\n";
}

void ServedTrial::Prepare() {
  clerk_.Run([] { LoadGame(); });
  MMO::InstallSaltedPasswords();
  const std::string hash = MMO::PasswordHashing::PasswordHash(PASSWORD);
  if (!Open([&](MMO::BaseDatabase& tables) { MakePeople(tables, hash); })) Complain("the players can't be made");
  engine::Json config;
  config.Set("clusterSecret", OnlineTown::SECRET);
  config.Set("databaseFile", "world");
  config.Set("centralPort", LOBBY_PORT);
  config.Set("clusterPort", CLUSTER_PORT);
  config.Set("mapSpawnPort", SPAWN_PORT);
  config.Set("databaseManagerPort", DATABASE_PORT);
  config.Set("spawnStartPort", MAP_PORT);
  config.Set("machineAddress", "127.0.0.1");
  for (const char* places : {"centralMaxConnections", "mapMaxConnections"})
    config.Set(places, 16 * PEOPLE);  // all players share an address
  engine::ReplaceFile(folder_.path / "server.json", config.Write(true));
  clerk_.Run([&] {
    MMO::ClusterSecret() = OnlineTown::SECRET;
    clerk_.manager.KeepConnected("127.0.0.1", DATABASE_PORT);
  });
}
void ServedTrial::Host(const std::string& program) {
  const std::string log = folder_.path / "terminal", data = folder_.path;
  const std::string game = std::filesystem::path(GAME).parent_path();
  // setpriv ends ./serve together with this program, even when that crashes.
  host_ = engine::Process::Start("setpriv", {"--pdeathsig", "TERM", "env", "--chdir=" + game, "sh", "-c",
                                             R"(exec "$@" >"$0" 2>&1)", log, program, "--serve", "--data", data});
}

// Ends all servers in order. They save, and the database must then hold what each player saw last.
void ServedTrial::Finish() {
  host_->Kill(60);
  while (host_->IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
  if (host_->ExitCode() != 0) Complain(Str("the servers end with ", *host_->ExitCode()));
  CheckBooks();
  for (const Person& person : people_)
    if (const std::string saved = Stored(person); saved != had_[&person].things && !HasFailed())
      Complain(Str(person.name, " had\n  ", had_[&person].things, "\nand is saved with\n  ", saved));
}
std::string ServedTrial::Died() const {
  std::string all;
  for (const auto& [who, times] : killed_)
    all += Str(all.empty() ? ", though these were killed: " : ", ", who, ' ', times);
  return all;
}

// ---------------------------------------------------------------- the servers

// The processes that ./serve has started, and those started by them. A killed process stays in the list until its
// parent has noticed, but has no command line any more.
std::vector<ServedTrial::Server> ServedTrial::Servers() const {
  std::map<int, std::vector<int>> children;
  std::error_code gone;
  for (const auto& entry : std::filesystem::directory_iterator("/proc", gone)) {
    const auto id = engine::ParseNumber<int>(entry.path().filename().string());
    const std::string status = id ? engine::ReadFile(entry.path() / "stat").value_or("") : "";
    const std::vector<std::string> words = engine::Split(status.substr(status.rfind(')') + 1), ' ');  // "" state parent
    if (words.size() > 2) children[engine::ParseNumber<int>(words[2]).value_or(0)].push_back(*id);
  }
  std::vector<Server> servers;
  std::vector<int> parents{host_->Id()};
  while (!parents.empty()) {
    const int parent = parents.back();
    parents.pop_back();
    for (const int id : children[parent]) {
      parents.push_back(id);
      const std::string line = engine::ReadFile(Str("/proc/", id, "/cmdline")).value_or("");
      const std::vector<std::string> words = engine::Split(line, '\0');
      const auto has = [&](const char* word) { return std::ranges::find(words, word) != words.end(); };
      const auto after = [&](const char* word) { return *std::next(std::ranges::find(words, word)); };
      if (has("-startDatabaseServer")) servers.push_back({id, "database service"});
      else if (has("-startCentralServer")) servers.push_back({id, "central server"});
      else if (has("-startMapSpawnServer")) servers.push_back({id, "map-spawn server"});
      else if (has("-instanceId")) servers.push_back({id, "an instance"});
      else if (has("-mapId")) servers.push_back({id, after("-mapId")});
    }
  }
  return servers;
}

bool ServedTrial::Kill() {
  std::vector<Server> servers = Servers();
  if (servers.empty()) return false;
  servers.push_back({host_->Id(), "./serve"});
  const Server& server = OneOf(servers);
  Note(Str("---- the ", server.name, " dies"));
  if (kill(server.id, SIGKILL) != 0) return false;
  ++killed_[server.name];
  const bool isAll = server.name == "./serve";  // its servers save and end while the new ones start
  if (isAll) Host(program_);
  if (isAll || server.name == "database service") databaseDiedAt_ = now_;
  areUp_ = false;
  return true;
}

// ---------------------------------------------------------------- a moment

void ServedTrial::Step() {
  constexpr double MIN_STEP = 1.0 / 20, BETWEEN_CHECKS = 1;
  const auto elapsed = [&] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count(); };
  std::this_thread::sleep_for(std::chrono::duration<double>(now_ + MIN_STEP - elapsed()));
  const double passed = elapsed() - now_;
  now_ += passed;
  clerk_.app.Step(passed);
  for (const auto& player : players_) player->app.Step(passed);
  LookAtPlayers();
  if (now_ < checksAt_) return;
  checksAt_ = now_ + BETWEEN_CHECKS;

  if (!host_->IsRunning()) return Complain(Str("./serve has ended with ", *host_->ExitCode()));
  const std::vector<Server> servers = Servers();
  areUp_ = std::ranges::all_of(
      std::array{"database service", "central server", "map-spawn server", "Village", "Forest"}, [&](const char* name) {
        return std::ranges::find(servers, std::string_view(name), &Server::name) != servers.end();
      });
  if (!areUp_) upSince_ = now_;
  // Not without the service: whoever opens the file first or closes it last would do the repair that the service must
  // do after a death.
  if (std::ranges::find(servers, "database service", &Server::name) != servers.end()) CheckBooks();
}

// Notes what players own and what lies around them. A player's program shows each item before it can be picked up.
void ServedTrial::LookAtPlayers() {
  std::map<std::string, std::string> held;
  for (const auto& player : players_)
    player->Run([&] {
      const int32_t map = player->manager.networkPort;
      for (const ItemDropEntity* drop : engine::App::Current().scenes.FindAll<ItemDropEntity>()) {
        const ItemDropData& shown = drop->itemDropData.Get();
        const BaseItem* item = GameInstance::Items().Get(shown.dataId);
        if (!item) continue;
        books_.SeeLying(item->Id(), Str(map, '/', drop->ObjectId()), shown.level, shown.amount, now_);
        if (item->Id() == "Cap") held[TrialBooks::MarkOf(item->Id(), {}, shown.level)] = Str("ground at ", map, ' ');
      }
      if (const Hero* hero = GameInstance::PlayingCharacterEntity().Get())
        for (const CharacterItemList* list : {&hero->NonEquipItems(), &hero->EquipItems()})
          for (const CharacterItemPtr& item : *list)
            if (NotEmptySlot(item) && item->GetItem()->Id() == "Cap")
              held[TrialBooks::MarkOf(*item)] = Str(player->name, " at ", map, ' ');
    });
  NoteWhatMoved(held);
}

bool ServedTrial::Look(const std::function<void(MMO::BaseDatabase&)>& look) {
  return Open([&](MMO::BaseDatabase& tables) {
    tables.Run("BEGIN");  // all reads see one moment
    look(tables);
    tables.Run("COMMIT");
  });
}
bool ServedTrial::Open(const std::function<void(MMO::BaseDatabase&)>& use) {
  return clerk_.Run([&] {
    engine::GameObject& object = engine::CreateObject("Tables");
    auto& tables = object.AddComponent<MMO::SQLiteDatabase>();
    tables.dbPath = folder_.path / "world";
    bool isDone = false;
    try {
      tables.Open();
      use(tables);
      isDone = true;
    } catch (const MMO::DatabaseError& error) {
      Note(error.what());
    }
    engine::DestroyNow(object);
    return isDone;
  });
}
void ServedTrial::Send(const std::string& userId, const Mail& mail) {
  clerk_.Run([&] { clerk_.manager.SendMailAsync({userId, mail}).Forget(); });
}

// ---------------------------------------------------------------- the players

ServedTrial::Player& ServedTrial::BeginProgram(const std::string& name) {
  Player& player = *players_.emplace_back(std::make_unique<Player>(engine::AppOptions{.assets = GAME}));
  player.name = name;
  player.Run([&] {
    LoadGame();
    engine::GameObject& object = engine::CreateObject("Player");
    object.SetActive(false);
    player.instance = &object.AddComponent<MMO::MMOClientInstance>();
    player.instance->centralNetworkManager = &engine::CreateObject("Lobby").AddComponent<MMO::CentralNetworkManager>();
    player.instance->centralNetworkManager->gameObject->SurviveSceneLoads();
    player.instance->mapNetworkManager = &player.manager;
    object.SetActive(true);
    player.instance->StartCentralClient("127.0.0.1", LOBBY_PORT);
  });
  return player;
}
void ServedTrial::EndProgram(const Player& program) {
  std::erase_if(players_, [&](const auto& each) { return each.get() == &program; });
}

// A player who returns from a map logs in by the token, others by password.
void ServedTrial::LogIn(Person& person, std::function<void(bool)> then) {
  MMO::MMOClientInstance& lobby = *person.program->instance;
  const auto logIn = [&lobby, then, name = person.name] {
    lobby.RequestUserLogin(name, PASSWORD,
                           [then](const auto&, auto code, const auto&) { then(code == engine::AckCode::Success); });
  };
  if (GameInstance::UserToken().empty()) return logIn();
  lobby.RequestValidateAccessToken(GameInstance::UserId(), GameInstance::UserToken(),
                                   [then, logIn](const auto&, auto code, const auto&) {
                                     if (code == engine::AckCode::Success) then(true);
                                     else logIn();
                                   });
}

// Complains when a player comes back with other items than before. Only items of some seconds ago count: the latest
// changes may not have been saved, or the player's program may not have heard of them.
void ServedTrial::SeeInGame(Person& person) {
  constexpr double MAX_SAVE = 5, MAX_START = 12;
  Had& had = had_[&person];
  const Hero* hero = person.program->Me();
  const std::string things = Belongings(*hero);
  if (had.hero && had.hero != hero && had.things != things && had.seenAt - had.since > MAX_SAVE &&
      databaseDiedAt_ + MAX_START < had.since)
    Complain(Str(person.name, " had\n  ", had.things, "\nfor ", had.seenAt - had.since, " s, and comes back with\n  ",
                 things));
  if (had.things != things || hero->Dealing().IsDealing() || now_ >= person.restsUntil) had.since = now_;
  had.things = things;
  had.hero = hero;
  had.seenAt = now_;
}
