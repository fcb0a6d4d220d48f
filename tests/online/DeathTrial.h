// Players trade, drop and pick up items, bank, write letters, store, craft, build, tear down, buy and change maps at
// random, while one server after the other is killed. Nothing may be lost or doubled (TrialBooks.h), and everybody must
// get back into the game.
//
// Players use only what their own programs show them. Where the servers run and how they are killed, derived classes
// say.
//
//   tests/online/kills 200 7              200 deaths, all in one process. The same seed, here 7, repeats the same run
//   tests/online/kills --processes 200    the programs that ./serve starts, on real sockets
#pragma once

#include "tests/online/OnlineTown.h"
#include "tests/online/TrialBooks.h"

class DeathTrial {
 public:
  static int NumberFrom(const char* variable, int otherwise);
  static inline const int PEOPLE = NumberFrom("KILLS_PEOPLE", 8);
  virtual ~DeathTrial() = default;
  void Run(int deaths);
  bool HasFailed() const { return hasFailed_; }

 protected:
  using Player = OnlineTown::Player;
  using Hero = OnlineTown::Hero;
  struct Person {
    std::string name, characterId, userId;
    Player* program = nullptr;
    double patience = 0;     // when the player restarts the program
    double asksAgainAt = 0;  // the next login
    double outSince = 0, restsUntil = 0;
    bool isOffered = false;  // a trade
  };
  static constexpr const char* PASSWORD = "open sesame";
  static constexpr const char* GAME = "tests/online/game/assets";
  static void LoadGame();  // loads the game data of GAME into the running program

  explicit DeathTrial(uint64_t seed) : seed_(seed), chance_(seed), books_(PEOPLE) {}
  // Makes an account and a knight for everybody. Each four are a party, and half of all are in one guild.
  void MakePeople(Kalvora::MMO::BaseDatabase& tables, const std::string& passwordHash);
  void BeginToPlay();

  // ---- the servers
  virtual void Step() = 0;         // lets some time pass
  virtual bool Kill() = 0;         // kills a server for a while; false: there is none
  virtual bool AreUp() const = 0;  // whether all needed servers run
  virtual void Finish() {}         // after the last death, when all is quiet
  virtual std::string Died() const { return {}; }
  // Reads the database with `look`. False: nobody can reach it now.
  virtual bool Look(const std::function<void(Kalvora::MMO::BaseDatabase&)>& look) = 0;
  virtual void Send(const std::string& userId, const Kalvora::Mail& mail) = 0;

  // ---- their players
  virtual Player& BeginProgram(const std::string& name) = 0;  // starts a program and connects it to the lobby
  virtual void EndProgram(const Player& program) = 0;
  virtual void LogIn(Person& person, std::function<void(bool isIn)> then) = 0;  // to the lobby
  virtual bool IsServed(const Person& /*person*/) const { return true; }        // false: the server has died
  virtual void SeeInGame(Person& /*person*/) {}

  // ---- for all of them
  void Play();
  void Watch(const std::function<bool()>& holds, double seconds, const char* complaint);
  void Complain(const std::string& what);
  void Note(const std::string& what);                                  // for the report of a failure
  void NoteWhatMoved(const std::map<std::string, std::string>& held);  // who has each cap; the ground counts too
  void CheckBooks();
  float Draw(float min, float max) { return chance_.Range(min, max); }
  int Draw(size_t count) { return chance_.Range(0, static_cast<int32_t>(count)); }
  template <class List>
  auto& OneOf(List& list) {
    return list[static_cast<size_t>(Draw(list.size()))];
  }
  bool AreAllHere() const;
  static std::string Belongings(const Kalvora::IPlayerCharacterData& character);
  std::string Stored(const Person& person);  // the player's items in the database; empty: unknown
  template <class Asked, class Answered>
  void Ask(Player& player, const char* what, const engine::Request<Asked, Answered>& request,
           const std::type_identity_t<Asked>& asked) {
    Count(player.manager.client.Ask(engine::SERVER_CONNECTION, request, asked), what).Forget();
  }

  uint64_t seed_;
  engine::Random chance_;
  std::deque<Person> people_;
  TrialBooks books_;
  double now_ = 0, upSince_ = 0;
  double slowness_ = 1;  // more: everything may take longer
  float haste_ = 1;      // less: the next death comes sooner
  int deaths_ = 0;
  bool isResting_ = true;

 private:
  template <class Answer>
  engine::Task<> Count(engine::Task<Answer> asking, const char* what) {
    const Answer answer = co_await asking;
    if (answer.code == engine::AckCode::Success) ++done_[what];
  }
  void Rest();
  bool IsAllSaved();
  void SendCaps();
  void Live(Person& person, double seconds);
  void ComeBack(Person& person);
  void EndLine(Person& person);
  int16_t PlaceOf(const Kalvora::CharacterItemList& items, const char* name);  // any of that name; -1: none
  void Act(Person& person, Player& player, Hero& me);
  void Deal(Hero& me);
  void Store(Person& person, Player& player, const Hero& me);
  void Offer(Person& other, Hero& me);
  void Build(Hero& me);
  void TearDown(Hero& me);
  void Travel(Person& person, Hero& me);

  bool hasFailed_ = false;
  int32_t guildId_ = 0;
  int16_t lastCap_ = 0;
  int comebacks_ = 0;
  std::vector<Player*> ended_;
  std::map<std::string, int> done_;
  std::deque<std::string> recent_;
  std::map<std::string, std::string> held_;
};
