// What there has to be of everything in a trial, and whether it is there. Everybody begins with 100 gold, 1,000 cash,
// three apples and two kits for chests. If every server died now, what the database has would be all that is left. So
// whenever one looks into it:
//
//   all gold adds up, with what has been bought for cash
//   so do all apples, with the pies that are made of them, and all chests, with what makes one
//   each pie, each kit and each cap is there once
//   a cap that was there is there still. Only what lies on the ground is nobody's, and gone with its map server
#pragma once

#include <map>
#include <set>

#include "gamedata/BaseItem.h"
#include "tests/online/KeptThings.h"

class TrialBooks {
 public:
  static constexpr int32_t GOLD = 100, CASH = 1000, APPLES = 3, KITS = 2, CAPS = 2;  // of each; caps come by letter
  explicit TrialBooks(int people) : people_(people) {}

  // An item gets another id when it is moved into another list; a cap keeps its level.
  static std::string MarkOf(const std::string& name, const std::string& id, int16_t level) {
    return engine::Str(name, ' ', name == "Cap" ? engine::Str(level) : id);
  }
  static std::string MarkOf(const Kalvora::CharacterItem& item) {
    return MarkOf(item.GetItem()->Id(), item.id, item.level);
  }

  // Something lies on the ground, or will in a moment. id: another one for each thing.
  void SeeLying(const std::string& name, const std::string& id, int16_t level, int amount, double now);
  void SeeLying(const Kalvora::CharacterItem& item, double now) {
    SeeLying(item.GetItem()->Id(), item.id, item.level, item.amount, now);
  }
  // Somebody asks to put one piece of it into a chest, or to tear one down: then all that is in it falls to the ground.
  void SeePutInto(const std::string& chestId, const Kalvora::CharacterItem& item, double now);
  void SeeTornDown(const std::string& chestId, double now);

  // What is wrong, or nothing.
  std::string Check(Kalvora::MMO::BaseDatabase& tables, double now);
  const std::map<std::string, std::string>& Owners() const { return owners_; }  // by the mark of what they have
  size_t CapCount() const {
    return static_cast<size_t>(
        std::ranges::count_if(owners_, [](const auto& each) { return each.first.starts_with("Cap"); }));
  }

 private:
  int people_;
  std::map<std::string, std::string> owners_;
  std::set<std::string> caps_, missing_;        // that have been in the database
  std::map<std::string, double> lastOnGround_;  // caps
  std::map<std::string, int> applesThrownAway_, kitsThrownAway_;
  std::set<std::string> tornDown_;  // chests
  struct Thing {
    std::string name, id;
    int16_t level;
  };
  std::map<std::string, std::vector<Thing>> putInto_;
};
