#include "engine/net/GuestMemory.h"

#include <string_view>

#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

void GuestMemory::Begin() { before_ = OwnMemory(); }
bool GuestMemory::IsFull() {
  constexpr uint32_t LOOKED_AT = 16;  // one thing more, or one frame, makes no difference
  return ++asked_ % LOOKED_AT == 0 && OwnMemory() > before_ + most;
}

bool LeavesWhenFull(WorldNetworkManager& guest) {
  constexpr std::string_view WHY = "UI_LABEL_GAME_FILLS_MEMORY";
  if (guest.IsServer() || !guest.IsClientConnected() || !App::Current().Shared<GuestMemory>().IsFull()) return false;
  LogWarning("Network", "what came from the server takes too much memory: this program leaves it");
  guest.client.onDisconnected.Raise(SERVER_CONNECTION,
                                    {DisconnectReason::DisconnectPeerCalled, {WHY.begin(), WHY.end()}});
  return true;
}

}  // namespace engine
