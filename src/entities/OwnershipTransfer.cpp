#include "entities/OwnershipTransfer.h"

#include "engine/net/Outbox.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

struct HandChanges {
  engine::Event<const BaseGameEntity&, const BaseGameEntity&> onChanged;
};
engine::Event<const BaseGameEntity&, const BaseGameEntity&>& OnOwnershipTransfer() {
  return engine::App::Current().Shared<HandChanges>().onChanged;
}

// Whether the player's program has been silent for less than so many seconds, or isn't the one that keeps the
// character.
static bool IsHeard(const BaseGameEntity& player, double silence) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const engine::Outbox* line =
      manager && manager->IsLanGame() ? manager->server.FindOutbox(player.ConnectionId()) : nullptr;
  return !line || engine::App::Current().time.realTime - line->heardAt < silence;
}
// Every program says something each second, and lines lose things.
bool WillKeep(const BaseGameEntity& player) { return IsHeard(player, 2.5); }
bool WillSurelyKeep(const BaseGameEntity& player) { return IsHeard(player, 0.1); }

}  // namespace Kalvora
