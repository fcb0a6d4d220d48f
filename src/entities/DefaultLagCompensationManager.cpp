#include "entities/DefaultLagCompensationManager.h"

#include "engine/object/App.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<DefaultLagCompensationManager> registered;

void DefaultLagCompensationManager::Describe(ClassBuilder<DefaultLagCompensationManager>& manager) {
  manager.Fields<&DefaultLagCompensationManager::snapShotInterval, &DefaultLagCompensationManager::maxHistorySize>();
}

BaseGameNetworkManager* DefaultLagCompensationManager::Server() const {
  auto* manager = gameObject->GetComponent<BaseGameNetworkManager>();
  return manager && manager->IsServer() ? manager : nullptr;
}

bool DefaultLagCompensationManager::AddHitBoxes(uint32_t objectId, const std::vector<Ref<DamageableHitBox>>& hitBoxes) {
  return hitBoxes_.try_emplace(objectId, hitBoxes).second;
}

void DefaultLagCompensationManager::FixedUpdate() {
  const BaseGameNetworkManager* server = Server();
  if (!server) return;
  snapShotCountDown_ -= engine::App::Current().time.fixedDeltaTime;
  if (snapShotCountDown_ > 0) return;
  snapShotCountDown_ = snapShotInterval;
  const int64_t now = server->ServerTimestamp();
  for (const auto& [objectId, hitBoxes] : hitBoxes_)
    for (const Ref<DamageableHitBox>& hitBox : hitBoxes)
      if (hitBox) hitBox->AddTransformHistory(now);
}

// ---------------------------------------------------------------- back and forth

bool DefaultLagCompensationManager::BeginSimlateHitBoxes(engine::ConnectionId connection, int64_t rewindTime) {
  const BaseGameNetworkManager* server = Server();
  const engine::NetworkPlayer* player = server ? server->FindPlayer(connection) : nullptr;
  if (!player) return false;
  EndSimulateHitBoxes();  // in case the last caller forgot to
  for (const uint32_t objectId : player->observedObjects)
    if (const auto found = hitBoxes_.find(objectId); found != hitBoxes_.end())
      for (const Ref<DamageableHitBox>& hitBox : found->second)
        if (hitBox) rewound_.push_back(hitBox);
  // One may hang on another: all say where they are before the first is moved.
  for (const Ref<DamageableHitBox>& hitBox : rewound_) hitBox->RememberPresent();
  const int64_t now = server->ServerTimestamp();
  for (const Ref<DamageableHitBox>& hitBox : rewound_) hitBox->Rewind(now, rewindTime);
  return true;
}

bool DefaultLagCompensationManager::BeginSimlateHitBoxesByRtt(engine::ConnectionId connection) {
  const BaseGameNetworkManager* server = Server();
  const engine::NetworkPlayer* player = server ? server->FindPlayer(connection) : nullptr;
  return player && BeginSimlateHitBoxes(connection, server->ServerTimestamp() - player->RoundTripMs());
}

void DefaultLagCompensationManager::EndSimulateHitBoxes() {
  for (const Ref<DamageableHitBox>& hitBox : rewound_)
    if (hitBox) hitBox->Restore();
  rewound_.clear();
}

bool DefaultLagCompensationManager::SimulateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                                                     const std::function<void()>& action) {
  return action && BeginSimlateHitBoxes(connection, rewindTime) && RunAndEnd(action);
}
bool DefaultLagCompensationManager::SimulateHitBoxesByRtt(engine::ConnectionId connection,
                                                          const std::function<void()>& action) {
  return action && BeginSimlateHitBoxesByRtt(connection) && RunAndEnd(action);
}
bool DefaultLagCompensationManager::RunAndEnd(const std::function<void()>& action) {
  struct End {  // also when the action throws
    DefaultLagCompensationManager& manager;
    ~End() { manager.EndSimulateHitBoxes(); }
  } const end{*this};
  action();
  return true;
}

}  // namespace Kalvora
