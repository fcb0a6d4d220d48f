// How other programs learn of a shot. An attack or a skill plays everywhere from one seed; the program that drives the
// character launches its damage at each trigger of the animation and tells all others where to. They keep count, and
// take no more launches for a seed than its animation has triggers.
//
//   state, randomSeed: a byte each; with IsSkill: skillDataId packed int, skillLevel packed short, targetObjectId packed uint;
//   aimPosition; time packed long
#pragma once

#include <array>
#include <optional>

#include "gamedata/AimPosition.h"

namespace Kalvora {

enum class SimulateLaunchDamageEntityState : uint8_t { None = 0, IsLeftHand = 1, IsSkill = 2 };
constexpr SimulateLaunchDamageEntityState operator|(SimulateLaunchDamageEntityState a,
                                                    SimulateLaunchDamageEntityState b) {
  return static_cast<SimulateLaunchDamageEntityState>(static_cast<uint8_t>(a) | static_cast<uint8_t>(b));
}

struct SimulateLaunchDamageEntityData {
  SimulateLaunchDamageEntityState state = SimulateLaunchDamageEntityState::None;
  int32_t skillDataId = 0;  // this, the level and the target are a skill's alone
  int16_t skillLevel = 0;
  uint8_t randomSeed = 0;  // the whole action's
  uint32_t targetObjectId = 0;
  AimPosition aimPosition;
  int64_t time = 0;  // the server's milliseconds at which it was launched

  bool Has(SimulateLaunchDamageEntityState flag) const {
    return static_cast<uint8_t>(state) & static_cast<uint8_t>(flag);
  }
  BaseSkill* GetSkill() const;  // none for a weapon's attack, and when the game has no such skill

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

// What one launch of an action draws by, such as its spread. The program that drives the character counts its launches
// from 0 and all others from 1, so they don't draw the same.
constexpr int32_t SeedOfLaunch(uint8_t seedOfAction, int32_t hitIndex) { return seedOfAction + 16 * hitIndex; }

// The launches that have come for one seed.
struct SimulatingHit {
  int32_t hitIndex = 0;       // so many are taken
  int32_t triggerLength = 0;  // of so many

  SimulatingHit() = default;
  explicit SimulatingHit(int32_t triggerLength) : triggerLength(triggerLength) {}
};

// The launches of all seeds that an action component has seen. Attacks and skills count apart.
//
//   simulatingHits.Begin(seed, animation.triggerDurations.size());                        when the action starts
//   if (const auto hitIndex = simulatingHits.Take(data.randomSeed)) ...                   when a launch comes
class SimulatingHits {
 public:
  void Begin(uint8_t randomSeed, size_t triggerLength) {
    hits_[randomSeed] = SimulatingHit(static_cast<int32_t>(triggerLength));
  }
  // Which one it is, from 1; none when it is one too many, or of an action that hasn't started. It counts even if it is
  // refused for what it says.
  std::optional<int32_t> Take(uint8_t randomSeed) {
    SimulatingHit& hit = hits_[randomSeed];
    if (hit.hitIndex >= hit.triggerLength) return {};
    return ++hit.hitIndex;
  }

 private:
  std::array<SimulatingHit, 256> hits_;
};

}  // namespace Kalvora
