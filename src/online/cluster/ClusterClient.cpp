#include "online/cluster/ClusterClient.h"

#include <cmath>

#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "online/cluster/ClusterAuthentication.h"

namespace Kalvora::MMO {

using engine::Task;

ClusterClient::ClusterClient(IAppServer& appServer) : appServer_(appServer) {
  door = Door::Guarded;
  // Ignores broadcasts of the central server. A component that needs one registers its own handler, which replaces this
  // one.
  for (uint16_t id = MMOMessageTypes::AppServerAddress.type.id; id <= MMOMessageTypes::UpdateRights.type.id; ++id)
    OnMessage(id, this, &ClusterClient::Ignore);
  onDisconnected.Add(this, &ClusterClient::HandleDisconnected);
}

void ClusterClient::OnAppStart() {
  OnAppStop();
  keeping_ = KeepConnected();
}
void ClusterClient::OnAppStop() {
  keeping_.Stop();
  Stop();
  isRegistered_ = isConnecting_ = false;
}

void ClusterClient::HandleDisconnected(engine::ConnectionId, const engine::DisconnectInfo&) {
  if (isRegistered_) engine::LogWarning("ClusterClient", "the central server is away");
  isRegistered_ = isConnecting_ = false;
}

Task<> ClusterClient::KeepConnected() {
  constexpr int AGAIN_AFTER_MS = 500;
  constexpr double SECONDS_TO_TELL = 20;  // the central server may start later than this one
  const auto now = [] { return engine::App::Current().time.realTime; };
  double awaySince = now();
  for (;; co_await engine::Delay(AGAIN_AFTER_MS, engine::Clock::Real)) {
    if (!isConnecting_)
      isConnecting_ =
          StartClient(transportFactory({}), appServer_.ClusterServerAddress(), appServer_.ClusterServerPort());
    while (isConnecting_ && !IsConnected()) co_await engine::NextFrame();
    if (IsConnected() && !isRegistered_) co_await Register();
    if (isRegistered_ || refusals_ > 0) awaySince = now();
    if (now() - awaySince < SECONDS_TO_TELL) continue;
    awaySince = HUGE_VAL;  // told once
    engine::LogError("ClusterClient", engine::Str("no central server answers at ", appServer_.ClusterServerAddress(),
                                                  ':', appServer_.ClusterServerPort(),
                                                  ": it has to run, and to name this machine in its serverAddresses"));
  }
}

Task<> ClusterClient::Register() {
  constexpr int REFUSALS_TO_TELL = 5;  // the map's earlier server may not have stopped yet
  engine::Answer<ResponseAppServerRegisterMessage> answer{
      .code = co_await ClusterAuthentication::Pass(*this, ClusterAuthentication::CENTRAL),
      .response = {{UITextKeys::UI_ERROR_INVALID_SERVER_HASH}},
      .data = {}};
  if (answer.code == engine::AckCode::Success)
    answer = co_await Ask(engine::SERVER_CONNECTION, MMORequestTypes::RequestAppServerRegister,
                          {.peerInfo = {.peerType = appServer_.PeerType(),
                                        .networkAddress = appServer_.AppAddress(),
                                        .networkPort = appServer_.AppPort(),
                                        .extra = appServer_.AppExtra()}});
  else Disconnect(engine::SERVER_CONNECTION);
  isRegistered_ = answer.code == engine::AckCode::Success;
  if (isRegistered_) {
    refusals_ = 0;
    engine::LogInfo("ClusterClient", "the central server knows this one now");
    onRegistered.Raise();
  } else if (answer.code == engine::AckCode::Error && ++refusals_ == REFUSALS_TO_TELL) {
    engine::LogError("ClusterClient", engine::Str("the central server refuses this one again and again: ",
                                                  engine::EnumName(answer.response.message)));
  }
}

}  // namespace Kalvora::MMO
