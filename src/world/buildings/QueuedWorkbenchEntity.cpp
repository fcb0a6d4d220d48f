#include "world/buildings/QueuedWorkbenchEntity.h"

#include "core/GameInstance.h"

namespace Kalvora {

static const engine::Register<QueuedWorkbenchEntity> registered;

void QueuedWorkbenchEntity::Describe(ClassBuilder<QueuedWorkbenchEntity>& building) {
  building.Fields<&QueuedWorkbenchEntity::itemCraftFormulas, &QueuedWorkbenchEntity::maxQueueSize,
                  &QueuedWorkbenchEntity::craftingDistance>();
}

const OrderedMap<int32_t, ItemCraftFormula*>& QueuedWorkbenchEntity::CacheItemCraftFormulas() const {
  if (!cacheItemCraftFormulas_) {
    cacheItemCraftFormulas_.emplace();
    for (ItemCraftFormula* formula : itemCraftFormulas)
      if (formula && formula->itemCraft.craftingItem) (*cacheItemCraftFormulas_)[formula->DataId()] = formula;
  }
  return *cacheItemCraftFormulas_;
}

void QueuedWorkbenchEntity::PrepareRelatesData() {
  BuildingEntity::PrepareRelatesData();
  GameInstance::AddItemCraftFormulas(SourceId(), itemCraftFormulas);  // and what they need
}

void QueuedWorkbenchEntity::EntityUpdate() {
  BuildingEntity::EntityUpdate();
  if (IsServer()) CraftingQueueSourceExtension::UpdateQueue(*this);
}

}  // namespace Kalvora
