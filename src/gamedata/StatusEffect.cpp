#include "gamedata/StatusEffect.h"

#include "combat/Buff.h"
#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<StatusEffect> registered;

void StatusEffect::Describe(ClassBuilder<StatusEffect>& effect) { effect.Fields<&StatusEffect::buff>(); }

void StatusEffect::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
