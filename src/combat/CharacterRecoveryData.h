// Gains and losses over time, in whole points: what is left of a point waits for the next time. A character has one for
// its own recovery, and one for each buff that runs on it. On the server.
#pragma once

#include "core/EntityInfo.h"
#include "core/Ranges.h"

namespace Kalvora {

class CharacterRecoveryData {
 public:
  CharacterRecoveryData(BaseCharacterEntity& characterEntity, EntityInfo instigator)
      : characterEntity_(characterEntity), instigator_(std::move(instigator)) {}

  // What Apply(1) gives and takes.
  float recoveryingHp = 0, recoveryingMp = 0, recoveryingStamina = 0, recoveryingFood = 0, recoveryingWater = 0;
  float decreasingHp = 0, decreasingMp = 0, decreasingStamina = 0, decreasingFood = 0, decreasingWater = 0;
  float totalDamageOverTime = 0;
  DamageMap damageOverTimes;  // told together with that damage

  void Setup(const CharacterBuff& buff);  // all that the buff does in its whole life; damage is rolled once
  void Apply(float rate);                 // may end the character, to the credit of the instigator

 private:
  BaseCharacterEntity& characterEntity_;
  EntityInfo instigator_;

  // What has gathered, in the order Apply goes through.
  static constexpr int FLOWS = 11;
  float gathered_[FLOWS] = {};
};

}  // namespace Kalvora
