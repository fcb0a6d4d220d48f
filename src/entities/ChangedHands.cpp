#include "entities/ChangedHands.h"

#include "engine/net/Outbox.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

struct HandChanges {
  engine::Event<const BaseGameEntity&, const BaseGameEntity&> onChanged;
};
engine::Event<const BaseGameEntity&, const BaseGameEntity&>& OnChangedHands() {
  return engine::App::Current().Shared<HandChanges>().onChanged;
}

bool WillKeep(const BaseGameEntity& player) {
  constexpr double SILENCE = 2.5;  // seconds. Every program says something each second, and lines lose things
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const engine::Outbox* line =
      manager && manager->IsLanGame() ? manager->server.FindOutbox(player.ConnectionId()) : nullptr;
  return !line || engine::App::Current().time.realTime - line->heardAt < SILENCE;
}

}  // namespace Kalvora
