#include "entities/PlayerRateLimits.h"

#include <map>

#include "engine/base/Sweeper.h"
#include "engine/base/Text.h"
#include "engine/net/KeyedRateLimiter.h"
#include "engine/net/Outbox.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

using engine::RateLimiter;

// Players with one address: a family, a school class, a house full of guests.
static constexpr int PLAYERS_OF_AN_ADDRESS = 8;

// What one player may do, in the order of Limit. The numbers of an address are eight times as high.
static constexpr struct {
  double atOnce, perSecond;
} MEASURES[] = {
    // Chat: a guest at a wedding writes a line every two seconds for two minutes, and every four seconds all evening.
    // Ten accounts of one address go on with two lines a second, which can still be read.
    {40, 0.25},
    // Invite: an absent player gets ten invitations at once, and another one every half a minute. A trade that is
    // accepted doesn't count.
    {10, 1.0 / 30},
    // Act: a builder puts up a house of 100 parts in one go, or drops a whole bag; no player clicks faster than this
    // for long. What is dropped lies there for a minute: ten accounts of one address keep 2,400 things there.
    {120, 3},
    // Create: friends found a party for each thing that they do in an evening; a school class makes its heroes in one
    // lesson. Each hero brings gold along, and a host keeps each guild for ever: more would be a mine, or fill a disk.
    {10, 1.0 / 300},
    // Mail: a guild's leader writes to all members, a hundred at most. Letters are stored for long.
    {100, 1.0 / 120},
    // Instance: eight friends of one address enter a cave each, and another one three minutes later.
    {1, 1.0 / 160},
    // WrongPassword: locks have six digits, or the four that many choose. In a night of eight hours a player tries 58
    // passwords, and ten accounts of one address 464: they open one lock of 2,155, or one of 22 with four digits.
    {10, 1.0 / 600},
};

using Limits = std::vector<engine::KeyedRateLimiter<std::string>>;  // one for each Limit
static Limits LimitsFor(int players) {
  Limits limits;
  for (const auto& [atOnce, perSecond] : MEASURES)
    limits.emplace_back(RateLimiter(atOnce * players, perSecond * players));
  return limits;
}

struct PlayerRateLimits {
  Limits ofPlayers = LimitsFor(1), ofAddresses = LimitsFor(PLAYERS_OF_AN_ADDRESS);
  std::map<uint32_t, double> lastActivities;
  engine::Sweeper activities{1000};
};
static PlayerRateLimits& Live() { return engine::App::Current().Shared<PlayerRateLimits>(); }
static double Now() { return engine::App::Current().time.unscaledTime; }

static RateLimiter& LeftTo(const BaseGameEntity& player, Limit limit, uint32_t askedObjectId) {
  return Live().ofPlayers[static_cast<size_t>(limit)].Of(engine::Str(player.ObjectId(), ' ', askedObjectId), Now());
}
static RateLimiter& LeftTo(const std::string& address, Limit limit, uint32_t askedObjectId) {
  return Live().ofAddresses[static_cast<size_t>(limit)].Of(engine::Str(address, ' ', askedObjectId), Now());
}

// ---------------------------------------------------------------- addresses

std::string AddressOf(engine::ConnectionId connection) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const engine::Outbox* line = manager ? manager->server.FindOutbox(connection) : nullptr;
  return line ? line->address : std::string();
}

bool TryAcquire(const std::string& address, Limit limit, uint32_t askedObjectId) {
  return address.empty() || LeftTo(address, limit, askedObjectId).TakeOne(Now());
}
void Refund(const std::string& address, Limit limit, uint32_t askedObjectId) {
  if (!address.empty()) LeftTo(address, limit, askedObjectId).GiveOneBack();
}

// ---------------------------------------------------------------- players

bool TryAcquire(const BaseGameEntity& player, Limit limit, const BaseGameEntity* asked) {
  const uint32_t askedObjectId = asked ? asked->ObjectId() : 0;
  RateLimiter& own = LeftTo(player, limit, askedObjectId);
  if (!own.HasOne(Now()) || !TryAcquire(AddressOf(player.ConnectionId()), limit, askedObjectId)) return false;
  own.TakeOne(Now());
  NoteActivity(player);
  return true;
}
void Refund(const BaseGameEntity& player, Limit limit, const BaseGameEntity* asked) {
  const uint32_t askedObjectId = asked ? asked->ObjectId() : 0;
  LeftTo(player, limit, askedObjectId).GiveOneBack();
  Refund(AddressOf(player.ConnectionId()), limit, askedObjectId);
}

void NoteActivity(const BaseGameEntity& player) {
  PlayerRateLimits& live = Live();
  live.activities.Sweep(live.lastActivities,
                        [](const auto& each) { return !BaseGameEntity::FindByObjectId(each.first); });
  live.lastActivities[player.ObjectId()] = Now();
}
double LastActivityOf(const BaseGameEntity& player) {
  const auto& activities = Live().lastActivities;
  const auto found = activities.find(player.ObjectId());
  return found == activities.end() ? 0 : found->second;
}

}  // namespace Kalvora
