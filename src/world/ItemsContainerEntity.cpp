#include "world/ItemsContainerEntity.h"

#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<ItemsContainerEntity> registered;

bool ItemsContainerEntity::IsAbleToLoot(const BaseCharacterEntity& character) const { return Unbuilt(); }
void ItemsContainerEntity::PickedUp() { Unbuilt(); }

}  // namespace Kalvora
