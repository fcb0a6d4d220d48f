// A database service whose MariaDB server is on another machine. First, how many characters it saves a second when each
// statement takes 0 to 0.5 ms to get there and back. Then 5,000 players who are saved every two seconds: the benchmark
// fails if a save or a request for the bank's balance takes too long.
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <set>
#include <thread>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/PasswordHashing.h"
#include "online/lobby/LobbyRecords.h"
#include "tests/online/database/OwnMariaDb.h"
#include "tests/online/database/UsualCharacter.h"

using namespace Kalvora::MMO;

namespace {

using Clock = std::chrono::steady_clock;
using Types = DatabaseRequestTypes;
double Now() { return std::chrono::duration<double>(Clock::now().time_since_epoch()).count(); }

// A database with an artificial delay.
class FarDatabase : public engine::Described<FarDatabase, BaseDatabase> {
 public:
  engine::Ref<BaseDatabase> real;
  const std::atomic<double>* secondsAway = nullptr;  // there and back
  void Open() override { real->Open(); }
  void SetPatient(bool isPatient) override { real->SetPatient(isPatient); }
  RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values) override {
    return Travel(), real->Run(sql, values);
  }
  int64_t RunForEach(std::string_view sql, const std::vector<SqlRow>& rows) override {
    return Travel(), real->RunForEach(sql, rows);
  }
  void Begin() override { Travel(), real->Begin(); }
  void Commit() override { Travel(), real->Commit(); }
  void Rollback() override { real->Rollback(); }

 private:
  void Travel() const {
    for (const double until = Now() + *secondsAway; Now() < until;) {
    }
  }
};

struct Program {
  Program() {
    const engine::App::Use use(app);
    ClusterSecret() = "secret";
    manager = &engine::CreateObject("Network").AddComponent<DatabaseNetworkManager>();
  }
  void Step() {
    const auto begun = Clock::now();
    app.Step(std::chrono::duration<double>(begun - std::exchange(last_, begun)).count());
    std::this_thread::sleep_until(begun + std::chrono::milliseconds(16));
  }
  engine::App app;
  DatabaseNetworkManager* manager;

 private:
  Clock::time_point last_ = Clock::now();
};

// The service, in a process of its own, which begins without this one's memory.
class FarService {
 public:
  FarService()
      : shared_(new(mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Shared),
        process_(fork()) {
    if (process_ == 0) Serve();
    maria_.emplace();
    shared_->mariaPort = maria_->port;
  }
  ~FarService() {
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
  }
  FarService(const FarService&) = delete;
  void SetAway(double seconds) { shared_->secondsAway = seconds; }
  int32_t Port() const {
    while (shared_->port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return shared_->port;
  }

 private:
  struct Shared {
    std::atomic<int> mariaPort = 0, port = 0;
    std::atomic<double> secondsAway = 0;
  };

  [[noreturn]] void Serve() const {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    while (shared_->mariaPort == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Program service;
    {
      const engine::App::Use use(service.app);
      PasswordHashing::overrideHash = [](const std::string& password) { return password; };
      PasswordHashing::overrideVerify = [](const std::string&, const std::string&) { return true; };
      auto& maria = service.manager->gameObject->AddComponent<MySQLDatabase>();
      maria.port = shared_->mariaPort;
      auto& far = service.manager->gameObject->AddComponent<FarDatabase>();
      far.real = &maria;
      far.secondsAway = &shared_->secondsAway;
      service.manager->database = &far;
      service.manager->networkPort = 0;
      service.manager->StartServer();
      shared_->port = service.manager->server.Port();
    }
    for (;;) service.Step();
  }

  Shared* shared_;
  pid_t process_;
  std::optional<OwnMariaDb> maria_;
};

// A map server with many players, as the database service sees it.
class Players {
 public:
  Players(int32_t port, int count) {
    {
      const engine::App::Use use(program_.app);
      program_.manager->KeepConnected("127.0.0.1", port);
    }
    Ask(Types::RequestCreateUserLogin, {"everybody", "secret", ""});
    userId_ = Ask(Types::RequestValidateUserLogin, {"everybody", "secret"}).UserId;
    SaveTransaction all = Next();
    for (int i = 0; i < count;) {
      std::vector<engine::Task<engine::Answer<CharacterResp>>> made;
      for (const int end = std::min(count, i + 200); i < end; ++i) {
        heroes_.push_back({MakeUsualCharacter(i)});
        all.Takes.push_back(heroes_.back().data->Id());
        made.push_back(Begin(Types::RequestCreateCharacter, {userId_, heroes_.back().data}));
      }
      for (const auto& each : made) Wait(each);
    }
    Ask(Types::RequestSave, {}, &all);
    open_.clear();
  }

  struct Played {
    double savedASecond = 0, longestUnsaved = 0, longestLook = 0;  // seconds
  };
  // Saves the first `count` players again and again, each time after a pause. Meanwhile a player asks for a bank's
  // balance.
  Played Play(int count, double pause, double seconds) {
    const double begun = Now(), end = begun + seconds;
    std::vector<engine::Task<>> lives;
    for (int i = 0; i < count; ++i) {
      heroes_[static_cast<size_t>(i)].savedAt = begun;
      const engine::App::Use use(program_.app);
      lives.push_back(Live(heroes_[static_cast<size_t>(i)], pause, pause * i / count, end));
    }
    Played played;
    saved_ = 0;
    longestUnsaved_ = 0;
    while (Now() < end) {
      const double asked = Now();
      Ask(Types::RequestGetGold, {userId_});
      played.longestLook = std::max(played.longestLook, Now() - asked);
    }
    played.savedASecond = saved_ / (Now() - begun);
    for (const auto& life : lives)
      while (!life.IsDone()) program_.Step();
    played.longestUnsaved = longestUnsaved_;
    return played;
  }

 private:
  struct Hero {
    std::shared_ptr<Kalvora::PlayerCharacterData> data;
    double savedAt = 0;
  };

  engine::Task<> Live(Hero& hero, double pause, double firstPause, double end) {
    co_await engine::Delay(static_cast<int64_t>(firstPause * 1000), engine::Clock::Real);
    while (Now() < end) {
      SaveTransaction together = Next();
      together.Characters = {hero.data};
      while ((co_await program_.manager->Ask(Types::RequestSave, {}, &together)).code != engine::AckCode::Success)
        co_await engine::Delay(500, engine::Clock::Real);
      open_.erase(together.Number);
      ++saved_;
      longestUnsaved_ = std::max(longestUnsaved_, Now() - std::exchange(hero.savedAt, Now()));
      if (pause > 0) co_await engine::Delay(static_cast<int64_t>(pause * 1000), engine::Clock::Real);
    }
  }

  SaveTransaction Next() {
    open_.insert(++number_);
    return {.Session = "map server", .Number = number_, .AnsweredBelow = *open_.begin()};
  }
  template <class Asked, class Record>
  engine::Task<engine::Answer<Record>> Begin(const engine::Request<Asked, Record>& request,
                                             const std::type_identity_t<Asked>& asked,
                                             const SaveTransaction* together = nullptr) {
    const engine::App::Use use(program_.app);
    return program_.manager->Ask(request, asked, together);
  }
  template <class Record>
  Record Wait(const engine::Task<engine::Answer<Record>>& answer) {
    while (!answer.IsDone()) program_.Step();
    if (answer.Result().code != engine::AckCode::Success) throw std::runtime_error("the database service has refused");
    return answer.Result().response;
  }
  template <class Asked, class Record>
  Record Ask(const engine::Request<Asked, Record>& request, const std::type_identity_t<Asked>& asked,
             const SaveTransaction* together = nullptr) {
    while (!program_.manager->IsReady()) program_.Step();
    return Wait(Begin(request, asked, together));
  }

  Program program_;
  std::string userId_;
  std::vector<Hero> heroes_;
  std::set<int64_t> open_;  // requests without an answer
  int64_t number_ = 0;
  int saved_ = 0;
  double longestUnsaved_ = 0;
};

const Benchmark overload("overload", [] {
  if (!OwnMariaDb::IsHere()) return void(std::puts("overload: there is no MariaDB server on this machine"));
  const int people = IsBrief() ? 200 : 5000, atOnce = IsBrief() ? 100 : 1000;
  FarService service;
  Players players(service.Port(), people);
  for (const double milliseconds : {0.0, 0.2, 0.5}) {
    service.SetAway(milliseconds / 1000);
    std::printf("overload: %.0f characters saved a second, MariaDB %.1f ms away\n",
                players.Play(atOnce, 0, IsBrief() ? 0.3 : 5).savedASecond, milliseconds);
  }
  service.SetAway(0.0002);
  constexpr double EVERY = 2, MAX_UNSAVED = 3, MAX_LOOK = 0.3;  // seconds
  const Players::Played played = players.Play(people, EVERY, IsBrief() ? EVERY : 30);
  std::printf("overload: %d play, MariaDB 0.2 ms away: each is saved every %.1f s, a look into the bank takes %.2f s\n",
              people, played.longestUnsaved, played.longestLook);
  if (!IsBrief() && (played.longestUnsaved > MAX_UNSAVED || played.longestLook > MAX_LOOK))
    throw std::runtime_error("that is too long");
});

}  // namespace
