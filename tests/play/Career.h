// Plays the starter game alone from level 1 on, by clicks and keys, as a sensible person would: does quests, fights
// monsters of the own level, spends the gold, and respawns after death.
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
  void Join(Career& host);    // the host's game, with its hero
  void Help(uint32_t enemy);  // one look at a fight among friends: strikes the target, drinks, uses skills
  void ComeBack();
  bool Challenge(const char* boss);  // alone, with everything; false: the hero has fallen
  bool Travel(const std::string& map);

  // ---- what is recorded
  struct Level {
    double seconds = 0, withoutQuest = 0;
    int deaths = 0, kills = 0, gold = 0;  // when it ended
    std::vector<std::string> news;        // quests taken, skills learned, places seen
  };
  std::map<int, Level> levels;
  std::string Table() const;
  std::function<void(int level)> onLevel;  // reached

 private:
  double Now() const { return game.time.unscaledTime; }
  Level& Today() { return levels[Hero().Level()]; }
  void Say(const std::string& words);
  void Note(const std::string& news);
  void CountTime();

  // ---- what next: Career.cpp
  void DoSomething();
  void SpendPoints();
  void WearBetter();
  bool Wear(const std::string& item);
  float Gain(const Kalvora::CharacterItemPtr& item);     // how much more it is worth than what is worn in its place
  std::vector<Kalvora::CharacterQuestPtr> QuestsToDo();  // under way, and not too hard yet
  bool CanDo(const Quest& quest);
  bool Do(const Kalvora::CharacterQuest& quest);  // the next of its tasks; false: no progress
  bool Collect(const std::string& item, int amount);
  void Practise();  // on monsters of the own level

  // ---- ways, people and their quests: Career_Errands.cpp
  struct Errand {
    std::string map, person, words;  // what to ask for it
    Quest* quest = nullptr;
  };
  void LearnErrands();
  bool HasErrand(const Errand& errand);  // the quest can be taken or handed in
  bool RunErrands();                     // the next one; false: there is none
  bool IsUnderWay(const Quest& quest);
  bool IsDone(const Quest& quest);
  void TakeReward(const Quest& quest);
  bool Ask(const std::string& words);
  void Leave();  // closes whatever is open
  void GoHome();
  bool Ride(const Vector3& place, float near);  // where it is worth it, and a horse can be called
  bool IsRiding();

  // ---- Career_Shops.cpp
  bool NeedsSupplies();
  void GoShopping();
  void SellJunk();
  void SellAllBut(const char* item, int kept);
  bool Buy(const std::string& item, int amount);  // in the shop that is open
  bool BuyFrom(const std::string& map, const std::string& person, const std::string& item, int amount);
  void BuyBetter();
  static constexpr int REFINEMENTS = 3;  // the fourth may make it worse
  struct Refinement {
    const Kalvora::BaseItem* item = nullptr;  // none: it would cost too much
    const Kalvora::ItemRefineLevel* next = nullptr;
  };
  Refinement NextRefinement();
  void Refine();  // as long as it costs little

  // ---- what the hero saves for: Career_Wishes.cpp
  struct Wish {
    std::string words;                          // what to ask Bram for it
    const Kalvora::ItemCraft* craft = nullptr;  // none: nothing is left
  };
  Wish NextWish();
  int SpareGold();  // what isn't saved for it
  const Quest* HuntFor(const Kalvora::BaseItem& item);
  bool FulfilWish();  // gathers what it takes, or has it made; false: not now
  void SetGems();     // buys them for weapon and armour
  const engine::GameObject* Worn(const Kalvora::BaseItem* item);  // in the bag's window

  // ---- Career_Crafts.cpp
  bool Make(const char* item);   // by hand
  bool Build(const char* item);  // makes it, and puts it beside the hero
  void BuildOnce();
  bool TieKits(int amount);  // campfire kits
  bool Dig(const char* vein, const char* ore, int amount);
  bool SmeltGold(int ingots);  // digs, builds a furnace, and waits for it

  // ---- fights: Career_Fights.cpp
  bool Hunt(const std::string& kind, const std::function<bool()>& done, double seconds = 400);
  void Fight(engine::Ref<Monster> enemy);
  void Strike(Monster& enemy);
  bool IsAtIt(const Monster* enemy);
  engine::Ref<Monster> Attacker();
  void UseSkills(Monster& enemy);
  void LookAfterHimself();
  bool Drink(const char* potion, const char* slot, KeyCode key);  // by the hotkey that it lies on
  void Loot();
  void Rest();
  void Flee();
  bool GoesOn() override;
  bool Dares(const Vector3& place) override;

  std::string className_;
  std::vector<Errand> errands_;
  std::string doing_;                    // what the time is counted for
  std::set<std::string> seen_;           // what is no news any more
  std::map<std::string, int> failures_;  // what was tried in vain, and how often
  bool isFighting_ = false, isFleeing_ = false, hasBuilt_ = false;
  double countedAt_ = 0, struckAt_ = -100, drankAt_ = -100, shoppedAt_ = -10000;
};
