// Checks that nothing is lost or doubled in a trial. Everybody begins with 100 gold, 1,000 cash, three apples and two
// kits for chests. At any time, what the database holds must add up, since nothing else would be left if every server
// died:
//
//   all gold, with what was bought for cash
//   all apples, with the pies that are made of them, and all chests, with the kits for chests
//   each pie, each kit and each cap exists once
//   no cap vanishes, except from the ground: what lies there isn't saved, and is gone when its map server dies
#pragma once

#include <map>
#include <set>

#include "gamedata/BaseItem.h"
#include "tests/online/SavedThings.h"

class TrialBooks {
 public:
  static constexpr int32_t GOLD = 100, CASH = 1000, APPLES = 3, KITS = 2, CAPS = 2;  // for each player
  explicit TrialBooks(int people) : people_(people) {}

  // What tells one item from all others. Its id changes when it moves to another list; a cap keeps its level.
  static std::string MarkOf(const std::string& name, const std::string& id, int16_t level) {
    return engine::Str(name, ' ', name == "Cap" ? engine::Str(level) : id);
  }
  static std::string MarkOf(const Kalvora::CharacterItem& item) {
    return MarkOf(item.GetItem()->Id(), item.id, item.level);
  }

  // Notes that an item lies on the ground, or will in a moment. id: differs for each item.
  void SeeLying(const std::string& name, const std::string& id, int16_t level, int amount, double now);
  void SeeLying(const Kalvora::CharacterItem& item, double now) {
    SeeLying(item.GetItem()->Id(), item.id, item.level, item.amount, now);
  }
  // Notes that a player asks to put one piece into a chest, or to tear a chest down, which drops all that is in it.
  void SeePutInto(const std::string& chestId, const Kalvora::CharacterItem& item, double now);
  void SeeTornDown(const std::string& chestId, double now);

  // Returns what is wrong, or an empty text.
  std::string Check(Kalvora::MMO::BaseDatabase& tables, double now);
  const std::map<std::string, std::string>& Owners() const { return owners_; }  // by MarkOf the item
  size_t CapCount() const {
    return static_cast<size_t>(
        std::ranges::count_if(owners_, [](const auto& each) { return each.first.starts_with("Cap"); }));
  }

 private:
  int people_;
  std::map<std::string, std::string> owners_;
  std::set<std::string> caps_, missing_;        // caps_: those seen in the database
  std::map<std::string, double> lastOnGround_;  // of caps, by mark
  std::map<std::string, int> applesThrownAway_, kitsThrownAway_;
  std::set<std::string> tornDown_;  // ids of chests
  struct Thing {
    std::string name, id;
    int16_t level;
  };
  std::map<std::string, std::vector<Thing>> putInto_;
};
