// A buff that hits may bring, by chance.
#pragma once

#include "core/BaseGameData.h"
#include "gamedata/Buff.h"

namespace Kalvora {

class StatusEffect : public Described<StatusEffect, BaseGameData> {
 public:
  static void Describe(ClassBuilder<StatusEffect>& effect);
  struct Buff buff;

  const struct Buff& Buff() const { return buff; }
  void PrepareRelatesData() override;
};

}  // namespace Kalvora
