// The clock of all that runs out on a character: summoned creatures, cooldowns and buffs. Once a second, on the server;
// a dead character's clock stands still, and catches up when it is alive again.
#pragma once

#include <unordered_map>

#include "combat/CharacterRecoveryData.h"
#include "entities/EntityComponent.h"

namespace Kalvora {

class CharacterSkillAndBuffComponent
    : public Described<CharacterSkillAndBuffComponent, BaseGameEntityComponent<BaseCharacterEntity>> {
 public:
  static constexpr float SKILL_BUFF_UPDATE_DURATION = 1;

  void EntityUpdate() override;
  void CatchUp();  // with the time since the last tick, if that is long enough for another one

 private:
  void UpdateSummons(float elapsed);
  void UpdateSkillUsages(float elapsed);
  void UpdateBuffs(float elapsed);
  void ApplyRecovery(const CharacterBuff& buff, float seconds);

  struct RecoveryBuff {
    int16_t level;  // a buff that is extended may change it
    CharacterRecoveryData data;
  };
  std::unordered_map<std::string, RecoveryBuff> recoveryBuffs_;  // by the running buff's id
  float updatingTime_ = 0;                                       // unscaled seconds since the last tick
};

}  // namespace Kalvora
