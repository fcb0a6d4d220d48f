// A character's own recovery, its hunger and thirst: on the server, as often as the rule says.
#pragma once

#include <optional>

#include "combat/CharacterRecoveryData.h"
#include "entities/EntityComponent.h"

namespace Kalvora {

class CharacterRecoveryComponent
    : public Described<CharacterRecoveryComponent, BaseGameEntityComponent<BaseCharacterEntity>> {
 public:
  void EntityUpdate() override;

 private:
  std::optional<CharacterRecoveryData> recoveryData_;  // begins anew with each life
  float updatingTime_ = 0;                             // unscaled seconds since it was applied
};

}  // namespace Kalvora
