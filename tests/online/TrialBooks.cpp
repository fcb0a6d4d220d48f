#include "tests/online/TrialBooks.h"

using engine::Str;

void TrialBooks::SeeLying(const std::string& name, const std::string& id, int16_t level, int amount, double now) {
  if (name == "Cap") lastOnGround_[MarkOf(name, id, level)] = now;
  else (name == "Kit" ? kitsThrownAway_ : applesThrownAway_)[id] = name == "Pie" ? 2 : amount;
}
void TrialBooks::SeePutInto(const std::string& chestId, const Kalvora::CharacterItem& item, double now) {
  putInto_[chestId].push_back({item.GetItem()->Id(), item.id, item.level});
  if (tornDown_.contains(chestId)) SeeTornDown(chestId, now);
}
void TrialBooks::SeeTornDown(const std::string& chestId, double now) {
  tornDown_.insert(chestId);
  for (const auto& [name, id, level] : putInto_[chestId]) SeeLying(name, id, level, 1, now);
}

static int Sum(const std::map<std::string, int>& amounts) {
  int all = 0;
  for (const auto& [id, amount] : amounts) all += amount;
  return all;
}

std::string TrialBooks::Check(Kalvora::MMO::BaseDatabase& tables, double now) {
  const SavedThings saved(tables);
  int apples = 0, kits = 0;
  for (auto chests = tables.Run("SELECT id FROM buildings"); chests.Read();) ++kits;
  owners_.clear();
  for (const auto& [owner, item] : saved.things) {
    const std::string name = item->GetItem()->Id(), mark = MarkOf(*item);
    if (name == "Apple") apples += item->amount;
    if (name == "Pie") apples += 2 * item->amount;
    if (name == "Kit") kits += item->amount;
    if (tornDown_.contains(owner.substr(owner.rfind(' ') + 1))) SeeLying(*item, now);
    if (name == "Apple") continue;
    const auto [other, isOnce] = owners_.emplace(mark, owner);
    if (!isOnce) return Str(mark, " is doubled: ", owner, " has it, and ", other->second);
  }

  constexpr int PRICE = 5;  // in cash, for an apple and a piece of gold
  const int64_t bought = saved.gold - int64_t{GOLD} * people_;
  if (bought < 0 || saved.cash + PRICE * bought != int64_t{CASH} * people_)
    return Str("there is ", saved.gold, " gold beside ", saved.cash, " cash");
  if (kits > KITS * people_ || kits < KITS * people_ - Sum(kitsThrownAway_))
    return Str("there are ", kits, " chests and what makes one, not ", KITS * people_);
  const int64_t allApples = APPLES * people_ + bought;
  if (apples > allApples || apples < allApples - Sum(applesThrownAway_))
    return Str("there are ", apples, " apples, not ", allApples);

  // A cap that somebody picked up may take this long to be saved, if the database is away.
  constexpr double MAX_SAVE = 20;
  for (const auto& [mark, owner] : owners_)
    if (mark.starts_with("Cap")) caps_.insert(mark);
  for (const std::string& cap : caps_)
    if (owners_.contains(cap)) missing_.erase(cap);
    else if (missing_.insert(cap).second && now - lastOnGround_[cap] > MAX_SAVE) return cap + " is lost";
  return {};
}
