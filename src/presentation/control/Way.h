// The way of a character to something that it is after: where it stops, whether it comes on, and when no way leads
// nearer. It is led there in each frame, since the goal may move, but only sent when the place is another one.
//
//   if (isFarOff) way.Lead(hero, foe, {hand, chest, reach}, true);
//   else way.End();
//   way.Watch(here, isWalking);  in each frame; then IsStuck() tells
#pragma once

#include <optional>

#include "core/Names.h"
#include "engine/base/Math.h"

namespace Kalvora {

class Way {
 public:
  static constexpr float MIN_STEP = 0.01f;      // metres; shorter ways aren't begun
  static constexpr double STUCK_SECONDS = 0.5;  // without progress
  struct Span {  // to be bridged: from a hand, or from the feet, to the middle of the goal
    Vector3 from, to;
    float metres = 0;  // that are near enough
  };

  // As near to a place as one can get.
  static Vector3 NearestTo(const Vector3& place, const Vector3& from);

  // Without mayDrop, it goes at the latest to the edge of a floor from which it would drop.
  void Lead(BaseCharacterEntity& walker, const BaseGameEntity& goal, const Span& span, bool mayDrop);
  void End() { sentTo_.reset(); }
  bool IsBegun() const { return sentTo_.has_value(); }

  void Watch(const Vector3& here, bool isWalking);
  double SecondsWithoutProgress() const;
  bool IsStuck() const { return sentTo_ && SecondsWithoutProgress() > STUCK_SECONDS; }
  bool EndsAt(const Vector3& here);  // no way leads nearer than here; also once it has stopped there

 private:
  std::optional<Vector3> sentTo_;
  Vector3 cameTo_;          // a place that it has hardly left since
  double cameThereAt_ = 0;  // on the scaled clock
  std::optional<Vector3> end_;
};

}  // namespace Kalvora
