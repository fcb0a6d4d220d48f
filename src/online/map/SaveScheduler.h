// Fair scheduling of saves. Players and buildings that have exchanged items are saved by one request at a time, and
// next comes the one whose last turn is longest ago: no player waits for a hundred requests of another one.
//
//   turns.Wait(ada);                         Ada has a request
//   while (!turns.IsTurnOf(ada)) ...         looked at each frame
//   turns.Take(ada);                         for the whole frame: what Ada gives leaves with her own request, before
//                                            another request saves her without it
//   turns.Begin(ada); turns.Begin(ben);      it is under way, with a part of each who has dealt with her
//   turns.End(ada); turns.End(ben);          and answered
#pragma once

#include <algorithm>

#include "engine/object/App.h"
#include "online/map/SaveDependencies.h"

namespace Kalvora::MMO {

class SaveScheduler {
 public:
  explicit SaveScheduler(const SaveDependencies& dependencies) : dependencies_(dependencies) {}

  // Whether `one` may be saved now. A plain save asks without having waited.
  bool IsTurnOf(const std::string& one) {
    const Place& place = places_[one];
    if (place.mustWaitInFrame == Frame()) return false;
    std::vector<Place*> all;
    for (const std::string& each : dependencies_.AllWith(one))
      if (const auto found = places_.find(each); found != places_.end()) all.push_back(&found->second);
    const bool isBusy = std::ranges::any_of(all, &Place::isBusy);
    int64_t longestAgo = Frame();
    for (const Place* each : all)
      if (each->waiting > 0) longestAgo = std::min(longestAgo, each->lastTurn);
    // The result is cached for the frame, since a hundred may be waiting for each other.
    for (Place* each : all)
      if (isBusy || (each->lastTurn > longestAgo && each->lastTurn != Frame())) each->mustWaitInFrame = Frame();
    return place.mustWaitInFrame != Frame();
  }

  void Wait(const std::string& one) { ++places_[one].waiting; }
  void StopWaiting(const std::string& one) {
    const auto found = places_.find(one);
    if (found != places_.end() && found->second.waiting > 0) --found->second.waiting;  // it may have come anew since
  }
  void Take(const std::string& one) {
    StopWaiting(one);
    places_[one].lastTurn = Frame();
  }
  void Begin(const std::string& one) { places_[one].isBusy = true; }
  void End(const std::string& one) { places_[one].isBusy = false; }
  void Forget(const std::string& one) { places_.erase(one); }
  void Clear() { places_.clear(); }

  int32_t Waiting(const std::string& one) const { return Find(one).waiting; }
  bool HasTaken(const std::string& one) const { return Find(one).lastTurn == Frame(); }  // in this frame
  bool IsBusy(const std::string& one) const { return Find(one).isBusy; }

 private:
  struct Place {
    int32_t waiting = 0;           // requests that wait for its turn
    int64_t lastTurn = -1;         // the frame in which it had one
    int64_t mustWaitInFrame = -1;  // the frame in which it was found to have to wait
    bool isBusy = false;           // a request that saves it is in flight
  };
  Place Find(const std::string& one) const {
    const auto found = places_.find(one);
    return found == places_.end() ? Place() : found->second;
  }
  static int64_t Frame() { return engine::App::Current().time.frameCount; }

  const SaveDependencies& dependencies_;
  std::map<std::string, Place> places_;
};

}  // namespace Kalvora::MMO
