#include "entities/Burden.h"

#include <map>

#include "engine/base/Sweeper.h"
#include "engine/net/Outbox.h"
#include "engine/net/Quota.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

using engine::Quota;

static constexpr struct {
  double atOnce, perSecond;
} MEASURES[] = {
    {60, 2},         // Thing
    {10, 1},         // Line
    {20, 0.25},      // Shout: a lively talk, but not all evening
    {5, 1.0 / 30},   // Question
    {4, 1.0 / 180},  // Invitation
    {100, 5},        // Errand
    {60, 10},        // Gesture
    {60, 1.0 / 30},  // Letter: a guild's leader writes to every member
    // Of an address.
    {40, 1.0 / 60},   // NewCharacter
    {8, 1.0 / 30},    // NewInstance
    {8, 1.0 / 3600},  // NewGuild
};
static Quota QuotaFor(Burden burden, int players) {
  const auto& [atOnce, perSecond] = MEASURES[static_cast<size_t>(burden)];
  return {atOnce * players, perSecond * players};
}

// What is left to each player or address, of each burden, towards each whom he asks.
template <class Who>
using Quotas = std::map<std::tuple<Who, uint32_t, Burden>, Quota>;

struct Burdens {
  static constexpr size_t FEW = 1000;
  Quotas<uint32_t> ofPlayers;  // by their object ids
  Quotas<std::string> ofAddresses;
  std::map<uint32_t, double> lastActivities;
  engine::Sweeper players{FEW}, addresses{FEW}, activities{FEW};
};
static Burdens& Live() { return engine::App::Current().Shared<Burdens>(); }
static double Now() { return engine::App::Current().time.unscaledTime; }
static bool IsGone(uint32_t objectId) { return objectId != 0 && !BaseGameEntity::FindByObjectId(objectId); }

static Quota& LeftTo(const BaseGameEntity& player, Burden burden, uint32_t askedObjectId) {
  Burdens& live = Live();
  live.players.Sweep(live.ofPlayers, [](const auto& each) {
    const auto& [who, whomHeAsks, what] = each.first;
    return IsGone(who) || IsGone(whomHeAsks);
  });
  return live.ofPlayers.try_emplace({player.ObjectId(), askedObjectId, burden}, QuotaFor(burden, 1)).first->second;
}
static Quota& LeftTo(const std::string& address, Burden burden, uint32_t askedObjectId) {
  Burdens& live = Live();
  live.addresses.Sweep(live.ofAddresses, [](const auto& each) { return each.second.IsWhole(Now()); });
  const int players = burden < Burden::NewCharacter ? HOUSEHOLD : 1;
  return live.ofAddresses.try_emplace({address, askedObjectId, burden}, QuotaFor(burden, players)).first->second;
}

// ---------------------------------------------------------------- addresses

std::string AddressOf(engine::ConnectionId connection) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const engine::Outbox* line = manager ? manager->server.FindOutbox(connection) : nullptr;
  return line ? line->address : std::string();
}

bool MayBurden(const std::string& address, Burden burden, uint32_t askedObjectId) {
  return address.empty() || LeftTo(address, burden, askedObjectId).TakeOne(Now());
}
void WasWelcome(const std::string& address, Burden burden, uint32_t askedObjectId) {
  if (!address.empty()) LeftTo(address, burden, askedObjectId).GiveOneBack();
}

// ---------------------------------------------------------------- players

bool MayBurden(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked) {
  const uint32_t askedObjectId = asked ? asked->ObjectId() : 0;
  Quota& own = LeftTo(player, burden, askedObjectId);
  if (!own.HasOne(Now()) || !MayBurden(AddressOf(player.ConnectionId()), burden, askedObjectId)) return false;
  own.TakeOne(Now());
  if (burden != Burden::Errand) NoteActivity(player);
  return true;
}
void WasWelcome(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked) {
  const uint32_t askedObjectId = asked ? asked->ObjectId() : 0;
  LeftTo(player, burden, askedObjectId).GiveOneBack();
  WasWelcome(AddressOf(player.ConnectionId()), burden, askedObjectId);
}

void NoteActivity(const BaseGameEntity& player) {
  Burdens& live = Live();
  live.activities.Sweep(live.lastActivities, [](const auto& each) { return IsGone(each.first); });
  live.lastActivities[player.ObjectId()] = Now();
}
double LastActivityOf(const BaseGameEntity& player) {
  const auto& activities = Live().lastActivities;
  const auto found = activities.find(player.ObjectId());
  return found == activities.end() ? 0 : found->second;
}

}  // namespace Kalvora
