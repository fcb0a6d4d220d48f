#include "entities/Burden.h"

#include <map>

#include "engine/net/Outbox.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

// So many at once, and as many more as time allows. Nobody does half a thing.
struct Measure {
  double atOnce, aSecond;
};
static constexpr Measure MEASURES[] = {
    {60, 2},         // Thing
    {10, 1},         // Line
    {20, 0.25},      // Shout: a lively talk, and not all evening so much that nobody else is read
    {5, 1.0 / 30},   // Question
    {4, 1.0 / 180},  // Invitation, to trade or into a party or guild: a window that opens over what one is doing
    {100, 5},        // Errand
    {60, 10},        // Gesture: doors, what he wears, whatever he reaches for
    {60, 1.0 / 30},  // Letter: a guild's leader writes to every member
    // From here on whole households are asked about. A school class comes in one after the other, and mistypes.
    {40, 1.0 / 60},  // NewCharacter
    {40, 0.1},       // Guess
    {40, 1.0 / 60},  // NewAccount
    {8, 1.0 / 30},   // NewInstance
};
static Measure OfPlayer(Burden burden) { return MEASURES[static_cast<size_t>(burden)]; }
static Measure OfAddress(Burden burden) {
  const Measure measure = OfPlayer(burden);
  return burden < Burden::NewCharacter ? Measure{measure.atOnce * HOUSEHOLD, measure.aSecond * HOUSEHOLD} : measure;
}

class Count {
 public:
  explicit Count(const Measure& measure) : measure_(measure), left_(measure.atOnce) {}
  double Left() const {
    const double now = engine::App::Current().time.unscaledTime;
    return std::min(measure_.atOnce, left_ + (now - at_) * measure_.aSecond);
  }
  void Take(double count) {
    left_ = Left() - count;
    at_ = engine::App::Current().time.unscaledTime;
  }
  bool IsWhole() const { return Left() >= measure_.atOnce; }
  double TakenAt() const { return at_; }

 private:
  Measure measure_;
  double left_, at_ = 0;
};

struct Burdens {
  using OfPlayer = std::tuple<uint32_t, uint32_t, Burden>;      // whose, and on whom
  using OfAddress = std::tuple<std::string, uint32_t, Burden>;  // the same
  std::map<OfPlayer, Count> players;                            // of those who are here
  std::map<OfAddress, Count> addresses;                         // until some time after they are whole again
  size_t forgetAt = 0, forgetPlayersAt = 0;
};
static constexpr size_t FEW = 1000;
static Burdens& Live() { return engine::App::Current().Shared<Burdens>(); }

static Count& Find(const Burdens::OfPlayer& key) {
  Burdens& live = Live();
  auto& players = live.players;
  const auto isHere = [](uint32_t objectId) { return objectId == 0 || BaseGameEntity::FindByObjectId(objectId); };
  if (players.size() >= live.forgetPlayersAt) {  // not each time: a crowd may have asked everybody and each lock
    std::erase_if(players, [&](const auto& each) {
      return !isHere(std::get<0>(each.first)) || !isHere(std::get<1>(each.first));
    });
    live.forgetPlayersAt = std::max(FEW, 2 * players.size());
  }
  return players.try_emplace(key, OfPlayer(std::get<Burden>(key))).first->second;
}
static Count& Find(const Burdens::OfAddress& key) {
  Burdens& live = Live();
  auto& addresses = live.addresses;
  if (addresses.size() >= live.forgetAt) {  // not each time: strangers may come from thousands
    std::erase_if(addresses, [](const auto& each) { return each.second.IsWhole(); });
    live.forgetAt = std::max(FEW, 2 * addresses.size());
  }
  return addresses.try_emplace(key, OfAddress(std::get<Burden>(key))).first->second;
}

std::string AddressOf(engine::ConnectionId connection) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const engine::Outbox* line = manager ? manager->server.FindOutbox(connection) : nullptr;
  return line ? line->address : std::string();
}

bool MayBurden(const std::string& address, Burden burden, uint32_t askedObjectId) {
  if (address.empty()) return true;
  Count& count = Find(Burdens::OfAddress{address, askedObjectId, burden});
  if (count.Left() < 1) return false;
  count.Take(1);
  return true;
}

void WasWelcome(const std::string& address, Burden burden, uint32_t askedObjectId) {
  if (!address.empty()) Find(Burdens::OfAddress{address, askedObjectId, burden}).Take(-1);
}

bool MayBurden(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked) {
  const uint32_t askedObjectId = asked ? asked->ObjectId() : 0;
  Count& count = Find(Burdens::OfPlayer{player.ObjectId(), askedObjectId, burden});
  if (count.Left() < 1 || !MayBurden(AddressOf(player.ConnectionId()), burden, askedObjectId)) return false;
  count.Take(1);
  return true;
}

void NoteActivity(const BaseGameEntity& player) {
  Find(Burdens::OfPlayer{player.ObjectId(), 0, Burden::Thing}).Take(0);
}
double LastActivityOf(const BaseGameEntity& player) {
  const auto& players = Live().players;
  double last = 0;
  // His stand together. When a map is full, whoever knocks has everybody looked at.
  for (auto own = players.lower_bound({player.ObjectId(), 0, Burden{}});
       own != players.end() && std::get<0>(own->first) == player.ObjectId(); ++own)
    if (std::get<Burden>(own->first) != Burden::Errand) last = std::max(last, own->second.TakenAt());
  return last;
}

void WasWelcome(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked) {
  const uint32_t askedObjectId = asked ? asked->ObjectId() : 0;
  Find(Burdens::OfPlayer{player.ObjectId(), askedObjectId, burden}).Take(-1);
  WasWelcome(AddressOf(player.ConnectionId()), burden, askedObjectId);
}

}  // namespace Kalvora
