#include "gamedata/StatusEffect.h"

#include "gamedata/Buff.h"

namespace Kalvora {

static const engine::Register<StatusEffect> registered;

void StatusEffect::Describe(ClassBuilder<StatusEffect>& effect) { effect.Fields<&StatusEffect::buff>(); }

void StatusEffect::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  buff.PrepareRelatesData();
}

}  // namespace Kalvora
