#include "entities/DefaultLagCompensationManager.h"

#include <algorithm>
#include <utility>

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
  const auto place = std::ranges::lower_bound(hitBoxes_, objectId, {}, &Kept::objectId);
  if (place != hitBoxes_.end() && place->objectId == objectId) return false;
  std::vector<Kept> added;
  for (const Ref<DamageableHitBox>& hitBox : hitBoxes)
    if (hitBox)
      added.push_back({.objectId = objectId,
                       .hitBox = hitBox,
                       .transform = hitBox->transform,
                       .leaf = whereabouts_.Add({}, objectId)});
  hitBoxes_.insert(place, added.begin(), added.end());
  return true;
}
bool DefaultLagCompensationManager::RemoveHitBoxes(uint32_t objectId) {
  const auto removed = std::ranges::equal_range(hitBoxes_, objectId, {}, &Kept::objectId);
  const bool isKnown = !removed.empty();
  for (const Kept& kept : removed) whereabouts_.Remove(kept.leaf);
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
    kept.position = kept.transform->Position();
    const engine::Bounds before = std::exchange(kept.whereabouts, kept.hitBox->HistoryBounds());
    if (kept.whereabouts != before) whereabouts_.Move(kept.leaf, kept.whereabouts);
  }
  whereabouts_.Tidy();
}

// ---------------------------------------------------------------- back and forth

constexpr float MARGIN = 0.5f;  // metres that a hit box may have moved since it was last noted in the tree

// What has leapt since the last snapshot may be met where it is now, too.
void DefaultLagCompensationManager::NoteLeaps() {
  const int64_t frame = engine::App::Current().time.frameCount;
  if (std::exchange(leapsNotedIn_, frame) == frame) return;
  for (Kept& kept : hitBoxes_) {
    if (!kept.hitBox) continue;
    const Vector3& here = kept.transform->Position();
    if (Distance(here, kept.position) < MARGIN / 2) continue;
    kept.position = here;
    kept.whereabouts.Encapsulate(engine::Bounds{here, kept.whereabouts.size});
    whereabouts_.Move(kept.leaf, kept.whereabouts);
  }
}

bool DefaultLagCompensationManager::BeginSimlateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                                                         const BlowReach& reach) {
  const BaseGameNetworkManager* server = Server();
  const engine::NetworkPlayer* player = server ? server->FindPlayer(connection) : nullptr;
  if (!player) return false;
  EndSimulateHitBoxes();  // in case the last caller forgot to
  const int64_t now = server->ServerTimestamp();
  NoteLeaps();
  near_.clear();
  whereabouts_.ForAlong(reach.from, reach.to - reach.from, Vector3::One() * (reach.radius + MARGIN), 1,
                        [&](uint32_t objectId) {
                          if (std::ranges::binary_search(player->observedObjects, objectId)) near_.push_back(objectId);
                        });
  std::ranges::sort(near_);
  near_.erase(std::unique(near_.begin(), near_.end()), near_.end());
  for (const uint32_t objectId : near_)  // one hit box may hang on another: an entity's are moved together
    for (const Kept& kept : std::ranges::equal_range(hitBoxes_, objectId, {}, &Kept::objectId))
      if (kept.hitBox) rewound_.push_back(kept.hitBox);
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
