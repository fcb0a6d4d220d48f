// The trial of deaths with all servers in this process, stepped by hand, or with those that ./serve starts. A second
// test leaves the servers alone, and lets the database's disk fail.
#include <csignal>
#include <fstream>

#include "engine/base/Log.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/BankMessages.h"
#include "net/server/ServerStorages.h"
#include "tests/online/FailingDisk.h"
#include "tests/online/SeededIds.h"
#include "tests/online/ServedTrial.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::Str;

namespace {

class TrialInHere : TestFolder, SeededIds, public DeathTrial, OnlineTown {
 public:
  explicit TrialInHere(uint64_t seed, FailingDisk* disk = nullptr)
      : SeededIds(seed), DeathTrial(seed), OnlineTown(LoadGame, (path / "world").string(), GAME), disk_(disk) {
    database->Run([&] { MakePeople(*database->manager.database, {}); });
    BeginToPlay();
  }

 private:
  using DeathTrial::Player, DeathTrial::Hero, DeathTrial::Ask, DeathTrial::now_;
  static constexpr double FRAME = 1.0 / 30;

  // ---------------------------------------------------------------- a moment

  void Step() override {
    Frame();
    now_ += FRAME;
    for (size_t i = 0; i < down_.size();)
      if (now_ >= down_[i].until) {
        const auto start = std::move(down_[i].start);
        down_.erase(down_.begin() + static_cast<ptrdiff_t>(i));
        start();
        upSince_ = now_;
      } else ++i;
    LookAtMaps();
    if (HasChanged()) CheckBooks();
  }

  // The hero of a player, on its map server.
  struct Served {
    Hero* hero = nullptr;
    std::pair<MapServer*, uint32_t> place, lastPlace;  // the server, and the hero's id there
  };
  bool IsServed(const Person& person) const override {
    const auto found = served_.find(&person);
    return found != served_.end() && found->second.hero;
  }

  void LookAtMaps() {
    for (auto& [person, served] : served_) served.hero = nullptr, served.place = {};
    std::map<std::string, std::string> held;
    for (const auto& server : servers) server->Run([&] { LookAtMap(*server, held); });
    NoteWhatMoved(held);
    for (auto& [person, served] : served_)
      if (served.hero && std::exchange(served.lastPlace, served.place) != served.place) CheckReturn(*person, served);
  }
  // held: who has each cap, or on whose ground it lies.
  void LookAtMap(MapServer& server, std::map<std::string, std::string>& held) {
    for (Hero* hero : engine::App::Current().scenes.FindAll<Hero>()) {
      for (const Person& person : people_)
        if (PlaysAt(server, person, *hero))
          served_[&person].hero = hero, served_[&person].place = {&server, hero->ObjectId()};
      for (const CharacterItemList* list : {&hero->NonEquipItems(), &hero->EquipItems()})
        for (const CharacterItemPtr& item : *list)
          if (NotEmptySlot(item) && item->GetItem()->Id() == "Cap")
            held[TrialBooks::MarkOf(*item)] +=
                hero->CharacterName() + (hero->gameObject->IsActive() ? " " : "(frozen) ");
    }
    for (const ItemDropEntity* drop : engine::App::Current().scenes.FindAll<ItemDropEntity>())
      for (const CharacterItemPtr& item : drop->DropItems()) {
        books_.SeeLying(*item, now_);
        if (item->GetItem()->Id() == "Cap") held[TrialBooks::MarkOf(*item)] += "ground ";
      }
  }
  static bool PlaysAt(const MapServer& server, const Person& person, const Hero& hero) {
    return person.characterId == hero.Id() && person.program && person.program->manager.IsClientConnected() &&
           person.program->manager.networkPort == server.manager.server.Port();
  }
  void CheckReturn(const Person& person, const Served& served) {
    const auto [has, map] = served.place.first->Run(
        [&] { return std::pair(Belongings(*served.hero), served.place.first->manager.AppExtra()); });
    Note(Str(person.name, " is in ", map));
    if (const std::string saved = database ? Stored(person) : has; !saved.empty() && has != saved)
      Complain(Str(person.name, " comes back with\n  ", has, "\nand was saved with\n  ", saved));
  }

  // ---------------------------------------------------------------- the database

  bool Look(const std::function<void(MMO::BaseDatabase&)>& look) override {
    if (!database || (disk_ && disk_->isGone)) return false;
    try {
      database->Run([&] { look(*database->manager.database); });
    } catch (const MMO::DatabaseError& error) {
      if (error.kind != MMO::DatabaseError::Kind::Gone) throw;
      Note(Str("nobody can look: ", error.what()));
      // The nodes of a cluster need real time to agree on which of them are left; the time in this process must not run
      // ahead.
      if (Nodes()) std::this_thread::sleep_for(std::chrono::milliseconds(50));
      return false;
    }
    return true;
  }
  bool HasChanged() {
    bool hasChanged = false;
    Look([&](MMO::BaseDatabase& tables) {
      auto row = tables.Run(Nodes() ? "SELECT CAST(variable_value AS INTEGER) FROM information_schema.global_status "
                                      "WHERE variable_name = 'wsrep_last_committed'"
                                    : "SELECT total_changes()");
      hasChanged = row.Read() && std::exchange(savedChanges_, row.GetInt64(0)) != row.GetInt64(0);
    });
    return hasChanged;
  }
  void Send(const std::string& userId, const Mail& mail) override {
    central->Run([&] { central->manager.database->SendMailAsync({userId, mail}).Forget(); });
  }

  // ---------------------------------------------------------------- the players' programs

  Player& BeginProgram(const std::string& name) override { return GoToLobby(name); }
  void EndProgram(const Player& program) override { Forget(program); }
  void LogIn(Person& person, std::function<void(bool)> then) override {
    if (!central) return;
    const std::string token = Str("token ", ++tokens_);  // passwords would take real time
    central->Run([&] { central->manager.database->UpdateAccessTokenAsync({person.userId, token}).Forget(); });
    person.program->instance->RequestValidateAccessToken(
        person.userId, token, [then](const auto&, auto code, const auto&) { then(code == engine::AckCode::Success); });
  }

  // ---------------------------------------------------------------- deaths

  struct Down {
    std::string who;
    double until;
    std::function<void()> start;
  };
  bool AreUp() const override { return down_.empty(); }

  void DepositAll() {
    for (const Person& person : people_)
      if (IsServed(person) && person.program && person.program->Me())
        person.program->Run([&] { Ask(*person.program, "to bank", Consts::DEPOSIT_USER_GOLD, {{.gold = 1}}); });
  }
  // The database does what it was asked, and the map servers lose their connections before the answers arrive.
  void LoseAnswers() {
    DepositAll();
    for (int frames = 1 + Draw(4); frames > 0; --frames) Play();
    if (!database) return;
    database->app.Step(FRAME);
    for (const auto& server : servers) server->Run([&] { server->manager.database->client.Stop(); });
    CheckBooks();
  }
  // Stops a program as if its machine slept. When it goes on, all the time has passed at once, and everything sent to
  // it is there.
  template <class Program, class GoOn>
  std::function<void()> StandStill(std::unique_ptr<Program>& program, GoOn goOn) {
    const auto still = std::make_shared<std::unique_ptr<Program>>(std::move(program));
    return [this, still, goOn, since = now_] {
      (*still)->app.Step(now_ - since);
      goOn(std::move(*still));
    };
  }
  // Lets one of the next writes to the disk fail, or all of them for a while.
  bool DisturbDisk() {
    if (HasFailed()) return false;
    static constexpr int CODES[] = {SQLITE_FULL, SQLITE_IOERR_WRITE, SQLITE_IOERR};
    disk_->code = CODES[Draw(3)];
    const int how = Draw(4);
    if (how == 0) disk_->isFull = true;
    else if (how == 1) disk_->isGone = true;
    else disk_->failAt = 1 + Draw(how == 2 ? 6 : 60);
    if (how > 1) DepositAll();
    const double away = Draw(3) == 0 ? Draw(5.f, 12.f) : Draw(0.f, 3) * haste_;
    Note(Str("---- the disk fails (", how, "), for ", engine::FormatNumber(away, "F1"), " s"));
    down_.push_back({"the disk", now_ + away, [this] { disk_->Mend(); }});
    return true;
  }
  bool Kill() override {
    if (disk_) return DisturbDisk();
    constexpr int DEATHS_BETWEEN = 5;
    if (Nodes() && deaths_ % DEATHS_BETWEEN == DEATHS_BETWEEN - 1) KillNode();
    std::vector<std::pair<std::string, std::function<std::function<void()>()>>> victims;
    if (database)
      victims.push_back({"database dies", [&] {
                           if (Draw(2) == 0) LoseAnswers();
                           return KillDatabase(), [&] { StartDatabase(), savedChanges_ = -1; };
                         }});
    if (central) victims.push_back({"central dies", [&] { return KillCentral(), [&] { StartCentral(); }; }});
    if (database)
      victims.push_back({"database stands still",
                         [&] { return StandStill(database, [this](auto still) { database = std::move(still); }); }});
    if (central)
      victims.push_back({"central stands still",
                         [&] { return StandStill(central, [this](auto still) { central = std::move(still); }); }});
    if (std::ranges::none_of(down_, [](const Down& down) { return down.who == "spawner dies"; }))
      victims.push_back({"spawner dies", [&] { return KillSpawner(), [&] { StartSpawner(); }; }});
    for (auto& server : servers) {
      const std::string map = server->Run([&] { return server->manager.AppExtra(); });
      const bool isInstance = server->Run([&] { return server->manager.IsInstanceMap(); });
      victims.push_back({map + " dies", [this, map, isInstance]() -> std::function<void()> {
                           OnlineTown::Kill(map);
                           if (isInstance) return [] {};
                           return [this, map] { Add(map); };
                         }});
      if (isInstance) continue;
      victims.push_back({map + " stands still", [this, map, &server] {
                           const auto goOn =
                               StandStill(server, [this](auto still) { servers.push_back(std::move(still)); });
                           std::erase(servers, nullptr);
                           constexpr size_t MAX_SERVERS = 20;  // servers whose map never becomes free don't end
                           if (Draw(2) == 0 && servers.size() < MAX_SERVERS)
                             down_.push_back({map, now_ + Draw(0.f, 8.f), [this, map] { Add(map); }});
                           return goOn;
                         }});
    }
    if (victims.empty() || HasFailed()) return false;
    const auto& [who, kill] = OneOf(victims);
    const double away = Draw(3) == 0 ? Draw(5.f, 12.f) : Draw(0.f, 3) * haste_;
    Note(Str("---- ", who, ", for ", engine::FormatNumber(away, "F1"), " s"));
    down_.push_back({who, now_ + away, kill()});
    LookAtMaps();
    return true;
  }

  // Kills the database node that is in use, in the middle of requests. Play goes on, and another node takes over.
  // Before the next death, this process waits until the last dead node is back and has caught up.
  void KillNode() {
    Watch([&] { return database && AreAllHere(); }, 60, "nobody can play");
    for (int patience = 600; !HasFailed() && !AreNodesWhole();
         std::this_thread::sleep_for(std::chrono::milliseconds(100)))
      if (--patience == 0) Complain("a node that died doesn't come back");
    if (HasFailed()) return;
    const auto ask = [&](const char* sql) {
      return database->Run([&] { return database->manager.database->Run(sql); });
    };
    auto row = ask("SELECT @@pid_file, @@port");
    pid_t node = 0;
    if (!row.Read() || !(std::ifstream(row.GetString(0)) >> node)) return Complain("no node can be killed");
    DepositAll();
    for (int frames = Draw(4); frames > 0; --frames) Play();
    if (kill(node, SIGKILL) != 0) return Complain("no node can be killed");
    deadNodes_ += Str(deadNodes_.empty() ? "" : ", ", row.GetInt64(1));
    Note(Str("---- the node at ", row.GetInt64(1), " dies"));
    const auto answers = [&] {
      try {
        return ask("SELECT @@port").Read();
      } catch (const MMO::DatabaseError&) {
        return false;
      }
    };
    const double start = now_;
    do Frame(), now_ += FRAME;
    while (!answers() && now_ < start + 600);
    upSince_ = now_;
  }

  bool AreNodesWhole() {
    return database->Run([&] {
      for (const std::string& address : engine::Split(Nodes(), ',')) {
        engine::GameObject& object = engine::CreateObject("Node");
        auto& node = object.AddComponent<MMO::MySQLDatabase>();
        node.address = address;
        bool isBack = false;
        try {
          node.Open();
          isBack = node.Run("SELECT id FROM guilds").HasRows();
        } catch (const MMO::DatabaseError&) {
        }
        engine::DestroyNow(object);
        if (!isBack) return false;
      }
      return true;
    });
  }
  std::string Died() const override {
    return deadNodes_.empty() ? "" : ", though the database's nodes died at ports " + deadNodes_;
  }

  FailingDisk* disk_;  // null: servers die instead
  std::map<const Person*, Served> served_;
  std::vector<Down> down_;
  int64_t savedChanges_ = -1;  // the database's count of changes
  std::string deadNodes_;      // the ports of dead ones
  int tokens_ = 0;
};

}  // namespace

TEST(OnlineTrial, NothingIsLostOrDoubledWhateverDies) {
  const auto seed = static_cast<uint64_t>(DeathTrial::NumberFrom("KILLS_SEED", 1));
  const int deaths = DeathTrial::NumberFrom("KILLS", 5);
  if (const char* program = std::getenv("KILLS_PROGRAM")) ServedTrial(program, seed).Run(deaths);
  else TrialInHere(seed).Run(deaths);
}

TEST(FailingStorage, LosesAndDoublesNothing) {
  const engine::LogCapture log;
  FailingDisk disk;
  TrialInHere(static_cast<uint64_t>(DeathTrial::NumberFrom("STORAGE_SEED", 4711)), &disk)
      .Run(DeathTrial::NumberFrom("STORAGE", 20));
}
