#include "gamedata/ItemRefine.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

static const engine::Register<ItemRefine> registered;

void ItemRefineLevel::Describe(ClassBuilder<ItemRefineLevel>& level) {
  level.Fields<&ItemRefineLevel::successRate, &ItemRefineLevel::requireItems, &ItemRefineLevel::requireGold,
               &ItemRefineLevel::refineFailDecreaseLevels, &ItemRefineLevel::refineFailDestroyItem>();
}
void ItemRepairPrice::Describe(ClassBuilder<ItemRepairPrice>& price) {
  price.Fields<&ItemRepairPrice::durabilityRate, &ItemRepairPrice::requireGold>();
}
void ItemRefine::Describe(ClassBuilder<ItemRefine>& refine) {
  refine.Fields<&ItemRefine::titleColor, &ItemRefine::levels, &ItemRefine::repairPrices>();
}

bool ItemRefineLevel::CanRefine(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  return Unbuilt();
}
ItemMap ItemRefineLevel::RequireItems() const { return Unbuilt(); }
bool ItemRepairPrice::CanRepair(const IPlayerCharacterData& character, UITextKeys& gameMessage) const {
  return Unbuilt();
}

}  // namespace Kalvora
