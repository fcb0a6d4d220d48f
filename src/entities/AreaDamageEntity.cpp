#include "entities/AreaDamageEntity.h"

#include "core/Ranges.h"

namespace Kalvora {

static const engine::Register<AreaDamageEntity> registered;

void AreaDamageEntity::Setup(const EntityInfo&, const CharacterItemPtr&, const DamageMap&, BaseSkill*, int16_t, float, float) {}

}  // namespace Kalvora
