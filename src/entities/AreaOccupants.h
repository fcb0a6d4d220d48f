// The entities in an area, each once, for effects that repeat. They are collected anew at every physics step, because
// trigger events aren't enough: an entity has several hit boxes, and no exit event comes when one side is disabled.
//
//   void FixedUpdate() override { occupants_.Clear(); }
//   void OnTriggerStay(engine::Collider& other) override { occupants_.Add(objectId, part); }
//   void Update() override { occupants_.ForEachInTime([this](DamageableHitBox& hitBox) { ApplyDamageTo(&hitBox); }); }
#pragma once

#include <algorithm>

#include "core/Names.h"
#include "engine/base/OrderedMap.h"
#include "engine/object/App.h"

namespace Kalvora {

struct ReachedByAreas {
  int64_t frame = -1;
  size_t count = 0;
};

template <class T>
class AreaOccupants {
 public:
  void Begin(float applyDuration) {  // seconds between two times
    applyDuration_ = applyDuration;
    lastAppliedTime_ = Now();
    waiting_.clear();
  }
  void Clear() { inside_.Clear(); }
  void Add(uint32_t objectId, T* occupant) { inside_.TryAdd(objectId, occupant); }
  // Visits each when its interval is over. Spread over frames, because each call sends messages to all players nearby.
  // Safe while the visits change who stands there.
  template <class Visit>
  void ForEachInTime(Visit visit) {
    constexpr size_t IN_A_FRAME = 40;  // of all areas together, and one more of each that comes too late for these
    if (waiting_.empty() && Now() - lastAppliedTime_ >= static_cast<double>(applyDuration_)) {
      lastAppliedTime_ = Now();
      waiting_.assign(inside_.begin(), inside_.end());
    }
    std::erase_if(waiting_, [&](const Occupant& occupant) { return !inside_.Has(occupant.first); });  // they have left
    ReachedByAreas& reached = engine::App::Current().Shared<ReachedByAreas>();
    if (const int64_t frame = engine::App::Current().time.frameCount; reached.frame != frame)
      reached = {.frame = frame};
    const size_t count = std::min(waiting_.size(), reached.count < IN_A_FRAME ? IN_A_FRAME - reached.count : 1);
    reached.count += count;
    const auto end = waiting_.begin() + static_cast<ptrdiff_t>(count);
    const std::vector<Occupant> next(waiting_.begin(), end);
    waiting_.erase(waiting_.begin(), end);
    for (const auto& [objectId, occupant] : next)
      if (occupant && occupant->gameObject->IsActiveInHierarchy()) visit(*occupant);
  }

 private:
  using Occupant = std::pair<uint32_t, Ref<T>>;
  static double Now() { return engine::App::Current().time.unscaledTime; }

  engine::OrderedMap<uint32_t, Ref<T>> inside_;
  std::vector<Occupant> waiting_;  // for their turn
  float applyDuration_ = 0;
  double lastAppliedTime_ = 0;
};

}  // namespace Kalvora
