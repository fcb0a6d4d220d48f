#include "world/ItemDropEntity.h"

#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<ItemDropEntity> registered;

bool ItemDropEntity::IsAbleToLoot(const BaseCharacterEntity& character) const { return Unbuilt(); }
void ItemDropEntity::PickedUp() { Unbuilt(); }
ItemDropEntity* ItemDropEntity::DropItem(BaseGameEntity& dropper, std::vector<CharacterItemPtr> items, const std::set<std::string>& looters) {
  return Unbuilt();
}

}  // namespace Kalvora
