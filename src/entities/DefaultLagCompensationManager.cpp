#include "entities/DefaultLagCompensationManager.h"

#include <algorithm>
#include <span>

#include "engine/object/App.h"
#include "engine/physics/Convex.h"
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
  const auto place = std::ranges::lower_bound(hitBoxes_, objectId, {}, &Kept::objectId);
  if (place != hitBoxes_.end() && place->objectId == objectId) return false;
  std::vector<Kept> added;
  for (const Ref<DamageableHitBox>& hitBox : hitBoxes)
    if (hitBox) added.push_back({objectId, hitBox, hitBox->transform, {}});
  hitBoxes_.insert(place, added.begin(), added.end());
  return true;
}
bool DefaultLagCompensationManager::RemoveHitBoxes(uint32_t objectId) {
  const auto removed = std::ranges::equal_range(hitBoxes_, objectId, {}, &Kept::objectId);
  const bool isKnown = !removed.empty();
  hitBoxes_.erase(removed.begin(), removed.end());
  return isKnown;
}

void DefaultLagCompensationManager::FixedUpdate() {
  const BaseGameNetworkManager* server = Server();
  if (!server) return;
  snapShotCountDown_ -= engine::App::Current().time.fixedDeltaTime;
  if (snapShotCountDown_ > 0) return;
  snapShotCountDown_ = snapShotInterval;
  const int64_t now = server->ServerTimestamp();
  for (Kept& kept : hitBoxes_) {
    if (!kept.hitBox) continue;
    kept.hitBox->AddTransformHistory(now);
    kept.whereabouts = kept.hitBox->HistoryBounds();
  }
}

// ---------------------------------------------------------------- back and forth

// False when it has been out of a blow's reach since it remembers, and is: moving it would change nothing.
bool DefaultLagCompensationManager::Kept::MayMeet(const BlowReach& reach) const {
  constexpr float MARGIN = 0.5f;
  if (!whereabouts || !hitBox) return false;
  engine::Bounds all = *whereabouts;
  all.Encapsulate(engine::Bounds{transform->Position(), whereabouts->size});
  const float away = Distance(engine::ClosestOnSegment(reach.from, reach.to, all.center), all.center);
  return !(away > reach.radius + all.Extents().Magnitude() + MARGIN);
}

bool DefaultLagCompensationManager::BeginSimlateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                                                         const BlowReach& reach) {
  const BaseGameNetworkManager* server = Server();
  const engine::NetworkPlayer* player = server ? server->FindPlayer(connection) : nullptr;
  if (!player) return false;
  EndSimulateHitBoxes();  // in case the last caller forgot to
  const int64_t now = server->ServerTimestamp();
  auto next = hitBoxes_.cbegin();
  for (const uint32_t objectId : player->observedObjects) {  // ascending, like ours
    const auto first =
        std::find_if(next, hitBoxes_.cend(), [&](const Kept& kept) { return kept.objectId >= objectId; });
    next = std::find_if(first, hitBoxes_.cend(), [&](const Kept& kept) { return kept.objectId != objectId; });
    // One may hang on another: an entity's are moved together.
    if (std::none_of(first, next, [&](const Kept& kept) { return kept.MayMeet(reach); })) continue;
    for (const Kept& kept : std::span(first, next))
      if (kept.hitBox) rewound_.push_back(kept.hitBox);
  }
  // All say where they are before the first is moved.
  for (const Ref<DamageableHitBox>& hitBox : rewound_) hitBox->RememberPresent();
  for (const Ref<DamageableHitBox>& hitBox : rewound_) hitBox->Rewind(now, rewindTime);
  return true;
}

bool DefaultLagCompensationManager::BeginSimlateHitBoxesByRtt(engine::ConnectionId connection, const BlowReach& reach) {
  const BaseGameNetworkManager* server = Server();
  const engine::NetworkPlayer* player = server ? server->FindPlayer(connection) : nullptr;
  return player && BeginSimlateHitBoxes(connection, server->ServerTimestamp() - player->RoundTripMs(), reach);
}

void DefaultLagCompensationManager::EndSimulateHitBoxes() {
  for (const Ref<DamageableHitBox>& hitBox : rewound_)
    if (hitBox) hitBox->Restore();
  rewound_.clear();
}

bool DefaultLagCompensationManager::SimulateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                                                     const std::function<void()>& action, const BlowReach& reach) {
  return action && BeginSimlateHitBoxes(connection, rewindTime, reach) && RunAndEnd(action);
}
bool DefaultLagCompensationManager::SimulateHitBoxesByRtt(engine::ConnectionId connection,
                                                          const std::function<void()>& action, const BlowReach& reach) {
  return action && BeginSimlateHitBoxesByRtt(connection, reach) && RunAndEnd(action);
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
