#include "engine/net/PlaceFor.h"

#include <map>

#include "engine/net/GuestChooser.h"
#include "engine/net/Outbox.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

bool PlaceFor::CanBeFound() {
  if (IsFree() || WhoMakesRoom()) return true;
  isMade_ = GameMakesRoom();
  return isMade_;
}

bool PlaceFor::Take() {
  if (isMade_ || IsFree()) return true;
  const NetworkPlayer* idle = WhoMakesRoom();
  if (!idle) return GameMakesRoom();
  game_.Kick(idle->connection, {}, DisconnectReason::ConnectionRejected);
  return true;
}

bool PlaceFor::GameMakesRoom() {
  auto* chooser = dynamic_cast<IGuestChooser*>(&game_);
  return chooser && chooser->MakeRoomFor(newcomer_, said_);
}

// Whoever has been told to go holds none any more, and the host's own client needs none.
static std::vector<const NetworkPlayer*> WhoHoldsPlaces(const WorldNetworkManager& game) {
  std::vector<const NetworkPlayer*> holders;
  for (const NetworkPlayer* player : game.Players())
    if (const Outbox* line = game.server.FindOutbox(player->connection); line && !line->hasToGo)
      holders.push_back(player);
  return holders;
}
bool PlaceFor::IsFree() const {
  return !game_.server.FindOutbox(newcomer_) || std::ssize(WhoHoldsPlaces(game_)) < game_.maxConnections;
}

// Of those who hold a place and don't play: somebody who has been loading for longer than any machine does, or else the
// first who was never ready from the address that has most of these. Null when the newcomer's own address has as many.
const NetworkPlayer* PlaceFor::WhoMakesRoom() const {
  constexpr double TO_LOAD_SECONDS = 120;
  const double longAgo = App::Current().time.realTime - TO_LOAD_SECONDS;
  const auto addressOf = [&](ConnectionId connection) { return game_.server.FindOutbox(connection)->address; };
  std::vector<const NetworkPlayer*> idle;
  std::map<std::string, int> idleFrom;  // by address
  for (const NetworkPlayer* player : WhoHoldsPlaces(game_)) {
    if (player->isReady) continue;
    if (player->loadsSince < longAgo) return player;
    const Outbox& line = *game_.server.FindOutbox(player->connection);
    if (line.keepsPlace || line.address.empty()) continue;
    idle.push_back(player);
    ++idleFrom[line.address];
  }
  const NetworkPlayer* found = nullptr;
  int most = idleFrom[addressOf(newcomer_)] + 1;
  for (const NetworkPlayer* player : idle)
    if (const int asMany = idleFrom[addressOf(player->connection)]; asMany > most) found = player, most = asMany;
  return found;
}

}  // namespace engine
