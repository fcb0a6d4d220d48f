#include "gamedata/ItemCraft.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseItem.h"

namespace Kalvora {

static const engine::Register<ItemCraftFormula> registered;

const ItemCraft ItemCraft::Empty{};

void ItemCraft::Describe(ClassBuilder<ItemCraft>& craft) {
  craft.Fields<&ItemCraft::craftingItem, &ItemCraft::amount, &ItemCraft::requireGold, &ItemCraft::craftRequirements>();
}
void ItemCraftFormula::Describe(ClassBuilder<ItemCraftFormula>& formula) {
  formula.Fields<&ItemCraftFormula::itemCraft, &ItemCraftFormula::craftDuration>();
}

ItemMap ItemCraft::CraftRequirements() const { return Unbuilt(); }
bool ItemCraft::CanCraft(const IPlayerCharacterData& character, UITextKeys& gameMessage) const { return Unbuilt(); }
void ItemCraft::CraftItem(IPlayerCharacterData& character) const { Unbuilt(); }
void ItemCraftFormula::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
