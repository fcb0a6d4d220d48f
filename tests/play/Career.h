// Plays the starter game alone from level 1 on, by clicks and keys, as a sensible person would. He does quests, fights
// monsters of his own strength, spends his gold, and comes back to life when he has died.
//
//   Career career(friends, "Ranger");
//   career.LiveUntil(20);
//   std::cout << career.Table();
#pragma once

#include <set>

#include "combat/BaseMonsterCharacterEntity.h"
#include "tests/kit/GamePlayer.h"

class Career : public GamePlayer {
 public:
  using Monster = Kalvora::BaseMonsterCharacterEntity;
  using Quest = Kalvora::Quest;

  Career(HomeFriends& friends, std::string className);
  void Begin();  // with a new hero
  void GoOn();   // with the one who is there
  void LiveUntil(int16_t level);

  // ---- what he tells about it
  struct Level {
    double seconds = 0, fighting = 0, walking = 0, resting = 0, withoutQuest = 0;
    int deaths = 0, kills = 0, earned = 0, gold = 0, potions = 0, flights = 0;
    std::vector<std::string> news;  // quests taken, skills learned, places seen
  };
  std::map<int, Level> levels;
  std::string Table() const;
  std::function<void(int level)> onLevel;  // he has reached it

 private:
  double Now() const { return game.time.unscaledTime; }
  Level& Today() { return levels[Hero().Level()]; }
  void Say(const std::string& words);
  void Note(const std::string& news);
  void CountTime();

  // ---- what next: Career.cpp
  void DoSomething();
  void ComeBack();
  void SpendPoints();
  void WearBetter();
  float Gain(const Kalvora::CharacterItemPtr& item);  // how much more it is worth than what he wears in its place
  bool Collect(const std::string& item, int amount);
  void Practise();                                // what is as strong as he is
  bool Do(const Kalvora::CharacterQuest& quest);  // the next of its tasks; false: he can't yet
  bool CanDo(const Quest& quest);
  std::vector<Kalvora::CharacterQuestPtr> QuestsToDo();  // under way, and not too hard yet
  bool HasQuestToDo() { return !QuestsToDo().empty(); }

  // ---- people and shops: Career_Errands.cpp
  struct Errand {
    std::string map, person, words;
    Quest* quest = nullptr;
  };
  std::vector<Errand> errands_;  // who has which quest, and what to ask him for it
  void LearnErrands();
  bool HasErrand(const Errand& errand);
  bool RunErrands();  // on this map; false: there were none
  bool NeedsSupplies();
  void GoShopping();
  bool Buy(const std::string& item, int amount);  // in the shop that is open
  bool BuyFrom(const std::string& map, const std::string& person, const std::string& item, int amount);
  void BuyBetter();
  void Refine();  // his weapon, as long as it costs little
  void BuildOnce();
  bool Make(const char* item);   // by hand
  bool Build(const char* item);  // makes it, and puts it beside him
  bool Dig(const char* vein, const char* ore, int amount);
  bool SmeltGold(int ingots);  // digs, builds a furnace, and waits for it
  bool TieKits(int amount);    // campfire kits
  bool Wear(const std::string& item);
  void SellJunk();
  void TakeReward(const Quest& quest);
  bool Ask(const std::string& words);
  bool Travel(const std::string& map);
  bool Ride(const Vector3& place, float near);  // where it is worth it, and he can call a horse
  bool IsRiding();
  void GoHome();
  void Leave();  // closes whatever is open

  // ---- fights: Career_Fights.cpp
  bool Hunt(const std::string& kind, const std::function<bool()>& done, double seconds = 400);
  void Fight(engine::Ref<Monster> enemy);
  void Strike(Monster& enemy);
  bool IsAtIt(const Monster* enemy);
  engine::Ref<Monster> Attacker();
  void UseSkills(Monster& enemy);
  void LookAfterHimself();
  void Loot();
  void Rest();
  void Flee();
  bool GoesOn() override;
  bool Dares(const Vector3& place) override;

  std::string className_;
  double countedAt_ = 0;
  bool hasBuilt_ = false;
  std::string doing_ = "";
  bool isFighting_ = false, isFleeing_ = false;
  double drankAt_ = -100, wasToldAt_ = 0, shoppedAt_ = -10000;
  std::set<std::string> seen_;
  std::map<std::string, int> failures_;
};
