#include "world/buildings/WorkbenchEntity.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<WorkbenchEntity> registered;

void WorkbenchEntity::Describe(ClassBuilder<WorkbenchEntity>& building) {
  building.Fields<&WorkbenchEntity::itemCrafts>();
}

const OrderedMap<int32_t, ItemCraft>& WorkbenchEntity::CacheItemCrafts() const {
  if (!cacheItemCrafts_) {
    cacheItemCrafts_.emplace();
    for (const ItemCraft& craft : itemCrafts)
      if (craft.craftingItem) (*cacheItemCrafts_)[craft.craftingItem->DataId()] = craft;
  }
  return *cacheItemCrafts_;
}

void WorkbenchEntity::PrepareRelatesData() {
  BuildingEntity::PrepareRelatesData();
  for (const ItemCraft& craft : itemCrafts) {
    GameInstance::AddItems({craft.craftingItem});
    GameInstance::AddItems(craft.craftRequirements);
  }
}

void WorkbenchEntity::CraftItem(BasePlayerCharacterEntity& playerCharacterEntity, int32_t dataId) {
  const ItemCraft* craft = CacheItemCrafts().Find(dataId);
  if (!craft) return;
  UITextKeys gameMessage = UITextKeys::NONE;
  if (craft->CanCraft(playerCharacterEntity, gameMessage)) return craft->CraftItem(playerCharacterEntity);
  playerCharacterEntity.SendGameMessage(gameMessage);
}

}  // namespace Kalvora
