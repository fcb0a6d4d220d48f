#include "combat/AreaBuffEntity.h"


namespace Kalvora {

static const engine::Register<AreaBuffEntity> registered;

void AreaBuffEntity::Setup(BaseCharacterEntity&, BaseSkill*, int16_t, float, float) {}

}  // namespace Kalvora
