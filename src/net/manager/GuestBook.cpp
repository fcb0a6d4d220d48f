#include "net/manager/GuestBook.h"

#include <algorithm>
#include <functional>

#include "engine/base/Alphabets.h"
#include "engine/base/Text.h"

namespace Kalvora {

static constexpr int32_t HOUR = 60;
static constexpr size_t MOST_KNOWN = 10'000;  // who comes after them isn't remembered: strangers can't fill the disk

// Those who were here longest leave half of it to new friends: passers-by would fill it within some evenings.
GuestBook::GuestBook(const std::vector<KnownCharacter>& earlier) {
  std::multimap<int32_t, const KnownCharacter*, std::greater<>> byMinutes;
  for (const KnownCharacter& character : earlier) byMinutes.emplace(character.minutes, &character);
  for (const auto& [minutes, character] : byMinutes) {
    if (known_.Count() == MOST_KNOWN / 2) break;
    KnownCharacter& known = known_[character->id] = *character;
    known.name = engine::AsRead(known.name);  // earlier versions wrote some letters otherwise
    friends_[character->id] = minutes;
  }
}
std::vector<KnownCharacter> GuestBook::Characters() const {
  std::vector<KnownCharacter> all;
  for (const auto& [id, character] : known_) all.push_back(character);
  return all;
}

bool GuestBook::IsHisName(const std::string& id, const std::string& name) const {
  const KnownCharacter* known = known_.Find(id);
  return known && known->name == engine::AsRead(name) &&
         (known->written.empty() || engine::AsSeen(known->written) == engine::AsSeen(name));
}

bool GuestBook::IsNameOfFriend(const std::string& name) const {
  return std::ranges::any_of(known_, [&](const auto& each) {
    const KnownCharacter& other = each.second;
    return IsAtHome(other.id) &&
           (other.written.empty() ? other.name == engine::AsRead(name) : engine::LookAlike(other.written, name));
  });
}

void GuestBook::StaysOn(const std::string& id) {
  if (KnownCharacter* known = known_.Find(id)) ++known->minutes;
}
bool GuestBook::IsOldFriend(const std::string& id) const {
  const auto found = friends_.find(id);
  return found != friends_.end() && found->second >= HOUR;
}
bool GuestBook::IsAtHome(const std::string& id) const {
  const KnownCharacter* known = known_.Find(id);
  return known && known->minutes >= HOUR;
}

void GuestBook::Remember(const std::string& id, const std::string& publicKey, const std::string& name) {
  if (!known_.Has(id) && known_.Count() >= MOST_KNOWN) return;
  if (!known_.Has(id)) known_[id].minutes = 0;
  KnownCharacter& known = known_[id];
  known.id = id;
  known.publicKey = publicKey;
  if (!known.written.empty()) return;
  const std::string read = engine::AsRead(name);
  if (!known.name.empty() && known.name != read) return;
  // A capital I and a small l are one stroke, and nobody knows which of them a name has that an earlier version kept.
  const auto strokes = [](const std::string& each) { return engine::Replace(each, "l", "i"); };
  const auto isTaken = [&](const auto& each) {
    const KnownCharacter& other = each.second;
    return &other != &known && strokes(other.name) == strokes(read) &&
           (other.written.empty() || engine::LookAlike(other.written, name));
  };
  if (std::ranges::none_of(known_, isTaken)) known.name = read, known.written = name;
}

}  // namespace Kalvora
