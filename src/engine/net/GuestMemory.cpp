#include "engine/net/GuestMemory.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/base/Text.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

void GuestMemory::Begin() { before_ = OwnMemory(); }
bool GuestMemory::IsFull() {
  constexpr uint32_t LOOKED_AT = 16;  // one thing more, or one frame, makes no difference
  return ++asked_ % LOOKED_AT == 0 && OwnMemory() > before_ + most;
}

GuestTime::GuestTime() : beganAt_(WorkedSeconds()) {
  App::Current().At(Stage::Input).Add(nullptr, [this] { beganAt_ = WorkedSeconds(); });
  App::Current().At(Stage::Draw).Add(nullptr, [this] { Count(WorkedSeconds() - beganAt_); });
}
// One step may be long for many reasons, and is no loss when quick ones follow.
void GuestTime::Count(double worked) {
  if (worked > longestStep) lost_ += std::min(worked, 2 * longestStep);
  else lost_ = std::max(0.0, lost_ - worked);
}

bool LeavesWhenTooMuch(WorldNetworkManager& guest) {
  if (guest.IsServer() || !guest.IsClientConnected()) return false;
  const bool isFull = App::Current().Shared<GuestMemory>().IsFull();
  if (!isFull && !App::Current().Shared<GuestTime>().IsUp()) return false;
  const std::string_view why = isFull ? "UI_LABEL_GAME_FILLS_MEMORY" : "UI_LABEL_GAME_TAKES_ALL_TIME";
  LogWarning("Network",
             Str("what came from the server takes too much ", isFull ? "memory" : "time", ": this program leaves it"));
  guest.client.onDisconnected.Raise(SERVER_CONNECTION,
                                    {DisconnectReason::DisconnectPeerCalled, {why.begin(), why.end()}});
  return true;
}

}  // namespace engine
